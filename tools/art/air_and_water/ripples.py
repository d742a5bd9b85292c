#!/usr/bin/python3
"""Paints the tile that moves on all water. Red: short flat strokes; green: other ones, for the far view; blue: soft blobs.

Needs Debian's packages python3-numpy and python3-pil.
"""
import pathlib

import numpy as np
from PIL import Image

SIZE = 64


def strokes(seed, count):
    """Flat strokes whose ends bend down by one texel."""
    random, tile = np.random.default_rng(seed), np.zeros((SIZE, SIZE))
    for _ in range(count):
        x, y, width = *random.integers(0, SIZE, 2), random.integers(5, 12)
        for i in range(width):
            tile[(y + (i < 2 or i >= width - 2)) % SIZE, (x + i) % SIZE] = 1
    return tile


def blobs(seed, cells):
    """Soft round noise that joins at the edges, from 0 to 1."""
    random, way = np.random.default_rng(seed), np.fft.fftfreq(SIZE) * SIZE
    far = np.hypot(way[:, None], way[None, :])
    noise = np.fft.ifft2(np.fft.fft2(random.normal(size=(SIZE, SIZE))) * np.exp(-((far - cells * .55) / (cells * .3)) ** 2)).real
    return np.clip(noise / noise.std() * .2 + .5, 0, 1)


tile = np.stack([strokes(6, 20), strokes(9, 16), blobs(2, 8)], 2)
exported = pathlib.Path(__file__).resolve().parents[3] / 'content/art/exported/environment'
Image.fromarray((tile * 255 + .5).astype(np.uint8)).save(exported / 'ripples.png', optimize=True)
