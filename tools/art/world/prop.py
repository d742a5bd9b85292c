"""What stands on the island is put together from shapes, plain colours and painted tiles."""
from dataclasses import dataclass

import numpy as np

import tiles
from glb import Model
from shapes import Shape, creased, face_normals, hull, join, lathe, openness, packed, place, shared_planes, tube, unit

CREAM, INK, METAL, RED, GOLD, TEAL = 'f5eed9', '28251f', '3c4a50', 'd9604a', 'e8a13c', '238697'
TRIM, POST, DARK_WOOD = 'cda06c', '8f8070', '7a4f34'
SHADED_FROM_FARTHEST = 4     # as the shader has it


@dataclass
class Piece:
    """Normals, places in the picture and colours are kept for each corner of each triangle."""
    material: str
    image: object
    shape: Shape
    normals: np.ndarray
    pictures: np.ndarray
    colors: np.ndarray
    shaded_from: float | np.ndarray = 0
    part: str = ''


class Prop:
    """Collects pieces by material. Plain colours share one material and stand in the points themselves."""

    def __init__(self, name):
        self.name = self.part = name      # what is added belongs to this part; the game can move or hide each
        self.pieces, self.solids, self.marks = [], [], []

    def add(self, shape, color, at=None, bend=40, material='paint'):
        """color: a hex colour, or a list with one for each triangle."""
        shape = shape.moved(at) if at else shape
        color = [color] * len(shape.triangles) if isinstance(color, str) else color
        shades = {c: tiles.linear(c) for c in set(color)}
        colors = np.repeat(np.array([shades[c] for c in color])[:, None], 3, 1)
        self.pieces.append(Piece(material, None, shape, creased(shape, bend), np.zeros((len(colors), 3, 2)), colors, part=self.part))

    def cover(self, shape, material, image, at=None, along=(1, 0, 0), size=2.0, bend=40):
        """Lays a tile over the shape, its rows along one of the shape's own axes."""
        along = np.array(along, float)
        normals, corners = unit(face_normals(shape.points, shape.triangles)), shape.points[shape.triangles]
        across = np.eye(3)[np.argmin(np.abs(normals) + along * 9, 1)]
        self.lay(shape, material, image, np.stack([corners @ along, -(corners * across[:, None]).sum(2)], 2) / size, at, bend)

    def lay(self, shape, material, image, pictures, at=None, bend=40, normals=None, shaded_from=0):
        """Lays a tile over the shape; pictures says where in it each corner lies.
        Nothing nearer than shaded_from throws a shadow on it: so a crown throws none on itself."""
        shape = shape.moved(at) if at else shape
        normals = creased(shape, bend) if normals is None else normals
        self.pieces.append(Piece(material, image, shape, normals, pictures, np.ones((len(pictures), 3, 3)), shaded_from, self.part))

    def upward(self):
        """The shape added last takes the light of the ground it stands on, as thin plants do."""
        self.pieces[-1].normals[:] = 0, 1, 0

    def swaying(self, foot=0):
        """The wind moves everything that was added, the more the higher it reaches above its foot."""
        for piece in self.pieces:
            height = piece.shape.points[piece.shape.triangles][..., 1:2] - foot
            piece.shaded_from = np.clip(height * 2, 0, SHADED_FROM_FARTHEST / 2)

    def solid(self, shape, at=None):
        """What a walker bumps into; it is not drawn."""
        self.solids.append(shape.moved(at) if at else shape)

    def turned(self):
        """Looks the other way: for what was built with its front towards +z."""
        half = np.array([-1, 1, -1])
        for piece in self.pieces:
            piece.shape = Shape(piece.shape.points * half, piece.shape.triangles, piece.shape.normals * half)
            piece.normals = piece.normals * half
        self.solids = [Shape(s.points * half, s.triangles) for s in self.solids]
        self.marks = [(name, at * half) for name, at in self.marks]
        return self

    def check(self, part):
        """Painted faces differ by their colours, tiled ones always."""
        mine = [piece for piece in self.pieces if piece.part == part]
        looks = np.concatenate([piece.colors[:, 0] + (i if piece.image else 0) for i, piece in enumerate(mine, 1)])
        wrong = shared_planes(join([piece.shape for piece in mine]), looks)
        if wrong:
            raise SystemExit(f'{part} flickers at {np.round(wrong, 2).tolist()}')

    def save(self, folder, shade=.6):
        """shade: how much darker the creases are than open faces."""
        for part in {piece.part for piece in self.pieces}:
            self.check(part)
        everything = [join([piece.shape for piece in self.pieces])]
        for piece in self.pieces:
            light = 1 - shade * (1 - openness(piece.shape.points, piece.shape.normals, everything, .5, 24)) if shade else 1
            piece.colors = piece.colors * np.broadcast_to(light, len(piece.shape.points))[piece.shape.triangles][..., None]
            near = np.broadcast_to(1 - piece.shaded_from / SHADED_FROM_FARTHEST, (len(piece.colors), 3, 1))
            piece.colors = np.concatenate([piece.colors, near], 2)
        model, count = Model(), 0
        for part in dict.fromkeys(piece.part for piece in self.pieces):
            surfaces = []
            for material in dict.fromkeys(piece.material for piece in self.pieces if piece.part == part):
                mine = [piece for piece in self.pieces if (piece.part, piece.material) == (part, material)]
                normals, pictures, colors = (np.concatenate([getattr(p, k) for p in mine]) for k in ('normals', 'pictures', 'colors'))
                corners = np.concatenate([p.shape.points[p.shape.triangles] for p in mine])
                image = mine[0].image
                attributes, triangles = packed(corners, normals, pictures if image else None, colors)
                surfaces.append((attributes, triangles, model.material(material, image)))
                count += len(triangles)
            model.node(part, mesh=model.mesh(part, surfaces))
        if self.solids:
            solid = join(self.solids)
            flat = np.repeat(unit(face_normals(solid.points, solid.triangles))[:, None], 3, 1)
            attributes, triangles = packed(solid.points[solid.triangles], flat)
            model.node('collision', mesh=model.mesh('collision', [(attributes, triangles, model.material('collision'))]))
        for name, at in self.marks:
            model.node(name, translation=[float(x) for x in at])
        model.save(folder / f'{self.name}.glb')
        print(f'{self.name}: {count} triangles')


def sheet(points, faces):
    """Something thin that is seen from both sides."""
    one = Shape(points, faces)
    return Shape(np.concatenate([one.points] * 2), np.concatenate([one.triangles, one.triangles[:, ::-1] + len(one.points)]))


def hulled(points):
    return Shape(points, hull(points))


def glow(prop, shape, at=None):
    """Glass that shines when the lamps are lit: a material of its own."""
    prop.add(shape, 'ffe9a8', at, material='glow')


def lantern(prop, at, hang):
    """Hangs so far below what holds it."""
    x, y, z = at
    prop.add(lathe([(.03, .32), (.15, .20)], 6), METAL, place(at))
    glow(prop, lathe([(.11, .20), (.12, 0), (.08, -.04)], 6), place(at))
    prop.add(tube([(x, y + .3, z), (x, y + .3 + hang, z)], [.02, .02], 4, round_ends=False), METAL)
    prop.marks.append((f'light_{len(prop.marks) + 1}', (x, y + .08, z)))
