#pragma once

#include "core/CachedTransformObject.h"

class VectorLine;

/// An ellipse on the ground round a character that shows how far something reaches.
class RangeLineController : public CachedTransformObject {
public:
    int sortingOrder = 0;

    /// Shows the one that there is, whatever its radius, or else draws one.
    void DrawEllipse(float radius);
    /// So many times as large as it was drawn.
    void UpdateValue(float scale);
    void SetLineAlpha(float alpha);
    void HideLine() { SetLineAlpha(0); }
    void CloseLine();

    void OnFrame() override;
    void OnDestroyed() override { CloseLine(); }

private:
    Ref<VectorLine> line;
    DESCRIBE(RangeLineController, (CachedTransformObject), sortingOrder, line)
};
