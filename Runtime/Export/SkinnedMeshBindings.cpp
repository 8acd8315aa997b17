#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Mesh/Mesh.h"

static const InternalCalls s_SkinnedMeshRendererCalls([] {
    BindProperty<"OrvelEngine.SkinnedMeshRenderer", "bones", &SkinnedMeshRenderer::GetBones,
                 [](SkinnedMeshRenderer& renderer, std::optional<std::vector<PPtr<Transform>>> bones) {
                     renderer.SetBones(bones.value_or(std::vector<PPtr<Transform>>()));
                 }>();
    BindProperty<"OrvelEngine.SkinnedMeshRenderer", "quality", &SkinnedMeshRenderer::GetQuality,
                 &SkinnedMeshRenderer::SetQuality>();
    BindProperty<"OrvelEngine.SkinnedMeshRenderer", "sharedMesh", &SkinnedMeshRenderer::GetMesh,
                 &SkinnedMeshRenderer::SetMesh>();
    BindProperty<"OrvelEngine.SkinnedMeshRenderer", "skinNormals", &SkinnedMeshRenderer::GetSkinNormals,
                 &SkinnedMeshRenderer::SetSkinNormals>();
    BindProperty<"OrvelEngine.SkinnedMeshRenderer", "updateWhenOffscreen",
                 &SkinnedMeshRenderer::GetUpdateWhenOffscreen,
                 &SkinnedMeshRenderer::SetUpdateWhenOffscreen>();
});
