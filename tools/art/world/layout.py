"""Where everything on the island stands, written as a list for the game's scenes.

Positions are world units, yaw is in degrees and turns to the left. What stands on the ground takes its height from it.
"""
import json

from mathutils import Vector

import island
from glb import marks
from island import COAST, POND, SHOP, SHOP_YAW, by_the_shop, depth, ground
from shapes import place
from woodwork import DOCK_HALF, DOCK_LENGTH, DOCK_TOP

PROPS = 'art/exported/environment/props/'
DOCK = 2.6, -5.9

# model: (x, z, yaw, scale) of each; crowns must not hang over water that can be fished.
STANDING = {
    'tree_round': [(-9.8, 1.4, 20, 1.08), (-9.0, -3.4, 100, 1), (16.6, 3.0, 0, .95), (-8.0, -9.4, 10, .95), (-14.2, -10.2, 60, 1.1),
                   (-9.5, 8.6, 200, 1),
                   (8.6, 12.2, 80, .9)],
    'tree_tall': [(-12.6, 3.2, 0, 1), (12.6, 8.2, 40, .95), (-16.0, -6.2, 80, 1), (-5.9, 12.6, 120, 1.05), (-9.9, -14.9, 0, .9),
                  (-14.4, 7.2, 30, .85)],
    'tree_blossom': [(15.4, -6.3, 0, 1), (-6.9, -13.0, 50, .85), (-2.6, 14.2, 90, .8)],
    'bush_small': [(-8.3, -1.2, 0, 1), (13.4, -5.6, 30, .8), (-5.8, -9.0, 60, .8), (-6.4, -3.6, 90, .85), (5.6, 10.4, 0, 1),
                   (-13.0, .4, 10, 1), (10.0, -6.3, 0, .9)],
    'bush_wide': [(-7.9, 3.4, 20, 1), (4.1, 7.6, 0, .95), (-5.6, 8.7, 10, .95), (15.2, 5.2, 70, 1.1), (8.8, -6.2, 10, 1.05),
                  (-15.2, 9.0, 140, 1)],
    'rock_small': [(4.3, 3.1, 0, 1), (10.2, -4.1, 40, 1), (-1.7, -4.9, 80, .9), (4.9, -2.7, 120, .9), (-11.6, 11.2, 200, 1)],
    'rock_flat': [(14.9, 2.5, 10, .9), (-2.3, -6.5, 60, 1), (7.3, -7.2, 100, .9), (14.0, 14.4, 0, 1), (-12.0, 14.6, 30, 1.1),
                  (-15.6, 4.6, 60, .9)],
    'rock_tall': [(-2.5, -8.4, 0, 1), (7.9, -8.7, 70, 1), (18.5, -.1, 20, 1.05)],
    'signpost': [(2.35, 4.6, 178, 1)],
    'rowing_boat': [(-.5, -5.9, 58, 1)],
    'lamp': [(2.0, 14.4, 0, 1)],
    'bucket': [(4.3, -6.7, 0, 1)],
    'starfish_red': [(5.6, -6.0, 20, 1), (-6.0, 17.6, 0, 1)],
    'starfish_yellow': [(19.6, 6.4, 50, 1), (1.6, 18.8, 10, 1)],
    'shell': [(4.9, -5.4, 0, 1), (.9, -6.9, 40, 1), (3.9, 18.0, 0, 1.1), (18.9, 9.2, 70, 1), (-9.6, 16.2, 10, 1), (10.4, 17.2, 90, .9)],
    'flowers_white': [(-2.4, 6.6, 0, 1), (3.2, 8.9, 120, 1), (2.9, -.4, 60, .9), (-2.6, -1.9, 10, .9), (-12.2, -11.4, 0, 1),
                      (12.2, -7.0, 0, 1), (-10.8, 5.6, 0, 1), (10.6, 10.0, 0, 1)],
    'flowers_yellow': [(-3.3, 5.8, 40, .95), (6.8, 6.4, 0, 1), (-14.6, -7.8, 0, 1), (14.4, -8.4, 0, .9), (-7.0, 6.0, 0, .9),
                       (-.9, 13.2, 0, 1)],
}
BY_THE_SHOP = {'barrel': [(-2.95, 2.35, 0)], 'crate': [(3.15, 1.35, -12), (3.1, .45, 14)]}
AFLOAT = {
    'sea_rock_tall': [(-6.0, -25.0, 0, 1), (-30, 12, 60, 1.2), (-22.6, .4, 130, .8), (27, 22, 10, 1.1)],
    'sea_rock_low': [(-3.4, -26.2, 60, 1), (16.5, -17.5, 100, 1.1), (18.6, -18.7, 10, .7), (28.5, 19.5, 0, 1)],
    'islet': [(-30, -95, 0, 1), (-11, -106, 160, .55), (-95, 40, 40, .9), (70, 90, 100, 1)], 'lighthouse': [(24.5, -52, 0, 1.05)],
}
POND_PLANTS = {
    'reeds': [(5.9, -.9, 0, 1), (13.3, -1.0, 40, 1), (13.8, .2, 100, .95), (8.3, 4.2, 70, 1), (6.7, 3.7, 10, .85)],
    'lilies': [(8.2, -1.2, 0, 1), (11.7, 2.3, 150, 1.05)],
}
IN_THE_AIR = {'gull': [(5.5, 10.2, -24, 12), (8.3, 11.6, -27, -30), (-2, 12.5, -34, 40)]}
SAFE_POINTS = {'cove': (1, -4.4), 'east_beach': (19.2, 3), 'south_beach': (4, 18.2),
               'west_shore': (-19, 4), 'headland': (-12, -13), 'pond': (3.4, 5.6)}


def rounded(values):
    return [round(float(v), 3) for v in values]


def lamps(content, props):
    """Where light comes from at night, and how large its glow is beside that of a lantern."""
    found = []
    for prop in props:
        at = place(prop['position'], (0, prop['yaw'], 0), prop['scale'])
        for name, mark in marks(content / f"{prop['model']}.glb"):
            if name.startswith('light_'):
                found.append({'position': rounded(at @ Vector(mark)), 'glow': 5.5 if 'lighthouse' in prop['model'] else 1})
    return found


def make(content):
    props = []

    def put(model, x, y, z, yaw=0, scale=1):
        number = sum(p['model'] == PROPS + model for p in props) + 1
        props.append({'name': f'{model}_{number}', 'model': PROPS + model, 'position': rounded((x, y, z)), 'yaw': yaw, 'scale': scale})

    shop_floor = ground(*SHOP) - .02
    put('fishing_shop', SHOP[0], shop_floor, SHOP[1], SHOP_YAW)
    put('dock', DOCK[0], island.SEA, DOCK[1])
    for model, places in STANDING.items():
        for x, z, yaw, scale in places:
            put(model, x, ground(x, z), z, yaw, scale)
            reach = {'tree_round': 2.15, 'tree_tall': 1.75, 'tree_blossom': 1.9}.get(model, 0) * scale
            if reach and (depth(COAST, x, z) < reach or depth(POND, x, z) > -reach):
                raise SystemExit(f'{model} at ({x}, {z}) hangs over the water')
    for model, places in BY_THE_SHOP.items():
        for x, z, yaw in places:
            at = by_the_shop(x, z)
            put(model, at[0], ground(*at), at[1], SHOP_YAW + yaw)
    for model, places in AFLOAT.items():
        for x, z, yaw, scale in places:
            put(model, x, island.SEA, z, yaw, scale)
    for model, places in POND_PLANTS.items():
        for x, z, yaw, scale in places:
            put(model, x, island.POND_LEVEL, z, yaw, scale)
    for model, places in IN_THE_AIR.items():
        for x, y, z, yaw in places:
            put(model, x, y, z, yaw)
    put('grass_tufts', 0, 0, 0)
    put('lamp', DOCK[0] + 3.0, DOCK_TOP, DOCK[1] - 11.95, 180)

    low, high = island.POND_BOX
    keeper, area = by_the_shop(-.30, .86), by_the_shop(0, 3.2)
    result = {
        'spawn': {'position': rounded((island.SPAWN[0], ground(*island.SPAWN), island.SPAWN[1])), 'yaw': -10},
        'safe_points': [{'name': name, 'position': rounded((x, ground(x, z), z))} for name, (x, z) in SAFE_POINTS.items()],
        'water': {
            'pond': {'position': rounded(((low[0] + high[0]) / 2, island.POND_LEVEL, (low[1] + high[1]) / 2)), 'size': rounded(high - low)},
            'ocean': {'position': [0, island.SEA, 0], 'size': [600, 600]},
        },
        'shop': {
            'position': rounded((SHOP[0], shop_floor, SHOP[1])), 'yaw': SHOP_YAW,
            'keeper': {'position': rounded((keeper[0], shop_floor + .31, keeper[1])), 'yaw': SHOP_YAW},
            'interaction_area': {'position': rounded((area[0], shop_floor + 1.2, area[1])), 'yaw': SHOP_YAW, 'size': [5.2, 3, 2.8]},
        },
        'dock': {'position': rounded((DOCK[0], DOCK_TOP, DOCK[1])), 'yaw': 0, 'size': rounded((2 * DOCK_HALF, DOCK_LENGTH))},
        'lamps': lamps(content, props),
        'props': props,
    }
    path = content / 'world/starter_island_layout.json'
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(json.dumps(result, indent=2) + '\n')
