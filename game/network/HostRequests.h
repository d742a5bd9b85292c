#pragma once

#include <deque>
#include <map>

#include "engine/crypto/Crypto.h"
#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"
#include "game/save/PlayerSaveManager.h"

// What every request carries, and every answer to one.
struct HostRequest {
    static constexpr size_t MAX_ID_LENGTH = 96;
    static constexpr double MOST_PATIENCE = 10; // seconds; an older host says nothing to what it doesn't know
    std::string request_id, session_id;

    template <class Request>
    static void describe_ids(Entries<Request>& entries) {
        entries.add("request_id", &Request::request_id, 1, MAX_ID_LENGTH);
        entries.add("session_id", &Request::session_id, 1, MAX_ID_LENGTH);
    }
};
struct HostAnswer {
    static constexpr size_t MAX_MESSAGE_LENGTH = 160;
    std::string result_id, request_id, session_id;
    int target_peer_id = 0;
    bool accepted = false;
    std::string message; // for the player

    template <class Answer>
    static void describe_answer(Entries<Answer>& entries) {
        entries.add("result_id", &Answer::result_id, 1, HostRequest::MAX_ID_LENGTH);
        entries.add("request_id", &Answer::request_id, 1, HostRequest::MAX_ID_LENGTH);
        entries.add("session_id", &Answer::session_id);
        entries.add("target_peer_id", &Answer::target_peer_id);
        entries.add("accepted", &Answer::accepted);
        entries.add("message", &Answer::message, 0, MAX_MESSAGE_LENGTH);
    }
};

// The way in which a player gets what the host decides and what his own game keeps, one at a time:
//
//     player                                host
//     ask()                           ->    decide()
//     check(), apply(), save          <-    answer
//     on_finished(), acknowledgement  ->    on_acknowledged(), and the next one may come
//
// Only the player's own game knows what he owns, so it looks again before it changes anything, and when the
// change can't be saved, nothing has happened. Everybody plays on while it is saved, and only then is
// anything said. A request that arrives twice gets the same answer twice. One that nobody answers ends by
// itself, and what is granted later is declined. The host's own player goes the same way, without a line
// between.
//
// A service adds what a request and its answer are made of, and the five functions named here. Those that
// tell by a text why not give an empty one when all is well.
template <class Request, class Answer>
class HostRequests : public Node {
public:
    bool is_pending() const { return _asked.has_value(); }

protected:
    struct Terms {
        Call submit, receive, acknowledge;
        Channel channel;
        const char *request_prefix, *answer_prefix; // of their ids
        const char* already_pending;                // "A sale is already pending."
        const char* failed;                         // "Sale could not be completed."
    };
    HostRequests(const Terms& terms, NetworkSession& session, PlayerSaveManager& saves)
        : _terms(terms), _session(session), _saves(saves),
          _submit(this, terms.submit, FROM_PLAYERS, &HostRequests::_on_request, terms.channel),
          _receive(this, terms.receive, FROM_HOST, &HostRequests::_on_answer, terms.channel),
          _acknowledge(this, terms.acknowledge, FROM_PLAYERS, &HostRequests::_on_acknowledged,
                       terms.channel) {
        session.game_over.connect(this, &HostRequests::_on_game_over);
        session.peer_removed.connect(this, [this](int peer) { _guests.erase(peer); });
    }
    NetworkSession& session() const { return _session; }

    // ---- On the player's side

    bool can_ask(Capability capability) const {
        return _session.is_gameplay_session_active() && _session.supports_server_capability(capability);
    }
    // Gives the request its ids, and tells that of the request.
    std::string ask(Request request) {
        _acknowledge_last();
        request.request_id = Crypto::random_id(_terms.request_prefix);
        request.session_id = _session.get_session_id();
        _asked = request;
        after(HostRequest::MOST_PATIENCE, [this, id = request.request_id] {
            if (_asked && !_is_granted && _asked->request_id == id)
                _finish({}, false, "The host did not answer.");
        });
        on_pending(request.request_id);
        _submit.ask_host(Entries<Request>::write(request));
        return request.request_id;
    }
    virtual void on_pending(const std::string& /*request_id*/) {}
    // Whether what was granted fits what the player owns now. Changes nothing.
    virtual std::string check(const Request& asked, const Answer& granted) = 0;
    // Changes what the player owns. When it can't, or when it can't be saved, all is put back.
    virtual bool apply(const Answer& granted) = 0;
    // Once for each request, with an empty one when the connection was lost. The answer tells what the host
    // has granted, also when the player could not take it; it is empty when there was none.
    virtual void on_finished(const Request& asked, const Answer& answer, bool accepted,
                             const std::string& message) = 0;

    // ---- On the host's side

    // Fills in what is granted, with its message.
    virtual std::string decide(int peer, const Request& request, Answer& answer) = 0;
    // What a refusal repeats of the request, as far as that could be read.
    virtual Answer refuse(const Request& /*request*/) const { return {}; }
    virtual void on_acknowledged(int /*peer*/, const Answer& /*answer*/, bool /*applied*/) {}

private:
    static constexpr size_t MAX_LEDGER_ENTRIES_PER_PEER = 64;
    struct Guest {
        std::deque<Answer> answers;    // the newest
        std::optional<Answer> awaited; // given, and not yet acknowledged
    };
    struct Handled {
        std::string request_id;
        bool is_applied;
    };

    void _on_request(int sender, const Value& data) {
        if (!_session.is_host() || !_session.is_authenticated_peer(sender)) return;
        Request request;
        const bool is_sound = Entries<Request>::read_into(request, data);
        Guest& guest = _guests[sender];
        const auto known = std::ranges::find(guest.answers, request.request_id, &Answer::request_id);
        if (known != guest.answers.end()) return _receive.answer(sender, Answer(*known));

        Answer answer;
        std::string refusal;
        const bool is_ours = is_sound && request.session_id == _session.get_session_id();
        const bool is_in_turn = !guest.awaited || guest.awaited->request_id == request.request_id;
        if (!is_ours)
            refusal = _terms.failed;
        else if (!is_in_turn)
            refusal = _terms.already_pending;
        else
            refusal = decide(sender, request, answer);
        if (!refusal.empty()) answer = refuse(request);
        answer.accepted = refusal.empty();
        if (!answer.accepted) answer.message = std::move(refusal);
        answer.result_id = Crypto::random_id(_terms.answer_prefix);
        answer.request_id = request.request_id.empty() ? "invalid" : request.request_id;
        answer.session_id = _session.get_session_id();
        answer.target_peer_id = sender;
        if (is_ours && is_in_turn) guest.awaited = answer;
        guest.answers.push_back(answer);
        if (guest.answers.size() > MAX_LEDGER_ENTRIES_PER_PEER) guest.answers.pop_front();
        _receive.answer(sender, answer);
    }

    void _on_answer(int, Answer answer) {
        answer.message = Text::visible(answer.message); // or its lines could cover the screen
        if (answer.session_id != _session.get_session_id() ||
            answer.target_peer_id != _session.get_local_peer_id())
            return;
        if (const auto known = std::ranges::find(_handled, answer.request_id, &Handled::request_id);
            known != _handled.end())
            return _acknowledge.ask_host(answer.result_id, answer.request_id, known->is_applied, "");
        if (!_asked || _is_granted || answer.request_id != _asked->request_id) return;
        if (!answer.accepted) return _finish(answer, false, answer.message);

        _is_granted = true;
        const auto problem = std::make_shared<std::string>(_terms.failed);
        _saves.commit({.make =
                           [=, this] {
                               const std::string objection = check(*_asked, answer);
                               if (!objection.empty()) *problem = objection;
                               return objection.empty() && apply(answer);
                           },
                       .finished =
                           [=, this](bool is_saved) {
                               _finish(answer, is_saved, is_saved ? answer.message : *problem);
                           }});
    }
    void _finish(const Answer& answer, bool is_applied, const std::string& message) {
        const Request asked = *std::exchange(_asked, std::nullopt);
        _is_granted = false;
        _handled.push_back({asked.request_id, is_applied});
        if (_handled.size() > MAX_LEDGER_ENTRIES_PER_PEER) _handled.pop_front();
        if (!answer.result_id.empty())
            _owed = [=, this, result_id = answer.result_id] {
                _acknowledge.ask_host(result_id, asked.request_id, is_applied, is_applied ? "" : message);
            };
        on_finished(asked, answer, is_applied, message);
        _acknowledge_last();
    }
    // Whoever hears of the end may ask again at once, and the host takes one at a time.
    void _acknowledge_last() {
        if (const auto acknowledge = std::exchange(_owed, nullptr)) acknowledge();
    }

    void _on_acknowledged(int sender, const std::string& result_id, const std::string& request_id,
                          bool applied, const std::string&) {
        if (!_session.is_host() || !_session.is_authenticated_peer(sender)) return;
        std::optional<Answer>& awaited = _guests[sender].awaited;
        if (!awaited || awaited->result_id != result_id || awaited->request_id != request_id) return;
        const Answer answer = std::move(*awaited);
        awaited.reset();
        on_acknowledged(sender, answer, applied);
    }

    void _on_game_over() {
        _saves.finish_changes(); // what he has been granted may be on the disk already
        _guests.clear();
        _handled.clear();
        _owed = nullptr;
        if (std::exchange(_asked, std::nullopt)) on_finished({}, {}, false, "Connection lost.");
    }

    Terms _terms;
    NetworkSession& _session;
    PlayerSaveManager& _saves;
    RemoteCall<Value> _submit;
    RemoteCall<Answer> _receive;
    RemoteCall<std::string, std::string, bool, std::string> _acknowledge; // result, request, applied, message

    std::optional<Request> _asked;
    bool _is_granted = false;    // and being saved
    std::function<void()> _owed; // the acknowledgement that is still to leave
    std::deque<Handled> _handled;
    std::map<int, Guest> _guests; // on a host, by player
};
