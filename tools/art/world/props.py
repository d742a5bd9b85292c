"""Everything that stands on the island or in the sea around it. A prop's origin is where it meets the ground."""
import math
import random

import numpy as np
from mathutils import Vector

import island
import tiles
from glb import Model
from island import POND, depth
from shapes import Shape, ball, box, creased, face_normals, hull, join, lathe, openness, packed, place, tube, unit

CREAM, INK, METAL, RED, GOLD, TEAL = 'f5eed9', '28251f', '3c4a50', 'd9604a', 'e8a13c', '238697'
TRIM, POST, DARK_WOOD = 'cda06c', '8f8070', '7a4f34'


class Prop:
    """Collects shapes by material. Plain colours share one material and stand in the points themselves."""

    def __init__(self, name):
        self.name, self.parts, self.solids, self.marks = name, [], [], []

    def add(self, shape, color, at=None, bend=40):
        """color: a hex colour, or a list with one for each triangle."""
        shape = shape.moved(at) if at else shape
        color = [color] * len(shape.triangles) if isinstance(color, str) else color
        shades = {c: tiles.linear(c) for c in set(color)}
        paint = np.repeat(np.array([shades[c] for c in color])[:, None], 3, 1)
        self.parts.append(('paint', None, shape, creased(shape, bend), np.zeros((len(paint), 3, 2)), paint))

    def cover(self, shape, material, image, at=None, along=(1, 0, 0), size=2.0, bend=40):
        """Lays a tile over the shape, its rows along one of the shape's own axes."""
        along = np.array(along, float)
        normals, corners = unit(face_normals(shape.points, shape.triangles)), shape.points[shape.triangles]
        across = np.eye(3)[np.argmin(np.abs(normals) + along * 9, 1)]
        uv = np.stack([corners @ along, -(corners * across[:, None]).sum(2)], 2) / size
        self.lay(shape, material, image, uv, at, bend)

    def lay(self, shape, material, image, uv, at=None, bend=40, normals=None):
        shape = shape.moved(at) if at else shape
        normals = creased(shape, bend) if normals is None else normals
        self.parts.append((material, image, shape, normals, uv, np.ones((len(uv), 3, 3))))

    def solid(self, shape, at=None):
        """What a walker bumps into; it is not drawn."""
        self.solids.append(shape.moved(at) if at else shape)

    def turned(self):
        """Looks the other way: for what was built with its front towards +z."""
        half = np.array([-1, 1, -1])
        for part in self.parts:
            part[2].points, part[2]._normals = part[2].points * half, part[2].normals * half
            part[3][:] = part[3] * half
        self.solids = [Shape(s.points * half, s.triangles) for s in self.solids]
        self.marks = [(name, at * half) for name, at in self.marks]
        return self

    def save(self, folder, shade=.6, reach=.5):
        model, surfaces = Model(), []
        blockers = [join([p[2] for p in self.parts])]
        for material in dict.fromkeys(p[0] for p in self.parts):
            mine = [p for p in self.parts if p[0] == material]
            colors = []
            for *_, shape, _, _, paint in mine:
                light = 1 - shade * (1 - openness(shape.points, shape.normals, blockers, reach, 24)) if shade else np.ones(len(shape.points))
                colors.append(paint * light[shape.triangles][..., None])
            corners = np.concatenate([p[2].points[p[2].triangles] for p in mine])
            uv = np.concatenate([p[4] for p in mine]) if mine[0][1] else None
            attributes, triangles = packed(corners, np.concatenate([p[3] for p in mine]), uv, np.concatenate(colors))
            surfaces.append((attributes, triangles, model.material(material, mine[0][1])))
        model.node(self.name, mesh=model.mesh(self.name, surfaces))
        if self.solids:
            s = join(self.solids)
            normals = np.repeat(unit(face_normals(s.points, s.triangles))[:, None], 3, 1)
            attributes, triangles = packed(s.points[s.triangles], normals)
            model.node('collision', mesh=model.mesh('collision', [(attributes, triangles, model.material('collision'))]))
        for name, at in self.marks:
            model.node(name, translation=[float(x) for x in at])
        model.save(folder / f'{self.name}.glb')
        print(f'{self.name}: {sum(len(t) for _, t, _ in surfaces)} triangles')


def two_sided(shape):
    return Shape(np.concatenate([shape.points] * 2), np.concatenate([shape.triangles, shape.triangles[:, ::-1] + len(shape.points)]))


def sheet(points, faces):
    return two_sided(Shape(points, faces))


# ---- plants ------------------------------------------------------------------------------------------------------

def heap(balls, around, down):
    """The outer skin of balls that share an inner point: centre and radii of each."""
    centre = np.mean([b[0] for b in balls], 0)
    rest = [(0, 1, 0), (0, -1, 0)]
    for j in range(1, down):
        a = math.pi * j / down
        n = max(5, round(around * math.sin(a) ** .8))
        rest += [(math.sin(a) * math.sin(b), math.cos(a), math.sin(a) * math.cos(b)) for b in (np.arange(n) + .5 * (j % 2)) * 2 * math.pi / n]
    rays = np.array(rest)
    far = np.zeros(len(rays))
    for at, radii in balls:
        d, o = rays / radii, (centre - at) / radii
        a, b, c = (d * d).sum(1), d @ o, o @ o - 1
        inner = b * b - a * c
        far = np.maximum(far, np.where(inner > 0, (-b + np.sqrt(np.maximum(inner, 0))) / a, 0))
    return Shape(centre + rays * far[:, None], hull(rays)), centre


def foliage(prop, balls, ramp, around=18, down=11):
    """A crown whose four shades lie in its picture: light above, dark below, with leaves at the edges."""
    shape, centre = heap(balls, around, down)
    out = unit(shape.points - centre)
    soft = unit(out * .55 + shape.normals * .45)
    light = (soft @ unit(np.array([.12, .95, .16])) * .5 + .5) * (.55 + .45 * openness(shape.points, shape.normals, [shape], .9, 32))
    turn = np.arctan2(out[:, 0], out[:, 2])[shape.triangles] / (2 * math.pi)
    turn -= np.round(turn - turn[:, :1])
    size = round(2 * math.pi * np.abs(shape.points - centre)[:, [0, 2]].max() / 4) or 1
    uv = np.stack([turn * size, 1 - light[shape.triangles]], 2)
    uv[..., 1] = np.clip(uv[..., 1], .01, .99)
    lit = unit(soft + (0, 1.1, 0))      # the sun adds only a little to the painted shades
    prop.lay(shape, ramp, tiles.leaves(ramp), uv, normals=lit[shape.triangles])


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


def round_tree():
    balls = [(0, 1.05, 0, 1.7, .86)]
    for i in range(5):
        a = 2 * math.pi * i / 5 + .4
        balls.append((math.cos(a) * 1.12, .62 + .18 * (i % 3), math.sin(a) * 1.12, .98, .8))
    return tree('tree_round', 'leaf', 4.9, balls + [(.15, 2.0, -.1, 1.05, .82)], .2)


def tall_tree():
    balls = [(0, .95, 0, 1.45, .72), (.1, 2.1, 0, 1.2, .80), (0, 3.25, .05, .82, .95)]
    for i in range(4):
        a = math.pi * i / 2 + .9
        balls.append((math.cos(a) * .80, .78 + .12 * (i % 2), math.sin(a) * .80, .86, .74))
    return tree('tree_tall', 'bush', 6.1, balls, -.12)


def blossom_tree():
    balls = [(0, 1.05, 0, 1.35, .95), (0, 1.95, 0, .95, .85)]
    for i in range(5):
        a = 2 * math.pi * i / 5
        balls.append((math.cos(a) * 1.08, .60 + .1 * (i % 2), math.sin(a) * 1.08, .82, .72))
    return tree('tree_blossom', 'blossom', 4.4, balls, -.2, .24)


def bush(name, wide):
    prop = Prop(name)
    balls = [((0, .18, 0), (.72, .60, .68)), ((.52 * wide, .08, .12), (.5, .44, .48)), ((-.46 * wide, .06, -.10), (.46, .40, .44))]
    foliage(prop, balls, 'bush', 13, 8)
    prop.solid(ball(7, 4, (.62 * wide, .58, .50)).moved(place((0, .10, 0))))
    return prop


def grass(count=190, seed=9):
    """Tufts all over the meadow, each rooted where it stands: place this one at the world's origin."""
    prop, r = Prop('grass_tufts'), random.Random(seed)
    points, faces, colors = [], [], []
    while count:
        x, z = r.uniform(-19, 17), r.uniform(-15, 14)
        at = np.array(x), np.array(z)
        y = island.ground(x, z)
        flat = max(abs(island.ground(x + d, z) - island.ground(x - d, z)) for d in (.3, .6))
        if flat > .25 or depth(island.MEADOW, *at) < .5 or depth(POND, *at) > -.4 or island.path_distance(*at) < 1.0 or math.hypot(x + 5.2, z + .6) < 4:
            continue
        count -= 1
        turn = r.uniform(0, math.pi)
        for i in range(4):
            out = r.uniform(-1, 1)
            a = turn + r.uniform(-.5, .5)
            side, tall = np.array([math.cos(a), 0, math.sin(a)]), .34 * r.uniform(.7, 1.15) * (1 - .3 * abs(out))
            foot, n = np.array([x, y - .03, z]) + side * out * .12, len(points)
            points += [foot - side * .055, foot + side * .055, foot + side * out * .16 + (0, tall, 0)]
            faces.append((n, n + 1, n + 2))
            colors.append('bfdb78' if i % 2 else 'a4c766')
    shape = sheet(points, faces)
    prop.add(shape, colors * 2)
    upward(prop)
    return prop


def upward(prop):
    """Thin plants take the light of the ground they stand on."""
    material, image, shape, normals, uv, paint = prop.parts.pop()
    prop.parts.append((material, image, shape, np.zeros_like(normals) + (0, 1, 0), uv, paint))


def flowers(name, color, seed):
    """Seven flowers; each is an open cup that can be seen from every side."""
    prop, r = Prop(name), random.Random(seed)
    for i in range(7):
        a, d = i * 2.4, .24 * math.sqrt(i)
        x, z, tall, size = math.cos(a) * d + r.uniform(-.05, .05), math.sin(a) * d, r.uniform(.20, .34), r.uniform(.115, .15)
        tilt = place((x, tall, z), (r.uniform(5, 25), r.uniform(0, 360), 0))
        petals, faces = [(0, -.02, 0)], []
        for k in range(5):
            for turn, far, up in ((-.5, .62, .03), (0, 1, .075), (.5, .62, .03)):
                b = 2 * math.pi * (k + turn * .92) / 5
                petals.append((math.sin(b) * far * size, up * size / .13, math.cos(b) * far * size))
            n = 1 + 3 * k
            faces += [(0, n, n + 1), (0, n + 1, n + 2)]
        prop.add(sheet(petals, faces), color, tilt)
        upward(prop)
        prop.add(ball(5, 3, (size * .36, size * .25, size * .36)), 'f0b840', tilt)
        upward(prop)
        prop.add(sheet([(x - .02, -.2, z), (x + .02, -.2, z), (x, tall, z)], [(0, 1, 2)]), '77a557')
        upward(prop)
    return prop


def reeds():
    """Stands in the pond; the origin is the water's surface."""
    prop, r = Prop('reeds'), random.Random(3)
    for i in range(9):
        a, x, z = r.uniform(0, 3), r.uniform(-.34, .34), r.uniform(-.3, .3)
        side, bend, tall = np.array([math.cos(a), 0, math.sin(a)]), r.uniform(-.24, .24), r.uniform(.6, 1.1)
        foot = np.array([x, -.4, z])
        tip, middle = foot + side * bend + (0, tall + .4, 0), foot + side * bend * .35 + (0, tall * .55 + .4, 0)
        prop.add(sheet([foot - side * .05, foot + side * .05, middle + side * .04, middle - side * .04, tip], [(0, 1, 2, 3), (3, 2, 4)]), '7fa850' if i % 3 else '94bb5c')
        upward(prop)
    for x, z, tall in ((-.12, .05, 1.25), (.2, -.1, 1.0)):
        prop.add(tube([(x, -.4, z), (x + .02, tall, z)], [.02, .018], 4, round_ends=False), '77a557')
        prop.add(tube([(x + .01, tall - .34, z), (x + .02, tall - .08, z)], [.065, .065], 6), '7a4a34')
    return prop


def lilies():
    """Three leaves and a flower; the origin is the water's surface."""
    prop = Prop('lilies')
    for i, (x, z, r) in enumerate([(0, 0, .46), (.75, -.35, .34), (.45, .62, .30)]):
        turns = i * 1.3 + .35 + np.arange(10) * (2 * math.pi - .7) / 9
        points = [(x, .03, z)] + [(x + math.cos(a) * r, .03, z + math.sin(a) * r) for a in turns]
        prop.add(Shape(points, [(0, k + 1, k) for k in range(1, 10)]), '7cc27a' if i else '68b06c')
    petals = [(.05, .04, 0)] + [(.05 + math.cos(k * math.pi / 5) * (.17 if k % 2 else .09), .15 if k % 2 else .08, math.sin(k * math.pi / 5) * (.17 if k % 2 else .09)) for k in range(10)]
    prop.add(sheet(petals, [(0, 1 + (k + 1) % 10, 1 + k) for k in range(10)]), 'f6d3cf')
    upward(prop)
    prop.add(ball(5, 3, (.05, .05, .05)), 'f0b840', place((.05, .09, 0)))
    return prop


# ---- stone -------------------------------------------------------------------------------------------------------

def stone(seed, count=38):
    """A ball of radius one, cut flat in a few places."""
    r = np.random.default_rng(seed)
    cuts, levels = unit(r.normal(size=(8, 3))), r.uniform(.62, .88, 8)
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
    return [tiles.RAMPS[ramp][i] for i in np.digitize(up, [-.15, .30, .74])]


def rock(name, size, seed, ramp='rock', solid=True):
    prop = Prop(name)
    body = stone(seed).moved(place((0, size[1] * .18, 0), scale=size))
    prop.add(body, stone_colors(body, ramp), bend=18)
    if solid:
        prop.solid(stone(seed, 16).moved(place((0, size[1] * .18, 0), scale=np.array(size) * .97)))
    return prop


def sea_rock(name, size, seed, green=False):
    """Scenery in the water; the origin is at sea level."""
    prop = rock(name, size, seed, 'cliff', solid=False)
    if green:
        foliage(prop, [((0, size[1] * .66, 0), (size[0] * .62, size[1] * .44, size[2] * .62)), ((size[0] * .2, size[1] * .64, 0), (size[0] * .5, size[1] * .36, size[2] * .5))], 'bush', 12, 7)
    return prop


def lighthouse():
    prop = Prop('lighthouse')
    for i, (x, z, wide, tall) in enumerate([(0, 0, 5.2, 2.6), (4.2, 1.2, 2.6, 1.5), (-4, .6, 3, 1.8), (1.5, 2.5, 3, 1.2)]):
        body = stone(30 + i, 34).moved(place((x, -.05, z), (0, i * 70, 0), (wide, tall, wide * .8)))
        prop.add(body, stone_colors(body, 'cliff'), bend=18)
    prop.add(ball(12, 5, (3.9, .75, 2.9)), '90b95d', place((0, 1.75, 0)))
    tower = lathe([(1, 9.6), (1.1, 7.9), (1.21, 6.2), (1.32, 4.5), (1.42, 2.8), (1.52, 1.3)], 12)
    band = np.digitize(tower.points[tower.triangles][:, :, 1].mean(1), [2.8, 4.5, 6.2, 7.9])
    prop.add(tower, [CREAM if b % 2 == 0 else RED for b in band])
    prop.add(lathe([(1.5, 9.95), (1.5, 9.6)], 12), METAL)
    prop.add(lathe([(.05, 12.5), (.55, 11.95), (1.1, 11.2)], 10), 'c9604a')
    prop.add(box(2.6, 1.7, 2.2), CREAM, place((-2.3, 2.9, .2)))
    roof = Shape([(-1.5, 0, -1.3), (1.5, 0, -1.3), (1.5, 0, 1.3), (-1.5, 0, 1.3), (-1.5, 1.1, 0), (1.5, 1.1, 0)], [(0, 4, 5, 1), (2, 5, 4, 3), (0, 3, 4), (1, 5, 2), (0, 1, 2, 3)])
    prop.add(roof, 'c9604a', place((-2.3, 3.75, .2)))
    glow(prop, lathe([(.78, 11.2), (.78, 9.95)], 8))
    return prop


def glow(prop, shape, at=None):
    """Glass that shines when the lamps are lit: a material of its own."""
    prop.add(shape, 'ffe9a8', at)
    prop.parts.append(('glow', *prop.parts.pop()[1:]))


# ---- wood --------------------------------------------------------------------------------------------------------

def barrel():
    prop = Prop('barrel')
    prop.cover(lathe([(.31, .90), (.385, .62), (.385, .28), (.31, 0)], 10, bottom=False, top=False), 'wood', tiles.boards(), along=(0, 1, 0), size=1.2, bend=60)
    prop.add(lathe([(.30, .84), (.02, .84)], 10, bottom=False), '5fb3ae')
    prop.add(lathe([(.31, .90), (.28, .90), (.28, .80)], 10, bottom=False, top=False), TRIM)
    for y in (.70, .20):
        prop.add(lathe([(.372, y + .05), (.40, y), (.372, y - .05)], 10, bottom=False, top=False), METAL, bend=70)
    prop.solid(lathe([(.36, .90), (.36, -.1)], 6, bottom=False))
    return prop


def crate():
    prop = Prop('crate')
    prop.cover(box(.84, .62, .72), 'wood', tiles.boards(), place((0, .31, 0)), size=1.25)
    for s in (-1, 1):
        for x, z in ((s * .41, .36), (s * .41, -.36)):
            prop.add(box(.10, .66, .08), TRIM, place((x, .32, z)))
    prop.solid(box(.9, .64, .8), place((0, .32, 0)))
    return prop


def bucket():
    prop = Prop('bucket')
    prop.add(lathe([(.25, .40), (.255, .36), (.19, 0)], 10, bottom=False, top=False), RED, bend=60)
    prop.add(lathe([(.25, .40), (.22, .40), (.215, .30)], 10, bottom=False, top=False), 'b54a3a')
    prop.add(lathe([(.22, .34), (.02, .34)], 10, bottom=False), '5fb3ae')
    at = place((.03, .45, 0), (0, 20, -14))
    prop.add(ball(8, 6, (.10, .26, .06)), '8fc3cc', at, 80)
    prop.add(sheet([(0, .22, 0), (.13, .40, 0), (0, .34, 0), (-.13, .40, 0)], [(0, 1, 2), (0, 2, 3)]), '6fa3ad', at)
    return prop


def lantern(prop, at, hang=.3):
    x, y, z = at
    prop.add(lathe([(.03, .32), (.15, .20)], 6), METAL, place(at))
    glow(prop, lathe([(.11, .20), (.12, 0), (.08, -.04)], 6), place(at))
    if hang:
        prop.add(tube([(x, y + .3, z), (x, y + .3 + hang, z)], [.02, .02], 4, round_ends=False), METAL)
    prop.marks.append((f'light_{len(prop.marks) + 1}', (x, y + .08, z)))


def lamp():
    prop = Prop('lamp')
    prop.add(tube([(0, -.3, 0), (0, 2.15, 0)], [.09, .07], 6), POST)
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
    for s, y, roll in ((-1, 1.42, 4), (1, 1.08, -5)):
        at = place((0, y, .10), (0, 0, roll))
        outline = arrow * (s, 1)
        front, back = [(*p, .05) for p in outline], [(*p, -.05) for p in outline]
        ring = [(i, i + 5, (i + 1) % 5 + 5, (i + 1) % 5) for i in range(5)]
        board = Shape(front + back, [(0, 1, 2, 3, 4), (9, 8, 7, 6, 5), *ring])
        prop.cover(board if s > 0 else board.flipped(), 'wood', tiles.boards(), at, size=1.3)
        for side in (1, -1):
            def paint(points):
                points = [(p[0] * side, p[1], .056) for p in points]
                prop.add(Shape(points, [tuple(range(len(points)))]), DARK_WOOD, at @ place(rotation=(0, 0 if side > 0 else 180, 0)))
            if s > 0:
                paint(fish)
                paint([(-.13, 0), (-.27, .09), (-.27, -.09)])
            else:
                paint(house)
    prop.solid(lathe([(.12, 1.7), (.12, -.2)], 5, bottom=False))
    return prop.turned()


def boat():
    prop, points, faces, ribs = Prop('rowing_boat'), [], [], 8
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
            colors += [CREAM if k in (4, 8) else 'b07f55' if k in (5, 6, 7) else 'c9604a'] * 2
    faces += [tuple(range(8, -1, -1)), tuple(range((ribs - 1) * 9, ribs * 9))]
    shape = Shape(points, faces)
    prop.add(shape, colors + ['c9604a'] * (len(shape.triangles) - len(colors)), bend=30)
    for z in (-.5, .5):
        prop.cover(box(1.2, .07, .3), 'wood', tiles.boards(), place((0, .28, z)))
    for s in (-1, 1):
        prop.add(tube([(s * .30, .36, -.9), (s * .22, .40, 1.2)], [.028, .028], 5), TRIM)
        prop.add(box(.16, .03, .42), TRIM, place((s * .315, .355, -1.1)))
    prop.solid(hulled([(x * .95, y, z * .95) for x, y, z in ((-.6, .42, -1), (.6, .42, -1), (-.6, .42, 1), (.6, .42, 1), (0, .5, -1.5), (0, .5, 1.5), (-.4, -.3, -1), (.4, -.3, -1), (-.4, -.3, 1), (.4, -.3, 1))]))
    return prop


def hulled(points):
    return Shape(points, hull(points))


DOCK_TOP, DOCK_HALF, DOCK_LENGTH, DOCK_RAMP = .72, 1.05, 12.3, 1.0


def dock():
    """Begins at the origin on the beach and runs out along -z; the origin is at sea level. Its head is wider."""
    prop, r = Prop('dock'), random.Random(2)
    start, head = -DOCK_RAMP, -DOCK_LENGTH + 2.7
    step = .46
    for i in range(int((start - head) / step)):
        plank(prop, r, 2 * DOCK_HALF + r.uniform(-.06, .08), .41, (r.uniform(-.03, .03), DOCK_TOP - .06 + r.uniform(-.01, .01), start - .23 - i * step), r.uniform(-1, 1))
    for i in range(2):      # the boards that lead up from the sand
        plank(prop, r, 2 * DOCK_HALF, .48, (0, DOCK_TOP - .10 - .088 * i, start + .25 + .49 * i), 0, 10)
    for i in range(10):
        plank(prop, r, 2.7, .41, (-1.15 + i * step, DOCK_TOP - .06, -DOCK_LENGTH + 1.35), 90)
    for s in (-1, 1):
        prop.add(box(.16, .2, start - head), POST, place((s * .8, DOCK_TOP - .22, (start + head) / 2)))
    posts = [(s * 1.14, z) for z in np.linspace(start - .5, head + .2, 4) for s in (-1, 1)] + [(-1.5, -DOCK_LENGTH + .2), (3.3, -DOCK_LENGTH + .2)]
    for i, (x, z) in enumerate(posts):
        tall = 1.20 if i % 3 else 1.42
        prop.add(lathe([(.11, tall), (.16, tall - .06), (.17, -3.2)], 7, bottom=False), '7d6f62', place((x, 0, z)), 50)
        prop.solid(lathe([(.15, tall), (.15, DOCK_TOP - .1)], 4, bottom=False), place((x, 0, z)))
    deck = box(2 * DOCK_HALF, .3, start - head)
    prop.solid(deck, place((0, DOCK_TOP - .15, (start + head) / 2)))
    prop.solid(box(4.55, .3, 2.7), place((.92, DOCK_TOP - .15, -DOCK_LENGTH + 1.35)))
    low = DOCK_TOP - .26
    prop.solid(hulled([(s * DOCK_HALF, y, z) for s in (-1, 1) for y, z in ((DOCK_TOP, start), (low, .45), (low - .3, .45), (low - .3, start))]))
    return prop


def plank(prop, r, long, wide, at, yaw, pitch=0):
    """A loose board of the dock. Its grey is its own; nobody sees it from below."""
    board = box(long, .12, wide)
    board = Shape(board.points, board.triangles[2:])
    shade = r.choice(['b0a08a', 'b0a08a', 'a59580', 'bbab95', '9a8b79'])
    prop.add(board, shade, place(at, (pitch, yaw, 0)))


# ---- the shop ----------------------------------------------------------------------------------------------------

FLOOR = .24
KEEPER = -.30, FLOOR + .07, .86


def shop():
    """Built with its front towards +z. The keeper stands on a step behind the counter."""
    prop = Prop('fishing_shop')
    wood, teal = tiles.boards(), tiles.boards('teal', 54)
    prop.cover(box(5, .34, 4.4), 'wood', wood, place((0, FLOOR - .17, .1)))
    prop.cover(box(1.7, .18, .6), 'wood', wood, place((1.2, 0, 2.55)))
    prop.cover(box(1.2, .07, .7), 'wood', wood, place((KEEPER[0], KEEPER[1] - .035, KEEPER[2])))
    prop.cover(box(4.3, 2.9, .16), 'wood', wood, place((0, 1.65, -1.55)), (0, 1, 0))
    for s in (-1, 1):
        prop.cover(box(.16, 2.9, 3.1), 'wood', wood, place((s * 2.07, 1.65, -.02)), (0, 1, 0))
        gable = Shape([(0, 0, -1.6), (0, 0, 1.55), (0, 1.15, 0)], [(0, 1, 2) if s < 0 else (2, 1, 0)])
        prop.cover(gable, 'wood', wood, place((s * 2.15, 2.95, 0)), (0, 1, 0))
        prop.add(box(.24, 2.9, .24), TRIM, place((s * 2.1, 1.65, 1.5)))
    prop.cover(box(4, .72, .22), 'teal', teal, place((0, .59, 1.42)), (0, 1, 0))
    prop.add(box(4.35, .13, .66), TRIM, place((0, 1, 1.5)))
    prop.add(box(4.5, .26, .26), TRIM, place((0, 3, 1.5)))
    roof(prop)
    awning(prop)
    goods(prop)
    sign(prop)
    for s in (-1, 1):
        lantern(prop, (s * 2.36, 2.21, 1.95), .42)
    ring = [(.36 * math.cos(t * math.pi / 6), .36 * math.sin(t * math.pi / 6), 0) for t in range(13)]
    belt = tube(ring, [.10] * 13, 6, round_ends=False)
    belt = Shape(belt.points, belt.triangles[:-8])
    turn = (np.degrees(np.arctan2(*belt.points[belt.triangles].mean(1)[:, 1::-1].T)) % 90) < 30
    prop.add(belt, [RED if t else CREAM for t in turn], place((2.24, 1.6, .35), (0, 90, 0)), 70)

    prop.solid(box(5, .6, 4.4), place((0, FLOOR - .3, .1)))
    prop.solid(hulled([(x, y, z) for x in (-2.5, 2.5) for y, z in ((FLOOR, 2.3), (-.36, 2.3), (-.36, 3.25))]))     # one walks up to the counter
    prop.solid(box(4.4, 3, 3.4), place((0, FLOOR + 1.5, .1)))
    prop.solid(hulled([(x, y, z) for x in (-2.7, 2.7) for y, z in ((2.75, -2.4), (2.95, 2.1), (4.25, 0))]))
    return prop.turned()


def roof(prop):
    profile = [(2.12, 2.97), (1.6, 3.19), (.95, 3.57), (.32, 4.05), (0, 4.25), (-.32, 4.05), (-.95, 3.57), (-1.7, 3.09), (-2.42, 2.73)]
    n, ends = len(profile), (-2.7, 2.7)
    points = [(x, y, z) for x in ends for z, y in profile]
    way = np.concatenate([[0], np.cumsum(np.hypot(*np.diff(profile, axis=0).T))])
    way = np.abs(way - way[4])
    top = Shape(points, [(k, k + n, k + n + 1, k + 1) for k in range(n - 1)])
    uv = np.stack([top.points[:, 0] / 2, np.tile(way, 2) / 2], 1)
    if face_normals(top.points, top.triangles)[:, 1].sum() < 0:
        top = top.flipped()
    prop.lay(top, 'roof', tiles.shingles(), uv[top.triangles], bend=30)
    under = Shape(np.array(points) * (.985, 1, .97) - (0, .22, 0), top.triangles[:, ::-1])
    prop.add(under, '8c3d3c')
    rim = [*range(n), *range(2 * n - 1, n - 1, -1)]
    edge = np.concatenate([top.points, under.points])
    side = [(rim[i], rim[(i + 1) % len(rim)], rim[(i + 1) % len(rim)] + 2 * n, rim[i] + 2 * n) for i in range(len(rim))]
    band = Shape(edge, side)
    out = (face_normals(band.points, band.triangles) * (band.points[band.triangles].mean(1) - (0, 3.4, 0))).sum(1)
    prop.add(band if out.sum() > 0 else band.flipped(), 'd06f50')
    prop.add(tube([(-2.8, 4.30, 0), (0, 4.26, 0), (2.8, 4.30, 0)], [.14, .13, .14], 6), 'e69468')


def awning(prop):
    points, faces, colors, n = [], [], [], 9
    for i in range(n):
        a, b = -2.25 + .5 * i, -1.75 + .5 * i
        k = len(points)
        points += [(a, 2.95, 1.64), (b, 2.95, 1.64), (a, 2.61, 2.32), (b, 2.61, 2.32), (a + .13, 2.40, 2.33), (b - .13, 2.40, 2.33)]
        faces += [(k, k + 2, k + 3, k + 1), (k + 2, k + 4, k + 5, k + 3)]
        colors += [TEAL if i % 2 else CREAM] * 4
    prop.add(sheet(points, faces), colors * 2)


def goods(prop):
    prop.add(box(3.6, .08, .4), TRIM, place((0, 1.70, -1.25)))
    for i, color in enumerate((RED, '5fb3ae', 'e8c25a', '5fb3ae', RED, 'e8c25a', '5fb3ae')):
        prop.add(lathe([(.11, .36), (.15, .28), (.14, 0)], 6, bottom=False), color, place((-1.5 + i * .5, 1.74, -1.22)), 60)
    prop.add(lathe([(.30, .26), (.24, 0)], 8, bottom=False), 'd9bd86', place((1.35, 1.06, 1.5)), 50)
    for i in range(3):
        prop.add(ball(6, 4, (.20, .08, .07)), '8fc3cc', place((1.28 + .08 * i, 1.34 + .03 * i, 1.43 + .08 * i), (0, 40 * i, 25)), 90)
    prop.add(lathe([(.02, .14), (.07, .10), (.10, 0)], 6, bottom=False), 'e8b64a', place((-1.3, 1.06, 1.62)), 60)


def sign(prop):
    """The big fish on the roof."""
    at = place((0, 5.07, .1), (0, 0, 6))
    body = ball(14, 9, (1.02, .46, .17))
    body.points[:, 1] *= 1 - .25 * np.clip(body.points[:, 0], 0, 1)
    low = body.points[body.triangles][:, :, 1].mean(1) < -.12
    prop.add(body, [CREAM if b else GOLD for b in low], at, 90)

    def fin(outline):
        front, back = [(*p, .05) for p in outline], [(*p, -.05) for p in outline]
        n = len(outline)
        faces = [(0, i, i + 1) for i in range(1, n - 1)] + [(n, n + i + 1, n + i) for i in range(1, n - 1)]
        shape = Shape(front + back, faces + [(i, i + n, (i + 1) % n + n, (i + 1) % n) for i in range(n)])
        prop.add(shape, 'c9702f', at)
    fin([(-.80, 0), (-1.42, .46), (-1.30, 0), (-1.42, -.46)])
    fin([(.38, .34), (-.25, .72), (-.38, .34)])
    for s in (-1, 1):
        prop.add(ball(8, 4, (.085, .085, .03)), INK, at @ place((.62, .10, s * .125)))
        prop.add(tube([(s * .42, 4.05, .1), (s * .42, 4.80, .1)], [.06, .06], 5, round_ends=False), TRIM)


# ---- small things ------------------------------------------------------------------------------------------------

def starfish(name, color):
    prop = Prop(name)
    points = [(0, .06, 0)] + [(math.sin(i * math.pi / 5) * (.10 if i % 2 else .21), .005, math.cos(i * math.pi / 5) * (.10 if i % 2 else .21)) for i in range(10)]
    prop.add(Shape(points, [(0, 1 + i, 1 + (i + 1) % 10) for i in range(10)]), color, bend=60)
    return prop


def shell():
    prop = Prop('shell')
    prop.add(ball(7, 4, (.08, .045, .065)), 'f6dccb', bend=60)
    return prop


def gull():
    """Hangs in the air with its wings spread."""
    prop = Prop('gull')
    wings = [(0, 0, -.18), (0, 0, .22), (.55, .22, -.05), (.50, .20, .14), (1.15, .05, .10), (-.55, .22, -.05), (-.50, .20, .14), (-1.15, .05, .10)]
    colors = ['ffffff', 'ffffff', '5b6670', 'ffffff', 'ffffff', '5b6670']
    prop.add(sheet(wings, [(0, 1, 3, 2), (2, 3, 4), (0, 5, 6, 1), (5, 7, 6)]), colors * 2)
    prop.add(ball(6, 4, (.13, .12, .38)), 'ffffff', bend=90)
    prop.add(lathe([(.0, .16), (.045, 0)], 4), 'e8a13c', place((0, 0, -.34), (-90, 0, 0)))
    return prop


def fishing_rod():
    """Held at the origin, reaching along -z. The node `tip` is where the line begins."""
    prop, length = Prop('fishing_rod'), 1.9
    path = [(0, .03 * t - .12 * t * t, -length * t) for t in np.linspace(0, 1, 6)]
    prop.add(tube(path, [.032, .030, .028, .025, .022, .018], 5), DARK_WOOD, bend=80)
    prop.add(tube([(0, 0, .30), (0, 0, -.16)], [.043, .043], 6), 'd9b07a', bend=60)
    prop.add(ball(7, 5, (.05, .08, .08)), METAL, place((0, -.11, -.10)), 60)
    for t in (.35, .62, .86):
        prop.add(box(.03, .06, .03), 'e8b64a', place((0, .03 * t - .12 * t * t - .035, -length * t)))
    prop.marks.append(('tip', path[-1]))
    return prop


def bobber():
    """Floats with its middle in the surface. The line is tied to the node `line`."""
    prop = Prop('bobber')
    body = ball(10, 6, (.11, .115, .11))
    prop.add(body, [RED if y > 0 else CREAM for y in body.points[body.triangles][:, :, 1].mean(1)], bend=80)
    prop.add(tube([(0, .08, 0), (0, .19, 0)], [.016, .014], 5, round_ends=False), INK)
    prop.marks.append(('line', (0, .19, 0)))
    return prop


def make(art):
    scenery = [round_tree(), tall_tree(), blossom_tree(), bush('bush_small', .8), bush('bush_wide', 1.25), grass(),
               flowers('flowers_white', 'f7f0dc', 5), flowers('flowers_yellow', 'efb23f', 6), reeds(), lilies(),
               rock('rock_small', (.55, .45, .5), 11), rock('rock_flat', (1, .72, .85), 12), rock('rock_tall', (1.2, 1.3, 1), 13),
               sea_rock('sea_rock_low', (1.2, .95, 1), 20), sea_rock('sea_rock_tall', (2, 2.3, 1.7), 21), sea_rock('islet', (16, 8.5, 9), 25, True),
               lighthouse(), dock(), shop(), signpost(), boat(), barrel(), crate(), bucket(), lamp(),
               starfish('starfish_red', 'e0654a'), starfish('starfish_yellow', 'efb23f'), shell(), gull()]
    for prop in scenery:
        prop.save(art / 'environment/props')
    for prop in (fishing_rod(), bobber()):
        prop.save(art / 'items', shade=0)
