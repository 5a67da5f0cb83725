#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"
#include "engine/draw/Collection.h"

/// Holds the texture of a `UIAtlas`, which is a collection of sprites. With a material, other code can load and release
/// the texture of an atlas while the atlas itself stays in memory. Each atlas has one material, which has the same
/// name, for example "AtlasTavernUI".
class UIMaterial {
public:
    /// Returns the material with this name. Creates it if it does not exist yet.
    static std::shared_ptr<UIMaterial> GetOrCreate(std::string_view name);

    const std::string name;
    /// The texture that other code has loaded for the atlas, or null. Without this texture, the atlas loads one itself
    /// when a sprite is drawn, if `loadsTextureOnDemand` is true. Otherwise the sprites are invisible.
    std::shared_ptr<Texture> texture;
    /// Whether the atlas may load its texture itself when a sprite is drawn. Set this to false if other code sets
    /// `texture`.
    bool loadsTextureOnDemand = true;

private:
    explicit UIMaterial(std::string name) : name(std::move(name)) {}
};

/// A collection of named sprites for the interface. It is loaded by its path, such as "Atlas/Main_Menu/AtlasMainMenu".
/// On screens with a high resolution, sharper sprites are drawn at the same size. They come from a second atlas, whose
/// name has the ending "_HD".
class UIAtlas {
public:
    /// Returns the atlas with this path, or null if there is none. Each atlas is loaded only once.
    static std::shared_ptr<UIAtlas> Load(std::string_view path);
    /// Removes all atlases and materials from the cache.
    static void UnloadAll();

    /// Returns the last part of the path, such as "AtlasMainMenu".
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
    /// Returns the size of a sprite in units of the interface (see `UIRoot`), or (0, 0) if there is no such sprite.
    vec2 SizeOf(std::string_view spriteName) const;

    /// The result of a search for a sprite by its name.
    struct FoundSprite {
        const Picture* sprite = nullptr;  // null if there is no such sprite
        /// The atlas that was searched: the one whose `Find` was called, its replacement, or its "_HD" version for
        /// screens with a high resolution.
        const UIAtlas* atlas = nullptr;
        float scale = 1;  // pixels of the sprite per unit of the interface (see `UIRoot`)
    };
    FoundSprite Find(std::string_view spriteName) const;
    /// Returns a texture of this atlas by its index. Most atlases have only the texture 0. Returns null if no texture
    /// is loaded and `UIMaterial::loadsTextureOnDemand` is false.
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
