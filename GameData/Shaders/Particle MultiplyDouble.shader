// Darkens or brightens what is behind the particles; middle grey changes nothing.
Shader "Particle MultiplyDouble" {
    Properties {
        _MainTex ("Particle Texture", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Transparent" "IgnoreProjector" = "True" "RenderType" = "Transparent" }
        Blend DstColor SrcColor  ColorMask RGB
        Cull Off  ZWrite Off
        Fog { Color (0.5, 0.5, 0.5, 0.5) }
        Pass {
            BindChannels {
                Bind "Vertex", vertex
                Bind "Color", color
                Bind "TexCoord", texcoord
            }
            SetTexture [_MainTex] { combine texture * primary }
            SetTexture [_MainTex] { constantColor (0.5, 0.5, 0.5, 0.5) combine constant lerp (previous alpha) previous }
        }
    }
}
