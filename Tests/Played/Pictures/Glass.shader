Shader "Glass" {
    Properties { _Color ("Color", Color) = (1, 1, 1, 0.5) }
    SubShader {
        Tags { "Queue" = "Transparent" }
        Pass { ZWrite Off  Blend SrcAlpha OneMinusSrcAlpha  Color [_Color] }
    }
}
