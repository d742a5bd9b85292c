"""Shapes of points and triangles, in the game's axes: x right, y up, forward -z. Front faces turn counter-clockwise."""
import math

import bmesh
import numpy as np
from mathutils import Matrix, Vector
from mathutils.bvhtree import BVHTree
from mathutils.geometry import intersect_tri_tri_2d


class Shape:
    """points: n x 3. triangles: m x 3. normals: n x 3, made when first asked for."""

    def __init__(self, points, faces, normals=None):
        self.points = np.asarray(points, float).reshape(-1, 3)
        self.triangles = np.array([(f[0], f[i], f[i + 1]) for f in faces for i in range(1, len(f) - 1)], int).reshape(-1, 3)
        self._normals = normals

    @property
    def normals(self):
        if self._normals is None:
            self._normals = smooth_normals(self.points, self.triangles)
        return self._normals

    def moved(self, matrix):
        m = np.array(matrix)
        n = self.normals @ np.linalg.inv(m[:3, :3])
        faces = self.triangles if np.linalg.det(m[:3, :3]) > 0 else self.triangles[:, ::-1]
        return Shape(self.points @ m[:3, :3].T + m[:3, 3], faces, unit(n))

    def shaped(self, form):
        """The same triangles with every point moved by form."""
        return Shape(form(self.points), self.triangles)

    def flipped(self):
        return Shape(self.points, self.triangles[:, ::-1])


def unit(v):
    return v / np.maximum(np.linalg.norm(v, axis=-1, keepdims=True), 1e-9)


def face_normals(points, triangles):
    a, b, c = (points[triangles[:, i]] for i in range(3))
    return np.cross(b - a, c - a)


def smooth_normals(points, triangles):
    normals = np.zeros_like(points)
    for i in range(3):
        np.add.at(normals, triangles[:, i], face_normals(points, triangles))
    return unit(normals)


def place(position=(0, 0, 0), rotation=(0, 0, 0), scale=1):
    """Rotation in degrees about x, y, z: first the roll (z), then the pitch (x), then the yaw (y)."""
    scale = scale if hasattr(scale, '__len__') else (scale,) * 3
    x, y, z = (math.radians(a) for a in rotation)
    turn = Matrix.Rotation(y, 4, 'Y') @ Matrix.Rotation(x, 4, 'X') @ Matrix.Rotation(z, 4, 'Z')
    return Matrix.Translation(position) @ turn @ Matrix.Diagonal((*scale, 1))


def join(shapes):
    points, faces, normals, n = [], [], [], 0
    for s in shapes:
        points.append(s.points)
        normals.append(s.normals)
        faces.append(s.triangles + n)
        n += len(s.points)
    return Shape(np.concatenate(points), np.concatenate(faces), np.concatenate(normals))


def ball(around=16, down=10, radii=(1, 1, 1)):
    """Poles up and down."""
    points = [(0, 1, 0)]
    for j in range(1, down):
        a = math.pi * j / down
        for i in range(around):
            b = 2 * math.pi * i / around
            points.append((math.sin(a) * math.sin(b), math.cos(a), math.sin(a) * math.cos(b)))
    points.append((0, -1, 0))
    faces = [(0, 1 + i, 1 + (i + 1) % around) for i in range(around)]
    for j in range(down - 2):
        for i in range(around):
            a, b = 1 + j * around + i, 1 + j * around + (i + 1) % around
            faces.append((a, a + around, b + around, b))
    end, last = len(points) - 1, 1 + (down - 2) * around
    faces += [(last + i, end, last + (i + 1) % around) for i in range(around)]
    return Shape(np.array(points) * radii, faces)


def lathe(profile, around=12, bottom=True, top=True):
    """profile: (radius, height) from top to bottom."""
    points, faces = [], []
    for r, y in profile:
        points += [(r * math.sin(2 * math.pi * i / around), y, r * math.cos(2 * math.pi * i / around)) for i in range(around)]
    for j in range(len(profile) - 1):
        for i in range(around):
            a, b = j * around + i, j * around + (i + 1) % around
            faces.append((a, a + around, b + around, b))
    if top:
        faces.append(tuple(range(around)))
    if bottom:
        faces.append(tuple(range(len(points) - 1, len(points) - around - 1, -1)))
    return Shape(points, faces)


def tube(path, radii, around=8, round_ends=True):
    """A round bar along points."""
    path, radii = [Vector(p) for p in path], list(radii)
    if round_ends:
        first, last = (path[0] - path[1]).normalized(), (path[-1] - path[-2]).normalized()
        a, b = radii[0], radii[-1]
        path = [path[0] + first * a * .9, path[0] + first * a * .55] + path + [path[-1] + last * b * .55, path[-1] + last * b * .9]
        radii = [a * .35, a * .82] + radii + [b * .82, b * .35]
    points, faces, side = [], [], None
    for k, p in enumerate(path):
        along = (path[min(k + 1, len(path) - 1)] - path[max(k - 1, 0)]).normalized()
        if side is None:
            side = along.cross(Vector((0, 0, 1)) if abs(along.z) < .8 else Vector((1, 0, 0)))
        side = (side - along * side.dot(along)).normalized()
        up = side.cross(along)
        for i in range(around):
            b = 2 * math.pi * i / around
            points.append(p + (side * math.cos(b) + up * math.sin(b)) * radii[k])
    for j in range(len(path) - 1):
        for i in range(around):
            a, b = j * around + i, j * around + (i + 1) % around
            faces.append((a, a + around, b + around, b))
    faces += [tuple(range(around)), tuple(range(len(points) - 1, len(points) - around - 1, -1))]
    return Shape(points, faces)


def box(x, y, z, taper=1.0):
    """Around the origin. taper narrows the top."""
    x, y, z, t = x / 2, y / 2, z / 2, taper
    floor = [(-x, -y, -z), (x, -y, -z), (x, -y, z), (-x, -y, z)]
    points = floor + [(a * t, y, b * t) for a, _, b in floor]
    return Shape(points, [(0, 1, 2, 3), (7, 6, 5, 4), (0, 4, 5, 1), (1, 5, 6, 2), (2, 6, 7, 3), (3, 7, 4, 0)])


def directions(around, down):
    """Spread evenly over a ball, in rings between the two poles."""
    result = [(0, 1, 0), (0, -1, 0)]
    for j in range(1, down):
        a = math.pi * j / down
        n = max(6, 2 * round(around * math.sin(a) ** .8 / 2))
        turns = (np.arange(n) + .5 * (j % 2)) * 2 * math.pi / n
        result += [(math.sin(a) * math.sin(b), math.cos(a), math.sin(a) * math.cos(b)) for b in turns]
    return np.array(result)


def hull(points):
    """The triangles of the tightest skin around the points."""
    mesh = bmesh.new()
    for i, p in enumerate(points):
        mesh.verts.new(p).index = i
    bmesh.ops.convex_hull(mesh, input=mesh.verts, use_existing_faces=False)
    bmesh.ops.triangulate(mesh, faces=mesh.faces)
    faces = np.array([[v.index for v in f.verts] for f in mesh.faces])
    mesh.free()
    points = np.asarray(points, float)
    inward = (face_normals(points, faces) * (points[faces].mean(1) - points.mean(0))).sum(1) < 0
    faces[inward] = faces[inward][:, ::-1]
    return faces


def openness(points, normals, blockers, reach=.5, rays=48):
    """How much of the sky above each point is free of the blocking shapes within reach: 1 all, 0 none."""
    trees = [BVHTree.FromPolygons(s.points.tolist(), s.triangles.tolist()) for s in blockers]
    k = np.arange(rays) + .5
    height, turn = 1 - 2 * k / rays, k * math.pi * (3 - math.sqrt(5))
    r = np.sqrt(1 - height ** 2)
    sphere = np.stack([r * np.cos(turn), height, r * np.sin(turn)], 1)
    result = np.ones(len(points))
    for i, (p, n) in enumerate(zip(points, normals)):
        total = free = 0.0
        start = Vector(p + n * .012)
        for d, weight in zip(sphere, sphere @ n):
            if weight <= .05:
                continue
            total += weight
            hits = [h[3] for h in (t.ray_cast(start, Vector(d), reach) for t in trees) if h[0] is not None]
            free += weight * (min(hits) / reach if hits else 1)
        result[i] = free / total
    return result


def creased(shape, degrees):
    """A normal for every corner of every triangle: smooth over gentle bends, hard over sharper ones."""
    area = face_normals(shape.points, shape.triangles)
    flat, limit = unit(area), math.cos(math.radians(degrees))
    around = [[] for _ in shape.points]
    for i, triangle in enumerate(shape.triangles):
        for point in triangle:
            around[point].append(i)
    result = np.empty((len(flat), 3, 3))
    for i, triangle in enumerate(shape.triangles):
        for k, point in enumerate(triangle):
            near = np.array(around[point])
            result[i, k] = area[near[flat[near] @ flat[i] >= limit - 1e-6]].sum(0)
    return unit(result)


def packed(points, normals, pictures=None, colors=None):
    """Attributes for each corner of each triangle become a list of points without doubles, and triangles."""
    columns = [('POSITION', points, 4), ('NORMAL', normals, 3)]
    if pictures is not None:
        columns.append(('TEXCOORD_0', pictures, 5))
    if colors is not None:
        if colors.shape[2] == 3:
            colors = np.concatenate([colors, np.ones((*colors.shape[:2], 1))], 2)
        columns.append(('COLOR_0', colors, 4))
    rows = np.concatenate([np.round(values.reshape(len(points) * 3, -1), digits) for _, values, digits in columns], 1)
    rows, index = np.unique(rows, axis=0, return_inverse=True)
    attributes, at = {}, 0
    for name, values, _ in columns:
        width = values.shape[2]
        found = rows[:, at:at + width]
        at += width
        attributes[name] = (np.clip(found, 0, 1) * 65535).round().astype('u2') if name == 'COLOR_0' else found.astype('f4')
    return attributes, index.reshape(-1, 3)


def shared_planes(shape, looks):
    """Where two large faces of different looks cover each other in one plane: now one of them is seen there, now the other."""
    large = np.linalg.norm(face_normals(shape.points, shape.triangles), axis=1) > .05
    corners, looks, found = shape.points[shape.triangles[large]], looks[large], []
    middles, normals = corners.mean(1), unit(face_normals(shape.points, shape.triangles[large]))
    inner = middles[:, None] + (corners - middles[:, None]) * .9
    for i, (middle, normal) in enumerate(zip(middles, normals)):
        flat = np.arange(3) != np.argmax(np.abs(normal))
        near = (normals[:i] @ normal > .9995) & (np.abs((corners[:i] - middle) @ normal) < .0015).all(1)
        near &= (looks[:i] != looks[i]).any(1)
        if any(intersect_tri_tri_2d(*inner[i][:, flat], *other[:, flat]) for other in inner[:i][near]):
            found.append(middle)
    return found
