#include "Runtime/Camera/DrawMesh.h"

#include <algorithm>

#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/ObjectRenderState.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/opengles/GfxDeviceGLES.h"
#include "Runtime/Mesh/Mesh.h"
#include "Runtime/Shaders/Shader.h"

void DrawMeshSubset(Mesh& mesh, int32_t subMesh) {
    const Shader* shader = Shader::GetCurrent();
    if (!shader) return;
    const uint32_t channels = shader->GetSubShaderChannelMask(Shader::GetCurrentSubShader());
    if (VBO* vbo = mesh.GetVBO(channels)) DrawMeshSubsetVBO(*vbo, mesh, subMesh);
}

void DrawMeshSubsetVBO(VBO& vbo, const Mesh& mesh, int32_t subMesh) {
    if (mesh.GetSubMeshCount() == 0 || subMesh < 0) return;
    const size_t index = std::min(static_cast<size_t>(subMesh), mesh.GetSubMeshCount() - 1);
    vbo.DrawVBO(GetCurrentPassChannelBindings(), mesh.GetSubMesh(index));
}

static void DrawMeshNow(Mesh& mesh, const Matrix4x4f& matrix, TransformType transformType, int32_t subMesh) {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!camera) return;
    gGfxDevice->PushWorldMatrix();
    gGfxDevice->SetWorldMatrix(camera->GetWorldToCameraMatrix());
    DrawObjectNow(matrix, transformType, [&] {
        if (subMesh == -1) {
            for (size_t i = 0; i < mesh.GetSubMeshCount(); ++i) DrawMeshSubset(mesh, static_cast<int32_t>(i));
        } else {
            DrawMeshSubset(mesh, subMesh);
        }
    });
    gGfxDevice->PopWorldMatrix();
}

void DrawMeshNow(Mesh& mesh, const Matrix4x4f& matrix, int32_t subMesh) {
    DrawMeshNow(mesh, matrix, kUniformScale | kNonUniformScale, subMesh);
}

void DrawMeshNow(Mesh& mesh, const Vector3f& position, const Quaternionf& rotation, int32_t subMesh) {
    Matrix4x4f matrix;
    matrix.SetTR(position, rotation);
    DrawMeshNow(mesh, matrix, kNoScale, subMesh);
}
