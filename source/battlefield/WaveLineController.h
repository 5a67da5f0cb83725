#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class Sprite;
class VectorLine;

/// A ring around an enemy group that waits before it attacks. The ring becomes shorter, and so shows how much time is
/// left. If the player taps the ring often enough, the group attacks earlier.
///
/// Disable a ring that is no longer needed, so that another group can use it.
class WaveLineController : public CachedTransformObject {
public:
    /// Registers the rings, so that they are created when the stage loads: one for each enemy group that will wait.
    static void AddAsset();
    /// Shows a full ring at a position and returns it, or returns null if all rings are in use. `figureCount` is the
    /// number of enemies that must fit into the ring.
    static WaveLineController* Spawn(vec3 position, int figureCount = 1);
    bool IsTouchedAt(vec3 touchPosition) const;

    /// Draws the full ring. Its real radius is larger than `radius`: 1.41 * `radius` world units.
    void DrawWaveLine(float radius, Color color);
    /// Returns the number of points in the full ring, or 0 if no ring is drawn.
    int LineSegment() const;
    /// Shortens the visible part of the ring by one point.
    void DecrementCirclePoint();
    /// Returns how many more taps on the ring are needed to make the waiting enemy group attack at once.
    int HP() const { return _hp; }
    /// Sets how many more taps on the ring are needed to make the waiting enemy group attack at once. Numbers above 2
    /// count as 2. When only one tap is needed, a circle appears inside the ring.
    void HP(int remainingTaps);
    void CloseLine();

    void OnCreated() override;
    void OnDisabled() override { CloseLine(); }

private:
    VectorLine* CreateLine(const std::string& lineName, const std::string& texture, float radius, Color color);

    std::string material;         // texture of the ring that shows the remaining time (`line`)
    std::string material_bottom;  // texture of the full ring below `line` (`bottomLine`)
    /// A circle inside the ring around a waiting enemy group. The circle appears when the player has to tap the ring
    /// only once more to make the group attack.
    Ref<Sprite> waveCircle;
    Ref<VectorLine> line, bottomLine;
    float touchRadius = 0;
    int index = 0;  // index of the last point of `line` that is drawn
    int _hp = 0;
    inline static Registry<WaveLineController> waveLines;
    DESCRIBE(WaveLineController, (CachedTransformObject), material, material_bottom, waveCircle, line, index, _hp)
};
