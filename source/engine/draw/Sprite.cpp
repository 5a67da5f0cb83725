#include "engine/draw/Sprite.h"

#include <cmath>

#include "engine/data/ContentCheck.h"
#include "engine/data/DescribedBehaviour.h"
#include "engine/data/Resources.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/Object.h"

DESCRIBED_BEHAVIOUR(Sprite);

static const bool spritesChecked = ContentCheck::Add<Sprite>([](const Sprite& sprite, const auto& complain) {
    if (sprite.CollectionName().empty()) return;
    if (!sprite.Collection()) {
        std::vector<std::string> names;
        for (const std::string& file : Resources::Below("Collections"))
            if (const std::string name = file.substr(file.find('/') + 1); name.ends_with(".json"))
                names.push_back(name.substr(0, name.find(name.ends_with("_HD.json") ? "_HD.json" : ".json")));
        complain.At(sprite.CollectionName(), "there is no collection \"{}\"{}", sprite.CollectionName(),
                    Nearest(sprite.CollectionName(), names));
    } else if (!sprite.PictureName().empty() && !sprite.HasPicture(sprite.PictureName()))
        complain.At(sprite.PictureName(), "the collection has no picture \"{}\"", sprite.PictureName());
});

Collection* Sprite::Collection() const {
    if (!isReady_) {
        auto* self = const_cast<Sprite*>(this);
        self->isReady_ = true;
        if (!collection.empty()) self->loaded_ = ::Collection::Named(collection);
        self->Ready();
    }
    return loaded_.get();
}

void Sprite::Ready() {
    const bool isAlone = loaded_ && picture.empty() && loaded_->Pictures().size() == 1;
    Show(isAlone ? 0 : loaded_ ? loaded_->IndexOf(picture) : -1);
}

void Sprite::CollectionName(std::string_view name) {
    if (collection == name) return;
    collection = name;
    Reload();
}

void Sprite::OnCreated() {
    if (Collection() && loaded_->IsReplaced()) Reload();
}

void Sprite::Reload() {
    const std::shared_ptr<::Collection> before = std::move(loaded_);  // has the current clip, which `Ready` still reads
    isReady_ = false;
    shown_ = -1;
    Collection();
}

void Sprite::PictureName(std::string_view name) {
    if (!HasPicture(name)) return;
    picture = name;
    Show(loaded_->IndexOf(name));
}

bool Sprite::HasPicture(std::string_view name) const { return Collection() && Collection()->IndexOf(name) >= 0; }

void Sprite::Show(int index) {
    if (shown_ == index) return;
    shown_ = index;
    onPictureChanged(this);
}

vec2 Sprite::PixelSize() const {
    if (!Collection() || shown_ < 0) return vec2(0);
    const Rect& area = loaded_->Pictures()[shown_].area;
    return vec2(area.width, area.height) / loaded_->Scale();
}

void Sprite::Scale(vec3 value) {
    if (scale == value) return;
    scale = value;
    onScaleChanged(this);
}

void Sprite::MakePixelPerfect() {
    Scale({std::copysign(PIXEL_PERFECT, scale.x), std::copysign(PIXEL_PERFECT, scale.y),
           std::copysign(PIXEL_PERFECT, scale.z)});
}

void Sprite::Color(::Color value) { color = value; }

Sprite::Spread Sprite::SpreadOn(const View& view) const {
    const Picture& shown = loaded_->Pictures()[shown_];
    const mat4& toWorld = object->ToWorld();
    vec2 x, y;
    view.Plane(toWorld, x, y);
    const float unit = view.artPixel / (PIXEL_PERFECT * loaded_->Scale());
    x *= scale.x * unit;
    y *= -scale.y * unit;  // the y axis of pictures points down
    return {view.At(vec3(toWorld[3]) + aside_) + x * shown.corner.x + y * shown.corner.y, x, y};
}

void Sprite::Draw(Canvas& canvas, const View& view) {
    if (shown_ < 0 || color.a <= 0) return;
    const auto [corner, right, down] = SpreadOn(view);
    loaded_->Draw(loaded_->Pictures()[shown_], canvas, corner, right, down, Canvas::Pack(color), Blend::Over);
}

bool Sprite::IsSeenAt(vec2 pixel, const View& view) const {
    if (!IsOn() || !visible || shown_ < 0 || color.a <= 0) return false;
    const Picture& shown = loaded_->Pictures()[shown_];
    const auto [corner, right, down] = SpreadOn(view);
    const auto cross = [](vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; };
    const float area = cross(right, down);
    if (area == 0) return false;
    const vec2 way = pixel - corner, at = vec2(cross(way, down), cross(right, way)) / area;
    if (at.x < 0 || at.y < 0 || at.x >= shown.area.width || at.y >= shown.area.height) return false;
    return loaded_->IsSeenAt(shown, at);
}
