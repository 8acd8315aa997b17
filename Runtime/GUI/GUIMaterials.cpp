#include "Runtime/GUI/GUIMaterials.h"

#include "Runtime/Shaders/EngineMaterial.h"
#include "Runtime/Shaders/Material.h"

// The second sub-shaders are for devices with one texture unit: they accumulate alpha in the render target.

static constexpr char kTextureShader[] = R"(Shader "__GUI_SHADER_TEXTURECLIP" {
 Properties { _MainTex ("Texture", 2D) = "white" {} }
 SubShader { Lighting Off Blend SrcAlpha OneMinusSrcAlpha Cull Off ZWrite Off Fog { Mode Off } ZTest Always
 BindChannels { Bind "vertex", vertex Bind "color", color Bind "TexCoord", texcoord }
 Pass { SetTexture [_MainTex] { combine primary * texture }
 SetTexture [_GUIClipTexture] { combine previous, previous * texture alpha }
} }
SubShader { Lighting Off Cull Off ZWrite Off Fog { Mode Off } ZTest Always
 BindChannels { Bind "vertex", vertex Bind "color", color Bind "TexCoord", texcoord }
 Pass { ColorMask A SetTexture [_MainTex] { combine primary * texture } }
 Pass { ColorMask A Blend DstAlpha Zero SetTexture [_GUIClipTexture] { combine texture, texture alpha } }
 Pass { ColorMask RGB Blend DstAlpha OneMinusDstAlpha SetTexture [_MainTex] { combine primary * texture } }
}
})";

static constexpr char kTextShader[] = R"(Shader "__GUI_SHADER_TEXTURECLIP" {
 Properties { _MainTex ("Texture", 2D) = "white" {} }
 SubShader { Lighting Off Blend SrcAlpha OneMinusSrcAlpha Cull Off ZWrite Off Fog { Mode Off } ZTest Always
 Pass { SetTexture [_MainTex] { ConstantColor [_Color] combine constant, constant * texture alpha}
 SetTexture [_GUIClipTexture] { combine previous, previous * texture alpha }
} }
SubShader { Lighting Off Cull Off ZWrite Off Fog { Mode Off } ZTest Always
 Pass { ColorMask A SetTexture [_MainTex] { ConstantColor [_Color] combine constant * texture alpha, constant * texture alpha} }
 Pass { ColorMask A Blend DstAlpha Zero SetTexture [_GUIClipTexture] { combine previous, previous * texture alpha } }
 Pass { ColorMask RGB Blend DstAlpha OneMinusDstAlpha SetTexture [_MainTex] { ConstantColor [_Color] combine constant * texture} }
}
})";

Material& GetGUITextureMaterial() {
    static EngineMaterial material(kTextureShader);
    return material.Get();
}

Material& GetGUITextMaterial() {
    static EngineMaterial material(kTextShader);
    return material.Get();
}
