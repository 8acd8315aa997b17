Shader "Painted" {
    SubShader {
        Tags { "Queue" = "Transparent" }
        ScriptPass { ScriptName "Painter" }
    }
}
