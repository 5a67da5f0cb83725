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
    /// Notes that the sprite collection with this name is in memory. Called when its textures begin to load.
    void AddCachedTextures(const std::string& textureName);
    void RemoveCachedTextures(const std::string& textureName) { TryRemoveFromCachedTextures(textureName); }
    void TryRemoveFromCachedTextures(const std::string& collectionName);
    /// Removes the first "@" and everything after it from the name of a sprite collection. At present no name has one.
    static std::string ParseTextureName(std::string_view textureName);

    // ---- unloading
    /// Unloads the textures of all sprite collections, except those that always stay in memory.
    void ReleaseMemory();
    /// Unloads the textures of the sprite collections in this list, except those that always stay in memory. A name in
    /// the list also unloads collections whose names are a part of it: "Knight 2" also unloads "Knight".
    void ReleaseMemory(const std::vector<std::string>& namesToUnload);
    /// Unloads the textures of all sprite collections that show the player's units.
    void ReleaseUnitCollectionsMemory();
    static void UnloadSpriteCollectionData(Collection& collection);
    static bool IsUnitCollection(std::string_view collectionName);
    /// Whether one of the texts contains `target`.
    static bool IsStringArrayContains(const std::vector<std::string>& strings, std::string_view target);

    // ---- collections that a stage needs, without those of the player's units
    /// Saves which sprite collections this stage needs: all that are in memory now, except those of the player's units.
    void SaveLevelRequiredCollection(const std::string& levelName) const;
    /// Returns the names of the sprite collections that this stage needs, or nullopt if they have not been saved yet.
    /// The last name in the list is always empty and can be ignored.
    static std::optional<std::vector<std::string>> GetTextureNamesForThisLevel(const std::string& levelName);
    static std::string GetFilePath();

    const std::set<std::string>& CachedTextures() const { return cachedTextures; }

    void OnCreated() override;

private:
    std::set<std::string> cachedTextures;
    DESCRIBE(CachedSpriteTextureManager, (CachedTransformObject), ReleaseUnitCollectionsMemory)
};
