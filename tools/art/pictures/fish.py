"""Every species has a function of its id in one of these families, which draws its picture."""
import fish_coast
import fish_open_sea
import fish_pond
import fish_salmon
from pix import drawer_of, names_in, save


def draw_all(content):
    for species in names_in("fish/species"):
        draw = drawer_of(species, fish_pond, fish_salmon, fish_open_sea, fish_coast)
        save(draw().image(), content / "art/exported/fish" / f"{species}.png")
