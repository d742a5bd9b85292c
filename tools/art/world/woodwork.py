"""What somebody built from boards: the dock, the boat and smaller things."""
import math
import random

import numpy as np

import tiles
from prop import CREAM, DARK_WOOD, METAL, POST, RED, TRIM, Prop, hulled, lantern, sheet
from shapes import Shape, ball, box, lathe, place, tube


def barrel():
    prop = Prop('barrel')
    staves = lathe([(.31, .90), (.385, .62), (.385, .28), (.31, 0)], 10, bottom=False, top=False)
    prop.cover(staves, 'wood', tiles.boards(), along=(0, 1, 0), size=1.2, bend=60)
    prop.add(lathe([(.30, .84), (.02, .84)], 10, bottom=False), '5fb3ae')
    prop.add(lathe([(.28, .80), (.28, .90), (.31, .90)], 10, bottom=False, top=False), TRIM)
    for y in (.70, .20):
        prop.add(lathe([(.372, y + .05), (.40, y), (.372, y - .05)], 10, bottom=False, top=False), METAL, bend=70)
    prop.solid(lathe([(.36, .90), (.36, -.1)], 6, bottom=False))
    return prop


def crate():
    prop = Prop('crate')
    prop.cover(box(.84, .62, .72), 'pale_wood', tiles.boards('pale_wood'), place((0, .31, 0)), size=1.25)
    for s in (-1, 1):
        for x, z in ((s * .41, .36), (s * .41, -.36)):
            prop.add(box(.10, .66, .08), 'b98758', place((x, .32, z)))
    prop.solid(box(.9, .64, .8), place((0, .32, 0)))
    return prop


def bucket():
    prop = Prop('bucket')
    prop.add(lathe([(.25, .40), (.255, .36), (.19, 0)], 10, bottom=False, top=False), RED, bend=60)
    prop.add(lathe([(.215, .30), (.22, .40), (.25, .40)], 10, bottom=False, top=False), 'b54a3a')
    prop.add(lathe([(.22, .34), (.02, .34)], 10, bottom=False), '5fb3ae')
    at = place((.03, .45, 0), (0, 20, -14))
    prop.add(ball(8, 6, (.10, .26, .06)), '8fc3cc', at, 80)
    prop.add(sheet([(0, .22, 0), (.13, .40, 0), (0, .34, 0), (-.13, .40, 0)], [(0, 1, 2), (0, 2, 3)]), '6fa3ad', at)
    return prop


def lamp():
    prop = Prop('lamp')
    prop.add(tube([(0, -.3, 0), (0, 2.2, 0)], [.09, .07], 6, round_ends=False), POST)
    prop.add(box(.62, .08, .08), POST, place((.22, 2.02, 0)))
    lantern(prop, (.44, 1.56, 0), .14)
    prop.solid(lathe([(.12, 2.1), (.12, -.2)], 5, bottom=False))
    return prop


def signpost():
    """One arrow to the left with a house, one to the right with a fish."""
    prop = Prop('signpost')
    prop.add(tube([(0, -.3, 0), (0, 1.7, 0)], [.09, .075], 6), POST)
    arrow = np.array([(-.45, -.15), (.42, -.15), (.62, 0), (.42, .15), (-.45, .15)])
    fish = [(.17 * math.cos(a), .075 * math.sin(a)) for a in np.arange(8) * math.pi / 4]
    house = [(-.10, -.09), (.10, -.09), (.10, .02), (0, .11), (-.10, .02)]
    for s, y, roll in ((-1, 1.42, 4), (1, 1.02, -5)):
        at = place((0, y, .10), (0, 0, roll))
        outline = arrow * (s, 1)
        front, back = [(*p, .05) for p in outline], [(*p, -.05) for p in outline]
        ring = [(i, i + 5, (i + 1) % 5 + 5, (i + 1) % 5) for i in range(5)]
        board = Shape(front + back, [(0, 1, 2, 3, 4), (9, 8, 7, 6, 5), *ring])
        prop.add(board if s > 0 else board.flipped(), TRIM, at)
        for side in (1, -1):
            def paint(points):
                points = [(p[0] * side, p[1], .056) for p in points[::side]]
                prop.add(Shape(points, [tuple(range(len(points)))]), DARK_WOOD, at @ place(rotation=(0, 0 if side > 0 else 180, 0)))
            if s > 0:
                paint(fish)
                paint([(-.13, 0), (-.27, .09), (-.27, -.09)])
            else:
                paint(house)
    prop.solid(lathe([(.12, 1.7), (.12, -.2)], 5, bottom=False))
    return prop.turned()


def boat(name, paint):
    prop, points, faces, ribs = Prop(name), [], [], 8
    for i in range(ribs):
        t = i / (ribs - 1)
        z = -1.5 + 3 * t
        wide = .72 * math.sin(math.pi * min(max(t * .86 + .12, 0), 1)) ** .6
        rim = .42 + .67 * abs(t - .5) ** 2
        points += [(-wide, rim, z), (-wide * .72, -.12, z * .94), (0, -.25, z * .9), (wide * .72, -.12, z * .94), (wide, rim, z),
                   (wide * .86, rim, z * .96), (wide * .6, .05, z * .88), (-wide * .6, .05, z * .88), (-wide * .86, rim, z * .96)]
    colors = []
    for i in range(ribs - 1):
        for k in range(9):
            a, b = i * 9 + k, i * 9 + (k + 1) % 9
            faces.append((a, b, b + 9, a + 9))
            colors += [CREAM if k in (4, 8) else 'b07f55' if k in (5, 6, 7) else paint] * 2
    end = (ribs - 1) * 9        # both ends are boards: outside, inside and rim
    faces += [(4, 3, 2, 1, 0), (8, 7, 6, 5), (8, 5, 4, 0)]
    faces += [tuple(end + k for k in board) for board in ((0, 1, 2, 3, 4), (5, 6, 7, 8), (0, 4, 5, 8))]
    colors += ([paint] * 3 + ['b07f55'] * 2 + [CREAM] * 2) * 2
    prop.add(Shape(points, faces), colors, bend=30)
    for z, wide in ((-.5, 1.06), (.5, .96)):
        prop.cover(box(wide, .07, .3), 'wood', tiles.boards(), place((0, .28, z)))
    for s in (-1, 1):
        prop.add(tube([(s * .30, .36, -.9), (s * .22, .40, 1.2)], [.028, .028], 5), TRIM)
        prop.add(box(.16, .03, .42), TRIM, place((s * .315, .355, -1.1)))
    rim = [(s * .57, .42, z) for s in (-1, 1) for z in (-.95, .95)] + [(0, .5, -1.42), (0, .5, 1.42)]
    prop.solid(hulled(rim + [(s * .38, -.3, z) for s in (-1, 1) for z in (-.95, .95)]))
    return prop


DOCK_TOP, DOCK_HALF, DOCK_LENGTH, DOCK_RAMP = .72, 1.05, 12.3, 1.0


def dock():
    """Begins at the origin on the beach and runs out along -z; the origin is at sea level. Its head is wider."""
    prop, r = Prop('dock'), random.Random(2)
    start, head = -DOCK_RAMP, -DOCK_LENGTH + 2.7
    step = .46
    for i in range(int((start - head) / step)):
        at = r.uniform(-.03, .03), DOCK_TOP - .06 + r.uniform(-.01, .01), start - .23 - i * step
        plank(prop, r, 2 * DOCK_HALF + r.uniform(-.06, .08), .41, at, r.uniform(-1, 1))
    for i in range(2):      # the boards that lead up from the sand
        plank(prop, r, 2 * DOCK_HALF, .48, (0, DOCK_TOP - .10 - .088 * i, start + .25 + .49 * i), 0, 10)
    for i in range(10):
        plank(prop, r, 2.7, .41, (-1.15 + i * step, DOCK_TOP - .06, -DOCK_LENGTH + 1.35), 90)
    for s in (-1, 1):
        prop.add(box(.16, .2, start - head), POST, place((s * .8, DOCK_TOP - .22, (start + head) / 2)))
    posts = [(s * 1.14, z) for z in np.linspace(start - .5, head + .2, 4) for s in (-1, 1)]
    posts += [(x, -DOCK_LENGTH + .2) for x in (-1.5, 3.3)]
    for i, (x, z) in enumerate(posts):
        tall = 1.20 if i % 3 else 1.42
        prop.add(lathe([(.11, tall), (.16, tall - .06), (.17, -3.2)], 7, bottom=False), '7d6f62', place((x, 0, z)), 50)
        prop.solid(lathe([(.15, tall), (.15, DOCK_TOP - .1)], 4, bottom=False), place((x, 0, z)))
    deck = box(2 * DOCK_HALF, .3, start - head)
    prop.solid(deck, place((0, DOCK_TOP - .15, (start + head) / 2)))
    prop.solid(box(4.55, .3, 2.7), place((.92, DOCK_TOP - .15, -DOCK_LENGTH + 1.35)))
    low = DOCK_TOP - .26
    ramp = (DOCK_TOP, start), (low, .45), (low - .3, .45), (low - .3, start)
    prop.solid(hulled([(s * DOCK_HALF, y, z) for s in (-1, 1) for y, z in ramp]))
    return prop


def jetty():
    """A small dock without a head: it begins at the origin on a beach and runs out along -z; the origin is at sea level."""
    prop, r, half, end = Prop('jetty'), random.Random(5), .8, -6.4
    for i in range(14):
        plank(prop, r, 2 * half + r.uniform(-.05, .08), .41, (r.uniform(-.03, .03), DOCK_TOP - .06, -.22 - i * .455), r.uniform(-1.5, 1.5))
    for i in range(2):
        plank(prop, r, 2 * half, .48, (0, DOCK_TOP - .10 - .088 * i, .25 + .49 * i), 0, 10)
    for s in (-1, 1):
        prop.add(box(.14, .2, -end), POST, place((s * .58, DOCK_TOP - .22, end / 2)))
        for i, z in enumerate((-1.4, -3.9, end + .12)):
            tall = 1.15 + .12 * ((i + s) % 2)
            prop.add(lathe([(.09, tall), (.13, tall - .06), (.14, -3)], 6, bottom=False), '7d6f62', place((s * .88, 0, z)), 50)
            prop.solid(lathe([(.13, tall), (.13, DOCK_TOP - .1)], 4, bottom=False), place((s * .88, 0, z)))
    prop.solid(box(2 * half, .3, -end), place((0, DOCK_TOP - .15, end / 2)))
    low = DOCK_TOP - .26
    prop.solid(hulled([(s * half, y, z) for s in (-1, 1) for y, z in ((DOCK_TOP, 0), (low, 1.45), (low - .3, 1.45), (low - .3, 0))]))
    return prop


def plank(prop, r, long, wide, at, yaw, pitch=0):
    """A loose board of the dock: one of the four of the tile, from anywhere along it."""
    board = box(long, .12, wide)
    x, _, z = np.moveaxis(board.points[board.triangles], 2, 0)
    picture = np.stack([x / 2 + r.random(), (r.randrange(4) + .5 + z / wide * .98) / 4], 2)
    prop.lay(board, 'grey_wood', tiles.boards('grey_wood', 57), picture, place(at, (pitch, yaw, 0)))
