#pragma once

/// The entries of the debug console: numbers to edit and commands to run.
class DebugOptions {
public:
    static DebugOptions& Current();

    // ---- levels
    /// Lets the player enter the endless stage on the map before he has earned it. The next call undoes this.
    void ToggleEndlessLevels();
    /// Wins the running battle.
    void InstantClearLevel();

    // ---- memory
    /// `CheckMemory` only lists textures with at least this many megabytes.
    int OnlyShowTextureSize = 4;
    /// `CheckTextAsset` only lists text files with at least this many megabytes.
    float OnlyShowTextAssetSize = 0.5f;
    /// Logs the names and sizes of large textures in memory.
    void CheckMemory();
    /// Logs the names and sizes of large text files in the game's content.
    void CheckTextAsset();
};
