Shader "Flat" {
    Properties { _Color ("Color", Color) = (1, 1, 1, 1) }
    SubShader { Pass { Name "Base" Color [_Color] } }
}
