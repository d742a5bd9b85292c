/*
 * Shows a fish picture with its empty margins cut off, either in a given frame or in one fitted to
 * the picture.
 */
#include "game/ui/logbook/LogbookPortrait.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "game/ui/UIPalette.h"

namespace {

// Cut once, and then shared as all content is.
struct CutPicture : Picture {
    // A picture that cannot be had gives null here too, so nothing is cut from it.
    static std::shared_ptr<const CutPicture> load(Content& content, const std::string& path) {
        const auto whole = content.get<Picture>(path);
        return whole ? std::make_shared<const CutPicture>(CutPicture{whole->without_margins()}) : nullptr;
    }
};

} // namespace

void LogbookPortrait::configure(const std::string& picture, Vec2 frame_size) {
    set_picture(picture.empty() ? nullptr : game()->content().get<CutPicture>(picture));
    set_minimum_size(frame_size);
}

// The minimum size starts at zero and stays there without a picture. Fitting uses the cut size, so
// margins do not make the fish smaller.
void LogbookPortrait::configure_fitted(const std::string& picture, Vec2 maximum_size) {
    configure(picture, {0, 0});
    if (this->picture()) set_minimum_size(fit_inside(this->picture()->size, {{0, 0}, maximum_size}).size);
}

// Sets shader and tint both ways, so a portrait can be turned back when its species becomes known.
void LogbookPortrait::set_silhouette(bool is_silhouette) {
    set_shader(is_silhouette ? "silhouette" : "");
    set_tint(is_silhouette ? UIPalette::BOOK_INK : Color());
}
