#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

class Collection;

/// Tracks which collections of sprites are in memory, and saves which of them each stage needs. When a stage loads, the
/// collections that it shares with the previous stage stay in memory, and the others are unloaded.
class CachedSpriteTextureManager : public Singleton<CachedSpriteTextureManager> {
public:
    /// Adds a collection to the tracked ones. Called whenever a collection is loaded into memory.
    void AddCachedTextures(const std::string& textureName);
    void RemoveCachedTextures(const std::string& textureName) { TryRemoveFromCachedTextures(textureName); }
    void TryRemoveFromCachedTextures(const std::string& collectionName);
    /// Returns the name under which a collection is tracked: the part of `textureName` before the first "@".
    static std::string ParseTextureName(std::string_view textureName);

    // ---- unloading
    /// Unloads all tracked collections, except those that always stay in memory.
    void ReleaseMemory();
    /// Unloads the collections with these names, except those that always stay in memory.
    void ReleaseMemory(const std::vector<std::string>& namesToUnload);
    /// Unloads the collections of the player's units.
    void ReleaseUnitCollectionsMemory();
    static void UnloadSpriteCollectionData(Collection& collection);
    static bool IsUnitCollection(std::string_view collectionName);
    /// Whether one of the texts contains `target`.
    static bool IsStringArrayContains(const std::vector<std::string>& strings, std::string_view target);

    // ---- collections that a stage needs, without those of the player's units
    /// Saves which collections are in memory now. They count as the collections that this stage needs.
    void SaveLevelRequiredCollection(const std::string& levelName) const;
    /// Returns the names that `SaveLevelRequiredCollection` has saved for this stage, or nullopt if there are none. The
    /// last name in the list is always empty and has no effect.
    static std::optional<std::vector<std::string>> GetTextureNamesForThisLevel(const std::string& levelName);
    static std::string GetFilePath();

    const std::set<std::string>& CachedTextures() const { return cachedTextures; }

    void OnCreated() override;

private:
    std::set<std::string> cachedTextures;
    DESCRIBE(CachedSpriteTextureManager, (CachedTransformObject), ReleaseUnitCollectionsMemory)
};
