#pragma once

#include <optional>
#include <string>
#include <string_view>

// Locks a text with a passphrase. Trying one passphrase takes a good part of a second, so nobody tries many.
namespace Strongbox {

// Empty when it fails.
std::string lock(std::string_view text, std::string_view passphrase);
// Nothing when the passphrase is another one or a single bit has changed.
std::optional<std::string> unlock(std::string_view box, std::string_view passphrase);

} // namespace Strongbox
