/*
 * Turns a gift into a line of text, the path of a picture and a colour, and puts the last two into
 * a scene. Names and pictures come from the player's own catalogues; where these do not know a
 * thing, the text makes do with what the gift says and the picture stays empty.
 */
#include "game/ui/mail/ShownGift.h"

#include "engine/core/Instance.h"
#include "engine/interface/Panel.h"
#include "engine/interface/PictureBox.h"
#include "game/fish/FishPool.h"
#include "game/items/ItemCatalog.h"
#include "game/ui/UIPalette.h"

namespace {

// "catfish_channel" as "Catfish Channel", for what only somebody else's game knows.
std::string name_from_id(std::string id) {
    constexpr size_t LONGEST = 40;
    // An id that is empty or longer than 40 characters is not shown at all.
    if (id.empty() || id.size() > LONGEST) return "Fish";
    bool begins_word = true;
    for (char& letter : id) {
        if (letter == '_') letter = ' ';
        if (begins_word && letter >= 'a' && letter <= 'z') letter = char(letter - 'a' + 'A');
        begins_word = letter == ' ';
    }
    return id;
}

} // namespace

ShownGift::ShownGift(const LetterGift& gift, const Belongings& own) {
    switch (gift.type) {
    case LetterGift::NONE:
        text = "No gift attached.";
        return;
    case LetterGift::FISH_COIN:
        text = format("%d fish coin", gift.amount);
        picture = "ui/icons/pictograms/fish_coin";
        return;
    case LetterGift::FISH: {
        // The record may come from another game, so each value has a fallback: without a quality
        // the fish counts as BORING, without a weight as 0 lb.
        const Dictionary& record = gift.fish;
        const std::string id = record["fish_id"].text_or("");
        const auto fish = own.fish_catalog->get_fish_by_id(id);
        const int quality = int(record["quality"].to_integer().value_or(FishQuality::BORING));
        const std::string name = fish ? fish->display_name : name_from_id(id);
        text = format("%s — %.1f lb", FishQuality::qualified_name(name, quality),
                      record["weight_lb"].to_number().value_or(0));
        if (fish) picture = fish->display_texture;
        color = UIPalette::get_quality_color(quality);
        return;
    }
    case LetterGift::CONSUMABLE: {
        const ItemData* item = own.item_catalog->get_item_by_id(gift.item_id);
        text = format("%s ×%d", item ? item->display_name : "Consumable", gift.quantity);
        if (item) picture = item->icon;
        return;
    }
    default:
        text = "Invalid gift.";
    }
}

// An empty path takes the picture away, so that no fish stays behind when the gift is changed to
// none. Half the width as radius makes a square disc round, 40 for a width of 80; for gifts other
// than fish its colour is fully transparent.
void ShownGift::show_picture(Control& in) const {
    in.require<PictureBox>("GiftPicture")
        .set_picture(picture.empty() ? nullptr : in.instance().content().get<Picture>(picture));
    if (auto* disc = in.find<Panel>("GiftDisc")) disc->set_style(Style::flat(color, disc->size().x / 2));
}
