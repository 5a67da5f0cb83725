#pragma once

#include <map>
#include <stdexcept>

#include "core/Helper.h"
#include "engine/data/Argument.h"

/// Further helpers, which the game does not use yet.
namespace Helper {

// ---- lists
/// Returns true if the list is not empty.
template <class T>
bool IsSave(const std::vector<T>& list) {
    return !list.empty();
}
/// Moves an item from one index to another. The items between them move by one place.
template <class T>
void MoveItem(std::vector<T>& list, int from, int to) {
    const auto first = list.begin();
    if (from < to)
        std::rotate(first + from, first + from + 1, first + to + 1);
    else
        std::rotate(first + to, first + from, first + from + 1);
}
/// Moves an item directly before the one at `targetIndex`.
template <class T>
void InsertAbove(std::vector<T>& list, const Item<T>& item, int targetIndex) {
    const int currentIndex = IndexOf(list, item);
    if (currentIndex >= 0) MoveItem(list, currentIndex, currentIndex < targetIndex ? targetIndex - 1 : targetIndex);
}
/// Moves an item directly behind the one at `targetIndex`.
template <class T>
void InsertBelow(std::vector<T>& list, const Item<T>& item, int targetIndex) {
    const int currentIndex = IndexOf(list, item);
    if (currentIndex >= 0) MoveItem(list, currentIndex, currentIndex > targetIndex ? targetIndex + 1 : targetIndex);
}
template <class T>
void Swap(std::vector<T>& list, const Item<T>& item0, const Item<T>& item1) {
    std::swap(list.at(IndexOf(list, item0)), list.at(IndexOf(list, item1)));
}
template <class T>
void SwapWithNext(std::vector<T>& list, int currentIndex) {
    if (currentIndex + 1 < static_cast<int>(list.size())) std::swap(list[currentIndex], list[currentIndex + 1]);
}
template <class T>
void SwapWithPrevious(std::vector<T>& list, int currentIndex) {
    if (currentIndex > 0) std::swap(list[currentIndex - 1], list[currentIndex]);
}

/// Copies the elements of any range into a vector. If they are pointers, the copies point to the same objects.
template <class Range>
auto ToList(const Range& range) {
    return std::vector(std::begin(range), std::end(range));
}
template <class Range>
auto ToKitList(const Range& range) {
    return ToList(range);
}
/// Copies any range of pointers into a vector. Also copies the objects to which they point.
template <class Range>
auto CloneArrayBL(const Range& range) {
    return CloneArray(ToList(range));
}

// ---- lookups by name
/// Returns the enumeration's member of that name. Throws if there is none.
template <class T>
T Parsed(std::string_view name) {
    T parsed{};
    if (!TypeOf<T>().Read(name, &parsed)) throw std::invalid_argument("no such member: " + std::string(name));
    return parsed;
}
/// Whether the map has a value of exactly this type under the key.
template <class T>
bool VerifyKey(const std::map<std::string, Argument>& map, const std::string& key) {
    const auto found = map.find(key);
    return found != map.end() && found->second.As<T>();
}

// ---- sprites and widgets
/// Shows or hides one sprite. This enables or disables only the sprite, not its object.
void SpriteBatchSet(Sprite* sprite, bool shouldShow);
/// Returns the length of the clip that the sprite is playing or has shown last, in seconds. Returns -1 if there is
/// none.
float CurrentClipLength(const AnimatedSprite* sprite);
const Clip* GetClipByName(const AnimatedSprite* sprite, std::string_view animName);
void rescaleZ(Sprite* target, float z);
inline void setScaleZ(Sprite* sprite, float z) { rescaleZ(sprite, z); }
void setColorR(UIWidget* widget, float red);
void setColorG(UIWidget* widget, float green);
void setColorB(UIWidget* widget, float blue);

// ---- places
void rescaleZ(Object* target, float z);
float ViewDirectionXZ_Right(vec3 from, vec3 to);
/// Compares the z of two positions on the ground. Returns 1 if `to` is higher on the screen than `from`, -1 if `to` is
/// lower, and 0 if both are level.
int ViewDirectionXZ_Forward(vec3 from, vec3 to);

// ---- numbers, words and sounds
/// Returns the value in tenths, rounded to a whole number: 0.7 becomes 7.
int Int10(float value);
/// Splits the text at each character of `separators`, and joins the parts with `newSeparator`. For "_" and "-",
/// "Dire_Wolf" becomes "Dire-Wolf".
std::string SplitAndStitch(std::string_view text, std::string_view separators, std::string_view newSeparator);
inline bool IsEmpty(std::string_view text) { return text.empty(); }
/// Sets the volume of a sound effect or a piece of music that is playing, from 0 to 1.
void SetVolume(std::string_view name, float volume);
inline void ChangeAudioVolume(std::string_view name, float volume) { SetVolume(name, volume); }

}  // namespace Helper
