"""Draws a fish from a few numbers: fins, a body line, a column of shades, marks, mouth and eye.

A fish is 64x32, its snout in column 0 and the end of its tail in column 63.
Paint it from back to front: tail and fins, body, spiny fin, marks, gill, side fin, mouth, eye.
Each colour belongs to a ramp: its line first, then its shades from dark to light."""
import numpy as np
from PIL import Image
from pix import rgb, shape, curve, edge, shifted

W, H = 64, 32
PY, PX = np.mgrid[0:H, 0:W]          # pixel numbers
Y, X = PY + 0.5, PX + 0.5            # pixel centres

EYE = dict(k="0d1420", w="ffffff", g="f2c14a")
EYES = {                             # i is the iris, the colour of the species
    "small": """
.kkk.
kwwkk
kwkkk
kkkik
.kkk.""",
    "medium": """
.kkkk.
kwwkkk
kwkkkk
kkkkik
.kkkk.""",
    "large": """
.kkkk.
kwwkkk
kwwkkk
kkkkkk
kkkkik
.kkkk.""",
    "huge": """
..kkkk.
.kwwkkk.
kkwwkkkk
kkkkkkkk
kkkkkikk
.kkkiik.
..kkkk.""",
    "glassy": """
.kkkk.
kwwkkk
kwkiik
kkiiik
.kkkk.""",
}


def ramp(text):
    return text.split()


class Fish:
    def __init__(self):
        self.ramps = [["000000"] * 6]
        self.ramp = np.zeros((H, W), int)
        self.shade = np.zeros((H, W), int)
        self.mask = np.zeros((H, W), bool)
        self.keep = np.zeros((H, W), bool)     # placed by hand, not touched by the outline
        self.thin = np.zeros((H, W), bool)     # parts where two pixels must do
        self.hair = []                         # barbels: drawn last, outside the outline

    def put(self, where, colours, shade):
        if colours not in self.ramps:
            self.ramps.append(colours)
        self.ramp[where] = self.ramps.index(colours)
        self.shade[where] = np.broadcast_to(shade, (H, W))[where]
        self.mask |= where

    def tone(self, where, by, least=1, most=9):
        """Lighter or darker by whole shades, in whatever ramp is there."""
        where = where & self.mask
        self.shade[where] = np.clip(self.shade[where] + by, least, most)

    # Fins

    def fin(self, points, colours, focus=None, rays=8, light=3, dark=2, front=False):
        """A fin whose rays fan out from the focus, one every so many degrees.
        Without a focus they lean back from inside the body."""
        m = shape(points, (W, H))
        if focus is None:
            xs, ys = [p[0] for p in points], [p[1] for p in points]
            above = sum(ys) / len(ys) < 16
            focus = (min(xs) - 6, max(ys) + 14) if above else (min(xs) - 6, min(ys) - 14)
        angle = np.degrees(np.arctan2(Y - focus[1], X - focus[0]))
        self.put(m, colours, np.where((angle / rays) % 1 < 0.4, dark, light))
        if front:                              # its shadowed edge, so that it stands off the body
            below, right, above = shifted(m, 0, -1), shifted(m, -1, 0), shifted(m, 0, 1)
            self.shade[m & (~below | ~right & above)] = 1
            self.tidy(m)
        return m

    def side_fin(self, x, y, colours, length=10, drop=3, width=4):
        """The leaf-shaped fin on the flank, from its root backwards."""
        self.fin([(x,y,1), (x + length * .5,y + drop * .1), (x + length,y + drop,1), (x + length * .45,y + drop * .4 + width), (x,y + 1.6,1)],
                 colours, (x - 6, y - 1), 14, front=True)

    def crest(self, x0, heights, colours, teeth=(0, 1, 2, 2), light=3, dark=2):
        """A spiny fin that grows out of the back: a saw with one tooth every few pixels.
        heights: (x, height above the back). teeth: how far each column of a tooth falls back."""
        xs, hs = zip(*heights)
        for x in range(x0, int(xs[-1])):
            k = (x - x0) % len(teeth)
            tip = round(self.top[x - k] - np.interp(x - k + .5, xs, hs)) + teeth[k]
            tip = min(tip, round(self.top[x]) - 1)
            column = (PX == x) & ~self.skin & (PY < self.top[x] + 1) & (PY >= tip)
            self.put(column, colours, dark if k == 0 else light)
            self.tone(column & shifted(self.skin, 0, -1), -1)

    def finlets(self, columns, colour=None):
        """The row of tiny fins between the last fins and the tail, two pixels each; dark ones without a colour."""
        for x in columns:
            for y, step in ((16, -1), (17, 1)):
                while self.mask[y, x]:
                    y += step
                self.shade[y - step, x:x + 2] = 0
                self.dots(x, y, "gg", dict(g=colour or self.ramps[self.ramp[y - step, x]][0]))

    # Body and its marks

    def body(self, points, colours, column, bend=0.6):
        """column: (depth, shade) from the back (0) to the belly (1); bend: how much darker the tail is."""
        m = shape(points, (W, H))
        line = np.array(curve(points))
        top, bottom = np.full(W, 99.0), np.full(W, -99.0)
        for a, b in zip(line, np.roll(line, -1, 0)):
            lo, hi = sorted((a[0], b[0]))
            for x in range(max(int(lo) - 1, 0), min(int(hi) + 1, W)):
                if lo <= x + .5 <= hi and hi > lo:
                    y = a[1] + (b[1] - a[1]) * (x + .5 - a[0]) / (b[0] - a[0])
                    top[x], bottom[x] = min(top[x], y), max(bottom[x], y)
        empty = top > 90
        top[empty], bottom[empty] = H / 2, H / 2 + 1
        self.top, self.bottom, self.skin = top, bottom, m
        self.t = np.clip((Y - top) / np.maximum(bottom - top, 1), 0, 1)
        v = np.interp(self.t, *zip(*column)) - bend * ((X + 40 * np.maximum(self.t - .6, 0)) / W - 0.4)
        end = max(p[0] for p in points)
        v = v - np.clip((X - end + 6) / 6, 0, 1) * 1.8
        behind = self.mask & ~m
        touch = shifted(m, 0, -1) | shifted(m, 0, 1) | shifted(m, 1, 0)
        self.put(m, colours, np.clip(np.floor(v), 1, len(colours) - 1))
        self.tone(behind & touch, -1)          # fins are darker where they leave the body
        return m

    def flank(self, x0, x1, upper, lower, wave=0, length=12):
        """The part of the body between two depths, for stripes and coloured sides."""
        sway = wave * np.sin(X * 2 * np.pi / length)
        return self.skin & (PX >= x0) & (PX < x1) & (self.t + sway >= upper) & (self.t + sway < lower)

    def dye(self, where, colours, by=0):
        """Other colours in the same light."""
        where = where & self.mask
        self.put(where, colours, np.clip(self.shade + by, 1, len(colours) - 1))

    def scales(self, x0, x1, depth=(.1, .9), by=-1, dx=4, dy=4):
        """Rows of small arcs that open towards the head."""
        inner = self.skin & ~edge(self.mask) & (self.t > depth[0]) & (self.t < depth[1])
        for j in range(-2, 9):
            for i in range(20):
                x, y = x0 + i * dx + (j % 2) * (dx // 2), 16 + (j - 4) * dy
                m = np.zeros((H, W), bool)
                for px, py in ((x, y - 1), (x + 1, y), (x, y + 1)):
                    if px < x1 and 0 <= py < H:
                        m[py, px] = True
                if (m & inner).sum() == 3:
                    self.tone(m, by)

    def glints(self, x0, x1, depth, width, by=1, dx=4, dy=2):
        """Light on the flank: staggered pixels inside a long thin lens."""
        lens = np.clip(1 - ((X - (x0 + x1) / 2) / ((x1 - x0) / 2)) ** 2, 0, 1)
        row = PY // dy
        on = (PY % dy == 0) & ((PX + (row % 2) * (dx // 2)) % dx < dx // 2)
        self.tone(self.skin & on & (abs(self.t - depth) < width * lens), by, 1, 5)

    def sheen(self, x0, x1, depth, width, by=1):
        """The same as one smooth streak, for fish without visible scales."""
        lens = np.clip(1 - ((X - (x0 + x1) / 2) / ((x1 - x0) / 2)) ** 2, 0, 1)
        self.tone(self.skin & (abs(self.t - depth) < width * lens), by, 1, 5)

    def belly_shadow(self, x0=0, x1=64):
        """One darker row above the lower line of the body, and where it meets the fins below."""
        line = edge(self.mask) & self.skin & shifted(~self.mask, 0, -1)
        seam = self.skin & shifted(self.mask & ~self.skin, 0, -1)
        self.tone(self.skin & ~line & (shifted(line, 0, -1) | seam) & (X > x0) & (X < x1), -1)

    # Lines and single pixels

    def stroke(self, points, by=-1, to=None, barbel=None):
        """A line one pixel thin: gill cover or mouth; with a colour, a barbel outside the body."""
        path = []
        for x, y in curve(points, closed=False, steps=40):
            p = (int(np.floor(x)), int(np.floor(y)))
            if not path or path[-1] != p:
                path.append(p)
        i = 1
        while i < len(path) - 1:               # no corners: a step goes straight or slanted
            (ax, ay), (bx, by_), (cx, cy) = path[i - 1:i + 2]
            if (ax == bx or ay == by_) and (bx == cx or by_ == cy) and ax != cx and ay != cy:
                del path[i]
            i += 1
        m = np.zeros((H, W), bool)
        for x, y in path:
            if 0 <= x < W and 0 <= y < H:
                m[y, x] = True
        if barbel:
            self.hair.append((m, barbel))
        elif to is not None:
            self.shade[m & self.mask] = to
        else:
            self.tone(m, by)
        return m

    def tidy(self, where=None):
        """Takes away single stray pixels. Call it before the details that are meant to be single."""
        e = edge(self.mask)
        key = np.where(self.mask & ~e, self.ramp * 10 + self.shade, -1)
        sides = [np.roll(key, step, (0, 1)) for step in ((0, 1), (0, -1), (1, 0), (-1, 0))]
        alone = (key >= 0) & ~np.any([s == key for s in sides], axis=0) & ~self.keep
        if where is not None:
            alone &= where
        for y, x in zip(*np.nonzero(alone)):
            near = [s[y, x] for s in sides if s[y, x] >= 0]
            if near:
                best = max(near, key=near.count)
                self.ramp[y, x], self.shade[y, x] = divmod(best, 10)

    def dots(self, x, y, text, colours=EYE):
        """Pixels placed by hand. Digits: shade of the ramp that is there. + and -: one lighter,
        one darker. x: cut away. Letters: colours. A dot leaves what is there."""
        for j, row in enumerate(text.strip("\n").split("\n")):
            for i, ch in enumerate(row):
                px, py = x + i, y + j
                if ch in ". " or not (0 <= px < W and 0 <= py < H):
                    continue
                here = np.zeros((H, W), bool)
                here[py, px] = True
                if ch == "x":
                    self.mask[py, px] = False
                elif ch in "+-":
                    self.tone(here, 1 if ch == "+" else -1)
                elif ch.isdigit():
                    self.shade[py, px] = int(ch)
                else:
                    self.put(here, [colours[ch]], 0)
                    self.keep[py, px] = True

    def spots(self, places, by=-1, colour=None, text="#"):
        """The same small mark in many places."""
        for x, y in places:
            for j, row in enumerate(text.split("/")):
                for i, ch in enumerate(row):
                    if ch == "#" and 0 <= x + i < W and 0 <= y + j < H and self.mask[y + j, x + i]:
                        if colour:
                            self.dots(x + i, y + j, "c", dict(c=colour))
                        else:
                            self.dots(x + i, y + j, str(max(self.shade[y + j, x + i] + by, 1)))

    def eye(self, x, y, kind="medium", iris="f2c14a", rim=None):
        """rim: a light half ring behind and below, where a dark head would swallow the eye."""
        text = EYES[kind]
        rows = text.strip("\n").split("\n")
        if rim:
            ball = np.zeros((H, W), bool)
            for j, row in enumerate(rows):
                for i, ch in enumerate(row):
                    ball[y + j, x + i] = ch not in ". "
            ring = (shifted(ball, 1, 0) | shifted(ball, 0, 1)) & ~ball & self.mask & ~edge(self.mask)
            self.put(ring, [rim], 0)
        self.dots(x, y, text, dict(EYE, i=iris))

    # The picture

    def image(self):
        shade = self.shade.copy()
        e = edge(self.mask)
        # A part two pixels thin keeps its colour on the lit side.
        empty = ~self.mask
        thin = e & shifted(empty, 0, 1) & shifted(self.mask, 0, -1) & shifted(empty, 0, -2) | \
            e & shifted(empty, 1, 0) & shifted(self.mask, -1, 0) & shifted(empty, -2, 0)
        shade[e & ~self.keep & ~(thin & self.thin)] = 0
        a = np.zeros((H, W, 4), np.uint8)
        for i, colours in enumerate(self.ramps):
            table = np.array([rgb(c) for c in colours], np.uint8)
            here = self.mask & (self.ramp == i)
            a[..., :3][here] = table[np.clip(shade[here], 0, len(colours) - 1)]
        a[..., 3] = self.mask * 255
        for m, colour in self.hair:
            a[m] = rgb(colour) + (255,)
        return Image.fromarray(a, "RGBA")


def forked_tail(root, tips, notch, bulge=0.5):
    """root: x, top, bottom; tips: x, top, bottom; notch: x where the fork ends."""
    x, a, b = root
    tx, u, v = tips
    m = (a + b) / 2

    def lobe(edge_y, tip, s):                  # s: 1 upper lobe, -1 lower lobe; the tips are round
        return [(x + (tx - x) * .5, edge_y + (tip - edge_y) * .6 - s * bulge),
                (tx - 1.4, tip), (tx, tip + s * 1.8), (tx - 1.2, tip + s * 4), (notch + .3, m - s * 2)]

    return [(x, a, 1)] + lobe(a, u, 1) + [(notch, m)] + lobe(b, v, -1)[::-1] + [(x, b, 1)]


def sickle_tail(root, reach=14.2, thick=0, middle=16.5):
    """The stiff half moon of fast fish. root: x where it leaves the body; reach: half its height."""
    x, t, m = root, thick, middle
    return [(x, m - 1.5, 1), (58 - t, m - reach * .5), (61 - t, m - reach, 1), (64, m - reach, 1), (64, m - reach * .8), (62.6, m - reach * .4),
            (61, m), (62.6, m + reach * .4), (64, m + reach * .8), (64, m + reach, 1), (61 - t, m + reach, 1), (58 - t, m + reach * .5), (x, m + 1.5, 1)]
