"""The notepad: squared paper from a child's exercise book, a wire at the top, coloured pencil at the foot.

It is painted small and enlarged without smoothing; on the screen it comes back almost pixel for pixel.
"""
import numpy as np
from PIL import Image, ImageDraw
from pix import curve, grid, paste, rgb, save

WIDTH, HEIGHT = 214, 406
STORED = 540, 1024
Y, X = np.mgrid[0:HEIGHT, 0:WIDTH] + 0.5

PAPER, SQUARES, MARGIN = "f5eed9", "e9e6d4", "eec6b4"
SHEETS = [      # from back to front: left, top, right, bottom, colour
    (6, 17, 211, 405, "8f7a5c"), (7, 18, 210, 404, "3d9ca0"), (4, 14, 208, 400, "b3a284"), (4, 14, 207, 399, "e2d5b4"),
    (3, 13, 206, 396, "c9b48c"), (3, 13, 205, 395, PAPER)]
WIRE = """
..kkk..
.kwwsk.
kwk.kwk
kwk.kwk
kwk.ksk
kwk.ksk
kwk.ksk
kwk.kkk
kwkoooo
kwkoooo
kwkoooo
kskoooo
oksoooo
oookooo
"""
STEEL = dict(k="23384a", w="e2f1ee", s="92b2ba", o="a8926e")

BLUE, PALE_BLUE, ORANGE, YELLOW, BROWN = "7fb9c4", "a5d0d2", "e08a5a", "e8b84c", "6d5b45"


def leaf(left, top, right, bottom, radius=5):
    dx = np.maximum(np.maximum(left + radius - X, X - right + radius), 0)
    dy = np.maximum(np.maximum(top + radius - Y, Y - bottom + radius), 0)
    return (dx * dx + dy * dy <= radius * radius) & (X > left) & (X < right) & (Y > top) & (Y < bottom)


def pencil_drawing(picture):
    """A sun, a fish that blows bubbles, and the sea."""
    pencil = ImageDraw.Draw(picture)

    def scribble(colour, *points, width=2):
        pencil.line(curve(points, closed=False, steps=8), fill=rgb(colour), width=width)

    for y, colour in ((376, PALE_BLUE), (382, BLUE), (388, PALE_BLUE)):
        scribble(colour, *((12 + 7 * i, y + 3 * (i % 2)) for i in range(28)))

    scribble(ORANGE, (113, 350), (100, 342), (82, 343), (70, 352), (82, 361), (100, 361), (114, 351))
    scribble(ORANGE, (113, 351), (126, 342), (123, 352), (127, 362), (113, 352))
    scribble(ORANGE, (90, 345), (93, 352), (90, 359), width=1)
    pencil.rectangle((79, 349, 80, 350), fill=rgb(BROWN))
    for x, y, r in ((62, 345, 2), (58, 336, 3)):
        pencil.ellipse((x - r, y - r, x + r, y + r), outline=rgb(BLUE))

    pencil.ellipse((166, 333, 184, 351), outline=rgb(YELLOW), width=2)
    for turn in np.arange(8) * np.pi / 4:
        x, y = np.cos(turn), np.sin(turn)
        pencil.line((175 + x * 12, 342 + y * 12, 175 + x * 16, 342 + y * 16), fill=rgb(YELLOW), width=2)


def draw():
    pixels = np.zeros((HEIGHT, WIDTH, 4), np.uint8)
    for *corners, colour in SHEETS:
        sheet = leaf(*corners)
        pixels[sheet] = rgb(colour) + (255,)
    column, row = X.astype(int), Y.astype(int)
    pixels[sheet & ((column % 10 == 6) | (row % 10 == 2))] = rgb(SQUARES) + (255,)
    pixels[sheet & (column == 26)] = rgb(MARGIN) + (255,)
    picture = Image.fromarray(pixels, "RGBA")
    for i in range(11):
        paste(picture, grid(WIRE, STEEL), 12 + 18 * i, 8)
    pencil_drawing(picture)
    return picture


def draw_all(content_folder):
    save(draw().resize(STORED, Image.NEAREST), content_folder / "ui/assets/notepad/notepad.png")
