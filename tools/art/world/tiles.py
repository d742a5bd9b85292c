"""Small painted tiles that join at their edges. Every texel is one of a few shades, never a blend."""
import numpy as np
from PIL import Image

RAMPS = {name: colors.split() for name, colors in {
    'grass': '6b9a55 7daa59 90b95d a4c766', 'sand': 'd3a26c e8be82 f8d69a ffe8b8', 'path': '9a7a58 b8946b cfad80 dfc397 e6dcc0',
    'cliff': '6f5f5c 97806f bda184 dcc49c', 'earth': '6b4a3a 875f45 a47652 bd9066', 'stone': '7a7468 9b9180 b8ad95 d2c8ab',
    'rock': '4f6068 6c7f84 8fa09f b5c0b6', 'leaf': '2f6a58 45895a 68a65c 98c468', 'bush': '3d7a50 559652 7bb058 a5ca66',
    'blossom': 'b0566a d27c82 eaa49c f8cdb8', 'wood': '7a5040 9a6b4a b07f55 cda06c', 'pale_wood': '9a6b4a b98758 cda06c dfba86',
    'grey_wood': '6f6257 948470 b0a08a c6b79d', 'roof': '8c3d3c b45343 d06f50 e69468', 'teal': '1d6a78 2b8590 45a3a6 6fc0b8'}.items()}


def rgb(text):
    return tuple(int(text[i:i + 2], 16) for i in (0, 2, 4))


def linear(text):
    """A colour as vertex colours want it."""
    c = np.array(rgb(text)) / 255
    return np.where(c <= .04045, c / 12.92, ((c + .055) / 1.055) ** 2.4)


def picture(shades, colors):
    """shades: which colour each texel has; a real number takes the nearest."""
    image = Image.fromarray(np.clip(np.rint(shades), 0, len(colors) - 1).astype('u1'), 'P')
    image.putpalette([c for text in colors for c in rgb(text)])
    return image


def blobs(size, count, seed, tall=1.0):
    """Round spots about count to a side, between -1 and 1 for the most part."""
    f = np.fft.fftfreq(size) * size
    far = np.hypot(f[:, None] * tall, f[None, :])
    noise = np.random.default_rng(seed).normal(size=(size, size))
    a = np.fft.ifft2(np.fft.fft2(noise) * np.exp(-((far - count * .55) / (count * .30)) ** 2)).real
    return a / a.std() * .5


def stamps(size, count, seed, marks):
    """Strews marks ((dx, dy, shade), ...) over an empty tile."""
    r, a = np.random.default_rng(seed), np.zeros((size, size))
    for x, y in r.integers(0, size, (count, 2)):
        for dx, dy, shade in marks[r.integers(len(marks))]:
            a[(y + dy) % size, (x + dx) % size] = shade
    return a


def grass():
    """512 texels for 32 units: tufts, and broad patches in two more shades."""
    n = 512
    tuft = ((0, 0, 1), (0, 1, 1), (-1, 1, 0), (1, -1, 1), (0, 2, -1), (1, 1, -1))
    shade = ((0, 0, -1), (1, 0, -1))
    broad = blobs(n, 5, 1) * 1.1 + blobs(n, 11, 2) * .55 + blobs(n, 40, 3) * .16
    a = 1.9 + np.where(broad > .70, .62, np.where(broad < -.85, -.62, 0))
    return picture(a + stamps(n, 5000, 4, (tuft, tuft, shade)) * .8, RAMPS['grass'])


def sand():
    """256 texels for 16 units."""
    n = 256
    broad = blobs(n, 4, 5, 1.5) + blobs(n, 9, 6, 1.5) * .5 + blobs(n, 30, 7, 2) * .14
    strokes = [tuple((i, 0, v) for i in range(w)) for w in (1, 2, 3, 4) for v in (-1, 1)]
    return picture(2 + np.where(broad > .50, .9, 0) + stamps(n, 560, 8, strokes) * .8, RAMPS['sand'])


def path():
    """128 texels for 8 units: trodden earth with flat stones."""
    n = 128
    y, x = np.mgrid[0:n, 0:n]
    a = 2 + np.where(blobs(n, 4, 9) + blobs(n, 14, 10) * .3 > .36, .9, 0) + stamps(n, 90, 11, [((0, 0, -1), (1, 0, -1)), ((0, 0, -1),)])
    r = np.random.default_rng(12)
    for _ in range(44):
        cx, cy, w = *r.integers(0, n, 2), r.uniform(1.8, 4.4)
        dx, dy = (x - cx + n // 2) % n - n // 2, (y - cy + n // 2) % n - n // 2
        a[(np.abs(dx) / 1.35) ** 2.6 + np.abs(dy - 1) ** 2.6 < w ** 2.6] = 1
        a[(np.abs(dx) / 1.35) ** 2.6 + np.abs(dy) ** 2.6 < w ** 2.6] = 4
    return picture(a, RAMPS['path'])


def strata(ramp, seed, fringe=True):
    """64 x 128 texels for 4 units along a wall and 8 down from its top, where the grass hangs over."""
    w, h = 64, 128
    y, x = np.mgrid[0:h, 0:w]
    bend = blobs(128, 2, seed)[:1, :w * 2:2] * .22 + blobs(128, 5, seed + 1)[:1, :w * 2:2] * .08
    layer = y / 16 * 1.30 + bend + .12 * np.sin(y * .21)
    part, number = layer % 1, np.floor(layer).astype(int)
    a = 2 + np.where(number % 2 == 0, .4, -.35) + np.where(part < .14, -1.1, np.where(part > .80, .8, 0))
    spots = stamps(128, 90, seed + 2, [((0, 0, -1), (1, 0, -1)), ((0, 0, 1), (1, 0, 1), (2, 0, 1))])[:, :w]
    a = np.clip(np.rint(a + spots * .5), 0, 3)
    colors = RAMPS[ramp] + ['90b95d', '5f8f52']
    if fringe:
        tooth = 3 + 2 * np.abs((x / 8) % 1 - .5) * 2 + 2 * (np.sin(x * 2 * np.pi / 32) > .2) + (x % 5 == 0)
        a = np.where(y < tooth, 4, np.where(y < tooth + 1.5, 5, a))
    return picture(a, colors)


def stone():
    """64 texels for 4 units: the pond's rim and bed."""
    spots = stamps(64, 40, 22, [((0, 0, -1), (1, 0, -1)), ((0, 0, 1), (1, 0, 1))])
    return picture(2 + np.where(blobs(64, 3, 20) + blobs(64, 9, 21) * .4 > .35, .8, 0) + spots, RAMPS['stone'])


def boards(ramp='wood', seed=50):
    """32 texels for 2 units: four boards, one above the other."""
    r, a = np.random.default_rng(seed), np.zeros((32, 32))
    for top in range(0, 32, 8):
        a[top:top + 8] = r.choice([1, 2, 2])
        a[top + 1] += 1
        a[top] = 0
        x, y, w = r.integers(32), top + r.integers(3, 7), r.integers(5, 12)
        a[y, (x + np.arange(w)) % 32] -= 1
    return picture(a, RAMPS[ramp])


def shingles():
    """32 texels for 2 units: rows of roof tiles, each moved by half a tile."""
    r, a = np.random.default_rng(51), np.zeros((32, 32))
    for row in range(4):
        for column in range(4):
            x, y = (column * 8 + row % 2 * 4 + np.arange(8)) % 32, row * 8 + np.arange(8)
            tile = np.full((8, 8), r.choice([1.6, 2, 2, 3]))
            tile[0] += .6
            tile[:, 0] = tile[7] = 1
            tile[7, 1:] = 0
            a[np.ix_(y, x)] = tile
    return picture(a, RAMPS['roof'])


def leaves(ramp, seed=52):
    """64 texels for 4 units across; from top to bottom the shade falls, with a leafy edge between the shades."""
    leaf = ((0, 0), (-1, 1), (0, 1), (1, 1), (-2, 2), (-1, 2), (0, 2), (1, 2), (-1, 3), (0, 3))
    edge = stamps(64, 85, seed, [tuple((x, y, v) for x, y in leaf) for v in (-1, 1)])
    light = 1 - np.arange(64)[:, None] / 64 + edge * .115
    return picture(np.digitize(light, [.42, .64, .86]), RAMPS[ramp])
