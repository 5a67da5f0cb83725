// Tools for the authors of the interface.
#include "core/UiAtlasManager.h"

#include "engine/data/Resources.h"
#include "engine/draw/Texture.h"
#include "engine/input/Collider.h"
#include "engine/interface/UISprite.h"

namespace {
constexpr const char* HIGH_RESOLUTION_SUFFIX = "_HD";
}

// Replaces the previous list, and includes sprites on inactive objects. `ChangeAtlasToRef` works
// on this list, so sprites created later are left out until this runs again.
void UiAtlasManager::GetUISpriteReferences() {
    const std::vector<UISprite*> all = Scene::All<UISprite>(Inactive::Include);
    sprites.assign(all.begin(), all.end());
}

void UiAtlasManager::ChangeAtlasToRef() {
    for (const Ref<UISprite>& sprite : sprites)
        if (sprite && sprite->atlas) sprite->atlas = GetRefAtlas(sprite->atlas->Name(), sprite->atlas);
}

// The entry that `Find` gives has priority. Otherwise takes the first reference atlas whose name
// contains `name`, so "Shop" would match "ShopRef". Without a match, `ChangeAtlasToRef` gets the
// sprite's present atlas back and changes nothing.
std::shared_ptr<UIAtlas> UiAtlasManager::GetRefAtlas(std::string_view name, std::shared_ptr<UIAtlas> defaultAtlas) {
    if (const UIAtlasInfo* info = Find(name)) return info->referenceAtlases;
    for (const UIAtlasInfo& info : RefAtlasInfos())
        if (info.referenceAtlases && info.referenceAtlases->Name().find(name) != std::string::npos)
            return info.referenceAtlases;
    return defaultAtlas;
}

void UiAtlasManager::AddRigidbody() {
    for (const Collider* collider : Scene::All<Collider>(Inactive::Include)) {
        // Reuses a body that is already there, so running this again adds no second one.
        auto* body = collider->object->GetOrAdd<Body>();
        body->kinematic = true;
        body->gravity = false;
    }
}

/// Despite its name, removes the textures of all atlases that sprites of the scene use, empty or not.
void UiAtlasManager::StripEmptyTexture() {
    for (const UISprite* sprite : Scene::All<UISprite>(Inactive::Include))
        if (sprite->atlas) sprite->atlas->Material()->texture = nullptr;
}

/// Loads the textures that `StripEmptyTexture` has removed.
void UiAtlasManager::RefillTexture() {
    for (const UISprite* sprite : Scene::All<UISprite>(Inactive::Include)) {
        if (!sprite->atlas) continue;
        const std::string& name = sprite->atlas->Name();
        const std::size_t suffixStart = name.find(HIGH_RESOLUTION_SUFFIX);
        const bool isHighResolution = suffixStart != std::string::npos;
        // "Menu_HD" is split into "Menu" and the suffix. For "Menu", `suffixStart` is `npos`, so
        // `substr` keeps the whole name.
        const std::string nameWithoutSuffix = name.substr(0, suffixStart);
        sprite->atlas->Material()->texture =
            GetAtlasTexture(nameWithoutSuffix, isHighResolution ? HIGH_RESOLUTION_SUFFIX : "");
    }
}

// The path is the entry's `atlasPath` with the suffix behind it. Returns null if there is no such
// resource, and `RefillTexture` then leaves the material without a texture.
std::shared_ptr<Texture> UiAtlasManager::GetAtlasTexture(std::string_view name, const std::string& suffix) {
    const UIAtlasInfo* info = Find(name);
    const std::string path = info ? info->atlasPath + suffix : "";
    return Resources::Has(path) ? Texture::Load(path) : nullptr;
}
