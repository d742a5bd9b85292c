/*
 * Fills a laptop page with three lists, one visible at a time, and turns presses on their buttons
 * into calls on the NetworkPlayerListService. The tab buttons, the service's signals and a timer
 * that runs between activate and deactivate lead to _refresh, which reads the current list anew
 * and draws it by _tab; no copy of the lists is kept here. What takes something away, such as a
 * block, a kick or a ban, is asked about first and done by a callback after the answer, whereas
 * muting, unmuting and unblocking happen at once. Until setup has handed over the service,
 * _refresh does nothing.
 */
#include "game/ui/players/PlayersPage.h"

#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/players/NetworkPlayerListService.h"

namespace {

constexpr double REFRESH_SECONDS = 1; // how far away somebody is changes by itself

// A long name makes room for what follows it.
void show_identity(Control& row, const std::string& name, const std::string& details,
                   const std::string& second_line = {}) {
    // The details are measured first and the name gets what is left: in a label 300 wide, details
    // of 120 leave 180 for the name. The second line is not measured, since it brings its own line
    // break and takes no room from the name.
    auto& label = row.require<Label>("Identity");
    const float room = label.size().x - TextLayout(details, label.font(), label.font_size()).size().x;
    const TextLayout fitting = TextLayout::shortened(name, label.font(), label.font_size(), room);
    label.set_text(Text::embedded(fitting.text()) + details + second_line);
}

// A record without a name as text is shown as "Player".
std::string name_of(const Dictionary& record) { return record["last_known_display_name"].text_or("Player"); }

std::string suffix_of(const std::string& fingerprint) {
    return NetworkIdentityCrypto::compact_suffix(fingerprint);
}

std::string date_of(int64_t unix_seconds) {
    // Ten characters are the length of a date such as 2024-05-01; the time behind it is cut off.
    constexpr size_t WITHOUT_TIME = 10;
    return Clock::utc_date_time(unix_seconds).substr(0, WITHOUT_TIME);
}

void show_player(const PlayerListEntry& entry, Control& row) {
    // A host who is also the local player gets "  [host, You]", a guest elsewhere gets no brackets
    // at all. The comma is added only if "host" already stands there.
    std::string marks;
    if (entry.is_host) marks = "host";
    if (entry.is_local_player) marks += marks.empty() ? "You" : ", You";
    if (!marks.empty()) marks = format("  [%s]", marks);
    show_identity(row, entry.display_name, format("%s · %s", marks, entry.compact_fingerprint),
                  "\n" + entry.continuity_state);
    row.set_tooltip(NetworkIdentityCrypto::format_fingerprint(entry.full_fingerprint));
    // The host is tested before the ping, so his row says "Local" whatever number the entry holds.
    // A negative ping means that there is none to show and becomes a dash, while 0 is still shown
    // as "0 ms".
    set_texts(row, {{"Ping", entry.is_host                ? "Local"
                             : entry.ping_to_host_ms >= 0 ? format("%d ms", entry.ping_to_host_ms)
                                                          : "—"},
                    {"Mute", entry.muted ? "unmute" : "mute"}});
    // Nobody can mute or block himself. Whether he may kick or ban is not worked out here but
    // taken from the entry.
    row.require<Button>("Mute").set_disabled(entry.is_local_player);
    row.require<Button>("Block").set_disabled(entry.is_local_player);
    row.require<Button>("Kick").set_disabled(!entry.can_kick);
    row.require<Button>("Ban").set_disabled(!entry.can_ban);
}

void show_relationship(const Dictionary& record, Control& row) {
    const std::string fingerprint = record["fingerprint"].text_or("");
    const bool is_blocked = record["blocked"] == true;
    // Someone both muted and blocked appears as "Blocked"; the other word is left for records that
    // are not blocked.
    show_identity(row, name_of(record),
                  format(" · %s    %s", suffix_of(fingerprint), is_blocked ? "Blocked" : "Muted"));
    row.set_tooltip(NetworkIdentityCrypto::format_fingerprint(fingerprint));
    // A block has to be lifted before a mute: while it lasts, "Unblock" is offered and "Unmute" is
    // disabled.
    row.require<Control>("Unblock").set_visible(is_blocked);
    row.require<Control>("UnblockTray").set_visible(is_blocked);
    row.require<Button>("Unmute").set_disabled(is_blocked);
}

void show_ban(const Dictionary& record, Control& row) {
    const std::string fingerprint = record["target_fingerprint"].text_or("");
    // A ban without a usable time falls back to 0, which date_of turns into 1970-01-01.
    show_identity(row, name_of(record),
                  format(" · %s    banned %s", suffix_of(fingerprint),
                         date_of(record["banned_unix"].to_whole_number().value_or(0))));
    row.set_tooltip(NetworkIdentityCrypto::format_fingerprint(fingerprint));
}

} // namespace

// Indexed by Tab, so the rows must stay in the order of that enum. The first two texts of a row
// are names of controls that require looks up, the third is what the player reads when the list is
// empty.
const std::array<PlayersPage::TabParts, 3> PlayersPage::TABS{
    {{"PlayersFilter", "Players", "No authenticated players."},
     {"RelationshipsFilter", "Relationships", "No muted or blocked identities."},
     {"BannedFilter", "Bans", "No banned identities."}}};

void PlayersPage::on_ready() {
    LaptopPage::on_ready();
    for (const Tab tab : {Tab::PLAYERS, Tab::RELATIONSHIPS, Tab::BANNED})
        when_pressed(TABS[size_t(tab)].filter, [this, tab] {
            // The tab has to change before the refresh, which decides by it what to fetch and
            // which list to show.
            _tab = tab;
            _refresh();
        });
    require<Rows>("Players").pressed.connect(this, &PlayersPage::_on_player_pressed);
    require<Rows>("Relationships").pressed.connect(this, &PlayersPage::_on_relationship_pressed);
    // The button is not looked at, so a press on any button of a ban's row asks about lifting the
    // ban. The callback keeps its own copy of the fingerprint, because it runs after this handler
    // has returned.
    require<Rows>("Bans").pressed.connect(this, [this](const std::string& fingerprint, Button&) {
        _ask_about(fingerprint, format("Unban %s?", NetworkIdentityCrypto::compact_suffix(fingerprint)),
                   [this, fingerprint] { _service->unban(fingerprint); });
    });
    when_pressed("ResetArtwork", [this] {
        ask({"Clear all shared paint from this session?\nThis cannot be undone."},
            [this] { _service->reset_session_artwork(); });
    });
}

void PlayersPage::setup(NetworkPlayerListService& players) {
    _service = &players;
    players.entries_changed.connect(this, &PlayersPage::_refresh);
    players.session_artwork_changed.connect(this, &PlayersPage::_refresh_artwork);
    // The message is shown whether the action succeeded or not; the flag that comes with it is not
    // used.
    players.moderation_finished.connect(this, [this](bool, const std::string& message) { say(message); });
    _refresh();
}

void PlayersPage::activate() {
    LaptopPage::activate();
    _refresh();
    _refresh_regularly();
}

void PlayersPage::deactivate() {
    LaptopPage::deactivate();
    // Without this the timer would go on setting itself again after the page is left.
    _next_refresh.stop();
    say("");
}

// ---- What it shows

void PlayersPage::_refresh_regularly() {
    // Fires once and then sets itself again, and the handle in _next_refresh always belongs to the
    // latest wait, so that one stop ends the chain. The timer redraws just the list of players;
    // the other tabs wait for entries_changed.
    _next_refresh = after(REFRESH_SECONDS, [this] {
        if (_tab == Tab::PLAYERS) _refresh();
        _refresh_regularly();
    });
}

void PlayersPage::_refresh() {
    // The page can be activated before setup has run.
    if (!_service) return;
    const bool is_host = _service->is_local_host();
    require<Label>("ConnectedCount")
        .set_text(format("%d / %d connected", _service->get_connected_count(), _service->get_max_players()));
    require<Button>("BannedFilter").set_visible(is_host);
    require<Control>("Artwork").set_visible(is_host && _tab == Tab::PLAYERS);
    _refresh_artwork();

    // Relationships and bans keep the fingerprint under different keys, so this makes a reader for
    // a given key. It holds the bare pointer, which is fine for the string literals passed below.
    const auto fingerprint_of = [](const char* key) {
        return [key](const Dictionary& record) { return record[key].text_or(""); };
    };
    const TabParts& shown = TABS[size_t(_tab)];
    std::vector<Button*> tabs;
    // Comparing addresses is enough to find the current tab, since both references point into the
    // one TABS array.
    for (const TabParts& parts : TABS) {
        tabs.push_back(&require<Button>(parts.filter));
        tabs.back()->set_pressed_quietly(&parts == &shown);
        require<Rows>(parts.list).set_visible(&parts == &shown);
    }
    if (_tab == Tab::PLAYERS)
        _show(_service->get_entries(), &PlayerListEntry::full_fingerprint, show_player);
    else if (_tab == Tab::RELATIONSHIPS)
        _show(_service->get_relationships(), fingerprint_of("fingerprint"), show_relationship);
    else
        _show(_service->get_bans(), fingerprint_of("target_fingerprint"), show_ban);
    // The buttons were collected in the order of TABS, so _tab is a valid index here too.
    lead_keys(tabs, *tabs[size_t(_tab)]);
}

template <class Things, class IdOf, class Fill>
void PlayersPage::_show(const Things& things, IdOf id_of, Fill fill) {
    // The list and the text for an empty one are picked by _tab, so the things passed in must
    // belong to that tab.
    require<Rows>(TABS[size_t(_tab)].list).show(things, id_of, fill);
    auto& empty = require<Label>("Nobody");
    empty.set_visible(things.empty());
    empty.set_text(TABS[size_t(_tab)].nobody);
}

void PlayersPage::_refresh_artwork() {
    const auto [canvases, cells] = _service->get_session_artwork_counts();
    require<Label>("ArtworkCounts")
        .set_text(format("session artwork · %d layers · %d painted pixels", canvases, cells));
    // With no layers there is nothing to clear.
    require<Button>("ResetArtwork").set_disabled(canvases == 0);
}

// ---- What can be done about somebody

// A key that ends in a friend's six digits is soon made, and so he is shown in full.
void PlayersPage::_ask_about(const std::string& fingerprint, const std::string& question,
                             std::function<void()> confirmed) {
    ask({format("%s\n\n%s", question, NetworkIdentityCrypto::format_fingerprint(fingerprint))},
        std::move(confirmed));
}

void PlayersPage::_on_player_pressed(const std::string& fingerprint, Button& button) {
    // Fetched anew, because the player may have left or been muted since the row was drawn. If he
    // is gone, the press does nothing.
    const std::vector<PlayerListEntry> entries = _service->get_entries();
    const auto found = std::ranges::find(entries, fingerprint, &PlayerListEntry::full_fingerprint);
    if (found == entries.end()) return;
    // Copied out of the entry, which ends with this function while the question may still be open.
    // The service gets this plain name; the embedded form is meant for the text of the question.
    const std::string name = found->display_name;
    // Several may be called the same.
    const std::string who = format("%s · %s", Text::embedded(name), found->compact_fingerprint);
    // The button's name decides, and whatever is not one of the first three counts as a ban. Mute
    // flips the state just fetched, not the one the button showed.
    if (button.name() == "Mute")
        _service->set_muted(fingerprint, name, !found->muted);
    else if (button.name() == "Block")
        _ask_about(fingerprint,
                   format("Block %s?\nTheir local social and visual presentation will be hidden.", who),
                   [this, fingerprint, name] { _service->set_blocked(fingerprint, name, true); });
    else if (button.name() == "Kick")
        _ask_about(fingerprint, format("Remove %s from this session?", who),
                   [this, fingerprint] { _service->kick(fingerprint); });
    else
        _ask_about(fingerprint, format("Ban %s from this server?", who),
                   [this, fingerprint, name] { _service->ban(fingerprint, name); });
}

// Both buttons undo something, so neither asks first. The record is looked up for the name that
// the service wants along with the fingerprint; a fingerprint in no record leads to no call.
void PlayersPage::_on_relationship_pressed(const std::string& fingerprint, Button& button) {
    for (const Dictionary& record : _service->get_relationships())
        if (record["fingerprint"] == fingerprint)
            button.name() == "Unblock" ? _service->set_blocked(fingerprint, name_of(record), false)
                                       : _service->set_muted(fingerprint, name_of(record), false);
}
