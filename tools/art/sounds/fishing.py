"""The sounds of a cast, of a fish on the line, and of the reel."""
import numpy as np

from kit import band, bubble, burst, chance, decibels, fade, loudest, loudness, place, ramp, ring_noise, save, seconds

RATE = 32000
BITE = 0.6  # where the loop of the fight begins, which the scene of the fishing spot names in frames


def plop(rng, size):
    """Something round falls into water: a soft push, the hole closing over it, and drops that come down after it."""
    water = np.zeros(round(0.8 * RATE))
    push = fade(burst(rng, 0.14, 260, 1300 / size, RATE), 0.003, 0.13, RATE)
    place(water, 0.26 * push * np.exp(-seconds(0.14, RATE) / 0.04), 0, RATE)
    place(water, bubble(430 / size, 0.042, RATE), 0.022, RATE)
    place(water, 0.5 * bubble(650 / size, 0.026, RATE), 0.095, RATE)
    for _ in range(9):
        drop = bubble(rng.uniform(900, 2000) / size, rng.uniform(0.007, 0.014), RATE)
        place(water, 0.2 * rng.random() * drop, rng.uniform(0.13, 0.5), RATE)
    return water


def make_splash():
    splash = fade(plop(chance("splash"), 1), 0.002, 0.15, RATE)
    save("audio/fishing/splash.wav", splash * decibels(-18 - loudest(splash, RATE)), RATE)


def make_reel():
    """A small wooden reel: soft ticks, a little stronger where the hand pushes the crank down."""
    turns, ticks, length = 4, 11, 3.2
    rng = chance("reel")
    t = seconds(length, RATE)
    turn = 2 * np.pi * turns * t / length
    reel = 0.05 * ring_noise(rng, len(t), band(220, 800), RATE) * (1 + 0.3 * np.sin(turn))
    s = seconds(0.05, RATE)
    for n in range(turns * ticks):
        angle = 2 * np.pi * n / ticks
        wood = (1.04 if n % 2 else 1) * rng.uniform(0.985, 1.015)
        tick = sum(level * np.sin(2 * np.pi * f * wood * s) * np.exp(-s / last)
                   for f, level, last in ((540, 1, 0.010), (1310, 0.6, 0.006), (2280, 0.25, 0.004)))
        at = (n + 0.22 * np.sin(angle + 1)) * length / (turns * ticks) + rng.normal(0, 0.0012)
        place(reel, fade(tick, 0.002, 0.02, RATE) * (1 + 0.2 * np.sin(angle)) * rng.uniform(0.9, 1.1), at, RATE)
    reel -= reel.mean()
    save("audio/fishing/reel_loop.wav", reel * decibels(-22 - loudness(reel, RATE)), RATE)


def bite():
    """The bobber goes under with two quick notes, which no weather and no wave has: nobody may miss them."""
    notes = np.zeros(round(BITE * RATE))
    for at, frequency in ((0, 700), (0.11, 1050)):
        for partial, level in ((1, 1), (2, 0.35), (3, 0.12)):
            place(notes, level * bubble(partial * frequency, 0.055 / partial ** 0.5, RATE), at, RATE)
    return notes


def make_fight():
    """The fish pulls and the water churns, while the line runs out purring between the pulls.

    Before the loop lies the bite, which is heard once.
    """
    length, rng = 7.2, chance("fight")
    t = seconds(length, RATE)
    fight, churn = np.zeros(len(t)), np.full(len(t), 0.25)
    # when the fish pulls, and how hard
    pulls = ((0.1, 1.0), (0.55, 0.6), (1.3, 0.9), (2.2, 0.7), (2.6, 1.0), (3.5, 0.6),
             (4.0, 0.9), (4.45, 0.7), (5.4, 1.0), (6.1, 0.6), (6.5, 0.8))
    for at, strength in pulls:
        since = (t - at) % length
        churn += strength * ramp(since, 0, 0.09) * np.exp(-since / 0.24)
        place(fight, 0.45 * strength * plop(rng, rng.uniform(0.9, 1.9)), at, RATE)
    restless = 1 + 0.3 * ring_noise(rng, len(t), band(3, 18), RATE)
    fight += 0.2 * ring_noise(rng, len(t), band(300, 1500), RATE) * churn * restless

    s = seconds(0.02, RATE)
    tick = fade(np.sin(2 * np.pi * 900 * s) * np.exp(-s / 0.004), 0.001, 0.01, RATE)
    for start, end in ((0.75, 1.25), (2.95, 3.45), (4.75, 5.35)):
        at = start
        while at < end:
            gone = (at - start) / (end - start)
            place(fight, 0.14 * np.sin(np.pi * gone) * tick, at, RATE)
            at += 0.024 + 0.012 * gone
    fight -= fight.mean()
    fight *= decibels(-22 - loudness(fight, RATE))
    before = fight[-round(BITE * RATE):] * ramp(seconds(BITE, RATE), 0, BITE)
    save("audio/fishing/fight_loop.wav", np.concatenate([before + 0.5 * bite(), fight]), RATE)


def make():
    make_splash()
    make_reel()
    make_fight()
