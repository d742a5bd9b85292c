"""The signs of pages, places and tools, and arrows."""
from icon_kit import *
from pix import bigger, grid, save

# --- the player menu ---


def handle(icon, top=2.6):
    icon.part(stroke([(6.5, 13), (7.5, top + 1.4), (MIDDLE, top), (23.5, top + 1.4), (24.5, 13)], 2), STEEL, 4, 1)


def tub(icon, y=14):
    """The cooler's blue body with its bright band."""
    icon.part(box(2, y, 29, 31, 2), OCEAN, np.where(X < 9, 3, 2))
    icon.put(box(4, 23, 27, 26), OCEAN, np.where(X < 9, 5, 4))


def inventory():
    icon = Icon()
    handle(icon)
    tub(icon)
    icon.part(box(0, 9, 31, 18, 2), MIST, np.where(ROW < 13, 5, 4))
    icon.part(box(12, 14, 19, 22, 1), SUN, np.where(X < 15, 4, 3), 1)
    return icon


def logbook():
    icon = Icon()
    icon.part(box(4, 2, 29, 31, 2), PAPER, np.where(ROW % 2 == 0, 4, 3))
    icon.part(box(3, 1, 27, 27, 2), CORAL, np.where(X < 9, 1, 2))
    icon.put(disc(14.4, 13, 5, 3.6) | blob((17, 13, 1), (22.4, 8.6, 1), (22.4, 17.4, 1)), PAPER, 4)
    icon.dots(11, 11, "kk kk", k=CORAL[0])
    icon.part(box(9, 22, 14, 32), SUN, 3, 1)
    return icon


def tidewire():
    icon = Icon()
    reach = np.hypot(X - MIDDLE, Y - 7.5)
    for r in (8, 13.4):
        icon.put((abs(reach - r) < 1.3) & (abs(Y - 7.5) < abs(X - MIDDLE) * .62), CORAL, 2)
    icon.part(blob((14, 8, 1), (17, 8, 1), (21, 24, 1), (10, 24, 1)), PAPER, np.where(X < MIDDLE, 5, 3), 1)
    icon.part(disc(MIDDLE, 7.5, 4.4), CORAL, np.where(X + Y < 22, 4, 2), 1)
    crest = np.cos((X - MIDDLE) * np.pi / 5)
    sea = (Y > 22.6 + 1.9 * crest) & box(0, 0, 31, 32) & ~((ROW > 29) & ((COLUMN < 2) | (COLUMN > 28)))
    icon.part(sea, OCEAN, np.where(Y < 27 + 1.6 * crest, 4, 3))
    return icon


def mail():
    icon = Icon()
    icon.part(box(0, 5, 31, 28, 2), PAPER, np.where(ROW < 22, 4, 3))
    fold = Y - (20 - abs(X - MIDDLE) * .95)
    inside = (ROW > 6) & (COLUMN > 1) & (COLUMN < 29)
    icon.put(inside & (fold < 0), PAPER, 5)
    icon.put(inside & (abs(fold) < 1.3), PAPER, 1)
    icon.part(disc(MIDDLE, 18.5, 5.3), CORAL, np.where(X + Y < 32, 3, 2), 1)
    return icon


def fish_coin():
    icon = Icon()
    icon.part(disc(MIDDLE, MIDDLE, 15.5), SUN, np.where(X + Y < 31, 4, 2))
    icon.part(disc(MIDDLE, MIDDLE, 11.4), SUN, np.where(X + Y < 26, 4, 3), 1)
    icon.put(disc(14, MIDDLE, 6, 4.2) | blob((18, MIDDLE, 1), (23.6, 10.6, 1), (23.6, 20.4, 1)), SUN, 1)
    icon.dots(10, 14, "ll ll", l=SUN[5])
    return icon


def mail_read():
    """No seal, and its sheet half out."""
    icon = Icon()
    icon.part(box(5, 4, 26, 24), PAPER, 5)
    icon.put(box(9, 8, 22, 10) | box(9, 12, 18, 14), PAPER, 2)
    icon.part(box(1, 14, 30, 30), PAPER, 3)
    for from_edge in (X, 31 - X):
        icon.put((abs((Y - 15) - (from_edge - 1) * .62) < 1.2) & box(2, 15, 29, 25), PAPER, 1)
    return icon


def head(icon, x, y, ramp, r):
    """An animal's head. With x on an odd column, eyes and nose stay in their places when the icon is halved."""
    for side in (-1, 1):
        icon.part(disc(x + side * round(r * .74), y - round(r * .7), r * .4 + .3), ramp, 2)
    icon.part(disc(x, y, r * 1.08, r * .95), ramp, np.where(disc(x - 2, y - 2, r * .9), 4, 3))
    icon.put(disc(x, y + r * .42, r * .46, r * .32), ramp, 5)
    column, row, large = int(x), int(y), r > 9
    for eye in ((column - 5, column + 4) if large else (column - 4, column + 3)):
        icon.dots(eye, row - 2, "kk kk kk kk" if large else "kk kk kk", k=EYE)
    icon.dots(column - 1, row + 3, "kkk .k." if large else "kkk", k=EYE)


def profile():
    icon = Icon()
    icon.part(disc(MIDDLE, 33, 12.4, 9.4), OCEAN, np.where(X < 13, 3, 2))
    head(icon, MIDDLE, 14.5, WOOD, 11)
    return icon


def players():
    icon = Icon()
    head(icon, 21.5, 9.5, PAPER, 8)
    head(icon, 9.5, 20.5, WOOD, 8.7)
    return icon


def close():
    icon = Icon()
    u, v = (X - Y) / 2 ** .5, (X + Y - 2 * MIDDLE) / 2 ** .5
    cross = ((u / 4.5) ** 4 + (v / 17) ** 4 < 1) | ((v / 4.5) ** 4 + (u / 17) ** 4 < 1)
    icon.part(cross & box(2, 2, 29, 29), CORAL, np.where(X + Y < 29, 3, 2))
    return icon


# --- things on the pages ---

def cooler():
    """Open, with a fish in it, head first."""
    icon = Icon()
    fish = blob((9.5, 20, 1), (11, 13), (5, 9.4), (1.4, .6, 1), (10, 2), (MIDDLE, 6.4, 1), (21, 2), (29.6, .6, 1), (26, 9.4), (20, 13), (21.5, 20, 1))
    icon.part(fish, ROE, np.where(X + Y * .5 < 18, 4, 3))
    tub(icon, 16)
    icon.part(box(0, 14, 31, 20, 2), MIST, 5)
    return icon


def brush():
    icon = Icon()
    stick, _, light = tube([(12, 20), (27.5, 4.5)], 3.4, 2.6)
    icon.part(stick, WOOD, np.where(light > 0, 4, 3))
    icon.part(blob((2, 30, 1), (5, 21), (11, 17), (15, 21), (11, 27)), CORAL, np.where(X + Y < 33, 3, 2))
    return icon


# --- the shop's upgrades ---

def reel_speed():
    icon = Icon()
    icon.part(disc(14, 14, 13), STEEL, np.where(X + Y < 26, 4, 3))
    icon.part(disc(14, 14, 8.4), OCEAN, np.where(X + Y < 26, 3, 2))
    icon.part(stroke([(16, 16), (27, 27)], 2.2), STEEL, 4, 1)
    icon.part(disc(27, 27, 4.2), CORAL, np.where(X + Y < 53, 3, 2), 1)
    icon.part(disc(14, 14, 3), STEEL, 5, 1)
    return icon


def barrier_power():
    """A hammer on a stone that gives way."""
    icon = Icon()
    stone = blob((3, 31, 1), (4, 20, 1), (15, 17, 1), (19, 20, 1), (17, 31, 1))
    icon.part(stone | blob((20, 31, 1), (23, 22, 1), (29, 21, 1), (31, 31, 1)), STEEL, np.where(Y < 23, 4, np.where(X < 12, 3, 2)))
    icon.part(stroke([(14, 13), (28, 3)], 2.4), WOOD, np.where(X - Y < 12, 3, 4), 1)
    u, v = (X - 13) * .81 - (Y - 10) * .58, (X - 13) * .58 + (Y - 10) * .81
    icon.part((abs(u) < 4.6) & (abs(v) < 9.4), CORAL, np.where(u < 0, 3, 2))
    return icon


# --- the menus outside play ---

def lighthouse():
    icon = Icon()
    for side in (-1, 1):
        away = (X - MIDDLE) * side
        icon.put((abs(Y - 9) < 1 + away * .24) & (away > 7.5), SUN, 4)
    tower = blob((11, 12, 1), (20, 12, 1), (23, 29, 1), (8, 29, 1))
    icon.part(tower, PAPER, np.where(X < 17, 5, 3))
    bands = tower & (((Y > 16) & (Y < 20)) | ((Y > 24) & (Y < 27)))
    icon.put(bands & (abs(X - MIDDLE) < 2.9 + (Y - 12) * .17), CORAL, np.where(X < 17, 3, 2))
    icon.part(box(11, 5, 20, 13), SUN, np.where(X < MIDDLE, 5, 4))
    icon.part(blob((15.5, -1, 1), (23, 7, 1), (8, 7, 1)), CORAL, np.where(X < MIDDLE, 3, 2))
    icon.part(blob((1, 32, 1), (4, 27), (10, 26), (MIDDLE, 28), (22, 26), (28, 27), (31, 32, 1)), STEEL, np.where(X + Y < 42, 4, 3))
    return icon


def folder():
    icon = Icon()
    icon.part(box(1, 5, 15, 14, 2) | box(1, 8, 30, 28, 1), WOOD, 2)
    icon.part(box(5, 3, 27, 18), PAPER, 5, 1)
    icon.put(box(8, 6, 24, 8), PAPER, 3)
    icon.part(box(1, 12, 31, 29, 2), WOOD, np.where(Y < 17, 4, 3))
    icon.put(blob((8, 21), (12, 17.6), (18, 18), (21, 21), (18, 24), (12, 24.4)) | blob((20, 21, 1), (25, 17.4, 1), (25, 24.6, 1)), WOOD, 5)
    icon.put(box(11, 20, 13, 22), WOOD, 1)
    return icon


def badge():
    """A card with one's own face: the identity."""
    icon = Icon()
    icon.part(box(13, 0, 18, 8), STEEL, 4)
    icon.part(box(1, 5, 30, 30, 2), PAPER, np.where(Y < 26, 5, 4))
    icon.put(box(3, 7, 28, 11), OCEAN, 2)
    head(icon, 10.5, 19.5, WOOD, 5.4)
    for y, end in ((14, 27), (18, 27), (22, 25)):
        icon.put(box(19, y, end, y + 2), PAPER, 2)
    return icon


def gamepad():
    icon = Icon()
    icon.part(blob((7, 7), (MIDDLE, 8.6), (24, 7), (29, 12), (31, 24), (27.4, 27), (22, 21), (MIDDLE, 20), (9, 21), (3.6, 27), (0, 24),
                   (2, 12)), MIST, np.where(X + Y < 26, 4, 3))
    icon.put(box(8, 10, 10, 18) | box(5, 13, 13, 15), MIST, 0)
    for x, y, ramp in ((22, 11, CORAL), (22, 17, LEAF), (19, 14, SUN), (25, 14, OCEAN)):
        icon.put(disc(x, y, 1.5), ramp, 2)
    return icon


# --- the rings ---

def talk():
    icon = Icon()
    icon.part(box(1, 3, 31, 24, 4) | blob((5, 20, 1), (18, 20, 1), (5, 32, 1)), PAPER, np.where(Y < 17, 5, 4))
    for x in (9, 15, 21):
        icon.put(box(x - 1, 11, x + 3, 15, 1), OCEAN, 2)
    return icon


def sit():
    icon = Icon()
    icon.part(disc(MIDDLE, 24, 9, 8), WOOD, np.where(X < 13, 4, 3))
    icon.put(disc(MIDDLE, 25, 5, 5), WOOD, 5)
    for x in (6, 25):
        icon.part(disc(x, 26.5, 5.4, 5), WOOD, 3)
        icon.put(disc(x, 27, 2.2, 2), CORAL, 3)
    head(icon, MIDDLE, 11, WOOD, 9.5)
    return icon


# --- what lies in the deep pockets of the tackle box, in one tone, so that nobody takes it for a button ---

POCKET = ["103746"]


def hook():
    icon = Icon()
    icon.put(stroke([(20, 7), (20, 20), (14, 27), (8, 22), (8, 18)], 1.7), POCKET, 0)
    icon.put(blob((8, 14, 1), (5, 20, 1), (12.5, 20, 1)), POCKET, 0)
    icon.put(disc(20, 4.6, 3.6) & ~disc(20, 4.6, 1.6), POCKET, 0)
    return icon


def bobber():
    icon = Icon()
    icon.put(disc(16, 18, 8.6) & ~box(6, 17, 27, 19) | box(15, 1, 17, 11) | box(14, 26, 18, 31), POCKET, 0)
    return icon


def spool():
    icon = Icon()
    line = box(8, 8, 24, 24) & ~((ROW + COLUMN // 4) % 4 == 3)
    icon.put(box(5, 3, 27, 7, 1) | box(5, 25, 27, 29, 1) | line, POCKET, 0)
    return icon


# --- the end of the catch track, 24 pixels wide ---

def cooler_small():
    icon = Icon()
    icon.part(stroke([(5.5, 9), (6, 3.5), (11.5, 2.5), (17, 3.5), (17.5, 9)], 1.6), STEEL, 4, 1)
    icon.part(box(1, 10, 22, 23, 1), OCEAN, np.where(X < 7, 4, 3), 1)
    icon.put(box(2, 16, 21, 18), OCEAN, 5)
    icon.part(box(0, 7, 23, 13, 1), MIST, np.where(ROW < 10, 5, 4), 1)
    icon.part(box(9, 10, 14, 17, 1), SUN, 4, 1)
    return icon


PICTOGRAMS = [inventory, logbook, tidewire, mail, mail_read, profile, players, close, cooler, brush, reel_speed,
              barrier_power, lighthouse, folder, badge, gamepad, talk, sit, hook, bobber, spool, fish_coin]

# for the logbook's page, and for the dark handles of the chat
FLAT_ARROW = """
......##......
.....####.....
....######....
...########...
..##########..
.############.
##############
"""
ARROW = """
............
.....##.....
.....##.....
....####....
....####....
...######...
...######...
..########..
..########..
.##########.
.##########.
............
"""
ROUND_ARROW = """
.....##...........
....###...........
...###............
..##########......
.#############....
..##############..
...###......####..
....###.......###.
.....##.......###.
..............###.
..............###.
.............###..
...........#####..
......#########...
......#######.....
"""
ARROWS = {      # the last figure: quarter turns to the left
    "arrow_dark_up_full": (FLAT_ARROW, "251b10", 0), "arrow_dark_down_full": (FLAT_ARROW, "251b10", 2),
    "arrow_light_up_more": (ARROW, "e6f7f7", 0), "arrow_light_left_more": (ARROW, "e6f7f7", 1),
    "arrow_light_down_more": (ARROW, "e6f7f7", 2), "arrow_light_right_more": (ARROW, "e6f7f7", 3),
    "turn_back": (ROUND_ARROW, "e6f7f7", 0)}


def arrow(name):
    """Twice as large as it is seen, so that it can be halved without loss."""
    rows, colour, turns = ARROWS[name]
    return bigger(grid(rows, {"#": colour}).rotate(90 * turns, expand=True), 2)


def pictures():
    """Every pictogram by its name."""
    made = {make.__name__: make().image() for make in PICTOGRAMS}
    made["cooler_small"] = cooler_small().image(24)
    made.update({name: arrow(name) for name in ARROWS})
    return made


def draw_all(content_folder):
    for name, picture in pictures().items():
        save(picture, content_folder / "ui/icons/pictograms" / f"{name}.png")
