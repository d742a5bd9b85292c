"""The tune of the title: a boat song for the small island, at morning.

Run this file to read every note against its chord.
"""
import numpy as np

from instruments import bass, bells, damped, flute, pad, pitch, string
from kit import RATE, beside, chance, decibels, loudness, place, ring_echo, room, save

BEAT = 0.65  # seconds; three beats a bar
SLOWING = 0.35  # beats that every section takes longer, most of it in its last bars

# bass note, and the four voices of the harmony
CHORDS = {
    "D":     ("D2", "F#3 A3 D4 E4"),
    "D/F#":  ("F#2", "F#3 A3 D4 E4"),
    "D/A":   ("A2", "F#3 A3 D4 F#4"),
    "Bm7":   ("B2", "F#3 A3 B3 D4"),
    "F#m7":  ("F#2", "E3 A3 C#4 E4"),
    "Gmaj7": ("G2", "F#3 A3 B3 D4"),
    "G":     ("G2", "G3 B3 D4 E4"),
    "Gm6":   ("G2", "G3 Bb3 D4 E4"),
    "Em7":   ("E2", "G3 B3 D4 E4"),
    "A7sus": ("A2", "G3 A3 D4 E4"),
    "A7":    ("A2", "G3 A3 C#4 E4"),
}

# One entry is one beat: a note, "." to hold it, "_" for silence. `broken` tells how the
# string breaks the chord in half beats, by voice from the lowest (0).
SECTIONS = [
    ("morning", dict(
        chords="D . . | D . .",
        broken="0.123. | 0.12..")),
    ("the tune, plucked", dict(
        chords="D  . .   | Bm7 . . | Gmaj7 . .   | D/F# . . | Bm7 . .   | G  . .  | Em7 . .   | A7sus . A7",
        string="D5 E5 A5 | F#5 . _ | E5 F#5 B5   | A5 . _   | A5 . F#5  | D5 . E5 | G5 . F#5  | E5 . _",
        broken="0..... | ..1.2. | 0..... | ..1.2. | 0..... | ..1.2. | 0..... | ..1.3.")),
    ("the tune, blown", dict(
        chords="D  . .   | Bm7 . . | Gmaj7 . .   | F#m7 . . | Bm7 . .   | G  . .  | Em7 . A7  | D . .",
        flute ="D5 E5 A5 | F#5 . . | E5 F#5 B5   | A5 . .   | A5 . F#5  | B5 . A5 | F#5 . E5  | D5 . .",
        bells ="_ _ _    | _ _ A5  | _ _ _       | _ _ C#6  | _ _ _     | _ _ _   | _ _ _     | _ F#5 A5",
        broken="0.1.2. | 0.123. | 0.1.2. | 0.123. | 0.1.2. | 0.123. | 0.1.2. | 0.12..")),
    ("a breath", dict(
        chords="D . . | D . .",
        bells ="D6 E6 A6 | F#6 . .",
        broken="0.1... | 0.....")),
    ("out at sea", dict(
        chords="Bm7 . .  | F#m7 . . | G . .    | D/F# . . | Em7 . .   | Gm6 . .  | D/A . .  | A7sus . A7",
        string="F#5 B5 . | _ _ _    | D5 G5 .  | _ _ _    | _ _ _     | _ _ _    | _ _ _    | _ _ _",
        flute ="_ _ _    | A5 . .   | _ _ _    | F#5 . .  | E5 G5 B5  | Bb5 . G5 | A5 . F#5 | E5 . .",
        broken="0..... | ..1.2. | 0..... | ..1.2. | 0.123. | 0.123. | 0.123. | 0.1.2.")),
    ("home", dict(
        chords="D  . .   | F#m7 . . | G . .      | Bm7 . .  | G . .     | D/F# . .  | Em7 . A7  | D . .",
        flute ="D5 E5 A5 | F#5 . . | E5 F#5 B5   | D6 . .   | B5 . G5   | A5 . F#5  | G5 F#5 E5 | D5 . .",
        second="F#4 A4 D5 | A4 . . | B4 . D5     | F#5 . .  | D5 . B4   | D5 . A4   | B4 A4 G4  | F#4 . .",
        bells ="_ _ _    | _ _ A5  | _ _ _       | _ F#6 D6 | _ _ _     | _ _ _     | _ _ _     | _ _ _",
        broken="0.1.2. | 0.123. | 0.1.2. | 0.123. | 0.123. | 0.123. | 0.1.2. | 0.12..")),
    ("the harbour lies still", dict(
        chords="Gm6 . .  | D/A . .  | Em7 . A7sus | . . A7",
        bells ="Bb5 . G5 | A5 . F#5 | _ _ _       | _ _ E6",
        broken="0..... | 0..... | 0.1.2. | 3.2.1.")),
]


def beats(line):
    return line.replace("|", " ").split()


def read(line):
    """What a line says, as (beat, beats long, name)."""
    entries = []
    for beat, name in enumerate(beats(line)):
        if name == ".":
            entries[-1][1] += 1
        elif name != "_":
            entries.append([beat, 1, name])
    return entries


def chord_at(section, beat):
    return [name for start, _, name in read(section["chords"]) if start <= beat][-1]


def breaths(line):
    """Cuts a line where the player would breathe: at rests, and after a note of a whole bar."""
    phrase = []
    for beat, length, name in read(line):
        if phrase and (beat > phrase[-1][0] + phrase[-1][1] or phrase[-1][1] >= 3):
            yield phrase
            phrase = []
        phrase.append((beat, length, name))
    if phrase:
        yield phrase


def stress(beat, note):
    """The first beat leans, the others follow; higher notes are sung a little stronger."""
    return (1.0 if beat % 3 == 0 else 0.86) * (1 + 0.012 * (note - 74))


def timed():
    """Every section with the moments of its beats, in seconds. The last moment is the end."""
    start = 0
    for _, section in SECTIONS:
        count = len(beats(section["chords"]))
        beat = np.arange(count + 1)
        yield section, start + BEAT * (beat + SLOWING * (beat / count) ** 4)
        start += BEAT * (count + SLOWING)


def play():
    """The whole piece, each part on a track of its own."""
    end = list(timed())[-1][1][-1]
    tracks = {name: np.zeros((2, round(end * RATE))) for name in MIX}
    hand = chance("the player's hand")
    held = {}

    def late():
        return 0.03 + hand.normal(0, 0.007)

    for section, moment in timed():
        for part, side in (("string", -0.12), ("second", -0.3)):
            for beat, length, name in read(section.get(part, "")):
                note = pitch(name)
                sound = damped(string(note), moment[beat + length] - moment[beat] + 0.1)
                place(tracks[part], beside(sound * stress(beat, note), side), moment[beat] + late())

        for beat, _, name in read(section.get("bells", "")):
            place(tracks["bells"], beside(bells(pitch(name)) * stress(beat, 84), 0.35), moment[beat] + late())

        for phrase in breaths(section.get("flute", "")):
            sung = []
            for beat, length, name in phrase:
                lasting = moment[beat + length] - moment[beat] - (0.2 if length >= 3 else 0)
                sung.append((moment[beat], lasting, pitch(name), 0.85 * stress(beat, pitch(name))))
            place(tracks["flute"], beside(flute(sung), 0.12), sung[0][0] + 0.015)

        for half, voice in enumerate(section["broken"].replace("|", "").replace(" ", "")):
            if voice != ".":
                note = pitch(CHORDS[chord_at(section, half / 2)][1].split()[int(voice)])
                sound = string(note, 1.5) * (1.0 if half % 6 == 0 else 0.8) * hand.uniform(0.9, 1.05)
                at = np.interp(half / 2, range(len(moment)), moment)
                place(tracks["broken"], beside(sound, -0.4 + 0.12 * int(voice)), at + late())

        for beat, length, name in read(section["chords"]):
            low, voices = CHORDS[name]
            start, stop = moment[beat], moment[beat + length]
            place(tracks["bass"], beside(bass(pitch(low), stop - start), 0), start + late())
            for voice in voices.split():
                stretches = held.setdefault(pitch(voice), [])
                if stretches and abs(stretches[-1][1] - start) < 0.001:
                    stretches[-1][1] = stop  # a voice that two chords share sounds on
                else:
                    stretches.append([start, stop])

    for note, stretches in held.items():
        for start, stop in stretches:
            place(tracks["pad"], pad(note, stop - start), start)
    return tracks


# level of each part in decibels, and how much of it the room gives back
MIX = {
    "string": (0, 0.20),
    "second": (-4, 0.24),
    "broken": (-7, 0.26),
    "flute": (-4.5, 0.30),
    "bells": (-13, 0.45),
    "bass": (-7, 0.05),
    "pad": (-20, 0.35),
}


def make():
    dry, wet = 0, 0
    for name, track in play().items():
        level, answer = MIX[name]
        dry = dry + track * decibels(level)
        wet = wet + track * decibels(level) * answer
    tune = dry + ring_echo(wet, room(chance("harbour")))
    # It never falls silent, so it begins where it swings through zero: the first time, too, nothing clicks.
    tune = np.roll(tune, -np.abs(tune[:, :RATE // 20]).sum(axis=0).argmin(), axis=1)
    save("audio/music/title.ogg", tune * decibels(-22.5 - loudness(tune)))


# What a note is above the bass's chord, in semitones from the root.
DEGREES = "1 b9 9 b3 3 11 #11 5 b13 6 b7 7".split()


def clashes(note, chord):
    """True when a note rubs a semitone above a voice of its chord."""
    return any((note - pitch(voice)) % 12 == 1 for voice in CHORDS[chord][1].split())


def score():
    """Every melody note as (section, bar, part, note, chord, degree, whether it clashes)."""
    for title, section in SECTIONS:
        for part in ("string", "second", "flute", "bells"):
            for beat, _, name in read(section.get(part, "")):
                chord = chord_at(section, beat)
                root = pitch(chord[:2 if chord[1:2] in ("#", "b") else 1] + "4")
                degree = DEGREES[(pitch(name) - root) % 12]
                yield title, beat // 3 + 1, part, name, chord, degree, clashes(pitch(name), chord)


if __name__ == "__main__":
    for title, bar, part, name, chord, degree, clash in score():
        print(f"{title:24}{bar:3}  {part:8}{name:5}{chord:7}{degree:4}{'clashes' if clash else ''}")
