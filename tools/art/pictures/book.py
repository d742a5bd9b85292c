"""The open logbook. It is shown half as large again, so nothing in it is one pixel thin."""
import numpy as np
from PIL import Image
from pix import rgb, save

WIDTH, HEIGHT = 512, 247
SPINE = WIDTH / 2
Y, X = np.mgrid[0:HEIGHT, 0:WIDTH] + 0.5

COVER_LINE, COVER_DARK, COVER, COVER_LIGHT = "4a1626", "8c2836", "c94a44", "f08468"
BRASS_LINE, BRASS_DARK, BRASS, BRASS_LIGHT = "6a2c1c", "d8892a", "f0a834", "ffe08a"
PAGE_LINE, PAGE_EDGE, PAGE = "28251f", ("b8a37c", "e8dab4"), "f5eed9"
GUTTER = {20: "efe5cb", 13: "e4d6b4", 8: "cdbb92", 3: "9d8763"}     # how far it reaches: how dark it is there
RULER, RULER_EDGE, RULER_MARK = "eadfbf", "c9b48c", "8f7a5c"
RIBBON, RIBBON_LIGHT = "fcc83e", "ffe777"


def slab(left, top, right, bottom, radius, y=Y):
    """A box with round corners."""
    dx = np.maximum(np.maximum(left + radius - X, X - right + radius), 0)
    dy = np.maximum(np.maximum(top + radius - y, y - bottom + radius), 0)
    return (dx * dx + dy * dy <= radius * radius) & (X > left) & (X < right) & (y > top) & (y < bottom)


def draw():
    picture = np.zeros((HEIGHT, WIDTH, 4), np.uint8)

    def put(where, colour):
        picture[where] = rgb(colour) + (255,)

    # the cover, its rounded back and its brass corners
    cover, leather = slab(0, 0, WIDTH, HEIGHT, 14), slab(2, 2, WIDTH - 2, HEIGHT - 2, 12)
    put(cover, COVER_LINE)
    put(leather, COVER)
    put(leather & (Y < 5), COVER_LIGHT)
    put(leather & (Y > HEIGHT - 5), COVER_DARK)
    put(leather & (abs(X - SPINE) < 20), COVER_DARK)
    put(leather & (abs(X - SPINE) < 16), "a3303c")
    for x in (X, WIDTH - X):
        for y, metal in ((Y, BRASS), (HEIGHT - Y, BRASS_DARK)):
            put(cover & (x + y < 34), BRASS_LINE)
            put(leather & (x + y < 31), metal)
            put(leather & (x + y > 21) & (x + y < 26), BRASS_LIGHT)

    # the pages: their edges show at the sides and below, and all bend down into the spine
    bend = np.floor(4 * np.exp(-((X - SPINE) / 17) ** 2) + .5)

    def leaves(side, top, bottom):
        return slab(side, top, WIDTH - side, bottom, 7, Y - bend)

    put(leaves(14, 8, 236), PAGE_LINE)
    for i in range(4):
        put(leaves(16 + 2 * i, 10, 234 - 2 * i), PAGE_EDGE[i % 2])
    page = leaves(24, 10, 226)
    put(page, PAGE)
    for reach, colour in GUTTER.items():
        put(page & (abs(X - SPINE) < reach), colour)

    # a ruler printed down the left margin, to lay a fish along
    put(page & (X > 28) & (X < 44), RULER)
    put(page & (X > 42) & (X < 44), RULER_EDGE)
    for i in range(21):
        y = 18 + i * 10
        put((Y > y) & (Y < y + 2) & (X > (32 if i % 5 == 0 else 38)) & (X < 44), RULER_MARK)

    # the ribbon that keeps the page hangs out below
    side = abs(X - SPINE - 4)
    end = HEIGHT - 3 - np.maximum(0, 5 - side)
    out = (Y > 225) & (Y < end)
    put(out & (side < 7), BRASS_LINE)
    put(out & (side < 5) & (Y < end - 2), RIBBON)
    put(out & (side < 5) & (X < SPINE + 3) & (Y < end - 2), RIBBON_LIGHT)
    return Image.fromarray(picture, "RGBA")


def draw_all(content_folder):
    save(draw(), content_folder / "ui/assets/logbook/ui_logbook.png")
