#pragma once

#include "engine/core/Node.h"

// What has been drawn in the current game, as far as the list of players tells of it.
class SessionArtwork : public Node {
public:
    Signal<int, int> session_artwork_changed; // canvases, painted cells

    virtual int get_canvas_count() const = 0;
    virtual int get_painted_cell_count() const = 0;
    // Wipes everything for everybody. Only a host can.
    virtual bool clear_session_artwork() = 0;
};
