#pragma once

// The view settings in version 1 of the serialized camera and projector.
struct LegacyViewport {
    static constexpr const char* kTypeName = "Viewport";

    float nearClip = 0.1f;
    float farClip = 1000;
    float fov = 47;
    float aspect = 1;
    bool isOrthographic = false;
    float orthographicSize = 100;

    template <class Context>
    void Transfer(Context& transfer) {
        transfer.Transfer(nearClip, "nearClip");
        transfer.Transfer(farClip, "farClip");
        transfer.Transfer(fov, "fov");
        transfer.Transfer(aspect, "aspect");
        transfer.Transfer(isOrthographic, "is ortho graphic");
        transfer.Transfer(orthographicSize, "orthgraphic size");
    }
};
