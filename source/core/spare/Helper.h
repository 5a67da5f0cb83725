#pragma once

#include <map>
#include <stdexcept>

#include "core/Helper.h"
#include "engine/data/Argument.h"

/// Further helpers, which the game does not use yet.
namespace Helper {

// ---- lists
template <class T>
bool IsSave(const std::vector<T>& value) {
    return !value.empty();
}
/// Moves an item from one index to another. The items between them move by one place.
template <class T>
void MoveItem(std::vector<T>& value, int from, int to) {
    const auto first = value.begin();
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
}
/// Moves an item directly before the one at `insertAt`.
template <class T>
void InsertAbove(std::vector<T>& value, const Item<T>& item, int insertAt) {
    const int at = IndexOf(value, item);
    if (at >= 0) MoveItem(value, at, at < insertAt ? insertAt - 1 : insertAt);
}
/// Moves an item directly behind the one at `insertAt`.
template <class T>
void InsertBelow(std::vector<T>& value, const Item<T>& item, int insertAt) {
    const int at = IndexOf(value, item);
    if (at >= 0) MoveItem(value, at, at > insertAt ? insertAt + 1 : insertAt);
}
template <class T>
void Swap(std::vector<T>& value, const Item<T>& item0, const Item<T>& item1) {
    std::swap(value.at(IndexOf(value, item0)), value.at(IndexOf(value, item1)));
}
template <class T>
void SwapWithNext(std::vector<T>& value, int currentIndex) {
    if (currentIndex + 1 < static_cast<int>(value.size())) std::swap(value[currentIndex], value[currentIndex + 1]);
}
template <class T>
void SwapWithPrevious(std::vector<T>& value, int currentIndex) {
    if (currentIndex > 0) std::swap(value[currentIndex - 1], value[currentIndex]);
}

/// Copies any range into a vector. Pointers in it still point to the same records.
template <class Range>
auto ToList(const Range& value) {
    return std::vector(std::begin(value), std::end(value));
}
template <class Range>
auto ToKitList(const Range& value) {
    return ToList(value);
}
/// Copies any range into a vector. The records that its pointers refer to are copied, too.
template <class Range>
auto CloneArrayBL(const Range& value) {
    return CloneArray(ToList(value));
}

// ---- lookups by name
/// Returns the enumeration's member of that name. Throws if there is none.
template <class T>
T Parsed(std::string_view value) {
    T parsed{};
    if (!TypeOf<T>().Read(value, &parsed)) throw std::invalid_argument("no such member: " + std::string(value));
    return parsed;
}
/// Whether the map has a value of exactly this type under the key.
template <class T>
bool VerifyKey(const std::map<std::string, Argument>& value, const std::string& key) {
    const auto found = value.find(key);
    return found != value.end() && found->second.As<T>();
}

// ---- sprites and widgets
/// Shows and enables the sprite, or hides and disables it. Its object stays as it is.
void SpriteBatchSet(Sprite* value, bool isTrue);
/// Returns -1 if the sprite has not played a clip yet.
float CurrentClipLength(const AnimatedSprite* value);
const Clip* GetClipByName(const AnimatedSprite* value, std::string_view animName);
void rescaleZ(Sprite* value, float z);
inline void setScaleZ(Sprite* value, float z) { rescaleZ(value, z); }
void setColorR(UIWidget* value, float red);
void setColorG(UIWidget* value, float green);
void setColorB(UIWidget* value, float blue);

// ---- places
void rescaleZ(Object* value, float z);
float ViewDirectionXZ_Right(vec3 callerPos, vec3 targetPos);
/// Returns -1 if the target is lower on the screen than the caller, 1 if it is higher, else 0.
int ViewDirectionXZ_Forward(vec3 callerPos, vec3 targetPos);

// ---- numbers, words and sounds
int Int10(float value);
std::string SplitAndStitch(std::string_view value, std::string_view seperators, std::string_view stitchLinkage);
inline bool IsEmpty(std::string_view value) { return value.empty(); }
/// Sets the volume of a cue or a piece of music while it plays.
void SetVolume(std::string_view name, float volume);
inline void ChangeAudioVolume(std::string_view name, float volume) { SetVolume(name, volume); }

}  // namespace Helper
