// The device has no per-pixel lighting: surfaces are lit without their bumps.
Shader "Reflect-BumpSpec" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _SpecColor ("Highlight Colour", Color) = (0.5, 0.5, 0.5, 1)
        _Shininess ("Shininess", Range (0.01, 1)) = 0.1
        _ReflectColor ("Reflection Colour", Color) = (0.5, 0.5, 0.5, 1)
        _MainTex ("Texture, Reflectivity in Alpha", 2D) = "white" {}
        _SphereMap ("Reflections as a Sphere Map", 2D) = "black" { TexGen SphereMap }
        _BumpMap ("Normal Map", 2D) = "bump" {}
    }
    Fallback "Reflect-Glossy"
}
