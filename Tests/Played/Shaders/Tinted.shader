// Half of what is behind.
Shader "Tinted" {
    SubShader {
        Tags { "Queue" = "Transparent" }
        GrabPass { TextureScale 1 }
        Pass {
            ZWrite Off
            SetTexture [_GrabTexture] { constantColor (0.5, 0.5, 0.5, 1) combine texture * constant }
        }
    }
}
