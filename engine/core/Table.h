#pragma once

#include "engine/core/Content.h"
#include "engine/core/Fields.h"

// A table that people edit, one entry a line below the names of its columns:
//
//     # What lives in the pond.
//     id        name            chance  places
//     bluegill  bluegill        6.0     -
//     bass      big grey bass   2.5     pond "under the pier"
//
// Two spaces or more stand between columns, and '-' is an empty place. The first column names the entry, each
// name once. What is wrong goes to the content's log, with file and line.
class Table {
public:
    class Row {
    public:
        // Whether there is anything in that place.
        bool has(std::string_view column) { return !_cell(column).empty(); }
        // The value of a column; the row is refused when there is none of this type.
        template <class T>
        T get(std::string_view column) {
            T value{};
            const std::string& text = _cell(column);
            if (!read_field(text, value)) refuse(format("\"%s\" is no %s", text, column));
            return value;
        }
        // As get, for a number from the least to the most.
        template <class T>
        T get(std::string_view column, T least, T most) {
            const T value = get<T>(column);
            if (value >= least && value <= most) return value;
            refuse(format("%s must be from %s to %s", column, least, most));
            return least;
        }
        // As get, for one word out of a list: its place there.
        size_t get_place(std::string_view column, std::span<const std::string_view> words);

        // Says what is wrong with this entry. Whoever fills the game from the table leaves such an entry out.
        void refuse(std::string_view reason);
        bool is_good() const { return _is_good; }

    private:
        friend class Table;
        const std::string& _cell(std::string_view column);

        Table* _table = nullptr;
        int _line = 0;
        std::vector<std::string> _cells;
        bool _is_good = true;
    };

    Table(Content& content, const std::string& path);
    Table(const Table&) = delete;
    Table& operator=(const Table&) = delete;

    std::vector<Row>& rows() { return _rows; }

private:
    void _add(int line, std::vector<std::string> cells);

    Log& _log;
    std::string _file;
    std::vector<std::string> _columns;
    std::vector<Row> _rows;
};
