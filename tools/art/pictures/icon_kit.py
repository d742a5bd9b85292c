"""What icons are made of: discs, boxes and thick round lines, each with its own line around it, from back to front.

Nothing that matters is thinner than two pixels, so that any plain shrinking keeps it. An icon that is alike on both
sides is 31 wide around column 15: then it is still alike on both sides when every second pixel is dropped.
"""
import numpy as np
from PIL import Image
from pix import curve, edge, rgb, shape, shifted

SIZE = 32
MIDDLE = 15.5
Y, X = np.mgrid[0:SIZE, 0:SIZE] + 0.5
ROW, COLUMN = np.mgrid[0:SIZE, 0:SIZE]

# line, then dark to light
OCEAN = "0d2c3a 196072 238697 4fb3bd 9edfde e6f7f7".split()
PAPER = "28251f 8f7a5c c9b48c e8dab4 f5eed9 fffdf2".split()
CORAL = "4a1626 a3303c dc5548 f58a68 ffc09a ffe6cc".split()
WORM = "45162e 8f3350 cc5f72 ee9490 ffc4b0 ffe9da".split()
WOOD = "2c1a20 5e3629 94592f c98a48 eec07a fae6b4".split()
SOIL = "24161e 4a2e2c 74483a 9a6a4c c49a70 e6cca0".split()
SUN = "6a2c1c c2601e f09a28 fcc83e ffe777 fffbd0".split()
MIST = "23384a 5f8090 92b2ba c0d8d8 e2f1ee ffffff".split()
LEAF = "16302c 2c5f43 4f8f4a 8cbf58 c8e284 f0f8c4".split()
STEEL = "14222e 3a5262 6a8794 a2bac0 d4e2e2 ffffff".split()
SHELL = "3a1e2e 7a4048 b8705a e2a072 f6cf9c fff0d0".split()
ROE = "5a1a2c b03a34 e8643c ff9a50 ffd08a fff4d4".split()
FISH = "14283c 2c5a78 4e8ca6 8cc0ca d2ecea ffffff".split()
VIOLET = "2a1a4a 4c3a86 7a5cb8 a98cdc d4c0f2 f4ecff".split()
EYE = "14202c"


class Icon:
    def __init__(self):
        self.colour = np.zeros((SIZE, SIZE, 3), np.uint8)
        self.mask = np.zeros((SIZE, SIZE), bool)

    def put(self, where, ramp, shade):
        """Paints without a line; the shade may differ from pixel to pixel."""
        colours = np.array([rgb(c) for c in ramp], np.uint8)
        shade = np.clip(np.broadcast_to(shade, where.shape).astype(int), 0, len(ramp) - 1)
        self.colour[where] = colours[shade][where]
        self.mask |= where

    def part(self, where, ramp, shade, line=2):
        """Paints a piece with its own line around it; gives back what lies inside the line."""
        inside = within(where, line)
        self.put(where, ramp, 0)
        self.put(inside, ramp, shade)
        return inside

    def dots(self, x, y, rows, **colours):
        """Single pixels by hand."""
        for j, row in enumerate(rows.split()):
            for i, letter in enumerate(row):
                if letter != ".":
                    self.colour[y + j, x + i] = rgb(colours[letter])
                    self.mask[y + j, x + i] = True

    def cut(self, where):
        self.mask &= ~where

    def over(self, other):
        """Lays another icon on top of this one."""
        self.colour[other.mask] = other.colour[other.mask]
        self.mask |= other.mask

    def image(self, size=SIZE):
        pixels = np.dstack([self.colour * self.mask[..., None], self.mask * np.uint8(255)])
        return Image.fromarray(pixels[:size, :size], "RGBA")


def within(mask, line):
    """A shape without its line: the first ring steps over corners, the second fills them."""
    for ring in range(line):
        if ring % 2 == 0:
            mask = mask & ~edge(mask)
        else:
            mask = np.all([shifted(mask, dx, dy) for dx in (-1, 0, 1) for dy in (-1, 0, 1)], axis=0)
    return mask


def disc(x, y, rx, ry=None):
    return ((X - x) / rx) ** 2 + ((Y - y) / (ry or rx)) ** 2 <= 1


def box(x0, y0, x1, y1, cut=0):
    """From the first corner up to, not including, the second; the corners may be cut off."""
    mask = (COLUMN >= x0) & (COLUMN < x1) & (ROW >= y0) & (ROW < y1)
    for u in (COLUMN - x0, x1 - 1 - COLUMN):
        for v in (ROW - y0, y1 - 1 - ROW):
            mask &= u + v >= cut
    return mask


def blob(*points):
    """A closed round shape; a point with a third value is a corner."""
    return shape(points, (SIZE, SIZE))


def tube(points, radius, end=None, closed=False):
    """A thick round line: where it is, how many pixels along it each pixel lies, and its light from -1 to 1."""
    path = np.array(curve(points, closed, 40))
    along = np.concatenate([[0], np.cumsum(np.hypot(*np.diff(path, axis=0).T))])
    distance = np.hypot(X[..., None] - path[:, 0], Y[..., None] - path[:, 1])
    nearest = distance.argmin(-1)
    r = radius + ((radius if end is None else end) - radius) * along[nearest] / along[-1]
    light = -((X - path[nearest, 0]) * .5 + (Y - path[nearest, 1]) * .85) / np.maximum(r, 1)
    return distance.min(-1) <= r, along[nearest], light


def stroke(points, radius, end=None, closed=False):
    return tube(points, radius, end, closed)[0]


def rounded(light, low=1.0, high=4.9):
    """The shades of something round."""
    return np.clip(np.floor(low + (light + 1) / 2 * (high - low)), 1, 5)
