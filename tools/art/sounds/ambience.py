"""What the island sounds like when nobody speaks: rain, and the sea at the shore."""
import numpy as np

from kit import RATE, band, beside, burst, chance, decibels, fade, loudness, place, ramp, ring_noise, save, seconds

WAVES_RATE = 22050


def drop(rng, pitch, length):
    """A round drop: a small bubble that closes and rises in pitch as it does."""
    t = seconds(length * 4)
    phase = 2 * np.pi * pitch * (t + 0.9 * t * t / length)
    return fade(np.sin(phase) * np.exp(-t / length), 0.001, length)


def make_rain():
    """An even, grey rain on grass and water. Nothing in it stands out, so nobody hears it return."""
    length, rng = 24, chance("rain")
    t = seconds(length)

    def wander(slowest):
        """A level that strolls a little up and down, and comes back to where it began."""
        return sum(np.sin(2 * np.pi * (n * t / length + rng.random())) / n for n in range(slowest, slowest + 5))

    rain = np.zeros((2, len(t)))
    for ear in rain:
        ear += ring_noise(rng, len(t), lambda f: band(260, 2600, 1)(f) * f ** -0.25) * (1 + 0.03 * wander(2))
        ear += 0.22 * ring_noise(rng, len(t), band(3000, 7000)) * (1 + 0.10 * wander(3))
    grass = [fade(burst(rng, 0.009, low, 2.4 * low), 0.001, 0.007) for low in np.geomspace(900, 4200, 40)]
    for _ in range(length * 260):
        tick = grass[rng.integers(len(grass))] * 0.5 * rng.random() ** 2
        place(rain, beside(tick, rng.uniform(-0.9, 0.9)), rng.uniform(0, length))
    for _ in range(length * 14):
        round_drop = drop(rng, rng.uniform(700, 2300), rng.uniform(0.006, 0.016)) * 0.5 * rng.random() ** 1.5
        place(rain, beside(round_drop, rng.uniform(-0.9, 0.9)), rng.uniform(0, length))
    save("audio/ambience/rain_loop_ontario.ogg", rain * decibels(-25 - loudness(rain)), quality=3)


def make_waves():
    """Three small waves, none like the other. Each swells darkly, breaks, and runs back hissing over the sand."""
    length, rng = 19, chance("waves")
    t = seconds(length, WAVES_RATE)
    sea = np.zeros(len(t))
    # when it breaks, how strong it is, how long it runs out
    waves = ((2.6, 1.0, 1.00), (8.4, 0.72, 0.85), (14.3, 0.88, 1.15))
    edges = np.geomspace(90, 9000, 10)
    for low, high in zip(edges, edges[1:]):
        bright = np.log(low / 90) / np.log(100)  # 0 for the darkest band, 1 for the brightest
        level = np.full(len(t), 0.10 * (1 - 0.6 * bright))
        for at, strength, lasting in waves:
            since = (t - at + 5) % length - 5  # the wave swells for up to five seconds before it breaks
            swell = ramp(since, -2.6 + 1.9 * bright, 0.15 + 0.35 * bright)
            out = np.exp(-np.maximum(since - 0.3 - 0.5 * bright, 0) / (lasting * (0.75 + 1.1 * bright)))
            level += strength * (1 - 0.35 * bright) * swell * out * (1 - ramp(since, length - 7, length - 5))
        noise = ring_noise(rng, len(t), band(low, high, 3), WAVES_RATE)
        sea += noise * level * (low / 300) ** -0.42 * min(1, low / 140)
    save("audio/ambience/waves.wav", sea * decibels(-34 - loudness(sea, WAVES_RATE)), WAVES_RATE)


def make():
    make_rain()
    make_waves()
