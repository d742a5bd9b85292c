/*
 * Shows the painting tool's state on a bar of buttons and lists, and passes what is chosen there
 * back to the tool. A press changes only the tool; its signal hud_state_changed then leads to a
 * redraw of the bar from what the tool says. The unlocks decide which colours and sizes can be
 * picked. setup needs the colour buttons that on_ready makes, so on_ready has to run first. The
 * bar also tells which pointer events fall on the interface instead of on the ground.
 */
#include "game/ui/paint/SurfaceDrawingToolbar.h"

#include "engine/core/Content.h"
#include "engine/core/Instance.h"
#include "engine/core/Text.h"
#include "engine/input/InputEvent.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/Interface.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "game/drawing/SurfaceDrawingPalette.h"
#include "game/progression/PlayerArtUnlocks.h"
#include "game/ui/UtilityPageStyle.h"

namespace {

using namespace UIPalette;

constexpr float CORNER = 10;

// A round button full of paint; the chosen one has a rim.
ButtonStyles color_styles(const Color& color, bool is_chosen) {
    // The radius is half of the 34 that on_ready sets as a colour button's smallest side, so at
    // that size the button is a full circle.
    constexpr float RADIUS = 17, RIM = 3;
    const auto look = [&](const Color& fill) {
        Style style = Style::flat(fill, RADIUS);
        style.border = OCEAN_TEXT_PRIMARY;
        // The border colour is set in either case; a width of 0 is what hides the rim.
        style.border_width = is_chosen ? RIM : 0;
        return StateStyle{style, OCEAN_TEXT_PRIMARY};
    };
    return {look(color),
            look(color.lightened(0.12f)),
            look(color),
            look(color),
            {Style::flat(OCEAN_DISABLED, RADIUS), OCEAN_TEXT_PRIMARY}};
}

} // namespace

void SurfaceDrawingToolbar::on_ready() {
    for (const char* name : {"EraserButton", "UndoButton", "HideGuideButton", "RestoreGuideButton",
                             "FinalizeGuideButton", "CloseButton"})
        UtilityPageStyle::apply_ocean_button(require<Button>(name), 0, 22);
    UtilityPageStyle::apply_ocean_button(require<Button>("ModeButton"), 0, 24);
    for (const char* name : {"BrushOption", "GridOption"})
        UtilityPageStyle::apply_ocean_button(require<Button>(name), {31, 0, 9, 0});
    // Each button is named by its colour's id, and that is how setup and _refresh find it again.
    // An id must therefore be unique and differ from the names of the other controls here.
    for (const auto& color : SurfaceDrawingPalette::COLORS) {
        auto& button = require<Control>("ColorList").add_new<Button>(std::string(color.id));
        button.set_minimum_size(Vec2(34));
        button.set_tooltip(std::string(color.name));
        button.set_styles(color_styles(color.get_color(), false));
    }
    // Lays the bar out for the side it starts on, since until now only the field knew of it.
    set_dock_right(_dock_right);
    set_visible(false);
}

// The button actions hold the tool by reference, so it has to live as long as they can be pressed.
// A second call would connect everything twice and add the sizes to the lists again.
void SurfaceDrawingToolbar::setup(Tool& tool, PlayerArtUnlocks& unlocks) {
    _tool = &tool;
    _unlocks = &unlocks;
    tool.hud_state_changed.connect(this, &SurfaceDrawingToolbar::_on_hud_state_changed);

    // The switches ask the tool how it stands at the moment of the press and don't go by the look
    // of the button.
    when_pressed("ModeButton", [&tool] { tool.set_placement_mode(!tool.is_placement_mode()); });
    when_pressed("EraserButton", [&tool] { tool.set_eraser_mode(!tool.is_eraser_mode()); });
    when_pressed("UndoButton", [&tool] { tool.undo_last_stroke(); });
    when_pressed("HideGuideButton", [&tool] { tool.arm_guide_action(Tool::HIDE); });
    when_pressed("RestoreGuideButton", [&tool] { tool.arm_guide_action(Tool::RESTORE); });
    when_pressed("FinalizeGuideButton", [&tool] { tool.arm_guide_action(Tool::FINALIZE); });
    when_pressed("CloseButton", [&tool] { tool.deactivate(); });
    for (const auto& color : SurfaceDrawingPalette::COLORS) {
        // The name is passed as a bare pointer, so each id in the palette must end with a null
        // character. The action keeps its own id, as the loop variable is gone by the time of a
        // press.
        when_pressed(color.id.data(), [&tool, id = color.id] { tool.set_color_id(id); });
        // Else the next jump would press it again.
        auto& button = require<Button>(color.id);
        // Focus stays only with someone who moves through the interface by keys, since he needs it
        // to get on to the next button.
        button.focus_entered.connect(this, [&button] {
            if (!button.instance().interface().is_led_by_keys()) button.release_focus();
        });
    }
    _fill_list("BrushOption", PlayerArtUnlocks::BRUSH_SIZES, &Tool::set_brush_size);
    _fill_list("GridOption", PlayerArtUnlocks::GRID_SIZES, &Tool::set_grid_size);
}

// Row i of the list stands for sizes[i], both in the text and in the choice. The action keeps only
// a view of the sizes, so the array behind it must outlive the list.
void SurfaceDrawingToolbar::_fill_list(const char* name, std::span<const int> sizes,
                                       bool (Tool::*choose)(int)) {
    auto& list = require<DropDown>(name);
    for (const int size : sizes) list.add_item(format("%d×", size));
    list.chosen.connect(this,
                        [this, sizes, choose](int index) { (_tool.get()->*choose)(sizes[size_t(index)]); });
}

// ---- How the tool stands

void SurfaceDrawingToolbar::_show_list(const char* name, std::span<const int> sizes, int current,
                                       bool (PlayerArtUnlocks::*is_unlocked)(int) const) {
    // Goes through the sizes in the same order as _fill_list, which is what makes the row numbers
    // match. When the current size isn't among them, the selection stays as it was.
    auto& list = require<DropDown>(name);
    for (int i = 0; i < int(sizes.size()); ++i) {
        list.set_item_disabled(i, !(_unlocks.get()->*is_unlocked)(sizes[size_t(i)]));
        if (sizes[size_t(i)] == current) list.select(i);
    }
}

// While the tool is off nothing is redrawn; the signal that turns it on again brings the full
// state with it.
void SurfaceDrawingToolbar::_on_hud_state_changed(const Tool::HudState& state) {
    set_visible(state.is_active);
    if (state.is_active) _refresh(state);
}

// Takes the sizes and the status from the signal, but the mode, the eraser, the armed action and
// the colour from the tool itself. The tool must thus have changed these before it emits.
void SurfaceDrawingToolbar::_refresh(const Tool::HudState& state) {
    require<Control>("StatusPanel").set_visible(!state.status.empty());
    require<Label>("Status").set_text(state.status);
    const bool is_placing = _tool->is_placement_mode();
    auto& mode = require<Button>("ModeButton");
    // The icon shows the mode he is in, while the tooltip names the one a press leads to.
    mode.set_icon(instance().content().get<Picture>(is_placing ? "ui/paint/grid" : "ui/paint/marker"));
    mode.set_tooltip(is_placing ? "Switch to marker mode" : "Switch to grid mode");
    _show_list("BrushOption", PlayerArtUnlocks::BRUSH_SIZES, state.brush_size,
               &PlayerArtUnlocks::is_brush_size_unlocked);
    _show_list("GridOption", PlayerArtUnlocks::GRID_SIZES, state.grid_size,
               &PlayerArtUnlocks::is_grid_size_unlocked);

    // The pressed looks are set from the tool on each refresh, so they also follow changes that
    // came from elsewhere. The tool has a single armed action, so at most one of the three guide
    // buttons is down, and none after it was called off.
    require<Button>("EraserButton").set_pressed_quietly(_tool->is_eraser_mode());
    for (const auto& [name, action] :
         {std::pair("HideGuideButton", Tool::HIDE), std::pair("RestoreGuideButton", Tool::RESTORE),
          std::pair("FinalizeGuideButton", Tool::FINALIZE)})
        require<Button>(name).set_pressed_quietly(_tool->get_armed_guide_action() == action);

    // With the eraser out no colour has a rim, though the tool still remembers one.
    for (const auto& color : SurfaceDrawingPalette::COLORS) {
        auto& button = require<Button>(color.id);
        button.set_disabled(!_unlocks->is_color_unlocked(color.id));
        button.set_styles(
            color_styles(color.get_color(), !_tool->is_eraser_mode() && _tool->get_color_id() == color.id));
    }
}

// ---- Its place, and the pointer

void SurfaceDrawingToolbar::set_dock_right(bool dock_right) {
    // side works as a factor: 1 anchors the bar to the right edge and shifts it back by its width,
    // from -580 to 0; 0 leaves it at the left, from 0 to 580. The colour rail then lies at 534
    // (580 - 46) or at 0.
    _dock_right = dock_right;
    const float side = dock_right ? 1 : 0, left = -TOOLBAR_WIDTH * side;
    set_anchors({side, 0}, {side, 0});
    set_offsets({left, 0, left + TOOLBAR_WIDTH, TOOLBAR_HEIGHT});
    auto& rail = require<Control>("ColorPanel");
    rail.set_position({(TOOLBAR_WIDTH - COLOR_RAIL_WIDTH) * side, rail.position().y});
    auto& status = require<Control>("StatusPanel"); // beside the colours
    // The status goes to the end away from the rail. On the left dock that depends on the panel's
    // width at this moment, so a later change of width needs a new call.
    status.set_position({dock_right ? 0 : TOOLBAR_WIDTH - status.size().x, status.position().y});
    require<Panel>("TopLook").set_style(
        Style::flat(OCEAN_PANEL_DEEP, dock_right ? Corners(0, 0, 0, CORNER) : Corners(0, 0, CORNER, 0)));
}

// The order of the tests matters: an open list comes first and claims every event, even keys and
// the release of a held button, wherever the pointer is.
bool SurfaceDrawingToolbar::owns_pointer_event(const InputEvent& event) const {
    using Type = InputEvent::Type;
    if (!is_visible()) return false;
    if (require<DropDown>("BrushOption").is_open() || require<DropDown>("GridOption").is_open()) return true;
    if (event.type != Type::MOUSE_BUTTON && event.type != Type::MOUSE_MOTION) return false;
    // Anything but a press goes past the bar while the tool holds a button. If a button of the bar
    // caught the release, the stroke would not end.
    if (!event.pressed && _tool->is_held()) return false;        // a stroke goes on beneath a button
    const Control* hit = interface().control_at(event.position); // also the chat's, or the bait
    // Controls that don't stop the pointer let the event through to the ground, even when they lie
    // under it.
    return hit && hit->pointer() == Pointer::STOP;
}

// Becoming available doesn't open the tool; only the loss of it has an effect. Before setup there
// is no tool to close.
void SurfaceDrawingToolbar::set_available(bool is_available) {
    if (_tool && !is_available) _tool->deactivate();
}

bool SurfaceDrawingToolbar::handle_input(InputEvent& event, bool can_open) {
    return _tool && _tool->handle_input(event, can_open);
}
