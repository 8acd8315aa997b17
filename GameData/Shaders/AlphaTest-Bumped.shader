// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "AlphaTest-Bumped" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
        _Cutoff ("Least Opacity Drawn", Range (0, 1)) = 0.5
    }
    Fallback "AlphaTest-Diffuse"
}
