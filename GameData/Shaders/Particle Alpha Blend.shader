// Lays the particles over what is behind them: smoke, dust.
Shader "Particle Alpha Blend" {
    Properties {
        _TintColor ("Tint", Color) = (0.5, 0.5, 0.5, 0.5)
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend SrcAlpha OneMinusSrcAlpha  AlphaTest Greater 0.01  ColorMask RGB
        Cull Off  ZWrite Off
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { constantColor [_TintColor] combine constant * primary }
            SetTexture [_MainTex] { combine texture * previous double }
        }
    }
}
