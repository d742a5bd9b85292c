/*
 * Lets a player type an address or pick a saved or recent server, and asks for the connection
 * through join_requested instead of making it. _mode chooses the tab, a filled _edited_entry_id
 * means that an entry is being named, and _entries holds what the rows of the list stand for.
 * Presses and signals change these or the session, and _refresh() then derives the look of the
 * page from them. Deleting goes through a question that locks the paper meanwhile. on_ready() must
 * have found the controls before setup() brings the session and the stores.
 */
#include "game/ui/join/JoinGamePage.h"

#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/Label.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/TextField.h"
#include "game/network/identity/NetworkIdentityCrypto.h"
#include "game/network/identity/ServerTrustStore.h"
#include "game/network/session/EndpointParser.h"
#include "game/network/session/SavedServerStore.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/UtilityPageStyle.h"

namespace {

// Fills the address field when the page opens without an address and the field is still empty.
constexpr const char* FIRST_ADDRESS = "127.0.0.1:7777";
constexpr const char* ADDRESS_FORMAT_HELP = "Hostname, IPv4, or [IPv6]. Port 7777 is used when omitted; "
                                            "include the port shown by a host when it differs.";
constexpr const char* DIRECT_WORKFLOW_HELP =
    "Join Now connects once; Save Server stores this address locally.";

// on_ready() connects the tab buttons from this table and _refresh() marks the current one from
// it, so a new tab needs its row here.
constexpr std::pair<const char*, JoinGamePage::Mode> TABS[] = {{"DirectButton", JoinGamePage::Mode::DIRECT},
                                                               {"SavedButton", JoinGamePage::Mode::SAVED},
                                                               {"RecentButton", JoinGamePage::Mode::RECENT}};

// A favorite seen with 2 of 8 players reads "★ Name  —  address  —  2 / 8 players". Without a
// known maximum the last part is left out, since 0 means that no count was observed.
std::string row_text(const SavedServerEntry& entry) {
    std::string text = format("%s%s  —  %s", entry.favorite ? "★ " : "", Text::visible(entry.display_name),
                              entry.normalized_endpoint);
    if (entry.last_observed_max_players > 0)
        text +=
            format("  —  %d / %d players", entry.last_observed_player_count, entry.last_observed_max_players);
    return text;
}

} // namespace

void JoinGamePage::on_ready() {
    _paper = &require<Control>("Paper");
    _address = &require<TextField>("Address");
    _name = &require<TextField>("NameEdit");
    _list = &require<ItemList>("ServerList");
    _status = &require<Label>("Status");
    _summary = &require<Label>("SessionSummary");
    _question = &require<BubbleConfirmationPage>("DeleteConfirmation");

    for (const auto& [name, mode] : TABS) when_pressed(name, [this, mode = mode] { _set_mode(mode); });
    when_pressed("JoinButton", [this] { _request_join(); });
    // One button takes two steps: _save() checks the address and opens the name field, and the
    // next press, now while naming, stores the entry.
    when_pressed("SaveButton", [this] { _is_naming() ? _commit_name() : _save(); });
    when_pressed("EditButton", [this] {
        if (const SavedServerEntry* entry = _selected())
            _begin_naming(entry->entry_id, entry->normalized_endpoint, entry->display_name);
    });
    when_pressed("FavoriteButton", [this] { _toggle_favorite(); });
    when_pressed("DeleteButton", [this] { _ask_to_delete(); });
    when_pressed("CancelButton", [this] { _with.session->cancel_connection(); });
    when_pressed("BackButton", [this] { _go_back(); });
    when_pressed("OpenCloseButton", [this] { _toggle_openness(); });
    // While an entry is being named, Enter in the address leads on to the name instead of joining.
    _address->submitted.connect(this, [this] {
        if (!_is_naming()) return _request_join();
        _name->grab_focus();
        _name->select_all();
    });
    _name->submitted.connect(this, &JoinGamePage::_commit_name);
    _list->selected_changed.connect(this, [this](int) { _refresh(); });
    _list->chosen.connect(this, [this](int) { _request_join(); });
    auto& details = require<ScrollArea>("DetailsScroll");
    details.range_changed.connect(this, [&details] {
        const bool is_long = details.most_offset() > 0;
        // Details that fit without scrolling are passed over by the focus, as there is nothing to
        // do in them.
        details.set_can_focus(is_long);
        details.set_scrolling_enabled(is_long); // else a stick moves the list
    });
    _question->confirmed.connect(this, &JoinGamePage::_delete);
    // The paper has to be usable again before its delete button can take the focus back.
    _question->cancelled.connect(this, [this] {
        _end_question();
        require<Button>("DeleteButton").grab_focus();
    });
    set_visible(false);
}

// The session and the saved servers are needed from here on, as _refresh() uses them unchecked.
// The server trust may be null, and then the details leave out the host's identity.
void JoinGamePage::setup(const Collaborators& collaborators) {
    _with = collaborators;
    NetworkSession& session = *_with.session;
    session.state_changed.connect(this, [this](NetworkSession::State) { _refresh(); });
    session.status_message_changed.connect(this, [this](const std::string& message) { _say(message); });
    session.connection_error.connect(this, &JoinGamePage::set_status);
    session.peer_count_changed.connect(this, &JoinGamePage::_refresh_session_summary);
    // The store's change makes the list anew, so the selection is carried over by id and not by
    // row, which may have moved. The conditional makes a copy of the id, which outlives the entry
    // that _list_entries() clears away.
    _with.saved_servers->data_changed.connect(this, [this] {
        const SavedServerEntry* selected = _selected();
        _list_entries(selected ? selected->entry_id : "");
    });
    _refresh();
}

// ---- Opening and closing

void JoinGamePage::open_page(const std::string& endpoint_text) {
    if (!endpoint_text.empty())
        _address->set_text(endpoint_text);
    else if (_address->text().empty())
        _address->set_text(FIRST_ADDRESS);
    set_visible(true);
    UtilityPageStyle::animate_in(*this);
    // An address handed in opens the direct tab, where it can be seen; otherwise the last tab
    // stays. The page must be visible by now, because focus_content() does nothing on a hidden
    // one.
    _set_mode(endpoint_text.empty() ? _mode : Mode::DIRECT);
}

// Drops a half-finished name and an open question, so that neither waits at the next opening. A
// connection attempt isn't cancelled here, but in _go_back().
void JoinGamePage::close_page() {
    _edited_entry_id.reset();
    _end_question();
    set_visible(false);
}

// Goes back one step at a time: the first press leaves the naming and stays on the page, the next
// one cancels an attempt under way and asks the owner to leave.
void JoinGamePage::_go_back() {
    if (_is_naming()) {
        _edited_entry_id.reset();
        _refresh();
        return focus_content();
    }
    if (_is_connecting()) _with.session->cancel_connection();
    back_requested.emit();
}

// Also serves to begin a tab afresh, as after saving. Naming ends before the entries are listed,
// because _list_entries() refreshes the page and would otherwise still show the name field.
void JoinGamePage::_set_mode(Mode mode) {
    _mode = mode;
    _edited_entry_id.reset();
    _end_question();
    _list_entries();
    focus_content();
}

// Gives the focus to the list while one is shown, else to the address with its text selected, so
// that typing replaces it.
void JoinGamePage::focus_content() {
    if (!is_visible()) return;
    if (_is_listing()) return _list->grab_focus();
    _address->grab_focus();
    _address->select_all();
}

// ---- What it shows

bool JoinGamePage::_is_connecting() const {
    return _with.session->state == NetworkSession::CONNECTING ||
           _with.session->state == NetworkSession::AUTHENTICATING;
}

// The row number serves as index into _entries, so both must be filled together, as
// _list_entries() does. The pointer holds only until the next listing.
const SavedServerEntry* JoinGamePage::_selected() const {
    return _list->selected() < 0 ? nullptr : &_entries[size_t(_list->selected())];
}

// Clears _entries first, which ends all pointers from _selected(); callers that need an id
// afterwards have to pass a copy. An id that isn't found selects no row, which is how a deleted
// entry drops out.
void JoinGamePage::_list_entries(const std::string& selected_id) {
    _entries.clear();
    // The direct tab matches neither line and leaves the list empty.
    if (_mode == Mode::SAVED) _entries = _with.saved_servers->get_saved_entries();
    if (_mode == Mode::RECENT) _entries = _with.saved_servers->get_recent_entries();
    std::vector<ItemList::Item> rows;
    for (const SavedServerEntry& entry : _entries) rows.push_back({.text = row_text(entry)});
    _list->set_items(std::move(rows));
    const auto selected = std::ranges::find(_entries, selected_id, &SavedServerEntry::entry_id);
    if (selected != _entries.end()) _list->select(int(selected - _entries.begin()));
    _refresh();
}

// Works out the whole page from the mode, the selection, the naming and the session, without
// regard to what has changed. Whoever changes one of these calls it afterwards.
void JoinGamePage::_refresh() {
    const NetworkSession& session = *_with.session;
    // Outside the list no entry counts, even if a row is still selected, so the buttons below
    // don't act for a hidden choice.
    const SavedServerEntry* entry = _is_listing() ? _selected() : nullptr;
    const bool connecting = _is_connecting(), naming = _is_naming(), listing = _is_listing(),
               saved = listing && _mode == Mode::SAVED, recent = listing && _mode == Mode::RECENT;
    for (const auto& [name, mode] : TABS) require<Button>(name).set_pressed_quietly(mode == _mode);

    require<Control>("AddressCard").set_visible(!listing);
    _address->set_editable(!connecting);
    // The second line explains joining and saving, which don't apply while a name is being
    // entered.
    require<Label>("AddressHelper")
        .set_text(naming ? ADDRESS_FORMAT_HELP : format("%s\n%s", ADDRESS_FORMAT_HELP, DIRECT_WORKFLOW_HELP));
    require<Control>("NameEntry").set_visible(naming);
    require<Control>("Servers").set_visible(listing);
    require<Label>("Details").set_text(_format_entry_details());

    const auto show = [this](const char* name, bool is_shown, const char* caption = nullptr,
                             bool is_disabled = false) {
        auto& button = require<Button>(name);
        button.set_visible(is_shown);
        button.set_disabled(is_disabled);
        if (caption) button.set_text(caption);
    };
    // In a list, joining needs a selected row; with a typed address it is open unless an attempt
    // is running.
    show("JoinButton", true, _mode == Mode::DIRECT ? "join\nnow" : "join", connecting || (listing && !entry));
    require<Button>("JoinButton").set_font_size(_mode == Mode::DIRECT ? 20 : 24);
    // Saving makes no sense for what is in the saved list already. A recent server can be saved,
    // but must be selected first.
    show("SaveButton", !saved, naming ? "save" : "save\nserver", connecting || (recent && !entry));
    show("EditButton", saved && entry);
    show("FavoriteButton", saved && entry, entry && entry->favorite ? "unfavorite" : "favorite");
    show("DeleteButton", entry, recent ? "remove" : "delete");
    show("CancelButton", connecting);
    // Offered to a host in a running game, with the caption naming what the press will do.
    show("OpenCloseButton", _with.gameplay_context && session.is_host(),
         session.is_open_host() ? "close\ngame" : "open\ngame");

    _summary->set_visible(_with.gameplay_context && session.state != NetworkSession::INACTIVE);
    // The status line gives up 228 units of its width while the summary stands beside it.
    require<Control>("StatusPlace").set_size({_summary->is_visible() ? 800 : 1028, 56}); // never over it
    _refresh_session_summary(session.get_player_count(), session.get_session_max_players());
    // Must follow the call above, which replaces the whole text. A host on port 7777 with 2 of 8
    // players then reads "UDP 7777 • 2 / 8 players".
    if (session.is_host())
        _summary->set_text(format("UDP %d • %s", session.get_host_port(), _summary->text()));
    // The store's warning fills the line only when nothing else is said there, so it doesn't push
    // away a newer message.
    if (_status->text().empty()) _say(_with.saved_servers->get_recovery_warning());
    // What had the focus may have gone.
    if (is_visible() && interface().is_led_by_keys() && !interface().focused()) focus_content();
}

void JoinGamePage::_refresh_session_summary(int players, int most_players) {
    _summary->set_text(format("%d / %d players", players, most_players));
}

std::string JoinGamePage::_format_entry_details() const {
    const SavedServerEntry* entry = _selected();
    // Without a selection the text tells an empty list from one in which nothing is chosen yet.
    if (!entry)
        return !_entries.empty()      ? "Select a server."
               : _mode == Mode::SAVED ? "No saved servers yet."
                                      : "No recent connections yet.";
    std::string details;
    // Puts a line break before all lines but the first, so that parts left out leave no gap.
    const auto add = [&](const char* pattern, const auto&... values) {
        details += (details.empty() ? "" : "\n") + format(pattern, values...);
    };
    if (_mode == Mode::SAVED) add("Name: %s", Text::visible(entry->display_name));
    add("Address: %s", entry->normalized_endpoint);
    if (_with.server_trust) {
        const Dictionary pin = _with.server_trust->get_record(entry->get_endpoint());
        // A record without a readable fingerprint is still formatted, from an empty text; "Not
        // verified yet" is kept for a missing record.
        const std::string* fingerprint = pin["fingerprint"].to_text();
        add("Host identity: %s", pin.empty() ? "Not verified yet"
                                             : NetworkIdentityCrypto::format_fingerprint(
                                                   fingerprint ? *fingerprint : std::string()));
    }
    const std::string& server_name = entry->last_observed_server_name;
    // A saved entry often bears the server's own name, and then the line would say the same twice.
    // Recent entries have no "Name" line, so there it is always given when known.
    if (!server_name.empty() && (_mode != Mode::SAVED || server_name != entry->display_name))
        add("Server name: %s", Text::visible(server_name));
    if (entry->last_observed_max_players > 0)
        add("Players: %d / %d", entry->last_observed_player_count, entry->last_observed_max_players);
    if (entry->last_success_at_unix > 0)
        add("Last connected: %s", Clock::utc_date_time(entry->last_success_at_unix));
    if (!entry->last_result_code.empty()) add("Last result: %s", format_result_code(entry->last_result_code));
    return details;
}

// ---- Joining

std::optional<ConnectionEndpoint> JoinGamePage::_read_address(const std::string& text) {
    // An address that can't be parsed puts the parser's reason on the status line, so callers just
    // stop on an empty result.
    ConnectionEndpoint endpoint = EndpointParser::parse(text);
    if (endpoint.is_valid()) return endpoint;
    _say(endpoint.error_message, true);
    return std::nullopt;
}

void JoinGamePage::_request_join() {
    _with.session->reset_failure();
    const SavedServerEntry* entry = _is_listing() ? _selected() : nullptr;
    // A selected row goes before the address field, which may still hold something typed earlier.
    const auto endpoint = _read_address(entry ? entry->normalized_endpoint : _address->text());
    if (!endpoint) return;
    // Whoever presses again in his impatience would begin anew each time, and never get there.
    const auto current = _with.session->get_current_endpoint();
    // The normalized forms are compared, not the typed ones. Another address passes, so one can
    // change the target during an attempt.
    if (_is_connecting() && current && current->normalized_display == endpoint->normalized_display) return;
    _say(_with.gameplay_context ? "" : "Connecting…"); // whoever plays is asked first
    // The field takes over the normalized form, also for a server picked from a list, so the
    // direct tab shows what was last asked for.
    _address->set_text(endpoint->normalized_display);
    join_requested.emit(endpoint->normalized_display);
}

void JoinGamePage::_toggle_openness() {
    _with.session->set_host_open(!_with.session->is_open_host());
    // The caption of the button depends on the openness that was just changed.
    _refresh();
}

// ---- Saved servers

void JoinGamePage::_save() {
    // Stores nothing yet: it checks the address, looks for an existing bookmark, and hands over to
    // _begin_naming().
    const SavedServerEntry* entry = _selected();
    const auto endpoint = _read_address(entry ? entry->normalized_endpoint : _address->text());
    if (!endpoint) return;
    if (const auto known = _with.saved_servers->find_saved_by_endpoint(*endpoint)) {
        _say(format("Already saved locally as “%s”.", Text::visible(known->display_name)), true);
        // _set_mode() lists without a selection, so the known entry is selected by the second
        // listing. The other way round, the selection would be lost again.
        _set_mode(Mode::SAVED);
        return _list_entries(known->entry_id);
    }
    const std::string seen_name = entry ? entry->last_observed_server_name : std::string();
    // The name the server gave when last seen is proposed, or else the host part of the address.
    _begin_naming("", endpoint->normalized_display, seen_name.empty() ? endpoint->host : seen_name);
}

void JoinGamePage::_begin_naming(const std::string& entry_id, const std::string& address,
                                 const std::string& name) {
    _address->set_text(address);
    _name->set_text(name);
    // An empty id still fills the optional and so begins the naming, but of a new entry;
    // _commit_name() tells the two apart by it. It must be set before _refresh(), which shows the
    // name field that then takes the focus.
    _edited_entry_id = entry_id;
    _refresh();
    _name->grab_focus();
    _name->select_all();
}

void JoinGamePage::_commit_name() {
    const auto endpoint = _read_address(_address->text());
    if (!endpoint || !_is_naming()) return;
    const std::string edited_id = *_edited_entry_id;
    const auto entry = _with.saved_servers->save_or_update_entry(_name->text(), *endpoint, edited_id);
    // The naming goes on after a failure, with both fields as they were, so that the player can
    // correct them.
    if (!entry) return _say("Could not save. Check the server name and address.", true);
    _say(edited_id.empty() ? format("Saved locally as “%s”.", Text::visible(entry->display_name))
                           : "Server updated.");
    // Ends the naming and shows the saved tab; the listing after it selects the stored entry.
    _set_mode(Mode::SAVED);
    _list_entries(entry->entry_id);
}

void JoinGamePage::_toggle_favorite() {
    const SavedServerEntry* entry = _selected();
    if (!entry) return;
    // A copy, because the entry lies in _entries, which is cleared when the list is made anew.
    const std::string id = entry->entry_id;
    const bool is_saved = _with.saved_servers->set_favorite(id, !entry->favorite);
    // Success empties the line, since the star in the row shows it.
    _say(is_saved ? "" : "Could not change the local entry.", !is_saved);
    _list_entries(id);
}

void JoinGamePage::_ask_to_delete() {
    constexpr double SLIDE = 0.18;
    constexpr float BEHIND_QUESTION = 0.4f;
    constexpr auto CANCEL = BubbleConfirmationPage::InitialFocus::CANCEL;
    if (!_selected()) return;
    // Both lists share one question, but a recent entry is "removed" and a bookmark "deleted", as
    // on the button that led here.
    if (_mode == Mode::RECENT)
        _question->configure("Remove this recent connection from this device?", "remove", "cancel", CANCEL);
    else
        _question->configure("Delete this saved-server bookmark from this device?", "delete", "cancel",
                             CANCEL);
    _paper->set_usable(false); // so that the entry that is asked about stays selected
    _paper->set_opacity(BEHIND_QUESTION);
    _question->transition_in(SLIDE);
}

void JoinGamePage::_delete() {
    const SavedServerEntry* entry = _selected();
    // The id is copied before the stores are touched, as a removal may make the list anew and take
    // the entry away. If the entry has gone while the question stood, the id is empty and nothing
    // is removed.
    const std::string id = entry ? entry->entry_id : "";
    // Comes before the check, so the paper is unlocked even when there is nothing to delete, and
    // before focus_content(), which needs it usable.
    _end_question();
    if (id.empty()) return;
    SavedServerStore& servers = *_with.saved_servers;
    const bool is_recent = _mode == Mode::RECENT;
    if (is_recent ? servers.remove_recent_entry(id) : servers.remove_saved_entry(id))
        _say(is_recent ? "Removed from recent connections." : "Removed from saved servers.");
    else
        _say("Could not remove the local entry.", true);
    _list_entries();
    focus_content();
}

// Undoes what _ask_to_delete() did to the paper. It also runs when no question is open, on
// changing the tab and on closing the page.
void JoinGamePage::_end_question() {
    _question->hide_page();
    _paper->set_usable(true);
    _paper->set_opacity(1);
}

// ---- The status line

void JoinGamePage::_say(const std::string& message, bool is_error) {
    // Two lines get a height of 56, a single one 32. An empty message clears the line, and the
    // next _refresh() may put the store's warning there.
    const bool has_advice = message.find('\n') != message.npos; // in a second line
    _status->set_minimum_size({0, has_advice ? 56 : 32});
    _status->set_text(message);
    _status->set_color(is_error ? UIPalette::OCEAN_DANGER : UIPalette::OCEAN_TEXT_PRIMARY);
    // Dark red can't be read on the panel.
    _status->set_ground(is_error ? Style::from(UIPalette::ERROR_NOTE) : Style());
}

void JoinGamePage::set_status(const ConnectionFailure& failure) {
    _say(friendly_connection_message(failure), true);
}

// Causes without words of their own here keep the message that came with the failure.
std::string JoinGamePage::friendly_connection_message(const ConnectionFailure& failure) {
    if (failure.cause == ConnectionFailure::SERVER_FULL) return "Server is full.";
    if (failure.cause == ConnectionFailure::UNREACHABLE) return "Could not reach the server.";
    return failure.message;
}

std::string JoinGamePage::format_result_code(std::string_view result_code) {
    constexpr std::pair<std::string_view, const char*> TEXTS[] = {
        {"success", "Connected successfully"},
        {"protocol_mismatch", "Protocol versions did not match"},
        {"server_full", "Server was full"},
        {"cancelled", "Connection cancelled"},
        {"timeout", "Could not reach the server"},
        {"connection_failed", "Could not reach the server"},
        {"server_unavailable", "Could not reach the server"}};
    // Case and outer spaces don't matter: " Timeout " finds "timeout". Three codes share one text,
    // and an unknown one gets the general sentence, so a raw code doesn't reach the player.
    const std::string code = Text::lower(Text::trim(result_code));
    const auto found = std::ranges::find(TEXTS, code, &std::pair<std::string_view, const char*>::first);
    return found == std::end(TEXTS) ? "Connection was unsuccessful" : found->second;
}
