#include "tools/gallery/Gallery.h"

#include "engine/core/Content.h"
#include "engine/core/Fields.h"
#include "engine/core/Instance.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Label.h"
#include "game/ui/components/BagItemSprite.h"
#include "game/ui/components/bubble_menu/BubbleConfirmationPage.h"
#include "game/ui/components/bubble_menu/BubbleTransitionFlurry.h"
#include "game/ui/components/CoolerFishSprite.h"
#include "game/ui/components/NotepadInkAction.h"
#include "game/ui/Dialogs.h"
#include "game/ui/InterfaceFontController.h"
#include "game/ui/OrganizerTab.h"
#include "game/ui/TypewriterReveal.h"
#include "game/ui/UIPixelationPresenter.h"
#include "game/ui/UtilityPageStyle.h"
#include "tools/gallery/Samples.h"

void add_gallery_classes(ClassRegistry& classes) { classes.add<Gallery>("Gallery"); }

void Gallery::on_ready() {
    _presenter = &require<UIPixelationPresenter>("UIPresentation");
    _page_list = &require<DropDown>("PageList");
    _page_list->chosen.connect(this, [this](int) { show_page(_page_list->text()); });
    for (int size = 1; size <= 5; ++size) {
        _pixel_sizes.push_back(&require<Button>(format("PixelSize%d", size)));
        _pixel_sizes.back()->pressed.connect(this, [this, size] { set_pixel_size(size); });
    }
    set_pixel_size(PlayerSettings::DEFAULT_UI_PIXEL_SIZE);
    set_frame_enabled(true);
    show_page(_page_list->text());
    _page_list->grab_focus();
}

std::vector<std::string> Gallery::pages() const { return _page_list->items(); }

bool Gallery::show_page(const std::string& name) {
    const std::vector<std::string> all = pages();
    const auto found = std::ranges::find(all, name);
    if (found == all.end()) return false;
    _page_list->select(int(found - all.begin()));
    _open_page(instance().make_scene<Control>("gallery/pages/" + name));
    return true;
}

bool Gallery::show_scene(const std::string& path) {
    if (!instance().content().has(path + ".scene")) return false;
    auto page = std::make_unique<Control>();
    page->fill_parent(0);
    page->set_pointer(Control::Pointer::IGNORE);
    Node& scene = page->add(instance().make_scene(path));
    _open_page(std::move(page));
    auto* control = dynamic_cast<Control*>(&scene);
    if (control && control->size() != _page->size())
        control->set_position((_page->size() - control->size()) * 0.5f);
    show_sample(path, scene);
    if (control) control->set_visible(true); // a screen begins closed
    return true;
}

void Gallery::_open_page(std::unique_ptr<Control> page) {
    auto& pages = require<Control>("Pages");
    if (_page) pages.take(*_page); // at once: what it was filled with would answer for the next one too
    _page = &pages.add(std::move(page));
    _spread_backdrop();
    _open_laptop();
    _fill_clusters();
    _freeze_states();
    _answer_buttons();
}

void Gallery::set_pixel_size(int pixel_size) {
    _presenter->set_pixel_size(pixel_size);
    for (size_t i = 0; i < _pixel_sizes.size(); ++i)
        _pixel_sizes[i]->set_pressed_quietly(int(i) + 1 == pixel_size);
}

void Gallery::set_moving(bool is_moving) { set_frame_enabled(is_moving); }
void Gallery::set_bar_visible(bool is_visible) { require<Control>("Bar").set_visible(is_visible); }

// ---- What a screen does for its widgets

// What lies behind a screen covers the window, also beside the stage.
void Gallery::_spread_backdrop() {
    auto& ground = require<Control>("Ground");
    for (Node* old : ground.children()) old->free();
    if (auto* backdrop = _page->find<Control>("Backdrop")) backdrop->move_to(ground);
}

void Gallery::_fill_clusters() {
    _page->for_each<BubbleCluster>([](BubbleCluster& cluster) {
        if (!cluster.bubbles().empty()) return; // it belongs to a page that has filled it
        std::vector<BubbleButton*> bubbles;
        cluster.for_each<BubbleButton>([&](BubbleButton& bubble) { bubbles.push_back(&bubble); });
        cluster.configure(bubbles);
        cluster.apply_layout(cluster.size());
    });
}

// A button named after a state shows that state, whatever happens to it.
void Gallery::_freeze_states() {
    constexpr std::pair<const char*, StateStyle ButtonStyles::*> STATES[] = {
        {"Hover", &ButtonStyles::hover},
        {"Pressed", &ButtonStyles::pressed},
        {"Focus", &ButtonStyles::focus}};
    _page->for_each<Button>([&](Button& button) {
        for (const auto& [name, state] : STATES) {
            if (!button.name().ends_with(name)) continue;
            const StateStyle look = button.styles().*state;
            button.set_styles({look, look, look, look, look});
        }
    });
}

void Gallery::_open_laptop() {
    auto* laptop = _page->find<Control>("Laptop");
    if (!laptop || laptop->child_count() > 0) return; // a page of the game opens it itself
    Control& screen = UtilityPageStyle::build_laptop_screen(*laptop);
    _page->require<Control>("LaptopContent").move_to(screen);
    if (auto* compact = _page->find<Button>("Compact"))
        UtilityPageStyle::apply_ocean_button(*compact, {10, 4});
}

void Gallery::_answer_buttons() {
    std::vector<OrganizerTab*> tabs;
    _page->for_each<OrganizerTab>([&](OrganizerTab& tab) { tabs.push_back(&tab); });
    if (!tabs.empty()) tabs[0]->set_selected(true, false);
    for (OrganizerTab* chosen : tabs)
        chosen->pressed.connect(this, [tabs, chosen] {
            for (OrganizerTab* tab : tabs) tab->set_selected(tab == chosen);
        });

    const auto on_press = [this](const char* name, std::function<void()> answer) {
        if (auto* button = _page->find<Button>(name)) button->pressed.connect(this, std::move(answer));
    };
    on_press("AskQuestion", [this] {
        Dialogs::open(
            *_page, {.title = "Reset progress?",
                     .text = "Your fish, your money and your logbook will be gone.\n\nThis can't be undone.",
                     .confirm = "Reset",
                     .cancel = "Keep everything",
                     .size = {520, 280}});
    });
    on_press("PickFile", [this] {
        Dialogs::pick_path(*_page, require<InterfaceFontController>(), {.mode = FilePicker::Mode::OPEN_FILE},
                           [](const std::string&) {});
    });
    on_press("AskInBubbles", [this] {
        auto& question = _page->require<BubbleConfirmationPage>("Question");
        question.configure("leave the gallery?\n\nit will still be here.", "leave", "stay");
        question.transition_in(0.4);
    });
    if (auto* question = _page->find<BubbleConfirmationPage>("Question"))
        for (Signal<>* answer : {&question->confirmed, &question->cancelled})
            answer->connect(this, [this, question] {
                question->transition_out(0.4);
                _page->require<Control>("AskInBubbles").grab_focus();
            });
    on_press("ReleaseFlurry", [this] { _page->require<BubbleTransitionFlurry>("Flurry").emit_flurry(); });
    on_press("LeavePage", [this] {
        auto& laptop = _page->require<Control>("Laptop");
        UtilityPageStyle::animate_out(laptop, [&laptop] { UtilityPageStyle::animate_in(laptop); });
    });
    on_press("Reveal", [this] { TypewriterReveal().start(_page->find<Label>("RevealedText")); });
    on_press("MarkFavorite", [this] {
        auto& favorite = _page->require<NotepadInkAction>("MarkFavorite");
        favorite.set_persistent_mark(!favorite.persistent_mark());
    });
}

void Gallery::on_frame(double seconds) {
    _elapsed += seconds;
    _page->for_each<Control>([&](Control& control) {
        if (auto* cluster = dynamic_cast<BubbleCluster*>(&control)) cluster->advance_motion(seconds);
        if (auto* fish = dynamic_cast<CoolerFishSprite*>(&control))
            fish->advance_presentation(seconds, _elapsed);
        if (auto* item = dynamic_cast<BagItemSprite*>(&control)) item->advance_presentation(_elapsed, true);
    });
}
