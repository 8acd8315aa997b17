#pragma once

#include "Runtime/Math/Matrix4x4.h"

// The view that a camera or a projector has along its z axis.
struct ViewSettings {
    float nearClip = 0.1f;
    float farClip = 100;
    // Vertical, in degrees.
    float fieldOfView = 60;
    // Width divided by height.
    float aspect = 1;
    bool isOrthographic = false;
    // Half the height of an orthographic view.
    float orthographicSize = 10;

    Matrix4x4f GetProjectionMatrix() const;

    // Cameras and projectors of version 1 store their view as this structure.
    static constexpr const char* kTypeName = "Viewport";
    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(nearClip, "nearClip");
        transfer.Transfer(farClip, "farClip");
        transfer.Transfer(fieldOfView, "fov");
        transfer.Transfer(aspect, "aspect");
        transfer.Transfer(isOrthographic, "is ortho graphic");
        transfer.Transfer(orthographicSize, "orthgraphic size");
    }
};
