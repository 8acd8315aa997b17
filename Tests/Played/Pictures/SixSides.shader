// Front red, back green, right blue, left yellow, up cyan, down magenta.
Shader "SixSides" {
    SubShader {
        Cull Off  Fog { Mode Off }
        Pass { Color (1, 0, 0, 1) }
        Pass { Color (0, 1, 0, 1) }
        Pass { Color (0, 0, 1, 1) }
        Pass { Color (1, 1, 0, 1) }
        Pass { Color (0, 1, 1, 1) }
        Pass { Color (1, 0, 1, 1) }
    }
}
