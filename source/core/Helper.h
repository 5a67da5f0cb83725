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

/// Small helpers for the whole game. Those that show or hide something do nothing if it is in that state already, so
/// they may be called in every frame.
namespace Helper {

// ---- sprites of the stage and of the interface (Helper.Sprites.cpp)
/// Activates or deactivates the object. Activating it also makes a hidden renderer visible.
void SetActive(Drawable* value, bool isActive);
/// The same, and the sprite no longer plays its default clip at the start.
void SetActive(AnimatedSprite* value, bool isActive);
void SetActive(Object* value, bool isActive);
/// Whether the object itself is active. Its parents may still be inactive.
bool IsActive(const Drawable* value);
/// Puts the sprite on the ground and gives it a fixed sorting order.
void SetInitialSortingOrder(Sprite* value, int order);
/// Puts the sprite on the ground. Its sorting order is its parent's order plus `order`.
void SetInheritSortingOrder(Sprite* value, int order);

bool ContainsAnim(const AnimatedSprite* value, std::string_view animName);
/// Returns seconds, or -1 if there is no such clip.
float ClipLength(const AnimatedSprite* value, std::string_view animName);
float Length(const Clip& value);
/// Plays a clip unless it is playing already. With `useRandomFrame` it starts at any frame but the last.
void PlayOnce(AnimatedSprite* value, std::string_view animName, bool useRandomFrame = false);
/// Restarts a clip. `speedMultiplier` slows it down: 2 plays it at half its speed.
void PlayOnce(AnimatedSprite* value, std::string_view animName, float speedMultiplier);
/// Puts the sprite on the ground, then plays the clip.
void Play(AnimatedSprite* value, std::string_view animName);

/// Returns the size of the visible picture in pixels of the normal art, even if fine art is loaded.
vec2 SpriteSize(const Sprite* value);
/// Returns how many times the sprite fits into the screen's height.
float SpriteSizeMultiplier(vec2 spriteSize, float cameraOrthoSize, float screenHeight);
void rescale(Sprite* value, vec3 scale);
void rescaleX(Sprite* value, float x);
void rescaleY(Sprite* value, float y);
inline void setScaleX(Sprite* value, float x) { rescaleX(value, x); }
inline void setScaleY(Sprite* value, float y) { rescaleY(value, y); }

// ---- widgets and colours (Helper.Widgets.cpp)
ENUM(Style, None, Upper, Lower)

/// Shows another picture of the atlas and gives the sprite the size of this picture. If the atlas does not have the
/// picture, the size does not change.
void ChangeSprite(UISprite* value, const std::string& spriteName);
void ChangeTexture(UITexture* value, std::shared_ptr<Texture> texture);
void EnableSprites(const std::vector<Ref<UISprite>>& value, bool isActive, bool makePixelPerfect);
void ChangeText(UILabel* value, std::string newText, Style style = Style::None);
bool HasSprite(const UIAtlas* value, std::string_view spriteName);

/// The tint of cards and buttons that are not available.
constexpr Color dark{0.5f, 0.5f, 0.5f, 1};
void Darken(UIWidget* value);
void Whiten(UIWidget* value);
void DarkenTween(UIWidget* value, float time);
void WhitenTween(UIWidget* value, float time);
/// Fades the widget and returns the tween's id. The tween belongs to the widget's object, or to `owner`.
int AlphaTween(UIWidget* value, float from, float to, float time, TweenOptions options = {});
int AlphaTween(Object* owner, UIWidget* value, float from, float to, float time, TweenOptions options = {});
/// Returns the average colour, or white for an empty list.
Color MixColours(const std::vector<Color>& colours);
/// Returns the colour without alpha: "FF2C2C".
std::string ColorToHex(const Color& color);
Color HexToColor(std::string_view hex);

// ---- positions (Helper.Places.cpp)
void reposX(Object* value, float x);
void reposY(Object* value, float y);
void reposZ(Object* value, float z);
void reposLocalX(Object* value, float x);
void reposLocalY(Object* value, float y);
void reposLocalZ(Object* value, float z);
/// Returns the object's position with `zAdd` added to z. The object does not move.
vec3 addPosZ(const Object* value, float zAdd);
void rescale(Object* value, vec3 scale);
void rescaleX(Object* value, float x);
void rescaleY(Object* value, float y);
void rerotateX(Object* value, float degrees);
void rerotateY(Object* value, float degrees);
void rerotateZ(Object* value, float degrees);
/// Returns the objects of these behaviours in the same order.
template <class T>
std::vector<Object*> ToTransforms(const std::vector<T>& value) {
    std::vector<Object*> transforms;
    for (const T& behaviour : value) transforms.push_back(behaviour->object);
    return transforms;
}

inline vec3 yZeroed(vec3 value) { return {value.x, 0, value.z}; }
inline vec3 zZeroed(vec3 value) { return {value.x, value.y, 0}; }
/// Returns the direction on the ground with length 1, or 0 if both positions are the same.
vec3 DirectionXZ(vec3 startPos, vec3 endPos);
/// Returns -1 if the target is to the left, else 1.
int ViewDirectionXZ(vec3 callerPos, vec3 targetPos);
/// Returns -1 if the target is to the left, 1 if it is to the right, or 0 if it is almost straight up or down on the
/// screen. `offset` is the limit between them: the x of the normalised direction, from 0 to 1.
int ViewDirectionXZ(vec3 callerPos, vec3 targetPos, float offset);
/// Returns -1 if the target is lower on the screen than the caller, else 1.
int ViewDirectionXZUp(vec3 callerPos, vec3 targetPos);
/// Returns the rotation, in degrees, with which an object at `caller` looks at `value`.
vec3 LookEulerAngle(vec3 value, vec3 caller);
vec3 LookEulerAngle(const Object* value, const Object* caller);
/// Returns `posAmt` points on a circle around `value`, and the first point again at the end. The circle's radius is
/// `radius` times the square root of 2.
std::vector<vec3> CirclePositions(vec3 value, int posAmt, float radius);

// ---- events
/// Adds a listener, but never twice.
template <class T, class U, class... Args>
void AddOnce(Event<Args...>& value, T* target, void (U::*operation)(Args...)) {
    value.Remove(target, operation);
    value.Add(target, operation);
}
/// Adds or removes a listener.
template <class T, class U, class... Args>
void Listen(Event<Args...>& value, bool listens, T* target, void (U::*operation)(Args...)) {
    listens ? value.Add(target, operation) : value.Remove(target, operation);
}

// ---- numbers and words (Helper.Words.cpp). Halves are rounded to the even neighbour
int round(float value);
int Int100(float value);
template <class T>
T Abs(T value) {
    return value < 0 ? -value : value;
}
template <class T>
T Clamp(T value, std::type_identity_t<T> min, std::type_identity_t<T> max) {
    return value <= min ? min : value >= max ? max : value;
}

/// Turns "Dire_Wolf" into "DireWolf", or with `withSpace` into "Dire Wolf".
std::string SplitAndStitchString(std::string_view value, bool withSpace);
/// The same, but leaves out the parts with these indexes. The parts are removed one after the other, so each index
/// refers to the parts that are left by then.
std::string SplitAndStitchString(std::string_view value, const std::vector<int>& ignoreIndexes, bool withSpace);
/// Splits a text at each "_". Leaves out empty parts, like the next two functions.
std::vector<std::string> SplitWithPredefinedSeperators(std::string_view value);
/// Splits a text at each character of `split`.
std::vector<std::string> SplitBy(std::string_view value, std::string_view split);
std::vector<std::string> SplitBySpace(std::string_view value);
/// Whether both texts are the same and not empty.
inline bool Equals(std::string_view value, std::string_view compare) { return !value.empty() && value == compare; }

/// Stores a switch in the preferences and returns it.
bool SetPP(std::string_view key, bool isOn);
/// Reads a switch from the preferences. If the key is missing, stores and returns `init`.
bool GetPP(std::string_view key, bool init);

}  // namespace Helper
