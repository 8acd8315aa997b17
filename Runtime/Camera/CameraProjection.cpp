// The camera's matrices and rectangles, and conversions between world and screen.

#include <algorithm>
#include <cmath>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Transform.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/ViewportMapping.h"
#include "Runtime/Graphics/RenderTexture.h"

void Camera::InvalidateView() {
    m_WorldToCamera.isDirty = m_WorldToClip.isDirty = true;
}

void Camera::InvalidateProjection() {
    m_Projection.isDirty = m_WorldToClip.isDirty = true;
}

void Camera::OnTransformChanged(TransformChange) {
    InvalidateView();
}

Matrix4x4f Camera::CalculateProjectionMatrix() const {
    return m_View.GetProjectionMatrix();
}

const Matrix4x4f& Camera::GetProjectionMatrix() const {
    if (m_Projection.isDirty && m_Projection.isAutomatic) m_Projection.value = CalculateProjectionMatrix();
    m_Projection.isDirty = false;
    return m_Projection.value;
}

void Camera::SetProjectionMatrix(const Matrix4x4f& matrix) {
    m_Projection.value = matrix;
    m_Projection.isAutomatic = false;
    m_WorldToClip.isDirty = true;
}

void Camera::ResetProjectionMatrix() {
    m_Projection.isAutomatic = true;
    InvalidateProjection();
}

const Matrix4x4f& Camera::GetWorldToCameraMatrix() const {
    if (m_WorldToCamera.isDirty && m_WorldToCamera.isAutomatic) {
        // The camera looks along its +z axis, and OpenGL's eye along -z.
        m_WorldToCamera.value.SetScale({1, 1, -1});
        m_WorldToCamera.value.MultiplyAssign(FindSibling<Transform>(*this)->GetWorldToLocalMatrixNoScale());
    }
    m_WorldToCamera.isDirty = false;
    return m_WorldToCamera.value;
}

void Camera::SetWorldToCameraMatrix(const Matrix4x4f& matrix) {
    m_WorldToCamera.value = matrix;
    m_WorldToCamera.isAutomatic = false;
    m_WorldToClip.isDirty = true;
}

void Camera::ResetWorldToCameraMatrix() {
    m_WorldToCamera.isAutomatic = true;
    InvalidateView();
}

Matrix4x4f Camera::GetCameraToWorldMatrix() const {
    Matrix4x4f matrix;
    InvertMatrix4x4(GetWorldToCameraMatrix(), matrix);
    return matrix;
}

const Matrix4x4f& Camera::GetWorldToClipMatrix() const {
    if (m_WorldToClip.isDirty) m_WorldToClip.value = GetProjectionMatrix() * GetWorldToCameraMatrix();
    m_WorldToClip.isDirty = false;
    return m_WorldToClip.value;
}

void Camera::SetFieldOfView(float degrees) {
    m_View.fieldOfView = degrees;
    InvalidateProjection();
}

void Camera::SetNear(float distance) {
    m_View.nearClip = distance;
    InvalidateProjection();
}

void Camera::SetFar(float distance) {
    m_View.farClip = distance;
    InvalidateProjection();
}

void Camera::SetOrthographic(bool orthographic) {
    m_View.isOrthographic = orthographic;
    InvalidateProjection();
}

void Camera::SetOrthographicSize(float size) {
    m_View.orthographicSize = size;
    InvalidateProjection();
}

void Camera::SetAspect(float aspect) {
    m_View.aspect = aspect;
    m_IsAspectAutomatic = false;
    InvalidateProjection();
}

void Camera::ResetAspect() {
    const Rectf rect = GetPixelRect();
    // A rect without height has no aspect ratio, so the old one is kept.
    if (rect.height > 0) m_View.aspect = rect.width / rect.height;
    m_IsAspectAutomatic = true;
    InvalidateProjection();
}

void Camera::RefreshAutomaticAspect() {
    if (m_IsAspectAutomatic) ResetAspect();
}

Rectf Camera::GetWindowRect() const {
    return GetRenderManager().GetWindowRect();
}

static Rectf Intersect(const Rectf& a, const Rectf& b) {
    const float left = std::max(a.x, b.x), bottom = std::max(a.y, b.y);
    const float right = std::min(a.x + a.width, b.x + b.width);
    const float top = std::min(a.y + a.height, b.y + b.height);
    return {left, bottom, std::max(right - left, 0.0f), std::max(top - bottom, 0.0f)};
}

void Camera::SetNormalizedViewportRect(const Rectf& rect) {
    m_NormalizedViewPortRect = Intersect(rect, {0, 0, 1, 1});
    RefreshAutomaticAspect();
}

Rectf Camera::GetReferenceRect() const {
    if (const RenderTexture* texture = m_TargetTexture)
        return {0, 0, static_cast<float>(texture->GetDataWidth()),
                static_cast<float>(texture->GetDataHeight())};
    const Rectf window = GetWindowRect();
    return {0, 0, window.width, window.height};
}

Rectf Camera::GetPixelRect() const {
    const Rectf reference = GetReferenceRect();
    const Rectf& part = m_NormalizedViewPortRect;
    return Intersect({part.x * reference.width, part.y * reference.height, part.width * reference.width,
                      part.height * reference.height},
                     reference);
}

void Camera::SetPixelRect(const Rectf& rect) {
    const Rectf reference = GetReferenceRect();
    SetNormalizedViewportRect({rect.x / reference.width, rect.y / reference.height,
                               rect.width / reference.width, rect.height / reference.height});
}

Rectf Camera::GetRenderTargetRect() const {
    const RenderTexture* texture = m_CurrentTarget;
    if (!texture || m_CurrentTarget == m_TargetTexture) return GetPixelRect();
    return {0, 0, static_cast<float>(texture->GetDataWidth()), static_cast<float>(texture->GetDataHeight())};
}

// Screen points refer to the viewport as rounded to whole pixels.
static Rectf GetWholePixels(const Rectf& rect) {
    const RectInt rounded = RoundRectToInt(rect);
    return {static_cast<float>(rounded.x), static_cast<float>(rounded.y), static_cast<float>(rounded.width),
            static_cast<float>(rounded.height)};
}

// The distance along the view direction.
static float GetDistanceInFront(const Matrix4x4f& cameraToWorld, const Vector3f& point) {
    return -Dot(cameraToWorld.GetAxis(2), point - cameraToWorld.GetPosition());
}

Vector3f Camera::WorldToScreenPoint(const Vector3f& point) const {
    Vector3f clip;
    if (!GetWorldToClipMatrix().ProjectPoint(point, clip)) return Vector3f::zero;
    const Rectf rect = GetWholePixels(GetPixelRect());
    return {rect.x + (1 + clip.x) * rect.width * 0.5f, rect.y + (1 + clip.y) * rect.height * 0.5f,
            GetDistanceInFront(GetCameraToWorldMatrix(), point)};
}

static bool IsProjective(const Matrix4x4f& matrix) {
    return matrix.Get(3, 0) != 0 || matrix.Get(3, 1) != 0 || matrix.Get(3, 2) != 0 || matrix.Get(3, 3) != 1;
}

// The result is in the camera's space, where it is exact however far the camera is from the origin.
bool Camera::UnprojectScreenPoint(const Vector3f& point, Vector3f& seen) const {
    // Any depth inside the frustum gives the same ray.
    constexpr float kClipDepth = 0.95f;
    const Rectf rect = GetWholePixels(GetPixelRect());
    const Vector3f clip = {(point.x - rect.x) * 2 / rect.width - 1, (point.y - rect.y) * 2 / rect.height - 1,
                           kClipDepth};
    Matrix4x4f clipToCamera;
    if (!InvertMatrix4x4(GetProjectionMatrix(), clipToCamera) || !clipToCamera.ProjectPoint(clip, seen))
        return false;
    // The camera looks along its negative z axis.
    const float distance = -seen.z;
    if (std::abs(distance) < 1e-6f) return false;
    seen = IsProjective(clipToCamera) ? seen * (point.z / distance) : Vector3f{seen.x, seen.y, -point.z};
    return true;
}

Vector3f Camera::ScreenToWorldPoint(const Vector3f& point) const {
    Vector3f seen;
    return UnprojectScreenPoint(point, seen) ? GetCameraToWorldMatrix().MultiplyPoint3(seen) : Vector3f::zero;
}

Vector3f Camera::ScreenToViewportPoint(const Vector3f& point) const {
    const Rectf rect = GetPixelRect();
    return {(point.x - rect.x) / rect.width, (point.y - rect.y) / rect.height, point.z};
}

Vector3f Camera::ViewportToScreenPoint(const Vector3f& point) const {
    const Rectf rect = GetPixelRect();
    return {rect.x + point.x * rect.width, rect.y + point.y * rect.height, point.z};
}

Vector3f Camera::WorldToViewportPoint(const Vector3f& point) const {
    return ScreenToViewportPoint(WorldToScreenPoint(point));
}

Vector3f Camera::ViewportToWorldPoint(const Vector3f& point) const {
    return ScreenToWorldPoint(ViewportToScreenPoint(point));
}

Ray Camera::ScreenPointToRay(const Vector3f& point) const {
    Vector3f start, next;
    if (UnprojectScreenPoint({point.x, point.y, m_View.nearClip}, start) &&
        UnprojectScreenPoint({point.x, point.y, m_View.nearClip + 1}, next)) {
        const Matrix4x4f cameraToWorld = GetCameraToWorldMatrix();
        return {cameraToWorld.MultiplyPoint3(start),
                NormalizeVector3f(cameraToWorld.MultiplyVector3(next - start))};
    }
    return {GetPosition(), Vector3f::zAxis};
}

Ray Camera::ViewportPointToRay(const Vector3f& point) const {
    return ScreenPointToRay(ViewportToScreenPoint(point));
}

float Camera::GetFarPlaneWorldWidth() const {
    const Rectf rect = GetPixelRect();
    return Magnitude(ScreenToWorldPoint({rect.x + rect.width, rect.y, m_View.farClip}) -
                     ScreenToWorldPoint({rect.x, rect.y, m_View.farClip}));
}

Vector3f Camera::GetPosition() const {
    return FindSibling<Transform>(*this)->GetPosition();
}
