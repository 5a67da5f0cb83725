/*
 * Changes the images, texts and colours of widgets, and converts colours from and to hexadecimal
 * text. A new image goes through `FitToImage`, so that the widget takes on the size of the image.
 * The tint tweens share `TweenTint`, and both forms of `AlphaTween` end in the one with an owner.
 * Tint and alpha are tweened apart from each other, so both can run on one widget at once.
 */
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
// Shorter times, including 0, are raised to this value, so that a tween has a positive duration.
constexpr float MIN_TINT_SECONDS = 0.01f;

/// Gives the widget the size of its image. If there is no such image, the widget keeps its size.
void FitToImage(UIWidget& widget) {
    // Must be read before `MakePixelPerfect`, which overwrites the scale.
    const vec3 previousScale = widget.object->LocalScale();
    widget.MakePixelPerfect();
    // A scale of (0, 0, 1) is the sign that there was no image to measure. Without this step, the
    // widget would be left with no width and height.
    if (widget.object->LocalScale() == vec3(0, 0, 1)) widget.object->LocalScale(previousScale);
}

/// Tweens red, green and blue separately, so that the widget can be faded at the same time.
void TweenTint(Ref<UIWidget> widget, const Color& to, float time) {
    const float seconds = std::max(time, MIN_TINT_SECONDS);
    // The starting colour is read once, so a tint that begins halfway through another one
    // continues from the colour shown at that moment.
    const Color from = widget->color;
    Tween::Value(widget->object, from.r, to.r, seconds, [widget](float red) { widget->Red(red); });
    Tween::Value(widget->object, from.g, to.g, seconds, [widget](float green) { widget->Green(green); });
    Tween::Value(widget->object, from.b, to.b, seconds, [widget](float blue) { widget->Blue(blue); });
}
}  // namespace

void ChangeSprite(UISprite* sprite, const std::string& spriteName) {
    sprite->spriteName = spriteName;
    FitToImage(*sprite);
}
void ChangeTexture(UITexture* widget, std::shared_ptr<Texture> texture) {
    // A null widget is ignored here, whereas `ChangeSprite` needs a sprite.
    if (!widget) return;
    widget->texture = std::move(texture);
    FitToImage(*widget);
}
void EnableSprites(const std::vector<Ref<UISprite>>& sprites, bool shouldBeEnabled, bool resizeToImages) {
    for (const Ref<UISprite>& sprite : sprites) {
        if (sprite->Enabled() != shouldBeEnabled) sprite->Enabled(shouldBeEnabled);
        // This also resizes sprites that have just been disabled or were already in the wanted
        // state.
        if (resizeToImages) sprite->MakePixelPerfect();
    }
}

void ChangeText(UILabel* label, std::string newText, Style style) {
    // The text is moved only if the style leaves it as it is; the other two styles build a new
    // text from it.
    label->text = style == Style::Upper   ? Text::Upper(newText)
                  : style == Style::Lower ? Text::Lower(newText)
                                          : std::move(newText);
}
bool HasSprite(const UIAtlas* atlas, std::string_view spriteName) { return atlas->Has(spriteName); }

// ---- colours

void Darken(UIWidget* widget) { widget->color = dark; }
// Like `Darken`, this replaces the whole colour, so alpha becomes 1 as well. The tweens below
// leave alpha alone.
void Whiten(UIWidget* widget) { widget->color = WHITE; }
void DarkenTween(UIWidget* widget, float seconds) { TweenTint(widget, dark, seconds); }
void WhitenTween(UIWidget* widget, float seconds) { TweenTint(widget, WHITE, seconds); }
/// Fades a widget and returns the id of the tween.
int AlphaTween(UIWidget* target, float startAlpha, float endAlpha, float seconds, TweenOptions options) {
    return AlphaTween(target->object, target, startAlpha, endAlpha, seconds, std::move(options));
}
int AlphaTween(Object* owner, UIWidget* target, float startAlpha, float endAlpha, float seconds, TweenOptions options) {
    // The tween calls this after the function has returned, so it captures its own `Ref` and not
    // the parameter.
    const auto setAlpha = [widget = Ref(target)](float alpha) { widget->Alpha(alpha); };
    return Tween::Value(owner, startAlpha, endAlpha, seconds, setAlpha, std::move(options));
}

/// Returns the average colour, or white for an empty list.
Color MixColours(const std::vector<Color>& colours) {
    if (colours.empty()) return WHITE;
    // Each colour counts equally, and alpha is averaged too: opaque red and opaque blue give (0.5,
    // 0, 0.5, 1).
    const float weight = 1.0f / colours.size();
    Color mixed{0, 0, 0, 0};
    for (const Color& colour : colours) {
        mixed.r += colour.r * weight;
        mixed.g += colour.g * weight;
        mixed.b += colour.b * weight;
        mixed.a += colour.a * weight;
    }
    return mixed;
}

std::string ColorToHex(const Color& color) {
    // Values outside 0 to 1 are clamped, as they would not fit into two digits. A channel of 0.5
    // gives 127.5, which is rounded to 128 and written as "80".
    const auto byte = [](float channel) {
        return static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    return fmt::format("{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b));
}
/// Converts six hexadecimal digits, two each for red, green and blue. Missing digits count as 0.
Color HexToColor(std::string_view hex) {
    const auto channel = [hex](std::size_t firstDigit) {
        // `substr` throws if its start lies beyond the end of the text, so the start is limited to
        // the text's length. For "FF", green and blue get empty digits.
        const std::string_view digits = hex.substr(std::min(firstDigit, hex.size()), 2);
        int byte = 0;
        // If there is no digit to read, `byte` keeps its 0. "CC" gives 204, and so a channel of
        // 0.8.
        std::from_chars(digits.data(), digits.data() + digits.size(), byte, /*base=*/16);
        return byte / 255.0f;
    };
    return {channel(0), channel(2), channel(4), 1};
}

}  // namespace Helper
