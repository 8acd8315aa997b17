// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Normal-Bumped" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
    }
    Fallback "Normal-Diffuse"
}
