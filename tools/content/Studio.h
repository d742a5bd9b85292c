#pragma once

#include <filesystem>

#include "engine/core/Instance.h"
#include "engine/core/Platform.h"
#include "engine/drawing/Picture.h"

class Camera;

// Where a picture is taken from, and when.
struct Shot {
    std::string name;
    Vec3 from{0, 5, 14};
    float yaw = -10, pitch = -11; // in degrees, upwards and to the left
    double hour = 12;
    int weather = 0; // sunny, cloudy, rainy, foggy
};

// Draws scenes without a window, at any hour and in any weather.
class Studio {
public:
    Studio(const std::string& scene, Vec2i window_size, Vec2i world_size);

    Picture take(const Shot& shot);
    Instance& game() { return _game; }

private:
    Platform _platform;
    Instance _game;
    Camera* _camera;
};
