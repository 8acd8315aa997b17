#include "Runtime/Camera/ViewSettings.h"

Matrix4x4f ViewSettings::GetProjectionMatrix() const {
    Matrix4x4f matrix;
    if (isOrthographic) {
        const float halfWidth = orthographicSize * aspect;
        matrix.SetOrtho(-halfWidth, halfWidth, -orthographicSize, orthographicSize, nearClip, farClip);
    } else {
        matrix.SetPerspective(fieldOfView, aspect, nearClip, farClip);
    }
    return matrix;
}
