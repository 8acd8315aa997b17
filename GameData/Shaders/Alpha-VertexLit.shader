// A see-through surface with highlights and a light of its own.
Shader "Alpha-VertexLit" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Emission ("Light of Its Own", Color) = (0, 0, 0, 0)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha  ZWrite Off  ColorMask RGB
        AlphaTest Greater 0
        Pass {
            Lighting On
            Material {
                Diffuse [_Color]
                Ambient [_Color]
                Specular [_SpecColor]
                Emission [_Emission]
                Shininess [_Shininess]
            }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
    }
}
