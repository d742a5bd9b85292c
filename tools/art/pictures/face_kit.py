"""What every face is painted with: a square of 128 pixels that shows the front of the head.

The square is 0.67 units wide, its middle is the middle of the head. Shapes are mirrored, light never is.
From afar an animal's whole face is forty pixels wide: nothing that matters is thinner than five pixels here.
"""
import numpy as np
from PIL import Image
from pix import curve, rgb, shape, shifted

SIZE = 128
Y, X = np.mgrid[0:SIZE, 0:SIZE] + 0.5
MIDDLE = SIZE / 2
EYE_X, EYE_Y = 21, 62          # the left eye's middle
EYE_TO_EYE = int(2 * (MIDDLE - EYE_X))

INK = "14202c"
GLOW = "e4c2a4"                # what dark parts throw to their lower right, so that they read on dark fur
WHITE, CREAM = "ffffff", "fff6e0"
TEAL, AQUA, SKY = "2f7f98", "8adcd8", "9fd8ec"
YELLOW, AMBER, LEMON = "f6cf46", "d98e22", "fff0a0"
GREEN, LIME = "7fa82c", "c4dc4e"
ROSE, PINK, WINE, TONGUE = "c8606c", "f2a0a0", "7a2436", "e46a72"
RED = "c23a3c"


def oval(x, y, rx, ry=None, boxy=2.0):
    return np.abs((X - x) / rx) ** boxy + np.abs((Y - y) / (ry or rx)) ** boxy <= 1


def blob(*points):
    """A closed round shape; a point with a third value is a corner."""
    return shape(points, (SIZE, SIZE))


def stroke(radius, *points, end=None, closed=False):
    """A thick round line, drawn with a brush that may grow or shrink to another radius at its end."""
    path = np.array(curve(points, closed, 48))
    size = np.linspace(radius, radius if end is None else end, len(path))
    distance = np.hypot(X[..., None] - path[:, 0], Y[..., None] - path[:, 1])
    return (distance <= size).any(-1)


def mirrored(mask):
    return mask | mask[:, ::-1]


def in_both_eyes(mask):
    """The same mark, not mirrored, in the right eye too: that is how light falls."""
    return mask | shifted(mask, EYE_TO_EYE, 0)


def shrunk(mask, by):
    """The mask without its outermost pixels, and round at the corners."""
    reach = range(-by, by + 1)
    inside = mask.copy()
    for dx in reach:
        for dy in reach:
            if dx * dx + dy * dy <= by * by + 1:
                inside &= shifted(mask, dx, dy)
    return inside


def without_crumbs(mask):
    """Only what is at least two pixels wide and high."""
    squares = mask & shifted(mask, -1, 0) & shifted(mask, 0, -1) & shifted(mask, -1, -1)
    return squares | shifted(squares, 1, 0) | shifted(squares, 0, 1) | shifted(squares, 1, 1)


class Face:
    """One part of a face: paint goes on from back to front."""

    def __init__(self):
        self.colour = np.zeros((SIZE, SIZE, 3), np.uint8)
        self.mask = np.zeros((SIZE, SIZE), bool)
        self.dark = np.zeros((SIZE, SIZE), bool)

    def put(self, where, colour):
        self.colour[where] = rgb(colour)
        self.mask |= where
        self.dark[where] = sum(rgb(colour)) < 260

    def ink(self, where):
        self.put(where, INK)

    def outlined(self, where, colour, line=4, ink=INK):
        """A filled shape inside its own line; gives back what lies inside."""
        inside = shrunk(where, line)
        self.put(where, ink)
        self.put(inside, colour)
        return inside

    def cut(self, where):
        """Fur shows again."""
        self.mask &= ~where
        self.dark &= ~where

    def image(self):
        colour, mask = self.colour.copy(), self.mask.copy()
        glow = np.zeros_like(mask)
        for step in range(1, 5):
            glow |= shifted(self.dark, step, step) | shifted(self.dark, 0, min(step, 3))
        glow = without_crumbs(glow & ~mask)
        colour[glow] = rgb(GLOW)
        mask |= glow
        mask[[0, -1]] = mask[:, [0, -1]] = False       # else the last pixel would smear over the head
        colour[~mask] = rgb(INK)       # unseen, but small copies mix it into the edge
        return Image.fromarray(np.dstack([colour, mask * np.uint8(255)]), "RGBA")
