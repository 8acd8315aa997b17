Shader "Colored" {
    SubShader {
        Tags { "Queue" = "Transparent" }
        ZWrite Off  Blend SrcAlpha OneMinusSrcAlpha
        Pass { BindChannels { Bind "Vertex", vertex Bind "Color", color } }
    }
}
