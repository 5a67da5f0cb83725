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

/// The small steps that everybody repeats. What changes something visible compares first, so it may be called in every
/// frame.
namespace Helper {

// ---- sprites, of the stage and of the interface (Helper.Sprites.cpp)
/// Switches the object, and a hidden renderer on with it.
void SetActive(Drawable* value, bool isActive);
/// From now on it plays only what it is told to.
void SetActive(AnimatedSprite* value, bool isActive);
void SetActive(Object* value, bool isActive);
/// The object's own switch, whatever its parents do.
bool IsActive(const Drawable* value);
/// Puts the sprite on the ground, with an order of its own.
void SetInitialSortingOrder(Sprite* value, int order);
/// Puts it on the ground, so far above or below its parent's order.
void SetInheritSortingOrder(Sprite* value, int order);

bool ContainsAnim(const AnimatedSprite* value, std::string_view animName);
/// Seconds; -1 if there is no such clip.
float ClipLength(const AnimatedSprite* value, std::string_view animName);
float Length(const Clip& value);
/// Leaves a clip alone that plays already. A random frame is any but the last.
void PlayOnce(AnimatedSprite* value, std::string_view animName, bool useRandomFrame = false);
/// Begins anew, so many times slower.
void PlayOnce(AnimatedSprite* value, std::string_view animName, float speedMultiplier);
/// Puts it on the ground first.
void Play(AnimatedSprite* value, std::string_view animName);

/// In pixels of the art.
vec2 SpriteSize(const Sprite* value);
/// How many times the sprite fits into the screen's height.
float SpriteSizeMultiplier(vec2 spriteSize, float cameraOrthoSize, float screenHeight);
void rescale(Sprite* value, vec3 scale);
void rescaleX(Sprite* value, float x);
void rescaleY(Sprite* value, float y);
inline void setScaleX(Sprite* value, float x) { rescaleX(value, x); }
inline void setScaleY(Sprite* value, float y) { rescaleY(value, y); }

// ---- widgets and colours (Helper.Widgets.cpp)
ENUM(Style, None, Upper, Lower)

/// Another picture in its own size. One that the atlas lacks leaves the size as it is.
void ChangeSprite(UISprite* value, const std::string& spriteName);
void ChangeTexture(UITexture* value, std::shared_ptr<Texture> texture);
void EnableSprites(const std::vector<Ref<UISprite>>& value, bool isActive, bool makePixelPerfect);
void ChangeText(UILabel* value, std::string newText, Style style = Style::None);
bool HasSprite(const UIAtlas* value, std::string_view spriteName);

/// The tint of cards and buttons that are not to be had.
constexpr Color dark{0.5f, 0.5f, 0.5f, 1};
void Darken(UIWidget* value);
void Whiten(UIWidget* value);
void DarkenTween(UIWidget* value, float time);
void WhitenTween(UIWidget* value, float time);
/// Fades it. The tween belongs to the widget's object, or to its owner.
int AlphaTween(UIWidget* value, float from, float to, float time, TweenOptions options = {});
int AlphaTween(Object* owner, UIWidget* value, float from, float to, float time, TweenOptions options = {});
/// Their average; white if there are none.
Color MixColours(const std::vector<Color>& colours);
/// "FF2C2C"
std::string ColorToHex(const Color& color);
Color HexToColor(std::string_view hex);

// ---- places (Helper.Places.cpp)
void reposX(Object* value, float x);
void reposY(Object* value, float y);
void reposZ(Object* value, float z);
void reposLocalX(Object* value, float x);
void reposLocalY(Object* value, float y);
void reposLocalZ(Object* value, float z);
/// The place so much deeper; nothing moves.
vec3 addPosZ(const Object* value, float zAdd);
void rescale(Object* value, vec3 scale);
void rescaleX(Object* value, float x);
void rescaleY(Object* value, float y);
void rerotateX(Object* value, float degrees);
void rerotateY(Object* value, float degrees);
void rerotateZ(Object* value, float degrees);
/// The objects of behaviours, in the same order.
template <class T>
std::vector<Object*> ToTransforms(const std::vector<T>& value) {
    std::vector<Object*> transforms;
    for (const T& behaviour : value) transforms.push_back(behaviour->object);
    return transforms;
}

inline vec3 yZeroed(vec3 value) { return {value.x, 0, value.z}; }
inline vec3 zZeroed(vec3 value) { return {value.x, value.y, 0}; }
/// On the ground, with length 1; nothing for two places that are the same.
vec3 DirectionXZ(vec3 startPos, vec3 endPos);
/// -1 if the target is to the left, else 1.
int ViewDirectionXZ(vec3 callerPos, vec3 targetPos);
/// 0 if it is hardly to either side: the offset is compared with the direction, not with the distance.
int ViewDirectionXZ(vec3 callerPos, vec3 targetPos, float offset);
/// -1 if the target is nearer to the screen's lower edge, else 1.
int ViewDirectionXZUp(vec3 callerPos, vec3 targetPos);
/// The angles of somebody who looks from the caller to the value.
vec3 LookEulerAngle(vec3 value, vec3 caller);
vec3 LookEulerAngle(const Object* value, const Object* caller);
/// A closed ring: the last point is the first. It passes through the corners of a square with sides of two radii.
std::vector<vec3> CirclePositions(vec3 value, int posAmt, float radius);

// ---- events
/// Whoever asks to hear of something again still hears of it once.
template <class T, class U, class... Args>
void AddOnce(Event<Args...>& value, T* target, void (U::*operation)(Args...)) {
    value.Remove(target, operation);
    value.Add(target, operation);
}
/// Joins, or leaves.
template <class T, class U, class... Args>
void Listen(Event<Args...>& value, bool listens, T* target, void (U::*operation)(Args...)) {
    listens ? value.Add(target, operation) : value.Remove(target, operation);
}

// ---- numbers and words (Helper.Words.cpp). A half goes to the even neighbour.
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

/// "Dire_Wolf" to "DireWolf", or "Dire Wolf".
std::string SplitAndStitchString(std::string_view value, bool withSpace);
/// Leaves parts out; each index counts what is still there.
std::string SplitAndStitchString(std::string_view value, const std::vector<int>& ignoreIndexes, bool withSpace);
/// All parts that are not empty; at "_", at one of several characters, or at spaces.
std::vector<std::string> SplitWithPredefinedSeperators(std::string_view value);
std::vector<std::string> SplitBy(std::string_view value, std::string_view split);
std::vector<std::string> SplitBySpace(std::string_view value);
/// An empty text equals nothing.
inline bool Equals(std::string_view value, std::string_view compare) { return !value.empty() && value == compare; }

/// A yes or no among the preferences. A missing one is stored first.
bool SetPP(std::string_view key, bool isOn);
bool GetPP(std::string_view key, bool init);

}  // namespace Helper
