#!/usr/bin/python3
"""Paints the clouds on one long strip around the horizon: flat floors and three flat shades, each a smaller heap in front of the last.

Red tells the shade: 0 no cloud, 85 the shadow below, 170 the middle, 255 the sunlit top. A texel is 0.176 degrees each way.
Needs Debian's packages python3-numpy and python3-pil.
"""
import pathlib

import numpy as np
from PIL import Image

WIDTH, HEIGHT = 2048, 160
DEGREES = 360 / WIDTH
# Where its middle lies, how high its floor, half its width, its height (all in degrees) and its seed.
CLOUDS = [(-1, 3.6, 11, 4.6, 1), (41, 6.4, 12, 4.4, 2), (22, 10.6, 6.5, 2.2, 3), (-26, 9.6, 9, 3.6, 4), (9, 12.6, 5, 1.6, 5),
          (63, 3.0, 8, 3, 6), (-47, 5, 10, 4, 7), (96, 5.2, 13, 4.8, 8), (84, 13, 6, 2, 9), (128, 9.4, 9, 3.4, 10), (150, 3.4, 12, 4.4, 11),
          (176, 12, 6, 2, 12), (-160, 6, 12, 4.6, 13), (-132, 3.2, 9, 3.2, 14), (-112, 10.4, 8, 3, 15), (-82, 4.4, 12, 4.6, 16),
          (-68, 12.8, 5, 1.7, 17)]

azimuth = ((np.arange(WIDTH) + .5) * DEGREES - 180)[None, :]
height = (HEIGHT - .5 - np.arange(HEIGHT))[:, None] * DEGREES


def heap(middle, half, tall, seed, size, count, shift):
    """The outline of overlapping balls that stand on the floor."""
    random = np.random.default_rng(seed)
    top = np.full((1, WIDTH), -1.)
    for i in range(count):
        across = (i + .5) / count * 2 - 1
        radius = tall * (.30 + .66 * (1 - across ** 2)) * random.uniform(.74, 1.18) * size
        way = (azimuth - middle - shift - across * half * .9 + 180) % 360 - 180
        inside = 1 - (way / (radius * 1.25 / size ** .5)) ** 2
        top = np.maximum(top, np.where(inside > 0, np.sqrt(np.maximum(inside, 0)) * radius + radius * .12, -1))
    return top


strip = np.zeros((HEIGHT, WIDTH), np.uint8)
for middle, floor, half, tall, seed in CLOUDS:
    above = height - floor
    cloud = (above > 0) & (above < heap(middle, half, tall, seed, 1, 7, 0))
    shadow = cloud & (above < heap(middle, half, tall, seed + 50, .52, 6, half * .06))
    deepest = shadow & (above < heap(middle, half, tall, seed + 90, .24, 7, half * .02))
    for part, shade in ((cloud, 255), (shadow, 170), (deepest, 85)):
        strip[part] = shade

exported = pathlib.Path(__file__).resolve().parents[3] / 'content/art/exported/environment'
Image.fromarray(strip).save(exported / 'clouds.png', optimize=True)
