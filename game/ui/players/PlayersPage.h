#pragma once

#include "game/ui/LaptopPage.h"

class Button;
class NetworkPlayerListService;

// Who is in the game, whom the player has muted or blocked, and whom he has banned as its host.
class PlayersPage : public LaptopPage {
public:
    void setup(NetworkPlayerListService& players);

    void activate() override;
    void deactivate() override;
    void forget_game() override { _tab = Tab::PLAYERS; }

protected:
    void on_ready() override;

private:
    enum class Tab { PLAYERS, RELATIONSHIPS, BANNED };
    struct TabParts {
        const char *filter, *list, *nobody; // the button, the rows, and what stands there without any
    };
    static const std::array<TabParts, 3> TABS;

    void _refresh();
    void _refresh_artwork();
    void _refresh_regularly();
    template <class Things, class IdOf, class Fill>
    void _show(const Things& things, IdOf id_of, Fill fill);

    void _ask_about(const std::string& fingerprint, const std::string& question,
                    std::function<void()> confirmed);
    void _on_player_pressed(const std::string& fingerprint, Button& button);
    void _on_relationship_pressed(const std::string& fingerprint, Button& button);

    Ref<NetworkPlayerListService> _service;
    Tab _tab = Tab::PLAYERS;
    Animation _next_refresh;
};
