// The device has no cube maps: the sky is of one colour.
Shader "skybox cubed" {
    Properties {
        _Tint ("Tint", Color) = (0.5, 0.5, 0.5, 0.5)
    }
    SubShader {
        Tags { "Queue" = "Background" "RenderType" = "Background" }
        Cull Off  ZWrite Off
        Fog { Mode Off }
        Pass { Color [_Tint] }
    }
}
