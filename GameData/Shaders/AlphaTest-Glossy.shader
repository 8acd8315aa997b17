// A glossy surface with holes where its texture's alpha is low.
Shader "AlphaTest-Glossy" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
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
        // Highlights alone.
        Pass {
            Tags { "LightMode" = "Vertex" }
            Blend One One  ZWrite Off  ColorMask RGB
            Fog { Color (0, 0, 0, 0) }
            Lighting On
            Material { Specular [_SpecColor] Shininess [_Shininess] }
            SetTexture [_MainTex] { combine primary * texture alpha double, texture }
        }
    }
}
