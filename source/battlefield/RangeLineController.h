#pragma once

#include "core/CachedTransformObject.h"

class VectorLine;

/// An ellipse on the ground around a character. It shows a range, such as how far a unit can attack.
class RangeLineController : public CachedTransformObject {
public:
    int sortingOrder = 0;

    /// Draws the ellipse. If it has already been drawn, only shows it again and ignores the radius.
    void DrawEllipse(float radius);
    /// Scales the ellipse relative to its original size.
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
