// A surface with highlights, lit by its lightmap, which holds the ambient light too, and by lights on top
// of it.
Shader "Lightmap-VertexLit" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Emission ("Light of Its Own", Color) = (0, 0, 0, 0)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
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
            Material {
                Diffuse [_Color]
                Specular [_SpecColor]
                Emission [_Emission]
                Shininess [_Shininess]
            }
            SetTexture [_LightMap] { constantColor [_Color] combine texture * constant, constant }
            SetTexture [_LightMap] { combine previous + primary, previous }
            SetTexture [_MainTex] { combine texture * previous double, texture * previous }
        }
    }
}
