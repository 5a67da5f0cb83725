#pragma once

#include "core/CachedTransformObject.h"

class Sprite;

/// The line from a unit that is dragged to the finger. A battle has one.
class DragLineController : public CachedTransformObject {
public:
    /// Before the stage loads: it belongs to every stage.
    static void AddAsset();
    static void DrawLine(vec3 startPos, vec3 endPos, float alpha);
    static void CloseLine();

    void OnCreated() override;

private:
    inline static Ref<DragLineController> dragLine;
    Ref<Sprite> sprite;
    DESCRIBE(DragLineController, (CachedTransformObject), sprite)
};
