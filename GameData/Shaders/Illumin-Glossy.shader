// A glossy surface that glows where a second texture's alpha is high.
Shader "Illumin-Glossy" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _MainTex ("Texture, Gloss in Alpha", 2D) = "white" {}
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
        // Highlights alone, as strong as the texture is glossy.
        Pass {
            Tags { "LightMode" = "Vertex" }
            Blend One One  ZWrite Off  ColorMask RGB
            Fog { Color (0, 0, 0, 0) }
            Lighting On
            Material { Specular [_SpecColor] Shininess [_Shininess] }
            SetTexture [_MainTex] { combine primary * texture alpha double }
        }
    }
}
