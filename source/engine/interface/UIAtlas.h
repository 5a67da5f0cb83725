#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"
#include "engine/draw/Collection.h"

/// The texture that an atlas draws with. It can be loaded and released while the atlas stays. Its name is the last part
/// of the atlas's path, "AtlasTavernUI" or "AtlasTavernUI_HD". There is one material of each name.
class UIMaterial {
public:
    /// Returns the material of this name. Creates it if it does not exist yet.
    static std::shared_ptr<UIMaterial> GetOrCreate(std::string_view name);

    const std::string name;
    /// If null, nothing is drawn unless `loadsTextureOnDemand` is set.
    std::shared_ptr<Texture> texture;
    /// Whether drawing loads the texture if it is missing. Switch this off if another class manages the texture.
    bool loadsTextureOnDemand = true;

private:
    explicit UIMaterial(std::string name) : name(std::move(name)) {}
};

/// Named sprites for the interface: "Atlas/Main_Menu/AtlasMainMenu". If the screen's art scale is "2x", the sprites
/// come from the atlas with the ending "_HD". Their sizes stay the same.
class UIAtlas {
public:
    /// Returns the atlas at a path, always the same one for the same path. Returns null if there is none.
    static std::shared_ptr<UIAtlas> Load(std::string_view path);
    /// Removes all atlases and materials from the cache.
    static void UnloadAll();

    /// Returns the last part of the path.
    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    const std::shared_ptr<UIMaterial>& Material() const { return material_; }

    /// Another atlas that is used in place of this one, or null. An atlas cannot replace itself; setting that removes
    /// the replacement.
    std::shared_ptr<UIAtlas> Replacement() const;
    void Replacement(std::shared_ptr<UIAtlas> atlas);

    /// Returns whether the atlas, or its replacement, has this sprite.
    bool Has(std::string_view spriteName) const { return Find(spriteName).sprite != nullptr; }
    std::vector<std::string> SpriteNames() const;
    /// Returns the size in units of the interface, or (0, 0) if there is no such sprite.
    vec2 SizeOf(std::string_view spriteName) const;

    /// The sprite to draw for a name, or null, and the atlas that contains the sprite.
    struct FoundSprite {
        const Picture* sprite = nullptr;
        const UIAtlas* atlas = nullptr;
        float scale = 1;  // pixels of the sprite per unit of the interface
    };
    FoundSprite Find(std::string_view spriteName) const;
    /// Returns the texture of a page, or null if the material has none and must not load it.
    Texture* Page(int page) const;

private:
    UIAtlas() = default;
    const UIAtlas& AtlasToDraw() const;

    std::string name_, path_;
    std::shared_ptr<Collection> sprites_;
    std::shared_ptr<UIMaterial> material_;
    std::shared_ptr<UIAtlas> replacement_;
    std::shared_ptr<UIAtlas> highResolutionAtlas_;  // the atlas "_HD" with the same sprites, or null
};

// In files an atlas is written as its path, and a material as its name.
template <>
struct TypeFactory<std::shared_ptr<UIAtlas>> {
    static constexpr bool KNOWN = true;
    static const Type* Make();
};
template <>
struct TypeFactory<std::shared_ptr<UIMaterial>> {
    static constexpr bool KNOWN = true;
    static const Type* Make();
};
