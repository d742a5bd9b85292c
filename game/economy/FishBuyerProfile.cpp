/*
 * Reads a buyer from his table row and works out what he pays and what is said at a sale. Both
 * kinds of offer go through get_offer, which refuses an invalid buyer. A refusal is -1, so callers
 * must test for a negative before they add or pay.
 */
#include "game/economy/FishBuyerProfile.h"

#include "engine/core/Table.h"
#include "game/fish/FishQuality.h"

namespace {

// The search goes on behind the inserted words, so a placeholder inside them is left alone and the
// loop ends. The placeholder must not be empty, or it would be found again without end.
std::string replaced(std::string text, std::string_view placeholder, std::string_view words) {
    for (size_t at = text.find(placeholder); at != text.npos; at = text.find(placeholder, at + words.size()))
        text.replace(at, placeholder.size(), words);
    return text;
}

} // namespace

// A multiplier of 0 is valid. NaN and infinity fail here, so they never reach the rounding in
// get_offer.
bool FishBuyerProfile::is_valid() const {
    return !id.empty() && !display_name.empty() && std::isfinite(payout_multiplier) && payout_multiplier >= 0;
}

int64_t FishBuyerProfile::get_offer(int64_t base_value) const {
    if (!is_valid() || base_value < 0) return -1;
    return round_to_integer(double(base_value) * payout_multiplier);
}

// The floor keeps quality worth something when rounding would swallow it. With an ordinary offer
// of 10, quality 2 and an adjusted offer of 11, the result is 10 + 2 = 12.
int64_t FishBuyerProfile::get_quality_offer(int64_t base_value, int quality) const {
    if (!FishQuality::is_valid(quality)) return -1;
    const int64_t ordinary = get_offer(base_value);
    const int64_t adjusted = get_offer(FishQuality::apply_sale_value(base_value, quality));
    return ordinary < 0 ? -1 : std::max(adjusted, ordinary + quality);
}

std::string FishBuyerProfile::get_sale_message(std::string_view fish_name, int64_t payout) const {
    if (sale_message_template.empty())
        return format("you sold your %s to the %s for $%d.", fish_name, get_animal_name(), payout);
    // The payout goes in before the fish, so a fish name that contains "{payout}" is shown as it
    // is.
    return replaced(replaced(sale_message_template, "{payout}", std::to_string(payout)), "{fish}", fish_name);
}

std::shared_ptr<const FishBuyerProfile> FishBuyerProfile::load(Content& content, const std::string& path) {
    const size_t slash = path.rfind('/');
    Table table(content, path.substr(0, slash));
    for (Table::Row& row : table.rows()) {
        FishBuyerProfile buyer;
        buyer.id = row.get<std::string>("id");
        if (buyer.id != path.substr(slash + 1)) continue;
        buyer.display_name = row.get<std::string>("name");
        buyer.animal_name_singular = row.get<std::string>("animal");
        buyer.animal_name_plural = row.get<std::string>("animals");
        buyer.payout_multiplier = row.get<double>("pays", 0, 10);
        buyer.sale_message_template = row.get<std::string>("message");
        if (!buyer.is_valid()) row.refuse("has no name");
        return row.is_good() ? std::make_shared<FishBuyerProfile>(std::move(buyer)) : nullptr;
    }
    content.log().error("%s: there is no such buyer", path);
    return nullptr;
}
