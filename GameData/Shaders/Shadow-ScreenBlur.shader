// Copies a picture over the whole target. The device draws no shadows on the screen that would need
// blurring.
Shader "Shadow-ScreenBlur" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" }
        Pass {
            ZTest Always  ZWrite Off  Cull Off
            Fog { Mode Off }
            SetTexture [_MainTex] { combine texture }
        }
    }
}
