"""The sky in five icons, beside the clock and in the forecast."""
from icon_kit import *
from pix import save


def cloud(y=0):
    """Three heaps on a flat floor."""
    icon = Icon()
    heap = disc(8, 13 + y, 7.4) | disc(16.6, 10.4 + y, 8.4) | disc(24.6, 13.4 + y, 7) | box(6, 13 + y, 27, 20 + y)
    lit = disc(14, 8.5 + y, 8) | disc(6, 11 + y, 6.5)
    icon.part(heap & (ROW < 20 + y), MIST, np.where(ROW > 14 + y, 3, np.where(lit, 5, 4)))
    return icon


def clear_day():
    icon = Icon()
    turn, reach = np.arctan2(Y - MIDDLE, X - MIDDLE), np.hypot(X - MIDDLE, Y - MIDDLE)
    icon.part((reach < 15.6) & (np.cos(turn * 8) > np.where(reach < 13, -.2, .1)) & (reach > 6), SUN, 2, 1)
    icon.part(disc(MIDDLE, MIDDLE, 10.3), SUN, np.where(disc(11, 11, 2.2), 5, np.where(disc(12.5, 12, 5), 4, 3)))
    return icon


def clear_night():
    icon = Icon()
    icon.part(disc(14.5, 16.5, 12.8) & ~disc(21.5, 11.5, 10.2), SUN, np.where(X < 10, 5, 4))
    icon.dots(20, 5, "...ss... ...ss... ..ssss.. ssssssss ssssssss ..ssss.. ...ss... ...ss...", s=SUN[4])
    icon.dots(26, 17, ".ss. ssss ssss .ss.", s=SUN[4])
    return icon


def cloudy():
    """A darker cloud behind a white one: so it is right by day and by night."""
    icon = Icon()
    behind = disc(14, 10.4, 5.4) | disc(20.6, 8, 7) | disc(27, 11, 4.6)
    icon.part(behind, MIST, np.where(disc(18.6, 6, 5.4), 3, 2))
    icon.over(cloud(9))
    return icon


def fog():
    icon = cloud(-2)
    for x0, x1, y in ((0, 23, 19), (8, 32, 24), (3, 26, 29)):
        icon.put(box(x0, y, x1, y + 3), MIST, np.where(ROW < y + 2, 4, 1))
    return icon


def rain():
    icon = cloud(-2)
    for x, y in ((6, 20), (14, 22), (22, 20), (10, 27), (18, 27)):
        icon.put(stroke([(x + 1.4, y), (x - .6, y + 3.6)], 1.3), OCEAN, 3)
    return icon


WEATHER = [clear_day, clear_night, cloudy, fog, rain]


def draw_all(content_folder):
    for sky in WEATHER:
        save(sky().image(), content_folder / "ui/icons/weather" / f"{sky.__name__}.png")
