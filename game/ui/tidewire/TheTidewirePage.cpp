/*
 * Shows jobs and waiting payments under three tabs and passes claims to the job service. Each
 * change the service reports leads to _refresh, which rebuilds the lists for the open tab;
 * on_frame only keeps the countdown and the forecast in step with time, between activate and
 * deactivate. Rows are keyed by what can be claimed, and that key comes back when a row is
 * pressed. setup has to run before the page is activated, since both paths read from the service.
 */
#include "game/ui/tidewire/TheTidewirePage.h"

#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/ProgressBar.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScrollArea.h"
#include "game/ui/tidewire/WeatherForecast.h"
#include "game/ui/UtilityPageStyle.h"

namespace {

using ShownJob = PlayerJobService::ShownJob;
using PendingReward = PlayerJobService::PendingReward;

// A template, so that it takes jobs and pending rewards alike; both have fish_coin and experience.
std::string reward_text(const auto& job) { return format("$%d  •  %d xp", job.fish_coin, job.experience); }

// What is claimed for a job: its payment, once it has earned one. Until then its row goes by the job itself.
const std::string& claim_id_of(const ShownJob& job) { return job.claim_id.empty() ? job.id : job.claim_id; }

} // namespace

void TheTidewirePage::on_ready() {
    LaptopPage::on_ready();
    _forecast = &require<WeatherForecast>("Forecast");
    for (const char* name : {"DailyTab", "LifetimeTab", "PaymentsTab"}) {
        // A tab's place in the list becomes its View, so the names have to stand in the order of
        // that enum. The messages in _refresh are indexed the same way.
        const View view = View(_tabs.size());
        _tabs.push_back(&require<Button>(name));
        _tabs.back()->pressed.connect(this, [this, view] { _select_view(view); });
    }
    for (const char* list : {"Jobs", "Payments"})
        require<Rows>(list).pressed.connect(this,
                                            [this](const std::string& id, Button&) { _jobs->claim(id); });
}

void TheTidewirePage::setup(PlayerJobService& jobs, const WorldTimeService& world_time) {
    // Only a pointer is kept, so the service has to outlive its use by this page.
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
    // The old offset belonged to another tab's list, so the new one starts at its top.
    require<ScrollArea>("List").set_offset(0);
}

// Changes only the beginning of a countdown: "refreshes in 3h" becomes "daily jobs refresh in 3h".
// Any other text is shown as it comes.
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
    // The focus is looked up before the lists are rebuilt, because that can take away the row that
    // holds it.
    const Control* focused = interface().focused();
    const bool was_on_a_job = focused && focused->is_inside(require<Control>("Jobs"));

    // The open tab fills one of these at most. The other stays empty, which clears its list below,
    // and only if both are empty does the message for this tab appear.
    std::vector<ShownJob> jobs;
    std::vector<PendingReward> payments;
    if (_view == DAILY) jobs = _jobs->get_daily_jobs();
    if (_view == LIFETIME) jobs = _jobs->get_lifetime_jobs();
    if (_view == PAYMENTS) payments = _jobs->get_pending_rewards();
    // When a job earns its payment, its key changes from the job's id to the claim's, so a press
    // on the row then claims the payment.
    require<Rows>("Jobs").show<Panel>(jobs, claim_id_of,
                                      [this](const ShownJob& job, Panel& row) { _show_job(job, row); });
    require<Rows>("Payments")
        .show(payments, &PendingReward::claim_id, [](const PendingReward& payment, Control& row) {
            set_texts(row, {{"Title", Text::visible(payment.title)}, {"Reward", reward_text(payment)}});
        });
    set_texts(*this, {{"Nothing", jobs.empty() && payments.empty() ? NOTHING[_view] : ""}});
    lead_keys(_tabs, *_tabs[_view]);
    // Else the tab nearest to the last payment takes the focus, and looks open, too.
    const bool has_payment =
        std::ranges::any_of(jobs, [](const ShownJob& job) { return !job.claim_id.empty(); });
    // While another job can still be claimed, the focus is left alone.
    if (was_on_a_job && !has_payment) focus_initial();
}

void TheTidewirePage::_show_job(const PlayerJobService::ShownJob& job, Panel& row) {
    using namespace UIPalette;
    // A payment that waits counts before being done: a finished job with a claim id reads "claim",
    // and "done" appears only when it has none.
    const bool is_claimable = !job.claim_id.empty(), is_done = job.is_done && !is_claimable;
    // A host may have written anything there.
    set_texts(row, {{"Title", Text::visible(job.title)},
                    {"Task", Text::visible(job.description)},
                    {"Count", format("%d / %d", job.progress, job.target)},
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
    // The bar takes a percentage, so 3 of 4 gives 75. Both numbers become floats first, as whole
    // numbers would drop the fraction.
    bar.set_value(100.0f * float(job.progress) / float(job.target));
    bar.set_styles(look().progress_trough, Style::flat(is_claimable ? REWARD
                                                       : is_done    ? OCEAN_TEXT_SECONDARY.with_alpha(0.55f)
                                                                    : BARRIER_STANDING,
                                                       6));

    auto& claim = row.require<Button>("Claim");
    claim.set_disabled(!is_claimable);
    // Keys pass over rows with nothing to claim, instead of stopping at a button that does
    // nothing.
    claim.set_can_focus(is_claimable);
}
