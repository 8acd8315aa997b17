// The leaves of a tree on a terrain, seen from both sides.
Shader "Terrain/Trees/SH-Tree Leaves" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "TreeCutout" "BillboardShader" = "Terrain/Trees/SH-Tree Leaves rendertex" }
        Cull Off
        AlphaTest Greater [_Cutoff]
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture }
        }
    }
}
