#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/Singleton.h"

class Collection;

/// Remembers which figures and scenery are in memory, and which of them each stage needed last time, so that the next
/// stage finds there what it shares with the one before, and nothing else.
class CachedSpriteTextureManager : public Singleton<CachedSpriteTextureManager> {
public:
    /// Hears of every collection that comes into memory.
    void AddCachedTextures(const std::string& textureName);
    void RemoveCachedTextures(const std::string& textureName) { TryRemoveFromCachedTextures(textureName); }
    void TryRemoveFromCachedTextures(const std::string& loadedCollectionName);
    /// The text before the first "@".
    static std::string ParseTextureName(std::string_view textureName);

    // ---- none of these touches what stays in memory for the whole run
    /// Lets go of everything that it remembers.
    void ReleaseMemory();
    /// Lets go of what is named here, also inside a longer text.
    void ReleaseMemory(const std::vector<std::string>& texturesNeededToUnload);
    /// Lets go of our units.
    void ReleaseUnitCollectionsMemory();
    static void UnloadSpriteCollectionData(Collection& collection);
    static bool IsUnitCollection(std::string_view collectionName);
    static bool IsStringArrayContains(const std::vector<std::string>& strings, std::string_view target);

    // ---- what a stage needs besides units
    void SaveLevelRequiredCollection(const std::string& levelName) const;
    /// None if the stage was never loaded. The last name is empty.
    static std::optional<std::vector<std::string>> GetTextureNamesForThisLevel(const std::string& levelName);
    static std::string GetFilePath();

    const std::set<std::string>& CachedTextures() const { return cachedTextures; }

    void OnCreated() override;

private:
    std::set<std::string> cachedTextures;
    DESCRIBE(CachedSpriteTextureManager, (CachedTransformObject), ReleaseUnitCollectionsMemory)
};
