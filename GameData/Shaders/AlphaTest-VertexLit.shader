// A surface with holes, with highlights and a light of its own.
Shader "AlphaTest-VertexLit" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Emission ("Light of Its Own", Color) = (0, 0, 0, 0)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "Cutout" }
        AlphaTest Greater [_Cutoff]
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
