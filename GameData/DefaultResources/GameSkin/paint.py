#!/usr/bin/env python3
"""Paints the pictures of the GUI's own look. Run it after a change; the results are kept beside it."""

import math
import os
import struct
import zlib

SAMPLES = 4  # along each side of a pixel

DARK = (0.10, 0.12, 0.16)
LIGHT = (0.36, 0.40, 0.47)
BLUE = (0.16, 0.42, 0.78)
BRIGHT_BLUE = (0.30, 0.58, 0.95)
WHITE = (1.0, 1.0, 1.0)


def write_png(name, width, height, pixels):
    """Rows of (red, green, blue, alpha), 0 to 1, from the top."""
    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    rows = b"".join(b"\0" + bytes(round(255 * part) for pixel in row for part in pixel) for row in pixels)
    with open(os.path.join(os.path.dirname(os.path.abspath(__file__)), name + ".png"), "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n")
        file.write(chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 6, 0, 0, 0)))
        file.write(chunk(b"IDAT", zlib.compress(rows, 9)))
        file.write(chunk(b"IEND", b""))


def rounded(left, top, right, bottom, radius):
    """How deep a point lies in a rectangle with round corners; negative outside."""
    def depth(x, y):
        dx = max(left + radius - x, x - right + radius, 0)
        dy = max(top + radius - y, y - bottom + radius, 0)
        if dx > 0 and dy > 0:
            return radius - math.hypot(dx, dy)
        return min(x - left, right - x, y - top, bottom - y)
    return depth


def line(points, thickness):
    """How deep a point lies in a line through the points."""
    def distance(x, y, start, end):
        along = (end[0] - start[0], end[1] - start[1])
        t = ((x - start[0]) * along[0] + (y - start[1]) * along[1]) / (along[0] ** 2 + along[1] ** 2)
        t = min(max(t, 0), 1)
        return math.hypot(x - start[0] - t * along[0], y - start[1] - t * along[1])
    return lambda x, y: thickness / 2 - min(distance(x, y, *ends) for ends in zip(points, points[1:]))


def paint(name, width, height, layers):
    """Layers of (shape, color, alpha), from back to front. Soft edges keep the color of their shape."""
    pixels = []
    for y in range(height):
        row = []
        for x in range(width):
            color, alpha = layers[0][1], 0.0
            for shape, layer_color, layer_alpha in layers:
                inside = sum(shape(x + (i + 0.5) / SAMPLES, y + (j + 0.5) / SAMPLES) > 0
                             for i in range(SAMPLES) for j in range(SAMPLES))
                part = layer_alpha * inside / SAMPLES ** 2
                total = part + alpha * (1 - part)
                if total > 0:
                    color = tuple((a * part + b * alpha * (1 - part)) / total
                                  for a, b in zip(layer_color, color))
                alpha = total
            row.append(color + (alpha,))
        pixels.append(row)
    write_png(name, width, height, pixels)


def panel(name, color, alpha, edge=WHITE, edge_alpha=0.35, size=(16, 16), radius=5, extra=()):
    """A field with a thin edge, whose middle can be stretched."""
    width, height = size
    inner = rounded(1, 1, width - 1, height - 1, radius - 1)
    outer = rounded(0, 0, width, height, radius)
    frame = lambda x, y: outer(x, y) if inner(x, y) <= 0 else -1
    paint(name, width, height, [(outer, color, alpha), (frame, edge, edge_alpha), *extra])


def toggle(name, color, edge_alpha, is_on=False):
    """A box at the left of what the control says. What is right of it and below is stretched."""
    outer, inner = rounded(0, 3, 14, 17, 4), rounded(1, 4, 13, 16, 3)
    layers = [(outer, color, 0.85), (lambda x, y: outer(x, y) if inner(x, y) <= 0 else -1, WHITE, edge_alpha)]
    if is_on:
        layers.append((line([(3.5, 10), (6, 12.8), (10.5, 7)], 2.2), WHITE, 1))
    paint(name, 18, 22, layers)


def knob(name, color):
    outer, inner = rounded(1, 1, 19, 19, 9), rounded(2.5, 2.5, 17.5, 17.5, 7.5)
    paint(name, 20, 20, [(outer, WHITE, 0.9), (inner, color, 1)])


panel("box", DARK, 0.55, edge_alpha=0.2)
panel("button", DARK, 0.75)
panel("button hover", LIGHT, 0.8)
panel("button active", BRIGHT_BLUE, 0.95, edge_alpha=0.7)
panel("button on", BLUE, 0.85)
panel("button on hover", BRIGHT_BLUE, 0.85)
panel("textfield", (0.02, 0.03, 0.05), 0.7)
panel("textfield hover", (0.02, 0.03, 0.05), 0.7, edge_alpha=0.6)
panel("textfield on", (0.02, 0.03, 0.05), 0.8, edge=BRIGHT_BLUE, edge_alpha=1)

# The title's bar is 22 pixels high.
title = lambda x, y: min(rounded(1, 1, 15, 31, 4)(x, y), 22 - y)
panel("window", DARK, 0.85, size=(16, 32), extra=[(title, WHITE, 0.08)])
panel("window on", DARK, 0.92, size=(16, 32), edge_alpha=0.6, extra=[(title, BLUE, 0.8)])

toggle("toggle", DARK, 0.5)
toggle("toggle hover", LIGHT, 0.7)
toggle("toggle active", BRIGHT_BLUE, 0.9)
toggle("toggle on", BLUE, 0.6, is_on=True)
toggle("toggle on hover", BRIGHT_BLUE, 0.7, is_on=True)
toggle("toggle on active", BRIGHT_BLUE, 1, is_on=True)

paint("horizontalslider", 16, 20, [(rounded(0, 7, 16, 13, 3), DARK, 0.8), (rounded(1, 8, 15, 12, 2), LIGHT, 0.8)])
paint("verticalslider", 20, 16, [(rounded(7, 0, 13, 16, 3), DARK, 0.8), (rounded(8, 1, 12, 15, 2), LIGHT, 0.8)])
knob("slider thumb", (0.75, 0.78, 0.83))
knob("slidert humb hover", (0.87, 0.90, 0.95))
knob("slider thumb active", BRIGHT_BLUE)

paint("horizontal scrollbar", 16, 12, [(rounded(0, 1, 16, 11, 5), DARK, 0.55)])
paint("vertical scrollbar", 12, 16, [(rounded(1, 0, 11, 16, 5), DARK, 0.55)])
paint("horizontal scrollbar thumb", 16, 12, [(rounded(1, 2, 15, 10, 4), WHITE, 0.6)])
paint("vertical scrollbar thumb", 12, 16, [(rounded(2, 1, 10, 15, 4), WHITE, 0.6)])
