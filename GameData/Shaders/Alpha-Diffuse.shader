// A matt see-through surface.
Shader "Alpha-Diffuse" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha  ZWrite Off  ColorMask RGB
        AlphaTest Greater 0
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
    }
}
