"""Everything that stands on the island or in the sea around it. A prop's origin is where it meets the ground."""
import camp
import notices
import plants
import stones
import trifles
import woodwork
from shop import shop

SCENERY = {
    'tree_round': plants.round_tree, 'tree_tall': plants.tall_tree, 'tree_blossom': plants.blossom_tree,
    'bush_small': lambda: plants.bush('bush_small', .8), 'bush_wide': lambda: plants.bush('bush_wide', 1.25),
    'grass_tufts': plants.grass, 'reeds': plants.reeds, 'lilies': plants.lilies,
    'flowers_white': lambda: plants.flowers('flowers_white', 'f7f0dc', 5),
    'flowers_yellow': lambda: plants.flowers('flowers_yellow', 'efb23f', 6),
    'rock_small': lambda: stones.rock('rock_small', (.55, .45, .5), 11),
    'rock_flat': lambda: stones.rock('rock_flat', (1, .72, .85), 12),
    'rock_tall': lambda: stones.rock('rock_tall', (1.2, 1.3, 1), 13),
    'sea_rock_low': lambda: stones.sea_rock('sea_rock_low', (1.2, .95, 1), 20),
    'sea_rock_tall': lambda: stones.sea_rock('sea_rock_tall', (2, 2.3, 1.7), 21),
    'islet': lambda: stones.sea_rock('islet', (16, 8.5, 9), 25, green=True), 'lighthouse': stones.lighthouse,
    'fishing_shop': shop, 'dock': woodwork.dock, 'jetty': woodwork.jetty, 'signpost': woodwork.signpost,
    'rowing_boat': lambda: woodwork.boat('rowing_boat', 'c9604a'),
    'rowing_boat_blue': lambda: woodwork.boat('rowing_boat_blue', '3d8f9c'),
    'barrel': woodwork.barrel, 'crate': woodwork.crate, 'bucket': woodwork.bucket, 'lamp': woodwork.lamp,
    'campfire': camp.campfire, 'bench': camp.bench, 'wreck': camp.wreck, 'hammock': camp.hammock, 'parasol': camp.parasol,
    'sand_castle': camp.sand_castle, 'notice_board': notices.notice_board,
    'starfish_red': lambda: trifles.starfish('starfish_red', 'e0654a'),
    'starfish_yellow': lambda: trifles.starfish('starfish_yellow', 'efb23f'), 'shell': trifles.shell, 'gull': trifles.gull,
}
HELD = {'fishing_rod': trifles.fishing_rod, 'bobber': trifles.bobber}


def make(art, name):
    if name in HELD:
        HELD[name]().save(art / 'items', shade=0)
    else:
        SCENERY[name]().save(art / 'environment/props')


def make_all(art):
    for name in (*SCENERY, *HELD):
        make(art, name)
