"""Rocks on land and in the sea, and the lighthouse on its own."""
import math

import numpy as np

import tiles
from plants import foliage
from prop import CREAM, METAL, RED, Prop, glow
from shapes import Shape, ball, box, face_normals, hull, lathe, place, unit


def stone(seed, count=56):
    """A ball of radius one, cut flat in a few places."""
    r = np.random.default_rng(seed)
    cuts, levels = unit(r.normal(size=(9, 3)) + (0, .25, 0)), r.uniform(.66, .86, 9)
    k = np.arange(count) + .5
    up, turn = 1 - 2 * k / count, k * math.pi * (3 - math.sqrt(5))
    v = np.stack([np.sqrt(1 - up ** 2) * np.cos(turn), up, np.sqrt(1 - up ** 2) * np.sin(turn)], 1)
    v += r.normal(size=v.shape) * .05
    for cut, level in zip(cuts, levels):
        v -= np.maximum(v @ cut - level, 0)[:, None] * cut * .95
    return Shape(v, hull(unit(v)))


def stone_colors(shape, ramp):
    """Light faces above, dark ones below."""
    up = unit(face_normals(shape.points, shape.triangles))[:, 1]
    return [tiles.RAMPS[ramp][i] for i in np.digitize(up, [-.3, .2, .7])]


def rock(name, size, seed, ramp='rock', solid=True):
    prop = Prop(name)
    body = stone(seed).moved(place((0, size[1] * .18, 0), scale=size))
    prop.add(body, stone_colors(body, ramp), bend=18)
    if solid:
        prop.solid(body)  # no simpler one: people paint on it
    return prop


def sea_rock(name, size, seed, green=False):
    """In the water; the origin is at sea level. Nobody casts as far as to the green ones."""
    prop = rock(name, size, seed, 'cliff', solid=not green)
    if green:
        wide, tall, deep = size
        mounds = [((-wide * .1, tall * .78, 0), (wide * .62, tall * .42, deep * .72)),
                  ((wide * .34, tall * .66, 0), (wide * .46, tall * .38, deep * .66))]
        foliage(prop, mounds, 'bush', 10, 5)
    return prop


def lighthouse():
    prop = Prop('lighthouse')
    for i, (x, z, wide, tall) in enumerate([(0, 0, 5.2, 2.6), (4.2, 1.2, 2.6, 1.5), (-4, .6, 3, 1.8), (1.5, 2.5, 3, 1.2)]):
        body = stone(30 + i, 26).moved(place((x, -.05, z), (0, i * 70, 0), (wide, tall, wide * .8)))
        prop.add(body, stone_colors(body, 'cliff'), bend=18)
    prop.add(ball(12, 5, (3.9, .75, 2.9)), '90b95d', place((0, 1.75, 0)))
    tower = lathe([(1, 9.6), (1.1, 7.9), (1.21, 6.2), (1.32, 4.5), (1.42, 2.8), (1.52, 1.3)], 12)
    band = np.digitize(tower.points[tower.triangles][:, :, 1].mean(1), [2.8, 4.5, 6.2, 7.9])
    prop.add(tower, [CREAM if b % 2 == 0 else RED for b in band])
    prop.add(lathe([(1.5, 9.95), (1.5, 9.6)], 12), METAL)
    prop.add(lathe([(.05, 12.5), (.55, 11.95), (1.1, 11.2)], 10), 'c9604a')
    prop.add(box(2.6, 1.7, 2.2), CREAM, place((-2.3, 2.9, .2)))
    roof = Shape([(-1.5, 0, -1.3), (1.5, 0, -1.3), (1.5, 0, 1.3), (-1.5, 0, 1.3), (-1.5, 1.1, 0), (1.5, 1.1, 0)],
                 [(0, 4, 5, 1), (2, 5, 4, 3), (0, 3, 4), (1, 5, 2), (0, 1, 2, 3)])
    prop.add(roof, 'c9604a', place((-2.3, 3.75, .2)))
    glow(prop, lathe([(.78, 11.2), (.78, 9.95)], 8))
    prop.marks.append(('light_1', (0, 10.5, 0)))
    return prop
