"""How an animal stands, sits and walks. Each clip is a pose for every moment t of its loop, from 0 to 1."""
import math

import numpy as np
from mathutils import Euler, Quaternion, Vector

from bones import BONES, INDEX

RATE = 20       # keys a second; between them the game blends evenly


def wave(t, times=1, late=0):
    """Swings between -1 and 1, so many times a loop; late is a part of one swing."""
    return math.sin(2 * math.pi * (t * times - late))


def turn(pitch=0, yaw=0, roll=0):
    """Degrees. Pitch lifts what points forward, yaw turns to the left, roll leans to the left."""
    return Euler([math.radians(a) for a in (pitch, yaw, roll)], 'ZXY').to_quaternion()


class Pose:
    def __init__(self):
        self.turns = {bone.name: Quaternion() for bone in BONES}
        self.moves = {bone.name: Vector() for bone in BONES}

    def reach(self, side, elbow, hand, hold=None):
        """Bends an arm so that it points at the elbow and then at the hand, both seen from the resting body.

        hold is the way that the hand turns what it holds, whatever the arm does.
        """
        s = -1 if side == 'left' else 1
        at = [Vector(BONES[INDEX[f'{b}_{side}']].at) for b in ('arm', 'forearm', 'hand')]
        goal = [at[0], Vector((elbow[0] * s, *elbow[1:])), Vector((hand[0] * s, *hand[1:]))]
        upper = (at[1] - at[0]).rotation_difference(goal[1] - goal[0])
        lower = (at[2] - at[1]).rotation_difference(goal[2] - goal[1])
        self.turns[f'arm_{side}'] = upper
        self.turns[f'forearm_{side}'] = upper.inverted() @ lower
        self.turns[f'hand_{side}'] = lower.inverted() @ (hold or Quaternion())


ROD = turn(50, -10)         # how a rod stands in the resting hand
UPRIGHT = turn()


def breathe(pose, t):
    """What every animal does that is not going anywhere."""
    breath = wave(t, 2)
    pose.moves['body'].y += .007 * breath
    pose.moves['head'].y += .007 * wave(t, 2, .12)
    pose.turns['head'] = turn(1.3 * wave(t, 2, .2), 2.0 * wave(t, 1, .1), 1.6 * wave(t, 1, .15))
    flick = math.exp(-((t - .62) / .022) ** 2) - .5 * math.exp(-((t - .665) / .02) ** 2)
    for side, s in (('left', -1), ('right', 1)):
        pose.turns[f'ear_{side}'] = turn(3 * wave(t, 2, .35), 0, -s * 2.2 * wave(t, 2, .3) + (13 * flick if s < 0 else 0))
    pose.turns['tail'] = turn(3 * wave(t, 2, .2), 7 * wave(t, 1, .2))
    pose.turns['tail_tip'] = turn(3 * wave(t, 2, .4), 11 * wave(t, 1, .34))
    return breath


def idle(t):
    pose = Pose()
    breath = breathe(pose, t)
    pose.turns['body'] = turn(0, 0, 1.0 * wave(t))
    pose.reach('left', (.355 + .006 * breath, .545, -.02), (.40 + .008 * breath, .40, -.10))
    pose.reach('right', (.36 + .006 * breath, .545, -.04), (.385 + .006 * breath, .45 + .004 * breath, -.19), ROD)
    return pose


def show_arms(pose, lift=0.0):
    """Both hands hold something out before the belly, below the face."""
    for side in ('left', 'right'):
        pose.reach(side, (.31, .59 + lift * .3, -.14), (.13, .56 + lift, -.42), UPRIGHT)


def idle_show(t):
    pose = idle(t)
    show_arms(pose, .012 * wave(t, 2, .1))
    pose.turns['head'] = turn(2 + 1.3 * wave(t, 2, .2), 2.0 * wave(t, 1, .1), 4 + 1.6 * wave(t, 1, .15))
    return pose


def idle_sit(t):
    pose = Pose()
    breath = breathe(pose, t)
    pose.moves['body'].y -= .10
    pose.turns['body'] = turn(2, 0, .8 * wave(t))
    pose.turns['tail'] = turn(-14, 6 * wave(t, 1, .2))
    pose.turns['tail_tip'] = turn(-5, 9 * wave(t, 1, .34))
    for side, s in (('left', -1), ('right', 1)):
        sway = 4 * wave(t, 1, .25 if s > 0 else .4)
        pose.moves[f'leg_{side}'] = Vector((s * .02, -.112, -.22))
        pose.turns[f'leg_{side}'] = turn(84, -s * 15)
        pose.turns[f'foot_{side}'] = turn(-6 + sway, 0, s * (6 + sway))
    pose.reach('left', (.34 + .005 * breath, .54, -.09), (.25, .40, -.25))
    pose.reach('right', (.35 + .005 * breath, .54, -.10), (.29, .44 + .004 * breath, -.28), ROD)
    return pose


def idle_sit_show(t):
    pose = idle_sit(t)
    show_arms(pose, .012 * wave(t, 2, .1))
    return pose


def walking(t):
    """Two springing steps; the whole animal leaves the ground between them."""
    pose = Pose()
    step, spring = wave(t), .5 - .5 * math.cos(4 * math.pi * t)
    pose.moves['root'].y = .075 * spring
    pose.moves['body'].y = .012 * wave(t, 2, .30)
    pose.moves['head'].y = .016 * wave(t, 2, .42)
    pose.turns['body'] = turn(-8 + 2 * wave(t, 2, .2), -7 * step, 4.5 * wave(t, 1, .25))
    pose.turns['head'] = turn(6 + 2.5 * wave(t, 2, .4), 5 * step, -3 * wave(t, 1, .33))
    for side, s in (('left', -1), ('right', 1)):
        swing, forward = s * step, max(0, s * math.cos(2 * math.pi * t))
        pose.moves[f'leg_{side}'] = Vector((0, .055 * forward, -.035 * swing))
        pose.turns[f'leg_{side}'] = turn(46 * swing)
        pose.turns[f'foot_{side}'] = turn(-20 * swing - 22 * forward)
        pose.turns[f'ear_{side}'] = turn(11 * wave(t, 2, .42), 0, -s * 5 * wave(t, 2, .5))
    pose.reach('left', (.36, .55, -.02 - .09 * step), (.39, .45 + .03 * abs(step), -.08 - .20 * step))
    pose.reach('right', (.365, .55, -.05 + .03 * step), (.385, .47, -.19 + .055 * step), turn(50 - 3 * wave(t, 2, .3), -10 - 3 * step))
    pose.turns['tail'] = turn(-6 + 7 * wave(t, 2, .35), 12 * wave(t, 1, .1))
    pose.turns['tail_tip'] = turn(9 * wave(t, 2, .5), 15 * wave(t, 1, .25))
    return pose


def walking_show(t):
    pose = walking(t)
    show_arms(pose, .018 * wave(t, 2, .35))
    return pose


# Name in the game: the poses and the seconds that one loop takes. A walking loop is two steps at 4 units a second.
CLIPS = {
    'idle': (idle, 4.0),
    'idle_show': (idle_show, 4.0),
    'idle_sit': (idle_sit, 4.0),
    'idle_sit_show': (idle_sit_show, 4.0),
    'walking': (walking, .5),
    'walking_show': (walking_show, .5),
}


def write(model, joints):
    for name, (pose_at, seconds) in CLIPS.items():
        count = round(seconds * (RATE if seconds > 1 else 2 * RATE))
        poses = [pose_at(i / count % 1) for i in range(count + 1)]
        moment, moving = (model.numbers(np.array(t, 'f4'), bounds=True) for t in ([0], np.arange(count + 1) * seconds / count))
        samplers, channels = [], []
        for bone, joint in zip(BONES, joints):
            rest = model.json['nodes'][joint]['translation']
            turns = np.array([[q.x, q.y, q.z, q.w] for q in (p.turns[bone.name] for p in poses)], 'f4')
            for i in range(1, len(turns)):
                if turns[i] @ turns[i - 1] < 0:
                    turns[i] *= -1
            moves = np.array([np.array(p.moves[bone.name]) + rest for p in poses], 'f4')
            for path, values in (('rotation', turns), ('translation', moves)):
                still = np.ptp(values, axis=0).max() < 1e-5
                samplers.append({'input': moment if still else moving, 'output': model.numbers(values[:1] if still else values)})
                channels.append({'sampler': len(samplers) - 1, 'target': {'node': joint, 'path': path}})
        model.add('animations', {'name': name, 'samplers': samplers, 'channels': channels})
