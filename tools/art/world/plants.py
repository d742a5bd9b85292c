"""Trees, bushes, flowers and all that grows."""
import math
import random

import numpy as np

import island
import tiles
from island import POND, depth, inset
from prop import Prop, sheet
from shapes import Shape, ball, join, lathe, openness, place, tube, unit


def heap(balls, around, down):
    """Balls that grow out of each other, without the triangles that nobody sees. balls: centre and radii of each."""
    parts = []
    for i, (centre, radii) in enumerate(balls):
        # Each is turned its own way, so that no two show the same corners.
        part = ball(around, down).moved(place(centre, (0, 37 * i, 0), radii))
        hidden = np.zeros(len(part.triangles), bool)
        for j, (other, size) in enumerate(balls):
            inside = (((part.points - other) / size) ** 2).sum(1) < .93
            hidden |= (j != i) & inside[part.triangles].all(1)
        parts.append(Shape(part.points, part.triangles[~hidden], part.normals))
    return join(parts)


def foliage(prop, balls, ramp, around=9, down=6):
    """A crown whose four shades lie in its picture: light above, dark below, with leaves at the edges.
    Every ball has a light top of its own, and the whole crown has one."""
    balls = np.array(balls, float)
    shape = heap(balls, around, down)
    low, high = (balls[:, 0] - balls[:, 1]).min(0), (balls[:, 0] + balls[:, 1]).max(0)
    centre = (low + high) / 2
    height = (shape.points[:, 1] - low[1]) / (high[1] - low[1])
    open_sky = openness(shape.points, shape.normals, [shape], .8, 32)
    light = .62 * (shape.normals[:, 1] * .5 + .5) + .30 * height + .34 * open_sky - .14
    out = shape.points - centre
    turn = np.arctan2(out[:, 0], out[:, 2])[shape.triangles] / (2 * math.pi)
    turn -= np.round(turn - turn[:, :1])
    size = round(math.pi * (high - low)[[0, 2]].max() / 4) or 1
    uv = np.stack([turn * size, 1 - light[shape.triangles]], 2)
    uv[..., 1] = np.clip(uv[..., 1], .01, .99)
    lit = unit(unit(out) * .5 + shape.normals * .5 + (0, 1.1, 0))   # the sun adds only a little to the painted shades
    prop.lay(shape, ramp, tiles.leaves(ramp), uv, normals=lit[shape.triangles], shaded_from=(high - low).max())


def tree(name, ramp, height, balls, lean, trunk=.28):
    """balls: x, y, z, radius, height of the radius, all seen from the crown's foot."""
    prop = Prop(name)
    foot = height - max(y + r * tall for _, y, _, r, tall in balls)
    path = [(0, -.25, 0), (lean * .2, foot * .35, .04), (lean * .6, foot * .75, 0), (lean, foot + .5, 0)]
    stem = tube(path, [trunk * 1.25, trunk * .82, trunk * .66, trunk * .5], 7, round_ends=False)
    prop.cover(stem, 'bark', tiles.boards('wood', 53), along=(0, 1, 0), size=1.4, bend=70)
    foliage(prop, [((lean + x, foot + y, z), (r, r * tall, r)) for x, y, z, r, tall in balls], ramp)
    prop.solid(lathe([(trunk * .9, foot + .3), (trunk * 1.05, -.2)], 6, bottom=False))
    return prop


def ring(count, far, turn, ball):
    """Balls around the middle of a crown. ball: height, how much every other one is higher, radius, height of the radius."""
    y, step, r, tall = ball
    angles = [2 * math.pi * i / count + turn for i in range(count)]
    return [(math.cos(a) * far, y + step * (i % 2), math.sin(a) * far, r, tall) for i, a in enumerate(angles)]


def round_tree():
    balls = [(0, 1.1, 0, 1.6, .9), (-.45, 1.7, .3, 1.25, .84), (.62, 1.62, -.28, 1.1, .82)]
    return tree('tree_round', 'leaf', 4.9, balls + ring(5, 1.16, .4, (.64, .24, .98, .8)), .2)


def tall_tree():
    balls = [(0, 1.1, 0, 1.25, .85), (0, 2.3, 0, .95, 1), (.12, 3.3, -.06, .78, 1.0)]
    return tree('tree_tall', 'bush', 6.1, balls + ring(4, .84, .9, (.72, .22, .9, .8)) + ring(3, .52, .2, (1.95, .3, .82, .84)), -.12)


def blossom_tree():
    balls = [(0, 1.0, 0, 1.3, .9), (-.38, 1.72, .22, .98, .8), (.5, 1.6, -.2, .9, .8)]
    return tree('tree_blossom', 'blossom', 4.4, balls + ring(5, 1.1, 0, (.58, .2, .82, .74)), -.2, .24)


def bush(name, wide):
    prop = Prop(name)
    balls = [((0, .18, 0), (.72, .60, .68)), ((.52 * wide, .08, .12), (.5, .44, .48)), ((-.46 * wide, .06, -.10), (.46, .40, .44))]
    foliage(prop, balls, 'bush')
    prop.solid(ball(7, 4, (.62 * wide, .58, .50)).moved(place((0, .10, 0))))
    return prop


def grows(x, z):
    """Grass doesn't stand on walls, in water, or where many feet go."""
    at = np.array(x), np.array(z)
    if island.path_distance(*at) < 1 or island.shop_yard(*at) > .5 or depth(POND, *at) > -.4:
        return False
    low, lower, high, higher = island.height(x + np.array([-.3, -.6, .3, .6]), np.full(4, z))
    return max(abs(high - low), abs(higher - lower)) < .25


def meadow_places(r, count=190):
    while count:
        x, z = r.uniform(-19, 17), r.uniform(-15, 14)
        if grows(x, z) and depth(island.MEADOW, np.array(x), np.array(z)) > .5:
            count -= 1
            yield x, z


def shore():
    """Where the meadow runs out into sand, without a wall: pieces of its edge, each with its way out."""
    edge = island.spline(island.MEADOW[::6], 22)
    pieces = zip(edge, np.roll(edge, -1, 0), inset(edge, -1) - edge)
    return [(a, b, out) for a, b, out in pieces if depth(island.HEADLAND, *a) < -.5 and grows(*a)]


def fringe(prop, r, edge):
    """Grass creeps out over the sand, so that no line parts them."""
    points, faces = [], []
    for a, b, out in edge:
        a, b, tip = a - out * .06, b - out * .06, a + (b - a) * r.uniform(-.3, 1.3) + out * r.uniform(.02, .3)
        faces.append(range(len(points), len(points) + 3))
        points += [(x, island.ground(x, z) + .015, z) for x, z in (a, tip, b)]
    prop.add(Shape(points, faces), '90b95d')
    prop.upward()


def grass(seed=9):
    """Tufts all over the meadow, each rooted where it stands: place this one at the world's origin."""
    prop, r = Prop('grass_tufts'), random.Random(seed)
    points, faces, colors, feet, edge = [], [], [], [], shore()
    for x, z in [*meadow_places(r), *(a - out * r.uniform(-.1, .4) for a, _, out in edge if r.random() < .3)]:
        y, turn = island.ground(x, z), r.uniform(0, math.pi)
        for i in range(4):
            out = r.uniform(-1, 1)
            a = turn + r.uniform(-.5, .5)
            side, tall = np.array([math.cos(a), 0, math.sin(a)]), .34 * r.uniform(.7, 1.15) * (1 - .3 * abs(out))
            foot, n = np.array([x, y - .03, z]) + side * out * .12, len(points)
            points += [foot - side * .055, foot + side * .055, foot + side * out * .16 + (0, tall, 0)]
            faces.append((n, n + 1, n + 2))
            colors.append('bfdb78' if i % 2 else 'a4c766')
            feet.append(y)
    shape = sheet(points, faces)
    prop.add(shape, colors * 2)
    prop.upward()
    prop.swaying(np.array(feet * 2)[:, None, None])
    fringe(prop, r, edge)
    return prop


def flowers(name, color, seed):
    """Seven flowers; each is an open cup that can be seen from every side."""
    prop, r = Prop(name), random.Random(seed)
    turns = np.arange(5) * 2 * math.pi / 5
    button = Shape([(0, .25, 0), *np.stack([np.sin(turns) * .36, turns * 0, np.cos(turns) * .36], 1)], [(0, 1 + i, 1 + (i + 1) % 5) for i in range(5)])
    for i in range(7):
        a, d = i * 2.4, .24 * math.sqrt(i)
        x, z, tall, size = math.cos(a) * d + r.uniform(-.05, .05), math.sin(a) * d, r.uniform(.20, .36), r.uniform(.15, .19)
        tilt = place((x, tall, z), (r.uniform(12, 34), r.uniform(0, 360), 0))
        petals, faces = [(0, -.02, 0)], []
        for k in range(5):
            for turn, far, up in ((-.5, .66, .02), (0, 1, .055), (.5, .66, .02)):
                b = 2 * math.pi * (k + turn * .92) / 5
                petals.append((math.sin(b) * far * size, up * size / .13, math.cos(b) * far * size))
            n = 1 + 3 * k
            faces += [(0, n, n + 1), (0, n + 1, n + 2)]
        prop.add(sheet(petals, faces), color, tilt)
        prop.upward()
        prop.add(button.moved(place(scale=size)), 'f0b840', tilt)
        prop.upward()
        prop.add(sheet([(x - .02, -.2, z), (x + .02, -.2, z), (x, tall, z)], [(0, 1, 2)]), '77a557')
        prop.upward()
    prop.swaying()
    return prop


def reeds():
    """Stands in the pond; the origin is the water's surface."""
    prop, r = Prop('reeds'), random.Random(3)
    for i in range(9):
        a, x, z = r.uniform(0, 3), r.uniform(-.34, .34), r.uniform(-.3, .3)
        side, bend, tall = np.array([math.cos(a), 0, math.sin(a)]), r.uniform(-.24, .24), r.uniform(.6, 1.1)
        foot = np.array([x, -.4, z])
        tip, middle = foot + side * bend + (0, tall + .4, 0), foot + side * bend * .35 + (0, tall * .55 + .4, 0)
        leaf = [foot - side * .05, foot + side * .05, middle + side * .04, middle - side * .04, tip]
        prop.add(sheet(leaf, [(0, 1, 2, 3), (3, 2, 4)]), '7fa850' if i % 3 else '94bb5c')
        prop.upward()
    for x, z, tall in ((-.12, .05, 1.25), (.2, -.1, 1.0)):
        prop.add(tube([(x, -.4, z), (x + .02, tall, z)], [.02, .018], 4, round_ends=False), '77a557')
        prop.add(tube([(x + .01, tall - .34, z), (x + .02, tall - .08, z)], [.065, .065], 6), '7a4a34')
    prop.swaying()
    return prop


def lilies():
    """Three leaves and a flower; the origin is the water's surface."""
    prop = Prop('lilies')
    for i, (x, z, r) in enumerate([(0, 0, .46), (.75, -.35, .34), (.45, .62, .30)]):
        turns = i * 1.3 + .35 + np.arange(10) * (2 * math.pi - .7) / 9
        points = [(x, .03, z)] + [(x + math.cos(a) * r, .03, z + math.sin(a) * r) for a in turns]
        prop.add(Shape(points, [(0, k + 1, k) for k in range(1, 10)]), '7cc27a' if i else '68b06c')
    petals = [(.05, .04, 0)]
    for k in range(10):
        a, (far, up) = k * math.pi / 5, (.17, .15) if k % 2 else (.09, .08)
        petals.append((.05 + math.cos(a) * far, up, math.sin(a) * far))
    prop.add(sheet(petals, [(0, 1 + (k + 1) % 10, 1 + k) for k in range(10)]), 'f6d3cf')
    prop.upward()
    prop.add(ball(5, 3, (.05, .05, .05)), 'f0b840', place((.05, .09, 0)))
    return prop
