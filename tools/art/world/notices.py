"""The notice board tells in pictures how one walks, fishes and looks into one's box: with keys, or with a controller."""
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

import tiles
from prop import DARK_WOOD, POST, TRIM, Prop, hulled
from shapes import Shape, box, place, tube

CONTENT = Path(__file__).resolve().parents[3] / 'content'
WIDE, HIGH = 44, 66         # texels of a sheet: about a pixel each when one stands on the path
INK, PAPER, SHADE, CORAL, STEEL, SHINE = (tiles.rgb(c) for c in ('28251f', 'f5eed9', 'c9b48c', 'dc5548', '7f949b', 'd7e2e2'))
LETTERS = {
    'W': '#...# #...# #...# #.#.# #.#.# ##.## #...#', 'A': '.###. #...# #...# ##### #...# #...# #...#',
    'S': '.#### #.... #.... .###. ....# ....# ####.', 'D': '####. #...# #...# #...# #...# #...# ####.',
    'T': '##### ..#.. ..#.. ..#.. ..#.. ..#.. ..#..', 'B': '####. #...# #...# ####. #...# #...# ####.',
    'X': '#...# #...# .#.#. ..#.. .#.#. #...# #...#',
}


def write(pen, text, x, y):
    for k, letter in enumerate(text):
        rows = LETTERS[letter].split()
        pen.point([(x + 6 * k + i, y + j) for j, row in enumerate(rows) for i, mark in enumerate(row) if mark == '#'], 'white')


def key(pen, text, x, y):
    wide = 6 * len(text) + 7
    pen.rounded_rectangle((x, y, x + wide - 1, y + 12), 2, INK)
    pen.line([(x + 1, y + 13), (x + wide - 2, y + 13)], SHADE)
    write(pen, text, x + 4, y + 3)


def walking_keys(pen):
    for text, x, y in (('W', 16, 35), ('A', 1, 50), ('S', 16, 50), ('D', 31, 50)):
        key(pen, text, x, y)


def mouse(pen):
    """Its left button is the one."""
    pen.rounded_rectangle((11, 36, 32, 63), 9, 'white', INK, 2)
    pen.pieslice((12, 37, 31, 56), 180, 270, CORAL)
    pen.rectangle((13, 46, 20, 48), CORAL)
    pen.line([(21, 37), (21, 49)], INK, 2)
    pen.line([(12, 49), (31, 49)], INK, 2)


def tab_key(pen):
    key(pen, 'TAB', 9, 43)


def stick(pen):
    """The left one, and four ways to go."""
    x, y = 21, 50
    pen.ellipse((x - 7, y - 7, x + 8, y + 8), STEEL, INK, 2)
    pen.ellipse((x - 3, y - 4, x + 2, y + 1), SHINE)
    for dx, dy in ((1, 0), (-1, 0), (0, 1), (0, -1)):
        tip, foot = 14, 10
        middle = x + .5 + dx * foot, y + .5 + dy * foot
        pen.polygon([(x + .5 + dx * tip, y + .5 + dy * tip), (middle[0] + dy * 4, middle[1] + dx * 4), (middle[0] - dy * 4, middle[1] - dx * 4)], CORAL)


def controller(pen):
    """From the front: the right shoulder is the one."""
    pen.rounded_rectangle((5, 38, 16, 44), 3, STEEL, INK)
    pen.rounded_rectangle((26, 36, 38, 45), 3, CORAL, INK)
    pen.polygon([(6, 42), (37, 42), (41, 58), (38, 62), (34, 61), (29, 54), (14, 54), (9, 61), (5, 62), (2, 58)], SHINE, INK)
    pen.ellipse((9, 45, 15, 51), STEEL)
    pen.ellipse((28, 45, 34, 51), STEEL)


def four_buttons(pen):
    """The left one of them."""
    for x, y in ((21, 40), (31, 50), (21, 60), (11, 50)):
        is_wanted = x == 11
        half = 6 if is_wanted else 4
        pen.ellipse((x - half, y - half, x + half, y + half), CORAL if is_wanted else SHINE, INK)
    write(pen, 'X', 9, 47)


def sheets(*drawings):
    """One beside the other: an icon of the game, and below it what to press."""
    picture = Image.new('RGB', (3 * WIDE, HIGH), PAPER)
    icons = 'ui/icons/pictograms/profile', 'art/exported/items/basic_fishing_rod', 'ui/icons/pictograms/inventory'
    for i, (icon, draw) in enumerate(zip(icons, drawings)):
        sheet = Image.new('RGB', (WIDE, HIGH), PAPER)
        pen = ImageDraw.Draw(sheet)
        pen.rectangle((0, HIGH - 1, WIDE, HIGH), SHADE)
        drawn = Image.open(CONTENT / f'{icon}.png').convert('RGBA')
        sheet.paste(drawn, (6, 1), drawn)
        draw(pen)
        picture.paste(sheet, (i * WIDE, 0))
    return picture


def notice_board():
    """Low and leaning back, as the camera looks down on it. The game shows the sheets for what somebody plays with."""
    prop, w, h = Prop('notice_board'), .44, .66
    lean = place((0, .98, 0), (-42, 0, 0))
    prop.add(box(2.94, 1.46, .07), DARK_WOOD, lean)
    for y in (-.75, .75):
        prop.add(box(3.08, .1, .12), TRIM, lean @ place((0, y, .01)))
    for s in (-1, 1):
        prop.add(tube([(s * 1.1, -.3, -.05), (s * 1.1, .95, -.05)], [.09, .09], 6, round_ends=False), POST)
    for prop.part, drawings in (('keys', (walking_keys, mouse, tab_key)), ('controller', (stick, controller, four_buttons))):
        picture = sheets(*drawings)
        for i, turn in enumerate((1.5, -1, .7)):
            sheet = Shape([(-w, -h, 0), (w, -h, 0), (w, h, 0), (-w, h, 0)], [(0, 1, 2, 3)])
            across, down = sheet.points[:, 0] / w / 2 + .5, .5 - sheet.points[:, 1] / h / 2
            places = np.stack([(i + across) / 3, down], 1)
            prop.lay(sheet, prop.part, picture, places[sheet.triangles], lean @ place((.94 * (i - 1), 0, .045), (0, 0, turn)))
    face = [(x, y, .04) for x in (-1.47, 1.47) for y in (-.73, .73)]
    solid = Shape(face, []).moved(lean).points
    prop.solid(hulled([*solid, *(solid * (1, 0, 1) - (0, .2, 0))]))
    return prop.turned()
