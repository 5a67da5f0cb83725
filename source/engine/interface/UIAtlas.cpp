#include "engine/interface/UIAtlas.h"

#include <map>

#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"

namespace {
std::map<std::string, std::shared_ptr<UIMaterial>, std::less<>> materials;
std::map<std::string, std::shared_ptr<UIAtlas>, std::less<>> atlases;

std::string FileNameOf(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

/// Reads and writes a reference to an atlas as its path.
struct AtlasType final : PlainType {
    AtlasType() : PlainType("UIAtlas", &CopyValue<std::shared_ptr<UIAtlas>>) {}
    std::string ToText(const void* value) const override {
        const auto& atlas = *static_cast<const std::shared_ptr<UIAtlas>*>(value);
        return atlas ? atlas->Path() : std::string();
    }
    bool FromText(std::string_view text, void* value) const override {
        auto& atlas = *static_cast<std::shared_ptr<UIAtlas>*>(value);
        atlas = UIAtlas::Load(text);
        return atlas || text.empty();  // false if there is no such atlas; an empty text means none
    }
};

/// Reads and writes a reference to a material as its name.
struct MaterialType final : PlainType {
    MaterialType() : PlainType("UIMaterial", &CopyValue<std::shared_ptr<UIMaterial>>) {}
    std::string ToText(const void* value) const override {
        const auto& material = *static_cast<const std::shared_ptr<UIMaterial>*>(value);
        return material ? material->name : std::string();
    }
    bool FromText(std::string_view text, void* value) const override {
        *static_cast<std::shared_ptr<UIMaterial>*>(value) = UIMaterial::GetOrCreate(text);
        return !text.empty();  // an empty name is an error, so that no list has an entry without a material
    }
};
}  // namespace

// In files, a reference to an atlas is the path of the atlas, and a reference to a material is the material's name.
const Type* TypeFactory<std::shared_ptr<UIAtlas>>::Make() { return new AtlasType; }
const Type* TypeFactory<std::shared_ptr<UIMaterial>>::Make() { return new MaterialType; }

/// Returns the material with this name, which holds the texture of an atlas. Creates it on the first call.
std::shared_ptr<UIMaterial> UIMaterial::GetOrCreate(std::string_view name) {
    const auto existing = materials.find(name);
    if (existing != materials.end()) return existing->second;
    return materials[std::string(name)] = std::shared_ptr<UIMaterial>(new UIMaterial(std::string(name)));
}

/// Loads an atlas when it is needed for the first time, together with its "_HD" version if there is one.
std::shared_ptr<UIAtlas> UIAtlas::Load(std::string_view path) {
    const auto existing = atlases.find(path);
    if (existing != atlases.end()) return existing->second;
    if (path.empty() || !Resources::Has(std::string(path) + ".json")) return nullptr;
    std::shared_ptr<Collection> sprites = Collection::Load(path);
    if (!sprites) return nullptr;
    std::shared_ptr<UIAtlas> atlas(new UIAtlas);
    atlas->path_ = path;
    atlas->name_ = FileNameOf(path);
    atlas->sprites_ = std::move(sprites);
    atlas->material_ = UIMaterial::GetOrCreate(atlas->name_);
    if (!path.ends_with("_HD")) atlas->highResolutionAtlas_ = Load(std::string(path) + "_HD");
    return atlases[atlas->path_] = atlas;
}

void UIAtlas::UnloadAll() {
    atlases.clear();
    materials.clear();
}

void UIAtlas::Replacement(std::shared_ptr<UIAtlas> atlas) {
    replacement_ = atlas.get() == this ? nullptr : std::move(atlas);
}

std::shared_ptr<UIAtlas> UIAtlas::Replacement() const { return replacement_; }

const UIAtlas& UIAtlas::AtlasToDraw() const {
    if (const std::shared_ptr<UIAtlas> replacement = Replacement()) return *replacement;
    return highResolutionAtlas_ && Screen::ArtScale() == "2x" ? *highResolutionAtlas_ : *this;
}

std::vector<std::string> UIAtlas::SpriteNames() const {
    std::vector<std::string> names;
    for (const Picture& sprite : AtlasToDraw().sprites_->Pictures()) names.push_back(sprite.name);
    return names;
}

UIAtlas::FoundSprite UIAtlas::Find(std::string_view spriteName) const {
    const UIAtlas& atlas = AtlasToDraw();
    const Picture* sprite = atlas.sprites_->Find(spriteName);
    return {sprite, &atlas, atlas.sprites_->Scale()};
}

vec2 UIAtlas::SizeOf(std::string_view spriteName) const {
    const FoundSprite found = Find(spriteName);
    return found.sprite ? vec2(found.sprite->area.width, found.sprite->area.height) / found.scale : vec2(0);
}

Texture* UIAtlas::Page(int page) const {
    if (page == 0 && material_->texture) return material_->texture.get();
    return material_->texture || material_->loadsTextureOnDemand ? sprites_->Page(page) : nullptr;
}
