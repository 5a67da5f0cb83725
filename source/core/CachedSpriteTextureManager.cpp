#include "core/CachedSpriteTextureManager.h"

#include <algorithm>

#include "core/ZemHelper.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"
#include "engine/draw/Collection.h"

DESCRIBED_BEHAVIOUR(CachedSpriteTextureManager);

namespace {
// Collections whose names only begin with one of these also belong to units, such as "Knight 2".
constexpr std::string_view UNIT_NAMES[] = {"Knight", "Archer",   "Magician", "Rogue",   "Berserker", "Hunter",
                                           "Wizard", "Assassin", "Cleric",   "Paladin", "Sentinel",  "Dancer"};

/// Calls `visit` with each collection and the name under which it is tracked.
template <class Visit>
void ForEachCollection(Visit visit) {
    const std::vector<std::shared_ptr<Collection>> all = Collection::All();
    for (const auto& collection : all)
        visit(*collection, CachedSpriteTextureManager::ParseTextureName(collection->Name()));
}
}  // namespace

void CachedSpriteTextureManager::OnCreated() {
    for (const auto& collection : Collection::All())
        if (collection->HasTextures()) AddCachedTextures(collection->Name());
    Collection::onLoadingStarted.Add(this, &CachedSpriteTextureManager::AddCachedTextures);
}

std::string CachedSpriteTextureManager::ParseTextureName(std::string_view textureName) {
    return std::string(textureName.substr(0, textureName.find('@')));
}

void CachedSpriteTextureManager::AddCachedTextures(const std::string& textureName) {
    cachedTextures.insert(ParseTextureName(textureName));
}
void CachedSpriteTextureManager::TryRemoveFromCachedTextures(const std::string& collectionName) {
    cachedTextures.erase(collectionName);
}

// ---- unloading

void CachedSpriteTextureManager::UnloadSpriteCollectionData(Collection& collection) { collection.UnloadTextures(); }

bool CachedSpriteTextureManager::IsUnitCollection(std::string_view collectionName) {
    return std::any_of(std::begin(UNIT_NAMES), std::end(UNIT_NAMES),
                       [collectionName](std::string_view unit) { return collectionName.starts_with(unit); });
}

bool CachedSpriteTextureManager::IsStringArrayContains(const std::vector<std::string>& strings,
                                                       std::string_view target) {
    return std::any_of(strings.begin(), strings.end(),
                       [target](const std::string& candidate) { return candidate.find(target) != std::string::npos; });
}

void CachedSpriteTextureManager::ReleaseMemory() {
    ForEachCollection([this](Collection& collection, const std::string& trackedName) {
        if (ZemHelper::IsPermanentDataCollection(collection.Name()) || !cachedTextures.contains(trackedName)) return;
        UnloadSpriteCollectionData(collection);
        TryRemoveFromCachedTextures(trackedName);
    });
}

/// Unloads the collections of pictures in this list, except those that always stay in memory. A name in the list also
/// unloads collections whose names are a part of it: "Knight 2" also unloads "Knight".
void CachedSpriteTextureManager::ReleaseMemory(const std::vector<std::string>& namesToUnload) {
    ForEachCollection([&](Collection& collection, const std::string& trackedName) {
        const bool mustStay = ZemHelper::IsPermanentDataCollection(collection.Name());
        if (mustStay || !IsStringArrayContains(namesToUnload, trackedName)) return;
        UnloadSpriteCollectionData(collection);
        TryRemoveFromCachedTextures(trackedName);
    });
}

void CachedSpriteTextureManager::ReleaseUnitCollectionsMemory() {
    ForEachCollection([this](Collection& collection, const std::string& trackedName) {
        if (!IsUnitCollection(trackedName)) return;
        UnloadSpriteCollectionData(collection);
        TryRemoveFromCachedTextures(trackedName);
    });
}

// ---- collections that a stage needs

std::string CachedSpriteTextureManager::GetFilePath() { return "LevelCachedTextures/"; }  // a folder

/// Saves which collections this stage needs: those that are in memory now, without those of the player's units, because
/// he can choose others for the next battle. The file has one line: "Dire Wolf;Trees;".
void CachedSpriteTextureManager::SaveLevelRequiredCollection(const std::string& levelName) const {
    std::string line;
    for (const std::string& name : cachedTextures)
        if (!IsUnitCollection(name)) line += name + ";";
    const bool mustSurvivePowerFailure = false;  // the next battle in this stage writes the file again
    Files::Write(GetFilePath() + levelName + ".txt", line + "\n", mustSurvivePowerFailure);
}

/// Returns the names of the collections that this stage needs, or nullopt if they have not been saved yet. The last
/// name is always empty: the line "Dire Wolf;Trees;" in the file becomes "Dire Wolf", "Trees" and "".
std::optional<std::vector<std::string>> CachedSpriteTextureManager::GetTextureNamesForThisLevel(
    const std::string& levelName) {
    const std::optional<std::string> text = Files::Read(GetFilePath() + levelName + ".txt");
    if (!text || text->empty()) return std::nullopt;
    std::vector<std::string> names = Text::Split(text->substr(0, text->find_first_of("\r\n")), ";");
    names.emplace_back();  // the last, empty name, which `Split` leaves out
    return names;
}
