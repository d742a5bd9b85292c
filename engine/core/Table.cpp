/*
 * Reads a text of columns into rows and checks it on the way. The constructor takes the first line
 * from Text::lines as the names of the columns and hands each later one to _add, which keeps a row
 * only if it has as many cells as there are columns and its first cell is new. Rows find their
 * cells by name through a pointer to the table, so they must not outlive it.
 */
#include "engine/core/Table.h"

namespace {

std::vector<std::string> cells_of(std::string_view line) {
    std::vector<std::string> cells;
    while (!line.empty()) {
        // Single spaces stay inside a cell: "bass  big grey bass  2.5" gives "bass", "big grey
        // bass" and "2.5".
        const size_t end = std::min(line.find("  "), line.size());
        const std::string_view cell = line.substr(0, end);
        cells.emplace_back(cell == "-" ? std::string_view() : cell);
        line.remove_prefix(std::min(line.find_first_not_of(' ', end), line.size()));
    }
    return cells;
}

} // namespace

Table::Table(Content& content, const std::string& path) : _log(content.log()), _file(path + ".table") {
    const std::optional<std::string> text = content.read(_file);
    if (!text) {
        _log.error("%s: cannot be read", _file);
        return;
    }
    for (const auto& [number, indent, line] : Text::lines(*text)) {
        if (_columns.empty())
            _columns = cells_of(line);
        else
            _add(number, cells_of(line));
    }
}

void Table::_add(int line, std::vector<std::string> cells) {
    Row row;
    // Set before any check, since refuse needs them to name file, line and entry.
    row._table = this;
    row._line = line;
    row._cells = std::move(cells);
    const size_t count = row._cells.size();
    if (count != _columns.size())
        row.refuse(format("has %d columns instead of %d", count, _columns.size()));
    else if (std::ranges::any_of(_rows, [&](const Row& other) { return other._cells[0] == row._cells[0]; }))
        row.refuse("stands here already");
    else
        _rows.push_back(std::move(row));
}

const std::string& Table::Row::_cell(std::string_view column) {
    static const std::string nothing;
    const auto found = std::ranges::find(_table->_columns, column);
    if (found != _table->_columns.end()) return _cells[size_t(found - _table->_columns.begin())];
    refuse(format("has no column \"%s\"", column));
    return nothing;
}

size_t Table::Row::get_place(std::string_view column, std::span<const std::string_view> words) {
    const std::string& text = _cell(column);
    const auto found = std::ranges::find(words, text);
    if (found != words.end()) return size_t(found - words.begin());
    refuse(format("\"%s\" is no %s", text, column));
    // 0 is a valid place too, so only is_good tells a refusal from the first word.
    return 0;
}

void Table::Row::refuse(std::string_view reason) {
    _is_good = false;
    _table->_log.error("%s:%d: %s: %s", _table->_file, _line, _cells[0], reason);
}
