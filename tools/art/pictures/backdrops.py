"""Two tiles of small shapes that drift behind the menus. White where a shape is, clear elsewhere;
both join without a seam, and the menu chooses the colours."""
import numpy as np
from PIL import Image
from pix import curve, save, shape

SIZE = 128
Y, X = np.mgrid[0:SIZE, 0:SIZE] + 0.5


class Tile:
    def __init__(self):
        self.mask = np.zeros((SIZE, SIZE), bool)

    def put(self, picture, x, y, flip=False):
        """Lays a shape down around its middle; what leaves on one side comes in on the other."""
        if flip:
            picture = picture[:, ::-1]
        h, w = picture.shape
        for j, i in zip(*np.nonzero(picture)):
            self.mask[(y - h // 2 + j) % SIZE, (x - w // 2 + i) % SIZE] = True

    def image(self):
        a = np.zeros((SIZE, SIZE, 4), np.uint8)
        a[self.mask] = 255
        return Image.fromarray(a, "RGBA")


def centres(size):
    """Where the pixels of a small picture have their middles."""
    return np.meshgrid(np.arange(size[0]) + .5, np.arange(size[1]) + .5)


def line(points, size, thick):
    x, y = centres(size)
    m = np.zeros(x.shape, bool)
    for px, py in curve(points, False, 20):
        m |= np.hypot(x - px, y - py) <= thick / 2
    return m


def round_fish():
    size = (36, 22)
    body = shape([(0,12),(4,6),(12,2.4),(20,4),(27,9.4),(27,13.6),(20,18.6),(12,20),(4,17)], size)
    tail = shape([(25,11,1),(30,5),(35.6,4,1),(33,11.5),(35.6,19,1),(30,18),(25,12,1)], size)
    fin = shape([(10,4,1),(14,.2),(20,1),(24,7,1)], size)
    gill = line([(10.5,6.5),(12.5,11.5),(10.5,16.5)], size, 1.2)
    x, y = centres(size)
    return (body | tail | fin) & ~gill & (np.hypot(x - 6, y - 9) > 1.8)


def long_fish():
    size = (42, 18)
    body = shape([(0,9.4),(6,5.6),(16,3.8),(26,5.4),(35,8.6),(35,10.2),(26,13),(16,14.4),(6,12.6)], size)
    tail = shape([(33,9,1),(37.4,5),(41.6,.6,1),(39.4,9.4),(41.6,17.8,1),(37.4,14),(33,10,1)], size)
    fins = shape([(13,5,1),(15,.4,1),(21,5,1)], size) | shape([(24,12,1),(27,17),(29,12,1)], size)
    x, y = centres(size)
    stripe = line([(12,9),(30,9.4)], size, 1)
    return (body | tail | fins) & ~stripe & (np.hypot(x - 6, y - 8.4) > 1.5)


def star(size=1.0):
    n = int(27 * size) | 1
    x, y = centres((n, n))
    x, y = (x - n / 2) / size, (y - n / 2 - .7) / size
    angle, far = np.arctan2(x, -y), np.hypot(x, y)
    m = far <= 5.6 + 7.6 * (np.cos(5 * angle) * .5 + .5) ** 1.6
    for i in range(5):                         # a dimple on every arm
        a = i * 2 * np.pi / 5
        m &= np.hypot(x - 6 * np.sin(a), y + 6 * np.cos(a)) > 1
    return m


def shell():
    size = (27, 25)
    x, y = centres(size)
    far = np.hypot(x - 13.5, (y - 21) * .92)
    angle = np.degrees(np.arctan2(x - 13.5, 21 - y))
    fan = (far <= 17.4 + 1.2 * np.cos(np.radians(angle * 8.6))) & (abs(angle) < 78) & (y < 21.6)
    ribs = (abs((angle + 10.5) % 21 - 10.5) < 26 / np.maximum(far, 1)) & (far > 6)
    foot = (abs(x - 13.5) < 5.4) & (y > 19) & (y < 24)
    return fan & ~ribs | foot


def ring(radius):
    n = int(radius * 2 + 1)
    x, y = centres((n, n))
    far = np.hypot(x - n / 2, y - n / 2)
    glint = np.hypot(x - n / 2 + radius * .4, y - n / 2 + radius * .4) < radius * .2
    return (far <= radius) & (far > radius - 1.3) | glint


def hook():
    size = (19, 31)
    bend = line([(12.5,5,1),(12.5,21),(9.5,27),(5,27),(2.5,22.5),(2.5,18,1)], size, 2.6)
    barb = shape([(1,19,1),(2.6,13.6,1),(7.6,19.6,1)], size)
    x, y = centres(size)
    far = np.hypot(x - 12.5, y - 4)
    return bend & (y > 6) | barb | (far <= 3.6) & (far > 1.6)


def float_():
    x, y = centres((19, 33))
    ball = np.hypot((x - 9.5) / 8.6, (y - 17) / 9) <= 1
    stick = (abs(x - 9.5) < 1.1) & (y > 1)
    return ball & (abs(y - 17.5) > 1.1) | stick & (abs(y - 17) > 9) | (abs(x - 9.5) < 2.6) & (y < 4)


def coin():
    x, y = centres((25, 25))
    far = np.hypot(x - 12.5, y - 12.5)
    fish = shape([(5,12.5),(9,9),(14,9.6),(17,12),(20.6,8.6,1),(19.6,12.6),(20.6,16.6,1),(17,13.4),(14,15.6),(9,16)], (25, 25))
    return (far <= 12) & ~((far > 9.4) & (far < 10.5)) & ~fish


def snail():
    size = (33, 23)
    x, y = centres(size)
    house = np.hypot(x - 19, y - 10.4) <= 9.8
    spiral = line([(10,15),(12.4,7),(20,4.4),(25,10),(21.4,15),(16.6,12.6),(18,9.4),(20.4,10.4)], size, 1.3)
    foot = line([(4.6,14),(6,19.6),(14,20.6),(31,21)], size, 3.4)
    horns = line([(4.4,13),(2,8)], size, 1.4) | line([(5.4,13),(7.4,8.4)], size, 1.4)
    return house & ~spiral & (y < 18.6) | foot | horns


def horn():
    """A pointed snail's house, its turns cut apart."""
    size = (31, 21)
    house = shape([(0,10.6),(6,7),(14,3.4),(22,1),(28,3),(30.6,9),(29,15.6),(23,19.6),(14,17),(6,13.4)], size)
    turns = line([(8,5),(10.4,10),(9,15.4)], size, 1.2) | line([(14,2.6),(17,9.4),(15,18)], size, 1.2)
    mouth = line([(21.4,5.4),(25.6,9),(24.6,14.6),(20.4,16)], size, 1.4)
    return house & ~turns & ~mouth


def cup():
    size = (27, 29)
    x, y = centres(size)
    body = shape([(2,12,1),(20,12,1),(18.6,26),(15,28),(7,28),(3.4,26)], size)
    ear = np.hypot((x - 20) / 5.6, (y - 18) / 5)
    steam = line([(7.5,2),(9,4.6),(7,7),(8.5,9.4)], size, 1.5) | line([(13.5,1),(15,4),(13,6.6),(14.5,9.4)], size, 1.5)
    return body & (abs(y - 15) > .6) | (ear <= 1) & (ear > .56) & (x > 18) | steam


def sea_shapes():
    t = Tile()
    t.put(round_fish(), 24, 20)
    t.put(star(), 88, 21)
    t.put(shell(), 56, 63)
    t.put(horn(), 120, 63)
    t.put(long_fish(), 24, 106, flip=True)
    t.put(star(.75), 88, 106)
    for radius, x, y in ((5.5, 54, 30), (3.5, 62, 22), (4.5, 88, 60), (5.5, 10, 76), (3.5, 19, 70), (4.5, 56, 112), (5.5, 117, 102), (3.5, 124, 93)):
        t.put(ring(radius), x, y)
    return t.image()


def shop_shapes():
    t = Tile()
    t.put(hook(), 24, 21)
    t.put(coin(), 88, 20)
    t.put(snail(), 56, 64)
    t.put(float_(), 120, 63)
    t.put(round_fish(), 24, 106, flip=True)
    t.put(cup(), 88, 105)
    for radius, x, y in ((4.5, 56, 24), (3.5, 64, 17), (4.5, 88, 62), (4.5, 20, 64), (4.5, 57, 108), (3.5, 120, 104)):
        t.put(ring(radius), x, y)
    return t.image()


def draw_all(content):
    save(sea_shapes(), content / "ui/assets/backdrops/sea_shapes.png")
    save(shop_shapes(), content / "ui/assets/backdrops/shop_shapes.png")
