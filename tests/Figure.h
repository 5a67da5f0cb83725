#pragma once

#include <map>
#include <string>

#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "records/DamageInfo.h"
#include "records/StatInfo.h"
#include "units/PlayerController.h"

inline constexpr float BLOW = 10;

/// Records what happened to a character, as text such as "Stun +1 for 1.5 s, 18 in 1" (18 damage in 1 hit).
class Diary {
public:
    void Hit(const DamageInfo& damage) {
        total += damage.damage;
        ++hits;
    }
    void Add(const StatInfo& stat) {
        Buff& buff = buffs[stat.affectedStat];
        if (buff.value == 0) buff.from = Time::Now();
        buff.value = stat.increStatValue;
        ++open;
    }
    void Remove(const StatInfo& stat) {
        buffs[stat.affectedStat].to = Time::Now();
        --open;
    }
    std::string Text() const {
        std::string text;
        for (const auto& [stat, buff] : buffs)
            text += fmt::format("{} {:+.2g} for {:.1f} s, ", boost::describe::enum_to_string(stat, ""), buff.value,
                                buff.to - buff.from);
        if (hits > 0) text += fmt::format("{:.0f} in {}, ", total, hits);
        return text.substr(0, text.size() - std::min<std::size_t>(text.size(), 2));
    }
    /// Returns only the kinds, such as "Stun hit".
    std::string Kinds() const {
        std::string kinds;
        for (const auto& [stat, buff] : buffs) kinds += std::string(boost::describe::enum_to_string(stat, "")) + " ";
        return kinds + (IsHit() ? "hit" : "");
    }
    bool IsHit() const { return hits > 0; }
    int Hits() const { return hits; }
    int open = 0;  // buffs that have not been removed yet

private:
    struct Buff {
        float value = 0, from = 0, to = 0;
    };
    std::map<BuffType, Buff> buffs;
    float total = 0;
    int hits = 0;
};

/// A unit or an enemy that takes no action. Its diary records what happens to it.
template <class Unit>
class Figure : public Unit {
public:
    Diary diary;
    float health = 1000;
    void ReduceHealth(const DamageInfo& damage) override { diary.Hit(damage); }
    void AddStat(const StatInfo& stat) override { diary.Add(stat); }
    void RemoveStat(const StatInfo& stat) override { diary.Remove(stat); }
    float GetCurrentHp() override { return health; }
    float GetMeleeWeaponDamage() override { return BLOW; }
    float GetRangeWeaponDamage() override { return BLOW; }
};
using Friend = Figure<PlayerController>;
using Foe = Figure<EnemyController>;

template <class T>
T* Make(const char* layer) {
    Object* object = Object::Create(layer);
    object->layer = Layer(layer);
    T* unit = object->Add<T>();
    unit->Enabled(false);
    object->GetOrAdd<BoxCollider>()->size = {10, 6, 12};
    object->Get<BoxCollider>()->Enabled(true);
    Object::Create("Sprite", object)->Add<AnimatedSprite>();
    return unit;
}
