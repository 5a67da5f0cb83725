#pragma once

#include "core/CachedTransformObject.h"

class Sprite;

/// The line that is drawn from a dragged unit to the finger. Each battle has one.
class DragLineController : public CachedTransformObject {
public:
    /// Makes sure that the line is loaded together with the stage.
    static void AddAsset();
    static void DrawLine(vec3 startPos, vec3 endPos, float alpha);
    static void CloseLine();

    void OnCreated() override;

private:
    inline static Ref<DragLineController> dragLine;
    Ref<Sprite> sprite;
    DESCRIBE(DragLineController, (CachedTransformObject), sprite)
};
