// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Lightmap-Bumped" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _MainTex ("Texture", 2D) = "white" {}
        _BumpMap ("Normal Map", 2D) = "bump" {}
        _LightMap ("Lightmap", 2D) = "lightmap" { LightmapMode }
    }
    Fallback "Lightmap-Diffuse"
}
