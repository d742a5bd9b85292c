"""The ground of the starter island: one mesh with six surfaces, cut along the island's own outlines."""
import numpy as np
from mathutils import Vector
from mathutils.bvhtree import BVHTree
from mathutils.geometry import delaunay_2d_cdt

import check
import island
import tiles
from glb import Model
from island import COAST, HEADLAND, KNOLL, MEADOW, POND, WALL, depth, inset, nearest
from shapes import Shape, creased, face_normals, openness, packed, unit

SURFACES = ['grass_lite', 'dirt', 'cliff_wall', 'dirt_wall', 'sand', 'sandstone_heavy']
GRASS, DIRT, CLIFF, EARTH, SAND, STONE = range(6)
SPAN = 70           # half the side of the sea floor
WET = .45           # how far from the water the sand is dark


def rectangle(low, high, steps=6):
    """Keeps the ground from sagging below the water's hidden corners."""
    (ax, az), (bx, bz) = low, high
    corners = np.array([(ax, az), (bx, az), (bx, bz), (ax, bz)])
    return np.concatenate([a + (b - a) * np.arange(steps)[:, None] / steps for a, b in zip(corners, np.roll(corners, -1, 0))])


def mesh():
    """Points on all outlines, a loose net between them, and the height of each."""
    loops = [COAST, *(inset(COAST, d) for d in (WET, 3.6, -1.3, -2.7, -6)), MEADOW, inset(MEADOW, -WALL), HEADLAND, inset(HEADLAND, -WALL),
             KNOLL, inset(KNOLL, -WALL), POND, inset(POND, .35), inset(POND, 1.5), *island.path_outlines(),
             rectangle(*island.POND_BOX), np.array([(-SPAN, -SPAN), (SPAN, -SPAN), (SPAN, SPAN), (-SPAN, SPAN)])]
    points, edges = [], []
    for loop in loops:
        n = len(points)
        points += list(loop)
        edges += [(n + i, n + (i + 1) % len(loop)) for i in range(len(loop))]
    step = 1.75
    net = np.array([((i + j % 2 * .5) * step, j * step * .87) for j in range(-22, 22) for i in range(-22, 22)])
    free = depth(COAST, *net.T) > -3
    for loop in loops:
        free &= nearest(loop, *net.T)[0] > .45
    points += list(net[free])
    flat, _, faces, *_ = delaunay_2d_cdt([Vector(p) for p in points], edges, [], 0, 1e-4)
    flat = np.array(flat)
    shape = Shape(np.stack([flat[:, 0], island.height(*flat.T), flat[:, 1]], 1), faces)
    down = face_normals(shape.points, shape.triangles)[:, 1] < 0
    shape.triangles[down] = shape.triangles[down][:, ::-1]
    return shape


def heights(shape):
    """The height of the mesh itself at any place."""
    tree = BVHTree.FromPolygons(shape.points.tolist(), shape.triangles.tolist())
    down = Vector((0, -1, 0))
    return lambda x, z: np.reshape([tree.ray_cast((a, 50, b), down)[0].y for a, b in zip(x.flat, z.flat)], x.shape)


def kinds(shape):
    """Which surface each triangle belongs to."""
    x, y, z = shape.points[shape.triangles].mean(1).T
    lean = unit(face_normals(shape.points, shape.triangles))[:, 1]
    steep = lean < .62
    meadow, high = depth(MEADOW, x, z), np.maximum(depth(HEADLAND, x, z), depth(KNOLL, x, z))
    coast, pond = depth(COAST, x, z), depth(POND, x, z)
    trodden = np.any([island.inside(loop, x, z) for loop in island.path_outlines()], 0)
    kind = np.full(len(x), SAND)
    kind[(meadow > 0) | (high > 0) | (y > 2)] = GRASS
    wall = (meadow < 0) & (meadow > -WALL) & steep
    kind[wall] = np.where(z < 0, CLIFF, np.where(lean < .3, EARTH, GRASS))[wall]     # grass grows down where a bank runs out
    kind[(high < 0) & (high > -WALL) & steep] = CLIFF
    kind[pond > 0] = STONE
    kind[trodden & (high < 0) & (pond < 0) & (meadow > -.1)] = DIRT
    kind[coast < -2.7] = SAND
    return kind


def pictures(shape, kind):
    """Texture coordinates of every corner: the map for the ground, the way along and down from the top for walls."""
    corner = shape.points[shape.triangles]
    x, y, z = np.moveaxis(corner, 2, 0)
    scale = np.array([32, 8, 1, 1, 16, 4])[kind][:, None]
    uv = np.stack([x / scale, z / scale], 2)
    tops = [island.ramps(x, z, top(x, z)) for _, top in island.GROUNDS]
    # Where two walls meet, a triangle belongs to the nearer one that is as high as itself.
    strangeness = [np.abs(depth(loop, x, z).mean(1) + WALL / 2) + 9 * ((y - top).max(1) > .15)
                   for (loop, _), top in zip(island.GROUNDS, tops)]
    for i, (loop, _) in enumerate(island.GROUNDS):
        mine = np.isin(kind, (CLIFF, EARTH)) & (np.argmin(strangeness, 0) == i)
        length = np.linalg.norm(np.roll(loop, -1, 0) - loop, axis=1).sum()
        along = nearest(loop, x, z)[1]
        along = along - np.round(along - along[:, :1])      # a triangle over the loop's seam
        uv[mine] = np.stack([along * round(length / 4), (tops[i] - y + .03) / 8], 2)[mine]
    return uv


def make(path):
    shape = mesh()
    wrong = check.problems(heights(shape))
    if wrong:
        raise SystemExit('\n'.join(wrong))
    kind = kinds(shape)
    uv = pictures(shape, kind)
    light = .45 + .55 * openness(shape.points, shape.normals, [shape], 1.6, 32)
    colors = np.repeat(light[shape.triangles][..., None], 3, 2)
    x, _, z = shape.points[shape.triangles].mean(1).T
    colors[(kind == SAND) & (depth(COAST, x, z) < WET)] *= (.80, .72, .64)
    normals = creased(shape, 38)
    images = [tiles.grass(), tiles.path(), tiles.strata('cliff', 30), tiles.strata('earth', 40), tiles.sand(), tiles.stone()]
    model = Model()
    materials = [model.material(name, image) for name, image in zip(SURFACES, images)]

    def surfaces(seen):
        for i, name in enumerate(SURFACES):
            own = seen & (kind == i)
            attributes, triangles = packed(shape.points[shape.triangles[own]], normals[own], uv[own], colors[own])
            print(f'{name}: {len(triangles)} triangles')
            yield attributes, triangles, materials[i]

    tops = shape.points[shape.triangles][..., 1].max(1)
    model.node('starter_island', mesh=model.mesh('starter_island', surfaces(kind >= 0)))
    model.mesh('starter_island_far', surfaces(tops > island.SEA - .2))      # the sea hides its floor
    model.save(path)
