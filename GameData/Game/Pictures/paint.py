#!/usr/bin/env python3
"""Paints the game's pictures. Run it after a change; the results are kept beside it."""

import math
import random
import struct
import zlib


def write_png(name, width, height, paint):
    """paint(x, y) gives red, green, blue and, for pictures that can be seen through, alpha: 0 to 1."""
    rows = bytearray()
    channels = len(paint(0, 0))
    for y in range(height):
        # Each row as its differences to the pixels on its left, which pack better.
        rows.append(1)
        before = [0] * channels
        for x in range(width):
            pixel = [round(255 * min(max(part, 0), 1)) for part in paint(x, y)]
            rows += bytes((now - last) % 256 for now, last in zip(pixel, before))
            before = pixel

    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    color_type = 6 if channels == 4 else 2
    with open(name, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n")
        file.write(chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, color_type, 0, 0, 0)))
        file.write(chunk(b"IDAT", zlib.compress(bytes(rows), 9)))
        file.write(chunk(b"IEND", b""))


def mix(a, b, t):
    t = min(max(t, 0), 1)
    return tuple(x + (y - x) * t for x, y in zip(a, b))


def step(edge, softness, value):
    """0 below the edge, 1 above it, soft in between."""
    t = min(max((value - edge) / softness + 0.5, 0), 1)
    return t * t * (3 - 2 * t)


class Noise:
    """Smooth noise, 0 to 1, that repeats after the period."""

    def __init__(self, seed, period):
        source = random.Random(seed)
        self.period = period
        self.values = [[source.random() for _ in range(period)] for _ in range(period)]

    def at(self, x, y):
        left, top = math.floor(x), math.floor(y)
        u, v = x - left, y - top
        u, v = u * u * (3 - 2 * u), v * v * (3 - 2 * v)

        def value(i, j):
            return self.values[(top + j) % self.period][(left + i) % self.period]

        upper = value(0, 0) * (1 - u) + value(1, 0) * u
        lower = value(0, 1) * (1 - u) + value(1, 1) * u
        return upper * (1 - v) + lower * v


def tile(name, size, dark, light, cells, stretch=(1, 1), contrast=1.0):
    """A surface that continues across its edges."""
    layers = [Noise(name + str(i), cells << i) for i in range(3)]

    def paint(x, y):
        t = 0
        for i, noise in enumerate(layers):
            scale = (cells << i) / size
            t += noise.at(x * scale * stretch[0], y * scale * stretch[1]) * 0.5 ** (i + 1)
        t = 0.5 + (t / 0.875 - 0.5) * 2 * contrast
        # Few shades pack well, and suit the simple shapes.
        return mix(dark, light, round(min(max(t, 0), 1) * 12) / 12)

    write_png(name + ".png", size, size, paint)


def stones(name, size, rows):
    """A wall of rounded stones, shifted from row to row."""
    noise = Noise(name, 16)

    def paint(x, y):
        row = y * rows // size
        column = x * rows / 2 / size + (0.5 if row % 2 else 0)
        u, v = column % 1, y * rows / size % 1
        shade = random.Random(f"{row} {math.floor(column) % (rows // 2)}").random()
        rim = min(u, 1 - u) * 2, min(v, 1 - v)
        inside = step(0.12, 0.16, min(rim))
        color = mix((0.52, 0.50, 0.55), (0.72, 0.68, 0.68), shade * 0.7 + noise.at(x * 16 / size, y * 16 / size) * 0.3)
        return mix((0.33, 0.32, 0.38), color, round(inside * 6) / 6)

    write_png(name + ".png", size, size, paint)


def reeds(name, width, height, count):
    """Blades that thin out upwards, with a few cattails; continues to the left and right."""
    source = random.Random(name)
    blades = [(width * i / count, 0.55 + 0.4 * source.random(), source.uniform(-8, 8), source.random())
              for i in range(count)]

    def paint(x, y):
        up = 1 - (y + 0.5) / height
        color = (0.26, 0.38, 0.22, 0)
        for place, top, lean, shade in blades:
            way = abs((x + 0.5 - place - lean * up * up + width / 2) % width - width / 2)
            if shade > 0.75 and top - 0.22 < up < top and way < 2.4:
                color = (0.42, 0.27, 0.18, 1)
            elif up < top and way < 2.6 * (1 - 0.7 * up / top):
                color = mix((0.22, 0.34, 0.20), (0.50, 0.62, 0.30), up * 0.6 + shade * 0.4) + (1,)
        return color

    write_png(name + ".png", width, height, paint)


# The evening sky by the height of a look, from the ground up.
SKY = [
    (-0.3, (0.36, 0.33, 0.42)),
    (-0.02, (0.98, 0.72, 0.52)),
    (0.10, (0.96, 0.62, 0.52)),
    (0.30, (0.66, 0.46, 0.62)),
    (0.60, (0.36, 0.34, 0.62)),
    (1.00, (0.20, 0.24, 0.50)),
]


def sky_color(height):
    for (low, below), (high, above) in zip(SKY, SKY[1:]):
        if height <= high:
            return mix(below, above, (height - low) / (high - low))
    return SKY[-1][1]


def sky(name, size, direction, star_count):
    """One side of the box that the sky is painted on; direction(u, v) with both from -1 to 1 leads there."""
    source = random.Random(name)
    stars = {(source.randrange(size), source.randrange(size)): source.random() for _ in range(star_count)}

    def paint(x, y):
        look = direction((x + 0.5) / size * 2 - 1, 1 - (y + 0.5) / size * 2)
        height = look[1] / math.sqrt(sum(part * part for part in look))
        color = sky_color(height)
        if (x, y) in stars:
            color = mix(color, (1, 1, 0.9), stars[x, y] * (height - 0.35) * 2)
        return color

    write_png(name + ".png", size, size, paint)


def distance(x, y, size):
    """0 in the picture's middle, 1 where its sides are nearest."""
    return math.hypot(x + 0.5 - size / 2, y + 0.5 - size / 2) * 2 / size


def firefly(size=64):
    def paint(x, y):
        r = distance(x, y, size)
        glow = max(1 - r, 0) ** 2.2
        core = 1 - step(0.22, 0.16, r)
        return mix((1, 0.78, 0.25), (1, 1, 0.85), core) + (min(glow * 0.9 + core, 1) if r < 1 else 0,)

    write_png("Firefly.png", size, size, paint)


def shadow(size=32):
    """White at its rim, which goes on for ever where it is cast."""
    write_png("Shadow.png", size, size, lambda x, y: (1 - 0.65 * max(1 - 1.1 * distance(x, y, size), 0) ** 0.7,) * 3)


def shade(size=64):
    """What lies behind texts: dark in its middle half, and fading out towards its sides."""

    def fade(i):
        return 1 - step(0.75, 0.5, abs((i + 0.5) / size * 2 - 1))

    write_png("Shade.png", size, size, lambda x, y: (0.05, 0.04, 0.12, 0.6 * fade(x) * fade(y)))


def ring(name, size, fill, edge, symbol=None, radius=1):
    """A round button. The symbol tells by -1 to 1 on both axes, upwards, how much of a point is its."""

    def paint(x, y):
        r = distance(x, y, size) / radius
        color = mix(fill, edge, step(0.82, 0.06, r))
        if symbol:
            covered = symbol((x + 0.5) / size * 2 - 1, 1 - (y + 0.5) / size * 2)
            color = mix(color, (1, 1, 1, 0.95), covered)
        return color[:3] + (color[3] * (1 - step(0.96, 0.05, r)),)

    write_png(name + ".png", size, size, paint)


def arrow_up(x, y):
    head = 1 - step(0.45, 0.08, abs(x) + max(y, 0) * 0.9 + (1 if y < 0.02 else 0))
    shaft = 1 - step(0.16, 0.06, max(abs(x), abs(y + 0.25) - 0.22))
    return max(head, shaft)


def disc(x0, y0, radius):
    return lambda x, y: 1 - step(radius, 0.08, math.hypot(x - x0, y - y0))


def box(x0, y0, x1, y1):
    return lambda x, y: 1 - step(0, 0.08, max(x0 - x, x - x1, y0 - y, y - y1))


def night(name, width, height):
    """What covers the screen while a level loads: the sky over dark hills, with fireflies."""
    source = random.Random(name)
    lights = [(source.random() * width, height * (0.45 + 0.5 * source.random()), 2 + 5 * source.random())
              for _ in range(26)]

    def paint(x, y):
        color = sky_color(1 - 1.15 * y / height)
        for i, (shade, level) in enumerate([((0.26, 0.25, 0.40), 0.70), ((0.13, 0.16, 0.26), 0.82)]):
            hill = height * (level + 0.05 * math.sin(x * (0.021 + 0.013 * i) + 2 * i) + 0.02 * math.sin(x * 0.06))
            color = mix(color, shade, step(hill, 1.5, y))
        for x0, y0, radius in lights:
            color = mix(color, (1, 0.9, 0.5), max(1 - math.hypot(x - x0, y - y0) / radius, 0) ** 1.5)
        return tuple(round(part * 48) / 48 for part in color)

    write_png(name + ".png", width, height, paint)


tile("Grass", 128, (0.27, 0.47, 0.26), (0.45, 0.64, 0.31), 8)
tile("Earth", 64, (0.50, 0.38, 0.28), (0.68, 0.54, 0.40), 4)
tile("Bark", 64, (0.34, 0.23, 0.18), (0.56, 0.40, 0.28), 4, stretch=(2, 0.5))
tile("Wood", 64, (0.58, 0.40, 0.25), (0.76, 0.56, 0.36), 2, stretch=(0.5, 4))
tile("Leaves", 64, (0.20, 0.40, 0.28), (0.42, 0.62, 0.34), 8, contrast=1.3)
tile("Water", 128, (0.20, 0.42, 0.62), (0.55, 0.74, 0.84), 4, stretch=(1, 2), contrast=1.2)
tile("Wool", 64, (0.66, 0.22, 0.20), (0.84, 0.34, 0.28), 8, stretch=(1, 1), contrast=1.2)
tile("Stone", 64, (0.50, 0.48, 0.54), (0.72, 0.69, 0.70), 4)
stones("Stones", 128, 8)
reeds("Reeds", 128, 64, 30)
sky("Sky Side", 128, lambda u, v: (u, v, 1), 120)
sky("Sky Top", 64, lambda u, v: (u, 1, v), 60)
sky("Sky Bottom", 16, lambda u, v: (u, -1, v), 0)
firefly()
shadow()
shade()
# The rim that shows nothing takes a thumb too.
ring("Stick", 128, (0.95, 0.95, 1, 0.45), (1, 1, 1, 0.8), radius=0.5)
ring("Stick Base", 128, (0.1, 0.1, 0.2, 0.22), (1, 1, 1, 0.35))
ring("Jump", 64, (0.95, 0.6, 0.25, 0.55), (1, 1, 1, 0.8), arrow_up)
ring("Play", 128, (0.95, 0.6, 0.25, 0.75), (1, 1, 1, 0.9), lambda x, y: 1 - step(0.3, 0.04, max(abs(y) + x * 0.6, -x)))
ring("Ball Button", 64, (0.85, 0.35, 0.3, 0.7), (1, 1, 1, 0.8), disc(0, 0, 0.42))
ring("Crate Button", 64, (0.3, 0.55, 0.4, 0.7), (1, 1, 1, 0.8), box(-0.36, -0.36, 0.36, 0.36))
night("Night", 256, 128)
