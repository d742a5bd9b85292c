/*
 * Lays out a set of bubbles in a field and moves them each frame. A caller hands over the bubbles
 * with configure, fits them with apply_layout whenever the field changes, and then calls
 * advance_motion, which gathers a target for each bubble, pushes close ones apart and only then
 * presents them. The scale found by the layout is kept, since motion and separation use it too.
 * Motion reads the profile, so that must be set by then.
 */
#include "game/ui/components/bubble_menu/BubbleCluster.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"

void BubbleCluster::describe(Fields& fields) {
    Control::describe(fields);
    fields.add("profile", &BubbleCluster::_profile_path);
    fields.add("desktop_reference_size", &BubbleCluster::desktop_reference_size);
    fields.add("motion_scale", &BubbleCluster::motion_scale);
}

void BubbleCluster::on_enter() {
    Control::on_enter();
    // A profile assigned before entering is kept, and the path is then not read.
    if (!_profile_path.empty() && !profile)
        profile = instance().content().get<BubbleMenuProfile>(_profile_path);
}

void BubbleCluster::configure(std::vector<BubbleButton*> bubbles) {
    _bubbles = std::move(bubbles);
    for (size_t i = 0; i < _bubbles.size(); ++i) {
        BubbleButton& bubble = *_bubbles[i];
        // A bubble that brings its own profile keeps it, so one cluster can mix looks.
        if (!bubble.profile) {
            bubble.profile = profile;
            bubble.apply_profile();
        }
        bubble.set_neighbor(Side::TOP, i > 0 ? _bubbles[i - 1] : nullptr);
        bubble.set_neighbor(Side::BOTTOM, i + 1 < _bubbles.size() ? _bubbles[i + 1] : nullptr);
    }
}

void BubbleCluster::apply_layout(Vec2 field_size) {
    const Vec2 room = field_size / desktop_reference_size;
    // The smaller ratio keeps the whole reference field in view. A field of 792 by 318 against 396
    // by 318 gives 2 and 1, so the scale is 1 and the spare width puts the origin at 198, 0.
    _layout_scale = std::min(room.x, room.y);
    const Vec2 origin = (field_size - desktop_reference_size * _layout_scale) * 0.5f;
    for (BubbleButton* bubble : _bubbles)
        bubble->apply_layout(origin + bubble->get_authored_anchor() * _layout_scale,
                             bubble->get_layout_size(_layout_scale), profile->font_size_ratio);
}

void BubbleCluster::advance_motion(double seconds) {
    constexpr double CLOCK_ROUND = 120; // so that the clock never loses its precision
    // The default periods of 5 and 6 seconds fit into 120 exactly 24 and 20 times, so a swing of
    // either length is at the same point before and after the wrap.
    _elapsed = std::fmod(_elapsed + seconds, CLOCK_ROUND);
    std::vector<Vec2> targets, scales;
    std::vector<float> radii;
    for (BubbleButton* bubble : _bubbles) {
        bubble->advance_emphasis(seconds);
        targets.push_back(bubble->calculate_target(_elapsed, _layout_scale, motion_scale));
        scales.push_back(bubble->calculate_visual_scale(_elapsed, motion_scale));
        radii.push_back(bubble->get_visual_radius(scales.back()));
    }
    // Needs the targets of all bubbles, hence the second loop for presenting.
    _separate(targets, radii);
    // Depends on time rather than on frames: with a response of 8, a frame of 1/60 second covers
    // about 12% of the way.
    const float weight = float(1 - std::exp(-profile->position_response * seconds));
    for (size_t i = 0; i < _bubbles.size(); ++i)
        _bubbles[i]->apply_presentation(targets[i], scales[i], weight);
}

// Pushes each pair that has come too close a little apart.
void BubbleCluster::_separate(std::vector<Vec2>& targets, const std::vector<float>& radii) const {
    const float gap = float(profile->contact_gap) * _layout_scale,
                most = float(profile->maximum_separation) * _layout_scale;
    for (size_t i = 0; i < _bubbles.size(); ++i)
        for (size_t j = i + 1; j < _bubbles.size(); ++j) {
            // Targets are corners, so half the size is added to measure from middle to middle.
            const Vec2 between = targets[j] + _bubbles[j]->presented_size() * 0.5f - targets[i] -
                                 _bubbles[i]->presented_size() * 0.5f;
            const float distance = glm::length(between), wanted = radii[i] + radii[j] + gap;
            if (distance >= wanted) continue;
            // Two in one place part in a direction of their own.
            const Vec2 direction =
                distance > 0.001f ? between / distance : Vec2(std::cos(float(i + 1)), std::sin(float(i + 1)));
            // Each of the two takes half of what is lacking. With 103 wanted and 99 found both
            // move by 2; with 90 found it would be 6.5, which a maximum of 3 cuts at scale 1.
            // Later pairs already see the moved targets.
            const Vec2 shift = direction * std::min((wanted - distance) / 2, most);
            targets[i] -= shift;
            targets[j] += shift;
        }
}
