/*
 * Takes a chat line apart and runs it as a command. is_command has to hold before run is called,
 * for then there is at least one word, and it begins with the slash. An empty answer means that
 * the command was done; anything else is text to show to the player, who may correct the line.
 */
#include "game/ui/chat/ChatCommands.h"

#include "engine/core/Text.h"
#include "game/network/chat/NetworkChatService.h"
#include "game/network/session/NetworkSession.h"
#include "game/world/WorldTimeService.h"

bool ChatCommands::is_command(std::string_view text) { return Text::trim(text).starts_with('/'); }

std::string ChatCommands::run(std::string_view text) const {
    std::vector<std::string> words = Text::split(Text::trim(text), ' ');
    // Double spaces leave empty words: "/Time  DAWN" becomes "/Time" and "DAWN", and then works
    // like "/time dawn".
    std::erase(words, "");
    const std::string command = Text::lower(words.front().substr(1));
    if (command == "time") return _set_time(words);
    return command.empty() ? "Enter a command after /." : format("Unknown command: /%s", command);
}

std::string ChatCommands::_set_time(const std::vector<std::string>& words) const {
    using Time = WorldTimeService;
    constexpr const char* USAGE = "Usage: /time [dawn, day, dusk, night]";
    constexpr std::pair<std::string_view, double> PHASES[] = {{"dawn", Time::DAWN_START_HOUR},
                                                              {"day", Time::DAWN_END_HOUR},
                                                              {"dusk", Time::DUSK_START_HOUR},
                                                              {"night", Time::DUSK_END_HOUR}};
    if (words.size() != 2) return USAGE;
    if (!_with.session->is_host()) return "Only the host can change world time.";
    const std::string wanted = Text::lower(words[1]);
    const auto phase = std::ranges::find(PHASES, wanted, &std::pair<std::string_view, double>::first);
    if (phase == std::end(PHASES)) return USAGE;
    // The line to everybody goes out only once the time has been changed.
    if (!_with.world_time->set_authoritative_time(phase->second)) return "World time could not be changed.";
    _with.chat->broadcast_system_message(
        format("World time set to %s (%s).", wanted, _with.world_time->get_clock_text()));
    return {};
}
