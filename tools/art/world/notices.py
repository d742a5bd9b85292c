"""The notice board tells in pictures how one walks, fishes and looks into one's box: with keys, or with a controller."""
from pathlib import Path

import numpy as np
from PIL import Image, ImageDraw

import island
import tiles
from prop import DARK_WOOD, POST, RED, TEAL, TRIM, Prop, hulled
from shapes import Shape, box, place, tube

CONTENT = Path(__file__).resolve().parents[3] / 'content'
WIDE, HIGH = 44, 66         # texels of a sheet: about a pixel each when one stands on the path
TILE = 256, 128             # what the sheets lie on: its sides are powers of two, as those of all tiles
INK, PAPER, SHADE, CORAL, OCEAN, STEEL, SHINE = (tiles.rgb(c) for c in ('28251f', 'f5eed9', 'c9b48c', 'dc5548', '238697', '7f949b', 'd7e2e2'))
LETTERS = {                 # bold, or their strokes are lost from afar
    'W': '##..#..## ##..#..## ##..#..## ##.###.## ######### .###.###. .##...##.', 'A': '..###.. .##.##. ##...## ##...## ####### ##...## ##...##',
    'S': '.#####. ##...## ##..... .#####. .....## ##...## .#####.', 'D': '#####.. ##..##. ##...## ##...## ##...## ##..##. #####..',
    'T': '###### ###### ..##.. ..##.. ..##.. ..##.. ..##..', 'B': '#####. ##..## ##..## #####. ##..## ##..## #####.',
    'X': '##..## ##..## .####. ..##.. .####. ##..## ##..##',
}
EYE = '....#####.... ..##.....##.. .#.........#. #...........# .#.........#. ..##.....##.. ....#####....'


def stamp(pen, marks, x, y, color='white'):
    pen.point([(x + i, y + j) for j, row in enumerate(marks.split()) for i, mark in enumerate(row) if mark == '#'], color)


def write(pen, text, x, y):
    """In the middle between both sides of x."""
    widths = [len(LETTERS[letter].split()[0]) + 1 for letter in text]
    for k, letter in enumerate(text):
        stamp(pen, LETTERS[letter], x - (sum(widths) - 1) // 2 + sum(widths[:k]), y)


def key(pen, text, x, y, half=6):
    pen.rounded_rectangle((x - half, y, x + half, y + 12), 2, INK)
    pen.line([(x - half + 1, y + 13), (x + half - 1, y + 13)], SHADE)
    write(pen, text, x, y + 3)


def eye(pen, x, y):
    stamp(pen, EYE, x, y, INK)
    pen.rectangle((x + 5, y + 2, x + 7, y + 4), OCEAN)


def walking_keys(pen):
    for text, x, y in (('W', 21, 35), ('A', 7, 50), ('S', 21, 50), ('D', 35, 50)):
        key(pen, text, x, y)


def mouse(pen):
    """Its left button is for the rod, and the right one turns the view."""
    pen.rounded_rectangle((5, 36, 26, 63), 9, 'white', INK, 2)
    for first, left, color in ((180, 7, CORAL), (270, 16, OCEAN)):
        pen.pieslice((6, 37, 25, 56), first, first + 90, color)
        pen.rectangle((left, 46, left + 8, 48), color)
    pen.line([(15, 37), (15, 49)], INK, 2)
    pen.line([(6, 49), (25, 49)], INK, 2)
    eye(pen, 29, 39)


def tab_key(pen):
    key(pen, 'TAB', 21, 43, 13)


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
    """The right shoulder is for the rod, and the stick below it turns the view."""
    pen.rounded_rectangle((5, 38, 16, 44), 3, STEEL, INK)
    pen.rounded_rectangle((26, 36, 38, 45), 3, CORAL, INK)
    pen.polygon([(6, 42), (37, 42), (41, 58), (38, 62), (34, 61), (29, 54), (14, 54), (9, 61), (5, 62), (2, 58)], SHINE, INK)
    pen.ellipse((9, 45, 15, 51), STEEL)
    pen.ellipse((28, 45, 34, 51), OCEAN)
    eye(pen, 15, 57)


def four_buttons(pen):
    """The left one of them."""
    for x, y in ((21, 40), (31, 50), (21, 60), (11, 50)):
        is_wanted = x == 11
        half = 6 if is_wanted else 4
        pen.ellipse((x - half, y - half, x + half, y + half), CORAL if is_wanted else SHINE, INK)
    write(pen, 'X', 11, 47)


def sheets(*drawings):
    """One beside the other: an icon of the game, and below it what to press."""
    picture = Image.new('RGB', TILE, PAPER)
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


def island_map():
    """As somebody sees it who stands by the pond and looks inland, with all that is worth a walk."""
    wide, high, scale = 3 * WIDE, HIGH, 1.42
    x, z = np.meshgrid((wide / 2 - np.arange(wide) - .5) / scale + 1, (np.arange(high) + .5 - high / 2) / scale + 1)
    z = z[::-1]
    inland = island.depth(island.COAST, x, z)
    shades = np.select([inland > -.6, inland > -2.5], [2, 1], 0)
    for shade, loop in ((3, island.MEADOW), (4, island.HEADLAND), (4, island.KNOLL), (0, island.POND)):
        shades[island.inside(loop, x, z) & (inland > 0)] = shade
    shades[(island.path_distance(x, z) < .7) & (shades == 3)] = 5
    picture = tiles.picture(shades, ['45b3b8', '7fd0c8', 'f8d69a', '8fbf62', '6f9f52', 'dfc397']).convert('RGB')
    pen = ImageDraw.Draw(picture)

    def at(x, z):
        return round(wide / 2 - (x - 1) * scale), round(high / 2 - (z - 1) * scale)
    for (x, z), (to_x, to_z) in (((2.6, -6), (2.6, -18)), ((19.3, 5), (26, 5))):
        pen.line([at(x, z), at(to_x, to_z)], tiles.rgb(DARK_WOOD), 2)
    for x, z, color in ((12.3, -8.3, 'ffa23c'), (13.2, 14.3, RED), (-13.6, 12.9, TEAL), (-6.4, 18.5, DARK_WOOD), (-11.6, -16.4, TRIM), (-19.6, 2.2, TRIM)):
        x, z = at(x, z)
        pen.ellipse((x - 2, z - 2, x + 2, z + 2), tiles.rgb(color), INK)
    x, z = at(*island.SHOP)
    pen.rectangle((x - 3, z - 1, x + 3, z + 3), PAPER, INK)
    pen.polygon([(x - 5, z - 1), (x, z - 5), (x + 5, z - 1)], CORAL, INK)
    for name, place in (('ui/icons/pictograms/lighthouse', (-1, 33)), ('art/exported/fish/marlin_blue', (103, 1))):
        drawn = Image.open(CONTENT / f'{name}.png').convert('RGBA')
        picture.paste(drawn, place, drawn)
    tile = Image.new('RGB', TILE, PAPER)
    tile.paste(picture)
    return tile


def lay_sheet(prop, picture, part, at, w, h):
    """part: which one of how many that lie beside each other in the picture."""
    sheet = Shape([(-w, -h, 0), (w, -h, 0), (w, h, 0), (-w, h, 0)], [(0, 1, 2, 3)])
    across, down = sheet.points[:, 0] / w / 2 + .5, .5 - sheet.points[:, 1] / h / 2
    places = np.stack([(part[0] + across) / part[1], down], 1) * (3 * WIDE / TILE[0], HIGH / TILE[1])
    prop.lay(sheet, prop.part, picture, places[sheet.triangles], at)


def notice_board():
    """Low and leaning, as the camera looks down on it. The game shows the sheets for what somebody plays with. On the
    other side there is a map."""
    prop, w, h = Prop('notice_board'), .44, .66
    for z, turn in ((.5, 0), (-.5, 180)):
        lean = place((0, .86, z), (0, turn, 0)) @ place(rotation=(-42, 0, 0))
        prop.part = prop.name
        prop.add(box(2.92, 1.46, .07), DARK_WOOD, lean)
        prop.add(box(3.08, .1, .12), TRIM, lean @ place((0, -.75, .01)))
        for s in (-1, 1):
            prop.add(tube([(s * 1.42, 1.4, 0), (s * 1.42, -.25, 3 * z)], [.06, .06], 5, round_ends=False), POST)
        if turn:
            lay_sheet(prop, island_map(), (0, 1), lean @ place((0, 0, .045)), 3 * w, h)
            continue
        for prop.part, drawings in (('keys', (walking_keys, mouse, tab_key)), ('controller', (stick, controller, four_buttons))):
            picture = sheets(*drawings)
            for i, tilt in enumerate((1.5, -1, .7)):
                lay_sheet(prop, picture, (i, 3), lean @ place((.94 * (i - 1), 0, .045), (0, 0, tilt)), w, h)
    prop.part = prop.name
    prop.add(box(3.08, .12, .2), TRIM, place((0, 1.42, 0)))
    prop.solid(hulled([(x, y, z) for x in (-1.47, 1.47) for y, z in ((1.44, .04), (1.44, -.04), (.35, 1.02), (.35, -1.02), (-.2, 1.02), (-.2, -1.02))]))
    return prop.turned()
