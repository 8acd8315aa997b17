// A matt surface with holes where its texture's alpha is low.
Shader "AlphaTest-Diffuse" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "Cutout" }
        AlphaTest Greater [_Cutoff]
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
    }
}
