#pragma once

#include "engine/core/Content.h"
#include "engine/core/Fields.h"

// The values of one thing that people edit, one a line:
//
//     # How every bubble looks.
//     corner_radius = 128
//     normal_fill = b3e2ecf2
//     text_color = $bubble_text
//
// A $name stands for a colour or look (NamedLooks). What the file doesn't name keeps its value. What is wrong
// goes to the content's log, with file and line.
class Record {
public:
    Record(Content& content, const std::string& path);
    ~Record(); // by then every name must have been asked for
    Record(const Record&) = delete;
    Record& operator=(const Record&) = delete;

    bool is_found() const { return _is_found; }

    template <class T>
    void read(std::string_view name, T& value) {
        const auto found = _lines.find(name);
        if (found == _lines.end()) return;
        if (T read{}; read_field(found->second.text, read))
            value = std::move(read);
        else
            _report(found->second.number, format("%s can't be \"%s\"", name, found->second.text));
        _lines.erase(found);
    }

private:
    struct Line {
        int number;
        std::string text;
    };
    void _report(int number, std::string_view message);

    Log& _log;
    std::string _file;
    bool _is_found;
    std::map<std::string, Line, std::less<>> _lines;
};
