#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Engine.h"
#include "records/Helper.Lists.h"

class AnimatedSprite;
class Drawable;
class Sprite;
class Texture;
class UIAtlas;
class UILabel;
class UISprite;
class UITexture;
class UIWidget;
struct Clip;

/// Small helpers for the whole game.
namespace Helper {

// ---- sprites of the stage and of the interface (Helper.Sprites.cpp)
/// Activates or deactivates the object of `target`. Activating it also makes `target` visible if it was hidden.
void SetActive(Drawable* target, bool shouldBeActive);
/// Activates or deactivates the sprite's object. Also turns off `playAtStart`, so that the sprite does not start its
/// default clip by itself.
void SetActive(AnimatedSprite* target, bool shouldBeActive);
void SetActive(Object* target, bool shouldBeActive);
/// Whether the object itself is active. Its parents may still be inactive.
bool IsActive(const Drawable* drawable);
/// Gives the sprite a fixed sorting order, which no longer changes with that of its character. Sprites with a higher
/// order are drawn in front. Also puts the sprite on the ground, where y is 0.
void SetInitialSortingOrder(Sprite* sprite, int order);
/// Lets the sorting order of the sprite change with that of its character: it is the character's order plus
/// `orderOffset`. Sprites with a higher order are drawn in front. Also puts the sprite on the ground, where y is 0.
void SetInheritSortingOrder(Sprite* sprite, int orderOffset);

bool ContainsAnim(const AnimatedSprite* sprite, std::string_view animName);
/// Returns the length of a clip in seconds, or -1 if there is no such clip.
float ClipLength(const AnimatedSprite* sprite, std::string_view animName);
float Length(const Clip& clip);
/// Starts a clip, unless the sprite is already playing this clip. With `startAtRandomFrame`, the clip starts at a
/// random frame.
void PlayOnce(AnimatedSprite* sprite, std::string_view animName, bool startAtRandomFrame = false);
/// Despite its name, starts the clip again even if the sprite is playing it already. A `slowdown` of 2 plays it at half
/// its speed.
void PlayOnce(AnimatedSprite* sprite, std::string_view animName, float slowdown);
/// Starts a clip. Also puts the sprite on the ground, where y is 0.
void Play(AnimatedSprite* sprite, std::string_view animName);

/// Returns the size of the sprite's current image in pixels. If the high-resolution image is shown, returns the size of
/// the normal one.
vec2 SpriteSize(const Sprite* sprite);
/// Returns `screenHeight` divided by the height of the sprite. With this factor, the sprite becomes as high as the
/// screen. `cameraHalfHeight` does not change the result, but must not be 0.
float SpriteSizeMultiplier(vec2 spriteSize, float cameraHalfHeight, float screenHeight);
void rescale(Sprite* target, vec3 scale);
void rescaleX(Sprite* target, float x);
void rescaleY(Sprite* target, float y);
inline void setScaleX(Sprite* sprite, float x) { rescaleX(sprite, x); }
inline void setScaleY(Sprite* sprite, float y) { rescaleY(sprite, y); }

// ---- widgets and colours (Helper.Widgets.cpp)
ENUM(Style, None, Upper, Lower)

/// Shows another image of the atlas and gives the sprite the size of this image. If the atlas does not have the image,
/// the size does not change.
void ChangeSprite(UISprite* sprite, const std::string& spriteName);
void ChangeTexture(UITexture* widget, std::shared_ptr<Texture> texture);
void EnableSprites(const std::vector<Ref<UISprite>>& sprites, bool shouldBeEnabled, bool resizeToImages);
void ChangeText(UILabel* label, std::string newText, Style style = Style::None);
bool HasSprite(const UIAtlas* atlas, std::string_view spriteName);

/// The tint of cards and buttons that are not available.
constexpr Color dark{0.5f, 0.5f, 0.5f, 1};
void Darken(UIWidget* widget);
void Whiten(UIWidget* widget);
void DarkenTween(UIWidget* widget, float seconds);
void WhitenTween(UIWidget* widget, float seconds);
/// Fades a widget and returns the id of the tween.
int AlphaTween(UIWidget* target, float startAlpha, float endAlpha, float seconds, TweenOptions options = {});
/// Fades a widget and returns the id of the tween. The tween belongs to `owner` and not to the widget's object, so
/// `Tween::CancelAll(owner)` cancels it.
int AlphaTween(Object* owner, UIWidget* target, float startAlpha, float endAlpha, float seconds,
               TweenOptions options = {});
/// Returns the average colour, or white for an empty list.
Color MixColours(const std::vector<Color>& colours);
/// Returns the colour without alpha: "FF2C2C".
std::string ColorToHex(const Color& color);
Color HexToColor(std::string_view hex);

// ---- positions (Helper.Places.cpp)
void reposX(Object* object, float x);
void reposY(Object* object, float y);
void reposZ(Object* object, float z);
void reposLocalX(Object* object, float x);
void reposLocalY(Object* object, float y);
void reposLocalZ(Object* object, float z);
/// Returns the object's position with `addedZ` added to its z. The object does not move.
vec3 addPosZ(const Object* object, float addedZ);
void rescale(Object* target, vec3 scale);
void rescaleX(Object* target, float x);
void rescaleY(Object* target, float y);
void rerotateX(Object* object, float degrees);
void rerotateY(Object* object, float degrees);
void rerotateZ(Object* object, float degrees);
/// Returns the objects of these behaviours in the same order.
template <class T>
std::vector<Object*> ToTransforms(const std::vector<T>& behaviours) {
    std::vector<Object*> objects;
    for (const T& behaviour : behaviours) objects.push_back(behaviour->object);
    return objects;
}

inline vec3 yZeroed(vec3 position) { return {position.x, 0, position.z}; }
inline vec3 zZeroed(vec3 position) { return {position.x, position.y, 0}; }
/// Returns the direction on the ground as a vector with the length 1, or a zero vector if both positions are the same.
vec3 DirectionXZ(vec3 startPos, vec3 endPos);
/// Returns -1 if `to` is to the left of `from`, otherwise 1.
int ViewDirectionXZ(vec3 from, vec3 to);
/// Returns -1 if `to` is to the left of `from`, 1 if it is to the right, or 0 if it is almost straight above or below.
/// With a `threshold` of 0.1, the result is 0 if the sideways distance is at most 10 % of the whole distance.
int ViewDirectionXZ(vec3 from, vec3 to, float threshold);
/// Returns -1 if `to` is lower on the screen than `from`, otherwise 1.
int ViewDirectionXZUp(vec3 from, vec3 to);
/// Returns the rotation, in degrees, with which an object at `viewer` faces the target.
vec3 LookEulerAngle(vec3 target, vec3 viewer);
vec3 LookEulerAngle(const Object* target, const Object* viewer);
/// Returns `pointCount` points on a circle around `centre`. The first point is repeated at the end, so that a line
/// through all points is closed. The radius of the circle is larger than `firstPointOffset`: 1.41 * `firstPointOffset`.
std::vector<vec3> CirclePositions(vec3 centre, int pointCount, float firstPointOffset);

// ---- events
/// Adds a listener to an event. If the event already has this listener, the listener is not added twice. It only moves
/// to the end, so that all others are called before it.
template <class T, class U, class... Args>
void AddOnce(Event<Args...>& event, T* target, void (U::*operation)(Args...)) {
    event.Remove(target, operation);
    event.Add(target, operation);
}
/// Adds a listener to an event, or removes it if `shouldListen` is false.
template <class T, class U, class... Args>
void Listen(Event<Args...>& event, bool shouldListen, T* target, void (U::*operation)(Args...)) {
    shouldListen ? event.Add(target, operation) : event.Remove(target, operation);
}

// ---- numbers and words (Helper.Words.cpp). Halves are rounded to the even neighbour
int round(float value);
/// Returns a fraction in percent: 25 for 0.25.
int Int100(float fraction);
template <class T>
T Abs(T value) {
    return value < 0 ? -value : value;
}
template <class T>
T Clamp(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return value <= min ? min : value >= max ? max : value;
}

/// Turns "Dire_Wolf" into "DireWolf", or with `withSpaces` into "Dire Wolf".
std::string SplitAndStitchString(std::string_view text, bool withSpaces);
/// Splits a text at each "_", removes the parts with the indexes `ignoredParts`, and joins the others, with spaces
/// between them if `withSpaces` is true. Each index counts only the parts that are still left: {0, 0} removes the first
/// two parts.
std::string SplitAndStitchString(std::string_view text, const std::vector<int>& ignoredParts, bool withSpaces);
/// Splits a text at each "_". Leaves out empty parts.
std::vector<std::string> SplitWithPredefinedSeperators(std::string_view text);
/// Splits a text at each character of `separators`. Leaves out empty parts.
std::vector<std::string> SplitBy(std::string_view text, std::string_view separators);
std::vector<std::string> SplitBySpace(std::string_view text);
/// Whether both texts are the same and not empty.
inline bool Equals(std::string_view text, std::string_view otherText) { return !text.empty() && text == otherText; }

/// Stores an on/off setting in the preferences and returns `isOn`.
bool SetPP(std::string_view key, bool isOn);
/// Reads an on/off setting from the preferences. If the key is missing, stores and returns `defaultValue`.
bool GetPP(std::string_view key, bool defaultValue);

}  // namespace Helper
