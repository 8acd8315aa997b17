// Grass on a terrain, in the colours of its vertices. The device cannot move vertices: it stands still.
Shader "Terrain/Details/WavingGrassBillboard" {
    Properties {
        _MainTex ("Texture", 2D) = "white" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    SubShader {
        Tags { "IgnoreProjector" = "True" "RenderType" = "Grass" }
        Cull Off
        AlphaTest Greater [_Cutoff]
        Pass {
            Lighting On
            ColorMaterial AmbientAndDiffuse
            SetTexture [_MainTex] { combine texture * primary double, texture }
        }
    }
}
