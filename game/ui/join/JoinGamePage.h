#pragma once

#include <optional>

#include "engine/interface/Control.h"
#include "game/network/session/NetworkSession.h"
#include "game/network/session/SavedServerEntry.h"

class BubbleConfirmationPage;
class ItemList;
class Label;
class SavedServerStore;
class TextField;

// Where a player finds another game: by its address, among the servers that he saved, or among those that he
// joined lately. It never connects by itself; whoever shows it decides what happens.
class JoinGamePage : public Control {
public:
    enum class Mode { DIRECT, SAVED, RECENT };

    struct Collaborators {
        NetworkSession* session = nullptr;
        SavedServerStore* saved_servers = nullptr;
        ServerTrustStore* server_trust = nullptr;
        bool gameplay_context = false; // shown over a running game, which its host may open to others here
    };
    void setup(const Collaborators& collaborators);

    void open_page(const std::string& endpoint_text = {});
    void close_page();
    // Why a join came to nothing.
    void set_status(const ConnectionFailure& failure);
    // Gives the focus to the address or to the list.
    void focus_content();

    Signal<const std::string&> join_requested; // the address as everybody writes it
    Signal<> back_requested;

    // ---- In words for the player

    static std::string friendly_connection_message(const ConnectionFailure& failure);
    static std::string format_result_code(std::string_view result_code);

protected:
    void on_ready() override;

private:
    bool _is_connecting() const;
    bool _is_naming() const { return _edited_entry_id.has_value(); }
    bool _is_listing() const { return _mode != Mode::DIRECT && !_is_naming(); }
    const SavedServerEntry* _selected() const;

    void _say(const std::string& message, bool is_error = false);
    void _set_mode(Mode mode);
    void _list_entries(const std::string& selected_id = {});
    void _refresh();
    void _refresh_session_summary(int players, int most_players);
    std::string _format_entry_details() const;

    // What the player wants, if it is an address; else he is told what is wrong.
    std::optional<ConnectionEndpoint> _read_address(const std::string& text);
    void _request_join();
    void _save();
    void _begin_naming(const std::string& entry_id, const std::string& address, const std::string& name);
    void _commit_name();
    void _toggle_favorite();
    void _ask_to_delete();
    void _delete();
    void _end_question();
    void _go_back();
    void _toggle_openness();

    Collaborators _with;
    Mode _mode = Mode::DIRECT;
    std::vector<SavedServerEntry> _entries; // as they are listed
    // While a server gets its name: the entry that is changed, or nothing in it for a new one.
    std::optional<std::string> _edited_entry_id;

    Control* _paper = nullptr;
    TextField *_address = nullptr, *_name = nullptr;
    ItemList* _list = nullptr;
    Label *_status = nullptr, *_summary = nullptr;
    BubbleConfirmationPage* _question = nullptr;
};
