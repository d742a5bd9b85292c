/*
 * Joins the drawings in the world, the service that shares them and the tool that makes them, each
 * built from the one before. The relationships decide whose drawings are hidden, and the tool can
 * be switched from the ring menu or from the fishing spot.
 */
#include "game/fishing/FishingSpot.h"
#include "game/main/SetUp.h"
#include "game/network/drawing/NetworkSurfaceDrawingService.h"
#include "game/network/players/NetworkPlayerListService.h"
#include "game/network/players/PlayerRelationshipStore.h"
#include "game/player/Player.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/chat/ChatUI.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/paint/SurfaceDrawingToolbar.h"
#include "game/ui/rings/RadialMenu.h"
#include "game/world/TestWorld.h"

void set_up_drawing(const GameParts& game) {
    auto& relationships = game.get<PlayerRelationshipStore>();
    // The drawings ask about an author through this function and know nothing of the relationships
    // themselves. It holds a reference, so the store has to live as long as they do.
    auto& drawings = game.add<SurfaceDrawings>(
        game.world, [&relationships](const std::string& author) { return relationships.is_blocked(author); });
    // Blocking somebody also has to affect what is already drawn, so visibility is worked out
    // again at each change.
    relationships.relationship_changed.connect(
        &drawings, [&drawings](const auto&) { drawings.refresh_relationship_visibility(); });
    auto& drawing = game.add<NetworkSurfaceDrawingService>(
        {.session = game.session, .avatars = game.avatars, .drawings = drawings, .owned = game.player});
    game.get<NetworkPlayerListService>().set_surface_drawing_service(drawing);
    auto& tool = game.add<SurfaceDrawingTool>({.player = game.player,
                                               .session = game.session,
                                               .service = drawing,
                                               .drawings = drawings,
                                               .controllers = game.get<ControllerMappingManager>(),
                                               .fishing_spot = game.fishing_spot});
    game.ui.require<SurfaceDrawingToolbar>().setup(tool, *game.player.art_unlocks);
    auto& chat = game.ui.require<ChatUI>("ChatUI");
    // The chat gives way while the tool is active and gets its room back when the state says it no
    // longer is.
    tool.hud_state_changed.connect(&chat, [&chat](const SurfaceDrawingTool::HudState& state) {
        chat.make_room_for_painting(state.is_active);
    });
    game.ui.require<RadialMenu>("QuickRadialMenu").selected.connect(&tool, [&tool](const std::string& name) {
        // The menu reports whatever was selected, so other names are ignored here.
        if (name == "Paint") tool.toggle();
    });
    game.fishing_spot.art_ui_toggle_requested.connect(&tool, &SurfaceDrawingTool::toggle);
}
