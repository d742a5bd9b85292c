"""What the island sounds like when nobody speaks: rain, and the sea at the shore."""
import numpy as np

from kit import RATE, band, beside, bubble, burst, chance, decibels, fade, loudness, place, ramp, ring_noise, save, seconds

WAVES_RATE = 22050


def make_rain():
    """An even, grey rain on grass and water. Nothing in it stands out, so nobody hears it return."""
    length, rng = 24, chance("rain")
    t = seconds(length)

    def wander(slowest):
        """A level that strolls a little up and down, and comes back to where it began."""
        return sum(np.sin(2 * np.pi * (n * t / length + rng.random())) / n for n in range(slowest, slowest + 5))

    rain = np.zeros((2, len(t)))
    for ear in rain:
        ear += ring_noise(rng, len(t), lambda f: band(300, 1200, 1)(f) * band(1, 5500)(f)) * (1 + 0.04 * wander(2))
        ear += 0.12 * ring_noise(rng, len(t), band(2200, 4500, 3)) * (1 + 0.12 * wander(3))
    grass = [fade(burst(rng, 0.012, low, 2.2 * low), 0.001, 0.010) for low in np.geomspace(600, 2600, 60)]
    for _ in range(length * 220):
        tick = grass[rng.integers(len(grass))] * 1.1 * rng.random() ** 2.5
        place(rain, beside(tick, rng.uniform(-0.9, 0.9)), rng.uniform(0, length))
    for _ in range(length * 16):
        drop = bubble(rng.uniform(600, 1900), rng.uniform(0.006, 0.016)) * 1.2 * rng.random() ** 1.5
        place(rain, beside(drop, rng.uniform(-0.9, 0.9)), rng.uniform(0, length))
    save("audio/ambience/rain_loop_ontario.ogg", rain * decibels(-25 - loudness(rain)), quality=3)


def make_waves():
    """Three small waves, none like the other. Each swells darkly, breaks, and runs back hissing over the sand."""
    length, rng = 19, chance("waves")
    t = seconds(length, WAVES_RATE)
    sea = np.zeros(len(t))
    # when it breaks, how strong it is, how long it runs out
    waves = ((2.9, 1.0, 1.00), (8.7, 0.72, 0.85), (14.6, 0.88, 1.15))
    edges = np.geomspace(90, 9000, 10)
    for low, high in zip(edges, edges[1:]):
        bright = np.log(low / 90) / np.log(100)  # 0 for the darkest band, 1 for the brightest
        level = np.full(len(t), 0.12 * (1 - 0.5 * bright))
        for at, strength, lasting in waves:
            since = (t - at + 5) % length - 5  # a wave may swell for five seconds before it breaks
            swell = ramp(since, -2.8 + 2.3 * bright, 0.1 + 0.3 * bright)
            out = np.exp(-np.maximum(since - 0.3 - 0.5 * bright, 0) / (lasting * (0.75 + 1.0 * bright)))
            level += strength * swell * out * (1 - ramp(since, length - 7, length - 5))
        restless = 1 + 0.22 * ring_noise(rng, len(t), band(0.7, 7), WAVES_RATE)
        noise = ring_noise(rng, len(t), band(low, high, 3), WAVES_RATE)
        sea += noise * level * restless * (low / 300) ** -0.30 * min(1, low / 200)
    for at, strength, lasting in waves:  # foam
        for _ in range(150):
            pop = bubble(rng.uniform(900, 2600), rng.uniform(0.004, 0.010), WAVES_RATE)
            place(sea, pop * 0.35 * strength * rng.random() ** 2, at + 0.3 + rng.gamma(2, 0.7 * lasting), WAVES_RATE)
    save("audio/ambience/waves.wav", sea * decibels(-34 - loudness(sea, WAVES_RATE)), WAVES_RATE)


def make():
    make_rain()
    make_waves()
