/*
 * Sees input before the focused control does and offers it in turn to _turn_page, _open_section
 * and _open_or_close. The first that returns true marks the event as handled, and the others
 * aren't asked.
 */
#include "game/ui/menu/MenuShortcuts.h"

#include "engine/core/Instance.h"
#include "engine/interface/Interface.h"
#include "engine/interface/TextField.h"
#include "game/settings/ControllerMappingManager.h"
#include "game/ui/InputOrder.h"
#include "game/ui/menu/MenuPage.h"
#include "game/ui/menu/PlayerMenu.h"

void MenuShortcuts::setup(PlayerMenu& menu, ControllerMappingManager& controllers) {
    _menu = &menu;
    _controllers = &controllers;
    set_first_input_enabled(true, InputOrder::PLAYER_MENU);
}

void MenuShortcuts::on_first_input(InputEvent& event) {
    // In a field every key is for the text, and Tab for the next field. A letter has more than one.
    const bool is_writing = dynamic_cast<TextArea*>(instance().interface().focused()) ||
                            _menu->current_page().is_composing_letter();
    if (event.type == InputEvent::Type::KEY && is_writing) return;
    // Whoever holds Tab down hasn't begun to walk about on the page that it opened.
    if (event.repeated)
        event.handled = _menu->is_visible() && event.presses("open_backpack", true);
    else
        event.handled = _turn_page(event) || _open_section(event) || _open_or_close(event);
}

bool MenuShortcuts::_turn_page(const InputEvent& event) {
    if (!_menu->is_visible() || event.type != InputEvent::Type::CONTROLLER_BUTTON || !_controllers)
        return false;
    const bool goes_back = _controllers->event_uses_role(event, ControllerRoles::ROLE_LB);
    if (!goes_back && !_controllers->event_uses_role(event, ControllerRoles::ROLE_RB)) return false;
    // The release of the button turns nothing, but is handled as well, so nobody else gets half a
    // press.
    if (event.pressed) _menu->turn_page(goes_back ? -1 : 1);
    return true;
}

bool MenuShortcuts::_open_section(const InputEvent& event) {
    if (event.type != InputEvent::Type::KEY || !event.pressed) return false;
    // While a page asks its question, no section opens; the event still goes on to _open_or_close.
    if (_menu->is_visible() && _menu->current_page().has_modal_confirmation()) return false;

    // By their places, so that they lie together on every keyboard.
    PlayerMenu::Section section{};
    if (event.physical_key == key_of('l'))
        section = PlayerMenu::LOGBOOK;
    else if (event.presses("open_tacklebox"))
        section = PlayerMenu::TACKLE_BOX;
    else if (event.physical_key == key_of('i'))
        section = _menu->last_inventory_section();
    else
        return false;

    // When the menu refuses to open, the event stays unhandled.
    if (!_menu->is_visible()) return _menu->open_section(section);
    // During a move the key is used up without effect, so that no second move begins in the middle
    // of the first. At rest, the key of the section that is open closes the menu: L opens the
    // logbook, and L again leaves it.
    if (_menu->is_moving()) return true;
    if (section == _menu->current_section())
        _menu->leave_menu();
    else
        _menu->show_section(section);
    return true;
}

bool MenuShortcuts::_open_or_close(const InputEvent& event) {
    if (!event.presses("open_backpack")) return false;
    if (!_menu->is_visible()) {
        _menu->open_menu();
        // open_menu may leave the menu closed, so what counts is whether it can be seen
        // afterwards.
        return _menu->is_visible();
    }
    if (!_menu->is_moving()) _menu->leave_menu();
    return true;
}
