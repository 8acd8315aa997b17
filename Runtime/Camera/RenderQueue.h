#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Runtime/BaseClasses/ClassID.h"
#include "Runtime/Camera/LightSelection.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Math/Vector4.h"

class BaseRenderer;
class Shader;
struct VisibleRenderNode;

// The camera's parameters for drawing a queue.
struct RenderQueueView {
    Vector3f cameraPosition;
    Matrix4x4f worldToCamera;
    bool isOrthographic = false;
    // Used instead of the materials' shaders wherever the tag matches.
    Shader* replacementShader = nullptr;
    std::string replacementTag;
};

// Sorts the passes of the visible renderers for a correct image with few state changes, and draws them.
class RenderQueue {
 public:
    // Draws the renderers, and between them the renderables of the render manager.
    void BuildRenderQueue(const std::vector<VisibleRenderNode*>& visibleNodes, const RenderQueueView& view);

    // The queue that is in the middle of drawing a renderer, or null.
    static const RenderQueue* GetCurrent();
    // Sends the lights and the lightmap of that renderer to the device: again after a nested camera has
    // drawn.
    void SetupCurrentObject() const;

 private:
    friend BaseRenderer* RenderQueueCurrentObject();

    // A renderer with one of its materials. Scripts may destroy material and shader while the queue is drawn.
    struct Entry {
        VisibleRenderNode* visibleNode;
        InstanceID material;
        InstanceID shader;
        int32_t subShader;
        int32_t subset;

        ColorRGBAf color;
        LightBlock lights;
    };

    // One pass of an entry. The members are the sort key, the most significant first.
    struct Item {
        int32_t queue;
        // Increases towards the camera; 0 in opaque queues.
        int32_t nearness;
        bool isLaterPass;
        int32_t staticBatchKey;
        uint32_t subset;
        InstanceID material;
        uint32_t pass;
        uint32_t entry;
        bool isLit;
        bool onlySetsState;

        auto operator<=>(const Item&) const = default;
    };

    // The device state of an item. Consecutive items with equal state skip the setup.
    struct State {
        InstanceID material = 0;
        InstanceID shader = 0;
        int32_t subShader = 0;
        uint32_t pass = 0;
        bool isLit = false;
        bool isLaterPass = false;
        int32_t lightmap = 0;
        Vector4f lightmapTilingOffset;

        bool operator==(const State&) const = default;
    };

    void AddRenderer(VisibleRenderNode& visible, const RenderQueueView& view);
    void AddPasses(const Entry& entry, Item item, const Shader& shader);
    void DrawRenderQueue(const RenderQueueView& view);
    void DrawItem(const Item& item);
    State GetState(const Item& item, const BaseRenderer& renderer) const;
    bool AreLightsSame(const LightBlock& a, const LightBlock& b) const;
    bool SetupState() const;

    std::vector<Entry> m_Entries;
    std::vector<SelectedLight> m_Lights;
    std::vector<Item> m_Items;
    bool m_IsDrawing = false;

    Matrix4x4f m_WorldToCamera;
    const Entry* m_CurrentEntry = nullptr;
    State m_State;
    LightBlock m_StateLights;
    // False if the state's pass draws nothing.
    bool m_IsStateDrawable = false;
};

// The renderer that a queue is drawing, or null.
BaseRenderer* RenderQueueCurrentObject();
