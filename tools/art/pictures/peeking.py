"""Animals that lean over the upper edge of a panel, with their paws on it. The edge lies EDGE pixels down."""
import numpy as np
from PIL import Image
from pix import edge, grid, rgb, save, shape, shifted

WIDTH, HEIGHT, EDGE = 76, 77, 70
HEAD = 64, 56                   # its corner lies at (6, 16)
Y, X = np.mgrid[0:HEIGHT, 0:WIDTH] + 0.5
MIDDLE = WIDTH / 2

INK, GLOW = "14202c", "e4c2a4"  # dark parts, and what they throw to their lower right
COLOURS = dict(k=INK, w="ffffff", t="2f7f98", l="8adcd8", p="f2a0a0", P="c8606c", m="7a2436", n="e46a72")
FURS = dict(white=("6f7d88 b3bcbd d9d9d0 f2f0e8 ffffff".split(), "e9a9a0"),     # line to light, and inside the ears
            orange=("52202a 8f3f2a b05630 c86c36 e28e4c".split(), "f0b08c"))

EYE = """
....kkkkk....
..kkkkkkkkk..
.kwwwkkkkkkk.
.wwwwwkkkkkk.
kwwwwwkkkkkkk
kwwwwwkkkkkkk
kkwwwkkkkkkkk
kkkkkkkkkkkkk
kkkkkkkkkkktk
kkkkkkkkkkttk
ktkkkkkkktttk
kttkkkkkttltk
.ktttttttllk.
.kttttlllllk.
..kktllllkk..
....kkkkk....
"""
NOSES = dict(round="""
..kkkkkkkk..
.kkwwwkkkkk.
kkwwkkkkkkkk
kkkkkkkkkkkk
kkkkkkkkkkkk
.kkkkkkkkkk.
...kkkkkk...
.....kk.....
""", pink="""
.mmmmmmmm.
mppppppPPm
mpppppPPPm
.mppPPPPm.
..mPPPPm..
...mmmm...
""")
MOUTHS = dict(smile="""
k.......kk.......k
k.......kk.......k
kk.....kkkk.....kk
.kkkkkkk..kkkkkkk.
..kkkkk....kkkkk..
""", laugh="""
kkkkkkkkkkkkkkkk
kwwwwwwwwwwwwwwk
kmwwwwwwwwwwwwmk
kmmmmmmmmmmmmmmk
.kmmmnnnnnnmmmk.
.kkmnnnnnnnnmkk.
..kknnnnnnnnkk..
....kkkkkkkk....
""")


def with_glow(part):
    """A light edge on the lower right of dark parts, so that they read on dark fur too."""
    pixels = np.pad(np.array(part), ((0, 1), (0, 1), (0, 0)))
    there = pixels[..., 3] > 0
    dark = there & (pixels[..., :3].astype(int).sum(-1) < 260)
    thrown = shifted(dark, 1, 1) | shifted(dark, 0, 1) | shifted(dark, 1, 0)
    pixels[thrown & ~there & ~shifted(dark, 0, -1)] = rgb(GLOW) + (255,)
    return Image.fromarray(pixels, "RGBA")


def head(ramp):
    width, height = HEAD
    y, x = np.mgrid[0:height, 0:width]
    u, v = (x + .5 - width / 2) / (width / 2), (y + .5 - height / 2) / (height / 2)
    shade = np.where((u + .16) ** 2 + (v + .2) ** 2 > .98, 2, 3)
    shade = np.where((u + .26) ** 2 + (v + .32) ** 2 > 1.5, 1, shade)
    shade = np.where(((u + .42) / .3) ** 2 + ((v + .68) / .13) ** 2 < 1, 4, shade)
    mask = np.abs(u) ** 2.3 + np.abs(v) ** 2.3 <= 1
    shade[edge(mask)] = 0
    colours = np.array([rgb(c) for c in ramp], np.uint8)[shade]
    return Image.fromarray(np.dstack([colours, mask * np.uint8(255)]), "RGBA")


def draw_ears(pixels, kind, ramp, inside):
    line, left, right = (rgb(c) + (255,) for c in (ramp[0], ramp[3], ramp[2]))
    for side, fill in ((-1, left), (1, right)):
        if kind == "pointed":
            for smaller, colour in ((0, line), (1.6, fill), (6, rgb(inside) + (255,))):
                pixels[shape([(MIDDLE + side * (11 + smaller * .8), 26, 1), (MIDDLE + side * (27 + smaller * .1), 1 + smaller * 1.9, 1),
                              (MIDDLE + side * (31 - smaller), 32, 1)], (WIDTH, HEIGHT))] = colour
        if kind == "long":
            for smaller, colour in ((0, line), (1.2, fill), (4, rgb(inside) + (255,))):
                away = ((X - MIDDLE - side * 14) / (7.4 - smaller)) ** 2 + ((Y - 14) / (14 - smaller)) ** 2
                pixels[away < 1] = colour


def draw_paws(pixels, ramp):
    for side in (-1, 1):
        x, y = X - (MIDDLE + side * 22 - 11.5), Y - (EDGE - 6)
        beside = np.maximum(np.maximum(6 - x, x - 17), 0)
        for radius, shade in ((6.5, 0), (5.5, 3)):
            pixels[beside ** 2 + (y - 6.5) ** 2 < radius ** 2] = rgb(ramp[shade]) + (255,)
        for toe in (8, 14):
            pixels[(np.floor(x) == toe) & (y > 7) & (y < 11)] = rgb(ramp[1]) + (255,)


def animal(fur, ears, nose, mouth):
    ramp, inside = FURS[fur]
    pixels = np.zeros((HEIGHT, WIDTH, 4), np.uint8)
    draw_ears(pixels, ears, ramp, inside)
    picture = Image.fromarray(pixels, "RGBA")
    picture.alpha_composite(head(ramp), (6, 16))
    eye = with_glow(grid(EYE, COLOURS))
    for part, x, y in ((with_glow(grid(MOUTHS[mouth], COLOURS)), None, 61), (eye, 19, 37), (eye, 44, 37),
                       (with_glow(grid(NOSES[nose], COLOURS)), None, 51)):
        picture.alpha_composite(part, ((WIDTH - part.width + 1) // 2 if x is None else x, y))
    pixels = np.array(picture)
    pixels[EDGE:] = 0           # the panel hides the chin
    draw_paws(pixels, ramp)
    return Image.fromarray(pixels, "RGBA")


ANIMALS = dict(fox=("orange", "pointed", "round", "smile"), rabbit=("white", "long", "pink", "laugh"),
               newcomer=("white", "none", "round", "laugh"))


def draw_all(content_folder):
    for name, looks in ANIMALS.items():
        save(animal(*looks), content_folder / "ui/assets/peeking" / f"{name}.png")
