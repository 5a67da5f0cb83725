#pragma once

#include "core/CachedTransformObject.h"

class VectorLine;

/// An ellipse on the ground around a character. It shows a range, such as how far a unit can attack.
class RangeLineController : public CachedTransformObject {
public:
    int sortingOrder = 0;

    /// Shows the ellipse for a range of `radius` world units. If there is an ellipse already, its size does not change:
    /// call `CloseLine` first to get a new one.
    void DrawEllipse(float radius);
    /// Changes the size of the ellipse: 1 is the size that `DrawEllipse` gave it, and 2 is twice that size.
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
