"""Small things: on the beach, in the air and in the hand."""
import math

import numpy as np

from prop import CREAM, DARK_WOOD, INK, METAL, RED, Prop, sheet
from shapes import Shape, ball, box, lathe, place, tube


def starfish(name, color):
    prop = Prop(name)
    points = [(0, .06, 0)]
    for i in range(10):
        a, far = i * math.pi / 5, .10 if i % 2 else .21
        points.append((math.sin(a) * far, .005, math.cos(a) * far))
    prop.add(Shape(points, [(0, 1 + i, 1 + (i + 1) % 10) for i in range(10)]), color, bend=60)
    return prop


def shell():
    prop = Prop('shell')
    prop.add(ball(7, 4, (.08, .045, .065)), 'f6dccb', bend=60)
    return prop


def gull():
    """Hangs in the air with its wings spread."""
    prop = Prop('gull')
    wings = [(0, 0, -.18), (0, 0, .22), (.55, .22, -.05), (.50, .20, .14), (1.15, .05, .10), (-.55, .22, -.05), (-.50, .20, .14),
             (-1.15, .05, .10)]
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
