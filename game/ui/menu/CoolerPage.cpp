/*
 * Keeps the cards of the cooler, the notepad and the sale in step with the player's catches.
 * on_ready finds the controls that setup works with, so it has to run first, and setup fills _with
 * before anything is refreshed. Clicks, a new sorting and changes of the inventory all end in
 * _refresh, which sorts the catches, hands their order to the selection and then redraws cards,
 * detail and sale from it. The sale works on the same _selection.
 */
#include "game/ui/menu/CoolerPage.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/input/InHand.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/PictureBox.h"
#include "game/economy/PlayerWallet.h"
#include "game/inventory/FishInventory.h"
#include "game/inventory/PlayerHotbar.h"
#include "game/progression/PlayerAssetReservationService.h"
#include "game/progression/PlayerCoolerCapacity.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/components/NotepadInkChoice.h"
#include "game/ui/menu/BatchSale.h"
#include "game/ui/menu/LooseGrid.h"
#include "game/ui/UIPalette.h"

namespace {

// Whoever presses again later wants something else: to take several, for example.
constexpr double SECOND_PRESS_SECONDS = 0.5;

bool is_either_held(const Input& input, Key left, Key right) {
    return input.is_held(left) || input.is_held(right);
}

} // namespace

void CoolerPage::on_ready() {
    _field = &require<LooseGrid>("FishField");
    _sale = &require<BatchSale>("SaleConfirmation");
    _hint = &require<Label>("CoolerSelectionEmpty");
    instance().input().arrived.connect(this, [this](const InputEvent& event) {
        _has_controller = has_controller_in_hand(event).value_or(_has_controller);
    });
    _field->pressed.connect(this, [this](const std::string& id, Button&) {
        // A second press counts only while keys lead and this fish alone is selected. A press at
        // 10.0 waits until 10.5; one at 10.3 goes to the hotbar and sets the wait to 0, so that a
        // third at 10.4 is a first one again. At the shop it stays an ordinary click.
        const bool is_again = _motion_elapsed < _awaits_second_press_until && interface().is_led_by_keys() &&
                              _selection.get_selected_ids() == std::vector{id};
        _awaits_second_press_until = is_again ? 0 : _motion_elapsed + SECOND_PRESS_SECONDS;
        is_again && !_is_at_shop ? _toggle_on_hotbar(id) : _click(id, false);
    });
    _field->pressed_beside.connect(this, &CoolerPage::clear_selection);
    require<Button>("FavoriteBubble").pressed.connect(this, &CoolerPage::_toggle_favorite);
    // The number of the chosen item becomes the SortMode as it is, so the items have to stand in
    // the order of the enum, as do the rows of DIRECTIONS in _refresh.
    require<NotepadInkChoice>("CoolerSortOption").item_selected.connect(this, [this](int mode) {
        _sort_mode = SortMode(mode);
        _refresh();
    });
    when_pressed("CoolerSortDirection", [this] {
        _is_descending = !_is_descending;
        _refresh();
    });
}

void CoolerPage::setup(const Collaborators& collaborators) {
    _with = collaborators;
    const Belongings& owned = _with.owned;
    _sale->setup(_selection, *owned.fish_sale_service, *_with.sales);
    _sale->set_buyer(_with.buyer);
    owned.inventory->catches_changed.connect(this, &CoolerPage::_refresh);
    owned.reservations->reservations_changed.connect(this, &CoolerPage::_refresh);
    owned.wallet->balance_changed.connect(this, [this](int64_t, int64_t) { _show_economy(); });
    owned.cooler_capacity->capacity_changed.connect(this, [this](int, int) { _show_economy(); });
    _refresh();
}

void CoolerPage::set_shop_buyer(std::shared_ptr<const FishBuyerProfile> buyer) {
    // Asked before the next line moves the buyer away. With null the buyer from setup takes over
    // again. The refresh brings the new offers and the other way up from the top row.
    _is_at_shop = buyer != nullptr;
    _sale->set_buyer(buyer ? std::move(buyer) : _with.buyer);
    _refresh();
}

void CoolerPage::activate() {
    require<Label>("TransactionFeedback").set_text("");
    // While _is_swimming is still false, this puts the cards straight at their places. Were the
    // flag set first, they would set out from where they lay at the last visit.
    _refresh();
    _is_swimming = true;
    set_frame_enabled(true);
}

void CoolerPage::deactivate() {
    _sale->cancel();
    _is_swimming = false;
    set_frame_enabled(false);
}

bool CoolerPage::has_modal_confirmation() const { return _sale->is_visible(); }

bool CoolerPage::consume_escape() {
    // Read before the cancel, after which it could no longer tell. True means that this Escape was
    // spent on the question.
    const bool was_asking = _sale->is_visible();
    _sale->cancel();
    return was_asking;
}

void CoolerPage::on_frame(double seconds) {
    // One clock for the motion of the cards and the wait for a second press. It stands still while
    // the page gets no frames.
    _motion_elapsed += seconds;
    // Who has only opened the menu by a key has a mouse as well.
    const Control* focused = interface().focused();
    const bool walks = interface().is_led_by_keys() && focused && focused->is_inside(*_field);
    _hint->set_text(_has_controller || walks
                        ? "press a fish to choose it,\nhold and move to choose several"
                        : "click the fish you want to sell,\nhold shift or ctrl for several");
    for (CoolerFishSprite* card : _cards) card->advance_presentation(seconds, _motion_elapsed);
}

// ---- The fish

bool CoolerPage::_goes_before(const Catch& left, const Catch& right) const {
    // Swapping the two reverses the whole order, ties included, and keeps it strict, as the sort
    // demands. Descending by catch order, 7 on the left and 3 on the right are compared as 3 < 7,
    // so 7 goes before.
    const FishCatch &first = _is_descending ? *right : *left, &second = _is_descending ? *left : *right;
    if (_sort_mode == SortMode::NAME) {
        if (Text::natural_less(first.fish->display_name, second.fish->display_name)) return true;
        if (Text::natural_less(second.fish->display_name, first.fish->display_name)) return false;
    } else if (_sort_mode == SortMode::RARITY && first.fish->rarity != second.fish->rarity) {
        return first.fish->rarity < second.fish->rarity;
    }
    return first.catch_sequence < second.catch_sequence;
}

void CoolerPage::_refresh() {
    std::vector<Catch> sorted = _with.owned.inventory->get_all_catches();
    std::erase_if(sorted, [](const Catch& fish) { return !fish->is_valid(); });
    std::ranges::sort(sorted,
                      [this](const Catch& left, const Catch& right) { return _goes_before(left, right); });
    std::vector<std::string> ids;
    for (const Catch& fish : sorted) ids.push_back(fish->catch_id);
    // Has to come before the cards and the detail: it drops fish that are gone, and both read from
    // the selection which are chosen and looked at.
    _selection.set_visible_order(std::move(ids));

    constexpr const char* DIRECTIONS[][2] = {
        {"oldest first", "newest first"}, {"a–z", "z–a"}, {"low to high", "high to low"}};
    require<Button>("CoolerSortDirection").set_text(DIRECTIONS[int(_sort_mode)][_is_descending]);
    _show_cards(sorted);
    _show_economy();
    _show_detail();
    _sale->refresh();
    // Whoever has sold his choice goes on with the next fish.
    if (require<Control>("SellBubble").has_focus() && _selection.get_selected_ids().empty() &&
        !_cards.empty() && interface().is_led_by_keys())
        _cards.front()->grab_focus();
}

void CoolerPage::_show_cards(const std::vector<Catch>& sorted) {
    Content& content = instance().content();
    _cards.clear();
    const auto show = [&](const Catch& fish, CoolerFishSprite& card) {
        const std::string& id = fish->catch_id;
        // An empty id marks a card that isn't configured yet. The listeners are connected for such
        // a card alone; done at each refresh, one step would click several times.
        const bool is_new = card.catch_id().empty();
        const uint32_t hash = text_hash(id);
        if (is_new) {
            const std::string name = FishQuality::qualified_name(fish->fish->display_name, fish->quality);
            // Both numbers come from the hash of the id, so a fish gets the same ones again: 0 to
            // 6.27 and 0.96 to 1.04. A hash of 1000 gives 3.72 and 0.97.
            card.configure(id, name, content.get<Picture>(fish->fish->display_texture), hash % 628 / 100.0,
                           0.96 + hash % 9 * 0.01, UIPalette::get_quality_color(fish->quality));
            // The field asks for these words whenever the card is reached, so they follow
            // _is_at_shop although they are handed over once.
            _field->explain(card, [this, name](bool by_keys) {
                if (_is_at_shop) return name;
                return name +
                       (by_keys ? " · press twice to put it on the hotbar" : " · drag to a hotbar slot");
            });
            card.focus_entered.connect(this, [this, id] {
                // Whoever keeps the button down and walks on selects all on the way.
                const bool walks_on = !_selection.get_selected_ids().empty();
                // With nothing selected there is no walk to go on with, and a held key does
                // nothing here. Otherwise the fish counts as clicked with Shift.
                if (walks_on && instance().input().is_pressed("ui_accept")) _click(id, true);
            });
        }
        card.set_item_state(_selection.is_selected(id), _selection.get_focused_id() == id,
                            fish->is_favorited);
        card.set_target_position(_field->place_of(int(_cards.size()), id), is_new || !_is_swimming);
        _cards.push_back(&card);
    };
    _field->show<CoolerFishSprite>(sorted, &FishCatch::catch_id, show);
    // Keys lead from the end of a row to the next one, and from the lowest to the notepad, which lies too far
    // off to be found by itself. Up they lead to the page's tab, which the field knows and the shop hasn't.
    constexpr size_t COLUMNS = 9;
    auto& sorting = require<Control>("CoolerSortOption");
    Control* const tab = _is_at_shop ? nullptr : _field;
    for (Control* sorts : {&sorting, &require<Control>("CoolerSortDirection")})
        sorts->set_neighbor(Side::TOP, tab); // a fish may swim above them
    auto& favorite = require<Control>("FavoriteBubble");
    // Cleared first, since the fish looked at may be gone; the loop sets it again when it meets
    // that card.
    favorite.set_neighbor(Side::LEFT, nullptr);
    // With 20 cards, card 12 leads up to 3, and down to the favorite button, as there is no card
    // 21. Card 8 leads right to 9, which begins the next row, and card 0 has itself at its left.
    // COLUMNS has to agree with the columns by which the field places the cards.
    for (size_t i = 0; i < _cards.size(); ++i) {
        _cards[i]->set_neighbor(Side::TOP, i >= COLUMNS ? _cards[i - COLUMNS] : tab ? tab : &sorting);
        _cards[i]->set_neighbor(Side::LEFT, _cards[i > 0 ? i - 1 : 0]);
        _cards[i]->set_neighbor(Side::RIGHT, i + 1 < _cards.size() ? _cards[i + 1] : nullptr);
        _cards[i]->set_neighbor(Side::BOTTOM, i + COLUMNS < _cards.size() ? _cards[i + COLUMNS] : &favorite);
        if (_cards[i]->catch_id() == _selection.get_focused_id())
            favorite.set_neighbor(Side::LEFT, _cards[i]); // of which it tells
    }
    _field->set_minimum_size({0, _field->height_for(int(sorted.size()))});
}

void CoolerPage::_click(const std::string& catch_id, bool walks_on) {
    const Input& input = instance().input();
    // Walking on selects the range from the anchor to this fish, from which the loop takes
    // favorites and reserved ones. It goes through a copy of the ids, so leave_out may change the
    // selection meanwhile.
    _selection.apply_click(catch_id, is_either_held(input, Key::LEFT_CTRL, Key::RIGHT_CTRL),
                           walks_on || is_either_held(input, Key::LEFT_SHIFT, Key::RIGHT_SHIFT));
    // Without a pointer nothing comes out again, so what nobody buys is left where it is.
    for (const std::string& id : walks_on ? _selection.get_selected_ids() : std::vector<std::string>())
        if (_with.owned.inventory->get_catch(id)->is_favorited ||
            _with.owned.reservations->is_fish_reserved(id))
            _selection.leave_out(id);
    require<Label>("TransactionFeedback").set_text("");
    _refresh();
}

// Without a pointer nothing can be dragged there.
void CoolerPage::_toggle_on_hotbar(const std::string& catch_id) {
    PlayerHotbar& hotbar = *_with.owned.hotbar;
    // A fish lies in one of these slots or in none. Its index in the list is the number of the
    // slot to clear.
    const std::vector<std::string> slots = hotbar.get_fish_slots();
    const auto slot = std::ranges::find(slots, catch_id);
    if (slot == slots.end())
        hotbar.assign_fish(hotbar.get_free_slot(), catch_id);
    else
        hotbar.clear_slot(int(slot - slots.begin()));
}

void CoolerPage::clear_selection() {
    _selection.clear();
    require<Label>("TransactionFeedback").set_text("");
    _refresh();
}

// ---- The notepad

void CoolerPage::_show_economy() {
    const Belongings& owned = _with.owned;
    set_texts(*this, {{"NotepadWalletValue", format("$%d", owned.wallet->get_balance())},
                      {"NotepadCapacityValue", format("%d / %d", owned.inventory->get_all_catches().size(),
                                                      owned.cooler_capacity->get_capacity())}});
}

void CoolerPage::_show_detail() {
    // Null when no fish is looked at. The lines up to the early return run in that case too, so
    // each of them has to ask for the fish before it reads from it.
    const Catch fish = _with.owned.inventory->get_catch(_selection.get_focused_id());
    auto& favorite = require<NotepadInkAction>("FavoriteBubble");
    favorite.set_text(fish && fish->is_favorited ? "unfavorite" : "favorite");
    favorite.set_persistent_mark(fish && fish->is_favorited);
    favorite.set_disabled(!fish);
    favorite.refresh_ink_state();
    require<Control>("CoolerDetailStats").set_visible(bool(fish));
    auto& picture = require<PictureBox>("CoolerDetailTexture");
    const bool is_reserved = fish && _with.owned.reservations->is_fish_reserved(fish->catch_id);
    require<Label>("CoolerDetailName").set_font_size(is_reserved ? 14 : 25); // in two lines
    if (!fish) {
        picture.set_picture(nullptr);
        return require<Label>("CoolerDetailName").set_text("select a fish");
    }
    picture.set_picture(instance().content().get<Picture>(fish->fish->display_texture));
    set_texts(*this,
              {{"CoolerDetailName", fish->fish->display_name + (is_reserved ? "\n• reserved in mail" : "")},
               {"CoolerWeightValue", format("%.2f", fish->weight_lb)},
               {"CoolerWeightUnit", format("lb • %s • %s", FishQuality::display_name(fish->quality),
                                           fish->fish->get_rarity_name())},
               {"CoolerOfferLabel", _sale->get_offer_label()},
               {"CoolerOfferValue", format("$%d", _sale->get_offer(fish->catch_id))}});
}

void CoolerPage::_toggle_favorite() {
    // _show_detail disables the button when there is no fish; asking again here keeps the lines
    // below from reading a null catch.
    const Catch fish = _with.owned.inventory->get_catch(_selection.get_focused_id());
    if (!fish) return;
    _with.owned.inventory->set_catch_favorited(fish->catch_id, !fish->is_favorited);
    require<Label>("TransactionFeedback")
        .set_text(
            format("%s %s.", fish->fish->display_name, fish->is_favorited ? "favorited" : "unfavorited"));
}
