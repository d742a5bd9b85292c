/*
 * Brings the rows in a container in line with a list of ids: rows whose id is gone leave, known
 * ones are moved into place, and new ones are made from the scene. The result has one control for
 * each id in the same order, which Repeated::show relies on when it fills them by index.
 */
#include "engine/interface/Rows.h"

#include "engine/core/Instance.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"

std::vector<Control*> RowMaker::make(Control& place, const std::vector<std::string>& ids) {
    // An entry whose control no longer exists is dropped too, so that its row is made anew below.
    std::erase_if(_rows, [&](const auto& row) {
        if (row.second && std::ranges::find(ids, row.first) != ids.end()) return false;
        // It may be what called: somebody pressed a button in it.
        if (row.second) place.later([gone = std::shared_ptr<Node>(place.take(*row.second))] {});
        return true;
    });
    std::vector<Control*> rows;
    for (const std::string& id : ids) {
        const auto known = std::ranges::find(_rows, id, &std::pair<std::string, Ref<Control>>::first);
        Control* row = known == _rows.end() ? nullptr : known->second.get();
        if (!row) {
            row = &place.add(place.game()->make_scene<Control>(_row_scene), rows.size());
            row->for_each<Button>([&](Button& button) {
                // The id is captured by copy, because the press comes long after the list of ids
                // has gone.
                button.pressed.connect(&place, [this, &button, id] { pressed.emit(id, button); });
                button.focus_entered.connect(&place, [this, &button, id] { focused.emit(id, button); });
            });
            _rows.emplace_back(id, row);
        } else if (place.child(rows.size()) != row) {
            row->move_to(place, rows.size());
        }
        rows.push_back(row);
    }
    place.set_neighbor(Side::BOTTOM, rows.empty() ? nullptr : rows.front()); // for whoever is led to the list
    return rows;
}

void set_texts(Control& in, std::initializer_list<std::pair<std::string_view, std::string>> texts) {
    for (const auto& [name, text] : texts)
        if (auto* label = in.find<Label>(name))
            label->set_text(text);
        else
            in.require<Button>(name).set_text(text);
}
