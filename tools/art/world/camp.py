"""What makes a good place: a fire with something to sit on, a bench, an old wreck."""
import math
import random

from prop import CREAM, DARK_WOOD, GOLD, POST, RED, TEAL, TRIM, Prop, hulled, lantern, sheet
from shapes import box, lathe, place, tube
from stones import stone, stone_colors


def thick(corners):
    """A board or a cloth as something to stand and paint on."""
    return hulled([(x, y + down, z) for x, y, z in corners for down in (0, -.06)])


def campfire():
    prop = Prop('campfire')
    for i in range(7):
        a = i * 2 * math.pi / 7
        body = stone(40 + i, 10).moved(place((.50 * math.sin(a), .05, .50 * math.cos(a)), (0, i * 50, 0), (.19, .15, .15)))
        prop.add(body, stone_colors(body, 'rock'), bend=18)
    for i in range(3):
        x, z = math.sin(i * 2.1), math.cos(i * 2.1)
        prop.add(tube([(.42 * x, .07, .42 * z), (-.1 * x, .30, -.1 * z)], [.07, .06], 4, round_ends=False), DARK_WOOD)
    prop.part = 'flames'
    for x, z, tall, wide, color in ((0, 0, .78, 1, 'ffa23c'), (.13, .05, .5, .7, 'ffbc54'), (-.11, .07, .42, .7, 'ffeaa8')):
        flame = lathe([(.015, tall), (.10 * wide, tall * .55), (.17 * wide, tall * .2), (.10 * wide, .04)], 5, bottom=False)
        prop.add(flame, color, place((x, .08, z), (x * 60, 0, -x * 90)), material='glow')
    prop.part = prop.name
    prop.marks.append(('light_1', (0, .75, 0)))
    prop.solid(lathe([(.5, .34), (.6, -.2)], 7, bottom=False))
    for x, z, turn in ((-1.55, .3, 75), (.6, 1.55, 20)):      # two trunks to sit on
        at, ends = place((x, 0, z), (0, turn, 0)), (-.75, .75)
        trunk = tube([(end, .19, 0) for end in ends], [.21, .20], 8, round_ends=False)
        prop.add(trunk, [(DARK_WOOD, '8a5a3a')[i // 2 % 2] for i in range(16)] + [TRIM] * 12, at, 60)
        prop.solid(hulled([(x, y, z) for x in ends for y, z in ((.38, -.08), (.38, .08), (.1, .22), (.1, -.22), (-.2, 0))]), at)
    return prop


def bench():
    """Whoever sits on it looks along -z."""
    prop = Prop('bench')
    for i, (y, z, wide, high) in enumerate([(.44, -.13, .22, .06), (.44, .12, .22, .06), (.72, .29, .05, .16), (.94, .33, .05, .16)]):
        prop.add(box(1.7, high, wide), (TRIM, 'b98758')[i % 2], place((0, y, z), (0 if z < .2 else 9, 0, 0)))
    for s in (-1, 1):
        prop.add(box(.10, .62, .10), POST, place((s * .68, .11, -.16)))
        prop.add(box(.10, 1.22, .09), POST, place((s * .68, .42, .31), (9, 0, 0)))
        prop.add(box(.08, .08, .44), POST, place((s * .68, .37, .05)))
    prop.solid(box(1.7, .7, .5), place((0, .12, 0)))
    prop.solid(box(1.7, 1.1, .12), place((0, .5, .32)))
    return prop


def hammock():
    """Between two posts, with a lantern on one of them. Whoever lies in it looks along -z."""
    prop, rows = Prop('hammock'), 9
    for s in (-1, 1):
        prop.add(tube([(s * 1.5, -.4, 0), (s * 1.72, 1.75, 0)], [.1, .08], 6), POST)
        prop.solid(tube([(s * 1.5, -.4, 0), (s * 1.72, 1.75, 0)], [.1, .08], 5, round_ends=False))
        for z in (-.38, 0, .38):
            prop.add(tube([(s * 1.66, 1.25, 0), (s * 1.15, .9, z)], [.018, .018], 3, round_ends=False), CREAM)
    across, along = (-.42, -.2, .2, .42), [k / rows * 2 - 1 for k in range(rows + 1)]
    sag = [[(1.15 * x, .40 + .48 * x * x + 1.1 * z * z, z * (1 - .12 * x * x)) for z in across] for x in along]
    for k in range(rows):
        for i in range(3):
            cloth = [sag[k][i], sag[k][i + 1], sag[k + 1][i + 1], sag[k + 1][i]]
            prop.add(sheet(cloth, [(0, 1, 2, 3)]), (TEAL, CREAM)[k % 2], bend=70)
            prop.solid(thick(cloth))
    lantern(prop, (-1.42, 1.2, 0), .16)
    prop.add(box(.5, .05, .05), POST, place((-1.55, 1.68, 0)))
    return prop


def parasol():
    """With a towel in its shade and a box of cold drinks."""
    prop, lean, sides = Prop('parasol'), place(rotation=(-4, 0, 7)), 10
    prop.add(tube([(0, -.4, 0), (0, 2.35, 0)], [.045, .035], 6), CREAM, lean)
    rim, middle = ([(r * math.sin(k * 2 * math.pi / sides), y, r * math.cos(k * 2 * math.pi / sides)) for k in range(sides)]
                   for r, y in ((1.45, 1.78), (.8, 2.15)))
    for k in range(sides):
        n = (k + 1) % sides
        cloth = sheet([rim[k], rim[n], middle[n], middle[k], (0, 2.3, 0)], [(0, 1, 2, 3), (3, 2, 4)])
        prop.add(cloth, (RED, CREAM)[k % 2], lean, 60)
    prop.solid(tube([(0, -.4, 0), (0, 1.8, 0)], [.08, .08], 5, round_ends=False), lean)
    towel = place((.5, .03, .75), (0, 24, 0))
    for k in range(7):
        prop.add(box(.95, .04, .27), (TEAL, CREAM, TEAL, GOLD, TEAL, CREAM, TEAL)[k], towel @ place((0, 0, .27 * (k - 3))))
    cooler = place((-.75, 0, .35), (0, -20, 0))
    prop.add(box(.62, .36, .4), TEAL, cooler @ place((0, .18, 0)))
    prop.add(box(.68, .1, .46), CREAM, cooler @ place((0, .41, 0)))
    prop.add(box(.12, .12, .03), GOLD, cooler @ place((0, .34, .22)))
    prop.solid(box(.68, .56, .46), cooler @ place((0, .18, 0)))
    return prop


def sand_castle():
    prop = Prop('sand_castle')
    light, dark = 'f8d69a', 'e8be82'
    prop.add(lathe([(.55, .12), (.72, -.05)], 9, bottom=False), dark)
    for x, z, wide, tall in ((0, 0, .2, .62), (.34, .12, .14, .42), (-.30, .2, .15, .46), (-.05, -.34, .13, .38)):
        prop.add(lathe([(wide * .8, tall), (wide, .05)], 8, bottom=False), light, place((x, 0, z)))
        prop.add(lathe([(.01, tall + wide * 1.3), (wide * .95, tall)], 8, bottom=False), dark, place((x, 0, z)))
    prop.add(tube([(0, .8, 0), (0, 1.12, 0)], [.012, .012], 4, round_ends=False), DARK_WOOD)
    prop.add(sheet([(0, 1.11, 0), (.2, 1.04, 0), (0, .96, 0)], [(0, 1, 2)]), RED)
    prop.solid(lathe([(.3, .6), (.62, .1), (.72, -.1)], 7, bottom=False))
    return prop


def wreck():
    """An old boat, leaning in the sand, with holes in its sides; its bow points along -z."""
    prop, r, at = Prop('wreck'), random.Random(4), place((0, -.12, 0), (5, 0, 17))
    rows, length = 4, 8

    def side(s, t, up):
        """On the left or right, along from 0 to 1, and up from the keel to the rim."""
        wide = 1.05 * math.sin(math.pi * min(t * .86 + .10, 1)) ** .6
        return s * wide * up ** .6, up ** 1.5 * (.95 + 1.2 * abs(t - .5) ** 2), -2.3 + 4.6 * t

    for s in (-1, 1):
        for row in range(rows):
            for i in range(length):
                if r.random() < (.12, .2, .3, .5)[row]:
                    continue
                corners = [side(s, (i + a) / length, (row + b) / rows) for a, b in ((0, .06), (1, .06), (1, .96), (0, .96))]
                prop.solid(thick(corners), at)
                prop.add(sheet(corners, [(0, 1, 2, 3)]), 'b8674f' if row == 3 else ('a09080', '8f8070', '9a8a78')[(i + row) % 3], at)
        for t in (.14, .38, .62, .86):
            rib = [side(s * .96, t, up) for up in (.05, .4, .75, r.uniform(1.02, 1.25))]
            prop.add(tube(rib, [.06, .055, .05, .045], 4, round_ends=False), POST, at)
    prop.add(tube([side(0, t, 0) for t in (0, .5, 1)], [.09, .09, .09], 4, round_ends=False), '6f6257', at)
    prop.add(tube([side(0, 0, 0), (0, .8, -2.5), (0, 1.5, -2.75)], [.09, .08, .06], 4, round_ends=False), '6f6257', at)
    # A floor to jump from, or whoever falls in would slide about between the sides.
    prop.solid(hulled([side(s, t, up) for s in (-1, 1) for t in (.05, .3, .7, .95) for up in (.05, .4)]), at)
    return prop
