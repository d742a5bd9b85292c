/*
 * Lists the player's baits or lures as tiles and describes the chosen one on a notepad, whose
 * button puts a bait on the hook or takes it off. The state is the view and the id selected; a
 * change to either goes through _refresh, which fills the tiles and ends in _show_detail. Changes
 * to the hotbar or the active bait concern the notepad alone and call _show_detail directly. setup
 * has to come before any of this, as both read _player.
 */
#include "game/ui/menu/TackleBoxPage.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/interface/Label.h"
#include "engine/interface/Rows.h"
#include "game/player/Player.h"
#include "game/ui/components/ItemDragSource.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/hud/ActiveBaitButton.h"
#include "game/ui/menu/ShownItems.h"

void TackleBoxPage::on_ready() {
    require<Tiles>("TackleItemList").pressed.connect(this, [this](const std::string& id, Button&) {
        _selected_item_id = id;
        // All tiles are gone through again, so that the one selected before loses its mark.
        _refresh();
    });
    when_pressed("BaitFilter", [this] { _set_view(TackleView::BAIT); });
    when_pressed("LuresFilter", [this] { _set_view(TackleView::LURES); });
    require<Button>("TackleEquipButton").pressed.connect(this, &TackleBoxPage::_toggle_active_bait);
    when_pressed("Hook", [this] {
        // With something selected the hook works like the equip button. Otherwise it selects the
        // bait that hangs on it, to tell of it.
        if (!_selected_item_id.empty()) return _toggle_active_bait();
        _selected_item_id = _player->active_bait_id;
        _refresh();
    });
}

void TackleBoxPage::setup(Player& player) {
    _player = &player;
    require<ActiveBaitButton>("Hook").setup(player);
    player.bag->contents_changed.connect(this, &TackleBoxPage::_refresh);
    player.hotbar->slots_changed.connect(this, &TackleBoxPage::_show_detail);
    player.active_bait_changed.connect(this, [this](const std::string&) { _show_detail(); });
    _refresh();
}

void TackleBoxPage::_set_view(TackleView view) {
    _view = view;
    // Or the notepad would go on telling of an item from the other list.
    _selected_item_id.clear();
    _refresh();
}

void TackleBoxPage::_refresh() {
    const bool shows_baits = _view == TackleView::BAIT;
    const PlayerBag& bag = *_player->bag;
    const ItemData::Category category = shows_baits ? ItemData::BAIT : ItemData::LURE;
    // Baits stay when they are used up, as one may buy more of them.
    const std::vector<ShownItem> items =
        sort_items(shows_baits ? bag.get_unlocked_bait_items() : bag.get_all_items(), *_player->item_catalog,
                   [category](const ItemData& item) { return item.category == category; });
    // Quietly, for a press reported from here would lead back through _set_view into this method.
    require<Button>("BaitFilter").set_pressed_quietly(shows_baits);
    require<Button>("LuresFilter").set_pressed_quietly(!shows_baits);
    auto& empty = require<Label>("TackleEmpty");
    empty.set_visible(items.empty());
    empty.set_text(shows_baits ? "No bait collected." : "No lures collected.");

    auto& equip = require<Button>("TackleEquipButton");
    Button* last = nullptr;
    require<Tiles>("TackleItemList")
        .show<ItemDragSource>(items, &ShownItem::id, [&](const ShownItem& shown, ItemDragSource& tile) {
            const auto icon = instance().content().get<Picture>(shown.item->icon);
            tile.set_icon(icon);
            tile.setup(shown.id(), shown.item->display_name, icon);
            tile.set_tooltip(format("%s ×%d", shown.item->display_name, shown.quantity));
            const bool is_selected = shown.id() == _selected_item_id;
            tile.set_pressed_quietly(is_selected);
            // The notepad lies too far off to be found by itself.
            tile.set_neighbor(Side::BOTTOM, &equip);
            // Clears what the end of this method set, should this tile have been the last one in
            // an earlier refresh.
            tile.set_neighbor(Side::RIGHT, nullptr);
            // The way back from the notepad leads to the selected tile.
            for (const Side side : {Side::LEFT, Side::TOP})
                if (is_selected) equip.set_neighbor(side, &tile);
            last = &tile;
            auto& quantity = tile.require<Label>("Quantity");
            quantity.set_text(format("%d", shown.quantity));
            // Three digits need smaller letters: 99 is set in 15, 100 in 13.
            quantity.set_font_size(shown.quantity >= 100 ? 13 : 15);
        });
    // Right of the last tile the key stays where it is.
    if (last) last->set_neighbor(Side::RIGHT, last);
    _show_detail();
}

void TackleBoxPage::_show_detail() {
    const ItemData* item = _player->item_catalog->get_item_by_id(_selected_item_id);
    auto& equip = require<NotepadInkAction>("TackleEquipButton");
    auto& text = require<Label>("TackleDetailText");
    // Set before the early return below, so that the button also goes away when nothing is
    // selected. A lure has no button, as it is no bait.
    equip.set_visible(item && item->is_bait());
    if (!item)
        return text.set_text(_view == TackleView::BAIT ? "Select bait for details."
                                                       : "Select a lure for details.");
    // Asked of the bag each time: a bait stays listed when it is used up, and may show 0 here.
    const int64_t quantity = _player->bag->get_quantity(item->item_id);
    const int slot = find_hotbar_slot(*_player->hotbar, item->item_id);
    text.set_text(format("%s\n\nquantity: %d%s\n\n%s", item->display_name, quantity,
                         slot ? format("\nhotbar slot %d", slot) : "", item->description));
    const bool is_equipped = _player->active_bait_id == item->item_id;
    equip.set_text(format(is_equipped ? "dequip %s" : "equip %s", item->display_name));
    equip.set_persistent_mark(is_equipped);
    // A bait that is listed with none left can't be put on the hook.
    equip.set_disabled(quantity <= 0);
    equip.refresh_ink_state();
}

void TackleBoxPage::_toggle_active_bait() {
    // The same button does both, and the active bait decides which.
    if (_player->active_bait_id == _selected_item_id)
        _player->unequip_bait();
    else
        _player->equip_bait(_player->item_catalog->get_item_by_id(_selected_item_id));
}
