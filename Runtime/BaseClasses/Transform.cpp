#include "Runtime/BaseClasses/Transform.h"

#include <cmath>
#include <utility>

#include "Runtime/BaseClasses/GameObject.h"
#include "Runtime/BaseClasses/Message.h"
#include "Runtime/Math/AffineColumns.h"
#include "Runtime/Math/RotationAxes.h"
#include "Runtime/Serialize/Transfer.h"

IMPLEMENT_ENGINE_CLASS(Transform)

const MessageIdentifier kOnTransformChanged("OnTransformChanged", kEngineMessage,
                                            GetMessageTypeTag<TransformChange>());

// Scales that differ by less than this count as equal.
constexpr float kScaleTolerance = 0.000001f;

// The inverse of a zero scale is taken to be zero.
static float SafeReciprocal(float scale) {
    return std::abs(scale) > Vector3f::epsilon ? 1 / scale : 0;
}

static Vector3f SafeReciprocal(const Vector3f& scale) {
    return {SafeReciprocal(scale.x), SafeReciprocal(scale.y), SafeReciprocal(scale.z)};
}

void Transform::OnDataReady(DataReadyMode mode) {
    InvalidateWorldMatrixCache();
    if (mode == kDataReadyFromFile) return;
    NotifyChanged(kEverythingChanged);
    UpdateScaleKind();
}

EventInterest Transform::GetEventInterestMask() {
    const GameObject* gameObject = GetGameObject();
    const bool hasListeners = gameObject && gameObject->AnyComponentHandles(kOnTransformChanged);
    return hasListeners ? kInterestTransformChanged : EventInterest{};
}

void Transform::OnGameObjectActivated() {
    m_HasNoListeners = false;
    NotifyChanged(kEverythingChanged);
}

Vector3f Transform::GetPosition() const {
    Vector3f position = m_LocalPosition;
    for (const Transform* parent = GetParent(); parent; parent = parent->GetParent())
        position = QuaternionRotateVector(parent->m_LocalRotation, Scale(position, parent->m_LocalScale)) +
                   parent->m_LocalPosition;
    return position;
}

Quaternionf Transform::GetRotation() const {
    Quaternionf rotation = m_LocalRotation;
    for (const Transform* parent = GetParent(); parent; parent = parent->GetParent())
        rotation = parent->m_LocalRotation * rotation;
    return rotation;
}

void Transform::GetPositionAndRotation(Vector3f& position, Quaternionf& rotation) const {
    position = m_LocalPosition;
    rotation = m_LocalRotation;
    for (const Transform* parent = GetParent(); parent; parent = parent->GetParent()) {
        position = QuaternionRotateVector(parent->m_LocalRotation, Scale(position, parent->m_LocalScale)) +
                   parent->m_LocalPosition;
        rotation = parent->m_LocalRotation * rotation;
    }
}

Vector3f Transform::TransformPoint(const Vector3f& point) const {
    Vector3f result = point;
    for (const Transform* level = this; level; level = level->GetParent())
        result = QuaternionRotateVector(level->m_LocalRotation, Scale(result, level->m_LocalScale)) +
                 level->m_LocalPosition;
    return result;
}

Vector3f Transform::InverseTransformPoint(const Vector3f& point) const {
    const Transform* parent = GetParent();
    const Vector3f inParent = parent ? parent->InverseTransformPoint(point) : point;
    const Vector3f turnedBack =
        QuaternionRotateVector(QuaternionInverse(m_LocalRotation), inParent - m_LocalPosition);
    return m_ScaleKind == kNoScale ? turnedBack : Scale(turnedBack, SafeReciprocal(m_LocalScale));
}

Vector3f Transform::TransformDirection(const Vector3f& direction) const {
    return QuaternionRotateVector(GetRotation(), direction);
}

Vector3f Transform::InverseTransformDirection(const Vector3f& direction) const {
    return QuaternionRotateVector(QuaternionInverse(GetRotation()), direction);
}

const Matrix4x4f& Transform::UpdateCachedMatrix() const {
    if (m_IsCacheValid) return m_CachedMatrix;
    m_CachedType = m_ScaleKind;
    if (const Transform* parent = GetParent()) {
        if (!parent->m_IsCacheValid) parent->UpdateCachedMatrix();
        m_CachedType |= parent->GetLocalToWorldType();
        // The local matrix stays in registers: storing it first makes a moved hierarchy a fifth slower.
        RotationAxes axes(m_LocalRotation);
        if (m_ScaleKind != kNoScale) axes.Scale(m_LocalScale);
        AffineColumns(parent->m_CachedMatrix)
            .MultiplyAffine(axes.x, axes.y, axes.z, m_LocalPosition, m_CachedMatrix);
    } else if (m_ScaleKind == kNoScale) {
        m_CachedMatrix.SetTR(m_LocalPosition, m_LocalRotation);
    } else {
        m_CachedMatrix.SetTRS(m_LocalPosition, m_LocalRotation, m_LocalScale);
    }
    m_IsCacheValid = true;
    return m_CachedMatrix;
}

// The cached matrix must be valid. Two mirrored axes make a rotation, and so does a mirrored child of a
// mirrored parent.
TransformType Transform::GetLocalToWorldType() const {
    if (!(m_CachedType & kNegativeScale)) return m_CachedType;
    const Matrix4x4f& matrix = m_CachedMatrix;
    const bool isMirrored = Dot(Vector3f::Cross(matrix.GetAxis(0), matrix.GetAxis(1)), matrix.GetAxis(2)) < 0;
    return isMirrored ? m_CachedType : m_CachedType & ~kNegativeScale;
}

TransformType Transform::CalculateTransformMatrix(Matrix4x4f& matrix) const {
    matrix = UpdateCachedMatrix();
    return m_CachedType;
}

TransformType Transform::CalculateLocalToWorld(Matrix4x4f& matrix) const {
    matrix = UpdateCachedMatrix();
    return GetLocalToWorldType();
}

Matrix4x4f Transform::GetLocalToWorldMatrix() const {
    return UpdateCachedMatrix();
}

Matrix4x4f Transform::GetWorldToLocalMatrix() const {
    Matrix4x4f matrix;
    matrix.SetTRInverse(m_LocalPosition, m_LocalRotation);
    if (m_ScaleKind != kNoScale) {
        Matrix4x4f scale;
        scale.SetScale(SafeReciprocal(m_LocalScale));
        MultiplyMatrices4x4(scale, matrix, matrix);
    }
    if (const Transform* parent = GetParent()) matrix.MultiplyAssign(parent->GetWorldToLocalMatrix());
    return matrix;
}

Matrix4x4f Transform::GetLocalToWorldMatrixNoScale() const {
    Vector3f position;
    Quaternionf rotation;
    GetPositionAndRotation(position, rotation);
    Matrix4x4f matrix;
    matrix.SetTR(position, rotation);
    return matrix;
}

Matrix4x4f Transform::GetWorldToLocalMatrixNoScale() const {
    Vector3f position;
    Quaternionf rotation;
    GetPositionAndRotation(position, rotation);
    Matrix4x4f matrix;
    matrix.SetTRInverse(position, rotation);
    return matrix;
}

Matrix3x3f Transform::GetWorldRotationAndScale() const {
    Matrix3x3f result;
    QuaternionToMatrix3x3(m_LocalRotation, result);
    if (m_ScaleKind != kNoScale) {
        Matrix3x3f scale;
        scale.SetScale(m_LocalScale);
        result.MultiplyAssign(scale);
    }
    const Transform* parent = GetParent();
    if (!parent) return result;
    Matrix3x3f world = parent->GetWorldRotationAndScale();
    world.MultiplyAssign(result);
    return world;
}

Matrix3x3f Transform::GetWorldScale() const {
    Matrix3x3f scale;
    QuaternionToMatrix3x3(QuaternionInverse(GetRotation()), scale);
    scale.MultiplyAssign(GetWorldRotationAndScale());
    return scale;
}

Vector3f Transform::GetLossyScale() const {
    const Matrix3x3f scale = GetWorldScale();
    return {scale.Get(0, 0), scale.Get(1, 1), scale.Get(2, 2)};
}

TransformType Transform::GetWorldScaleMatrix(Matrix4x4f& matrix) const {
    const TransformType type = CalculateLocalToWorld(matrix);
    if (!(type & (kUniformScale | kNonUniformScale))) {
        matrix.SetIdentity();
        return type;
    }
    MultiplyMatrices4x4(GetWorldToLocalMatrixNoScale(), matrix, matrix);
    matrix.SetTranslation(Vector3f::zero);
    return type;
}

void Transform::SetLocalPosition(const Vector3f& position) {
    m_LocalPosition = position;
    MarkChanged();
    NotifyChanged(kPositionChanged);
}

void Transform::SetLocalRotation(const Quaternionf& rotation) {
    m_LocalRotation = QuaternionNormalize(rotation);
    MarkChanged();
    NotifyChanged(kRotationChanged);
}

void Transform::SetLocalScale(const Vector3f& scale) {
    m_LocalScale = scale;
    UpdateScaleKind();
    MarkChanged();
    NotifyChanged(kEverythingChanged);
}

void Transform::SetLocalTRS(const Vector3f& position, const Quaternionf& rotation, const Vector3f& scale) {
    m_LocalRotation = QuaternionNormalize(rotation);
    m_LocalPosition = position;
    m_LocalScale = scale;
    UpdateScaleKind();
    NotifyChanged(kEverythingChanged);
}

void Transform::SetPosition(const Vector3f& position) {
    SetPositionSilently(position);
    MarkChanged();
    NotifyChanged(kPositionChanged);
}

// The local rotation that gives a world rotation under this parent.
static Quaternionf GetRotationUnder(const Transform* parent, const Quaternionf& rotation) {
    return parent ? QuaternionInverse(parent->GetRotation()) * rotation : rotation;
}

void Transform::SetRotation(const Quaternionf& rotation) {
    m_LocalRotation = QuaternionNormalize(GetRotationUnder(GetParent(), rotation));
    MarkChanged();
    NotifyChanged(kRotationChanged);
}

void Transform::SetRotationUnnormalized(const Quaternionf& rotation) {
    m_LocalRotation = GetRotationUnder(GetParent(), rotation);
    MarkChanged();
    NotifyChanged(kRotationChanged);
}

void Transform::SetPositionAndRotation(const Vector3f& position, const Quaternionf& rotation) {
    SetPositionAndRotationSilently(position, rotation);
    MarkChanged();
    NotifyChanged(kPositionChanged | kRotationChanged);
}

void Transform::SetPositionSilently(const Vector3f& position) {
    const Transform* parent = GetParent();
    m_LocalPosition = parent ? parent->InverseTransformPoint(position) : position;
}

void Transform::SetPositionAndRotationSilently(const Vector3f& position, const Quaternionf& rotation) {
    SetPositionSilently(position);
    m_LocalRotation = QuaternionNormalize(GetRotationUnder(GetParent(), rotation));
}

static Vector3f GetColumn(const Matrix3x3f& matrix, int column) {
    return {matrix.Get(0, column), matrix.Get(1, column), matrix.Get(2, column)};
}

// Whether the matrix is more than a scale.
static bool HasShear(const Matrix3x3f& matrix) {
    constexpr float kNegligibleShear = 0.001f;  // in proportion to the scale along the same axis
    for (int i = 0; i < 3; ++i) {
        const Vector3f axis = GetColumn(matrix, i);
        Vector3f shear = axis;
        shear[i] = 0;
        if (SqrMagnitude(shear) > kNegligibleShear * kNegligibleShear * SqrMagnitude(axis)) return true;
    }
    return false;
}

// Finds how the axes are turned, if at least two of them have a length.
static bool FindRotation(const Matrix3x3f& matrix, Quaternionf& rotation) {
    const Vector3f x = GetColumn(matrix, 0);
    Vector3f y = GetColumn(matrix, 1), z = GetColumn(matrix, 2);
    if (y == Vector3f::zero) y = Vector3f::Cross(z, x);
    if (z == Vector3f::zero) z = Vector3f::Cross(x, y);
    return LookRotationToQuaternion(z, y, rotation);
}

bool Transform::HasMirroredParent() const {
    const Transform* parent = GetParent();
    while (parent && !(parent->m_ScaleKind & kNegativeScale)) parent = parent->GetParent();
    return parent != nullptr;
}

// Any shear that the parent's scale would require is lost.
void Transform::SetWorldRotationAndScale(const Matrix3x3f& rotationAndScale, bool mayTurn) {
    const Vector3f oldScale = std::exchange(m_LocalScale, Vector3f::one);
    UpdateScaleKind();
    const auto findScale = [&] {
        Matrix3x3f scale = GetWorldRotationAndScale();
        scale.Invert();
        scale.MultiplyAssign(rotationAndScale);
        return scale;
    };
    Matrix3x3f scale = findScale();
    Quaternionf turn;
    if (mayTurn && HasShear(scale) && FindRotation(scale, turn)) {
        m_LocalRotation = QuaternionNormalize(m_LocalRotation * turn);
        scale = findScale();
    }
    // What has no size only because of a parent keeps its own scale, and appears when the parent grows.
    for (int i = 0; i < 3; ++i) m_LocalScale[i] = scale.Get(i, i) != 0 ? scale.Get(i, i) : oldScale[i];
    UpdateScaleKind();
    MarkChanged();
    NotifyChanged(kEverythingChanged);
}

void Transform::RotateAroundLocal(const Vector3f& axis, float angle) {
    if (!(SqrMagnitude(axis) > Vector3f::epsilon)) return;
    const Quaternionf turn = QuaternionFromAxisAngle(NormalizeVector3f(axis), angle);
    m_LocalRotation = QuaternionNormalizeFast(turn * m_LocalRotation);
    MarkChanged();
    NotifyChanged(kRotationChanged);
}

void Transform::RotateAround(const Vector3f& worldAxis, float angle) {
    const Vector3f axis = InverseTransformDirection(worldAxis);
    if (!(SqrMagnitude(axis) > Vector3f::epsilon)) return;
    const Quaternionf turn = QuaternionFromAxisAngle(NormalizeVector3f(axis), angle);
    m_LocalRotation = QuaternionNormalizeFast(m_LocalRotation * turn);
    MarkChanged();
    NotifyChanged(kRotationChanged);
}

void Transform::UpdateScaleKind() {
    const Vector3f& s = m_LocalScale;
    const auto isSame = [](float a, float b) { return std::abs(a - b) < kScaleTolerance; };
    if (isSame(s.x, s.y) && isSame(s.y, s.z)) {
        m_ScaleKind = isSame(s.x, 1) ? kNoScale : s.x < 0 ? kUniformScale | kNegativeScale : kUniformScale;
    } else {
        const bool isMirrored = s.x < 0 || s.y < 0 || s.z < 0;
        m_ScaleKind = isMirrored ? kNonUniformScale | kNegativeScale : kNonUniformScale;
    }
}

void Transform::NotifyListeners(TransformChange changes) {
    GameObject* gameObject = GetGameObject();
    if (!gameObject) return;
    if (gameObject->GetEventInterestMask() & kInterestTransformChanged) {
        gameObject->DispatchMessage(kOnTransformChanged, changes);
    } else {
        m_HasNoListeners = gameObject->IsActive();
    }
}

void Transform::NotifyChanged(TransformChange changes) {
    m_IsCacheValid = false;
    if (!m_HasNoListeners) NotifyListeners(changes);
    for (size_t i = 0; i < m_Children.size(); ++i) {
        Transform* child = m_Children[i].Resolve();
        if (!child) continue;
        // Most transforms are leaves that nobody listens to, and need no call.
        child->m_IsCacheValid = false;
        if (!child->m_HasNoListeners || !child->m_Children.empty())
            child->NotifyChanged(changes | kPositionChanged);
    }
}

void Transform::InvalidateWorldMatrixCache() {
    m_IsCacheValid = false;
    for (const ObjectRef<Transform>& child : m_Children)
        if (Transform* loaded = child.ResolveIfLoaded()) loaded->InvalidateWorldMatrixCache();
}

void Transform::DispatchMessageToHierarchy(const MessageIdentifier& message, const MessageData& data) {
    DispatchMessageToGameObject(message, data);
    for (size_t i = 0; i < m_Children.size(); ++i)
        if (Transform* child = m_Children[i].Resolve()) child->DispatchMessageToHierarchy(message, data);
}

template <class Context>
void Transform::Transfer(Context& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_LocalRotation, "m_LocalRotation", kMetaSetting);
    transfer.Transfer(m_LocalPosition, "m_LocalPosition", kMetaSetting);
    transfer.Transfer(m_LocalScale, "m_LocalScale", kMetaSetting);
    if (std::is_same_v<Context, PPtrVisitor> || !transfer.HasFlag(kTransferBindingTree)) {
        transfer.Transfer(m_Children, "m_Children", kMetaOwningLink);
        transfer.Transfer(m_Father, "m_Father", kMetaParentLink);
    }
    UpdateScaleKind();
}
IMPLEMENT_ENGINE_FIELDS(Transform)
