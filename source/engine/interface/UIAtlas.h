#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/TypeOf.h"
#include "engine/draw/Collection.h"

/// What an atlas draws with: a picture that may come and go while the atlas stays. It is named after the last part of
/// the atlas's path, "AtlasTavernUI" or "AtlasTavernUI_HD", and there is one of each name.
class UIMaterial {
public:
    /// Made when somebody asks for it first.
    static std::shared_ptr<UIMaterial> Named(std::string_view name);

    const std::string name;
    /// What it draws with; none draws nothing, unless it loads itself.
    std::shared_ptr<Texture> texture;
    /// Fetches its picture when something wants to be drawn with it. Whoever manages the texture switches this off.
    bool loadsItself = true;

private:
    explicit UIMaterial(std::string name) : name(std::move(name)) {}
};

/// Named pictures for the interface: "Atlas/Main_Menu/AtlasMainMenu". Where the art of the screen is "2x" it draws
/// from its companion with the ending "_HD"; sizes stay the same.
class UIAtlas {
public:
    /// The same atlas for the same path; none if there is none.
    static std::shared_ptr<UIAtlas> Load(std::string_view path);
    /// Forgets all atlases and materials.
    static void Forget();

    /// The last part of its path.
    const std::string& Name() const { return name_; }
    const std::string& Path() const { return path_; }
    const std::shared_ptr<UIMaterial>& Material() const { return material_; }

    /// Another atlas that draws in its place; none for none, and an atlas that replaces itself has none.
    std::shared_ptr<UIAtlas> Replacement() const;
    void Replacement(std::shared_ptr<UIAtlas> atlas);

    /// Does it, or what replaces it, hold the picture?
    bool Has(std::string_view picture) const { return Find(picture).picture != nullptr; }
    std::vector<std::string> Pictures() const;
    /// In units of the interface; (0, 0) for an unknown one.
    vec2 SizeOf(std::string_view picture) const;

    /// What to draw for a name.
    struct Found {
        const Picture* picture = nullptr;
        const UIAtlas* atlas = nullptr;
        float scale = 1;  // pixels of the picture for a unit of the interface
    };
    Found Find(std::string_view picture) const;
    /// None while its material has no texture.
    Texture* Page(int page) const;

private:
    UIAtlas() = default;
    const UIAtlas& Drawn() const;

    std::string name_, path_;
    std::shared_ptr<Collection> pictures_;
    std::shared_ptr<UIMaterial> material_;
    std::shared_ptr<UIAtlas> replacement_;
    std::shared_ptr<UIAtlas> fine_;  // the companion for fine screens
};

// In files an atlas is its path, a material its name.
template <>
struct Explain<std::shared_ptr<UIAtlas>> {
    static constexpr bool KNOWN = true;
    static const Type* Make();
};
template <>
struct Explain<std::shared_ptr<UIMaterial>> {
    static constexpr bool KNOWN = true;
    static const Type* Make();
};
