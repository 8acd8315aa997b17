#!/usr/bin/env python3
"""Generates the built-in textures Soft and EscToExit_*. Run it after a change; the results are checked in."""

import math
import os
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
sys.dont_write_bytecode = True
sys.path.insert(0, os.path.join(HERE, "..", "GameSkin"))
from paint import DARK, WHITE, line, paint, rounded, write_png  # also regenerates the skin

SOFT_SIZE = 64  # pixels

# Strokes through a grid of 2 x 4 cells, from the top left.
LETTERS = {
    "C": [[(2, 0), (0, 0), (0, 4), (2, 4)]],
    "E": [[(2, 0), (0, 0), (0, 4), (2, 4)], [(0, 2), (1.5, 2)]],
    "I": [[(1, 0), (1, 4)], [(0.3, 0), (1.7, 0)], [(0.3, 4), (1.7, 4)]],
    "O": [[(0, 0), (2, 0), (2, 4), (0, 4), (0, 0)]],
    "S": [[(2, 0), (0, 0), (0, 2), (2, 2), (2, 4), (0, 4)]],
    "T": [[(0, 0), (2, 0)], [(1, 0), (1, 4)]],
    "X": [[(0, 0), (2, 4)], [(2, 0), (0, 4)]],
    " ": [],
}


def soft(x, y):
    """A disc that fades to black and transparent just inside the border, so that clamping adds no light."""
    center = (SOFT_SIZE - 1) / 2
    t = max(0.0, 1 - math.hypot(x - center, y - center) / center)
    return (t * t * (3 - 2 * t),) * 4


def text(words, left, top, cell):
    return [(line([(left + (3 * i + x) * cell, top + y * cell) for x, y in stroke], 2), WHITE, 1)
            for i, letter in enumerate(words) for stroke in LETTERS[letter]]


write_png(os.path.join(HERE, "Soft"), SOFT_SIZE, SOFT_SIZE,
          [[soft(x, y) for x in range(SOFT_SIZE)] for y in range(SOFT_SIZE)])
paint(os.path.join(HERE, "EscToExit_back"), 128, 32, [(rounded(0, 0, 128, 32, 8), DARK, 0.8)])
paint(os.path.join(HERE, "EscToExit_text"), 128, 32, text("ESC TO EXIT", 16, 10, 3))
