/*
 * Starts whole games already in play and lets a test paint in them and compare what the players
 * see. The constructor equips each game; a test then picks a spot with grid_at, asks a game's
 * service for a canvas there, paints through the service and reads the outcome as text with
 * seen_by. Games are addressed by index and canvases by their place in that game's own list, so
 * each player's copy can be looked at separately.
 */
#pragma once

#include "engine/physics/Physics.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/inventory/PlayerBag.h"
#include "game/network/drawing/NetworkSurfaceDrawingService.h"
#include "game/player/Player.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "tests/network/TestIdentities.h"
#include "tests/WholeGames.h"

// Whole games whose players own everything that one can paint with.
struct DrawingGames : WholeGames {
    using Edits = std::vector<SurfaceDrawingProtocol::CellEdit>;

    explicit DrawingGames(int count = 1, size_t first = 0) : WholeGames(count, PLAYING, first) {
        for (size_t i = 0; i < size(); ++i) equip(i);
    }
    void equip(size_t game) {
        (*this)[game].player.bag->add_item("art_kit");
        (*this)[game].player.art_unlocks->restore_mask(PlayerArtUnlocks::ALL_UNLOCK_MASK);
    }

    NetworkSurfaceDrawingService& service(size_t game = 0) {
        return (*this)[game].get<NetworkSurfaceDrawingService>();
    }
    SurfaceDrawings& drawings(size_t game = 0) { return (*this)[game].get<SurfaceDrawings>(); }
    const SurfaceDrawingCanvas& canvas(size_t game = 0, size_t number = 0) {
        return *drawings(game).canvases().at(number);
    }

    // On the ground, so far to the east and south of where everybody begins.
    SurfaceGrid grid_at(float east, float south, int grid_size = 16) {
        // The ray starts 4 above the player of game 0 and drops 12, so it reaches 8 below him.
        // There must be ground in that range, since the hit is used at once. Places count from
        // this player, whichever game asks.
        const Vec3 above = (*this)[0].player.world_position() + Vec3(east, 4, south);
        const auto hit = (*this)[0].instance.physics().ray(above, above - UP * 12.0f);
        return *SurfaceGrid::make(hit->point, hit->normal,
                                  SurfaceGrid::lay_into_surface({1, 0, 0}, hit->normal), grid_size);
    }
    bool paint(size_t game, const Edits& edits, const std::string& stroke_id, size_t number = 0) {
        return service(game).request_cell_edits(canvas(game, number).canvas_id(), edits, 4, stroke_id);
    }
    // All that a player has of the drawings: flags of each grid, then its cells with the first digits of who
    // painted them.
    std::string seen_by(size_t game) {
        std::string seen;
        for (const SurfaceDrawingCanvas* canvas : drawings(game).canvases()) {
            seen += canvas->is_finalized() ? "finished" : canvas->is_guide_visible() ? "guided" : "hidden";
            const int across = canvas->grid().size;
            // Cells are walked row by row: on a grid 16 across, i = 136 is cell 8,8.
            for (int i = 0; i < across * across; ++i) {
                const auto& cell = canvas->cell({i % across, i / across});
                // Colour 0 is an unpainted cell, so colour 1 is the first entry of the palette.
                if (cell.color == 0) continue;
                seen += format(" %d,%d:%s by %s", i % across, i / across,
                               SurfaceDrawingPalette::COLORS[size_t(cell.color) - 1].id,
                               name_of(canvas->author(cell)));
            }
            seen += "; ";
        }
        return seen;
    }

private:
    // Turns a fingerprint into the index of its test identity, so that expected texts can be
    // written by hand.
    std::string name_of(const std::string& fingerprint) {
        for (size_t i = 0; i < TestIdentities::COUNT; ++i)
            if (TestIdentities::fingerprint(i) == fingerprint) return format("%d", i);
        return "a stranger";
    }
};
