"""The clouds around the horizon: a strip that joins at its ends, in three flat shades without soft edges."""
import numpy as np
from PIL import Image

from tiles import rgb

SIZE = 512, 64
SHADES = ['a8d6da', 'd3ebec', 'f4fdfd']      # underside, middle, top

# Each cloud: where its flat floor begins and how wide and high it is, in texels, and the seed of its shape.
CLOUDS = [(62, 8, 58, 37, 1), (176, 30, 26, 11, 5), (246, 4, 40, 25, 7), (318, 38, 22, 9, 3), (398, 13, 62, 34, 2),
          (486, 34, 24, 12, 14), (140, 2, 26, 11, 9), (318, 2, 30, 13, 11)]


def heap(x, wide, high, seed, size, count):
    """The upper edge of a row of round puffs over x, which is 0 in the middle of the cloud."""
    r, edge = np.random.default_rng(seed), np.full(x.shape, -1.0)
    for i in range(count):
        u = (i + .5) / count * 2 - 1
        radius = high * (.30 + .66 * (1 - u * u)) * r.uniform(.78, 1.15) * size
        inside = 1 - ((x - u * wide * .88) / (radius * 1.3 / size ** .5)) ** 2
        edge = np.maximum(edge, np.where(inside > 0, np.sqrt(np.maximum(inside, 0)) * radius + radius * .10, -1))
    return edge


def make(path):
    w, h = SIZE
    up = h - .5 - np.arange(h)[:, None]
    image = np.zeros((h, w, 4), 'u1')
    for centre, floor, wide, high, seed in sorted(CLOUDS, key=lambda c: -c[1]):
        x = (np.arange(w) + .5 - centre + w / 2) % w - w / 2
        y = up - floor
        body = (y > 0) & (y < heap(x, wide, high, seed, 1, 7))
        middle = body & (y < heap(x - wide * .05, wide, high, seed + 50, .54, 6))
        low = middle & (y < heap(x - wide * .02, wide, high, seed + 90, .26, 7))
        for part, shade in ((body, SHADES[2]), (middle, SHADES[1]), (low, SHADES[0])):
            image[part] = *rgb(shade), 255
    path.parent.mkdir(parents=True, exist_ok=True)
    Image.fromarray(image, 'RGBA').save(path, optimize=True)
