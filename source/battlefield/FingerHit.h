#pragma once

#include <initializer_list>

#include "engine/data/Space.h"

class Object;
class Sprite;

/// How a finger on the ground lies on somebody. What counts is what the player sees of him, not where he stands: his
/// picture, and a finger's width around it.
class FingerHit {
public:
    /// On nobody.
    FingerHit() = default;
    /// Pictures that do not show count for nothing. Who has none lies where he is seen to stand.
    FingerHit(const Object* character, std::initializer_list<Sprite*> pictures, vec3 finger);

    explicit operator bool() const { return beside < TOO_FAR; }
    /// It lies on the picture itself.
    bool IsDirect() const { return beside <= 0; }
    /// Of two it means the one on whom it lies, and the one in front if it lies on both; else the nearer one.
    bool Beats(const FingerHit& other) const;

private:
    static constexpr float TOO_FAR = 1000;
    float beside = TOO_FAR;  // units
    Sprite* picture = nullptr;
};

/// Whom the finger means among some, by what `hit` says of each; none if it lies on none.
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
