"""The animals: one skeleton, and every head, ear and tail that a player can choose, as skinned meshes.

An animal stands with its feet at the origin and looks along -z, so its right side is +x. It is drawn flat in
four shades of one fur colour that the game sets; COLOR_0 says what differs from it (see README.md).
"""
import math

import numpy as np
from mathutils import Matrix

import clips
from bones import BONES, INDEX
from glb import Model
from shapes import Shape, ball, directions, face_normals, hull, join, openness, place, tube, unit

HEAD = np.array([0, 1.135, -.02])
FACE = .67          # the square of the head's front that face pictures cover
SIZE = 1.07         # of the head against the first sketch

# What a surface shows: how much cream, how much pink, and whether it is a shade darker than the fur. White fur has spots instead.
PLAIN, CREAM, PINK, BLUSH, DARK, SPOT = (0, 0, 1), (1, 0, 1), (0, 1, 1), (0, .6, 1), (0, 0, 0), (0, 0, .4)

FAR = .75
fineness = 1        # of the shapes that are being made: far away fewer points do


def few(count):
    """How many points a round takes."""
    return max(round(count * fineness), min(count, 4))


def bump(x, centre, width):
    return np.exp(-((x - centre) / width) ** 2)


def boxy(v, power):
    return v / (np.abs(v) ** power).sum(1, keepdims=True) ** (1 / power)


def head_round(v):
    x, y, z = boxy(v, 2.35).T
    wide = 1 + .05 * bump(y, -.35, .45) - .05 * np.maximum(y, 0)
    snout = .055 * bump(x, 0, .5) * bump(y, -.38, .30) * (z < 0)
    return np.stack([x * .50 * wide, y * .405, z * .40 - snout], 1) * SIZE


def head_pointy(v):
    x, y, z = boxy(v, 2.2).T
    wide = 1 + .20 * bump(y, -.34, .24) - .10 * np.maximum(y, 0)
    snout = .245 * np.exp(-((x / .42) ** 2 + ((y + .36) / .29) ** 2) ** 1.45) * np.clip(-z, 0, 1)
    return np.stack([x * .45 * wide, y * .40 - .02 * bump(y, -.6, .5), z * .39 - snout], 1) * SIZE


PEAR = np.array([(0, .80), (.13, .785), (.19, .72), (.225, .62), (.265, .50), (.30, .385), (.305, .29), (.27, .19), (.17, .125), (0, .11)])


def pear(v):
    along = np.concatenate([[0], np.cumsum(np.linalg.norm(np.diff(PEAR, axis=0), axis=1))])
    t = np.arccos(np.clip(v[:, 1], -1, 1)) / math.pi * along[-1]
    r, y = np.interp(t, along, PEAR[:, 0]), np.interp(t, along, PEAR[:, 1])
    flat = unit(v * (1, 0, 1))
    belly = .035 * bump(y, .35, .18) * (v[:, 2] < 0)
    return np.stack([flat[:, 0] * r, y, (flat[:, 2] * r - belly) * .94], 1)


def foot(v):
    x, y, z = v.T
    return np.stack([x * .14, np.maximum(y * .10, -.08), z * .20], 1)


class Mark:
    """A patch of another colour with a clean edge, as seen from one side."""
    VIEWS = {'front': ((1, 0, 0), (0, 1, 0), (0, 0, -1)), 'below': ((1, 0, 0), (0, 0, 1), (0, -1, 0)),
             'behind': ((-1, 0, 0), (0, 1, 0), (0, 0, 1))}

    def __init__(self, paint, outline, inside, view='front'):
        self.paint, self.outline, self.inside = paint, np.asarray(outline, float), inside
        self.axes = np.array(self.VIEWS[view], float)

    def covers(self, points, normals):
        return self.inside(*(points @ self.axes[:2].T).T) & (normals @ self.axes[2] > 0)

    def directions(self, form):
        """Where on the ball the outline lies, so that form puts it there."""
        a, b, c = self.axes
        at = self.outline / (np.abs(self.outline).max() * 1.4 + .3)

        def ball_at(p):
            p = p / np.maximum(np.linalg.norm(p, axis=1, keepdims=True) / .97, 1)
            return p, p[:, :1] * a + p[:, 1:] * b + np.sqrt(1 - (p ** 2).sum(1, keepdims=True)) * c

        for _ in range(60):
            at, v = ball_at(at)
            now = form(v) @ self.axes[:2].T
            step = 1e-3
            slope = np.stack([(form(ball_at(at + d)[1]) @ self.axes[:2].T - now) / step for d in np.eye(2) * step], 2)
            slope += np.eye(2) * .02
            at = at + np.linalg.solve(slope, (self.outline - now)[..., None])[..., 0] * .5
        at, v = ball_at(at)
        return v[np.linalg.norm(form(v) @ self.axes[:2].T - self.outline, axis=1) < .006]


def oval(paint, x, y, rx, ry, count=14, view='front'):
    count = few(count)
    turn = np.arange(count) * 2 * math.pi / count
    return Mark(paint, np.stack([x + rx * np.cos(turn), y + ry * np.sin(turn)], 1),
                lambda u, v: ((u - x) / rx) ** 2 + ((v - y) / ry) ** 2 < 1, view)


def square(size):
    count = few(6)
    s = np.arange(count) / count * size - size / 2
    h = np.full(count, size / 2)
    edge = np.concatenate([np.stack(q, 1) for q in ((s, -h), (h, s), (-s, h), (-h, -s))])
    return Mark(PLAIN, edge, lambda u, v: np.maximum(np.abs(u), np.abs(v)) < size / 2)


def painted_ball(form, around, down, marks=(), ground=PLAIN):
    """A ball brought into form. Its triangles follow the edges of the marks; later marks lie over earlier ones."""
    around, down = few(around), few(down)
    edges = [np.zeros((0, 3))]
    for mark in marks:
        new = mark.directions(form)
        known = np.concatenate(edges)
        if len(known):
            new = new[np.linalg.norm(new[:, None] - known, axis=2).min(1) > .035 / fineness]
        edges.append(new)
    edges = np.concatenate(edges)
    rest = directions(around, down)
    if len(edges):
        rest = rest[np.linalg.norm(rest[:, None] - edges, axis=2).min(1) > 1.7 / around]
    v = np.concatenate([rest, edges])
    shape = Shape(form(v), hull(v))
    centres, normals = shape.points[shape.triangles].mean(1), face_normals(shape.points, shape.triangles)
    paint = np.tile(np.array(ground, float), (len(centres), 1))
    for mark in marks:
        if mark.paint is not PLAIN:
            paint[mark.covers(centres, normals)] = mark.paint
    return Part(shape, paint)


class Part:
    """A shape with paint for each triangle and a share of bones for each point."""

    def __init__(self, shape, paint=PLAIN, bones=None):
        self.shape = shape
        self.paint = np.array(paint, float) if np.ndim(paint) == 2 else np.tile(np.array(paint, float), (len(shape.triangles), 1))
        self.weights = bones

    def moved(self, matrix):
        return Part(self.shape.moved(matrix), self.paint, self.weights)

    def follow(self, *shares):
        """shares: bone, and how much of each point (a number or a list) hangs on it."""
        self.weights = np.zeros((len(self.shape.points), len(BONES)))
        for bone, share in shares:
            self.weights[:, INDEX[bone]] += share
        return self


def ramp(a, b, x):
    t = np.clip((x - a) / (b - a), 0, 1)
    return t * t * (3 - 2 * t)


def body_main():
    parts = [painted_ball(pear, 15, 10, [oval(CREAM, 0, .42, .20, .24, 15), oval(SPOT, -.13, .33, .15, .13, 11, 'behind')]).follow(('body', 1))]
    pads = [oval(PINK, 0, .055, .070, .062, 7, 'below')]
    pads += [oval(PINK, x, z, .032, .036, 5, 'below') for x, z in ((-.068, -.055), (0, -.092), (.068, -.055))]
    for side, s in (('left', -1), ('right', 1)):
        leg = tube([(s * .145, .36, 0), (s * .145, .27, 0), (s * .15, .06, 0)], [.09, .135, .11], few(9), round_ends=False)
        parts.append(Part(leg).follow((f'leg_{side}', 1)))
        sole = painted_ball(foot, 11, 6, pads, DARK)
        parts.append(sole.moved(place((s * .155, .08, -.06), (0, -s * 9, 0))).follow((f'foot_{side}', 1)))
    return parts


def body_arms():
    parts = []
    for side, s in (('left', -1), ('right', 1)):
        shoulder, elbow, hand = (np.array(BONES[INDEX[f'{b}_{side}']].at) for b in ('arm', 'forearm', 'hand'))
        path = [shoulder, shoulder + (elbow - shoulder) * .62, elbow, elbow + (hand - elbow) * .45, hand]
        arm = tube(path, [.084, .084, .088, .096, .107], few(7))
        ring = np.minimum(np.arange(len(arm.points)) // few(7), 8)
        bent = np.array([0, 0, 0, .08, .5, .94, 1, 1, 1])[ring]
        parts.append(Part(arm).follow((f'arm_{side}', 1 - bent), (f'forearm_{side}', bent)))
    return parts


def head(form):
    pointy = form is head_pointy
    snout = oval(CREAM, 0, -.20, .27, .17, 16) if pointy else oval(CREAM, 0, -.17, .19, .125, 14)
    ridge = [oval(PLAIN, 0, -.165, r, r * .66, n) for r, n in ((.16, 12), (.075, 7))] if pointy else []
    cheeks = [oval(BLUSH, s * .385, -.107, .066, .043, 7) for s in (-1, 1)]
    skull = painted_ball(form, 20, 11, [snout, *cheeks, square(FACE), *ridge, oval(SPOT, .15, .08, .21, .17, 13, 'behind')])
    return skull.moved(place(HEAD)).follow(('head', 1))


def tuft():
    """Three locks on the crown, for whoever has no ears to be known by."""
    locks = [tube([(s * .02, -.05, 0), (s * .06, .09, .01), (s * .13 + .05, .20 - .05 * abs(s), .07)], [.085, .065, .018], few(6)) for s in (-1, 0, 1)]
    return Part(join(locks)).moved(place(HEAD + (0, .42, .03))).follow(('head', 1))


def face(skull, lift):
    """The front square of a head, a hair before it, with the whole face picture on it."""
    at = skull.shape.points - HEAD
    centre = at[skull.shape.triangles].mean(1)
    front = (np.abs(centre[:, :2]).max(1) < FACE / 2) & (face_normals(at, skull.shape.triangles)[:, 2] < 0)
    used = np.unique(skull.shape.triangles[front])
    new = np.zeros(len(at), int)
    new[used] = np.arange(len(used))
    normals = skull.shape.normals[used]
    part = Part(Shape(skull.shape.points[used] + normals * lift, new[skull.shape.triangles[front]], normals)).follow(('head', 1))
    part.picture = np.clip(np.stack([.5 - at[used, 0] / FACE, .5 - at[used, 1] / FACE], 1), 0, 1)
    return part


def blade(height, width, depth, tip, inner=PINK, dark=.66):
    """A flat ear with a soft tip and a pink inside; its foot is at the origin."""
    def wide(t):
        return 1 - (1 - tip) * np.clip((t - .35) / .65, 0, 1) ** 1.15

    def form(v):
        x, y, z = v.T
        t = (y + 1) / 2
        return np.stack([x * width * wide(t) * 1.05, (t * 1.04 - .04) * height, z * depth * (1 - .4 * t)], 1)

    t = np.array([.10, .28, .46, .63, .78])
    edge = np.stack([width * .55 * wide(t), t * height], 1)
    outline = np.concatenate([edge, edge[::-1] * (-1, 1)])
    inside = Mark(inner, outline, lambda x, y: (np.abs(x) < width * .55 * wide(y / height)) & (y > .10 * height) & (y < .78 * height))
    ear = painted_ball(form, 10, 7, [inside])
    top = ear.shape.points[ear.shape.triangles].mean(1)[:, 1] > dark * height
    ear.paint[top & (ear.paint[:, 1] == 0)] = DARK
    return ear


def ears(kind):
    parts = []
    for side, s in (('left', -1), ('right', 1)):
        def add(part, at, turn=(0, 0, 0), bend=.35):
            height = np.ptp(part.shape.points[:, 1])
            t = (part.shape.points[:, 1] - part.shape.points[:, 1].min()) / height
            share = ramp(0, bend, t)
            part = part.moved(Matrix.Translation(HEAD) @ Matrix.Scale(SIZE, 4) @ place(at, turn))
            parts.append(part.follow(('head', 1 - share), (f'ear_{side}', share)))
        if kind == 'bear':
            disc = painted_ball(lambda v: v * (.155, .155, .075), 12, 8, [oval(PINK, 0, 0, .095, .095, 10)])
            add(disc, (s * .335, .34, 0), (0, 0, -s * 20))
        elif kind == 'bunny':
            add(blade(.66, .12, .055, .55, dark=2), (s * .17, .33, .03), (-6, 0, -s * 9), 1)
        elif kind == 'pointy_short':
            add(blade(.33, .175, .07, .10), (s * .285, .27, 0), (0, 0, -s * 22))
        elif kind == 'pointy_long':
            add(blade(.50, .155, .07, .10), (s * .25, .27, 0), (0, 0, -s * 17), .7)
        elif kind == 'pointy_wide':
            add(blade(.44, .215, .07, .08), (s * .27, .24, 0), (0, -s * 8, -s * 30))
        elif kind == 'antlers_round':
            beams = [tube([(0, 0, 0), (s * .05, .16, 0), (s * .13, .30, 0), (s * .13, .42, 0)], [.050, .050, .047, .052], 5),
                     tube([(s * .06, .17, 0), (s * .21, .21, -.01)], [.044, .048], 4),
                     tube([(s * .10, .28, 0), (s * .01, .39, -.01)], [.040, .046], 4)]
            antler = Part(join(beams), CREAM).moved(Matrix.Translation(HEAD) @ Matrix.Scale(SIZE, 4) @ place((s * .17, .33, .02)))
            parts.append(antler.follow(('head', 1)))
            add(blade(.30, .10, .05, .2, dark=2), (s * .37, .17, .04), (0, 0, -s * 74))
    return parts


# The way each tail goes, to the animal's left, and how thick it is there.
TAILS = {
    'cat': ([(0, .25, .24), (-.16, .20, .44), (-.38, .30, .49), (-.50, .57, .44), (-.44, .79, .42), (-.52, .93, .42)],
            [.06, .062, .064, .066, .066, .062], 8),
    'fox': ([(0, .25, .24), (-.14, .25, .42), (-.34, .37, .50), (-.50, .57, .52), (-.56, .75, .50), (-.545, .84, .49), (-.52, .93, .48)],
            [.06, .10, .165, .185, .142, .105, .05], 10),
    'gator': ([(0, .25, .18), (-.10, .20, .42), (-.32, .15, .60), (-.60, .11, .62), (-.86, .08, .50)], [.20, .165, .12, .08, .035], 9),
    'pointy': ([(0, .27, .25), (-.10, .35, .40), (-.20, .51, .46), (-.27, .69, .44)], [.07, .10, .085, .025], 8),
}


def tail(kind):
    if kind == 'bear':
        return [Part(ball(few(10), few(7), (.115,) * 3).moved(place((0, .31, .31)))).follow(('tail', 1))]
    if kind == 'bunny':
        return [Part(ball(few(12), few(8), (.16,) * 3).moved(place((0, .30, .33))), CREAM).follow(('tail', 1))]
    path, radii, around = TAILS[kind]
    brush = tube(path, radii, few(around))
    ring = np.minimum(np.arange(len(brush.points)) // few(around), len(path) + 3)
    share = ramp(.12, .62, ring / (len(path) + 3))
    part = Part(brush).follow(('tail', 1 - share), ('tail_tip', share))
    if kind == 'fox':
        part.paint[ring[brush.triangles].min(1) >= len(path) - 1] = CREAM
    parts = [part]
    if kind == 'gator':
        for i in range(4):
            at, r = (np.array(path[i]) + path[i + 1]) / 2, (radii[i] + radii[i + 1]) / 2
            size = 1 - .13 * i
            ridge = Part(ball(6, 4, (.045 * size, .07 * size, .075 * size)).moved(place(at + (0, r, 0))), DARK)
            s = float(ramp(.12, .62, (i + 2.5) / (len(path) + 3)))
            parts.append(ridge.follow(('tail', 1 - s), ('tail_tip', s)))
    return parts


def corners(parts, blockers):
    """The attributes and triangles of some parts; a point is doubled only where the paint changes."""
    names = ('POSITION', 'NORMAL', 'TEXCOORD_0', 'COLOR_0', 'JOINTS_0', 'WEIGHTS_0')
    lists, triangles, n = {k: [] for k in names}, [], 0
    for part in parts:
        s = part.shape
        light = 1 - .75 * (1 - openness(s.points, s.normals, blockers)) if blockers else np.ones(len(s.points))
        paint = np.repeat(part.paint, 3, 0)
        keys = np.concatenate([s.triangles.reshape(-1, 1), paint * 10], 1).round().astype(int)
        _, first, index = np.unique(keys, axis=0, return_index=True, return_inverse=True)
        point = s.triangles.reshape(-1)[first]
        color = np.concatenate([light[point][:, None], paint[first]], 1)
        joints = np.argsort(-part.weights[point], 1, kind='stable')[:, :4]
        shares = np.take_along_axis(part.weights[point], joints, 1)
        shares = np.round(shares / shares.sum(1, keepdims=True) * 255)
        shares[:, 0] += 255 - shares.sum(1)
        joints[shares == 0] = 0
        lists['POSITION'].append(s.points[point].astype('f4'))
        lists['NORMAL'].append(s.normals[point].astype('f4'))
        lists['COLOR_0'].append((color * 255).round().astype('u1'))
        lists['JOINTS_0'].append(joints.astype('u1'))
        lists['WEIGHTS_0'].append(shares.astype('u1'))
        if hasattr(part, 'picture'):
            lists['TEXCOORD_0'].append(part.picture[point].astype('f4'))
        triangles.append(index.reshape(-1, 3) + n)
        n += len(point)
    return {k: np.concatenate(v) for k, v in lists.items() if v}, np.concatenate(triangles)


def shapes():
    """The parts of each mesh, and what keeps the light from them."""
    heads = {'head_round': [head(head_round), tuft()], 'head_pointy': [head(head_pointy), tuft()]}
    arms, body = body_arms(), body_main()
    solid = {k: [p.shape for p in v] for k, v in (('arms', arms), ('body', body), ('head', heads['head_round']))}
    everything = solid['arms'] + solid['body'] + solid['head']
    meshes = {}
    for name, parts in heads.items():
        meshes[name] = parts, solid['arms'] + solid['body']
        for i, part in enumerate(('eyes', 'mouth', 'nose')):
            meshes[f'{name}_{part}'] = [face(parts[0], .005 + .002 * i)], []
    meshes['body_arms'] = arms, everything
    meshes['body_main'] = body, everything
    for kind in ('antlers_round', 'bear', 'bunny', 'pointy_long', 'pointy_short', 'pointy_wide'):
        parts = ears(kind)
        meshes[f'ears_{kind}'] = parts, solid['head'] + [p.shape for p in parts]
    for kind in ('bear', 'bunny', 'cat', 'fox', 'gator', 'pointy'):
        parts = tail(kind)
        meshes[f'tails_{kind}'] = parts, solid['body'] + [p.shape for p in parts]
    return meshes


def make(path):
    model = Model()
    rig = model.node('CharacterRig')
    skeleton = model.node('Skeleton', rig)
    joints = []
    for bone in BONES:
        above = BONES[INDEX[bone.parent]].at if bone.parent else (0, 0, 0)
        at = [round(a - b, 5) for a, b in zip(bone.at, above)]
        joints.append(model.node(bone.name, joints[INDEX[bone.parent]] if bone.parent else skeleton, translation=at))
    bind = np.tile(np.eye(4, dtype='f4'), (len(BONES), 1, 1))
    bind[:, 3, :3] = [[-x for x in b.at] for b in BONES]
    skin = model.add('skins', {'name': 'Skeleton', 'skeleton': joints[0], 'joints': joints,
                               'inverseBindMatrices': model.numbers(bind.reshape(-1, 16))})

    fur, feature = model.material('fur'), model.material('face', blend=True, wrap=False)
    global fineness
    for fineness, suffix in (1, ''), (FAR, '_far'):
        for name, (parts, blockers) in shapes().items():
            attributes, triangles = corners(parts, blockers)
            mesh = model.mesh(name + suffix, [(attributes, triangles, fur if blockers else feature)])
            if fineness == 1:
                model.node(name, skeleton, mesh=mesh, skin=skin)
            print(f'{name}{suffix}: {len(triangles)} triangles')
    fineness = 1
    clips.write(model, joints)
    model.save(path)
