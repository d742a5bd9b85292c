"""The fishing shop."""
import math

import numpy as np

import tiles
from prop import CREAM, GOLD, INK, RED, TEAL, TRIM, Prop, hulled, lantern, sheet
from shapes import Shape, ball, box, face_normals, lathe, place, tube


FLOOR = .24
KEEPER = -.70, FLOOR + .27, .86


def shop():
    """Built with its front towards +z. The keeper stands on a step behind the counter."""
    prop = Prop('fishing_shop')
    wood, teal = tiles.boards(), tiles.boards('teal', 54)
    prop.cover(box(5, .44, 4.4), 'wood', wood, place((0, FLOOR - .22, .1)))
    prop.cover(box(1.7, .28, .6), 'wood', wood, place((1.2, -.05, 2.55)))
    prop.cover(box(1.2, .27, .7), 'wood', wood, place((KEEPER[0], KEEPER[1] - .135, KEEPER[2])))
    prop.cover(box(3.98, 2.9, .16), 'wood', wood, place((0, 1.65, -1.55)), (0, 1, 0))
    for s in (-1, 1):
        prop.cover(box(.16, 2.9, 3.16), 'wood', wood, place((s * 2.07, 1.65, -.05)), (0, 1, 0))
        gable = Shape([(0, .15, -1.39), (0, .15, 1.35), (0, 1.15, 0)], [(0, 1, 2) if s < 0 else (2, 1, 0)])
        prop.cover(gable, 'wood', wood, place((s * 2.15, 2.95, 0)), (0, 1, 0))
        prop.add(box(.24, 2.92, .24), TRIM, place((s * 2.1, 1.65, 1.5)))
    prop.cover(box(3.98, .72, .22), 'teal', teal, place((0, .59, 1.42)), (0, 1, 0))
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
    ramp = (FLOOR, 2.3), (-.36, 2.3), (-.36, 3.25)      # one walks up to the counter
    prop.solid(hulled([(x, y, z) for x in (-2.5, 2.5) for y, z in ramp]))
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
    prop.add(under, 'b07f55')
    rim = [*range(n), *range(2 * n - 1, n - 1, -1)]
    edge = np.concatenate([top.points, under.points])
    side = [(rim[i], rim[(i + 1) % len(rim)], rim[(i + 1) % len(rim)] + 2 * n, rim[i] + 2 * n) for i in range(len(rim))]
    band = Shape(edge, side)
    out = (face_normals(band.points, band.triangles) * (band.points[band.triangles].mean(1) - (0, 3.4, 0))).sum(1)
    prop.add(band if out.sum() > 0 else band.flipped(), 'd06f50')
    prop.add(tube([(-2.8, 4.30, 0), (0, 4.26, 0), (2.8, 4.30, 0)], [.14, .13, .14], 6), 'e69468')


def awning(prop):
    """Striped cloth with a round tongue at the end of every stripe."""
    points, faces, colors, n = [], [], [], 9
    for i in range(n):
        a, b = -2.25 + .5 * i, -1.75 + .5 * i
        k = len(points)
        points += [(a, 2.95, 1.64), (b, 2.95, 1.64), (a, 2.61, 2.32), (b, 2.61, 2.32), (a, 2.47, 2.33), (b, 2.47, 2.33),
                   (a + .07, 2.40, 2.33), (b - .07, 2.40, 2.33), (a + .17, 2.36, 2.33), (b - .17, 2.36, 2.33)]
        faces += [(k + j, k + j + 2, k + j + 3, k + j + 1) for j in (0, 2, 4, 6)]
        colors += [TEAL if i % 2 else CREAM] * 8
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
