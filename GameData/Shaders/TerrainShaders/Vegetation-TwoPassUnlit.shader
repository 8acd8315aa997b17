// Plants with soft edges: first what is opaque, then the edges around it.
Shader "Terrain/Vegetation-TwoPassUnlit" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "Cutout" }
        Cull Off
        Pass {
            AlphaTest Greater [_Cutoff]
            SetTexture [_MainTex] { constantColor [_Color] combine texture * constant }
        }
        Pass {
            AlphaTest LEqual [_Cutoff]
            Blend SrcAlpha OneMinusSrcAlpha  ZTest Less  ZWrite Off
            SetTexture [_MainTex] { constantColor [_Color] combine texture * constant }
        }
    }
}
