// Darkens what it is cast on where the picture is dark.
Shader "Shadow" {
    Properties { _Picture ("Picture", 2D) = "white" { TexGen ObjectLinear } }
    SubShader {
        Pass {
            ZWrite Off  Offset -1, -1  Blend DstColor Zero
            SetTexture [_Picture] { combine texture  Matrix [_Projector] }
        }
    }
}
