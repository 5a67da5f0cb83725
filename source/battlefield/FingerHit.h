#pragma once

#include <initializer_list>

#include "engine/data/Space.h"

class Object;
class Sprite;

/// Tells how well a touch hits an object. The touch hits if it is on one of the object's sprites, or at most a finger's
/// width beside it.
class FingerHit {
public:
    /// Creates the result of a touch that hits nothing.
    FingerHit() = default;
    /// Measures how near a touch is to these sprites of `character`. Hidden sprites cannot be hit. If all sprites are
    /// null, the distance to the character's position counts.
    FingerHit(const Object* character, std::initializer_list<Sprite*> sprites, vec3 touchPosition);

    explicit operator bool() const { return distance < MISSED; }
    /// Whether the touch is on the sprite itself.
    bool IsDirect() const { return distance <= 0; }
    /// Whether the touch is nearer to this hit's sprite than to that of `other`. If both are equally near, the sprite
    /// in front wins.
    bool IsBetterThan(const FingerHit& other) const;

private:
    static constexpr float MISSED = 1000;
    float distance = MISSED;  // how far the touch is from the sprite, in units; 0 if it is on the sprite
    Sprite* hitSprite = nullptr;
};

/// Returns the character that a touch hits best, or null. `hitOf` is a function that returns the FingerHit of a
/// character.
template <class Character, class Characters, class Hit>
Character* FindTouched(const Characters& characters, Hit hitOf) {
    Character* touched = nullptr;
    FingerHit bestHit;
    for (Character* character : characters) {
        const FingerHit itsHit = hitOf(character);
        if (!itsHit.IsBetterThan(bestHit)) continue;
        bestHit = itsHit;
        touched = character;
    }
    return touched;
}
