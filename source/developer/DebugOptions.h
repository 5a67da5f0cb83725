#pragma once

/// The entries of the debug console: numbers to edit and commands to run.
class DebugOptions {
public:
    static DebugOptions& Current();

    // ---- "Marrowvale Debug"
    /// Unlocks the endless stage on the map, or locks it again until the player has reached it.
    void ToggleEndlessLevels();
    /// Wins the running battle.
    void InstantClearLevel();

    // ---- "Memory"
    /// The reports below leave out textures and texts that are smaller than this, in megabytes.
    int OnlyShowTextureSize = 4;
    float OnlyShowTextAssetSize = 0.5f;
    void CheckMemory();
    void CheckTextAsset();
};
