"""The tune of the title: a boat song for the small island, at morning.

Run this file to read every note against its chord.
"""
from kit import RATE, chance, decibels, loudness, place, ring_echo, room, save
from instruments import bass, bells, flute, pad, pitch, string, wide
import numpy as np

BEAT = 28800 / RATE  # three beats a bar, some 92 a minute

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

# One entry is one beat: a note, "." to hold it, "_" for silence. "D5,E5" shares the beat.
# Below the melody: how the string breaks the chord in half beats, by voice from the lowest (0).
SECTIONS = [
    ("morning", dict(
        chords="D . . | D . .",
        string="_ _ _ | _ _ _",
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
        chords="D  . .   | Bm7 . . | Gmaj7 . .   | Bm7 . .  | G . .     | D/F# . .  | Em7 . A7  | D . .",
        flute ="D5 E5 A5 | F#5 . . | E5 F#5 B5   | D6 . .   | B5 . G5   | A5 . F#5  | G5 F#5 E5 | D5 . .",
        string="D4 E4 A4 | F#4 . . | E4 F#4 B4   | D5 . .   | _ _ _     | _ _ _     | _ _ _     | _ _ _",
        bells ="_ _ _    | _ _ A5  | _ _ _       | _ F#6 D6 | _ _ _     | _ _ _     | _ _ _     | _ _ _",
        broken="0.1.2. | 0.123. | 0.1.2. | 0.123. | 0.123. | 0.123. | 0.1.2. | 0.12..")),
    ("the harbour lies still", dict(
        chords="Gm6 . .  | D/A . .  | Em7 . . | A7sus . .",
        bells ="Bb5 . G5 | A5 . F#5 | _ _ _   | _ _ _",
        broken="0..... | 0..... | 0.1.2. | 0.....")),
]


def beats(line):
    return line.replace("|", " ").split()


def bars(section):
    return len(beats(section["chords"])) // 3


def read(line):
    """The notes of a line as (beat, beats long, pitch)."""
    notes = []
    for beat, entry in enumerate(beats(line)):
        if entry == ".":
            at, length, note = notes[-1]
            notes[-1] = at, length + 1, note
        elif entry != "_":
            shared = entry.split(",")
            notes += [(beat + i / len(shared), 1 / len(shared), pitch(name)) for i, name in enumerate(shared)]
    return notes


def harmony(section):
    """The chords of a section as (beat, beats long, name)."""
    chords = []
    for beat, name in enumerate(beats(section["chords"])):
        if name == ".":
            chords[-1][1] += 1
        else:
            chords.append([beat, 1, name])
    return chords


def breaths(notes):
    """Cuts a line where the player would breathe: at rests, and after a note of a whole bar."""
    phrase = []
    for note in notes:
        if phrase and (note[0] > phrase[-1][0] + phrase[-1][1] or phrase[-1][1] >= 3):
            yield phrase
            phrase = []
        phrase.append(note)
    if phrase:
        yield phrase


def stress(beat, note):
    """The first beat leans, the others follow; higher notes are sung a little stronger."""
    return (1.0 if beat % 3 == 0 else 0.86) * (1 + 0.012 * (note - 74))


def play():
    total = sum(bars(section) for _, section in SECTIONS) * 3
    tracks = {name: np.zeros((2, round(total * BEAT * RATE))) for name in ("string", "broken", "flute", "bells", "bass", "pad")}
    hand = chance("the player's hand")
    held = {}

    def late():
        return 0.03 + hand.normal(0, 0.007)

    first = 0
    for _, section in SECTIONS:
        for beat, length, note in read(section.get("string", "")):
            sound = string(note) * stress(beat, note)
            place(tracks["string"], wide(sound, -0.12), (first + beat) * BEAT + late())
        for beat, length, note in read(section.get("bells", "")):
            place(tracks["bells"], wide(bells(note) * stress(beat, 84), 0.35), (first + beat) * BEAT + late())
        for phrase in breaths(read(section.get("flute", ""))):
            sung = [((first + beat) * BEAT, (length - (0.35 if length >= 3 else 0)) * BEAT, note, 0.85 * stress(beat, note))
                    for beat, length, note in phrase]
            place(tracks["flute"], wide(flute(sung), 0.12), sung[0][0] + 0.015)
        for half, voice in enumerate(section["broken"].replace("|", "").replace(" ", "")):
            if voice != ".":
                name = [name for beat, _, name in harmony(section) if beat <= half / 2][-1]
                note = pitch(CHORDS[name][1].split()[int(voice)])
                sound = string(note, 1.5) * (1.0 if half % 6 == 0 else 0.8) * hand.uniform(0.9, 1.05)
                place(tracks["broken"], wide(sound, -0.4 + 0.12 * int(voice)), (first + half / 2) * BEAT + late())
        for beat, length, name in harmony(section):
            low, voices = CHORDS[name]
            place(tracks["bass"], wide(bass(pitch(low), length * BEAT), 0), (first + beat) * BEAT + late())
            for voice in voices.split():
                held.setdefault(pitch(voice), []).append((first + beat, length))
        first += bars(section) * 3

    # A voice that two chords share sounds on.
    for note, stretches in held.items():
        joined = []
        for at, length in stretches:
            if joined and joined[-1][0] + joined[-1][1] == at:
                joined[-1][1] += length
            else:
                joined.append([at, length])
        for at, length in joined:
            place(tracks["pad"], pad(note, length * BEAT), at * BEAT)
    return tracks


# level of each track in the mix, and how much of it the room gives back
MIX = {"string": (0, 0.20), "broken": (-7, 0.26), "flute": (-5.5, 0.30), "bells": (-13, 0.45), "bass": (-6, 0.05), "pad": (-22, 0.35)}


def make():
    dry, wet = 0, 0
    for name, track in play().items():
        level, answer = MIX[name]
        dry = dry + track * decibels(level)
        wet = wet + track * decibels(level) * answer
    tune = dry + ring_echo(wet, room(chance("harbour")))
    save("audio/music/title.ogg", tune * decibels(-18 - loudness(tune)))


# What a note is above the bass's chord, in semitones from the root.
DEGREES = "1 b9 9 b3 3 11 #11 5 b13 6 b7 7".split()


def clashes(note, chord):
    """True when a note rubs a semitone above a voice of its chord."""
    return any((note - pitch(voice)) % 12 == 1 for voice in CHORDS[chord][1].split())


def score():
    """Every melody note as (section, bar, instrument, note, chord, degree, clash)."""
    for title, section in SECTIONS:
        for part in ("string", "flute", "bells"):
            written = beats(section.get(part, ""))
            for beat, _, note in read(section.get(part, "")):
                chord = [name for at, _, name in harmony(section) if at <= beat][-1]
                root = pitch(chord[:2 if chord[1:2] in ("#", "b") else 1] + "4")
                name = written[int(beat)].split(",")[round(beat % 1 * 2)]
                yield title, int(beat // 3) + 1, part, name, chord, DEGREES[(note - root) % 12], clashes(note, chord)


if __name__ == "__main__":
    for title, bar, part, name, chord, degree, clash in score():
        print(f"{title:24}{bar:3}  {part:8}{name:5}{chord:7}{degree:4}{'clashes' if clash else ''}")
