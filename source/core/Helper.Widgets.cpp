#include <algorithm>
#include <charconv>
#include <cmath>

#include "core/Helper.h"
#include "engine/data/Text.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "engine/interface/UITexture.h"

namespace Helper {

namespace {
constexpr Color WHITE{1, 1, 1, 1};
constexpr float SHORTEST_TINT = 0.01f;  // seconds

/// Gives the widget the size of its picture. If there is no such picture, the widget keeps its size.
void FitToPicture(UIWidget& widget) {
    const vec3 before = widget.object->LocalScale();
    widget.MakePixelPerfect();
    if (widget.object->LocalScale() == vec3(0, 0, 1)) widget.object->LocalScale(before);
}

/// Tweens red, green and blue separately, so that the widget can be faded at the same time.
void TweenTint(Ref<UIWidget> widget, const Color& to, float time) {
    const float seconds = std::max(time, SHORTEST_TINT);
    const Color from = widget->color;
    Tween::Value(widget->object, from.r, to.r, seconds, [widget](float red) { widget->Red(red); });
    Tween::Value(widget->object, from.g, to.g, seconds, [widget](float green) { widget->Green(green); });
    Tween::Value(widget->object, from.b, to.b, seconds, [widget](float blue) { widget->Blue(blue); });
}
}  // namespace

void ChangeSprite(UISprite* value, const std::string& spriteName) {
    value->spriteName = spriteName;
    FitToPicture(*value);
}
void ChangeTexture(UITexture* value, std::shared_ptr<Texture> texture) {
    if (!value) return;
    value->texture = std::move(texture);
    FitToPicture(*value);
}
void EnableSprites(const std::vector<Ref<UISprite>>& value, bool isActive, bool makePixelPerfect) {
    for (const Ref<UISprite>& sprite : value) {
        if (sprite->Enabled() != isActive) sprite->Enabled(isActive);
        if (makePixelPerfect) sprite->MakePixelPerfect();
    }
}

void ChangeText(UILabel* value, std::string newText, Style style) {
    value->text = style == Style::Upper   ? Text::Upper(newText)
                  : style == Style::Lower ? Text::Lower(newText)
                                          : std::move(newText);
}
bool HasSprite(const UIAtlas* value, std::string_view spriteName) { return value->Has(spriteName); }

// ---- colours

void Darken(UIWidget* value) { value->color = dark; }
void Whiten(UIWidget* value) { value->color = WHITE; }
void DarkenTween(UIWidget* value, float time) { TweenTint(value, dark, time); }
void WhitenTween(UIWidget* value, float time) { TweenTint(value, WHITE, time); }
int AlphaTween(UIWidget* value, float from, float to, float time, TweenOptions options) {
    return AlphaTween(value->object, value, from, to, time, std::move(options));
}
int AlphaTween(Object* owner, UIWidget* value, float from, float to, float time, TweenOptions options) {
    const auto step = [widget = Ref(value)](float alpha) { widget->Alpha(alpha); };
    return Tween::Value(owner, from, to, time, step, std::move(options));
}

Color MixColours(const std::vector<Color>& colours) {
    if (colours.empty()) return WHITE;
    const float share = 1.0f / colours.size();
    Color mixed{0, 0, 0, 0};
    for (const Color& colour : colours) {
        mixed.r += colour.r * share;
        mixed.g += colour.g * share;
        mixed.b += colour.b * share;
        mixed.a += colour.a * share;
    }
    return mixed;
}

std::string ColorToHex(const Color& color) {
    const auto byte = [](float channel) {
        return static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    return fmt::format("{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b));
}
Color HexToColor(std::string_view hex) {
    const auto channel = [hex](std::size_t at) {
        int byte = 0;
        if (at < hex.size()) std::from_chars(hex.data() + at, hex.data() + std::min(at + 2, hex.size()), byte, 16);
        return byte / 255.0f;
    };
    return {channel(0), channel(2), channel(4), 1};
}

}  // namespace Helper
