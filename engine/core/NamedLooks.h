#pragma once

#include <map>
#include <memory>
#include <string>

class Content;

// The colours and looks that content/ui/looks.record names. A scene or a record that says $card means what
// stands there as card.
class NamedLooks {
public:
    static std::shared_ptr<const NamedLooks> load(Content& content, const std::string& path);
    // What a scene or a record says, with the looks themselves in place of their names. Quoted text stays as
    // it is, and so does a name that nobody knows: whoever reads the value then reports it.
    static std::string put_into(std::string_view text, Content& content);

private:
    std::string _put_into(std::string_view text) const;

    std::map<std::string, std::string, std::less<>> _looks;
};
