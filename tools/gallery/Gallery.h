#pragma once

#include "engine/core/Node.h"

class BubbleCluster;
class Button;
class Control;
class DropDown;
class UIPixelationPresenter;

// Every widget of the interface in every state, page by page, to look at and to try out.
//
// Pages are scenes below content/gallery/pages/. The gallery does for them what a screen does for its
// widgets: it gathers bubbles into clusters, keeps things floating, and answers what is pressed.
class Gallery : public Node {
public:
    // In the order in which gallery.scene lists them.
    std::vector<std::string> pages() const;
    bool show_page(const std::string& name);
    // Any scene of the interface by its path, with the sample that Samples.cpp has for it.
    bool show_scene(const std::string& path);
    Control* page() const { return _page.get(); }

    void set_pixel_size(int pixel_size);
    void set_moving(bool is_moving);
    // The bar that leads from page to page. Pictures go without.
    void set_bar_visible(bool is_visible);

protected:
    void on_ready() override;
    void on_frame(double seconds) override;

private:
    void _open_page(std::unique_ptr<Control> page);
    void _spread_backdrop();
    void _open_laptop();
    void _fill_clusters();
    void _freeze_states();
    void _answer_buttons();

    Ref<Control> _page;
    UIPixelationPresenter* _presenter = nullptr;
    DropDown* _page_list = nullptr;
    std::vector<Button*> _pixel_sizes;
    double _elapsed = 0;
};

// Names the gallery's own class for its scene.
void add_gallery_classes(class ClassRegistry& classes);
