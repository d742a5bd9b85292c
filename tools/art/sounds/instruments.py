"""The few instruments of the island. Pitches are counted in semitones; 69 is the A of 440 Hz."""
from functools import lru_cache

import numpy as np

from kit import RATE, burst, chance, fade, ramp, seconds

STEPS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}


def pitch(name):
    """The pitch of a note written like F#4 or Bb3."""
    bend = name.count("#") - name[1:].count("b")
    return 12 * (int(name[-1]) + 1) + STEPS[name[0]] + bend


def hertz(note):
    return 440 * 2 ** ((note - 69) / 12)


def _ringing(t, frequencies, levels, lasting):
    """Tones that are struck together and die away one by one."""
    return sum(level * np.sin(2 * np.pi * f * t) * np.exp(-t / last)
               for f, level, last in zip(frequencies, levels, lasting) if f < 9000)


@lru_cache(maxsize=None)
def string(note, softness=1.0):
    """A gut string, plucked with the flesh of a finger."""
    f = hertz(note)
    last = 0.95 * (260 / f) ** 0.45
    t = seconds(min(5 * last, 4.5))
    k = np.arange(1, 25)
    levels = np.abs(np.sin(np.pi * k * 0.21)) / k ** 1.1 * np.exp(-(k - 1) * f * softness / 3800)
    lasting = last / (1 + 0.3 * (k - 1))
    stretched = f * k * np.sqrt(1 + 7e-5 * k * k)
    sound = _ringing(t, stretched, levels, lasting) + 0.35 * _ringing(t, stretched * 1.0007, levels, lasting * 1.3)
    finger = burst(chance(f"finger {note}"), 0.04, 120, 900)
    sound[:len(finger)] += 0.035 * fade(finger, 0.002, 0.036)
    return fade(sound, 0.004, 0.3)


def damped(sound, length):
    """A string that the finger touches again after that time."""
    t = seconds(len(sound) / RATE)
    return sound * (1 - 0.9 * ramp(t, length, length + 0.3))


@lru_cache(maxsize=None)
def bells(note):
    """A small glockenspiel under a felt hammer."""
    f = hertz(note)
    t = seconds(3.2)
    sound = _ringing(t, (f, 2.0 * f, 2.756 * f, 5.404 * f), (1, 0.08, 0.18, 0.06), (0.75, 0.5, 0.25, 0.07))
    return fade(sound, 0.003, 0.6)


@lru_cache(maxsize=None)
def bass(note, length):
    """A round, soft bass string that stops when its note ends."""
    f = hertz(note)
    t = seconds(length + 0.25)
    sound = _ringing(t, f * np.arange(1, 6), (1, 0.5, 0.2, 0.07, 0.03), (1.5, 0.9, 0.5, 0.3, 0.2))
    return fade(sound, 0.014, 0.3)


@lru_cache(maxsize=None)
def pad(note, length):
    """Warm air around a chord: for each ear three soft voices that are never quite together."""
    f = hertz(note)
    rise, fall = 0.9, 1.5
    t = seconds(length + fall)
    rng = chance(f"pad {note}")
    ears = np.zeros((2, len(t)))
    for ear in ears:
        for cents in (-5, 0.5, 6):
            phase = 2 * np.pi * (f * 2 ** (cents / 1200) * t + rng.random()) + 0.6 * np.sin(1.1 * t + 6 * rng.random())
            for k in range(1, 7):
                ear += np.sin(k * phase) / k ** 1.5 * np.exp(-(k - 1) * f / 620)
    return fade(ears / 3, rise, fall)


def flute(notes):
    """A wooden flute that plays notes in one breath where they touch.

    Each note is (second, length, pitch, strength); the result begins with the first.
    """
    start = notes[0][0]
    t = seconds(notes[-1][0] + notes[-1][1] - start + 0.3)
    tone, breath, onset, shake = np.zeros((4, len(t)))
    for at, length, note, strength in notes:
        since = t - (at - start)
        here = since >= 0
        tone[here] = note - 0.2 * np.exp(-since[here] / 0.03)
        shake[here] = ramp(since[here], 0.3, 0.9)
        body = 0.82 + 0.18 * ramp(since, 0.05, 0.45) - 0.25 * ramp(since, 0.6 * length, length + 0.2)
        blown = ramp(since, 0, 0.075) * (1 - ramp(since, length - 0.04, length + 0.14))
        breath = np.maximum(breath, strength * body * blown)
        onset += strength * ramp(since, 0, 0.02) * (1 - ramp(since, 0.02, 0.09))
    glide = np.hanning(round(0.03 * RATE))
    tone = np.convolve(np.pad(tone, len(glide) // 2, mode="edge"), glide / glide.sum(), "same")
    tone = tone[len(glide) // 2:][:len(t)]
    sway = np.sin(2 * np.pi * 4.9 * t + 0.4 * np.sin(0.9 * t)) * shake
    phase = 2 * np.pi * np.cumsum(hertz(tone + 0.11 * sway)) / RATE
    sound = np.sin(phase)
    for k, level in ((2, 0.34), (3, 0.20), (4, 0.07), (5, 0.035), (6, 0.015)):
        sound = sound + level * breath ** (0.5 * (k - 1)) * np.sin(k * phase)
    air = burst(chance(f"air {start}"), len(t) / RATE, 900, 5200)
    return sound * breath * (1 + 0.07 * sway) + air * (0.016 * breath + 0.03 * onset)
