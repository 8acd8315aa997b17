// Draws itself into a texture, and then with that.
Shader "Twice" {
    SubShader {
        Tags { "Queue" = "Transparent" }
        OffScreenPass { TextureSize 64 ClearColor (0, 0, 0, 0) ClearDepth Color (0, 0, 1, 1) }
        Pass { SetTexture [_OffScreenTexture] { combine texture } }
    }
}
