// The device has no cube maps: reflections come from a sphere map.
Shader "Reflect-Diffuse" {
    Properties {
        _Color ("Colour", Color) = (1, 1, 1, 1)
        _ReflectColor ("Reflection Colour", Color) = (0.5, 0.5, 0.5, 1)
        _MainTex ("Texture, Reflectivity in Alpha", 2D) = "white" {}
        _SphereMap ("Reflections as a Sphere Map", 2D) = "black" { TexGen SphereMap }
    }
    SubShader {
        Tags { "RenderType" = "Opaque" }
        Pass {
            Lighting On
            Material { Diffuse [_Color] Ambient [_Color] }
            SetTexture [_MainTex] { combine texture * primary double, texture * primary }
        }
        // What is reflected, where the surface is reflective.
        Pass {
            Tags { "LightMode" = "Always" }
            Blend One One  ZWrite Off  ColorMask RGB
            Fog { Color (0, 0, 0, 0) }
            SetTexture [_SphereMap] { constantColor [_ReflectColor] combine texture * constant }
            SetTexture [_MainTex] { combine previous * texture alpha }
        }
    }
}
