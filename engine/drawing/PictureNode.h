#pragma once

#include "engine/drawing/Mesh.h"
#include "engine/drawing/Visual.h"

struct Picture;

// A flat picture in the world, seen from both sides. It turns with its node, not towards the camera.
class PictureNode : public Visual {
public:
    // In scenes: `picture = art/exported/fish/perch`, `pixel_size = 0.01`.
    static void describe(Fields& fields);

    const std::shared_ptr<const Picture>& picture() const { return _picture; }
    void set_picture(std::shared_ptr<const Picture> picture);
    // How large each pixel is in the world.
    void set_pixel_size(float size);

protected:
    void draw(Renderer& renderer) override;

private:
    void _build();

    std::shared_ptr<const Picture> _picture;
    std::shared_ptr<Mesh> _mesh;
    float _pixel_size = 0.01f;
};
