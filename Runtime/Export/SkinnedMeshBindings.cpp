#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Export/Bind.h"
#include "Runtime/Filters/Deformation/SkinnedMeshRenderer.h"
#include "Runtime/Mesh/Mesh.h"

static const InternalCalls s_SkinnedMeshRendererCalls([] {
    Bind<"OrvelEngine.SkinnedMeshRenderer::get_bones", &SkinnedMeshRenderer::GetBones>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::set_bones",
         [](SkinnedMeshRenderer& renderer, std::optional<std::vector<PPtr<Transform>>> bones) {
             renderer.SetBones(bones.value_or(std::vector<PPtr<Transform>>()));
         }>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::get_quality", &SkinnedMeshRenderer::GetQuality>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::set_quality", &SkinnedMeshRenderer::SetQuality>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::get_sharedMesh", &SkinnedMeshRenderer::GetMesh>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::set_sharedMesh", &SkinnedMeshRenderer::SetMesh>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::get_skinNormals", &SkinnedMeshRenderer::GetSkinNormals>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::set_skinNormals", &SkinnedMeshRenderer::SetSkinNormals>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::get_updateWhenOffscreen",
         &SkinnedMeshRenderer::GetUpdateWhenOffscreen>();
    Bind<"OrvelEngine.SkinnedMeshRenderer::set_updateWhenOffscreen",
         &SkinnedMeshRenderer::SetUpdateWhenOffscreen>();
});
