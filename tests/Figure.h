#pragma once

#include <map>
#include <string>

#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "records/DamageInfo.h"
#include "records/StatInfo.h"
#include "units/PlayerController.h"

inline constexpr float WEAPON_DAMAGE = 10;

/// Records the damage and the buffs that a character receives.
class EffectLog {
public:
    void AddHit(const DamageInfo& damage) {
        totalDamage += damage.damage;
        ++hitCount;
    }
    void AddBuff(const StatInfo& info) {
        BuffEntry& entry = entries[info.affectedStat];
        if (entry.value == 0) entry.startTime = Time::Now();  // a second buff of the same type keeps the first time
        entry.value = info.increStatValue;
        ++activeBuffCount;
    }
    void RemoveBuff(const StatInfo& info) {
        entries[info.affectedStat].endTime = Time::Now();
        --activeBuffCount;
    }
    /// Returns text such as "Stun +1 for 1.5 s, 18 in 1". The last part means 18 damage in 1 hit.
    std::string Text() const {
        std::string text;
        for (const auto& [type, entry] : entries)
            text += fmt::format("{} {:+.2g} for {:.1f} s, ", boost::describe::enum_to_string(type, ""), entry.value,
                                entry.endTime - entry.startTime);
        if (hitCount > 0) text += fmt::format("{:.0f} in {}, ", totalDamage, hitCount);
        return text.substr(0, text.size() - std::min<std::size_t>(text.size(), 2));  // without the last comma and blank
    }
    /// Returns the types of all buffs, even of those that have ended, and "hit" if there was damage. Example: "Accuracy
    /// Stun hit".
    std::string EffectNames() const {
        std::string names;
        for (const auto& [type, entry] : entries) names += std::string(boost::describe::enum_to_string(type, "")) + " ";
        return names + (WasHit() ? "hit" : "");
    }
    bool WasHit() const { return hitCount > 0; }
    int HitCount() const { return hitCount; }
    int activeBuffCount = 0;

private:
    struct BuffEntry {
        float value = 0, startTime = 0, endTime = 0;
    };
    std::map<BuffType, BuffEntry> entries;
    float totalDamage = 0;
    int hitCount = 0;
};

/// A unit or an enemy that takes no action. Damage and buffs do not change the character, but are recorded in
/// `effectLog`.
template <class Character>
class PassiveCharacter : public Character {
public:
    EffectLog effectLog;
    float health = 1000;
    void ReduceHealth(const DamageInfo& damage) override { effectLog.AddHit(damage); }
    void AddStat(const StatInfo& buff) override { effectLog.AddBuff(buff); }
    void RemoveStat(const StatInfo& buff) override { effectLog.RemoveBuff(buff); }
    float GetCurrentHp() override { return health; }
    float GetMeleeWeaponDamage() override { return WEAPON_DAMAGE; }
    float GetRangeWeaponDamage() override { return WEAPON_DAMAGE; }
};
using PassiveUnit = PassiveCharacter<PlayerController>;
using PassiveEnemy = PassiveCharacter<EnemyController>;

/// Creates a disabled character that spells can still find and hit. The layer is "Player" or "Enemy".
template <class T>
T* CreateCharacter(const char* layer) {
    Object* object = Object::Create(layer);
    object->layer = Layer(layer);
    T* character = object->Add<T>();
    character->Enabled(false);
    object->GetOrAdd<BoxCollider>()->size = {10, 6, 12};
    object->Get<BoxCollider>()->Enabled(true);
    Object::Create("Sprite", object)->Add<AnimatedSprite>();
    return character;
}
