#pragma once

#include "engine/data/Space.h"
#include "engine/scene/Ref.h"

class EnemyController;
class Object;
class PlayerController;
class SummonSlot;

/// What a touch can do in the battle: select somebody for the info bar, summon, level the summoner up, cast its skill,
/// send a unit to another slot. Each answers whether it was done; if not, nothing has changed.
class TapActions {
public:
    // ---- who is selected
    PlayerController* HitObj_Player() const { return _hitObj_player; }
    void SelectHitObj_Player(PlayerController* player);
    /// Selects a tapped one, and takes orders for it from now on.
    bool TapSelectPlayer(PlayerController* selected);
    EnemyController* HitObj_Enemy() const { return _hitObj_enemy; }
    void HitObj_Enemy(EnemyController* enemy);
    /// Brings the info bar up to date.
    void ChangeUiStats();
    static bool CanOpenStartButtonTut();
    static void ShowStartButton(bool isShow, bool extraLogic);

    // ---- summoning
    /// The slot under a finger, taken or not.
    static SummonSlot* GetSummonSlot(vec2 tapPos);
    static bool CanSummonUnit(vec2 tapPos, vec3 hitPoint);
    static bool SummonUnit(vec3 hitPoint);

    // ---- the summoner, and units that change their slot
    static bool InRangeToLevelUpSummoner(vec3 hitPoint);
    static bool TapLevelUpSummoner(vec3 hitPoint, Object* uiObj);
    static bool UseSummonerSkill(vec3 hitPoint);
    /// The skill that waits for its target can be cast there.
    static bool CanReachWithSkill(vec3 hitPoint);
    static bool TapReposPlayer(vec2 fingerPos);

private:
    Ref<PlayerController> _hitObj_player;
    Ref<EnemyController> _hitObj_enemy;
};
