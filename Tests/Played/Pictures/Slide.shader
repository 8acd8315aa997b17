// Adds coloured light where the picture is dark.
Shader "Slide" {
    Properties {
        _Color ("Color", Color) = (1, 1, 1, 1)
        _Picture ("Picture", 2D) = "white" { TexGen ObjectLinear }
    }
    SubShader {
        Pass {
            ZWrite Off  Offset -1, -1  Blend One One
            Color [_Color]
            SetTexture [_Picture] { combine one - texture * primary  Matrix [_Projector] }
        }
    }
}
