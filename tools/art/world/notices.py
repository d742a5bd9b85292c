"""The notice board tells in pictures how one walks, fishes and looks into one's box."""
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

import tiles
from prop import DARK_WOOD, POST, TRIM, Prop
from shapes import Shape, box, place, tube

CONTENT = Path(__file__).resolve().parents[3] / 'content'
WIDE, HIGH = 36, 54         # texels of a sheet
INK, PAPER, SHADE, CORAL = (tiles.rgb(c) for c in ('28251f', 'f5eed9', 'c9b48c', 'dc5548'))
SIGNS = {
    'W': '#...# #...# #.#.# #.#.# .#.#.', 'A': '.###. #...# ##### #...# #...#', 'S': '.#### #.... .###. ....# ####.',
    'D': '####. #...# #...# #...# ####.', 'tab': '..#...# ...#..# ####### ...#..# ..#...#',
}


def key(pen, sign, x, y):
    rows = SIGNS[sign].split()
    pen.rectangle((x, y, x + len(rows[0]) + 3, y + 8), INK)
    pen.point([(x + 2 + i, y + 2 + j) for j, row in enumerate(rows) for i, mark in enumerate(row) if mark == '#'], 'white')


def keys(pen):
    for sign, x, y in (('W', 13, 34), ('A', 3, 44), ('S', 13, 44), ('D', 23, 44)):
        key(pen, sign, x, y)


def mouse(pen):
    """Its left button is the one."""
    pen.rounded_rectangle((11, 34, 24, 52), 5, 'white', INK)
    pen.rounded_rectangle((11, 34, 17, 42), 4, CORAL, INK)
    pen.line([(17, 35), (17, 42), (12, 42), (23, 42)], INK)


def sheets():
    """One beside the other: an icon of the game, and below it what to press."""
    picture = Image.new('RGB', (3 * WIDE, HIGH), PAPER)
    for i, (icon, draw) in enumerate([('ui/icons/pictograms/profile', keys), ('art/exported/items/basic_fishing_rod', mouse),
                                      ('ui/icons/pictograms/inventory', lambda pen: key(pen, 'tab', 12, 39))]):
        sheet = Image.new('RGB', (WIDE, HIGH), PAPER)
        pen = ImageDraw.Draw(sheet)
        pen.rectangle((0, HIGH - 1, WIDE, HIGH), SHADE)
        drawn = Image.open(CONTENT / f'{icon}.png').convert('RGBA')
        sheet.paste(drawn, (2, 1), drawn)
        draw(pen)
        picture.paste(sheet, (i * WIDE, 0))
    return picture


def notice_board():
    """Low and leaning back, as the camera looks down on it."""
    prop, picture = Prop('notice_board'), sheets()
    lean = place((0, .86, 0), (-42, 0, 0))
    prop.add(box(1.86, .96, .07), DARK_WOOD, lean)
    for y in (-.5, .5):
        prop.add(box(1.98, .09, .12), TRIM, lean @ place((0, y, .01)))
    for s in (-1, 1):
        prop.add(tube([(s * .7, -.3, -.05), (s * .7, .84, -.05)], [.08, .08], 6, round_ends=False), POST)
    w, h = .28, .42
    for i, turn in enumerate((2, -1.5, 1)):
        sheet = Shape([(-w, -h, 0), (w, -h, 0), (w, h, 0), (-w, h, 0)], [(0, 1, 2, 3)])
        across, down = sheet.points[:, 0] / w / 2 + .5, .5 - sheet.points[:, 1] / h / 2
        places = np.stack([(i + across) / 3, down], 1)
        prop.lay(sheet, 'notices', picture, places[sheet.triangles], lean @ place((.6 * (i - 1), 0, .045), (0, 0, turn)))
    prop.solid(box(1.9, 1.5, .6), place((0, .45, 0)))
    return prop.turned()
