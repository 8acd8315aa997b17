#include "Platform/Fingers.h"

#include <utility>

#include "Platform/Layers.h"
#include "Platform/Touches.h"
#include "Platform/Window.h"

namespace Platform {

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
        m_Fingers.Down(m_MouseFinger, picture, timestamp);
    } else {
        m_Fingers.Up(m_MouseFinger, picture, timestamp);
    }
    UpdateMirrored(timestamp);
}

void MouseFingers::Move(Point picture, double timestamp) {
    m_Where = picture;
    if (!m_Down) return;
    m_Fingers.Move(m_MouseFinger, picture, timestamp);
    UpdateMirrored(timestamp);
}

void MouseFingers::Control(bool held, double timestamp) {
    if (std::exchange(m_IsControlHeld, held) == held) return;
    if (held && m_Down) {
        m_Resting = m_Where;
        m_Down = false;
        std::swap(m_MouseFinger, m_SecondFinger);
    } else if (m_Resting) {
        m_Fingers.Up(m_SecondFinger, *m_Resting, timestamp);
        m_Resting.reset();
    } else {
        UpdateMirrored(timestamp);
    }
}

void MouseFingers::ForgetDrag() {
    m_Down = m_MirroredDown = false;
    m_Resting.reset();
}

void MouseFingers::UpdateMirrored(double timestamp) {
    const Size picture = PictureSize();
    const Point mirrored = {picture.width - m_Where.x, picture.height - m_Where.y};
    const bool wanted = m_Down && m_IsControlHeld && !m_Resting;
    if (wanted && m_MirroredDown) {
        m_Fingers.Move(m_SecondFinger, mirrored, timestamp);
    } else if (wanted) {
        m_Fingers.Down(m_SecondFinger, mirrored, timestamp);
    } else if (m_MirroredDown) {
        m_Fingers.Up(m_SecondFinger, mirrored, timestamp);
    }
    m_MirroredDown = wanted;
}

}  // namespace Platform
