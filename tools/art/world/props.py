"""Everything that stands on the island or in the sea around it. A prop's origin is where it meets the ground."""
import camp
import notices
import plants
import stones
import trifles
import woodwork
from shop import shop


def make(art):
    scenery = [
        plants.round_tree(), plants.tall_tree(), plants.blossom_tree(), plants.bush('bush_small', .8), plants.bush('bush_wide', 1.25),
        plants.grass(), plants.flowers('flowers_white', 'f7f0dc', 5), plants.flowers('flowers_yellow', 'efb23f', 6),
        plants.reeds(), plants.lilies(),
        stones.rock('rock_small', (.55, .45, .5), 11), stones.rock('rock_flat', (1, .72, .85), 12),
        stones.rock('rock_tall', (1.2, 1.3, 1), 13),
        stones.sea_rock('sea_rock_low', (1.2, .95, 1), 20), stones.sea_rock('sea_rock_tall', (2, 2.3, 1.7), 21),
        stones.sea_rock('islet', (16, 8.5, 9), 25, green=True), stones.lighthouse(),
        shop(), woodwork.dock(), woodwork.signpost(), woodwork.boat('rowing_boat', 'c9604a'), woodwork.boat('rowing_boat_blue', '3d8f9c'),
        woodwork.barrel(), woodwork.crate(), woodwork.bucket(), woodwork.lamp(), woodwork.jetty(),
        camp.campfire(), camp.bench(), camp.wreck(), notices.notice_board(),
        trifles.starfish('starfish_red', 'e0654a'), trifles.starfish('starfish_yellow', 'efb23f'), trifles.shell(), trifles.gull(),
    ]
    for prop in scenery:
        prop.save(art / 'environment/props')
    for prop in (trifles.fishing_rod(), trifles.bobber()):
        prop.save(art / 'items', shade=0)
