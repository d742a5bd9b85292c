/*
 * Keeps one presentation per fishing peer in _shown, made on first use by _get() and reused by
 * later calls until play_return() or remove() takes it out. From then on the map no longer knows
 * it, so the next thing shown for that peer gets a new one.
 */
#include "game/network/fishing/OtherAnglers.h"

#include "engine/core/Log.h"

RemoteFishingPresentation* OtherAnglers::_get(int peer) {
    Player* avatar = _avatars.get_avatar(peer);
    if (!avatar) return nullptr;
    Ref<RemoteFishingPresentation>& shown = _shown[peer];
    if (shown) return shown.get();
    auto& presentation = _parent.add_new<RemoteFishingPresentation>(format("RemoteFishing_%d", peer));
    presentation.setup(*avatar);
    shown = &presentation;
    return &presentation;
}

void OtherAnglers::show_cast(int peer, Vec3 origin, Vec3 target) {
    if (auto* presentation = _get(peer)) presentation->show_cast(origin, target);
}

void OtherAnglers::update_bobber(int peer, Vec3 position) {
    if (auto* presentation = _get(peer)) presentation->update_bobber(position);
}

void OtherAnglers::show_bite(int peer) {
    if (auto* presentation = _get(peer)) presentation->show_bite();
}

// It goes on by itself, and a new cast gets a new one.
void OtherAnglers::play_return(int peer, std::shared_ptr<const FishCatch> fish_catch) {
    const auto found = _shown.extract(peer);
    if (!found || !found.mapped()) return;
    const Ref<RemoteFishingPresentation> presentation = found.mapped();
    // Connected before play_return() so that an early end isn't missed. The lambda holds its own
    // reference, since the extracted map entry dies with this call.
    presentation->return_completed.connect(presentation.get(), [presentation] { presentation->free(); });
    presentation->play_return(std::move(fish_catch));
}

void OtherAnglers::remove(int peer) {
    const auto found = _shown.extract(peer);
    if (!found || !found.mapped()) return;
    found.mapped()->cleanup();
    found.mapped()->free();
}

// remove() takes the entry out of the map, which is what ends the loop.
void OtherAnglers::clear() {
    while (!_shown.empty()) remove(_shown.begin()->first);
}
