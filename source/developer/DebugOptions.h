#pragma once

/// The entries of the console: numbers to type over, and operations to press.
class DebugOptions {
public:
    static DebugOptions& Current();

    // ---- "Marrowvale Debug"
    /// Opens the endless gate on the map, or leaves it to the player again.
    void ToggleEndlessLevels();
    /// The running battle is won.
    void InstantClearLevel();

    // ---- "Memory"
    /// Reports only pictures and texts of so many megabytes.
    int OnlyShowTextureSize = 4;
    float OnlyShowTextAssetSize = 0.5f;
    void CheckMemory();
    void CheckTextAsset();
};
