#include "Platform/Fingers.h"

#include <utility>

#include "Platform/Layers.h"
#include "Platform/Touches.h"
#include "Platform/Window.h"

namespace Platform {

// Touch devices never use negative finger IDs.
static constexpr int64_t kMouse = -1;
static constexpr int64_t kMirroredMouse = -2;

void Fingers::Down(int64_t finger, Point picture, double timestamp) {
    if (Layer* layer = FindLayer(picture)) {
        m_OnLayers[finger] = {layer, picture};
    } else {
        MainTouchScreen().Begin(finger, PictureToPhone(picture), timestamp);
    }
}

void Fingers::Move(int64_t finger, Point picture, double timestamp) {
    const auto onLayer = m_OnLayers.find(finger);
    if (onLayer == m_OnLayers.end()) {
        MainTouchScreen().Move(finger, PictureToPhone(picture), timestamp);
        return;
    }
    LayerTouch& touch = onLayer->second;
    const Point from = std::exchange(touch.position, picture);
    if (FindLayer(from) == touch.layer) touch.layer->FingerDragged(from, picture);
}

void Fingers::Up(int64_t finger, Point picture, double timestamp) {
    const auto onLayer = m_OnLayers.find(finger);
    if (onLayer == m_OnLayers.end()) {
        MainTouchScreen().End(finger, PictureToPhone(picture), timestamp);
        return;
    }
    Layer* layer = onLayer->second.layer;
    m_OnLayers.erase(onLayer);
    // The layer may have been removed or covered since the finger came down.
    if (FindLayer(picture) == layer) layer->FingerLifted(picture);
}

void Fingers::CancelAll(double timestamp) {
    m_OnLayers.clear();
    MainTouchScreen().CancelAll(timestamp);
}

void MouseFingers::Button(bool down, Point picture, double timestamp) {
    m_Where = picture;
    m_Down = down;
    if (down) {
        m_Fingers.Down(kMouse, picture, timestamp);
    } else {
        m_Fingers.Up(kMouse, picture, timestamp);
    }
    UpdateMirrored(timestamp);
}

void MouseFingers::Move(Point picture, double timestamp) {
    m_Where = picture;
    if (!m_Down) return;
    m_Fingers.Move(kMouse, picture, timestamp);
    UpdateMirrored(timestamp);
}

void MouseFingers::Mirror(bool wanted, double timestamp) {
    if (std::exchange(m_MirrorWanted, wanted) != wanted) UpdateMirrored(timestamp);
}

void MouseFingers::UpdateMirrored(double timestamp) {
    const Size picture = PictureSize();
    const Point mirrored = {picture.width - m_Where.x, picture.height - m_Where.y};
    const bool wanted = m_Down && m_MirrorWanted;
    if (wanted && m_MirroredDown) {
        m_Fingers.Move(kMirroredMouse, mirrored, timestamp);
    } else if (wanted) {
        m_Fingers.Down(kMirroredMouse, mirrored, timestamp);
    } else if (m_MirroredDown) {
        m_Fingers.Up(kMirroredMouse, mirrored, timestamp);
    }
    m_MirroredDown = wanted;
}

}  // namespace Platform
