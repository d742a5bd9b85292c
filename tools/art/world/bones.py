"""The skeleton. At rest no bone is turned: each one's axes are the animal's own, which keeps poses easy to write."""
from collections import namedtuple

Bone = namedtuple('Bone', 'name parent at')


def pair(name, parent, x, y, z):
    """A bone on the left (-x) and one on the right."""
    above = (lambda side: f'{parent}_{side}') if parent in ('arm', 'forearm', 'leg') else (lambda side: parent)
    return [Bone(f'{name}_left', above('left'), (-x, y, z)), Bone(f'{name}_right', above('right'), (x, y, z))]


BONES = [
    Bone('root', None, (0, 0, 0)),
    Bone('body', 'root', (0, .27, 0)),
    Bone('head', 'body', (0, .74, 0)),
    *pair('ear', 'head', .27, 1.46, 0),
    *pair('arm', 'body', .20, .685, 0),
    *pair('forearm', 'arm', .33, .54, 0),
    *pair('hand', 'forearm', .385, .38, -.05),
    *pair('leg', 'root', .145, .27, 0),
    *pair('foot', 'leg', .15, .11, 0),
    Bone('tail', 'body', (0, .27, .24)),
    Bone('tail_tip', 'tail', (-.34, .36, .50)),
]
INDEX = {bone.name: i for i, bone in enumerate(BONES)}
