#pragma once

#include "game/player/Belongings.h"
#include "game/ui/menu/MenuPage.h"
#include "game/world/WaterType.h"

class Button;
class LogbookCatalog;
class OrganizerTab;
class ScrollArea;
class SpeciesRecord;

// The book of all species. What the player has not caught yet is a silhouette, and nothing tells its name.
class LogbookPage : public MenuPage {
public:
    void setup(const Belongings& owned);

    void activate() override;
    void deactivate() override;
    void forget_game() override { _set_category(WaterType::FRESH_WATER); }
    bool focus_initial() override;
    bool consume_escape() override;

protected:
    void on_ready() override;

private:
    void _discover(const std::string& fish_id);
    void _refresh_catalog();
    void _refresh_details(bool fades);
    void _select_entry(const std::string& key);
    void _mark_selected();

    void _set_category(int category);
    void _select_category(int category);
    void _end_category_fade();

    void _follow_scroll();
    void _refresh_scroll_indicators();

    void _show_portrait(const std::string& picture);
    void _hide_portrait();

    Belongings _owned;
    std::shared_ptr<const LogbookCatalog> _catalog;
    int _category = WaterType::FRESH_WATER;
    // Known species have their ids for a key, the others only their number.
    std::string _selected_key;
    std::vector<std::pair<std::string, Button*>> _entries;

    std::vector<OrganizerTab*> _tabs; // in the order of the categories
    Control* _pages = nullptr;
    ScrollArea* _scroll = nullptr;
    SpeciesRecord* _record = nullptr;
    Animation _snap;
};
