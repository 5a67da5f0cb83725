#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class Sprite;
class VectorLine;

/// The ring round a group that waits: it empties until they hunt. The player may tap it, so that they come sooner.
/// Whoever has one gives it back by disabling it.
class WaveLineController : public CachedTransformObject {
public:
    /// Before the stage loads: one for each group that waits.
    static void AddAsset();
    /// A whole ring that so many figures do not hide; none if all are in use.
    static WaveLineController* Spawn(vec3 position, int figures = 1);
    bool IsHit(vec3 finger) const;

    void DrawWaveLine(float radius, Color color);
    /// Points of the ring; 0 while there is none.
    int LineSegment() const;
    /// One less is drawn.
    void DecrementCirclePoint();
    /// Taps that are left, at most 2. The last but one shows the circle.
    int HP() const { return _hp; }
    void HP(int taps);
    void CloseLine();

    void OnCreated() override;
    void OnDisabled() override { CloseLine(); }

private:
    VectorLine* MakeLine(const std::string& lineName, const std::string& texture, float radius, Color color);

    std::string material, material_bottom;  // pictures for the part that is left, and for the whole ring below it
    Ref<Sprite> waveCircle;
    Ref<VectorLine> line, bottomLine;
    float touchRadius = 0;
    int index = 0;  // the last point that is drawn
    int _hp = 0;
    inline static Registry<WaveLineController> waveLines;
    DESCRIBE(WaveLineController, (CachedTransformObject), material, material_bottom, waveCircle, line, index, _hp)
};
