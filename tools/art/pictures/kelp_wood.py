"""Behind the title: a calm wood of kelp under the surface, at the pixel size of the world.

Most windows show the 640 pixels in the middle, from x = 0 on; wide ones show what lies beside them."""
import math

import numpy as np
from pix import curve, rgb, save
from PIL import Image, ImageDraw

HEIGHT, BESIDE = 360, 112
WIDTH = 640 + 2 * BESIDE
Y, X = np.mgrid[0:HEIGHT, 0:WIDTH] + 0.5
X -= BESIDE

WATER = np.array([rgb(c) for c in ("d6f4ea a8e4e0 7fd0d4 5bbcc6 44a7b5 3594a5 2a8194 216f83 1a5f72 164f61 124252 0f3645 0c2b39").split()], np.uint8)
SAND = np.array([rgb(c) for c in "cfd2a2 a3b795 729a8a 4b7c7c 2f5f67".split()], np.uint8)
DARKEST = len(WATER) - 1

# Shafts of light: where each meets the surface, how wide it is, and the last tone that it reaches.
SHAFTS = ((-150, 34, 6), (-64, 22, 5), (90, 26, 7), (150, 60, 8), (178, 14, 5), (262, 34, 7), (330, 84, 8), (372, 20, 6), (470, 44, 7), (560, 22, 5), (640, 40, 6))

# Kelp from far to near, each with its leaves' dark, middle and light colour.
FAR, MIDDLE = ("1d6a74", "267a80", "2f8a8c"), ("1a5053", "2b7468", "4b9a78")
NEAR, NEAREST = ("173f3c", "2f6f4c", "74ac58"), ("08202b", "0f3238", "18494a")


def waves(along, *parts):
    """A sum of sines, each given by its height, length and start."""
    return sum(height * np.sin(along / length + start) for height, length, start in parts)


def water_tones():
    depth = (Y / HEIGHT) ** 0.82 * 11.6 + 0.55
    depth += waves(X, (0.22, 61, 1), (0.14, 23, 2.2)) + 0.1 * np.sin(X / 37 + Y / 19)
    depth += ((X - 330) / 330) ** 2 * 0.9  # darker towards the sides
    tone = np.clip(np.floor(depth), 0, DARKEST).astype(int)
    lit = tone.copy()
    for start, width, last in SHAFTS:
        across = X - start - Y * 0.34
        lit -= (across > 0) & (across < width * (0.55 + Y / HEIGHT * 0.8)) & (tone <= last)
    return np.clip(lit, 0, DARKEST)


def leaf(pencil, x, y, dx, dy, thickness, colour):
    """A long drop that leaves the stem and bends upwards."""
    length = math.hypot(dx, dy)
    side = -dy / length, dx / length

    def edge(part, width, way):
        thick, bend = way * thickness * width, part * (1 - part) * length / 2
        return x + dx * part + side[0] * thick, y + dy * part + side[1] * thick - bend

    widths = ((0.2, 0.55), (0.45, 1), (0.7, 0.85), (0.9, 0.4))
    outline = [(x, y), *(edge(*part, 1) for part in widths), (x + dx, y + dy), *(edge(*part, -1) for part in reversed(widths))]
    pencil.polygon([tuple(map(float, point)) for point in curve(outline, True, 6)], fill=rgb(colour))


def kelp(picture, x, foot, top, lean, size, colours, seed, is_lit=True):
    chance = np.random.RandomState(seed)
    pencil = ImageDraw.Draw(picture)
    dark, middle, light = colours

    def stem(y):
        sway = math.sin(y / (30 * size ** 0.6) + seed) * min(1, (foot - y) / 90 + 0.2)
        return BESIDE + x + lean * (foot - y) / 300 + size * 3.4 * sway

    y, side, leaves = foot - 8 * size, 1, []
    while y > top:
        leaves.append((stem(y), y, side))
        side = -side
        y -= size * chance.uniform(4.8, 8.4)
    for left, y, side in leaves:
        length = size * chance.uniform(8.5, 15.5) * (0.55 + 0.45 * min(1, (y - top) / (60 * size) + 0.35))
        dx, dy = side * length * 0.86, -length * chance.uniform(0.2, 0.8)
        leaf(pencil, left, y, dx, dy, size * 2.3, dark)
        leaf(pencil, left, y - 0.8, dx * 0.94, dy * 0.98 - 0.6, size * 1.55, middle)
        if is_lit and side < 0:
            leaf(pencil, left - 1, y - 1.6, dx * 0.8, dy * 0.95 - 1, size * 0.7, light)
        elif is_lit:
            leaf(pencil, left + 1.5, y - 2, dx * 0.55, dy * 0.62 - 1.4, size * 0.5, light)
    for colour, width in ((dark, 1.5), (middle, 0.8)):
        points = [(stem(y), y) for y in range(int(top) - 6, int(foot) + 1, 3)]
        pencil.line(points, fill=rgb(colour), width=max(1, round(size * width)))


def rocks(pixels, tones):
    """Two ridges, each a little nearer and darker than the water behind it."""
    for base, parts, darker in ((262, ((22, 58, 0.4), (9, 21, 1), (3, 8, 2)), 1), (296, ((17, 44, 2.6), (8, 17, 0.2), (2.5, 6, 1)), 2)):
        ridge = base + waves(X[0], *parts)
        rock = Y > ridge
        pixels[rock] = WATER[np.clip(tones + darker, 0, DARKEST)][rock]
        lip = rock & (Y < ridge + 2) & (np.gradient(ridge) < 0.12)
        pixels[lip] = WATER[np.clip(tones + darker - 2, 0, DARKEST)][lip]


def sand(pixels):
    floor = 338 + waves(X[0], (5, 70, 1.4), (2.2, 25, 0.3))
    ground = Y > floor
    tone = (Y - floor) / 26 + waves(X, (0.2, 33, 1), (0.12, 14, 2)) + 0.16 * np.sin(Y / 2.7 + X / 40)
    pixels[ground] = SAND[np.clip(np.floor(tone * 3.2 + 0.7 + abs(X - 320) / 190), 0, 4).astype(int)][ground]


def stones(picture):
    pencil = ImageDraw.Draw(picture)
    for x, y, r in ((118, 342, 14), (141, 349, 8), (522, 341, 16), (499, 349, 8), (-74, 341, 15), (712, 342, 12)):
        x += BESIDE
        pencil.ellipse((x - r * 1.3, y - r, x + r * 1.3, y + r * 0.8), fill=rgb("17404e"))
        pencil.ellipse((x - r * 1.3 + 1, y - r + 1, x + r * 1.3 - 2, y + r * 0.5), fill=rgb("3a7480"))
        pencil.ellipse((x - r * 1.1 + 1, y - r + 2, x + r * 0.5, y), fill=rgb("6ba5a4"))


def surface(picture):
    """Light that dances right under the surface."""
    pixels = np.array(picture)
    for seed in range(46):
        chance = np.random.RandomState(seed)
        x, y = chance.uniform(60, 590), chance.uniform(1, 22)
        width = chance.uniform(10, 36) * (1 - y / 40)
        pixels[((X - x) / width) ** 2 + ((Y - y) / 1.25) ** 2 < 1] = rgb("f4fff4" if y < 9 else "c4f0e6")
    return Image.fromarray(pixels)


def draw():
    tones = water_tones()
    pixels = WATER[tones]
    rocks(pixels, tones)
    picture = Image.fromarray(pixels)
    for seed, (x, top, size) in enumerate(((196, 150, 0.8), (226, 196, 0.7), (420, 176, 0.75), (452, 140, 0.85), (152, 120, 0.9), (500, 120, 0.95)), 3):
        kelp(picture, x, 320, top, 14, size, FAR, seed, is_lit=False)
    pixels = np.array(picture)
    sand(pixels)
    picture = Image.fromarray(pixels)
    stones(picture)
    for x, top, size, colours, seed in ((92, 30, 1.5, MIDDLE, 2), (548, 24, 1.55, MIDDLE, 7), (62, -14, 2, NEAR, 4), (586, -14, 2.1, NEAR, 1),
                                        (128, 214, 1.1, MIDDLE, 9), (520, 236, 1.05, MIDDLE, 5), (-64, 50, 1.6, MIDDLE, 11),
                                        (690, 36, 1.5, MIDDLE, 8), (-34, -14, 2, NEAR, 12), (662, 20, 1.9, NEAR, 13)):
        kelp(picture, x, 346, top, 10 if x < 320 else -12, size, colours, seed)
    for x, top, size, seed in ((14, -20, 2.9, 3), (632, -20, 3, 6), (-98, -20, 2.8, 14), (738, -20, 3, 15)):
        kelp(picture, x, 372, top, 6 if x < 320 else -8, size, NEAREST, seed)
    return surface(picture)


def draw_all(content_folder):
    save(draw(), content_folder / "ui/assets/title/kelp_wood.png")
