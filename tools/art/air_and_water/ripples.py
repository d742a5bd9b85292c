#!/usr/bin/python3
"""Paints the tile that moves on all water: soft blobs.

Needs Debian's packages python3-numpy and python3-pil.
"""
import pathlib

import numpy as np
from PIL import Image

SIZE = 64


def blobs(seed, cells):
    """Soft round noise that joins at the edges, from 0 to 1."""
    random, way = np.random.default_rng(seed), np.fft.fftfreq(SIZE) * SIZE
    far = np.hypot(way[:, None], way[None, :])
    noise = np.fft.ifft2(np.fft.fft2(random.normal(size=(SIZE, SIZE))) * np.exp(-((far - cells * .55) / (cells * .3)) ** 2)).real
    return np.clip(noise / noise.std() * .2 + .5, 0, 1)


exported = pathlib.Path(__file__).resolve().parents[3] / 'content/art/exported/environment'
Image.fromarray((blobs(2, 8) * 255 + .5).astype(np.uint8)).save(exported / 'ripples.png', optimize=True)
