#pragma once

#include "game/fish/FishSelector.h"
#include "game/fish/FishSpecies.h"
#include "game/fishing/FishingSpot.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/player/Player.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/ui/hud/GameUI.h"
#include "game/ui/UIPixelationPresenter.h"
#include "tests/ui/KitGame.h"

// Somebody who plays, with all that stands on his screen, one unit as large as a pixel of the window.
struct HudGame : KitGame {
    Player& player;
    FishingSpot& fishing_spot = root().add(instance.make_scene<FishingSpot>("fishing/fishing_spot"));
    UIPixelationPresenter* presenter = nullptr;
    GameUI& ui;

    HudGame() : player(_add_player()), ui(_add_ui()) {
        instance.input().load_action_file("input/actions.txt");
        fishing_spot.set_gameplay_input_enabled(true);
        // Nobody fishes here; the tests say what it tells.
        fishing_spot.set_frame_enabled(false);
        fishing_spot.set_unused_input_enabled(false);
    }
    // Screens of a test join before this, at their places in the scene.
    void play() {
        presenter->set_gameplay_active(true);
        ui.interactive_pointer_ui_changed.connect(presenter, &UIPixelationPresenter::set_interactive_ui_open);
        ui.setup({.player = &player, .fishing_spot = &fishing_spot});
        ui.set_gameplay_ui_enabled(true);
        step();
    }

    // By its name, in whatever scene it stands.
    template <class T>
    T& part(std::string_view name) {
        T* found = nullptr;
        ui.for_each<T>([&](T& control) {
            if (!found && control.name() == name) found = &control;
        });
        return found ? *found : ui.require<T>(name);
    }
    bool is_shown(std::string_view name) { return part<Control>(name).is_visible_in_tree(); }

    std::string add_fish() {
        FishSelector selector;
        selector.begin_roll();
        const auto fish = selector.create_catch(player.fish_catalog->candidates.front());
        player.inventory->add_catch(fish);
        return fish->catch_id;
    }

private:
    Player& _add_player() {
        auto& made = root().add(instance.make_scene<Player>("player/player"));
        made.item_catalog = instance.content().get<ItemCatalog>("items/items");
        made.fish_catalog = instance.content().get<FishSpecies>("fish/species");
        made.reservations = &made.add_new<PlayerAssetReservationService>("Reservations");
        made.set_up();
        return made;
    }
    GameUI& _add_ui() {
        presenter = &root().add_new<UIPixelationPresenter>("UIPresentation");
        auto& made =
            presenter->add_new<Control>("UIViewport").add(instance.make_scene<GameUI>("ui/hud/game_ui"));
        presenter->set_pixel_size(1);
        return made;
    }
};
