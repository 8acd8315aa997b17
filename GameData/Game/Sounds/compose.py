#!/usr/bin/env python3
"""Computes the game's sounds. Run it after a change; the results are kept beside it."""

import array
import math
import random
import sys
import wave

RATE = 16000


def write(name, seconds, sound):
    """sound(t) is -1 to 1."""
    samples = array.array("h", (round(32000 * max(-1, min(1, sound(i / RATE)))) for i in range(int(seconds * RATE))))
    if sys.byteorder == "big":
        samples.byteswap()
    with wave.open(name + ".wav", "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(samples.tobytes())


def pitch(name):
    """The frequency of a note like c5 or f#4."""
    half_tones = {"c": 0, "d": 2, "e": 4, "f": 5, "g": 7, "a": 9, "b": 11}[name[0]] + name.count("#")
    return 440 * 2 ** ((half_tones - 9) / 12 + int(name[-1]) - 4)


def bell(frequency, t, length):
    """A struck bar of metal: its higher parts fade first."""
    if t < 0:
        return 0
    return sum(level * math.sin(2 * math.pi * frequency * part * t) * math.exp(-t * fade / length)
               for part, level, fade in [(1, 0.6, 5), (2.76, 0.25, 9), (5.4, 0.1, 16)]) * min(t * 400, 1)


def flute(frequency, t, length):
    if not 0 <= t < length:
        return 0
    shape = min(t * 30, 1, (length - t) * 12)
    breath = 1 + 0.006 * math.sin(2 * math.pi * 5.5 * t)
    phase = 2 * math.pi * frequency * breath * t
    return shape * (0.7 * math.sin(phase) + 0.2 * math.sin(2 * phase) + 0.08 * math.sin(3 * phase))


def tune(instrument, notes, beat, volume=0.6):
    """Notes with their lengths in beats, one after the other: "c5 1  e5 0.5"."""
    words = notes.split()
    played, start = [], 0
    for name, beats in zip(words[::2], words[1::2]):
        length = float(beats) * beat
        played.append((start, pitch(name), length))
        start += length
    return lambda t: volume * sum(instrument(frequency, t - at, length) for at, frequency, length in played)


def voice(vowels, base, length):
    """A small creature's voice that glides through vowels, each the pitches at which the mouth resounds."""

    def sound(t):
        place = t / length * (len(vowels) - 1)
        i = min(int(place), len(vowels) - 2)
        mouth = [a + (b - a) * (place - i) for a, b in zip(vowels[i], vowels[i + 1])]
        # The voice's pitch rises in an arc, which its phase follows.
        phase = 2 * math.pi * base * (t + 0.12 * length * (1 - math.cos(math.pi * t / length)) / math.pi)
        total = 0
        for part in range(1, 14):
            frequency = base * part
            loudness = sum(math.exp(-((frequency - resonance) / 160) ** 2) for resonance in mouth) + 0.03
            total += loudness * math.sin(part * phase) / part ** 0.4
        return 0.4 * total * min(t * 25, 1, (length - t) * 14)

    return sound


def crickets():
    """Chirps of several crickets that fit into the length, to be heard over and over."""
    length = 4
    singers = [(4300, 0.5, 0.0, 0.30), (3900, 0.8, 0.33, 0.20), (4700, 1.0, 0.61, 0.12)]

    def sound(t):
        total = 0
        for frequency, every, start, volume in singers:
            since = (t - start) % every
            if since < 0.16:
                wings = max(math.sin(math.pi * since / 0.04), 0) if since % 0.08 < 0.04 else 0
                total += volume * wings * math.sin(2 * math.pi * frequency * t)
        return 0.5 * total

    return length, sound


def buzz(length):
    """Bees that get ever more restless."""

    def sound(t):
        restless = t / length
        phase = 2 * math.pi * (150 * t + 25 * t * t / length)
        wings = sum(math.sin(phase * part * detune) / part for part in (1, 2, 3) for detune in (1, 1.013))
        return (0.08 + 0.18 * restless) * wings * (1 + 0.4 * math.sin(2 * math.pi * 9 * t)) * min((length - t) * 20, 1)

    return sound


def noise(seed, length, low_pass, sweep=1.0):
    """A rush of air that dies away; the filter closes as it goes when the sweep is below 1."""
    source, state = random.Random(seed), [0.0]

    def sound(t):
        openness = low_pass * sweep ** (t / length)
        state[0] += (source.uniform(-1, 1) - state[0]) * openness
        return 1.6 * state[0] * (1 - t / length) ** 2 * min(t * 200, 1)

    return sound


OH, AH, EE = (400, 800), (750, 1200), (300, 2300)

write("Pickup", 0.5, tune(bell, "e6 0.4 b6 3", 0.15))
write("Deposit", 0.9, tune(bell, "c5 0.5 g5 0.5 c6 0.5 e6 4", 0.14, 0.5))
write("Success", 1.9, tune(flute, "g4 1 c5 1 e5 1 g5 2 e5 1 g5 4", 0.18))
write("Failure", 1.5, tune(flute, "e5 1 d#5 1 d5 1 c#5 4", 0.2))
write("Oh", 0.35, voice([OH, AH], 330, 0.35))
write("Yippee", 0.5, voice([EE, OH, EE, EE], 380, 0.5))
write("Crickets", *crickets())
write("Hive", 2.5, buzz(2.5))
write("Burst", 0.6, noise("burst", 0.6, 0.6, 0.05))
