"""How deep the water is, as a picture: the sea's colours and the foam around everything that stands in it follow from it."""
import math

import numpy as np
from PIL import Image

import island
import layout

CENTRE, SPAN, TEXELS = (0, -20), 104, 512       # the square of the world that the picture covers
ABOVE, BELOW = .5, 4.0                          # black is so far above the water, white so deep
# Half the width and depth of each at sea level.
WAIST = {'sea_rock_tall': (1.86, 1.56), 'sea_rock_low': (1.12, .93), 'lighthouse': (5.4, 3.9)}


def make(path):
    at = (np.arange(TEXELS) + .5) / TEXELS * SPAN - SPAN / 2
    x, z = np.meshgrid(at + CENTRE[0], at + CENTRE[1])
    depth = island.water_level(x, z) - island.height(x, z)
    for model, (wide, deep) in WAIST.items():
        for rock_x, rock_z, yaw, scale in layout.AFLOAT[model]:
            a, dx, dz = math.radians(yaw), x - rock_x, z - rock_z
            far = np.hypot((dx * math.cos(a) - dz * math.sin(a)) / wide, (dx * math.sin(a) + dz * math.cos(a)) / deep) / scale
            depth = np.minimum(depth, (far - 1) * min(wide, deep) * scale * 1.1)
    grey = np.clip((depth + ABOVE) / (ABOVE + BELOW), 0, 1) * 255
    Image.fromarray(grey.round().astype('u1')).save(path, optimize=True)
