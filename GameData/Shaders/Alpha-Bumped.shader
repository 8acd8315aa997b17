// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Alpha-Bumped" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture, Opacity in Alpha", 2D) = "white" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
    }
    Fallback "Alpha-Diffuse"
}
