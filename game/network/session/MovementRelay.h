#pragma once

#include "engine/network/RemoteCall.h"
#include "game/network/Calls.h"
#include "game/network/session/NetworkSession.h"
#include "game/player/MovementInput.h"
#include "game/player/MovementSnapshot.h"

class Player;

// Somebody is being rescued from the water, or no more.
struct RescuePresentation {
    std::string session_id;
    int64_t generation = 0;
    int peer_id = 0;
    bool active = false;
    std::string attempt_id{};

    static void describe(Entries<RescuePresentation>& entries);
};

// Lets everybody see everybody move. Clients send the host what their players do, and the host, who moves all
// avatars, sends back where they are. Also tells who is being rescued from the water.
class MovementRelay : public Node {
public:
    static constexpr double INPUT_INTERVAL = 1.0 / 30, SNAPSHOT_INTERVAL = 1.0 / 20;

    MovementRelay(NetworkSession& session, const NetworkSession::Collaborators& with)
        : _session(session), _with(with) {}

    void step(double seconds);
    void send_input();
    // Whether the host hasn't heard this machine's player for a moment, whichever way the line stalls.
    bool is_held_up() const;
    void publish_teleport(int peer_id);
    void request_respawn(const Vec3& entry_position);
    void request_presentation(bool active, const std::string& attempt_id);
    // Ends what others are shown of a peer's rescue.
    void forget_peer(int peer_id);
    void clear();

private:
    Player* _avatar_of(const MovementSnapshot& snapshot) const;
    void _send_snapshots();
    void _bridge_gap(double seconds);
    void _present_rescue(int peer_id, bool active, const std::string& attempt_id);

    void _on_input(int sender, const MovementInput& input);
    void _on_snapshots(int sender, const Value& snapshots);
    void _on_teleport(int sender, const MovementSnapshot& snapshot);
    void _on_respawn_request(int sender, const Vec3& position);
    void _on_presentation(int sender, const std::string& session_id, bool active,
                          const std::string& attempt_id);
    void _on_presentation_record(int sender, const RescuePresentation& rescue);

    RemoteCall<MovementInput> submit_movement_input{this,
                                                    Call::SUBMIT_MOVEMENT_INPUT,
                                                    FROM_PLAYERS,
                                                    &MovementRelay::_on_input,
                                                    NetworkProtocol::MOVEMENT_INPUT_CHANNEL,
                                                    {.at_once = 240, .per_second = 130}};
    RemoteCall<Value> receive_movement_snapshots{this, Call::RECEIVE_MOVEMENT_SNAPSHOTS, FROM_HOST,
                                                 &MovementRelay::_on_snapshots,
                                                 NetworkProtocol::MOVEMENT_SNAPSHOT_CHANNEL};
    RemoteCall<MovementSnapshot> receive_authoritative_teleport{this, Call::RECEIVE_AUTHORITATIVE_TELEPORT,
                                                                FROM_HOST, &MovementRelay::_on_teleport};
    // Everybody hears of a rescue, and nobody falls in twice a second.
    static constexpr Budget RESCUES{.at_once = 10, .per_second = 2};
    RemoteCall<Vec3> submit_safe_respawn_request{this,         Call::SUBMIT_SAFE_RESPAWN_REQUEST,
                                                 FROM_PLAYERS, &MovementRelay::_on_respawn_request,
                                                 {},           RESCUES};
    RemoteCall<std::string, bool, std::string> submit_recovery_presentation{
        this,   Call::SUBMIT_RECOVERY_PRESENTATION, FROM_PLAYERS, &MovementRelay::_on_presentation, {},
        RESCUES};
    RemoteCall<RescuePresentation> receive_recovery_presentation{
        this, Call::RECEIVE_RECOVERY_PRESENTATION, FROM_HOST, &MovementRelay::_on_presentation_record};

    NetworkSession& _session;
    const NetworkSession::Collaborators& _with;
    int64_t _input_sequence = 0; // grows as long as the game runs
    int64_t _answered_input = 0; // by the host
    int64_t _sent_before = 0;    // his last list of avatars
    double _since_answered = 0;
    double _since_input = 0, _since_snapshots = 0;
    std::vector<MovementSnapshot> _others; // as the host last told of them
    double _since_heard = 0;               // of them
    int _bridged = 0;                      // lists in a row that didn't come
    std::map<int, std::string> _rescues;   // the attempt that each peer is in
};
