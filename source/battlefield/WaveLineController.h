#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class Sprite;
class VectorLine;

/// The ring around a waiting group. It empties until the group attacks. The player can tap it to make the group come
/// sooner. To return a ring to the pool, disable it.
class WaveLineController : public CachedTransformObject {
public:
    /// Registers one ring for each waiting group, so that the rings are loaded with the stage.
    static void AddAsset();
    /// Returns a full ring that is large enough for this number of figures, or null if all rings are in use.
    static WaveLineController* Spawn(vec3 position, int figureCount = 1);
    bool IsTouchedAt(vec3 touchPosition) const;

    /// Draws the full ring.
    void DrawWaveLine(float radius, Color color);
    /// Returns the number of points in the full ring, or 0 if no ring is drawn.
    int LineSegment() const;
    /// Shortens the visible part of the ring by one point.
    void DecrementCirclePoint();
    /// The number of taps that are still needed to call the group, at most 2. These are not hit points.
    int HP() const { return _hp; }
    /// Called after a tap. When only one more tap is needed, a circle appears inside the ring.
    void HP(int remainingTaps);
    void CloseLine();

    void OnCreated() override;
    void OnDisabled() override { CloseLine(); }

private:
    VectorLine* CreateLine(const std::string& lineName, const std::string& texture, float radius, Color color);

    std::string material, material_bottom;  // textures for the part that is left and for the whole ring below it
    Ref<Sprite> waveCircle;                 // appears when only one more tap is needed
    Ref<VectorLine> line, bottomLine;
    float touchRadius = 0;
    int index = 0;  // the last point that is drawn
    int _hp = 0;
    inline static Registry<WaveLineController> waveLines;
    DESCRIBE(WaveLineController, (CachedTransformObject), material, material_bottom, waveCircle, line, index, _hp)
};
