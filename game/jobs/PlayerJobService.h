#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "engine/core/Node.h"
#include "engine/core/Value.h"
#include "game/economy/FishSaleOutcome.h"
#include "game/fish/FishCatch.h"
#include "game/player/Belongings.h"

class PlayerSaveManager;
class WorldTimeService;
class WorldWeatherService;

// The jobs of this machine's player. The host makes a new board every day at 8:00, with the weather of that
// day; who has joined gets the host's board and checks it. What a job pays waits until the player claims it.
class PlayerJobService : public Node {
public:
    static constexpr int FORMAT_VERSION = 1;
    static constexpr double DAILY_REFRESH_HOUR = 8.0;
    static constexpr size_t MAX_PENDING_REWARDS = 64, MAX_LIFETIME_CLAIMS = 64;

    struct Collaborators {
        Belongings owned{};
        WorldTimeService* world_time = nullptr;
        WorldWeatherService* world_weather = nullptr;
    };
    void setup(const Collaborators& collaborators);
    // Commits what a claim has paid.
    void set_save_manager(PlayerSaveManager* save_manager);
    // Must hear every change of the session: whether this machine hosts now.
    void follow_session(bool is_host);

    using CatchSignal = Signal<const std::shared_ptr<FishCatch>&>;
    using SaleSignal = Signal<const FishSaleOutcome&>;
    // Fish that were stored and sales that were paid: nothing else makes progress.
    void bind_authoritative_services(CatchSignal& local_catch_received, SaleSignal& local_sale_finished);

    // While the player is in the game.
    void begin_progression_session();
    void end_progression_session();

    Signal<> changed;       // anything that is shown or saved
    Signal<> board_changed; // the host has a new board for everybody, or an old one again
    Signal<const std::string&> status_changed;
    struct Reward {
        std::string title;
        int64_t fish_coin, experience;
    };
    Signal<const Reward&> reward_claimed;

    // ---- What is to be done, and what it pays

    // The jobs of the board, each with its "progress", "completed_count", "pending_count", "claim_id" and
    // whether it is "claimable".
    List get_daily_jobs() const;
    // The next job of each kind, with its "progress" and whether it is "complete" and "claimable".
    List get_lifetime_jobs() const;
    // Oldest first.
    List get_pending_rewards() const { return _state.pending_rewards; }
    // Pays a reward or a lifetime job. When that can't be saved, nothing has happened.
    bool claim(const std::string& claim_id);

    const std::string& get_plan_id() const { return _state.active_plan_id; }
    // The weather of the day.
    List get_forecast() const;
    std::string get_time_until_refresh_text() const; // "refreshes in 12:05"

    // ---- Between host and players

    // Empty when there is no board yet.
    Dictionary get_host_board_network_data() const;
    // Takes a board only when this machine would have made the same one.
    bool apply_remote_board(const Value& board);
    void clear_remote_board();
    static bool validate_board(const Value& board);

    // ---- For the save

    Dictionary to_save_data() const;
    bool restore_from_save_data(const Value& data);
    void reset_to_defaults();
    static Dictionary default_save_data();
    static bool validate_save_data(const Value& data);

private:
    // What the save keeps.
    struct State {
        Dictionary host_board; // lives on while this player visits others
        std::string active_plan_id;
        std::map<std::string, int64_t, std::less<>> daily_progress;
        std::set<std::string, std::less<>> daily_completions;
        double daily_clock_hour =
            DAILY_REFRESH_HOUR; // goes on by itself, whatever the island's clock is set to
        List pending_rewards;
        std::vector<std::string> lifetime_claimed;
        int64_t fish_caught = 0, fish_sold = 0;

        void switch_to_plan(const std::string& plan_id);
        void begin_plan(const std::string& plan_id);
    };

    Dictionary _make_board(const std::string& plan_id, int64_t cycle, int anchor) const;
    void _activate_host_board();
    void _generate_host_board(int64_t cycle);
    void _plan_weather();
    void _replace_state(State state);
    bool _holds_remote_board() const { return !_is_host && !_active_board.empty(); }

    void _on_time_advanced(double hours);
    void _on_catch_received(const std::shared_ptr<FishCatch>& fish_catch);
    void _on_sale_finished(const FishSaleOutcome& sale);
    void _announce_progress();

    bool _counts(const Value& job, const FishCatch& fish_catch) const;
    void _advance(const Value& job, int64_t amount);
    int64_t _lifetime_progress(int64_t kind) const;
    bool _pay(const Value& job, const std::function<void()>& take);

    Collaborators _others;
    Ref<PlayerSaveManager> _save_manager;
    State _state;
    Dictionary _active_board; // that of this session
    bool _is_host = false, _is_progression_ready = false;
};
