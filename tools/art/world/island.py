"""The island as numbers: its outlines, its heights, and where things stand. x right, z towards the viewer, y up."""
import numpy as np

SEA = 0.0
POND_LEVEL = 1.72
WALL = .42              # how far a wall leans over its height: too steep to climb
SPAWN = (0.0, 9.2)
PATH_HALF = .72
SHOP, SHOP_YAW = (-5.2, -.6), 216       # its unturned front looks along -z


def spline(points, steps=8, closed=True):
    """A round line through the points."""
    p, out = np.array(points, float), []
    n = len(p)
    for i in range(n if closed else n - 1):
        near = (i - 1, i, i + 1, i + 2)
        a, b, c, d = (p[k % n] if closed else p[min(max(k, 0), n - 1)] for k in near)
        for t in np.arange(steps) / steps:
            out.append(.5 * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t ** 3))
    return np.array(out if closed else out + [p[-1]])


def nearest(line, x, z, closed=True):
    """The distance to a line, and how far along it (0 to 1) its nearest point lies."""
    x, z = np.asarray(x, float), np.asarray(z, float)
    best, along = np.full(x.shape, 1e9), np.zeros(x.shape)
    ends = np.roll(line, -1, 0) if closed else line[1:]
    for i, ((ax, az), (bx, bz)) in enumerate(zip(line, ends)):
        dx, dz = bx - ax, bz - az
        t = np.clip(((x - ax) * dx + (z - az) * dz) / (dx * dx + dz * dz + 1e-12), 0, 1)
        d = (x - ax - t * dx) ** 2 + (z - az - t * dz) ** 2
        along = np.where(d < best, (i + t) / len(ends), along)
        best = np.minimum(d, best)
    return np.sqrt(best), along


def inside(loop, x, z):
    x, z = np.asarray(x, float), np.asarray(z, float)
    result = np.zeros(x.shape, bool)
    for (ax, az), (bx, bz) in zip(loop, np.roll(loop, -1, 0)):
        if az != bz:
            result ^= ((az > z) != (bz > z)) & (x < (bx - ax) * (z - az) / (bz - az) + ax)
    return result


def depth(loop, x, z):
    """The distance to a loop, positive inside it."""
    d = nearest(loop, x, z)[0]
    return np.where(inside(loop, x, z), d, -d)


def inset(loop, d):
    """The loop moved inwards by d."""
    before, after = np.roll(loop, 1, 0), np.roll(loop, -1, 0)
    along = after - before
    normal = np.stack([-along[:, 1], along[:, 0]], 1) / np.linalg.norm(along, axis=1)[:, None]
    area = np.sum(loop[:, 0] * after[:, 1] - after[:, 0] * loop[:, 1])
    return loop + normal * d * np.sign(area)


def slope(a, b, x):
    return np.clip((x - a) / (b - a), 0, 1)


def soft(a, b, x):
    t = slope(a, b, x)
    return t * t * (3 - 2 * t)


def mix(a, b, t):
    return a + (b - a) * t


COAST = spline([(-2, 21), (9, 20), (17.5, 15), (21.5, 7), (21, -1.5), (18.8, -7.5), (14.6, -11.6), (9.6, -11.2), (6.4, -9), (2.5, -8.6),
                (-1.2, -9.6), (-3.4, -13), (-5.2, -17.2), (-11, -18.6), (-17, -14.5), (-21, -8), (-21.5, 0), (-20, 9), (-13, 18)], 6)
# Where high ground meets the sea its outline runs outside the meadow's, so that one wall falls all the way.
MEADOW = spline([(-2, 16.5), (7, 16), (14, 12), (17.6, 6), (17.9, .5), (17, -3.4), (15, -6.8), (12.4, -9.2), (10, -8.2), (7.8, -5.8),
                 (5.6, -4), (3.9, -2.3), (1.2, -1.7), (-1.6, -2.7), (-3.2, -5), (-3.7, -9), (-5.4, -13.2), (-7.4, -15.8), (-11, -17),
                 (-16.6, -13.8), (-19.8, -8), (-21, -3.6), (-22.2, 1), (-18, 8), (-11, 14.5)], 6)
HEADLAND = spline([(-4.7, -8.6), (-4.2, -12.4), (-5.6, -16.8), (-10.8, -18.9), (-18.6, -15.4), (-21.4, -8.2), (-21.2, -2.8), (-17, -1.8),
                   (-13.4, -4.2), (-9.8, -5.4), (-6.8, -6.2)], 6)
KNOLL = spline([(9.2, -5.6), (11.4, -4.7), (14.2, -4.3), (17, -2.2), (18.2, -5.4), (15.8, -9.6), (12.4, -10.8), (9.4, -9.2)], 6)
POND = spline([(5, 1.2), (6, -1.5), (9.2, -2.6), (12.8, -2), (14.4, 1), (12.2, 3.8), (8.4, 4.7), (5.7, 3.7)], 7)
POND_BOX = POND.min(0) + .15, POND.max(0) - .15        # the corners of its water, which is a rectangle under the banks
PATH = spline([(1.1, 17.6), (.5, 15.4), (.1, 12.6), (.3, 9.5), (.9, 6.2), (-.1, 3.2), (.3, .2), (2, -2.8), (2.6, -5.6), (2.6, -7.6)], 10, False)
SHOP_PATH = spline([(.2, 2.6), (-.9, 2.1), (-1.9, 1.6), (-2.8, 1.1)], 6, False)


def path_distance(x, z):
    return np.minimum(nearest(PATH, x, z, False)[0], nearest(SHOP_PATH, x, z, False)[0] + .1)


def path_outlines():
    """The two arms of the path as closed loops of uneven width."""
    loops = []
    for line, half in ((PATH, PATH_HALF), (SHOP_PATH, .6)):
        along = np.gradient(line, axis=0)
        side = np.stack([-along[:, 1], along[:, 0]], 1) / np.linalg.norm(along, axis=1)[:, None]
        k = np.arange(len(line))
        uneven = 1 + .13 * np.sin(k * .33) + .06 * np.sin(k * .8 + 1)
        side *= half * uneven[:, None]
        loops.append(np.concatenate([line + side, (line - side)[::-1]]))
    return loops


def ripple(x, z):
    return .10 * np.sin(x * .42 + 1) * np.cos(z * .37) + .07 * np.sin(x * .23 - z * .31)


def meadow_top(x, z):
    calm = 1 - soft(-3.5, -.5, depth(POND, x, z))
    hill = 1.75 * np.exp(-((x - .2) ** 2 / 40 + (z - 11.5) ** 2 / 30))
    return 2.05 + (ripple(x, z) + hill) * calm


def headland_top(x, z):
    return 4 + .5 * np.exp(-((x + 13) ** 2 + (z + 10) ** 2) / 22) + ripple(x, z) * .7


def knoll_top(x, z):
    return 3.35 + ripple(x, z) * .8


def ramps(x, z, top):
    """A grass ramp on the outer side of each high ground leads up to it; elsewhere the ground keeps its top."""
    low = meadow_top(x, z)
    west = mix(low, headland_top(x, z), soft(1.8, -6.2, z))
    east = mix(low, knoll_top(x, z), soft(1.6, -4.2, z))
    top = mix(top, west, 1 - soft(1.5, 2.7, x + 17.2))
    return mix(top, east, (1 - soft(.9, 1.7, 16.5 - x)) * (z > -7))


GROUNDS = [(MEADOW, meadow_top), (HEADLAND, headland_top), (KNOLL, knoll_top)]


def shop_yard(x, z):
    """1 on the level ground under the shop and before its counter, 0 beyond."""
    a = np.radians(SHOP_YAW + 180)
    dx, dz = x - SHOP[0], z - SHOP[1]
    across, towards = dx * np.cos(a) - dz * np.sin(a), dx * np.sin(a) + dz * np.cos(a)
    far = np.hypot(np.maximum(np.abs(across) - 2.7, 0), np.maximum(np.abs(towards - .6) - 2.8, 0))
    return 1 - soft(0, 2.2, far)


def beach(x, z):
    """Sand above the water, and the sea floor, which never rises again."""
    d = depth(COAST, x, z)
    return np.where(d > 0, 1 - np.exp(-np.maximum(d, 0) / 3.4), np.interp(d, [-20, -9, -2.4, 0], [-4.2, -2.9, -1.6, 0]))


def cove(x, z):
    """1 where the meadow runs down to the beach without a wall."""
    across = 1 - soft(2.6, 5.2, np.abs(x - 1.4 - .10 * (3 - z)))
    return across * soft(5, 1, z) * (1 - soft(-2.4, -1.1, depth(POND, x, z)))


def shore(x, z):
    """1 where the meadow runs down to the sand of the south and the east."""
    east = slope(-6, 6, x)
    return soft(mix(5, -2.5, east), mix(9.5, .5, east), z) * soft(.5, 1.8, depth(COAST, x, z)) * (1 - soft(-2.4, -1.1, depth(POND, x, z)))


def height(x, z):
    x, z = np.asarray(x, float), np.asarray(z, float)
    h = sand = beach(x, z)
    for loop, top in GROUNDS:
        d, top = depth(loop, x, z), ramps(x, z, top(x, z))
        h = mix(h, top, slope(-WALL, 0, d))
        if loop is MEADOW:
            h = mix(h, mix(sand, top, soft(-2, 7, d)), np.maximum(cove(x, z), shore(x, z)))
    h = mix(h, 2.03, shop_yard(x, z) * soft(0, 1.2, depth(MEADOW, x, z)) * soft(0, 1, -depth(HEADLAND, x, z)))
    wet = depth(POND, x, z)
    bed = 2.05 - np.interp(wet, [0, .35, 1.5, 2.6], [0, .55, 1.70, 1.88])
    return np.where(wet > 0, np.minimum(h, bed), h)


def ground(x, z):
    return float(height(x, z))
