// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Illumin-Bumped" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _Illum ("Glow in Alpha", 2D) = "black" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
    }
    Fallback "Illumin-Diffuse"
}
