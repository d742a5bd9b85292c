"""What lies on the water where a cast will land: a ring, and a cross for where it can't."""
import numpy as np
from PIL import Image
from pix import save

SIZE = 48


def draw_all(content):
    y, x = (np.mgrid[0:SIZE, 0:SIZE] + .5) / SIZE * 2 - 1
    far = np.hypot(x, y)
    bars = np.minimum(abs(x - y), abs(x + y)) / np.sqrt(2)
    shapes = {
        "cast_target_ring": ((far < .98) & (far > .62)) | (far < .2),
        "cast_target_cross": (far < .98) & (bars < .2),
    }
    for name, shape in shapes.items():
        picture = np.full((SIZE, SIZE, 4), 255, np.uint8)
        picture[..., 3] = np.where(shape, 255, 0)
        save(Image.fromarray(picture, "RGBA"), content / "art/exported/fishing" / f"{name}.png")
