// The leaves of a tree while its picture for the distance is taken, without fog.
Shader "Terrain/Trees/SH-Tree Leaves rendertex" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Fog { Mode Off }
        Cull Off
        AlphaTest Greater [_Cutoff]
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture }
        }
    }
}
