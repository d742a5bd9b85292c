#pragma once

#include "engine/interface/PictureBox.h"

// A fish in the logbook. Empty rows and columns around its picture take no room.
class LogbookPortrait : public PictureBox {
public:
    // Pictures are named by their paths below content/; without one there is nothing to see.
    void configure(const std::string& picture, Vec2 frame_size);
    // The frame becomes as large as the picture can be within this size.
    void configure_fitted(const std::string& picture, Vec2 maximum_size);
    // Only its shape can be seen.
    void set_silhouette(bool is_silhouette);
};
