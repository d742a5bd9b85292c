"""The 53 species, one picture each, named as in the catalog."""
import fish_coast
import fish_open_sea
import fish_pond
import fish_salmon
from pix import save

SPECIES = {draw.__name__: draw for family in (fish_pond, fish_salmon, fish_open_sea, fish_coast) for draw in family.SPECIES}


def draw_all(content):
    for name, draw in SPECIES.items():
        save(draw().image(), content / "art/exported/fish" / f"{name}.png")
