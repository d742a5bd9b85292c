"""The shop's awning: two stripes of cloth, to be repeated along the counter."""
import numpy as np
from pix import rgb, save
from PIL import Image

STRIPE, HEIGHT = 28, 35
Y, X = np.mgrid[0:HEIGHT, 0:STRIPE] + 0.5
BLUE, CREAM = ("2f9aaa", "1f7484"), ("f5eed9", "d9cfb0")  # in the light and in the fold
SHADOW = (10, 36, 48, 89)


def cloth(bottom):
    """A stripe with a round end."""
    radius = STRIPE / 2
    below = np.maximum(Y - bottom + radius, 0)
    return (X - radius) ** 2 + below ** 2 <= radius ** 2


def stripe(light, fold):
    pixels = np.zeros((HEIGHT, STRIPE, 4), np.uint8)
    pixels[cloth(HEIGHT)] = SHADOW
    pixels[cloth(HEIGHT - 4)] = rgb(fold) + (255,)
    pixels[cloth(HEIGHT - 8) & (Y > 3)] = rgb(light) + (255,)
    return pixels


def draw_all(content_folder):
    awning = Image.fromarray(np.hstack([stripe(*BLUE), stripe(*CREAM)]), "RGBA")
    save(awning, content_folder / "ui/assets/shop/awning.png")
