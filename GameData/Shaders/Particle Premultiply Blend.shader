// For textures whose colours are multiplied by their alpha already: they add and hide in one.
Shader "Particle Premultiply Blend" {
    Properties {
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend One OneMinusSrcAlpha  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Color (0, 0, 0, 0) }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary }
            SetTexture [_MainTex] { combine previous * primary alpha, previous }
        }
    }
}
