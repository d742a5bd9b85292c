#pragma once

#include <memory>
#include <string>
#include <vector>

class Content;

// A recording below content/: ".wav" in 16 bits, or ".ogg" (Vorbis), which stays packed until it is played.
struct Sound {
    int rate = 0, channels = 0; // frames per second; 1 or 2
    int64_t frames = 0;
    bool is_wav = false;
    std::string data;

    double seconds() const { return rate ? double(frames) / rate : 0; }

    static std::shared_ptr<const Sound> load(Content& content, const std::string& path);
};
