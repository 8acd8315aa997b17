// In its own level, Shader.Find gives this one in place of the assets' shader of this name.
Shader "Tinted" { SubShader { Tags { "Queue" = "Background" } Pass { } } }
