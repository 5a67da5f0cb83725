#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"
#include "engine/draw/Collection.h"

/// Holds the texture of a `UIAtlas`, which is a collection of sprites. So the texture can be loaded and released while
/// the atlas stays. Each atlas has one material, which has the same name as the atlas, for example "AtlasTavernUI".
class UIMaterial {
public:
    /// Returns the material with this name. Creates it if it does not exist yet.
    static std::shared_ptr<UIMaterial> GetOrCreate(std::string_view name);

    const std::string name;
    /// The texture, if another class manages it, else null. While it is null, sprites of the atlas are visible only if
    /// `loadsTextureOnDemand` is true.
    std::shared_ptr<Texture> texture;
    /// Whether drawing loads the texture if it is missing. Switch this off if another class manages the texture.
    bool loadsTextureOnDemand = true;

private:
    explicit UIMaterial(std::string name) : name(std::move(name)) {}
};

/// A collection of named sprites for the interface. It is loaded by its path, "Atlas/Main_Menu/AtlasMainMenu". On
/// screens with a high resolution, sharper sprites are drawn at the same size. They come from a second atlas, whose
/// name has the ending "_HD".
class UIAtlas {
public:
    /// Returns the atlas with this path, or null if there is none. Each atlas is loaded only once.
    static std::shared_ptr<UIAtlas> Load(std::string_view path);
    /// Removes all atlases and materials from the cache.
    static void UnloadAll();

    /// Returns the last part of the path, "AtlasMainMenu".
    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    const std::shared_ptr<UIMaterial>& Material() const { return material_; }

    /// Returns the atlas whose sprites are drawn instead of the sprites of this one, or null.
    std::shared_ptr<UIAtlas> Replacement() const;
    /// Sets the atlas whose sprites are drawn instead of the sprites of this one, for example the atlas with the ending
    /// "_HD". Null, or this atlas itself, removes the replacement.
    void Replacement(std::shared_ptr<UIAtlas> atlas);

    /// Returns whether the atlas has this sprite. If the atlas has a replacement, only the replacement is searched.
    bool Has(std::string_view spriteName) const { return Find(spriteName).sprite != nullptr; }
    std::vector<std::string> SpriteNames() const;
    /// Returns the size of a sprite in units of the interface, or (0, 0) if there is no such sprite.
    vec2 SizeOf(std::string_view spriteName) const;

    /// The result of a search for a sprite by its name.
    struct FoundSprite {
        const Picture* sprite = nullptr;  // null if there is no such sprite
        /// The atlas that was searched: the replacement if there is one, else the "_HD" atlas on screens with a high
        /// resolution, else the atlas whose `Find` was called.
        const UIAtlas* atlas = nullptr;
        float scale = 1;  // pixels of the sprite per unit of the interface
    };
    FoundSprite Find(std::string_view spriteName) const;
    /// Returns one of the atlas's textures, which are called pages. Only a large atlas has several. Returns null if the
    /// material has no texture and its `loadsTextureOnDemand` is false.
    Texture* Page(int page) const;

private:
    UIAtlas() = default;
    const UIAtlas& AtlasToDraw() const;

    std::string name_, path_;
    std::shared_ptr<Collection> sprites_;
    std::shared_ptr<UIMaterial> material_;
    std::shared_ptr<UIAtlas> replacement_;
    std::shared_ptr<UIAtlas> highResolutionAtlas_;  // the atlas with the ending "_HD" and the same sprites, or null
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
