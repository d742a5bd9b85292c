"""The voice of the animals: one friendly speaker, a short syllable for every letter.

Texts are spoken letter by letter, up to forty a second, faster and slower for
higher and deeper voices. So every syllable is short, round, and quiet at both ends.
"""
import numpy as np

from kit import RATE, burst, chance, decibels, loudest, ramp, save, seconds

PITCH = 252
LENGTH = 0.085

# Where the mouth rings, in Hz
VOWELS = {
    "a": (880, 1450, 2800),
    "e": (560, 2050, 2900),
    "i": (380, 2450, 3250),
    "o": (560, 980, 2700),
    "u": (400, 900, 2550),
    "-": (600, 1500, 2750),
}

# How a letter begins: where the mouth rings before the vowel, how long it takes to get
# there, how much voice there is meanwhile, and a breath as (loudness, lowest and highest Hz).
SOFT = {
    "":  (None, 0, 1, None),
    "b": ((300, 800, 2300), 0.013, 0.35, None),
    "d": ((300, 1750, 2700), 0.012, 0.35, None),
    "g": ((300, 2200, 2500), 0.014, 0.35, None),
    "p": ((380, 800, 2300), 0.008, 0.05, (0.10, 500, 1500)),
    "t": ((380, 1800, 2800), 0.008, 0.05, (0.09, 2200, 4200)),
    "k": ((380, 2100, 2500), 0.010, 0.05, (0.10, 1300, 2600)),
    "f": ((420, 1100, 2400), 0.016, 0.20, (0.06, 1200, 3800)),
    "s": ((400, 1700, 2700), 0.018, 0.15, (0.06, 3400, 5600)),
    "h": (None, 0.013, 0.25, (0.09, 700, 2600)),
    "m": ((260, 1000, 2200), 0.020, 0.60, None),
    "n": ((260, 1600, 2500), 0.020, 0.60, None),
    "l": ((360, 1200, 2900), 0.019, 0.75, None),
    "r": ((420, 1150, 1650), 0.022, 0.75, None),
    "w": ((320, 620, 2300), 0.022, 0.70, None),
    "y": ((300, 2500, 3300), 0.022, 0.70, None),
}

# Every letter: how it begins, and its vowel
LETTERS = {
    "a": ("", "a"), "b": ("b", "e"), "c": ("k", "e"), "d": ("d", "e"), "e": ("", "e"), "f": ("f", "e"),
    "g": ("g", "o"), "h": ("h", "a"), "i": ("", "i"), "j": ("y", "e"), "k": ("k", "a"), "l": ("l", "e"),
    "m": ("m", "u"), "n": ("n", "e"), "o": ("", "o"), "p": ("p", "i"), "q": ("k", "u"), "r": ("r", "a"),
    "s": ("s", "e"), "t": ("t", "i"), "u": ("", "u"), "v": ("w", "i"), "w": ("w", "o"), "x": ("s", "i"),
    "y": ("y", "a"), "z": ("s", "o"), "fallback": ("m", "-"),
}


def syllable(beginning, vowel, name):
    first, change, voice, breath = SOFT[beginning]
    t = seconds(LENGTH)
    opened = ramp(t, 0.2 * change, change + 0.012) if change else np.ones(len(t))
    rings = [a + (b - a) * opened for a, b in zip(first or VOWELS[vowel], VOWELS[vowel])]
    pitch = PITCH * (1.03 - 0.07 * t / LENGTH)
    phase = 2 * np.pi * np.cumsum(pitch) / RATE
    sound = np.zeros(len(t))
    for k in range(1, 19):
        # The throat is dark and the mouth makes it bright where it rings.
        mouth = 0.05 + sum(level / (1 + ((k * pitch - ring) / width) ** 2)
                           for ring, width, level in zip(rings, (150, 210, 300), (1, 0.6, 0.28)))
        spread = np.pi * k * k / 4  # harmonics that don't all peak at once are softer to the ear
        sound += np.sin(k * phase + spread) * mouth / k ** 0.55 / (1 + (k * pitch / 3600) ** 4)
    sound *= voice + (1 - voice) * opened
    if breath:
        level, low, high = breath
        air = burst(chance(f"breath {name}"), LENGTH, low, high)
        sound += level * air * ramp(t, 0, 0.006) * (1 - ramp(t, 0.5 * change, change + 0.02))
    # At full speed the next syllable begins long before this one ends, so it bows out early.
    bow = np.exp(-np.maximum(t - change - 0.013, 0) / 0.019)
    return sound * ramp(t, 0, 0.008) * bow * (1 - ramp(t, 0.045, LENGTH - 0.0005))


def make():
    for name, (beginning, vowel) in LETTERS.items():
        sound = syllable(beginning, vowel, name)
        sound -= sound.mean() * np.hanning(len(sound)) * 2
        save(f"sound/dialogue/animalese/placeholder/{name}.wav", sound * decibels(-23 - loudest(sound)))
