#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

class Collection;

/// Tracks which figures and scenery are in memory, and saves which of them each stage needs. When the next stage loads,
/// what it shares with the previous one stays in memory and the rest is unloaded.
class CachedSpriteTextureManager : public Singleton<CachedSpriteTextureManager> {
public:
    /// Called for every collection that is loaded into memory.
    void AddCachedTextures(const std::string& textureName);
    void RemoveCachedTextures(const std::string& textureName) { TryRemoveFromCachedTextures(textureName); }
    void TryRemoveFromCachedTextures(const std::string& collectionName);
    /// Returns the text before the first "@".
    static std::string ParseTextureName(std::string_view textureName);

    // ---- unloading. `ReleaseMemory` skips collections that stay in memory for the whole run
    /// Unloads all tracked collections.
    void ReleaseMemory();
    /// Unloads the collections whose names are contained in one of these texts.
    void ReleaseMemory(const std::vector<std::string>& namesToUnload);
    /// Unloads the collections of the player's units.
    void ReleaseUnitCollectionsMemory();
    static void UnloadSpriteCollectionData(Collection& collection);
    static bool IsUnitCollection(std::string_view collectionName);
    static bool IsStringArrayContains(const std::vector<std::string>& strings, std::string_view target);

    // ---- collections that a stage needs, without units
    void SaveLevelRequiredCollection(const std::string& levelName) const;
    /// Returns nullopt if the stage was never loaded. The last name is always empty.
    static std::optional<std::vector<std::string>> GetTextureNamesForThisLevel(const std::string& levelName);
    static std::string GetFilePath();

    const std::set<std::string>& CachedTextures() const { return cachedTextures; }

    void OnCreated() override;

private:
    std::set<std::string> cachedTextures;
    DESCRIBE(CachedSpriteTextureManager, (CachedTransformObject), ReleaseUnitCollectionsMemory)
};
