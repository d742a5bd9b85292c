#include "game/jobs/PlayerJobService.h"

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/collection/CollectionLog.h"
#include "game/economy/PlayerWallet.h"
#include "game/jobs/JobCatalog.h"
#include "game/progression/PlayerExperience.h"
#include "game/save/PlayerSaveManager.h"

using JobCatalog::MAX_PROGRESS_VALUE;

namespace {

constexpr size_t MOST_BOARD_JOBS = 8;
constexpr size_t MOST_CLAIM_ID_CHARACTERS = 196, MOST_TITLE_CHARACTERS = 96;

double hours_since_refresh(double clock_hour) {
    return WorldTimeService::wrap_hours(clock_hour - PlayerJobService::DAILY_REFRESH_HOUR);
}

int64_t number(const Value& value) { return value.to_whole_number().value_or(0); }

bool is_clock_hour(const Value& value) {
    const std::optional<double> hour = value.to_number();
    return hour && WorldTimeService::is_valid_hour(*hour);
}

// ---- Checks of the save

bool is_progress(const Value& value) {
    const Dictionary* entries = value.to_dictionary();
    return entries && entries->size() <= MOST_BOARD_JOBS &&
           std::all_of(entries->begin(), entries->end(), [](const Value::Entry& entry) {
               return JobCatalog::is_valid_id(entry.key) &&
                      entry.value.to_whole_number(0, MAX_PROGRESS_VALUE);
           });
}

bool is_reward(const Value& reward) {
    const std::string *claim_id = reward["claim_id"].to_text(), *title = reward["title"].to_text();
    return claim_id && !claim_id->empty() && Text::length(*claim_id) <= MOST_CLAIM_ID_CHARACTERS && title &&
           Text::length(*title) <= MOST_TITLE_CHARACTERS &&
           JobCatalog::is_valid_id(reward["source_plan_id"]) &&
           JobCatalog::is_valid_id(reward["source_job_id"]) &&
           reward["fish_coin"].to_whole_number(0, JobCatalog::MAX_JOB_REWARD_COINS) &&
           reward["experience"].to_whole_number(0, JobCatalog::MAX_JOB_REWARD_EXPERIENCE);
}

bool is_list_of(const Value& value, size_t most, bool (*is_sound)(const Value&)) {
    const List* list = value.to_list();
    return list && list->size() <= most && std::ranges::all_of(*list, is_sound);
}

// For lists of dictionaries or, without a key, of texts.
bool has_double(const List& list, std::string_view key = {}) {
    std::set<std::string> seen;
    return !std::ranges::all_of(list, [&](const Value& item) {
        return seen.insert((key.empty() ? item : item[key]).text_or("")).second;
    });
}

} // namespace

void PlayerJobService::setup(const Collaborators& collaborators) {
    _others = collaborators;
    _state.daily_clock_hour = _others.world_time->get_time_hours();
    _others.world_time->natural_time_advanced.connect(this, &PlayerJobService::_on_time_advanced);
    _others.owned.collection_log->collection_changed.connect(this, &PlayerJobService::_announce_progress);
    _others.owned.experience->experience_changed.connect(this, &PlayerJobService::_announce_progress);
}

void PlayerJobService::set_save_manager(PlayerSaveManager* save_manager) { _save_manager = save_manager; }

void PlayerJobService::bind_authoritative_services(CatchSignal& local_catch_received,
                                                   SaleSignal& local_sale_finished) {
    local_catch_received.connect(this, &PlayerJobService::_on_catch_received);
    local_sale_finished.connect(this, &PlayerJobService::_on_sale_finished);
}

void PlayerJobService::_announce_progress() {
    if (_is_progression_ready) changed.emit();
}

// ---- The board

void PlayerJobService::follow_session(bool is_host) {
    _is_host = is_host;
    if (_is_progression_ready) clear_remote_board();
}

void PlayerJobService::begin_progression_session() {
    _is_progression_ready = true;
    if (_is_host) _activate_host_board();
    changed.emit();
}

void PlayerJobService::end_progression_session() {
    _is_progression_ready = false;
    _active_board = {};
    changed.emit();
}

void PlayerJobService::clear_remote_board() {
    if (_is_host) return _activate_host_board();
    _active_board = {};
    changed.emit();
}

void PlayerJobService::State::switch_to_plan(const std::string& plan_id) {
    if (plan_id != active_plan_id) begin_plan(plan_id);
}

void PlayerJobService::State::begin_plan(const std::string& plan_id) {
    active_plan_id = plan_id;
    daily_progress.clear();
    daily_completions.clear();
}

void PlayerJobService::_activate_host_board() {
    if (_state.host_board.empty()) return _generate_host_board(0);
    _active_board = _state.host_board;
    _state.switch_to_plan(_active_board["plan_id"].text_or(""));
    _plan_weather();
    board_changed.emit();
    changed.emit();
}

void PlayerJobService::_generate_host_board(int64_t cycle) {
    const std::string plan_id = format("daily:%d:%s", cycle, Text::to_hex(secure_random_bytes(12)));
    const int anchor = WorldWeatherService::daily_plan_segment(_others.world_time->get_time_hours());
    _state.host_board = _make_board(plan_id, cycle, anchor);
    _state.begin_plan(plan_id);
    _activate_host_board();
}

Dictionary PlayerJobService::_make_board(const std::string& plan_id, int64_t cycle, int anchor) const {
    // A weather that a job needs comes twice, if the day is still long enough.
    const bool allow_weather_jobs = JobCatalog::WEATHER_SEGMENT_COUNT - anchor >= 2;
    const List jobs =
        JobCatalog::generate_daily_jobs(plan_id, _others.owned.fish_catalog->candidates, allow_weather_jobs);
    return {{"plan_id", plan_id},
            {"cycle", cycle},
            {"schedule_anchor_index", anchor},
            {"jobs", jobs},
            {"weather_schedule", JobCatalog::generate_weather_schedule(plan_id, jobs, anchor)}};
}

void PlayerJobService::_plan_weather() {
    const Dictionary& board = _state.host_board;
    if (_is_host && !board.empty())
        _others.world_weather->configure_daily_plan(board["plan_id"].text_or(""), board["weather_schedule"],
                                                    _others.world_time);
}

void PlayerJobService::_on_time_advanced(double hours) {
    if (!(hours > 0) || !std::isfinite(hours)) return;
    const double before = hours_since_refresh(_state.daily_clock_hour);
    _state.daily_clock_hour = WorldTimeService::wrap_hours(_state.daily_clock_hour + hours);
    const bool is_new_day =
        hours >= WorldTimeService::HOURS_PER_DAY || hours_since_refresh(_state.daily_clock_hour) < before;
    if (!is_new_day || !_is_progression_ready || !_is_host) return;
    const Dictionary& board = _state.host_board;
    _generate_host_board(board.empty() ? 0 : std::min(number(board["cycle"]) + 1, MAX_PROGRESS_VALUE));
}

bool PlayerJobService::validate_board(const Value& board) {
    return JobCatalog::is_valid_id(board["plan_id"]) &&
           board["cycle"].to_whole_number(0, MAX_PROGRESS_VALUE) &&
           board["schedule_anchor_index"].to_whole_number(0, JobCatalog::WEATHER_SEGMENT_COUNT - 1) &&
           is_list_of(board["jobs"], MOST_BOARD_JOBS, JobCatalog::is_valid_job) &&
           !board["jobs"].to_list()->empty() && !has_double(*board["jobs"].to_list(), "id") &&
           WorldWeatherService::is_valid_daily_plan_schedule(board["weather_schedule"]);
}

bool PlayerJobService::apply_remote_board(const Value& board) {
    if (!validate_board(board)) return false;
    const std::string plan_id = board["plan_id"].text_or("");
    const Value own =
        _make_board(plan_id, number(board["cycle"]), int(number(board["schedule_anchor_index"])));
    if (!own["jobs"].equals_by_number(board["jobs"]) ||
        !own["weather_schedule"].equals_by_number(board["weather_schedule"]))
        return false;

    _state.switch_to_plan(plan_id);
    _active_board = *board.to_dictionary();
    if (is_clock_hour(board["daily_clock_hour"]))
        _state.daily_clock_hour = *board["daily_clock_hour"].to_number();
    changed.emit();
    return true;
}

Dictionary PlayerJobService::get_host_board_network_data() const {
    Dictionary data = _state.host_board;
    if (!data.empty()) data.set("daily_clock_hour", _state.daily_clock_hour);
    return data;
}

List PlayerJobService::get_forecast() const {
    const List* schedule = _active_board["weather_schedule"].to_list();
    return schedule ? *schedule : List();
}

std::string PlayerJobService::get_time_until_refresh_text() const {
    if (_state.active_plan_id.empty() || !_others.world_time) return "daily jobs unavailable";
    const double hours = WorldTimeService::HOURS_PER_DAY - hours_since_refresh(_state.daily_clock_hour);
    const int seconds =
        int(std::ceil(hours * WorldTimeService::REAL_SECONDS_PER_CYCLE / WorldTimeService::HOURS_PER_DAY));
    return format("refreshes in %d:%02d", seconds / 60, seconds % 60);
}

// ---- Progress

void PlayerJobService::_on_catch_received(const std::shared_ptr<FishCatch>& fish_catch) {
    if (!_is_progression_ready || !fish_catch || !fish_catch->is_valid()) return;
    _state.fish_caught = std::min(_state.fish_caught + 1, MAX_PROGRESS_VALUE);
    for (const Value& job : get_daily_jobs())
        if (_counts(job, *fish_catch)) _advance(job, 1);
    changed.emit();
}

void PlayerJobService::_on_sale_finished(const FishSaleOutcome& sale) {
    if (!_is_progression_ready || !sale.accepted || sale.catch_ids.empty()) return;
    const auto sold = int64_t(sale.catch_ids.size());
    _state.fish_sold = std::min(_state.fish_sold + sold, MAX_PROGRESS_VALUE);
    for (const Value& job : get_daily_jobs())
        if (number(job["kind"]) == JobCatalog::SELL_TOTAL) _advance(job, sold);
    changed.emit();
}

bool PlayerJobService::_counts(const Value& job, const FishCatch& fish_catch) const {
    switch (number(job["kind"])) {
    case JobCatalog::CATCH_TOTAL:
        return true;
    case JobCatalog::CATCH_WATER:
        return fish_catch.fish->is_allowed_in_water(int(number(job["water_type"])));
    case JobCatalog::CATCH_QUALITY:
        return fish_catch.quality >= number(job["minimum_quality"]);
    case JobCatalog::CATCH_PHASE:
        return _others.world_time->get_phase() == number(job["phase"]);
    case JobCatalog::CATCH_WEATHER:
        return _others.world_weather->get_weather() == number(job["weather"]);
    case JobCatalog::CATCH_SPECIES:
        return fish_catch.fish_id == job["fish_id"].text_or("");
    default:
        return false;
    }
}

void PlayerJobService::_advance(const Value& job, int64_t amount) {
    const std::string id = job["id"].text_or("");
    if (_state.daily_completions.contains(id)) return;
    const int64_t target = number(job["target"]);
    int64_t& progress = _state.daily_progress[id];
    progress = std::min(progress + amount, target);
    // With too many payments waiting it completes later.
    if (progress < target || _state.pending_rewards.size() >= MAX_PENDING_REWARDS) return;
    _state.daily_completions.insert(id);

    // Who comes back to a plan may do its jobs again, but is paid once.
    if (number(job["pending_count"]) == 0)
        _state.pending_rewards.push_back(Dictionary{{"claim_id", format("%s/%s", _state.active_plan_id, id)},
                                                    {"source_plan_id", _state.active_plan_id},
                                                    {"source_job_id", id},
                                                    {"title", job["title"].text_or("daily job")},
                                                    {"fish_coin", number(job["fish_coin"])},
                                                    {"experience", number(job["experience"])}});
    status_changed.emit("job complete — payment ready on the tidewire");
}

List PlayerJobService::get_daily_jobs() const {
    List rows;
    const List* jobs = _active_board["jobs"].to_list();
    if (!jobs) return rows;
    for (const Value& job : *jobs) {
        Dictionary row = *job.to_dictionary();
        const std::string id = row["id"].text_or("");
        const auto progress = _state.daily_progress.find(id);
        std::string claim_id;
        int pending = 0;
        for (const Value& reward : _state.pending_rewards)
            if (reward["source_plan_id"].text_or("") == _state.active_plan_id &&
                reward["source_job_id"].text_or("") == id && pending++ == 0)
                claim_id = reward["claim_id"].text_or("");
        row.set("progress", progress == _state.daily_progress.end()
                                ? 0
                                : std::min(progress->second, number(row["target"])));
        row.set("completed_count", int(_state.daily_completions.contains(id)));
        row.set("pending_count", pending);
        row.set("claim_id", claim_id);
        row.set("claimable", pending > 0);
        rows.push_back(std::move(row));
    }
    return rows;
}

List PlayerJobService::get_lifetime_jobs() const {
    const auto species = std::ranges::count_if(_others.owned.fish_catalog->candidates, [](const auto& fish) {
        return fish && fish->is_selectable();
    });
    List rows = JobCatalog::visible_lifetime_jobs(species, _state.lifetime_claimed);
    for (Value& job : rows) {
        Dictionary& row = *job.to_dictionary();
        const int64_t target = number(row["target"]);
        row.set("progress", std::min(_lifetime_progress(number(row["kind"])), target));
        const bool is_complete = number(row["progress"]) >= target;
        row.set("complete", is_complete);
        row.set("claimable", is_complete);
    }
    return rows;
}

int64_t PlayerJobService::_lifetime_progress(int64_t kind) const {
    switch (kind) {
    case JobCatalog::CATCH_TOTAL:
        return _state.fish_caught;
    case JobCatalog::SELL_TOTAL:
        return _state.fish_sold;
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
    if (claim_id.empty()) return false;
    List& pending = _state.pending_rewards;
    for (size_t i = 0; i < pending.size(); ++i)
        if (pending[i]["claim_id"].text_or("") == claim_id)
            return _pay(Value(pending[i]), [&] { pending.erase(pending.begin() + ptrdiff_t(i)); });

    for (const Value& job : get_lifetime_jobs())
        if (job["id"].text_or("") == claim_id)
            return job["claimable"].to_boolean() == true &&
                   _state.lifetime_claimed.size() < MAX_LIFETIME_CLAIMS &&
                   _pay(job, [&] { _state.lifetime_claimed.push_back(claim_id); });
    return false;
}

bool PlayerJobService::_pay(const Value& job, const std::function<void()>& take) {
    const State before = _state;
    const int64_t fish_coin = number(job["fish_coin"]), experience = number(job["experience"]);
    const auto pay = [&] {
        take();
        changed.emit();
        return _others.owned.wallet->credit(fish_coin) &&
               (experience == 0 || _others.owned.experience->award_experience(experience));
    };
    const auto take_back = [&] {
        _state = before;
        changed.emit();
    };
    if (!_save_manager || !_save_manager->commit(pay, take_back)) return false;
    reward_claimed.emit({job["title"].text_or("job"), fish_coin, experience});
    status_changed.emit(format("payment received — $%d and %d xp", fish_coin, experience));
    changed.emit();
    return true;
}

// ---- The save

Dictionary PlayerJobService::to_save_data() const {
    Dictionary progress, completions;
    for (const auto& [id, count] : _state.daily_progress) progress.set(id, count);
    for (const std::string& id : _state.daily_completions) completions.set(id, 1);
    return {{"format_version", FORMAT_VERSION},
            {"host_board", _state.host_board},
            {"active_plan_id", _state.active_plan_id},
            {"daily_progress", progress},
            {"daily_completions", completions},
            {"daily_clock_hour", _state.daily_clock_hour},
            {"pending_rewards", _state.pending_rewards},
            {"lifetime_claimed", List(_state.lifetime_claimed.begin(), _state.lifetime_claimed.end())},
            {"statistics", Dictionary{{"fish_caught", _state.fish_caught}, {"fish_sold", _state.fish_sold}}}};
}

Dictionary PlayerJobService::default_save_data() { return PlayerJobService().to_save_data(); }

bool PlayerJobService::validate_save_data(const Value& data) {
    const Dictionary *section = data.to_dictionary(), *board = data["host_board"].to_dictionary();
    const Value& statistics = data["statistics"];
    return section && data["format_version"].to_whole_number() == FORMAT_VERSION && board &&
           (board->empty() || validate_board(*board)) && data["active_plan_id"].to_text() &&
           is_progress(data["daily_progress"]) && is_progress(data["daily_completions"]) &&
           (!section->has("daily_clock_hour") || is_clock_hour(data["daily_clock_hour"])) &&
           is_list_of(data["pending_rewards"], MAX_PENDING_REWARDS, is_reward) &&
           is_list_of(data["lifetime_claimed"], MAX_LIFETIME_CLAIMS, JobCatalog::is_valid_id) &&
           !has_double(*data["lifetime_claimed"].to_list()) &&
           statistics["fish_caught"].to_whole_number(0, MAX_PROGRESS_VALUE) &&
           statistics["fish_sold"].to_whole_number(0, MAX_PROGRESS_VALUE);
}

bool PlayerJobService::restore_from_save_data(const Value& data) {
    if (!validate_save_data(data)) return false;
    State saved;
    saved.host_board = *data["host_board"].to_dictionary();
    saved.active_plan_id = data["active_plan_id"].text_or("");
    for (const auto& [id, count] : *data["daily_progress"].to_dictionary())
        saved.daily_progress[id] = number(count);
    for (const auto& [id, count] : *data["daily_completions"].to_dictionary())
        if (number(count) > 0) saved.daily_completions.insert(id);
    saved.daily_clock_hour = data["daily_clock_hour"].to_number().value_or(
        _others.world_time ? _others.world_time->get_time_hours() : DAILY_REFRESH_HOUR);
    for (const Value& reward : *data["pending_rewards"].to_list())
        if (std::ranges::none_of(saved.pending_rewards, [&](const Value& earlier) {
                return earlier["source_plan_id"] == reward["source_plan_id"] &&
                       earlier["source_job_id"] == reward["source_job_id"];
            }))
            saved.pending_rewards.push_back(reward);
    for (const Value& id : *data["lifetime_claimed"].to_list())
        saved.lifetime_claimed.push_back(id.text_or(""));
    saved.fish_caught = number(data["statistics"]["fish_caught"]);
    saved.fish_sold = number(data["statistics"]["fish_sold"]);
    _replace_state(std::move(saved));
    return true;
}

void PlayerJobService::reset_to_defaults() { _replace_state({}); }

void PlayerJobService::_replace_state(State state) {
    // A board that came from the host stays in force, and so does the host's clock.
    if (_holds_remote_board()) {
        state.switch_to_plan(_state.active_plan_id);
        state.daily_clock_hour = _state.daily_clock_hour;
    } else {
        _active_board = _is_host ? state.host_board : Dictionary();
        if (_is_host) state.switch_to_plan(_active_board["plan_id"].text_or(""));
    }
    _state = std::move(state);
    _plan_weather();
    changed.emit();
}
