"""Eyes, noses and mouths. Their names are what players read: an underscore is shown as a blank.

Names that begin alike are offered as variants of one choice.
"""
from face_kit import *
from pix import save

BROW = stroke(3.6, (8, 31), (20, 24), (34, 27))
WORRIED_BROW = stroke(3.8, (5, 36), (17, 29), (34, 19))


# --- eyes: the left one is drawn, the right one follows ---

def lit_eye(f, x=EYE_X, y=EYE_Y, rx=17, ry=23):
    """The eye of the island: dark and round, a white shine, the sea below."""
    pupil = mirrored(oval(x, y, rx, ry, 2.3))
    f.ink(pupil)
    bowl = shrunk(pupil, 4)
    f.put(bowl & ~in_both_eyes(oval(x, y - 10, rx * 1.1, ry * .92)), TEAL)
    f.put(bowl & ~in_both_eyes(oval(x - 4, y - 10, rx * 1.2, ry * 1.08)), AQUA)
    f.put(in_both_eyes(oval(x - 5, y - ry * .42, 6.5, 7.5)), WHITE)


def simple_shine(f):
    lit_eye(f)


def simple_shine_eyebrows(f):
    lit_eye(f, y=EYE_Y + 3)
    f.ink(mirrored(BROW))


def alligator_eyes(f):
    ball = mirrored(oval(23, 66, 20, 21))
    inside = f.outlined(ball, YELLOW)
    f.put(inside & ~mirrored(oval(23, 60, 19, 20)), GREEN)
    f.put(inside & ~mirrored(oval(23, 60, 19, 20)) & mirrored(oval(23, 63, 19, 20)), LIME)
    f.ink(mirrored(oval(25, 66, 5.5, 21)) & ball)
    lid = blob((1, 35, 1), (18, 41), (36, 50), (52, 62, 1), (48, 70), (34, 64), (18, 57), (6, 50))
    f.ink(mirrored(lid))
    f.put(in_both_eyes(oval(13, 63, 4, 4)), WHITE)


def dots(f):
    f.ink(mirrored(oval(EYE_X + 3, 64, 12, 14.5)))
    f.put(in_both_eyes(oval(EYE_X, 58.5, 5, 5)), WHITE)


def dots_worried(f):
    dots(f)
    f.ink(mirrored(stroke(3.6, (12, 46), (22, 41), (34, 32))))


def dots_lashes(f):
    dots(f)
    for x0, y0, x1, y1 in ((17, 57, 8, 50), (16, 66, 6, 65)):
        f.ink(mirrored(stroke(2.8, (x0, y0), (x1, y1))))


def sleepy(f):
    eye = mirrored(oval(25, 62, 18, 20, 2.3) & (Y > 62))
    f.put(eye, INK)
    f.put(shrunk(eye, 4), WHITE)
    f.ink(mirrored(oval(27, 64, 9, 12)) & eye)
    f.ink(mirrored(stroke(4, (9, 62), (43, 62))))
    f.ink(mirrored(stroke(3.4, (11, 41), (24, 35), (38, 39))))


def happy(f):
    f.ink(mirrored(stroke(4.6, (9, 70), (15, 57), (24, 52), (33, 57), (39, 70))))


def happy_tears(f):
    happy(f)
    for x in (13, 115):
        drop = blob((x, 71, 1), (x + 8, 89), (x, 98), (x - 8, 89))
        f.put(drop, TEAL)
        f.put(shrunk(drop, 2), SKY)
        f.put(oval(x - 3, 88, 2.5, 4), WHITE)


def dreaming(f):
    f.put(mirrored(stroke(5.4, (7, 62), (14, 74), (25, 78), (36, 74), (43, 62))), GLOW)     # else dark fur swallows the lids
    f.ink(mirrored(stroke(4.8, (9, 56), (15, 67), (25, 71), (35, 67), (41, 56))))
    f.ink(mirrored(stroke(4.4, (14, 66), (4, 72), end=3)))


def star(f):
    def points(x, y, r):
        turn = np.arange(10) * np.pi / 5 - np.pi / 2
        reach = np.where(np.arange(10) % 2 == 0, r, r * .52)
        return [(x + a, y + b, 1) for a, b in zip(reach * np.cos(turn), reach * np.sin(turn))]
    inside = f.outlined(mirrored(blob(*points(24, 64, 25))), YELLOW)
    f.put(inside & in_both_eyes((X + Y > 98) & (X < 50)), AMBER)
    f.put(inside & in_both_eyes(oval(17, 57, 7, 5)), LEMON)


def heart(f):
    shape_of_love = blob((23, 88, 1), (3, 66), (2, 50), (12, 43), (23, 51, 1), (34, 43), (44, 50), (43, 66))
    inside = f.outlined(mirrored(shape_of_love), RED)
    f.put(inside & in_both_eyes(oval(21, 58, 17, 19)), TONGUE)
    f.put(in_both_eyes(oval(12, 54, 4.5, 4.5)), WHITE)


def worried(f):
    pupil = mirrored(oval(22, 67, 18, 21, 2.3))
    f.ink(pupil)
    f.put(shrunk(pupil, 4) & ~mirrored(oval(22, 60, 21, 19)), SKY)
    f.put(in_both_eyes(oval(15, 58, 6.5, 6.5)) | in_both_eyes(oval(28, 71, 4, 4)), WHITE)
    f.ink(mirrored(WORRIED_BROW))


def grumpy(f):
    lit_eye(f, x=EYE_X + 3, y=66, rx=17, ry=19)
    f.cut(mirrored(blob((0, 28, 1), (50, 28, 1), (50, 68, 1), (0, 48, 1))))
    f.ink(mirrored(stroke(5, (9, 45), (23, 51), (43, 64))))
    f.put(in_both_eyes(oval(20, 65, 5.5, 5.5)), WHITE)


def cat(f):
    ball = mirrored(blob((2, 58), (12, 45), (26, 43), (41, 54), (42, 70, 1), (30, 82), (14, 80)))
    inside = f.outlined(ball, LIME)
    f.put(inside & (Y > 68), GREEN)
    f.ink(mirrored(oval(23, 62, 6, 17)))
    f.put(in_both_eyes(oval(14, 57, 4.5, 5)), WHITE)


def goat(f):
    ball = mirrored(oval(22, 63, 20, 19))
    inside = f.outlined(ball, YELLOW)
    f.put(inside & (Y > 72), AMBER)
    f.ink(mirrored(oval(22, 63, 13.5, 5.5, 4)))
    f.put(in_both_eyes(oval(14, 54.5, 4, 3.2)), WHITE)


def dizzy(f):
    turn = np.linspace(0, 3.6 * np.pi, 24)
    reach = 1 + 18 * turn / turn[-1]
    spiral = stroke(2.8, *zip(24 + reach * np.cos(turn), 63 + reach * np.sin(turn)))
    f.outlined(mirrored(oval(24, 63, 23.5)), CREAM)
    f.ink(in_both_eyes(spiral))


def wink(f):
    lit_eye(f)
    f.cut(X > MIDDLE)
    f.ink(stroke(4.6, (122, 53), (106, 63), (92, 65)) | stroke(4.6, (121, 75), (106, 67), (92, 65)))


def googly_eyes(f, left, right):
    f.outlined(mirrored(oval(27, 61, 23.5)), WHITE)
    for x, y in (left, right):
        f.ink(oval(x, y, 10.5))
        f.put(oval(x - 3.5, y - 3.5, 3.2), WHITE)


def googly(f):
    googly_eyes(f, (21, 69), (106, 52))


def googly_crossed(f):
    googly_eyes(f, (37, 63), (91, 63))


def frames(f, glass):
    """Round spectacles with a bridge over the nose."""
    f.ink(stroke(3.4, (44, 57), (64, 51), (84, 57)))
    rings = mirrored(oval(26, 63, 23.5))
    return f.outlined(rings, glass, 5)


def glasses(f):
    inside = frames(f, "e6f7f7")
    f.ink(mirrored(oval(26, 65, 9, 11)))
    f.put(in_both_eyes(oval(23, 60.5, 3.6)), WHITE)
    f.put(inside & in_both_eyes((X + Y > 62) & (X + Y < 69) & (X < 40)) & ~mirrored(oval(26, 65, 9, 11)), WHITE)


def glasses_dark(f):
    lenses = mirrored(blob((3, 45, 1), (52, 45, 1), (50, 64), (40, 80), (18, 80), (6, 66)))
    f.ink(lenses | mirrored((X > 48) & (Y > 45) & (Y < 54)))
    dark = shrunk(lenses, 4)
    f.put(dark, "34506a")
    f.put(dark & (Y > 64), "23384a")
    f.put(dark & in_both_eyes((X + Y > 70) & (X + Y < 80)), AQUA)


EYES = [simple_shine, simple_shine_eyebrows, alligator_eyes, dots, dots_worried, dots_lashes, sleepy, happy, happy_tears,
        dreaming, star, heart, worried, grumpy, cat, goat, dizzy, wink, googly, googly_crossed, glasses, glasses_dark]


# --- noses: around (64, 85), over the mouth ---

def dog_round(f):
    f.ink(blob((48, 84), (53, 76), (64, 74), (75, 76), (80, 84), (74, 92), (64, 97), (54, 92)))
    f.put(oval(57.5, 80.5, 5, 3), WHITE)


def bear(f):
    f.ink(oval(64, 82, 22, 14, 2.3))
    f.put(oval(55, 75.5, 7, 3.6), WHITE)
    f.put(shrunk(oval(64, 82, 22, 14, 2.3), 4) & ~oval(62, 78, 20, 12), "3a5262")


def cat_nose(f, dark, light, line):
    where = blob((49, 77), (64, 76), (79, 77), (76, 84), (64, 95), (52, 84))
    inside = f.outlined(where, light, 3, line)
    f.put(inside & (X + Y * .5 > 109), dark)


def cat_pink(f):
    cat_nose(f, ROSE, PINK, WINE)


def cat_black(f):
    f.ink(blob((49, 77), (64, 76), (79, 77), (76, 84), (64, 95), (52, 84)))
    f.put(oval(58, 81, 4.5, 2.5), WHITE)


def cat_whiskers(f):
    for y0, x1, y1 in ((91, 15, 90), (99, 18, 106)):
        f.ink(mirrored(stroke(2.9, (41, y0), (30, (y0 + y1) / 2 - 1), (x1, y1))))
    cat_pink(f)


def rabbit(f):
    f.put(mirrored(stroke(4.4, (52, 79), (64, 88))), WINE)
    f.put(stroke(4.4, (64, 88), (64, 96)), WINE)
    f.put(blob((50, 76), (64, 74), (78, 76), (72, 85), (64, 90), (56, 85)), WINE)
    f.put(blob((54, 78), (64, 77), (74, 78), (70, 83), (64, 86), (58, 83)), PINK)


def pig(f):
    snout = oval(64, 81, 25, 15.5, 2.5)
    inside = f.outlined(snout, ROSE, 4, WINE)
    f.put(inside & oval(61, 78, 23, 13.5, 2.5), PINK)
    f.put(mirrored(oval(55.5, 81, 4.2, 6.2)), WINE)


def cow(f):
    muzzle = oval(64, 79, 27, 14.5, 2.6)
    inside = f.outlined(muzzle, "d9a59a", 4, "4a2c34")
    f.put(inside & oval(61, 76, 25, 12.5, 2.6), "f4d0c2")
    f.put(mirrored(oval(51, 77, 4.6, 5.6)), "4a2c34")
    ring = (57, 87), (56, 97), (64, 102), (72, 97), (71, 87)
    f.put(stroke(4.8, *ring), "6a2c1c")
    f.put(stroke(3, *ring), YELLOW)


def beak_duck(f):
    lower = blob((44, 86), (64, 92), (84, 86), (80, 98), (64, 104), (48, 98))
    upper = blob((36, 84), (46, 76), (56, 70), (64, 68), (72, 70), (82, 76), (92, 84), (84, 92), (64, 94), (44, 92))
    f.outlined(lower, AMBER, 3)
    inside = f.outlined(upper, YELLOW, 3)
    f.put(inside & ~oval(60, 70, 34, 19), AMBER)
    f.put(inside & oval(54, 76, 8, 3.5), LEMON)


def beak_parrot(f):
    hook = blob((46, 77), (49, 67), (64, 62), (79, 67), (82, 77), (75, 89), (64, 101, 1), (53, 89))
    inside = f.outlined(hook, AMBER)
    f.put(inside & ~oval(84, 90, 20, 28), YELLOW)
    f.put(inside & oval(56, 72, 5, 4), LEMON)


def koala(f):
    f.ink(oval(64, 77, 14.5, 19.5, 2.6))
    f.put(oval(58.5, 68, 4, 7), "6a8794")
    f.put(oval(57.5, 65, 2.8, 3.5), WHITE)


def nostrils(f):
    f.ink(mirrored(stroke(4.4, (53, 80), (50, 87), end=3.4)))


def button(f):
    f.ink(oval(64, 85, 9.5, 8.5))
    f.put(oval(61, 82, 3, 2.5), WHITE)


def button_red(f):
    inside = f.outlined(oval(64, 79, 17.5), RED, 4, "57162c")
    f.put(inside & oval(61, 76, 13.5), "ea5548")
    f.put(oval(57.5, 72.5, 4.6), WHITE)


def heart_nose(f):
    love = blob((64, 99, 1), (49, 87), (47, 78), (55, 72), (64, 78, 1), (73, 72), (81, 78), (79, 87))
    inside = f.outlined(love, RED, 4, "57162c")
    f.put(inside & oval(61, 81, 13, 12), TONGUE)
    f.put(oval(56, 79.5, 3), WHITE)


def carrot(f):
    root = blob((52, 76), (57, 72), (66, 74), (86, 86), (108, 97), (84, 97), (62, 93), (52, 86))
    inside = f.outlined(root, "e2571f", 4, "57162c")
    f.put(inside & (Y < 79 + (X - 52) * .42), "f98e2a")
    for x, y in ((67, 90), (82, 84), (86, 94)):
        f.put(stroke(1.9, (x, y), (x + 3, y - 6)) & inside, "a82c24")


def mole(f):
    """The star-nosed mole, whom nobody believes at first."""
    rays = oval(64, 80, 10)
    for turn in np.arange(9) * 2 * np.pi / 9 - np.pi / 2:
        rays |= stroke(3.6, (64, 80), (64 + 20 * np.cos(turn), 80 + 19 * np.sin(turn)), end=5)
    inside = f.outlined(rays, PINK, 2, WINE)
    f.put(inside & (X + Y > 154), ROSE)
    f.put(mirrored(oval(59, 80, 3.2, 4.4)), WINE)


NOSES = [dog_round, bear, cat_pink, cat_black, cat_whiskers, rabbit, pig, cow, beak_duck, beak_parrot, koala, nostrils, button,
         button_red, heart_nose, carrot, mole]


# --- mouths: around (64, 106) ---

CAT_LIPS = mirrored(stroke(3.4, (39, 99), (43, 108), (52, 111), (61, 107), (64, 99)))


def three(f):
    f.ink(CAT_LIPS)


def tongue_out(f):
    f.ink(CAT_LIPS)
    tongue = blob((52, 105, 1), (76, 105, 1), (77, 114), (64, 123), (51, 114))
    f.outlined(tongue, TONGUE, 3, WINE)
    f.put(stroke(1.6, (64, 106), (64, 114)), WINE)
    f.ink(CAT_LIPS)


def smile(f):
    f.ink(stroke(3.6, (40, 100), (50, 110), (64, 113), (78, 110), (88, 100)))


def smile_fang(f):
    tooth = blob((42, 101, 1), (64, 110, 1), (55, 122), (50, 121))
    f.put(tooth, INK)
    f.outlined(tooth, WHITE, 2)
    smile(f)


def smile_wide(f):
    f.ink(stroke(3.6, (20, 94), (34, 107), (64, 113), (94, 107), (108, 94)))
    f.ink(mirrored(stroke(3.2, (15, 97), (24, 91))))


def laugh(f):
    mouth = blob((37, 98, 1), (64, 101), (91, 98, 1), (86, 113), (64, 122), (42, 113))
    inside = f.outlined(mouth, WINE)
    f.put(inside & (Y < 108), WHITE)
    f.put(inside & oval(64, 121, 16, 9), TONGUE)


def gasp(f):
    inside = f.outlined(oval(64, 110, 12.5, 12.5), WINE)
    f.put(inside & oval(64, 119, 10, 7), TONGUE)


def wobbly(f):
    f.ink(stroke(3.4, (36, 111), (45, 102), (56, 112), (67, 102), (78, 112), (87, 102), (94, 108)))


def buck_teeth(f):
    teeth = blob((53, 104, 1), (75, 104, 1), (74, 121), (54, 121))
    inside = f.outlined(teeth, WHITE, 3)
    f.put(inside & (X > 69), "d8dcd4")
    f.ink((abs(X - 64) < 1.6) & inside)
    f.ink(CAT_LIPS)


def grinning(f):
    mouth = blob((33, 97, 1), (64, 102), (95, 97, 1), (90, 113), (64, 121), (38, 113))
    return f.outlined(mouth, WHITE)


def grin(f):
    inside = grinning(f)
    f.put(inside & (abs((X - 64) % 12) < 2.2), "8fa0a8")
    f.put(inside & (abs(Y - 110) < 1.2), "8fa0a8")


def grin_gap(f):
    inside = grinning(f)
    f.put(inside & (abs((X - 58) % 13) < 2.2), "8fa0a8")
    f.ink(inside & (X > 60) & (X < 73) & (Y < 116))


def flat(f):
    f.ink(stroke(3.6, (46, 106), (82, 106)))


def frown(f):
    f.ink(stroke(3.6, (42, 114), (51, 105), (64, 102), (77, 105), (86, 114)))


def kiss(f):
    lips = blob((47, 107), (53, 100), (59, 98), (64, 101, 1), (69, 98), (75, 100), (81, 107), (75, 116), (64, 120), (53, 116))
    inside = f.outlined(lips, RED, 3, "57162c")
    f.put(inside & (Y > 109) & oval(62, 108, 13, 8.5), TONGUE)
    f.put(stroke(2, (50, 107), (58, 107), (64, 109), (70, 107), (78, 107)), "57162c")


def moustache(f):
    half = blob((64, 98, 1), (54, 96), (43, 101), (33, 107), (22, 100, 1), (26, 114), (40, 119), (54, 115), (64, 108, 1))
    f.ink(mirrored(half))
    f.put(shrunk(mirrored(half), 4) & (Y < 99 + abs(X - 64) * .12), "5e3629")


def grass(f):
    """A stalk between the teeth: someone has all day."""
    f.ink(stroke(3.6, (42, 101), (51, 109), (64, 111), (78, 107), (84, 100)))
    stalk = stroke(3, (74, 109), (92, 113), (109, 104))
    f.put(stalk, "2c5f43")
    f.put(shrunk(stalk, 1), GREEN)
    ear = blob((102, 108), (108, 97), (118, 92), (120, 99), (112, 107))
    f.outlined(ear, YELLOW, 2, "5e3629")


def drooling(f):
    f.ink(stroke(3.6, (42, 103), (53, 109), (64, 109), (76, 107), (86, 101)))
    drop = blob((46, 107, 1), (57, 110, 1), (58, 120), (52, 126), (46, 120))
    f.put(drop, TEAL)
    f.put(shrunk(drop, 2), SKY)
    f.put(oval(50, 118, 1.8, 3), WHITE)


MOUTHS = [three, tongue_out, smile, smile_fang, smile_wide, laugh, gasp, wobbly, buck_teeth, grin, grin_gap, flat, frown, kiss,
          moustache, grass, drooling]

KINDS = {"eyes": ("eyes", EYES), "nose": ("noses", NOSES), "mouth": ("mouth", MOUTHS)}


def name_of(part):
    return part.__name__.removesuffix("_nose")


def draw(part):
    face = Face()
    part(face)
    return face.image()


def draw_all(content_folder):
    for kind, (folder, parts) in KINDS.items():
        for part in parts:
            save(draw(part), content_folder / "art/exported/characters/faces" / folder / f"{kind}_{name_of(part)}.png")
