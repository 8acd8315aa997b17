// Letters in one colour: the font's texture gives only their shape.
Shader "Font" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Font Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha
        Cull Off  ZWrite Off
        Fog { Mode Off }
        Pass {
            Color [_Color]
            SetTexture [_MainTex] { combine primary, texture * primary }
        }
    }
}
