#pragma once

#include "engine/core/Fields.h"
#include "engine/interface/Stack.h"

class Button;

// Keeps one control for each thing of a list, made from a scene. It stays as long as its thing is listed, and
// with it the focus and whatever else it has.
class RowMaker {
public:
    // Somebody pressed a button in the row of the thing with this id, or the row itself if it is one.
    Signal<const std::string&, Button&> pressed;
    // The focus has come to one of them.
    Signal<const std::string&, Button&> focused;

protected:
    ~RowMaker() = default;
    // The rows for these ids, in their order.
    std::vector<Control*> make(Control& place, const std::vector<std::string>& ids);

    std::string _row_scene; // below content/

private:
    std::vector<std::pair<std::string, Ref<Control>>> _rows;
};

// A list in a column, a flow or a grid:
//
//     Jobs: Rows, gap = 8, row = ui/job_row
//
//     jobs.show(all_jobs, &Job::id, [](const Job& job, Control& row) {
//         set_texts(row, {{"Title", job.title}, {"Count", format("%d / %d", job.progress, job.target)}});
//     });
template <class Container>
class Repeated : public Container, public RowMaker {
public:
    static void describe(Fields& fields) {
        Container::describe(fields);
        fields.add("row", &Repeated::set_row);
    }
    void set_row(std::string scene) { _row_scene = std::move(scene); }
    template <class Row = Control, class Things, class IdOf, class Fill>
    void show(const Things& things, IdOf id_of, Fill fill) {
        std::vector<std::string> ids;
        for (const auto& thing : things) ids.emplace_back(std::invoke(id_of, thing));
        const std::vector<Control*> rows = make(*this, ids);
        size_t i = 0;
        for (const auto& thing : things) std::invoke(fill, thing, dynamic_cast<Row&>(*rows[i++]));
    }
};
using Rows = Repeated<Column>;
using Tiles = Repeated<Flow>;
using Cells = Repeated<Grid>;

// Writes texts into labels and buttons below a control, by their names.
void set_texts(Control& in, std::initializer_list<std::pair<std::string_view, std::string>> texts);
