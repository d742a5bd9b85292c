"""Makes the models of the world. Run by `make`, inside Blender."""
import sys
from pathlib import Path

HERE = Path(__file__).resolve().parent
sys.path.insert(0, str(HERE))

import animal
import clouds
import props
import terrain

ART = HERE.parents[2] / 'content/art/exported'
MAKERS = {
    'animal': lambda: animal.make(ART / 'characters/character_rig.glb'),
    'terrain': lambda: terrain.make(ART / 'environment/terrain/starter_island.glb'),
    'props': lambda: props.make_all(ART),
    'clouds': lambda: clouds.make(ART / 'environment/sky/clouds.png'),
}

names = sys.argv[sys.argv.index('--') + 1:] if '--' in sys.argv else []
for name in names or MAKERS:
    MAKERS.get(name, lambda: props.make(ART, name))()
