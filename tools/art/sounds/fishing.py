"""The sounds of a cast, of a fish on the line, and of the reel."""
import numpy as np

from ambience import drop
from kit import band, burst, chance, decibels, fade, loudest, loudness, place, ramp, ring_noise, save, seconds

RATE = 32000


def plop(rng, size):
    """Something round falls into water: a soft push, a bubble that closes, a few drops that come down after it."""
    water = np.zeros(round(0.75 * RATE))
    push = fade(burst(rng, 0.16, 260, 1500 / size, RATE), 0.004, 0.15)
    place(water, 0.30 * push * np.exp(-seconds(0.16, RATE) / 0.045), 0, RATE)
    place(water, _bubble(340 / size, 0.050), 0.012, RATE)
    place(water, 0.45 * _bubble(560 / size, 0.030), 0.085, RATE)
    for _ in range(7):
        place(water, 0.16 * rng.random() * _bubble(rng.uniform(900, 1900) / size, 0.012), rng.uniform(0.12, 0.42), RATE)
    return water


def _bubble(pitch, length):
    t = seconds(length * 5, RATE)
    return fade(np.sin(2 * np.pi * pitch * (t + 0.8 * t * t / length)) * np.exp(-t / length), 0.003, length * 2, RATE)


def make_splash():
    splash = fade(plop(chance("splash"), 1), 0.002, 0.15, RATE)
    save("audio/fishing/splash.wav", splash * decibels(-17 - loudest(splash, RATE)), RATE)


def make_reel():
    """A small wooden reel: soft ticks, a little stronger where the hand pushes the crank down."""
    turns, ticks, length = 4, 11, 3.2
    rng = chance("reel")
    reel = np.zeros(round(length * RATE))
    t = seconds(length, RATE)
    for n in range(turns * ticks):
        push = np.sin(2 * np.pi * n / ticks)
        at = (n + 0.22 * np.sin(2 * np.pi * n / ticks + 1)) * length / (turns * ticks) + rng.normal(0, 0.0012)
        s = seconds(0.05, RATE)
        tick = sum(level * np.sin(2 * np.pi * f * rng.uniform(0.985, 1.015) * s) * np.exp(-s / last)
                   for f, level, last in ((620, 1, 0.010), (1240, 0.7, 0.007), (2150, 0.28, 0.004)))
        place(reel, fade(tick, 0.0015, 0.02, RATE) * (1 + 0.22 * push) * rng.uniform(0.9, 1.1), at, RATE)
    whirr = ring_noise(rng, len(reel), band(220, 800), RATE)
    reel += 0.035 * whirr * (1 + 0.3 * np.sin(2 * np.pi * turns * t / length))
    save("audio/fishing/reel_loop.wav", reel * decibels(-21 - loudness(reel, RATE)), RATE)


def make_fight():
    """The fish pulls and the water churns, while the line runs out purring between the pulls."""
    length = 7.2
    rng = chance("fight")
    t = seconds(length, RATE)
    fight = np.zeros(len(t))
    churn = np.full(len(t), 0.25)
    # when the fish pulls, and how hard
    pulls = ((0.1, 1.0), (0.55, 0.6), (1.3, 0.9), (2.2, 0.7), (2.6, 1.0), (3.5, 0.6), (4.0, 0.9), (4.45, 0.7), (5.4, 1.0), (6.1, 0.6), (6.5, 0.8))
    for at, strength in pulls:
        since = (t - at) % length
        churn += strength * ramp(since, 0, 0.07) * np.exp(-since / 0.22)
        place(fight, 0.55 * strength * plop(rng, rng.uniform(1.0, 1.7)), at, RATE)
    fight += 0.16 * ring_noise(rng, len(t), lambda f: band(300, 1700, 1)(f), RATE) * churn
    for start, end in ((0.75, 1.25), (2.95, 3.45), (4.75, 5.35)):
        at = start
        while at < end:
            s = seconds(0.02, RATE)
            tick = np.sin(2 * np.pi * 950 * s) * np.exp(-s / 0.004)
            place(fight, 0.13 * np.sin(np.pi * (at - start) / (end - start)) * fade(tick, 0.001, 0.01, RATE), at, RATE)
            at += 0.024 + 0.012 * (at - start) / (end - start)
    save("audio/fishing/fight_loop.wav", fight * decibels(-21 - loudness(fight, RATE)), RATE)


def make():
    make_splash()
    make_reel()
    make_fight()
