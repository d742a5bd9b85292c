#pragma once

#include <optional>

#include "game/ui/components/bubble_menu/BubbleCluster.h"

// A page that fills its host with bubbles. They slide in from below and out above, and can be pressed only at
// rest.
class BubblePage : public Control {
public:
    using Completed = std::function<void()>;

    static void describe(Fields& fields);

    bool is_transitioning() const { return _slide.is_running(); }
    virtual void hide_page();

protected:
    BubblePage() { set_pointer(Pointer::IGNORE); }

    BubbleCluster& cluster() const { return *_cluster; }
    // Without a duration they slide as fast as bubbles do. A new slide or the hidden page ends the one before
    // it, which then never calls.
    void slide_in(std::optional<double> duration, Completed arrived);
    void slide_out(std::optional<double> duration, Completed gone);
    // At once and at rest.
    void appear();

    void on_ready() override;
    void on_resized() override;
    void on_frame(double seconds) override;

private:
    void _apply_layout();
    void _slide_to(float y, std::optional<double> duration, Completed completed);

    std::string _cluster_path = "BubbleCluster";
    Vec2 _maximum_layout_size{720, 520};
    float _transition_safe_margin = 24; // how far past the page's edge a slide begins or ends

    BubbleCluster* _cluster = nullptr;
    Vec2 _resting_position{0, 0};
    Animation _slide;
};
