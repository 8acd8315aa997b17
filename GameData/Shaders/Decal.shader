// A matt surface with a second picture on it, as opaque as that picture's alpha says.
Shader "Decal" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _DecalTex ("Decal, Opacity in Alpha", 2D) = "black" {}
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
        Pass {
            Blend SrcAlpha OneMinusSrcAlpha  ZWrite Off  ColorMask RGB
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_DecalTex] { combine texture * primary double, texture }
        }
    }
}
