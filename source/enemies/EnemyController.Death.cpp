#include "enemies/EnemyController.h"
#include "battlefield/BattleQueries.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/StaticReinforcerController.h"
#include "engine/draw/Animator.h"
#include "things/ItemController.h"
#include "units/SummonerController.h"

// The death of an enemy. The rewards are given first, so that nothing can keep them from the player.

namespace {
constexpr float DEATH_FADE_SECONDS = 0.5f;
constexpr float SPELL_EFFECT_REMOVAL_DELAY = 0.1f;
constexpr vec3 ITEM_DROP_OFFSET{0, 0, 2};
}  // namespace

/// Gives the player the rewards, releases everything that the enemy holds, and starts the sequence of its death.
void EnemyController::KillThisEnemy() {
    if (life.isDefeated) return;
    life.isDefeated = true;
    if (combatType == CombatType::Trap) ClearTrappedPlayers();  // frees the units that the trap holds
    RemoveAnimEventTarget();                                    // scripted events no longer control the enemy
    if (GameController::HitObj_Enemy() == this) GameController::HitObj_Enemy(nullptr);  // the selected enemy
    CanMove(false);
    enemyDetail.health = 0;
    GiveRewards();

    // "Handling enemies" are those that a unit fights.
    for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->RemoveFromHandlingEnemies(this);
    TargetSurroundPos(nullptr);  // releases the battle point next to the target
    ReassignNewCaptain();
    RemoveCountdownRing();
    EnableChosenUI(false);  // the marker of the selected enemy
    StopBattle();
    StopAll();
    Start(Defeated());
}

/// Gives the player mana, and points in endless mode or experience in all other battles.
void EnemyController::GiveRewards() {
    if (SceneInfoController::isEndless()) {
        if (EndlessModeHandler* endless = EndlessModeHandler::Instance())
            endless->TotalScore(endless->TotalScore() + scores);
    } else {
        SummonerController::EXP(SummonerController::EXP() + enemyDetail.exp);
    }
    SummonerController::IncrementMana(enemyDetail.mana);
}

/// Drops the item that the enemy carries, if it has one. The item jumps up, to one side, or away from the attacker.
void EnemyController::CheckAndSpawnItem(const PlayerController* attacker) {
    const ItemToCarry carriedItem = std::exchange(life.itemToCarry, {});
    if (carriedItem.itemType == ItemType::Empty) return;
    ItemDropDirection dropDirection = ItemDropDirection::Up;
    if (carriedItem.dropDir == EnemyItemDropDir::Left) dropDirection = ItemDropDirection::Left;
    if (carriedItem.dropDir == EnemyItemDropDir::Right) dropDirection = ItemDropDirection::Right;
    if (carriedItem.dropDir == EnemyItemDropDir::AttackerDir && attacker) {
        const bool isLeftOfAttacker = Helper::ViewDirectionXZ(attacker->object->Position(), object->Position()) < 0;
        dropDirection = isLeftOfAttacker ? ItemDropDirection::Left : ItemDropDirection::Right;
    }

    const SceneInfoData::CardUnlock* card = nullptr;
    if (carriedItem.itemType == ItemType::CardUnlock) {
        card = SceneInfoController::GetCardUnlock(SceneInfoData::CardUnlock::SpawnType::Item);
        if (!card) return;  // the stage has no card to unlock
    }
    ItemController* droppedItem =
        ItemController::Spawn(object->Position() + ITEM_DROP_OFFSET, carriedItem.itemType, dropDirection);
    if (droppedItem && card) droppedItem->effect = static_cast<int>(card->classType);  // the card that it unlocks
}

/// Shows the death, reports it to the group and to listeners, and returns the enemy to the pool.
Sequence EnemyController::Defeated() {
    CurrentState(State::None);
    IsDead(true);
    const Enemies comrades = Comrades();
    for (EnemyController* comrade : comrades) std::erase(comrade->life.comrades, this);
    // An enemy can die before it has ever had a target. Without this call, everything that waits for the group's first
    // fight would then wait for ever.
    if (comrades.empty() && combatType != CombatType::Trap) CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);
    CheckHealthAndDeathTriggers();
    // From now on, units do not attack the enemy any more, and need no battle points around it.
    RemoveFromActiveEnemies();
    _towerEnemies.Remove(this);
    ClearSurroundPoints();
    if (enemyDetail.Luck() >= 0) onUseDeathSkills();  // such as an explosion; negative luck prevents them

    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Death(ToText(classType)));
    if (figure) figure->Color({1, 1, 1, figure->Alpha()});  // removes the colour of an effect
    if (HasClip(defeatedAnim)) {
        PlayAnim(defeatedAnim, /*startsAtRandomFrame=*/false);
        co_await Seconds(ClipLength(defeatedAnim));
    }
    OnPlayDefeatedAnimEventHandler(object);  // the clip has ended
    CurBattlePoint(nullptr);                 // units can stand there now
    if (figure) {
        Tween::CancelAll(figure->object);
        Tween::Value(figure->object, 1.0f, 0.0f, DEATH_FADE_SECONDS, [this](float alpha) { figure->Alpha(alpha); });
    }
    co_await Seconds(DEATH_FADE_SECONDS);

    // Until now, it has still counted as a member of the battle.
    enabledEnemies.Remove(this);
    _wanderEnemies.Remove(this);
    GameController::AddDeadEnemySpawnRegistry(life.spawn->name);  // records the group as defeated if nobody is left
    if (HasRole(EnemySpecialRole::Reinforcement))
        StaticReinforcerController::RemoveRecord(this);  // counts the defeated reinforcements
    Enabled(false);                                      // returns the enemy to the pool
}

void EnemyController::IsDead(bool isDead) {
    life.isDead = isDead;
    if (!isDead) return;
    Freeze(/*isFrozen=*/false);
    Start(ClearSpellEffects());
    OnDeadEventHandler(object);
}

Sequence EnemyController::ClearSpellEffects() {
    co_await Seconds(SPELL_EFFECT_REMOVAL_DELAY);
    ZemHelper::ClearSpellEffect(object);
}
