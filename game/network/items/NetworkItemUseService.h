#pragma once

#include "game/network/items/EquipmentRelay.h"
#include "game/player/Belongings.h"

// Lets a player eat, drink or switch on what is in his bag. The effect begins on every machine once he has
// used the thing up. Also shows everybody what each player has in his hand.
class NetworkItemUseService : public HostRequests<NetworkItemProtocol::Request, NetworkItemProtocol::Answer> {
public:
    struct Collaborators {
        NetworkSession& session;
        PlayerSpawnService& avatars;
        PlayerSaveManager& saves;
        Belongings owned{};
    };
    explicit NetworkItemUseService(const Collaborators& collaborators);

    // Uses one of them. The request's id; empty when it was refused here.
    std::string request_use(const std::string& item_id);
    Signal<bool, const std::string&> local_item_use_finished; // accepted, what to show

    // Of that peer's avatar on this machine, or nothing without one. The host's count for his fishing.
    PlayerItemEffects* get_effects_for_peer(int peer) const;

    void submit_local_equipped(const std::string& item_id, bool owns_item) {
        _equipment.submit(item_id, owns_item);
    }

private:
    using Request = NetworkItemProtocol::Request;
    using Answer = NetworkItemProtocol::Answer;
    using EffectSnapshot = NetworkItemProtocol::EffectSnapshot;

    bool _has_free(const std::string& item_id) const; // one that lies in no letter
    void _on_effect(int sender, const EffectSnapshot& snapshot);

    std::string decide(int peer, const Request& request, Answer& answer) override;
    Answer refuse(const Request& request) const override;
    void on_acknowledged(int peer, const Answer& answer, bool applied) override;
    std::string check(const Request& asked, const Answer& granted) override;
    bool apply(const Answer& granted) override;
    void on_finished(const Request&, const Answer&, bool accepted, const std::string& message) override {
        local_item_use_finished.emit(accepted, message);
    }

    RemoteCall<EffectSnapshot> receive_effect_snapshot{this, Call::RECEIVE_EFFECT_SNAPSHOT, FROM_HOST,
                                                       &NetworkItemUseService::_on_effect,
                                                       NetworkProtocol::ITEM_RELIABLE_CHANNEL};
    Collaborators _with;
    EquipmentRelay& _equipment =
        add_new<EquipmentRelay>("Equipment", _with.session, _with.avatars, _with.owned.item_catalog);
};
