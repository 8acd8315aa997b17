Shader "Untouched" {
    SubShader {
        Tags { "IgnoreProjector" = "True" }
        Pass { Color (0, 1, 0, 1) }
    }
}
