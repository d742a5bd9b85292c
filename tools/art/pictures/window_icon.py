"""The window's icon: a goldfish that leaps out of the sea. It must still be a fish at 16 pixels."""
import numpy as np
from PIL import Image
from pix import rgb, save, shape, shifted

N = 64
PY, PX = np.mgrid[0:N, 0:N]
X, Y = PX + .5, PY + .5
FISH = "57162c c23c24 f0782a ffae50 ffdc88".split()


def outlined(mask):
    """The shape and a line of two pixels around it."""
    for i in range(2):
        mask = mask | shifted(mask, 1, 0) | shifted(mask, -1, 0) | shifted(mask, 0, 1) | shifted(mask, 0, -1)
    return mask


def window_icon():
    a = np.zeros((N, N, 4), np.uint8)

    def put(where, colour):
        a[where] = rgb(colour) + (255,)

    corner = np.hypot(np.maximum(abs(X - 32) - 16, 0), np.maximum(abs(Y - 32) - 16, 0))
    plate, inner = corner <= 16, corner <= 13
    put(plate, "0d2c3a")
    put(inner, "9edfde")
    put(inner & (Y > 27), "b8e8e4")
    put(inner & (Y > 36), "d4f4ee")
    wave = 43 + 1.8 * np.sin(X / 4.6 + 1)
    body = shape([(9,33),(10,24),(16,16),(26,12),(36,14),(44,21),(48,29),(44,33),(38,32),(33,37),(25,41),(15,40)], (N, N))
    tail = shape([(43,28,1),(48,24),(55,22),(58,25),(54,31),(55,39),(52,43),(47,40),(43,34,1)], (N, N))
    fin = shape([(21,14,1),(25,7.6),(33,7),(40,12),(42,20,1)], (N, N))
    whole = body | tail | fin
    put(outlined(whole) & inner, FISH[0])
    put(tail | fin, FISH[2])
    put((tail | fin) & (np.degrees(np.arctan2(Y - 30, X - 28)) % 16 < 6), FISH[1])
    put(body, FISH[3])
    put(body & (np.hypot((X - 25) / 22, (Y - 34) / 19) > 1), FISH[2])
    put(body & (np.hypot((X - 23) / 13, (Y - 40) / 8) < 1), FISH[4])
    gill = abs(np.hypot(X - 14, Y - 28) - 15) < .8
    put(gill & body & (X > 24) & (Y > 18) & (Y < 38), FISH[2])
    eye = np.hypot(X - 18.5, Y - 25.5)
    put(eye <= 5.6, "14202c")
    put(np.hypot(X - 17, Y - 23.5) <= 2.2, "ffffff")
    put((abs(X - 21) < 1) & (abs(Y - 28) < 1), "ffc450")
    put((abs(Y - 34.5 - (X - 12) * .2) < .9) & (X > 10) & (X < 16), FISH[1])
    sea = inner & (Y > wave)
    put(sea, "4fb3bd")
    put(sea & (Y > wave + 5), "238697")
    put(inner & (abs(Y - wave) < 1.4), "ffffff")
    for x, y, r in ((50, 14, 2.6), (55.5, 19, 1.5)):
        put((np.hypot(X - x, Y - y) <= r) & inner, "ffffff")
    return Image.fromarray(a, "RGBA")


def draw_all(content):
    save(window_icon(), content / "ui/assets/window_icon.png")
