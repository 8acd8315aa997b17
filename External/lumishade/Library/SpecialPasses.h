#pragma once

#include <memory>
#include <optional>
#include <string>

#include "External/lumishade/Library/Pass.h"
#include "Runtime/BaseClasses/ClassID.h"

class MonoBehaviour;
class Renderer;
class RenderTexture;

namespace Lumishade {

// A pass that renders into a texture, which later passes sample in screen space.
class R2TPass : public Pass {
 public:
    explicit R2TPass(const ShaderState& parent, int32_t textureSlot = 0)
        : Pass(parent), m_TextureSlot(textureSlot) {}
    // A copy takes the state and stages alone.
    R2TPass(const R2TPass& other) : Pass(other), m_TextureSlot(other.m_TextureSlot) {}

    bool OnlySetsState() const override { return false; }
    bool DrawsIntoPicture() const override { return false; }
    bool InitializeSupported() override;
    std::shared_ptr<Pass> Clone() const override;

    FloatOrProperty borderScale = 0;
    // The width and height in texels; 0 uses the target's size times `renderScale`.
    int32_t renderSize = 0;
    float renderScale = 0.5f;

 protected:
    // The texture shared by this kind of pass, resized if necessary. Returns null if it cannot be created.
    RenderTexture* GetRenderTexture() const;
    void SetBorderSize(const RenderTexture& texture) const;
    // Sets the texture as a global property with screen-space coordinates.
    static void PublishTexture(RenderTexture& texture, FastPropertyName property);

 private:
    int32_t m_TextureSlot;
};

// Copies what was drawn so far into "_GrabTexture".
class GrabPass : public R2TPass {
 public:
    explicit GrabPass(const ShaderState& parent) : R2TPass(parent, 0) {}

    bool ApplyPass() override;
    std::shared_ptr<Pass> Clone() const override;
    void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) override;
};

// Draws the object into "_OffScreenTexture".
class OffScreenPass : public R2TPass {
 public:
    explicit OffScreenPass(const ShaderState& parent) : R2TPass(parent, 1) {}
    OffScreenPass(const OffScreenPass& other) : R2TPass(other) {}

    bool ApplyPass() override;
    std::shared_ptr<Pass> Clone() const override;

    ColorOrProperty clearColor;
    ClearedBuffers clearedBuffers = {};

 private:
    static void Finish();
};

// A pass that a script class implements.
class ScriptPass : public Pass {
 public:
    explicit ScriptPass(const ShaderState& parent) : Pass(parent) {}
    // A copy has no script.
    ScriptPass(const ScriptPass& other) : Pass(other) {}
    ~ScriptPass() override;

    const std::string& GetScriptName() const { return m_ScriptName; }
    void SetScriptName(const std::string& name) { m_ScriptName = name; }

    bool ApplyPass() override;
    bool OnlySetsState() const override { return false; }
    bool IsScriptPass() const override { return true; }
    void BecameVisible() override;
    void BecameInvisible() override;
    bool InitializeSupported() override;
    std::shared_ptr<Pass> Clone() const override;

 private:
    MonoBehaviour* Prepare(Renderer* drawn);
    // Returns the result of the script's method, nothing if the class has no such method, and false if there
    // is no such class.
    std::optional<bool> CallHook(const char* method, Renderer* drawn);

    std::string m_ScriptName;
    InstanceID m_Script = 0;
};

// A placeholder for the passes of another shader, named as "Shader name/PASS NAME".
class UsePass : public Pass {
 public:
    explicit UsePass(const std::string& reference) : Pass(ShaderState()), m_Reference(reference) {}

    bool ApplyPass() override { return false; }
    bool InitializeSupported() override { return false; }
    bool ResolveReferences(std::vector<std::shared_ptr<Pass>>& passes) override;
    std::shared_ptr<Pass> Clone() const override;

 private:
    std::string m_Reference;
};

// A resolved UsePass: forwards to a pass of another shader.
class PassReference : public Pass {
 public:
    explicit PassReference(const std::shared_ptr<Pass>& pass);

    const Tags& GetTags() const override { return m_Pass->GetTags(); }
    const VertexChannelBindings& GetChannelBindings() const override { return m_Pass->GetChannelBindings(); }
    void ComputeChannelBindings(VertexChannelBindings& complete, bool& needsScreenGrab) override;
    void AddDefaultChannelBindings() override { m_Pass->AddDefaultChannelBindings(); }
    bool ApplyPass() override { return m_Pass->ApplyPass(); }
    bool OnlySetsState() const override { return m_Pass->OnlySetsState(); }
    bool DrawsIntoPicture() const override { return m_Pass->DrawsIntoPicture(); }
    std::shared_ptr<Pass> Clone() const override;

 private:
    std::shared_ptr<Pass> m_Pass;
};

}  // namespace Lumishade

// Forgets the textures of the render-to-texture passes.
void ClearR2TTextureSizes();

// The current pass's cleanup. It runs once, after the draw and before the next pass is applied.
extern void (*gPassFinishCallback)();
void RunPassFinishCallback();
