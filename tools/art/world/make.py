"""Makes the models of the world. Run by `make`, inside Blender."""
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
CONTENT = HERE.parents[2] / 'content'
sys.path.insert(0, str(HERE))

import animal
import clouds
import depths
import layout
import props
import terrain

ART = CONTENT / 'art/exported'
MAKERS = {
    'animal': lambda: animal.make(ART / 'characters/character_rig.glb'),
    'terrain': lambda: terrain.make(ART / 'environment/terrain/starter_island.glb'),
    'props': lambda: props.make(ART),
    'clouds': lambda: clouds.make(ART / 'environment/sky/clouds.png'),
    'depths': lambda: depths.make(ART / 'environment/terrain/starter_island_depth.png'),
    'layout': lambda: layout.make(CONTENT),
}

names = sys.argv[sys.argv.index('--') + 1:] if '--' in sys.argv else []
for name in names or MAKERS:
    MAKERS[name]()
