#pragma once

#include <optional>

#include "game/ui/components/bubble_menu/BubbleCluster.h"

// A page that fills its host with bubbles. They slide in from below and out above, and can be pressed only at
// rest. A panel named Paper, if it has one, comes and goes with them.
class BubblePage : public Control {
public:
    using Completed = std::function<void()>;

    BubblePage() { set_pointer(Pointer::IGNORE); }
    static void describe(Fields& fields);

    bool is_transitioning() const { return _slide.is_running(); }
    // At once and at rest.
    void show_page();
    void hide_page();
    // Calls when the bubbles rest and may be pressed. Without a duration they slide as fast as bubbles do.
    void transition_in(std::optional<double> duration = {}, Completed arrived = {});
    // Calls when the page has gone. Does nothing while it is hidden or slides.
    void transition_out(std::optional<double> duration = {}, Completed gone = {});
    // Where keys begin whenever it has come.
    virtual void focus_initial() {}

protected:
    BubbleCluster& cluster() const { return *_cluster; }
    void on_ready() override;
    void on_resized() override;
    void on_frame(double seconds) override;

private:
    void _appear();
    void _apply_layout();
    void _slide_to(float y, std::optional<double> duration, Completed completed);

    std::string _cluster_path = "BubbleCluster";
    std::string _content_path; // what slides, where that is more than the bubbles
    Vec2 _maximum_layout_size{720, 520};
    float _transition_safe_margin = 24; // how far past the page's edge a slide begins or ends

    BubbleCluster* _cluster = nullptr;
    Control *_content = nullptr, *_paper = nullptr;
    Vec2 _resting_position{0, 0};
    Animation _slide;
};
