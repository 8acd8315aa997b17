using System;
using OrvelEngine;

static class ColorTest {
    public static void BytesAreCutOffAndComeBack() {
        Check.Equal(new Color32(255, 127, 254, 255), (Color32) new Color(1, 0.5f, 0.999f, 2),
                    "(1, 0.5, 0.999, 2)");
        Check.Equal(new Color32(0, 0, 0, 1), (Color32) new Color(-1, 0, 0.003f, 0.004f),
                    "(-1, 0, 0.003, 0.004)");
        for (int i = 0; i < 256; ++i) {
            var bytes = new Color32((byte)i, (byte)(255 - i), (byte)(i ^ 85), (byte)i);
            Check.Equal(bytes, (Color32)(Color)bytes, "there and back " + i);
        }
    }

    public static void Arithmetic() {
        Color a = new Color(0.1f, 0.2f, 0.3f, 0.4f);
        Check.Equal(new Color(0.5f, 0.5f, 0.5f, 1), Color.Lerp(Color.black, Color.white, 0.5f),
                    "half way from black to white");
        Check.Equal(a, Color.Lerp(a, Color.white, -1), "before the start");
        Check.Equal(0.921568632f, (Color.yellow * Color.white).g, "the green of yellow");
        Check.Equal(new Color(0.5f, 0.5f, 0.5f, 0.5f), Color.white * 0.5f, "half of white, the opacity too,");
        Check.Near(1, Color.white.luminance, "the luminance of white");
        Check.Equal(0.298999995f, new Color(1, 0, 0, 0).luminance, "the luminance of red");
        Check.Equal(new Vector4(0.1f, 0.2f, 0.3f, 0.4f), (Vector4)a, "the vector");
        Check.Equal(a, (Color)(Vector4)a, "the vector's colour");
        Check.Throws<IndexOutOfRangeException>(() => a[4].ToString(), "channel 4");
        Check.Throws<IndexOutOfRangeException>(() => a[-1] = 1, "channel -1");
    }
}
