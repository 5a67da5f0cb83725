#pragma once

#include <initializer_list>

#include "engine/data/Space.h"

class Object;
class Sprite;

/// How well a touch on the ground hits an object. What counts is where the player sees the object, not where it stands:
/// its pictures and a finger's width around them.
class FingerHit {
public:
    /// Creates the result of a touch that hits nothing.
    FingerHit() = default;
    /// Measures how near a touch is to the object's pictures. Hidden pictures are ignored. For an object without any
    /// picture, the distance to its position counts.
    FingerHit(const Object* character, std::initializer_list<Sprite*> pictures, vec3 finger);

    explicit operator bool() const { return beside < TOO_FAR; }
    /// Whether the touch is on the picture itself.
    bool IsDirect() const { return beside <= 0; }
    /// Whether this hit is better than the other one. The nearer one wins. If the touch is on both pictures, the one in
    /// front wins.
    bool Beats(const FingerHit& other) const;

private:
    static constexpr float TOO_FAR = 1000;
    float beside = TOO_FAR;  // distance from the touch to the picture in units; 0: on the picture
    Sprite* picture = nullptr;
};

/// Returns the character that a touch hits best, or null. `hit` returns the FingerHit of a character.
template <class Character, class Characters, class Hit>
Character* Touched(const Characters& characters, Hit hit) {
    Character* touched = nullptr;
    FingerHit best;
    for (Character* character : characters) {
        const FingerHit its = hit(character);
        if (!its.Beats(best)) continue;
        best = its;
        touched = character;
    }
    return touched;
}
