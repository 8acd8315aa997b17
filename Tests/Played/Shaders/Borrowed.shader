Shader "Borrowed" {
    Properties { _Color ("Color", Color) = (0, 1, 1, 1) }
    SubShader { UsePass "Flat/BASE" }
}
