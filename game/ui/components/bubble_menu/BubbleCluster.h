#pragma once

#include "game/ui/components/bubble_menu/BubbleButton.h"

// Lets bubbles float together in a field: each about its place, none into another.
class BubbleCluster : public Control {
public:
    BubbleCluster() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    std::shared_ptr<const BubbleMenuProfile> profile;
    Vec2 desktop_reference_size{396, 318}; // the field in which the bubbles' places are given
    double motion_scale = 1;

    // Up and down walk through them in this order. They live as long as the cluster.
    void configure(std::vector<BubbleButton*> bubbles);
    const std::vector<BubbleButton*>& bubbles() const { return _bubbles; }
    void apply_layout(Vec2 field_size);
    void advance_motion(double seconds);

protected:
    void on_enter() override;

private:
    void _separate(std::vector<Vec2>& targets, const std::vector<float>& radii) const;

    std::string _profile_path;
    std::vector<BubbleButton*> _bubbles;
    double _elapsed = 0;
    float _layout_scale = 1;
};
