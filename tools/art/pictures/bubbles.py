"""The title's three loose bubbles: thin skins with a glint, through which one sees the water."""
import numpy as np
from PIL import Image
from pix import edge, rgb, save

RIM, SKIN, GLINT = "e6f7f7", "9edfde", "ffffff"


def bubble(size, rounds):
    """rounds: middle and radii of each ball, the far one first."""
    w, h = size
    py, px = np.mgrid[0:h, 0:w]
    x, y = px + .5, py + .5
    a = np.zeros((h, w, 4), np.uint8)

    def put(where, colour, opacity=255):
        a[where] = rgb(colour) + (opacity,)

    for cx, cy, rx, ry in rounds:
        far = np.hypot((x - cx) / rx, (y - cy) / ry)
        ball = far <= 1
        put(ball, SKIN, 70)
        low = ball & (np.hypot((x - cx + rx * .16) / rx, (y - cy + ry * .2) / ry) > .86)
        put(low, SKIN, 150)                                     # light gathers at the lower right
        rim = edge(ball)
        if rx > 8:
            rim |= edge(ball & ~rim)
        put(rim, RIM)
        if rx > 8:
            u, v = (x - cx) / rx, (y - cy) / ry
            along, across = (u + v) * .707, (u - v) * .707
            put((np.hypot((along + .62) / .1, across / .3) <= 1), GLINT)
            put(np.hypot(u + .18, v + .68) <= 1.7 / rx, GLINT)
        else:
            put((px == int(cx - rx * .4)) & (abs(py - int(cy - ry * .4)) < 1), GLINT)
    return Image.fromarray(a, "RGBA")


BUBBLES = {
    "bubble1": ((40, 40), [(20, 20, 19.5, 19.5)]),
    "bubble2": ((37, 40), [(30.5, 6.5, 5.7, 5.7), (15.5, 24.5, 14.8, 14.8)]),
    "bubble3": ((42, 38), [(21, 19, 20.5, 18)]),
}


def draw_all(content):
    for name, (size, rounds) in BUBBLES.items():
        save(bubble(size, rounds), content / "ui/assets/title" / f"{name}.png")
