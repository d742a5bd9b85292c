#include "game/ui/tidewire/TheTidewirePage.h"

#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ProgressBar.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScrollArea.h"
#include "game/jobs/PlayerJobService.h"
#include "game/ui/tidewire/WeatherForecast.h"
#include "game/ui/UtilityPageStyle.h"

namespace {

int64_t number(const Value& value, int64_t otherwise = 0) {
    return value.to_whole_number().value_or(otherwise);
}

// A host may have written anything there.
std::string words(const Value& job, const char* key, const char* otherwise = "") {
    return Text::visible(job[key].text_or(otherwise));
}

std::string reward_text(const Value& job) {
    return format("$%d  •  %d xp", number(job["fish_coin"]), number(job["experience"]));
}

// What is claimed for a job: its payment, once it has earned one, or the job itself.
std::string claim_id_of(const Value& job) {
    const std::string payment = job["claim_id"].text_or("");
    return payment.empty() ? job["id"].text_or("") : payment;
}

} // namespace

void TheTidewirePage::on_ready() {
    LaptopPage::on_ready();
    _forecast = &require<WeatherForecast>("Forecast");
    for (const char* name : {"DailyTab", "LifetimeTab", "PaymentsTab"}) {
        const View view = View(_tabs.size());
        _tabs.push_back(&require<Button>(name));
        _tabs.back()->pressed.connect(this, [this, view] { _select_view(view); });
    }
    for (const char* list : {"Jobs", "Payments"})
        require<Rows>(list).pressed.connect(this, [this](const std::string& id, Button&) { _claim(id); });
}

void TheTidewirePage::setup(PlayerJobService& jobs, const WorldTimeService& world_time) {
    _jobs = &jobs;
    _forecast->setup(jobs, world_time);
    jobs.changed.connect(this, &TheTidewirePage::_refresh);
    jobs.status_changed.connect(this, &TheTidewirePage::say);
    _refresh();
}

void TheTidewirePage::activate() {
    LaptopPage::activate();
    set_frame_enabled(true);
    _refresh();
}

void TheTidewirePage::deactivate() {
    LaptopPage::deactivate();
    set_frame_enabled(false);
    say("");
}

bool TheTidewirePage::focus_initial() {
    _tabs[_view]->grab_focus();
    return true;
}

void TheTidewirePage::on_frame(double) {
    _refresh_time();
    _forecast->follow_time();
}

void TheTidewirePage::_select_view(View view) {
    _view = view;
    _refresh();
    require<ScrollArea>("List").set_offset(0);
}

void TheTidewirePage::_refresh_time() {
    constexpr std::string_view COUNTDOWN = "refreshes in ";
    const std::string text = _jobs->get_time_until_refresh_text();
    const bool counts = text.starts_with(COUNTDOWN);
    set_texts(*this,
              {{"RefreshTime", counts ? "daily jobs refresh in " + text.substr(COUNTDOWN.size()) : text}});
}

void TheTidewirePage::_refresh() {
    constexpr const char* NOTHING[] = {"no daily jobs available", "all lifetime jobs complete",
                                       "no completed payments waiting"};
    _refresh_time();
    _forecast->refresh();
    for (size_t i = 0; i < _tabs.size(); ++i) _tabs[i]->set_pressed_quietly(i == size_t(_view));

    const List jobs = _view == DAILY      ? _jobs->get_daily_jobs()
                      : _view == LIFETIME ? _jobs->get_lifetime_jobs()
                                          : List();
    const List payments = _view == PAYMENTS ? _jobs->get_pending_rewards() : List();
    require<Rows>("Jobs").show<Panel>(jobs, claim_id_of,
                                      [this](const Value& job, Panel& row) { _show_job(job, row); });
    require<Rows>("Payments").show(payments, claim_id_of, [](const Value& payment, Control& row) {
        set_texts(row,
                  {{"Title", words(payment, "title", "completed job")}, {"Reward", reward_text(payment)}});
    });
    set_texts(*this, {{"Nothing", jobs.empty() && payments.empty() ? NOTHING[_view] : ""}});
    _lead_keys();
}

// The claims stand far to the right of the tabs. A list without any can still be longer than its place.
void TheTidewirePage::_lead_keys() {
    auto& list = require<ScrollArea>("List");
    Control* first = nullptr;
    list.for_each<Button>([&](Button& claim) {
        if (!claim.can_focus()) return;
        claim.set_neighbor(Side::TOP, first ? nullptr : _tabs[_view]);
        if (!first) first = &claim;
    });
    list.set_can_focus(!first && list.most_offset() > 0);
    for (Button* tab : _tabs) tab->set_neighbor(Side::BOTTOM, first ? first : &list);
}

void TheTidewirePage::_show_job(const Value& job, Panel& row) {
    using namespace UIPalette;
    const int64_t target = number(job["target"], 1), progress = number(job["progress"]);
    const bool is_claimable = job["claimable"].to_boolean() == true;
    const bool is_done = !is_claimable && number(job["completed_count"]) > 0;
    set_texts(row, {{"Title", words(job, "title", "job")},
                    {"Task", words(job, "description")},
                    {"Count", format("%d / %d", progress, target)},
                    {"Reward", reward_text(job)},
                    {"Claim", is_claimable ? "claim"
                              : is_done    ? "done"
                                           : "working"}});

    row.set_style(UtilityPageStyle::row_style(is_claimable));
    const Color words = is_done ? OCEAN_TEXT_SECONDARY : OCEAN_TEXT_PRIMARY;
    for (const char* name : {"Title", "Count"}) row.require<Label>(name).set_color(words);
    row.require<Label>("Task").set_color(is_claimable ? OCEAN_TEXT_PRIMARY : OCEAN_TEXT_SECONDARY);
    row.require<Label>("Reward").set_color(is_done ? OCEAN_TEXT_SECONDARY : REWARD);

    auto& bar = row.require<ProgressBar>("Progress");
    bar.set_value(100.0f * float(progress) / float(std::max<int64_t>(target, 1)));
    bar.set_styles(look().progress_trough, Style::flat(is_claimable ? REWARD
                                                       : is_done    ? OCEAN_TEXT_SECONDARY.with_alpha(0.55f)
                                                                    : BARRIER_STANDING,
                                                       6));

    auto& claim = row.require<Button>("Claim");
    claim.set_disabled(!is_claimable);
    claim.set_can_focus(is_claimable);
}

void TheTidewirePage::_claim(const std::string& claim_id) {
    if (_jobs->claim(claim_id)) return;
    say("payment could not be completed");
    _refresh();
}
