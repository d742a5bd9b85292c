#pragma once

#include <array>

#include "game/ui/GameScreen.h"

class Button;
class ControllerMappingManager;
class CoolerPage;
class MenuPage;
class NavigationRing;
struct FishBuyerProfile;

// The player's things and pages over the running game. It shows one page at a time and leads from one to the
// next; what a page shows is its own business (MenuPage), and MenuShortcuts tells the menu what keys ask for.
class PlayerMenu : public GameScreen {
public:
    // What stands for each section in the scene: its page, and the tab or bubble that leads there.
    struct Place {
        const char *page, *tab;
    };
    static constexpr auto SECTIONS = std::to_array<Place>({{"CoolerPage", "CoolerSubTab"},
                                                           {"BagPage", "BagSubTab"},
                                                           {"TackleBoxPage", "TackleSubTab"},
                                                           {"LogbookPage", "LogbookTab"},
                                                           {"TheTidewirePage", "TheTidewireTab"},
                                                           {"MailPage", "MailTab"},
                                                           {"ProfilePage", "ProfileTab"},
                                                           {"PlayersPage", "PlayersTab"}});
    // The same in the same order, for code that leads to one of them.
    enum Section : int { COOLER, BAG, TACKLE_BOX, LOGBOOK, TIDEWIRE, MAIL, PROFILE, PLAYERS };
    static_assert(SECTIONS.size() == PLAYERS + 1, "each row has its Section");
    // The first three share the bubble of the inventory and have tabs of their own.
    static bool is_inventory_section(Section section) { return section <= TACKLE_BOX; }

    PlayerMenu() : GameScreen("player_menu", OverlayGate::PLAYER_MENU) {}

    struct Collaborators {
        Player* player = nullptr;
        FishingSpot* fishing_spot = nullptr;
        ControllerMappingManager* controllers = nullptr;
    };
    void setup(const Collaborators& collaborators);

    Signal<> menu_exit_started;                    // before it fades or is gone
    Signal<bool> inventory_hotbar_context_changed; // whether the page shown wants the hotbar with it

    // ---- Opening and closing

    // On the section that it showed last.
    void open_menu() override;
    // Also leads there when it is open. False when that can't be now.
    bool open_section(Section section);
    // The player has had enough. Does nothing while it comes or goes, or while a page asks him to stay.
    void leave_menu();
    void close_menu() override;
    bool consume_escape() override;
    // The next game finds it as this one did.
    void forget_game();

    // ---- From page to page

    Section current_section() const { return _section; }
    Section last_inventory_section() const { return _last_inventory_section; }
    MenuPage& current_page() const { return *_pages[size_t(_section)]; }
    // False when the player has to stay where he is.
    bool show_section(Section section);
    // To the next bubble or the one before, round and round.
    void turn_page(int direction);
    // While it comes, goes or changes its page, keys are taken and do nothing.
    bool is_moving() const;

    // How many letters wait to be read.
    void show_unread_mail(int64_t count);

    // ---- The fishing shop sells from the menu's own cooler page

    // Until it is given back, the menu can't be opened, and this buyer buys.
    void mount_shop_cooler(Control& host, std::shared_ptr<const FishBuyerProfile> buyer);
    void unmount_shop_cooler();

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    bool _may_open() const;
    void _move_stage(float opacity, float scale, double seconds, Curve curve, std::function<void()> finished);
    void _raise_tabs();
    void _begin_exit();
    void _close();

    void _set_shown(MenuPage& page, bool is_shown);
    void _enter(Section section);
    void _mark();
    void _fade_from(Section before);
    void _end_fade();
    void _focus_page();

    std::array<MenuPage*, SECTIONS.size()> _pages{};
    std::array<Button*, SECTIONS.size()> _tabs{};
    CoolerPage* _cooler = nullptr;
    Control *_stage = nullptr, *_inventory_tabs = nullptr;
    NavigationRing* _ring = nullptr;
    Ref<FishingSpot> _fishing_spot;

    Section _section = COOLER, _last_inventory_section = COOLER;
    MenuPage* _fading_page = nullptr; // the one before, until it can no longer be seen
    Animation _fade;
    bool _is_leaving = false, _is_cooler_lent = false;
    size_t _cooler_place = 0; // among the pages, while it is lent
};
