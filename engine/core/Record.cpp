/*
 * Reads a file of named values into a map of lines. read() takes out each line that is asked for,
 * and the destructor reports those left over as unknown names.
 */
#include "engine/core/Record.h"

#include "engine/core/NamedLooks.h"

Record::Record(Content& content, const std::string& path) : _log(content.log()), _file(path + ".record") {
    const std::optional<std::string> text = content.read(_file);
    _is_found = text.has_value();
    if (!text) {
        _log.error("%s: cannot be read", _file);
        return;
    }
    for (const auto& [number, indent, line] : Text::lines(NamedLooks::put_into(*text, content))) {
        // Only the first = parts the line, so a value may hold more of them. A repeated name keeps
        // its last line.
        const size_t equals = line.find('=');
        if (equals == line.npos)
            _report(number, "is no \"name = value\"");
        else
            _lines[Text::trim(line.substr(0, equals))] = {number, Text::trim(line.substr(equals + 1))};
    }
}

Record::~Record() {
    for (const auto& [name, line] : _lines) _report(line.number, format("there is no %s", name));
}

void Record::_report(int number, std::string_view message) {
    _log.error("%s:%d: %s", _file, number, message);
}
