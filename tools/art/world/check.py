"""Walks over the island's heights as a player would and says what is wrong: places that nobody reaches or leaves."""
from collections import deque

import numpy as np

import island
from island import POND, POND_LEVEL, depth

STEP = .25
RESCUE = 1.25           # an avatar is brought back when its feet are that far below the surface


def flood(start, heights, firm, steep, away):
    """Cells that can be walked to from the start, or from which one can walk to it."""
    seen = np.zeros(heights.shape, bool)
    seen[start] = True
    todo = deque([start])
    if not away:        # who gets into deep water is brought back too
        seen |= ~firm
        todo += zip(*np.nonzero(~firm))
    rows, columns = heights.shape
    while todo:
        here = todo.popleft()
        for dj, di in ((0, 1), (1, 0), (0, -1), (-1, 0)):
            there = here[0] + dj, here[1] + di
            if not (0 <= there[0] < rows and 0 <= there[1] < columns) or seen[there] or not firm[there]:
                continue
            a, b = (here, there) if away else (there, here)
            climb = heights[b] - heights[a]
            if climb <= 0 or (climb <= STEP and not steep[b]):
                seen[there] = True
                todo.append(there)
    return seen


def problems(height=island.height):
    x, z = np.meshgrid(np.arange(-26, 26, STEP), np.arange(-24, 26, STEP))
    h = height(x, z)
    pond = depth(POND, x, z)
    level = np.where(pond > 0, POND_LEVEL, island.SEA)
    firm, land = h > level - RESCUE, h > level - .02
    steep = np.hypot(*np.gradient(h, STEP)) > 1
    start = round((island.SPAWN[1] + 24) / STEP), round((island.SPAWN[0] + 26) / STEP)
    there, back = (flood(start, h, firm, steep, away) for away in (True, False))
    found = []

    def expect(good, text, where):
        if not good:
            found.append(f'{text}: ' + ', '.join(f'({x[c]:.1f}, {h[c]:.1f}, {z[c]:.1f})' for c in list(zip(*np.nonzero(where)))[::7][:6]))

    stranded, missed = there & land & ~back, land & ~there & ~steep
    expect(stranded.sum() == 0, 'nobody comes back from here', stranded)
    expect(missed.sum() == 0, 'nobody comes here', missed)
    low, high = island.POND_BOX
    around = (x > low[0]) & (x < high[0]) & (z > low[1]) & (z < high[1]) & (pond < 0)
    expect((h[around] > POND_LEVEL + .1).all(), 'the pond floods its banks', around & (h <= POND_LEVEL + .1))
    offshore, reach = h < island.SEA, round(2.3 / STEP)
    for dj, di in np.ndindex(2 * reach + 1, 2 * reach + 1):
        if np.hypot(dj - reach, di - reach) <= reach:
            offshore = offshore & np.roll(h < island.SEA, (dj - reach, di - reach), (0, 1))
    shallow = offshore & (h > -RESCUE - .1)
    expect(not shallow.any(), 'too shallow for a rescue', shallow)
    dry = (pond > 0) & (h < island.SEA + .1)
    expect(not dry.any(), 'the sea shows in the pond', dry)
    print(f'{land.sum() * STEP ** 2:.0f} square units of land, {(there & land).sum() / land.sum():.1%} within reach')
    return found


if __name__ == '__main__':
    import sys
    sys.exit('\n'.join(problems()) or 0)
