#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "engine/core/Node.h"
#include "game/economy/FishSaleOutcome.h"
#include "game/fish/FishCatch.h"
#include "game/jobs/JobCatalog.h"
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
    static constexpr size_t MAX_PENDING_REWARDS = 64, MAX_LIFETIME_CLAIMS = 64, MAX_DONE_LATELY = 128;

    struct Collaborators {
        Belongings owned{};
        WorldTimeService* world_time = nullptr;
        WorldWeatherService* world_weather = nullptr;
    };
    void setup(const Collaborators& collaborators);
    // Commits what a claim has paid.
    void set_save_manager(PlayerSaveManager* save_manager);
    // Must hear of every game that begins or ends: whether this machine hosts now.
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
    // Empty clears it.
    Signal<const std::string&> status_changed;
    struct Reward {
        std::string title;
        int64_t fish_coin, experience;
    };
    Signal<const Reward&> reward_claimed;

    // ---- What is to be done, and what it pays

    struct ShownJob : JobCatalog::Job {
        int64_t progress = 0;
        bool is_done = false;   // and won't count any more
        std::string claim_id{}; // of its payment; empty when none is waiting
    };
    std::vector<ShownJob> get_daily_jobs() const;
    // The next job of each kind.
    std::vector<ShownJob> get_lifetime_jobs() const;

    struct PendingReward {
        std::string claim_id, source_plan_id, source_job_id, title;
        int64_t fish_coin = 0, experience = 0;

        static void describe(Entries<PendingReward>& entries);
        bool is_for(const std::string& plan_id, const std::string& job_id) const {
            return source_plan_id == plan_id && source_job_id == job_id;
        }
    };
    // Oldest first.
    const std::vector<PendingReward>& get_pending_rewards() const { return _state.pending_rewards; }
    // Pays a reward or a lifetime job once, however often it is asked. When that can't be saved, nothing has
    // happened. False when this call won't pay, as far as is known yet; status_changed tells how it ended.
    bool claim(const std::string& claim_id);

    const std::string& get_plan_id() const { return _state.active_plan_id; }
    // The weather of the day; empty while there is no board.
    const WorldWeatherService::DailyPlan& get_forecast() const { return _active_board.weather_schedule; }
    std::string get_time_until_refresh_text() const; // "refreshes in 12:05"

    // ---- Between host and players

    // The board and the host's clock; empty when there is no board yet.
    Dictionary get_host_board_network_data() const;
    // Takes a board only when this machine would have made the same one.
    bool apply_remote_board(const Value& board);

    // ---- For the save

    Dictionary to_save_data() const;
    bool restore_from_save_data(const Value& data);
    void reset_to_defaults();
    static Dictionary default_save_data();
    static bool validate_save_data(const Value& data);

private:
    // What the save keeps.
    struct State {
        int format_version = FORMAT_VERSION;
        std::optional<JobCatalog::Board> host_board{}; // lives on while this player visits others
        std::string active_plan_id{};
        std::map<std::string, int64_t> daily_progress{}, daily_completions{}; // by job
        // Goes on by itself, whatever the island's clock is set to.
        double daily_clock_hour = DAILY_REFRESH_HOUR;
        std::vector<PendingReward> pending_rewards{};
        // The claims of the last jobs done, paid or not: each plan pays a job once, however often one leaves
        // and comes back to it.
        std::vector<std::string> done_lately{};
        std::vector<std::string> lifetime_claimed{};
        struct Statistics {
            int64_t fish_caught = 0, fish_sold = 0;
            static void describe(Entries<Statistics>& entries);
        } statistics{};

        static void describe(Entries<State>& entries);
        bool is_complete(const std::string& job_id) const { return daily_completions.contains(job_id); }
        void switch_to_plan(const std::string& plan_id);
        void begin_plan(const std::string& plan_id);
        void remember_done(const std::string& claim_id);
    };

    JobCatalog::Board _make_board(const std::string& plan_id, int64_t cycle, int anchor) const;
    void _activate_host_board();
    void _generate_host_board(int64_t cycle);
    bool _is_welcome(const JobCatalog::Board& board) const;
    void _plan_weather();
    void _replace_state(State state);
    bool _holds_remote_board() const { return !_is_host && !_active_board.plan_id.empty(); }

    void _on_time_advanced(double hours);
    void _on_catch_received(const std::shared_ptr<FishCatch>& fish_catch);
    void _on_sale_finished(const FishSaleOutcome& sale);
    void _announce_progress();

    bool _counts(const JobCatalog::Job& job, const FishCatch& fish_catch) const;
    void _advance(const JobCatalog::Job& job, int64_t amount);
    int64_t _lifetime_progress(JobCatalog::Kind kind) const;
    bool _pay(const std::string& claim_id, const Reward& reward, const std::function<bool()>& take,
              const std::function<void()>& give_back);

    Collaborators _others;
    Ref<PlayerSaveManager> _save_manager;
    State _state;
    JobCatalog::Board _active_board; // that of this session; without a plan there is none
    bool _is_host = false, _is_progression_ready = false;
    std::set<std::string> _being_paid; // claims for which the disk hasn't decided yet
    bool _is_paying_reward = false;    // which may come back, and needs its place
};
