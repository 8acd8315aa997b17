// A textured surface with highlights where its texture's alpha is high.
Shader "Normal-Glossy" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _MainTex ("Texture, Gloss in Alpha", 2D) = "white" {}
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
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
