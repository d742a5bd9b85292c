/*
 * Runs the gallery of interface pages as a user would: showing pages, walking the focus through
 * them, comparing pictures and sending random input. A Visitor owns a complete game with the
 * gallery in its root. The tests go through show and press, which advance the game, and then read
 * the focus, the log or the window. Pages come from the gallery itself, so a new page is covered
 * without a change here.
 */
#include "tests/TestFolder.h"
#include "tests/TestGame.h"

#include "engine/core/Content.h"
#include "engine/drawing/Window.h"
#include "engine/input/Input.h"
#include "engine/interface/Button.h"
#include "engine/interface/Interface.h"
#include "game/GameClasses.h"
#include "tools/gallery/Gallery.h"

namespace {

// Somebody in front of the gallery.
struct Visitor {
    // The order matters: the game is built with the folder's path and the platform, and is
    // destroyed before both.
    TestFolder folder;
    Platform platform;
    Instance game;
    Interface& interface = game.interface();
    Gallery* gallery = nullptr;

    // The fixed seed makes runs repeatable. Without an argument no window is asked for; only the
    // test that reads pixels passes a size.
    explicit Visitor(std::optional<Vec2i> window = {})
        : game(platform,
               {.private_folder = folder.path(), .seed = 1, .prints_log = false, .window = window}) {
        // Both sets of classes must be registered before make_scene builds the gallery from its
        // scene.
        add_game_classes(game.classes());
        add_gallery_classes(game.classes());
        std::string error;
        EXPECT_TRUE(game.input().load_actions(*game.content().read("gallery/actions.txt"), error)) << error;
        gallery = &game.root().add(game.make_scene<Gallery>("gallery/gallery"));
        step();
    }
    void step() { game.step(Instance::TICK_SECONDS); }
    // Gives the new page three ticks before anybody looks at its controls.
    void show(const std::string& page) {
        gallery->show_page(page);
        for (int i = 0; i < 3; ++i) step();
    }
    // Queues the event and its release before a single tick, so both are handled within it. The
    // value 0 matters for a stick, which is thereby back in the middle before the next push.
    void press(InputEvent event) {
        game.input().push(event);
        event.pressed = false;
        event.value = 0;
        game.input().push(event);
        step();
    }
    // Collects the visible controls that the predicate accepts. The pointers are good only as long
    // as the page shown keeps these controls.
    std::vector<Control*> controls(auto wanted) {
        std::vector<Control*> found;
        gallery->for_each<Control>([&](Control& control) {
            if (control.is_visible_in_tree() && wanted(control)) found.push_back(&control);
        });
        return found;
    }
};

std::string path_of(const Control& control) {
    return control.parent() && control.name() != "Pages" ? control.parent()->name() + "/" + control.name()
                                                         : control.name();
}

TEST(Gallery, HasEveryPageWithoutAFault) {
    Visitor visitor;
    std::vector<std::string> pages = visitor.gallery->pages();
    for (const std::string& page : pages) visitor.show(page);
    const std::filesystem::path content = visitor.game.content().folder();
    // Opens each scene under ui as well, named as the gallery expects it: the file
    // ui/components/bag_item_sprite.scene becomes "ui/components/bag_item_sprite".
    for (const auto& file : std::filesystem::recursive_directory_iterator(content / "ui"))
        if (file.path().extension() == ".scene") {
            const auto path = file.path().lexically_relative(content).replace_extension().string();
            EXPECT_TRUE(visitor.gallery->show_scene(path)) << path;
            visitor.step();
        }
    // Any line in the log counts as a fault here, whatever its level.
    for (const Log::Line& line : visitor.game.log().lines()) ADD_FAILURE() << line.text;
    // Sorted only now, after the pages were shown in the gallery's own order, to compare them with
    // the list of scene files. A scene that the gallery doesn't offer fails as much as a page
    // without a scene.
    std::ranges::sort(pages);
    EXPECT_EQ(pages, visitor.game.content().list("gallery/pages", ".scene"));
}

// Goes in all directions from everywhere, and must come to everything that the pointer can use.
void walk_everywhere(const std::vector<InputEvent>& directions) {
    Visitor visitor;
    for (const std::string& page : visitor.gallery->pages()) {
        visitor.show(page);
        // Serves as queue and as record of what was visited. The search starts at the page list,
        // so each page must be connected with it. An index is used because push_back may move the
        // elements while the loop runs.
        std::vector<Control*> reached{&visitor.gallery->require<Control>("PageList")};
        for (size_t i = 0; i < reached.size(); ++i)
            for (const InputEvent& direction : directions) {
                // The focus is put back before each direction, since the previous press may have
                // moved it.
                reached[i]->grab_focus();
                visitor.press(direction);
                Control* focused = visitor.interface.focused();
                // A lost focus ends the whole walk, including the remaining pages, because the
                // assertion returns from this function.
                ASSERT_TRUE(focused) << page << ": lost from " << path_of(*reached[i]);
                if (std::ranges::find(reached, focused) == reached.end()) reached.push_back(focused);
            }
        // Buttons that take the pointer count even if they can't have the focus. Such a button is
        // never in the reached list and so makes the test fail.
        const auto answers_pointer = [](const Control& control) {
            return control.can_focus() ||
                   (dynamic_cast<const Button*>(&control) && control.pointer() != Control::Pointer::IGNORE);
        };
        for (Control* control : visitor.controls(answers_pointer))
            EXPECT_NE(std::ranges::find(reached, control), reached.end())
                << page << ": " << path_of(*control) << " can't be reached";
    }
}

TEST(Gallery, IsReachedAllOverByKeys) {
    walk_everywhere({InputEvent::key_press(Key::LEFT), InputEvent::key_press(Key::RIGHT),
                     InputEvent::key_press(Key::UP), InputEvent::key_press(Key::DOWN),
                     InputEvent::key_press(Key::TAB)});
}

// There is no counterpart to Tab here, so the four directions alone must connect everything.
TEST(Gallery, IsReachedAllOverByAStick) {
    walk_everywhere({InputEvent::controller_move(0, 0, -1), InputEvent::controller_move(0, 0, 1),
                     InputEvent::controller_move(0, 1, -1), InputEvent::controller_move(0, 1, 1)});
}

// Compares a control's place in two pictures, once with the focus and once with the focus on the
// control before it. Enough pixels must differ clearly: a change of 20 in each of three colours
// sums to 60 and counts, one of 19 gives 57 and doesn't.
TEST(Gallery, ShowsWhereTheFocusIs) {
    constexpr int LEAST_PIXELS = 12, LEAST_DIFFERENCE = 60; // of the sum of three colours
    Visitor visitor(Vec2i(640, 360));
    ASSERT_TRUE(visitor.game.window());
    // Moving content would change pixels by itself and pass for a sign of focus.
    visitor.gallery->set_moving(false);
    for (const std::string& page : visitor.gallery->pages()) {
        visitor.show(page);
        // What the picture before it shows in the same place, with the focus elsewhere.
        Picture before;
        // The first control of a page has no earlier picture to be compared with, so it passes
        // unchecked. The equal sizes required in the loop also keep it from reading an empty
        // picture.
        for (Control* control :
             visitor.controls([](const Control& control) { return control.can_focus(); })) {
            control->grab_focus();
            visitor.press(InputEvent::key_press(Key::LEFT_SHIFT)); // keys lead, and nothing else happens
            const Picture now = visitor.game.window()->picture();
            const Rect place = control->window_transform().around(control->rect());
            // Cut to the picture, so that parts of a control outside the window are not read.
            const Vec2i least = glm::max(Vec2i(place.position), Vec2i(0)),
                        most = glm::min(Vec2i(place.end()), now.size);
            int changed = 0;
            for (int y = least.y; y < most.y && before.size == now.size; ++y)
                for (int x = least.x; x < most.x; ++x) {
                    int difference = 0;
                    for (int i = 0; i < 3; ++i) difference += std::abs(now.at(x, y)[i] - before.at(x, y)[i]);
                    changed += difference >= LEAST_DIFFERENCE;
                }
            EXPECT_TRUE(before.size != now.size || changed >= LEAST_PIXELS)
                << page << ": nobody sees the focus on " << path_of(*control);
            before = now;
        }
    }
}

// Presses, drags, types and resizes at random. Whatever happens, the focus is on something that is there.
TEST(Gallery, SurvivesAChildWithAllHands) {
    Visitor visitor;
    // A fixed seed, so that a failure comes again at the same page and step. The sequence runs on
    // from page to page, so a page can't be replayed alone.
    Random random(7);
    // The choices must share one type to form an array. Both bounds of the random integer are
    // included, hence the size less one.
    const auto any = [&](auto&&... choices) {
        const std::array all{choices...};
        return all[size_t(random.integer(0, int64_t(all.size()) - 1))];
    };
    for (const std::string& page : visitor.gallery->pages()) {
        visitor.show(page);
        for (int i = 0; i < 400; ++i) {
            Input& input = visitor.game.input();
            const Vec2 size = visitor.interface.window_size();
            const Vec2 at(random.real(0, double(size.x)), random.real(0, double(size.y)));
            switch (random.integer(0, 5)) {
            // Pressing, releasing and moving are separate choices. A button can thus stay down
            // through many steps, which is how drags arise, also across a resize or a key.
            case 0:
                input.push(InputEvent::mouse_press(
                    any(MouseButton::LEFT, MouseButton::RIGHT, MouseButton::WHEEL_DOWN), at));
                break;
            case 1:
                input.push(InputEvent::mouse_press(MouseButton::LEFT, at, false));
                break;
            case 2:
                input.push(InputEvent::mouse_move(at, {20, 20}));
                break;
            case 3:
                visitor.press(InputEvent::key_press(
                    any(Key::UP, Key::DOWN, Key::LEFT, Key::RIGHT, Key::TAB, Key::ENTER, Key::ESCAPE)));
                break;
            case 4:
                visitor.press(InputEvent::controller_press(0, any(0, 1, 11, 12, 13, 14)));
                break;
            default:
                visitor.interface.set_window_size(
                    any(Vec2(640, 480), Vec2(1280, 720), Vec2(3840, 1600), Vec2(300, 170)));
            }
            visitor.step();
            // No focus at all is allowed. A focus on something hidden or no longer focusable is
            // not.
            const Control* focused = visitor.interface.focused();
            ASSERT_TRUE(!focused || (focused->is_visible_in_tree() && focused->can_focus()))
                << page << ", step " << i;
        }
    }
    // Only errors count here, unlike in the first test, where any line fails.
    EXPECT_EQ(visitor.game.log().count(LogLevel::ERROR), 0u);
}

} // namespace
