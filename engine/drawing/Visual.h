#pragma once

#include "engine/core/Node3D.h"

class Renderer;
class Stage;

// A node that can be seen in the world.
class Visual : public Node3D {
public:
    static void describe(Fields& fields);

    // From 0, as it is, to 1, not to be seen. Solid things lose ever more of their pixels.
    float transparency() const { return _transparency; }
    void set_transparency(float transparency);
    // Shadows are drawn anew only when the sun has moved, so what walks about should throw none.
    bool throws_shadow = true;
    // Also while one looks through it, as a crown does above the picture.
    bool keeps_shadow = true;

protected:
    friend class Stage;
    // Called in every frame in which it is visible.
    virtual void draw(Renderer& renderer) = 0;
    bool _throws_shadow_now() const { return throws_shadow && (keeps_shadow || _transparency < 0.5f); }

private:
    // Names itself to the stage that it stands on, and leaves it again.
    class Place : public NodePart {
    public:
        using NodePart::NodePart;
        void owner_entered(Instance& instance) override;
        void owner_leaving(Instance& instance) override;
        Stage* stage = nullptr;
    };

    Place _place{this};
    float _transparency = 0;
};
