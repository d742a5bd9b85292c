"""What can be bought, carried and used: for every item a function of its id."""
import sys

from icon_kit import *
from pix import drawer_of, names_in, save


def basic_fishing_rod():
    icon = Icon()
    icon.put((COLUMN == 29) & (ROW > 2) & (ROW < 20), STEEL, 2)      # one pixel thin, but on an odd column
    pole, _, light = tube([(8, 23), (18, 12), (29, 2.4)], 2.6, 1.7)
    icon.part(pole, WOOD, np.where(light > 0, 4, 2), 1)
    grip, _, light = tube([(3.6, 28), (11, 20)], 3.8)
    icon.part(grip, WOOD, rounded(light, 2, 4.9))
    icon.part(disc(15, 23, 5), STEEL, np.where(X + Y < 38, 4, 3))
    icon.put(disc(15, 23, 1.4), STEEL, 0)
    icon.part(disc(27.5, 22.6, 4.2), CORAL, np.where(Y < 22.6, 2, 5), 1)
    return icon


def art_kit():
    icon = Icon()
    palette = blob((2, 17), (6, 8), (17, 4), (28, 9), (30, 18), (25, 21), (21, 20), (20, 24), (16, 28), (7, 26))
    icon.part(palette, WOOD, np.where(X + Y < 26, 4, 3))
    for x, y, ramp, shade in ((9, 14, CORAL, 2), (15, 9.5, SUN, 3), (22.5, 11, LEAF, 2), (9.5, 21, OCEAN, 2)):
        icon.put(disc(x, y, 2.8), ramp, shade)
    return icon


def worms():
    icon = Icon()
    for radius, *points in ((4.2, (20, 29), (20, 19), (25, 13), (24, 6), (18, 4)), (4.4, (12, 30), (13, 22), (8, 17), (4.6, 12))):
        body, along, light = tube(points, radius, radius - .4)
        shade = rounded(light, 1.6, 4.9) - (along % 5 < 1.4) + ((along > 10) & (along < 15))
        icon.part(body, WORM, np.clip(shade, 1, 5))
    soil = blob((1, 32, 1), (2, 27), (7, 23.4), (12, 25), (17, 22.4), (24, 24), (30, 27.6), (31, 32, 1))
    icon.part(soil, SOIL, np.where(Y < 25.6 + (X - 8) * .14, 3, 2))
    icon.dots(6, 28, "11....11....11 ...........11", **{"1": SOIL[1]})
    return icon


def snails():
    icon = Icon()
    for x, y in ((3.5, 14.5), (9.5, 14)):
        icon.part(disc(x, y, 2.6) | box(int(x), int(y) + 1, int(x) + 2, 23), SOIL, 4, 1)
    body = blob((1, 28, 1), (3, 22), (6, 20), (9, 23), (14, 25), (26, 25), (31, 29.6, 1), (3, 30.6, 1))
    icon.part(body, SOIL, np.where(Y < 27, 4, 3))
    turn, reach = np.arctan2(Y - 15, X - 19.5), np.hypot(X - 19.5, Y - 15)
    icon.part(disc(19.5, 15, 11.4), SHELL, np.where(X + Y < 29, 4, np.where(X + Y < 42, 3, 2)))
    icon.put(((reach - turn * 1.15) % 7.2 < 2) & (reach < 8.6) & (reach > 1), SHELL, 1)
    return icon


def shrimp():
    icon = Icon()
    feeler = stroke([(5, 12), (5, 6), (10, 3), (15, 3), (22, 3)], 1.1)
    legs = box(9, 15, 11, 21) | box(13, 15, 15, 20) | box(17, 15, 19, 19)
    icon.put(feeler | legs, CORAL, 0)
    fan = blob((18, 25, 1), (12, 22.6), (6, 21.8, 1), (8, 26.4), (5, 31.4, 1), (13, 31.6), (19, 30, 1))
    icon.part(fan, CORAL, np.where(ROW < 27, 3, 2))
    body, along, light = tube([(7, 12), (16, 9.6), (25, 12), (27.4, 19), (24, 25.6), (17, 27.4)], 5.6, 3)
    icon.part(body, CORAL, rounded(light, 1.8, 4.9) - ((along % 5 < 1.3) & (along > 8)))
    icon.dots(6, 10, "kk kk", k=EYE)
    return icon


def squid_chunks():
    """Two rings, and the end of an arm."""
    icon = Icon()
    arm, _, light = tube([(11, 11), (17, 4.6), (25, 4), (28.4, 9.4), (24, 12.6)], 3.8, 2)
    icon.part(arm, VIOLET, rounded(light, 2, 4.9), 1)
    for x, y in ((22, 20.5), (9.6, 17)):
        icon.part(disc(x, y, 9.6, 6.6) | disc(x, y + 4, 9.6, 6.6), VIOLET, np.where(X < x - 3, 3, 2))
        icon.put(disc(x, y, 8, 5), VIOLET, np.where(X + Y < x + y, 5, 4))
        icon.put(disc(x, y, 4.4, 2.4), VIOLET, 0)
    return icon


def whole_anchovy():
    """Slim and silver, all eye and mouth."""
    icon = Icon()
    icon.part(blob((20, 16, 1), (28, 7.5, 1), (31.8, 8.5, 1), (29, 16), (31.8, 23.5, 1), (28, 24.5, 1)), FISH, 3)
    body = blob((0, 16), (4, 10.4), (12, 9), (20, 11.6), (26, 15), (26, 17), (20, 20.6), (12, 23), (4, 21.6))
    icon.part(body, FISH, np.where(Y < 13, 2, np.where(Y < 15, 3, np.where(Y < 19, 5, 4))))
    icon.dots(4, 13, "kkkk kwkk kkkk .kk.", k=EYE, w="ffffff")
    icon.dots(11, 13, "k. .k .k .k k.", k=FISH[1])
    return icon


def whole_sardine():
    """Plump, spotted, and already used to the tin."""
    icon = Icon()
    icon.part(box(0, 5, 32, 28, 4), SUN, np.where(X + Y < 20, 4, np.where(ROW < 24, 3, 2)))
    icon.put(box(3, 8, 29, 24, 2), FISH, 0)
    for y in (9, 17):
        fish = blob((4, y + 3), (8, y), (16, y - .4), (26, y, 1), (26, y + 6, 1), (16, y + 6.4), (8, y + 6))
        icon.put(fish, FISH, np.where(ROW < y + 3, 3, 5))
        icon.dots(7, y + 1, "kk kk", k=EYE)
        icon.dots(11, y + 1, "k. .k .k k.", k=FISH[1])
    rolled_lid = icon.part(box(19, 2, 28, 31, 2), SUN, np.where(COLUMN < 23, 5, 3))
    icon.put(rolled_lid & (COLUMN == 25), SUN, 2)
    return icon


def luminous_roe():
    """A heap of eggs, somebody in each."""
    icon = Icon()
    for x, y in ((15.5, 8), (9.5, 16), (21.5, 16), (5.5, 25), (15.5, 25), (25.5, 25)):
        icon.part(disc(x, y, 6), ROE, np.where(disc(x - 1.4, y - 1.4, 3.8), 4, 3))
        icon.dots(int(x) - 3, int(y) - 3, "ww. w..", w=ROE[5])
        icon.dots(int(x), int(y), "kk kk", k=ROE[0])
    for x, y in ((2, 6), (25, 3)):
        icon.dots(x, y, "..l.. ..l.. llwll ..l.. ..l..", l=SUN[3], w=SUN[5])
    return icon


def coffee():
    icon = Icon()
    handle = stroke([(22, 14), (28, 15), (28, 22), (21, 24)], 2.6)
    icon.part(handle & (X > 21), PAPER, 3)
    cup = blob((4, 11, 1), (24, 11, 1), (23, 25), (19, 30.5, 1), (9, 30.5, 1), (5, 25))
    icon.part(cup, PAPER, np.where(X < 10, 5, np.where(X < 18, 4, 3)))
    icon.put(cup & (ROW >= 19) & (ROW < 24) & (X > 6) & (X < 22), OCEAN, np.where(X < 10, 3, 2))
    icon.part(disc(14, 12.5, 10, 4.4), PAPER, 4)
    icon.put(disc(14, 12.6, 8, 2.6), WOOD, np.where(X + Y < 24, 3, 2))
    for x in (10, 17):
        steam = stroke([(x, 7.5), (x + 1.6, 5.5), (x - .6, 3.4), (x + 1, .8)], 1.1)
        icon.put(steam, MIST, np.where(shifted(steam, 1, 0), 2, 4))
    return icon


def energy_drink():
    icon = Icon()
    icon.part(box(8, 2, 24, 31, 2), OCEAN, np.where(X < 13, 4, np.where(X < 19, 3, 2)))
    icon.put(box(10, 4, 22, 6), MIST, 4)
    icon.part(blob((18, 8, 1), (11, 18, 1), (15, 18, 1), (13, 27, 1), (21, 15, 1), (17, 15, 1)), SUN, 4, 1)
    return icon


def snack():
    icon = Icon()
    biscuit = blob((3, 14), (8, 5), (16, 3), (25, 6), (29, 14), (27, 24), (17, 29), (7, 25))
    icon.part(biscuit, WOOD, np.where(X + Y < 27, 4, 3))
    for x, y in ((9, 11), (17, 8), (22, 14), (11, 19), (18, 21)):
        icon.put(disc(x + .5, y + .5, 2.1), WOOD, 1)
    icon.put((disc(26.6, 8.4, 8) | disc(21.6, 3.4, 5.2)) & icon.mask, WOOD, 0)
    icon.cut(disc(27, 8, 6) | disc(22, 3, 3.4))
    return icon


def fish_finder():
    icon = Icon()
    icon.part(box(2, 4, 30, 25, 3), STEEL, np.where(Y < 9, 4, 3))
    icon.put(box(6, 8, 26, 21), OCEAN, 1)
    bed = 19 - 2 * np.sin(X / 3.4) - (X - 16) * .08
    icon.put((Y > bed) & box(6, 8, 26, 21), OCEAN, np.where(Y < bed + 1.5, 4, 2))
    icon.dots(9, 9, "...ggggg....g .gggggggg..gg ggggggggggggg ggkgggggggggg ggggggggggggg .gggggggg..gg ...ggggg....g",
              g=SUN[4], k=OCEAN[0])
    icon.part(box(12, 24, 20, 30), STEEL, 2, 1)
    return icon


def no_bait():
    """A bare hook; the cross alone would look like a button that closes something."""
    icon = Icon()
    icon.put(stroke([(17, 7), (17, 21), (12, 27), (6, 23), (6, 18)], 1.5), OCEAN, 1)
    icon.put(blob((6, 14, 1), (3, 20, 1), (10, 20, 1)), OCEAN, 1)
    icon.put(disc(17, 5, 3.4) & ~disc(17, 5, 1.4), OCEAN, 1)
    u, v = (X - 25 - Y + 20) / 2 ** .5, (X - 25 + Y - 20) / 2 ** .5
    icon.put((abs(u) < 1.6) & (abs(v) < 7) | (abs(v) < 1.6) & (abs(u) < 7), OCEAN, 0)
    return icon


def draw_all(content_folder):
    for item in names_in("items/items") + ["no_bait"]:
        save(drawer_of(item, sys.modules[__name__])().image(), content_folder / "art/exported/items" / f"{item}.png")
