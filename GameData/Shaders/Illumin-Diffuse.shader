// A matt surface that glows where a second texture's alpha is high.
Shader "Illumin-Diffuse" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Illum ("Glow in Alpha", 2D) = "black" {}
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse (1, 1, 1, 1) Ambient (1, 1, 1, 1) }
            // Where the surface glows, full light takes the place of the scene's.
            SetTexture [_Illum] {
                constantColor (0.5, 0.5, 0.5, 1)
                combine primary lerp (texture alpha) constant, primary
            }
            SetTexture [_MainTex] { combine texture * previous double, texture * previous }
            SetTexture [_MainTex] { constantColor [_Color] combine previous * constant }
        }
    }
}
