"""Inside the cooler: cold water with slow light on it, and a cube of ice."""
import numpy as np
from pix import grid, rgb, save
from PIL import Image

# One pixel of the picture is one of the interface at its default pixel size.
WIDTH, HEIGHT, CORNER = 585, 307, 28
Y, X = np.mgrid[0:HEIGHT, 0:WIDTH] + 0.5

SHALLOW, MIDDLE, DEEP = "1a6b80", "176175", "14566a"
GLOW, SHINE = (107, 204, 214, 0.09), (158, 237, 240, 0.13)

ICE = dict(zip("1234567", ("a6dfe6", "f2fdfd", "cdeff2", "9ad3dc", "7cc0cd", "f2fdfd", "b4e4ea")))
CUBE = """
.....1111111111111....
...1122222222222221...
..122333333333333221..
.12333333333333333321.
.12334444444444444321.
1233444444444444443321
1234455555555555544321
1234456666555555544321
1234456655555555544321
1234456555555555544321
1234455555555555544321
1234455555555555544321
1234455555555555544321
1234455555555555754321
1234445555555557754321
.12344445555555754321.
.12334444444444443321.
..122333333333333221..
...1122222222222211...
.....1111111111111....
"""


def water():
    colour = np.empty((HEIGHT, WIDTH, 3))
    colour[:] = rgb(SHALLOW)
    colour[Y > HEIGHT * 0.45 + 5.6 * np.sin(X / 50)] = rgb(MIDDLE)
    colour[Y > HEIGHT * 0.75 + 5.6 * np.sin(X / 41 + 2)] = rgb(DEEP)
    x, y = X + 54, (Y + 132) * 1.25
    waves = np.sin(x / 19 + 1.5 * np.sin(y / 23)) + 0.9 * np.sin(y / 17 + 1.6 * np.sin(x / 27 + 1))
    for (*light, share), width in ((GLOW, 0.13), (SHINE, 0.05)):
        lit = abs(waves) < width
        colour[lit] = colour[lit] * (1 - share) + np.array(light) * share
    dx = np.maximum(np.maximum(CORNER - X, X - WIDTH + CORNER), 0)
    dy = np.maximum(np.maximum(CORNER - Y, Y - HEIGHT + CORNER), 0)
    inside = dx * dx + dy * dy <= CORNER * CORNER
    return Image.fromarray(np.dstack([colour.round(), 255 * inside]).astype(np.uint8) * inside[..., None].astype(np.uint8), "RGBA")


def draw_all(content_folder):
    save(water(), content_folder / "ui/assets/cooler/water.png")
    save(grid(CUBE, ICE), content_folder / "ui/assets/cooler/ice_cube.png")
