"""The small kit that every sound is made with: time, noise, envelopes, a room, loudness, files.

Loops are made on a ring: what runs over its end goes on at its beginning, echoes
included, so a loop has no join that anybody could hear.
"""
import subprocess
import tempfile
import wave
from pathlib import Path

import numpy as np
from scipy import fft, signal

CONTENT = Path(__file__).resolve().parents[3] / "content"
RATE = 44100


def seconds(length, rate=RATE):
    """The moments of a sound of that length."""
    return np.arange(round(length * rate)) / rate


def decibels(db):
    return 10 ** (db / 20)


def chance(name):
    """Random numbers that are the same on every run, and others for every name."""
    return np.random.default_rng(list(name.encode()))


# Envelopes

def ramp(t, start, end):
    """A soft step from 0 at the start to 1 at the end."""
    return 0.5 - 0.5 * np.cos(np.pi * np.clip((t - start) / (end - start), 0, 1))


def fade(sound, rise, fall, rate=RATE):
    """Rounds off both ends, so that neither clicks."""
    t = seconds(sound.shape[-1] / rate, rate)
    return sound * ramp(t, 0, rise) * (1 - ramp(t, t[-1] - fall, t[-1]))


# Noise

def ring_noise(rng, frames, colour, rate=RATE):
    """Noise that runs on from its end into its beginning. `colour` gives the level of each frequency."""
    frequency = fft.rfftfreq(frames, 1 / rate)
    turn = np.exp(2j * np.pi * rng.random(len(frequency)))
    noise = fft.irfft(colour(np.maximum(frequency, 1)) * turn, frames)
    return noise / np.sqrt(np.mean(noise ** 2))


def band(low, high, steepness=2):
    """The colour of a band of noise with soft shoulders."""
    return lambda f: 1 / np.sqrt((1 + (low / f) ** (2 * steepness)) * (1 + (f / high) ** (2 * steepness)))


def burst(rng, length, low, high, rate=RATE):
    """A short stretch of noise between two frequencies."""
    return ring_noise(rng, round(length * rate), band(low, high), rate)


def bubble(frequency, length, rate=RATE):
    """The round sound of a bubble or a drop: it rises a little while it dies away."""
    t = seconds(length * 6, rate)
    risen = t + 0.45 * (t - length * (1 - np.exp(-t / length)))
    return fade(np.sin(2 * np.pi * frequency * risen) * np.exp(-t / length), 0.12 * length, 2 * length, rate)


# Places in time and in the room

def beside(sound, side):
    """Sets a sound between the left ear (-1) and the right one (1)."""
    angle = (side + 1) * np.pi / 4
    return np.array([np.cos(angle), np.sin(angle)])[:, None] * sound * np.sqrt(2)


def place(ring, sound, at, rate=RATE):
    """Adds a sound to a ring at that second; what runs over the end goes on at the beginning."""
    start, frames = round(at * rate), ring.shape[-1]
    while sound.shape[-1]:
        start %= frames
        now = min(frames - start, sound.shape[-1])
        ring[..., start:start + now] += sound[..., :now]
        sound, start = sound[..., now:], start + now


def room(rng, length=2.6):
    """The echo of a soft room for both ears. High tones die away first."""
    t = seconds(length)
    echo = np.zeros((2, len(t)))
    for low, high, lasting in ((90, 700, 0.42), (700, 2400, 0.34), (2400, 6000, 0.17)):
        for ear in echo:
            ear += burst(rng, length, low, high) * np.exp(-t / lasting)
    echo *= ramp(t, 0.012, 0.05) * (1 - ramp(t, length * 0.7, length))
    return echo / np.sqrt(np.sum(echo ** 2) / 2)


def ring_echo(ring, echo):
    """What the room answers to a ring, itself a ring."""
    frames = ring.shape[-1]
    return fft.irfft(fft.rfft(ring) * fft.rfft(echo, frames), frames)


# Loudness, as ears weigh it (ITU-R BS.1770)

def _weighted(sound, rate):
    def section(frequency, q, numerator):
        k = np.tan(np.pi * frequency / rate)
        scale = 1 + k / q + k * k
        return [*(n / scale for n in numerator(k, q)), 1, 2 * (k * k - 1) / scale, (1 - k / q + k * k) / scale]

    high = 10 ** (3.999843853973347 / 20)
    middle = high ** 0.4996667741545416
    head = section(1681.974450955533, 0.7071752369554196,
                   lambda k, q: (high + middle * k / q + k * k, 2 * (k * k - high), high - middle * k / q + k * k))
    low_cut = section(38.13547087602444, 0.5003270373238773, lambda k, q: (1, -2, 1))
    return signal.sosfilt([head, low_cut], sound)


def loudness_over_time(sound, rate=RATE):
    """Loudness of every 0.4 s, a new one each 0.1 s. A shorter sound counts as 0.4 s with silence."""
    power = np.atleast_2d(_weighted(sound, rate) ** 2).sum(axis=0)
    block, step = round(0.4 * rate), round(0.1 * rate)
    power = np.pad(power, (0, max(0, block - len(power))))
    total = np.concatenate([[0], np.cumsum(power)])
    starts = np.arange(0, len(power) - block + 1, step)
    return -0.691 + 10 * np.log10(np.maximum((total[starts + block] - total[starts]) / block, 1e-12))


def loudness(sound, rate=RATE):
    """Loudness of a whole loop, its silences left out."""
    blocks = loudness_over_time(np.concatenate([sound[..., -rate:], sound], axis=-1), rate)[7:]
    for gate in (lambda heard: -70, lambda heard: _mean(heard) - 10):
        blocks = blocks[blocks > gate(blocks)]
    return _mean(blocks)


def _mean(levels):
    return 10 * np.log10(np.mean(10 ** (levels / 10)))


def loudest(sound, rate=RATE):
    """Loudness of a short sound: that of its loudest 0.4 s."""
    return loudness_over_time(sound, rate).max()


# Files

def save(path, sound, rate=RATE, quality=4):
    """Writes a sound under content/, as WAV or as Ogg Vorbis, the same bytes each time."""
    path = CONTENT / path
    path.parent.mkdir(parents=True, exist_ok=True)
    if np.abs(sound).max() >= 1:
        raise ValueError(f"{path.name} is too loud for a file")
    samples = np.rint(np.atleast_2d(sound).T * 32767).astype("<i2")
    if path.suffix == ".wav":
        _write_wav(path, samples, rate)
        return
    with tempfile.TemporaryDirectory() as folder:
        raw = Path(folder) / "sound.wav"
        _write_wav(raw, samples, rate)
        subprocess.run(["oggenc", "--quiet", "--serial", "1", "--quality", str(quality), "--output", path, raw],
                       check=True)


def _write_wav(path, samples, rate):
    with wave.open(str(path), "wb") as file:
        file.setnchannels(samples.shape[1])
        file.setsampwidth(2)
        file.setframerate(rate)
        file.writeframes(samples.tobytes())


def load(path):
    """A sound of either kind, one row for each ear, and its rate."""
    with tempfile.TemporaryDirectory() as folder:
        if path.suffix == ".ogg":
            raw = Path(folder) / "sound.wav"
            subprocess.run(["oggdec", "--quiet", "--output", raw, path], check=True)
            path = raw
        with wave.open(str(path)) as file:
            samples = np.frombuffer(file.readframes(file.getnframes()), "<i2")
            return samples.reshape(-1, file.getnchannels()).T / 32768, file.getframerate()
