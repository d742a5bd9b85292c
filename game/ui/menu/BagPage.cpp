/*
 * Shows either the equipment or the consumables of the bag as cards on a field, with details of
 * the selected one. Changes of bag or view go through _refresh(), which filters and sorts the
 * items, places the cards and at its end selects again what was selected before. _select() marks
 * the card and fills in the details; a change on the hotbar needs the details alone. The selection
 * is kept as an item id, not as a card, so it outlasts a rebuilding of the cards.
 */
#include "game/ui/menu/BagPage.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "game/ui/components/BagItemSprite.h"
#include "game/ui/menu/LooseGrid.h"
#include "game/ui/menu/ShownItems.h"

void BagPage::on_ready() {
    _field = &require<LooseGrid>("BagItemField");
    _field->pressed.connect(this, [this](const std::string& id, Button&) {
        // With the focus it is selected already.
        interface().is_led_by_keys() ? _put_on_hotbar(id) : _select(id);
    });
    _field->pressed_beside.connect(this, [this] { _select(""); });
    when_pressed("EquipmentFilter", [this] { _set_view(BagView::EQUIPMENT); });
    when_pressed("ConsumablesFilter", [this] { _set_view(BagView::CONSUMABLES); });
}

void BagPage::setup(const Belongings& owned) {
    _owned = owned;
    owned.bag->contents_changed.connect(this, &BagPage::_refresh);
    owned.hotbar->slots_changed.connect(this, &BagPage::_show_detail);
    _refresh();
}

void BagPage::on_frame(double seconds) {
    // One clock serves all cards, and it runs on during a drag, when they are told to keep calm.
    _motion_elapsed += seconds;
    const bool is_calm = interface().is_dragging();
    for (BagItemSprite* card : _cards) card->advance_presentation(_motion_elapsed, !is_calm);
}

void BagPage::_set_view(BagView view) {
    // Pressing the filter of the present view changes nothing, so the selection survives it. In
    // the other view the selected thing would not be found, so there it is let go.
    if (view == _view) return;
    _view = view;
    _selected_item_id.clear();
    _refresh();
}

void BagPage::_refresh() {
    const auto is_in_view = [this](const ItemData& item) {
        // Bait and lures are in neither view. Of the rest, a consumable passes in CONSUMABLES
        // (true == true) and a rod in EQUIPMENT (false == false).
        if (item.category == ItemData::BAIT || item.category == ItemData::LURE) return false;
        return (item.category == ItemData::CONSUMABLE) == (_view == BagView::CONSUMABLES);
    };
    const std::vector<ShownItem> items =
        sort_items(_owned.bag->get_all_items(), *_owned.item_catalog, is_in_view);
    require<Button>("EquipmentFilter").set_pressed_quietly(_view == BagView::EQUIPMENT);
    require<Button>("ConsumablesFilter").set_pressed_quietly(_view == BagView::CONSUMABLES);
    auto& empty = require<Label>("BagEmptyState");
    empty.set_visible(items.empty());
    empty.set_text(_view == BagView::EQUIPMENT ? "No equipment in your Bag." : "No consumables in your Bag.");
    // What has been used up cannot stay selected; the call of _select() at the end then empties
    // the details.
    if (!_owned.bag->owns_item(_selected_item_id)) _selected_item_id.clear();

    // Cleared before show(), which may drop cards these pointers lead to. It is filled again in
    // the order of the items, so its size at each step is the index of the card being placed.
    _cards.clear();
    _field->show<BagItemSprite>(items, &ShownItem::id, [this](const ShownItem& shown, BagItemSprite& card) {
        const ItemData& item = *shown.item;
        const uint32_t hash = text_hash(item.item_id);
        // A card without an id has just been made. One that is used again has its connections
        // already, and another would select the item twice.
        if (card.item_id().empty()) {
            if (item.hotbar_allowed)
                _field->explain(card, [](bool by_keys) {
                    return by_keys ? "press to put it on the hotbar." : "drag to a hotbar slot.";
                });
            else
                card.set_tooltip("this item cannot be assigned to the hotbar.");
            card.focus_entered.connect(this, [this, id = item.item_id] { _select(id); });
        }
        // Both numbers come from the hash of the id, so an item gets the same ones at each
        // refresh: a hash of 1000 gives 372 / 100 = 3.72 and 0.97 + 6 * 0.01 = 1.03.
        card.configure_item(item.item_id, item.display_name, instance().content().get<Picture>(item.icon),
                            shown.quantity, item.hotbar_allowed, hash % 628 / 100.0, 0.97 + hash % 7 * 0.01);
        card.set_position(_field->place_of(int(_cards.size()), item.item_id));
        _cards.push_back(&card);
    });
    // The last card is its own neighbour: of three, 0 leads to 1, 1 to 2, and 2 stays at 2.
    // Without cards the body does not run, so size() - 1 cannot wrap around.
    for (size_t i = 0; i < _cards.size(); ++i) // from the end of a row to the next one
        _cards[i]->set_neighbor(Side::RIGHT, _cards[std::min(i + 1, _cards.size() - 1)]);
    _field->set_minimum_size({0, _field->height_for(int(items.size()))});
    _select(_selected_item_id);
}

void BagPage::_select(const std::string& item_id) {
    // _refresh() passes this very member; assigning a string to itself leaves it as it is.
    _selected_item_id = item_id;
    for (BagItemSprite* card : _cards) card->set_selected(card->item_id() == item_id);
    _show_detail();
}

void BagPage::_show_detail() {
    const ItemData* item = _owned.item_catalog->get_item_by_id(_selected_item_id);
    require<PictureBox>("BagSpriteDetailTexture")
        .set_picture(item ? instance().content().get<Picture>(item->icon) : nullptr);
    if (!item)
        return set_texts(
            *this, {{"BagSpriteDetailName", ""}, {"BagSpriteDetailData", "select an item for details."}});
    // 0 stands for no slot, so the number can be shown as it comes.
    const int slot = find_hotbar_slot(*_owned.hotbar, item->item_id);
    const char* state = item->equippable ? "equippable • " : item->usable ? "usable • " : "";
    set_texts(*this, {{"BagSpriteDetailName", item->display_name},
                      {"BagSpriteDetailData",
                       format("%s • quantity: %d\n%s%s\n%s", item->get_category_name(),
                              _owned.bag->get_quantity(item->item_id), state,
                              slot ? format("hotbar slot %d", slot) : "not assigned", item->description)}});
}

void BagPage::_put_on_hotbar(const std::string& item_id) {
    PlayerHotbar& hotbar = *_owned.hotbar;
    // An item that has a slot keeps it, so a second press does not put it there twice.
    if (!find_hotbar_slot(hotbar, item_id)) hotbar.assign_item(hotbar.get_free_slot(), item_id);
}
