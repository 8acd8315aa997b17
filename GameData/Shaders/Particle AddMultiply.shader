// Adds bright particles and lets opaque ones hide what is behind them: fire with smoke.
Shader "Particle AddMultiply" {
    Properties {
        _TintColor ("Tint", Color) = (0.5, 0.5, 0.5, 0.5)
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend One OneMinusSrcAlpha  AlphaTest Greater 0.01  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Color (0, 0, 0, 0) }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { constantColor [_TintColor] combine constant * primary }
            SetTexture [_MainTex] { combine texture * previous double }
            SetTexture [_MainTex] { combine previous * primary alpha, previous }
        }
    }
}
