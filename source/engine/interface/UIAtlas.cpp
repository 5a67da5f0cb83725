#include "engine/interface/UIAtlas.h"

#include <map>

#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"

namespace {
std::map<std::string, std::shared_ptr<UIMaterial>, std::less<>> materials;
std::map<std::string, std::shared_ptr<UIAtlas>, std::less<>> atlases;

std::string LastPart(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

struct AtlasType final : PlainType {
    AtlasType() : PlainType("UIAtlas", &CopyValue<std::shared_ptr<UIAtlas>>) {}
    std::string ToText(const void* value) const override {
        const auto& atlas = *static_cast<const std::shared_ptr<UIAtlas>*>(value);
        return atlas ? atlas->Path() : std::string();
    }
    bool FromText(std::string_view text, void* value) const override {
        auto& atlas = *static_cast<std::shared_ptr<UIAtlas>*>(value);
        atlas = UIAtlas::Load(text);
        return atlas || text.empty();
    }
};

struct MaterialType final : PlainType {
    MaterialType() : PlainType("UIMaterial", &CopyValue<std::shared_ptr<UIMaterial>>) {}
    std::string ToText(const void* value) const override {
        const auto& material = *static_cast<const std::shared_ptr<UIMaterial>*>(value);
        return material ? material->name : std::string();
    }
    bool FromText(std::string_view text, void* value) const override {
        *static_cast<std::shared_ptr<UIMaterial>*>(value) = UIMaterial::Named(text);
        return !text.empty();  // an empty name is an error, so that no list has an entry without a material
    }
};
}  // namespace

const Type* TypeFactory<std::shared_ptr<UIAtlas>>::Make() { return new AtlasType; }
const Type* TypeFactory<std::shared_ptr<UIMaterial>>::Make() { return new MaterialType; }

std::shared_ptr<UIMaterial> UIMaterial::Named(std::string_view name) {
    const auto known = materials.find(name);
    if (known != materials.end()) return known->second;
    return materials[std::string(name)] = std::shared_ptr<UIMaterial>(new UIMaterial(std::string(name)));
}

std::shared_ptr<UIAtlas> UIAtlas::Load(std::string_view path) {
    const auto known = atlases.find(path);
    if (known != atlases.end()) return known->second;
    if (path.empty() || !Resources::Has(std::string(path) + ".json")) return nullptr;
    std::shared_ptr<Collection> pictures = Collection::Load(path);
    if (!pictures) return nullptr;
    std::shared_ptr<UIAtlas> atlas(new UIAtlas);
    atlas->path_ = path;
    atlas->name_ = LastPart(path);
    atlas->pictures_ = std::move(pictures);
    atlas->material_ = UIMaterial::Named(atlas->name_);
    if (!path.ends_with("_HD")) atlas->fine_ = Load(std::string(path) + "_HD");
    return atlases[atlas->path_] = atlas;
}

void UIAtlas::Forget() {
    atlases.clear();
    materials.clear();
}

void UIAtlas::Replacement(std::shared_ptr<UIAtlas> atlas) {
    replacement_ = atlas.get() == this ? nullptr : std::move(atlas);
}

std::shared_ptr<UIAtlas> UIAtlas::Replacement() const { return replacement_; }

const UIAtlas& UIAtlas::Drawn() const {
    if (const std::shared_ptr<UIAtlas> other = Replacement()) return *other;
    return fine_ && Screen::ArtScale() == "2x" ? *fine_ : *this;
}

std::vector<std::string> UIAtlas::Pictures() const {
    std::vector<std::string> names;
    for (const Picture& picture : Drawn().pictures_->Pictures()) names.push_back(picture.name);
    return names;
}

UIAtlas::Found UIAtlas::Find(std::string_view picture) const {
    const UIAtlas& drawn = Drawn();
    const Picture* found = drawn.pictures_->Find(picture);
    return {found, &drawn, drawn.pictures_->Scale()};
}

vec2 UIAtlas::SizeOf(std::string_view picture) const {
    const Found found = Find(picture);
    return found.picture ? vec2(found.picture->area.width, found.picture->area.height) / found.scale : vec2(0);
}

Texture* UIAtlas::Page(int page) const {
    if (page == 0 && material_->texture) return material_->texture.get();
    return material_->texture || material_->loadsItself ? pictures_->Page(page) : nullptr;
}
