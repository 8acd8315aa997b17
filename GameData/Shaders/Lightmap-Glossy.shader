// A glossy surface, lit by its lightmap, which holds the ambient light too, and by lights on top of it.
Shader "Lightmap-Glossy" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _MainTex ("Texture, Gloss in Alpha", 2D) = "white" {}
        _LightMap ("Lightmap", 2D) = "lightmap" { LightmapMode }
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Normal", normal
                Bind "TexCoord1", texcoord0
                Bind "TexCoord", texcoord2
                Bind "TexCoord", texcoord3
            }
            Lighting On
            Material { Diffuse (1, 1, 1, 1) }
            // Lights count half, lightmaps in full: halve these too, and double the sum.
            SetTexture [_LightMap] { constantColor (0.5, 0.5, 0.5, 1) combine texture * constant, primary }
            SetTexture [_LightMap] { combine previous + primary, previous }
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
