/*
 * Draws or checks the day's job board, counts catches and sales towards it, and pays out what the
 * player claims. _state is what goes into the save, while _active_board is what the session plays
 * by; while there is an active board, active_plan_id must name its plan, because progress and
 * claims are filed under that id. Catches and sales run through _counts and _advance into
 * pending_rewards, and from there claim and _pay carry them to the save manager. setup must come
 * first, since most of the rest reaches through the collaborators it stores.
 */
#include "game/jobs/PlayerJobService.h"

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/progression/PlayerExperience.h"
#include "game/progression/PlayerFishingUpgrades.h"
#include "game/save/PlayerSaveManager.h"

using JobCatalog::Job, JobCatalog::Board, JobCatalog::MAX_PROGRESS_VALUE, JobCatalog::MAX_ID_LENGTH;

namespace {

// Measures from the refresh hour, not from midnight, so the value drops just when a new day
// begins: 8:00 gives 0, 9:30 gives 1.5 and 7:00 gives 23.
double hours_since_refresh(double clock_hour) {
    return WorldTimeService::wrap_hours(clock_hour - PlayerJobService::DAILY_REFRESH_HOUR);
}

// begin_plan takes this apart again at the last slash, so a job id must not contain one, though a
// plan id may.
std::string claim_id_for(const std::string& plan_id, const std::string& job_id) {
    return plan_id + "/" + job_id;
}

// The same bounds that PendingReward::describe sets for its plan and job ids, so that a job
// accepted here can also be written as a reward.
bool is_id(const std::string& id) { return Text::has_length(id, 1, MAX_ID_LENGTH); }

// How far each job of a board has come.
bool are_counts(const std::map<std::string, int64_t>& counts) {
    // One bad key or count refuses the whole map; an empty map passes.
    return std::ranges::all_of(counts, [](const auto& count) {
        return is_id(count.first) && count.second >= 0 && count.second <= MAX_PROGRESS_VALUE;
    });
}

} // namespace

void PlayerJobService::PendingReward::describe(Entries<PendingReward>& entries) {
    // Leaves room for the longest claim that claim_id_for can build from two ids in range: 96 + 1
    // + 96 = 193 characters.
    entries.add("claim_id", &PendingReward::claim_id, 1, 196);
    entries.add("source_plan_id", &PendingReward::source_plan_id, 1, MAX_ID_LENGTH);
    entries.add("source_job_id", &PendingReward::source_job_id, 1, MAX_ID_LENGTH);
    entries.add("title", &PendingReward::title, 0, 96);
    entries.add("fish_coin", &PendingReward::fish_coin, 0, JobCatalog::MAX_JOB_REWARD_COINS);
    entries.add("experience", &PendingReward::experience, 0, JobCatalog::MAX_JOB_REWARD_EXPERIENCE);
}

void PlayerJobService::State::Statistics::describe(Entries<Statistics>& entries) {
    entries.add("fish_caught", &Statistics::fish_caught, 0, MAX_PROGRESS_VALUE);
    entries.add("fish_sold", &Statistics::fish_sold, 0, MAX_PROGRESS_VALUE);
}

void PlayerJobService::State::describe(Entries<State>& entries) {
    // Lowest and highest are the same number, so a save with another format version is refused.
    entries.add("format_version", &State::format_version, FORMAT_VERSION, FORMAT_VERSION);
    entries.add(
        "host_board", // always there, though there may be nothing in it
        [](const State& state) { return state.host_board ? to_value(*state.host_board) : Dictionary(); },
        [](State& state, const Value& value, Integers integers) {
            // An empty dictionary is how a missing board is written, so it passes and leaves
            // host_board unset. Anything that is no dictionary fails.
            const Dictionary* board = value.to_dictionary();
            return board && (board->empty() || from_value(value, state.host_board, integers));
        });
    entries.add("active_plan_id", &State::active_plan_id);
    entries.add("daily_progress", &State::daily_progress, 0, 8);
    entries.add("daily_completions", &State::daily_completions, 0, 8);
    entries.add("daily_clock_hour", &State::daily_clock_hour);
    // A save without the clock hour is still good: restore_from_save_data then takes the hour from
    // the world's clock.
    entries.may_lack();
    entries.add("pending_rewards", &State::pending_rewards, 0, MAX_PENDING_REWARDS);
    entries.add("done_lately", &State::done_lately, 0, MAX_DONE_LATELY);
    // Without this list the save is still good too; restore_from_save_data fills it from the
    // rewards and completions that it finds.
    entries.may_lack();
    entries.add("lifetime_claimed", &State::lifetime_claimed, 0, MAX_LIFETIME_CLAIMS);
    entries.add("statistics", &State::statistics);
    // Rules that the ranges above can't express. Claimed lifetime jobs must differ, as claim also
    // makes sure before it adds one.
    entries.must([](const State& state) {
        return are_counts(state.daily_progress) && are_counts(state.daily_completions) &&
               WorldTimeService::is_valid_hour(state.daily_clock_hour) &&
               std::ranges::all_of(state.lifetime_claimed, is_id) && all_differ(state.lifetime_claimed);
    });
}

// The job clock starts at the world's hour and from then on moves by natural_time_advanced, not by
// reading the world's clock again. The world clock, the collection log and the experience are used
// at once, so they must already exist.
void PlayerJobService::setup(const Collaborators& collaborators) {
    _others = collaborators;
    _state.daily_clock_hour = _others.world_time->get_time_hours();
    _others.world_time->natural_time_advanced.connect(this, &PlayerJobService::_on_time_advanced);
    _others.owned.collection_log->collection_changed.connect(this, &PlayerJobService::_announce_progress);
    _others.owned.experience->experience_changed.connect(this, &PlayerJobService::_announce_progress);
}

// Until this is set, claim returns false, because a payment must go through a commit.
void PlayerJobService::set_save_manager(PlayerSaveManager* save_manager) { _save_manager = save_manager; }

void PlayerJobService::bind_authoritative_services(CatchSignal& local_catch_received,
                                                   SaleSignal& local_sale_finished) {
    local_catch_received.connect(this, &PlayerJobService::_on_catch_received);
    local_sale_finished.connect(this, &PlayerJobService::_on_sale_finished);
}

// Levels and discoveries belong to other services, yet lifetime jobs show them, so their changes
// are passed on as ours. Outside a session nothing is announced.
void PlayerJobService::_announce_progress() {
    if (_is_progression_ready) changed.emit();
}

// ---- The board

void PlayerJobService::follow_session(bool is_host) {
    // Set before anything else, because _activate_host_board relies on it when it plans the
    // weather. A guest drops the active board here and has none until apply_remote_board takes
    // one; his own host_board stays in the state for when he hosts again.
    _is_host = is_host;
    if (!_is_progression_ready) return;
    if (_is_host) return _activate_host_board();
    _active_board = {};
    changed.emit();
}

void PlayerJobService::begin_progression_session() {
    // follow_session does nothing more than note the role while this is false, so a host's board
    // is put in force here. A guest keeps a board that has already arrived.
    _is_progression_ready = true;
    if (_is_host) _activate_host_board();
    changed.emit();
}

// Only the session's board goes. Progress, completions and the active plan id stay in _state, so
// going back to the same plan continues where it stopped.
void PlayerJobService::end_progression_session() {
    _is_progression_ready = false;
    _active_board = {};
    status_changed.emit("");
    changed.emit();
}

// The same plan may be announced again, after a reload or a second message from the host, and must
// not wipe what has been done on it.
void PlayerJobService::State::switch_to_plan(const std::string& plan_id) {
    if (plan_id != active_plan_id) begin_plan(plan_id);
}

// Partial progress of the old plan is lost here. Finished jobs are not: they are read back from
// done_lately, which keeps them from paying a second time.
void PlayerJobService::State::begin_plan(const std::string& plan_id) {
    active_plan_id = plan_id;
    daily_progress.clear();
    daily_completions.clear();
    // Who comes back to a plan finds done what he has done there.
    for (const std::string& claim_id : done_lately) {
        // With the claim "a/b/c" the last slash gives plan "a/b" and job "c"; the first one would
        // give plan "a", and the finished job would not be found.
        const size_t end = claim_id.rfind('/'); // a host may call his plan "a/b"
        if (claim_id.substr(0, end) == plan_id) daily_completions[claim_id.substr(end + 1)] = 1;
    }
}

// Each claim is kept once, at its first place, and beyond 128 the oldest falls out. With four jobs
// a board that covers 32 fully finished boards.
void PlayerJobService::State::remember_done(const std::string& claim_id) {
    if (std::ranges::find(done_lately, claim_id) != done_lately.end()) return;
    done_lately.push_back(claim_id);
    if (done_lately.size() > MAX_DONE_LATELY) done_lately.erase(done_lately.begin());
}

void PlayerJobService::_activate_host_board() {
    // With no board yet, _generate_host_board stores one and calls back here, so this branch is
    // taken at most once.
    if (!_state.host_board) return _generate_host_board(0);
    // An update may have changed what its plan means, and the others will see that.
    Board& board = *_state.host_board;
    // The arguments refer into the very board that is replaced; this works because _make_board
    // returns a complete new board before the assignment changes the old one.
    board = _make_board(board.plan_id, board.cycle, board.schedule_anchor_index);
    _active_board = board;
    // Keeps the progress when the host comes back to his saved board, and starts afresh when he
    // last played on somebody else's.
    _state.switch_to_plan(_active_board.plan_id);
    _plan_weather();
    board_changed.emit();
    changed.emit();
}

// Anchored at the present segment of the world's day, so that a board made late in the day plans
// its weather for what is left of it.
void PlayerJobService::_generate_host_board(int64_t cycle) {
    const int anchor = WorldWeatherService::daily_plan_segment(_others.world_time->get_time_hours());
    // A board follows from its plan id, so every draw needs a new random one; the same id would
    // only give the same board. Twelve bytes make 24 hex digits, and with a cycle of ten digits
    // the id has 41 characters, well below MAX_ID_LENGTH.
    const auto draw = [&] {
        return _make_board(format("daily:%d:%s", cycle, Text::to_hex(secure_random_bytes(12))), cycle,
                           anchor);
    };
    constexpr int MOST_DRAWS = 5000; // one in two hundred suits a first day
    Board board = draw();
    // Counts the first draw too, so there are at most 5000. At one in two hundred about 25 of them
    // would suit. If none does, the last draw is taken all the same, so the host is never without
    // a board.
    for (int i = 1; i < MOST_DRAWS && !_is_welcome(board); ++i) board = draw();
    _state.host_board = board;
    // Clears the progress of the day before; the switch_to_plan in _activate_host_board then finds
    // the plan already active and changes nothing.
    _state.begin_plan(board.plan_id);
    _activate_host_board();
}

// Any plan makes a good board for others, so the host takes one that his players will like: jobs that can be
// done, and on the first day sunshine to find out how.
bool PlayerJobService::_is_welcome(const Board& board) const {
    constexpr int FIRST_SEGMENTS = 2;
    // Power level 0 is taken to mean that the player still has his first rod, which can_be_done
    // takes into account.
    const bool has_first_rod = _others.owned.fishing_upgrades->get_barrier_power_level() == 0;
    if (!JobCatalog::can_be_done(board.jobs, _others.owned.fish_catalog->candidates, has_first_rod))
        return false;
    // From the second board on it is enough that the jobs can be done; sunshine is asked for cycle
    // 0 alone.
    if (board.cycle > 0) return true;
    const auto& schedule = board.weather_schedule;
    const auto first = schedule.begin() + board.schedule_anchor_index;
    return std::all_of(first, std::min(first + FIRST_SEGMENTS, schedule.end()),
                       [](const auto& segment) { return segment.weather == WorldWeatherService::SUNNY; });
}

// Host and guest both call this, one to make a board and the other to check it, so the result may
// depend on nothing but the arguments and the fish catalog. Anything random or local in here would
// make guests refuse the host's board.
Board PlayerJobService::_make_board(const std::string& plan_id, int64_t cycle, int anchor) const {
    // A weather that a job needs comes twice, if the day is still long enough.
    const bool allow_weather_jobs = JobCatalog::WEATHER_SEGMENT_COUNT - anchor >= 2;
    Board board{plan_id, cycle, anchor};
    board.jobs =
        JobCatalog::generate_daily_jobs(plan_id, _others.owned.fish_catalog->candidates, allow_weather_jobs);
    // Needs the finished jobs, because the schedule has to bring the weather they ask for.
    board.weather_schedule = JobCatalog::generate_weather_schedule(plan_id, board.jobs, anchor);
    return board;
}

// Only a host steers the world's weather. For a guest this does nothing, even though his state may
// hold a host_board of his own.
void PlayerJobService::_plan_weather() {
    if (_is_host && _state.host_board)
        _others.world_weather->configure_daily_plan(_state.host_board->plan_id,
                                                    _state.host_board->weather_schedule, _others.world_time);
}

void PlayerJobService::_on_time_advanced(double hours) {
    // Written as a negation so that NaN is turned away together with zero and negative steps;
    // infinity needs the second test.
    if (!(hours > 0) || !std::isfinite(hours)) return;
    const double before = hours_since_refresh(_state.daily_clock_hour);
    _state.daily_clock_hour = WorldTimeService::wrap_hours(_state.daily_clock_hour + hours);
    // From 7:30 one hour leads to 8:30, and the hours since refresh fall from 23.5 to 0.5: a new
    // day. A step of a day or more can hide this, as 25 hours from 9:00 lead to 10:00 and raise
    // them from 1 to 2, hence the first test. Several days in one step still bring one board.
    const bool is_new_day =
        hours >= WorldTimeService::HOURS_PER_DAY || hours_since_refresh(_state.daily_clock_hour) < before;
    // The clock has moved on by now for guests and outside a session as well; just the new board
    // is left to a host who is in the game.
    if (!is_new_day || !_is_progression_ready || !_is_host) return;
    _generate_host_board(_state.host_board ? std::min(_state.host_board->cycle + 1, MAX_PROGRESS_VALUE) : 0);
}

bool PlayerJobService::apply_remote_board(const Value& data) {
    const std::optional<Board> board = Entries<Board>::read(data, Integers::LENIENT);
    // Makes the board again from its id, cycle and anchor and compares all of it, jobs and weather
    // included. This comes before any change, so a refused board leaves progress and the current
    // board as they were.
    if (!board || *board != _make_board(board->plan_id, board->cycle, board->schedule_anchor_index))
        return false;
    _state.switch_to_plan(board->plan_id);
    _active_board = *board;
    // The hour travels beside the board's own fields and isn't part of the comparison. If it is
    // missing or out of range, the board is still taken and the old hour stays.
    const std::optional<double> hour = data["daily_clock_hour"].to_number();
    if (hour && WorldTimeService::is_valid_hour(*hour)) _state.daily_clock_hour = *hour;
    changed.emit();
    return true;
}

Dictionary PlayerJobService::get_host_board_network_data() const {
    if (!_state.host_board) return {};
    Dictionary data = Entries<Board>::write(*_state.host_board);
    data.set("daily_clock_hour", _state.daily_clock_hour);
    return data;
}

std::string PlayerJobService::get_time_until_refresh_text() const {
    if (_state.active_plan_id.empty() || !_others.world_time) return "daily jobs unavailable";
    // At exactly 8:00 this is a whole day, not zero, because the hours since refresh are 0 then.
    const double hours = WorldTimeService::HOURS_PER_DAY - hours_since_refresh(_state.daily_clock_hour);
    // Turns game hours into real seconds and rounds up, so the text doesn't reach 0:00 while time
    // is left: 724.2 seconds become 725, shown as 12:05.
    const int seconds =
        int(std::ceil(hours * WorldTimeService::REAL_SECONDS_PER_CYCLE / WorldTimeService::HOURS_PER_DAY));
    return format("refreshes in %d:%02d", seconds / 60, seconds % 60);
}

// ---- Progress

void PlayerJobService::_on_catch_received(const std::shared_ptr<FishCatch>& fish_catch) {
    if (!_is_progression_ready || !fish_catch || !fish_catch->is_valid()) return;
    // The lifetime count rises with every valid catch, whether or not a board is active or a job
    // wants the fish, and stops at MAX_PROGRESS_VALUE, above which the save would be refused.
    int64_t& caught = _state.statistics.fish_caught;
    caught = std::min(caught + 1, MAX_PROGRESS_VALUE);
    for (const Job& job : _active_board.jobs)
        if (_counts(job, *fish_catch)) _advance(job, 1);
    changed.emit();
}

void PlayerJobService::_on_sale_finished(const FishSaleOutcome& sale) {
    if (!_is_progression_ready || !sale.accepted || sale.catch_ids.empty()) return;
    // Counts fish, not sales: one sale of three fish moves a job by 3.
    const auto now = int64_t(sale.catch_ids.size());
    int64_t& sold = _state.statistics.fish_sold;
    sold = std::min(sold + now, MAX_PROGRESS_VALUE);
    for (const Job& job : _active_board.jobs)
        if (job.kind == JobCatalog::SELL_TOTAL) _advance(job, now);
    changed.emit();
}

// A job must carry the optional field that belongs to its kind, as it is read here without a test.
bool PlayerJobService::_counts(const Job& job, const FishCatch& fish_catch) const {
    switch (job.kind) {
    case JobCatalog::CATCH_TOTAL:
        return true;
    case JobCatalog::CATCH_WATER:
        return fish_catch.fish->is_allowed_in_water(*job.water_type);
    case JobCatalog::CATCH_QUALITY:
        return fish_catch.quality >= *job.minimum_quality;
    // Phase and weather are those of the moment in which the catch is reported, not something the
    // catch remembers. So the signal must come without much delay.
    case JobCatalog::CATCH_PHASE:
        return _others.world_time->get_phase() == *job.phase;
    case JobCatalog::CATCH_WEATHER:
        return _others.world_weather->get_weather() == *job.weather;
    case JobCatalog::CATCH_SPECIES:
        return fish_catch.fish_id == *job.fish_id;
    // Selling and the lifetime kinds don't progress by a single catch here; _on_sale_finished and
    // _lifetime_progress see to them.
    default:
        return false;
    }
}

void PlayerJobService::_advance(const Job& job, int64_t amount) {
    if (_state.is_complete(job.id)) return;
    int64_t& progress = _state.daily_progress[job.id];
    // Stops at the target: with 9 of 10 done, three more fish give 10.
    progress = std::min(progress + amount, job.target);
    // With too many payments waiting it completes later.
    std::vector<PendingReward>& pending = _state.pending_rewards;
    // A reward in payment has left the list but may have to return, so it counts as one more: 63
    // waiting and one in payment are already full. The progress then stays at the target, and the
    // next fish that counts tries again.
    if (progress < job.target || pending.size() + _is_paying_reward >= MAX_PENDING_REWARDS) return;
    _state.daily_completions[job.id] = 1;
    const std::string& plan_id = _state.active_plan_id;
    pending.push_back({.claim_id = claim_id_for(plan_id, job.id),
                       .source_plan_id = plan_id,
                       .source_job_id = job.id,
                       .title = job.title,
                       .fish_coin = job.fish_coin,
                       .experience = job.experience});
    // Remembered as soon as it is done, not when it is paid, so that leaving the plan and coming
    // back can't earn the reward again.
    _state.remember_done(pending.back().claim_id);
    status_changed.emit("job complete — payment ready on the tidewire");
}

std::vector<PlayerJobService::ShownJob> PlayerJobService::get_daily_jobs() const {
    std::vector<ShownJob> shown;
    for (const Job& job : _active_board.jobs) {
        const auto progress = _state.daily_progress.find(job.id);
        ShownJob& row = shown.emplace_back(job);
        if (progress != _state.daily_progress.end()) row.progress = std::min(progress->second, job.target);
        row.is_done = _state.is_complete(job.id);
        // After a return to a plan the completion is known but its progress was cleared, so a
        // finished job is shown at its full target.
        if (row.is_done) row.progress = job.target;
        // A finished job whose reward is no longer waiting keeps an empty claim_id, which tells
        // the display that there is nothing to claim.
        for (const PendingReward& reward : _state.pending_rewards)
            if (row.claim_id.empty() && reward.is_for(_state.active_plan_id, job.id))
                row.claim_id = reward.claim_id;
    }
    return shown;
}

std::vector<PlayerJobService::ShownJob> PlayerJobService::get_lifetime_jobs() const {
    const auto species = std::ranges::count_if(_others.owned.fish_catalog->candidates, [](const auto& fish) {
        return fish && fish->is_selectable();
    });
    std::vector<ShownJob> shown;
    for (const Job& job : JobCatalog::visible_lifetime_jobs(species, _state.lifetime_claimed)) {
        ShownJob& row = shown.emplace_back(job);
        row.progress = std::min(_lifetime_progress(job.kind), job.target);
        row.is_done = row.progress >= job.target;
        // Lifetime jobs have no pending reward; the job's own id serves as the claim. Once it is
        // in lifetime_claimed, visible_lifetime_jobs moves on to the next tier.
        if (row.is_done) row.claim_id = job.id;
    }
    return shown;
}

int64_t PlayerJobService::_lifetime_progress(JobCatalog::Kind kind) const {
    switch (kind) {
    case JobCatalog::CATCH_TOTAL:
        return _state.statistics.fish_caught;
    case JobCatalog::SELL_TOTAL:
        return _state.statistics.fish_sold;
    case JobCatalog::REACH_LEVEL:
        return _others.owned.experience->get_level();
    case JobCatalog::DISCOVER_SPECIES:
        return int64_t(_others.owned.collection_log->get_discovered_ids().size());
    case JobCatalog::MASTER_QUALITIES:
        return std::ranges::count_if(_others.owned.fish_catalog->candidates, [this](const auto& fish) {
            return fish && _others.owned.collection_log->has_mastered(fish->id);
        });
    default:
        return 0;
    }
}

// ---- Payment

bool PlayerJobService::claim(const std::string& claim_id) {
    std::vector<PendingReward>& pending = _state.pending_rewards;
    const auto reward = std::ranges::find(pending, claim_id, &PendingReward::claim_id);
    if (reward != pending.end()) {
        // Holds its own copy of the id, because the caller's string may live in the very reward
        // that is erased here. The result is false if the reward has meanwhile gone, for example
        // through a restored save, and then nothing is paid.
        const auto take = [this, &pending, claim_id] {
            _is_paying_reward =
                std::erase_if(pending, [&](const auto& it) { return it.claim_id == claim_id; });
            return _is_paying_reward;
        };
        // Copies the reward and its place before anything is removed. The place is cut to the
        // present length, as the list may have become shorter: place 2 in a list of one becomes 1,
        // the end.
        const auto give_back = [&pending, owed = *reward, place = reward - pending.begin()] {
            pending.insert(pending.begin() + std::min(place, std::ssize(pending)), owed);
        };
        return _pay(claim_id, {reward->title, reward->fish_coin, reward->experience}, take, give_back);
    }
    std::vector<std::string>& claimed = _state.lifetime_claimed;
    const std::vector<ShownJob> jobs = get_lifetime_jobs();
    const auto job = std::ranges::find(jobs, claim_id, &ShownJob::claim_id);
    // Unfinished jobs have an empty claim_id, so an empty request would match one of them and must
    // be turned away.
    if (claim_id.empty() || job == jobs.end()) return false;
    // Tests again at the time of payment, since the list may have changed after the job was looked
    // up.
    const auto take = [&claimed, claim_id] {
        if (claimed.size() >= MAX_LIFETIME_CLAIMS || std::ranges::find(claimed, claim_id) != claimed.end())
            return false;
        claimed.push_back(claim_id);
        return true;
    };
    return _pay(claim_id, {job->title, job->fish_coin, job->experience}, take,
                [&claimed, claim_id] { std::erase(claimed, claim_id); });
}

bool PlayerJobService::_pay(const std::string& claim_id, const Reward& reward,
                            const std::function<bool()>& take, const std::function<void()>& give_back) {
    // The id stays in _being_paid until finish removes it, so a second click during the commit is
    // refused. The save manager is tested first, or a claim without one would stay blocked.
    if (!_save_manager || !_being_paid.insert(claim_id).second) return false;
    // Captures by value, including both functions, because the commit may run these after claim
    // has returned and its locals are gone.
    const auto pay = [=, this] {
        const bool is_paid =
            _others.owned.wallet->credit(reward.fish_coin) &&
            (reward.experience == 0 || _others.owned.experience->award_experience(reward.experience)) &&
            take();
        changed.emit();
        return is_paid;
    };
    // Frees the held place and the id whatever the outcome, so a failed claim can be tried again.
    // reward_claimed is for saved payments alone.
    const auto finish = [=, this](bool is_saved) {
        _is_paying_reward = false;
        _being_paid.erase(claim_id);
        if (is_saved) reward_claimed.emit(reward);
        status_changed.emit(
            is_saved ? format("payment received — $%d and %d xp", reward.fish_coin, reward.experience)
                     : "payment could not be completed");
        changed.emit();
    };
    return _save_manager->commit({.make = pay, .take_back = give_back, .finished = finish});
}

// ---- The save

Dictionary PlayerJobService::to_save_data() const { return Entries<State>::write(_state); }

Dictionary PlayerJobService::default_save_data() { return Entries<State>::write({}); }

// Reads by the same rules as restore_from_save_data and changes nothing, so what passes here can
// also be restored.
bool PlayerJobService::validate_save_data(const Value& data) {
    return Entries<State>::read(data, Integers::LENIENT).has_value();
}

bool PlayerJobService::restore_from_save_data(const Value& data) {
    // Read into a state of its own, so a refused save leaves the current one untouched.
    std::optional<State> saved = Entries<State>::read(data, Integers::LENIENT);
    if (!saved) return false;
    // is_complete asks only whether the key exists, so a stored 0 would count as done. What
    // remains is set to 1, the one value that the rest of the code writes.
    std::erase_if(saved->daily_completions, [](const auto& count) { return count.second == 0; });
    for (auto& [id, count] : saved->daily_completions) count = 1;
    if (data["daily_clock_hour"].is_null() && _others.world_time)
        saved->daily_clock_hour = _others.world_time->get_time_hours();
    // Keeps the first reward for each plan and job, in the old order: A, B, A becomes A, B.
    // Otherwise one job could be paid twice.
    for (PendingReward& reward : std::exchange(saved->pending_rewards, {}))
        if (std::ranges::none_of(saved->pending_rewards, [&](const PendingReward& earlier) {
                return earlier.is_for(reward.source_plan_id, reward.source_job_id);
            }))
            saved->pending_rewards.push_back(std::move(reward));
    // Older games didn't write this.
    for (const PendingReward& reward : saved->pending_rewards) saved->remember_done(reward.claim_id);
    // Covers finished jobs that have already been paid and so have no pending reward to be
    // remembered by.
    for (const auto& [job_id, count] : saved->daily_completions)
        saved->remember_done(claim_id_for(saved->active_plan_id, job_id));
    _replace_state(std::move(*saved));
    return true;
}

// Goes the same way as a restored save, so a guest keeps the host's board and clock even through a
// reset.
void PlayerJobService::reset_to_defaults() { _replace_state({}); }

void PlayerJobService::_replace_state(State state) {
    // A board that came from the host stays in force, and so does the host's clock.
    if (_holds_remote_board()) {
        // Must read the old _state before it is replaced below. If the save was on this same plan,
        // its progress is kept; otherwise the plan begins with what done_lately knows of it.
        state.switch_to_plan(_state.active_plan_id);
        state.daily_clock_hour = _state.daily_clock_hour;
    } else {
        // A host whose save has no board gets an empty one here; a new one is drawn when
        // _activate_host_board next runs.
        _active_board = _is_host ? state.host_board.value_or(Board()) : Board();
        if (_is_host) state.switch_to_plan(_active_board.plan_id);
    }
    _state = std::move(state);
    // Comes after the new state is in place, because it reads the plan and schedule from there.
    _plan_weather();
    changed.emit();
}
