"""The word Kelpmoor, 320x95 pixels. Show it enlarged without smoothing."""
import numpy as np
from PIL import Image
from pix import curve, rgb, save, shape, shifted

W, H = 320, 95
PY, PX = np.mgrid[0:H, 0:W]
X, Y = PX + .5, PY + .5

INK, SIDE = "0d2c3a", "14495a"
LEAF = "10302c 2a6040 4f9048 93c056 d2e682".split()
FISH = "57162c c23c24 f0782a ffae50 ffe08a".split()

R = 5.6          # half the thickness of a letter
BASE = 70        # base line
TALL = 38        # height of a small letter


def stroke(points, *r):
    """A thick round line; several radii are spread evenly along it."""
    p = np.array(curve(points, False, 60))
    r = np.interp(np.linspace(0, 1, len(p)), np.linspace(0, 1, len(r)), r) if len(r) > 1 else r[0]
    return (np.hypot(X[..., None] - p[:, 0], Y[..., None] - p[:, 1]) - r).min(-1) <= 0


def ring(cx, cy, rx, ry, a0=0, a1=360):
    t = np.radians(np.linspace(a0, a1, 60))
    return [(cx + rx * np.cos(a), cy + ry * np.sin(a)) for a in t]


def letters():
    """Each letter is a mask made of round strokes; b is its own base line, so that the word dances a little."""
    ry = TALL / 2 - R
    out = {}

    def mid(b): return b - TALL / 2
    x, b = 10, BASE
    out["K"] = stroke([(x+6,b-56,1),(x+6,b-R,1)], R) | stroke([(x+29,b-53,1),(x+9,b-28,1)], R) | stroke([(x+13,b-31,1),(x+31,b-R,1)], R)
    x, b = x + 39, BASE + 1
    out["e"] = stroke(ring(x+18, mid(b), 12.6, ry, 0, -284), R) | stroke([(x+6,mid(b)+1,1),(x+30,mid(b)+1,1)], 3)
    x, b = x + 39, BASE
    out["l"] = stroke([(x+6,b-58,1),(x+6,b-R,1)], R)
    x, b = x + 15, BASE - 1
    out["p"] = stroke([(x+6,b-TALL+R,1),(x+6,b+13,1)], R) | stroke(ring(x+18.6, mid(b), 12.6, ry), R)
    x, b = x + 40, BASE + 1
    m = stroke([(x+6,b-TALL+R,1),(x+6,b-R,1)], R)
    for x0 in (x + 6, x + 25):
        m |= stroke([(x0,b-18,1),(x0+2,b-27),(x0+9.5,b-TALL+R),(x0+17,b-27),(x0+19,b-18,1),(x0+19,b-R,1)], R)
    out["m"] = m
    x, b = x + 53, BASE
    out["o1"] = stroke(ring(x+18.6, mid(b), 12.6, ry), R)
    x, b = x + 39, BASE
    out["o2"] = stroke(ring(x+18.6, mid(b), 12.6, ry), R)
    x, b = x + 40, BASE + 1
    out["r"] = stroke([(x+6,b-TALL+R,1),(x+6,b-R,1)], R) | stroke([(x+6,b-16,1),(x+8,b-27),(x+14,b-TALL+R),(x+21,b-TALL+R+1)], R)
    return out


def grow(m, n):
    for i in range(n):
        c = m | shifted(m, 1, 0) | shifted(m, -1, 0) | shifted(m, 0, 1) | shifted(m, 0, -1)
        if i % 2:
            for dx in (-1, 1):
                for dy in (-1, 1):
                    c |= shifted(m, dx, dy)
        m = c
    return m


def logo():
    a = np.zeros((H, W, 4), np.uint8)

    def put(m, c):
        a[m] = rgb(c) + (255,)

    def kelp(points, blades, r=1.7):
        stem = stroke(points, r)
        leaf = np.zeros((H, W), bool)
        light = np.zeros((H, W), bool)
        for (x, y, dx, dy) in blades:
            one = stroke([(x,y,1),(x+dx*.55,y+dy*.25),(x+dx,y+dy,1)], 1.4, 4, 3.4, .6)
            leaf |= one
            light |= one & ~shifted(one, 1, 1)
        put(grow(stem | leaf, 2), LEAF[0])
        put(leaf, LEAF[2])
        put(light, LEAF[3])
        put(stem, LEAF[1])
        put(stem & ~shifted(stem, 1, 0), LEAF[3])

    L = letters()
    word = np.any(list(L.values()), axis=0)
    side = word.copy()
    for d in range(1, 4):
        side |= shifted(word, 0, d)

    kelp([(94,60),(97,34),(92,16),(96,9)], [(95,44,15,-8),(97,32,-16,-7),(94,24,17,-8),(92,15,-14,-6),(96,12,12,-5)])
    kelp([(286,64),(301,58),(307,46),(303,33),(307,26)], [(304,55,10,-9),(306,44,-9,-9),(305,38,10,-8),(304,31,-9,-7),(306,29,5,-9)])

    line = grow(side, 3)
    line |= ~grow(~grow(line, 2), 2) & (PY > 9) & (PY < 80)    # no slits between the letters
    put(line, INK)
    put(side, SIDE)
    wave = BASE - 15 + 1.8 * np.sin(X / 5.2) + .8 * np.sin(X / 2.9 + 1)
    sand = BASE - 27 + 2 * np.sin(X / 9)
    for m in L.values():
        put(m, "f5eed9")
        put(m & (Y > sand), "f9dc94")
        put(m & (Y > wave), "66c6cc")
        put(m & (Y > wave + 8), "3a9fae")
        put(m & (abs(Y - wave) < 1.1), "ffffff")
        hi = m & ~shifted(m, 1, 1)
        put(hi & (Y < wave - 1), "ffffff")
        put(hi & (Y > wave + 1), "b4ecea")

    # a fish that jumps from one o into the other
    body = stroke([(211,23),(219,15),(230,11.4),(241,13),(248,18)], 2.6, 6, 7, 5, 2)
    tail = shape([(246,15,1),(252,13),(259,14,1),(255,19),(255,27,1),(249,24),(245,19,1)], (W, H))
    fin = shape([(224,7,1),(231,2.6),(238,4,1),(240,10,1)], (W, H)) | shape([(229,16,1),(233,22),(238,23,1),(236,15,1)], (W, H))
    put(grow(body | tail | fin, 2), FISH[0])
    put(tail | fin, FISH[2])
    put(body, FISH[3])
    put(body & shifted(~body, 0, 3), FISH[2])
    put(body & shifted(~body, 1, -3), FISH[4])
    eye = np.hypot(X - 218, Y - 17) <= 3.2
    put(eye, "14202c")
    put((PX >= 216) & (PX < 218) & (PY >= 16) & (PY < 18), "ffffff")
    gill = (abs(np.hypot(X - 214, Y - 17) - 10.5) < .6) & body & (X > 219) & (Y < 23)
    put(gill, FISH[2])
    for x, y, r in ((265.5,26.5,2.4), (271,17,2), (200,28,2)):
        drop = np.hypot(X - x, Y - y) <= r
        put(grow(drop, 2), INK)
        put(drop, "b4ecea")
    return Image.fromarray(a, "RGBA")


def draw_all(content):
    save(logo(), content / "ui/assets/title/logo.png")
