"""How finished pictures are stored."""
import numpy as np
from PIL import Image


def store(picture, path):
    """Writes a small PNG: a palette where the picture has few colours. The same picture gives the same bytes."""
    path.parent.mkdir(parents=True, exist_ok=True)
    pixels = np.array(picture.convert("RGBA"))
    colours, index = np.unique(pixels.reshape(-1, 4), axis=0, return_inverse=True)
    if len(colours) > 256:
        picture.save(path, optimize=True)
        return
    small = Image.fromarray(index.reshape(pixels.shape[:2]).astype(np.uint8), "P")
    small.putpalette(colours[:, :3].tobytes())
    small.save(path, optimize=True, transparency=colours[:, 3].tobytes())
