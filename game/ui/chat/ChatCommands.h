#pragma once

#include <string>

#include "engine/core/Ref.h"

class NetworkChatService;
class NetworkSession;
class WorldTimeService;

// What a player can order in the chat line, with a word after "/".
class ChatCommands {
public:
    struct Collaborators {
        NetworkChatService* chat = nullptr;
        NetworkSession* session = nullptr;
        WorldTimeService* world_time = nullptr;
    };
    void setup(const Collaborators& collaborators) { _with = collaborators; }

    static bool is_command(std::string_view text);
    // What to tell whoever typed it; nothing when it was done.
    std::string run(std::string_view text) const;

private:
    std::string _set_time(const std::vector<std::string>& words) const;

    Collaborators _with;
};
