#pragma once

#include <initializer_list>

#include "engine/data/Space.h"

class Object;
class Sprite;

/// How well a touch on the ground hits an object. What counts is where the player sees the object, not where it stands:
/// its sprites and a finger's width around them.
class FingerHit {
public:
    /// Creates the result of a touch that hits nothing.
    FingerHit() = default;
    /// Measures how near a touch is to the object's sprites. Hidden sprites are ignored. For an object without any
    /// sprite, the distance to its position counts.
    FingerHit(const Object* character, std::initializer_list<Sprite*> sprites, vec3 touchPosition);

    explicit operator bool() const { return distance < MISSED; }
    /// Whether the touch is on the sprite itself.
    bool IsDirect() const { return distance <= 0; }
    /// Whether this hit is better than the other one. The nearer one wins. If the touch is on both sprites, the one in
    /// front wins.
    bool IsBetterThan(const FingerHit& other) const;

private:
    static constexpr float MISSED = 1000;
    float distance = MISSED;  // from the touch to the sprite, in units; 0: on the sprite
    Sprite* hitSprite = nullptr;
};

/// Returns the character that a touch hits best, or null. `hitOf` returns the FingerHit of a character.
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
