// A matt surface, lit by its lightmap, which holds the ambient light too, and by lights on top of it.
Shader "Lightmap-Diffuse" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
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
            }
            Lighting On
            Material { Diffuse [_Color] }
            SetTexture [_LightMap] { constantColor [_Color] combine texture * constant, constant }
            SetTexture [_LightMap] { combine previous + primary, previous }
            SetTexture [_MainTex] { combine texture * previous double, texture * previous }
        }
    }
}
