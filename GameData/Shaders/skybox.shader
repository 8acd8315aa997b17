// A sky of six pictures, one for each direction. The order of the passes is that of the directions.
Shader "skybox" {
    Properties {
        _Tint ("Tint", Color) = (0.5, 0.5, 0.5, 0.5)
        _FrontTex ("Front (+Z)", 2D) = "white" {}
        _BackTex ("Back (-Z)", 2D) = "white" {}
        _RightTex ("Right (+X)", 2D) = "white" {}
        _LeftTex ("Left (-X)", 2D) = "white" {}
        _UpTex ("Up (+Y)", 2D) = "white" {}
        _DownTex ("Down (-Y)", 2D) = "white" {}
    }
    SubShader {
        Tags { "Queue" = "Background" "RenderType" = "Background" }
        Cull Off  ZWrite Off
        Fog { Mode Off }
        Pass { SetTexture [_FrontTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
        Pass { SetTexture [_BackTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
        Pass { SetTexture [_RightTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
        Pass { SetTexture [_LeftTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
        Pass { SetTexture [_UpTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
        Pass { SetTexture [_DownTex] { constantColor [_Tint] combine texture * constant double, texture * constant } }
    }
}
