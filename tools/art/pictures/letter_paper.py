"""What makes a sheet a letter: the stripes along its edges, and a stamp with its postmark."""
import numpy as np
from PIL import Image
from pix import rgb, save

EDGES = {       # the stripes in turn: for a letter that is read, and for one that is written
    "airmail": ("dc5548", "3d9ca0"),
    "airmail_dark": ("9e4550", "238697"),
}


def stripes(colours):
    """One repetition: each stripe leans by its height."""
    a = np.zeros((7, 56, 4), np.uint8)
    for y, x in np.ndindex(7, 56):
        place = (x + y - 7) % 56
        if place % 28 < 14:
            a[y, x] = rgb(colours[place // 28]) + (255,)
    return Image.fromarray(a, "RGBA")


def stamp():
    """Room for a picture of 40 x 26 at 44, 10."""
    a = np.zeros((46, 92, 4), np.uint8)
    y, x = np.mgrid[0:46, 0:92]

    def put(where, colour):
        a[where] = rgb(colour) + (255,)

    sheet = (x >= 36) & (x < 92) & (y >= 2) & (y < 44)
    put(sheet, "fffdf2")
    rim = (x < 37) | (x > 90) | (y < 3) | (y > 42)
    a[sheet & rim & ((x + y) % 5 < 2)] = 0
    put((x >= 42) & (x < 86) & (y >= 8) & (y < 38), "9edfde")
    wave = np.round(1.6 * np.sin(x * .55)).astype(int)
    for line in (15, 21, 27, 33):
        put((y == line + wave) & (x >= 2) & (x < 50), "b9a88c")
    return Image.fromarray(a, "RGBA")


def draw_all(content_folder):
    folder = content_folder / "ui/assets/mail"
    for name, colours in EDGES.items():
        save(stripes(colours), folder / f"{name}.png")
    save(stamp(), folder / "stamp.png")
