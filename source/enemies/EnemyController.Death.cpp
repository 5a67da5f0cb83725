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
constexpr float FADES_OUT_FOR = 0.5f;
constexpr float EFFECTS_END_AFTER = 0.1f;
constexpr vec3 BESIDE_THE_BODY{0, 0, 2};
}  // namespace

void EnemyController::KillThisEnemy() {
    if (life.isDefeated) return;
    life.isDefeated = true;
    if (combatType == CombatType::Trap) ClearTrappedPlayers();
    RemoveAnimEventTarget();
    if (GameController::HitObj_Enemy() == this) GameController::HitObj_Enemy(nullptr);
    CanMove(false);
    enemyDetail.health = 0;
    GiveRewards();

    for (PlayerController* unit : PlayerController::EnabledPlayers()) unit->RemoveFromHandlingEnemies(this);
    TargetSurroundPos(nullptr);
    ReassignNewCaptain();
    RemoveWaveLine();
    EnableChosenUI(false);
    StopBattle();
    StopAll();
    Start(Defeated());
}

void EnemyController::GiveRewards() {
    if (SceneInfoController::isEndless()) {
        if (EndlessModeHandler* endless = EndlessModeHandler::Instance())
            endless->TotalScore(endless->TotalScore() + scores);
    } else {
        SummonerController::EXP(SummonerController::EXP() + enemyDetail.exp);
    }
    SummonerController::IncrementMana(enemyDetail.mana);
}

void EnemyController::CheckAndSpawnItem(const PlayerController* attacker) {
    const ItemToCarry item = std::exchange(life.itemToCarry, {});
    if (item.itemType == ItemType::Empty) return;
    ItemDropDirection direction = ItemDropDirection::Up;
    if (item.dropDir == EnemyItemDropDir::Left || item.dropDir == EnemyItemDropDir::Right)
        direction = item.dropDir == EnemyItemDropDir::Left ? ItemDropDirection::Left : ItemDropDirection::Right;
    else if (item.dropDir == EnemyItemDropDir::AttackerDir && attacker)
        direction = Helper::ViewDirectionXZ(attacker->object->Position(), object->Position()) < 0
                        ? ItemDropDirection::Left
                        : ItemDropDirection::Right;

    const SceneInfoData::CardUnlock* card = nullptr;
    if (item.itemType == ItemType::CardUnlock) {
        card = SceneInfoController::GetCardUnlock(SceneInfoData::CardUnlock::SpawnType::Item);
        if (!card) return;
    }
    ItemController* dropped = ItemController::Spawn(object->Position() + BESIDE_THE_BODY, item.itemType, direction);
    if (dropped && card) dropped->effect = static_cast<int>(card->classType);
}

Sequence EnemyController::Defeated() {
    CurrentState(State::None);
    IsDead(true);
    const Enemies comrades = Comrades();
    for (EnemyController* comrade : comrades) std::erase(comrade->life.comrades, this);
    // An enemy that dies while it waits in its ring has never had a target. Without this call, everything that waits
    // for the group's first fight would wait for ever.
    if (comrades.empty() && combatType != CombatType::Trap) CheckEnemySpawnTrigger(TriggerSet::Type::Engaged);
    CheckTriggersOfLoss();
    RemoveFromActiveEnemies();
    _towerEnemies.Remove(this);
    ClearSurroundPoints();
    if (enemyDetail.Luck() >= 0) onLastStrike();

    MainController::PlayAudio_SoundEffect(GameController::AudioMaker_Death(ToText(classType)));
    if (figure) figure->Color({1, 1, 1, figure->Alpha()});
    if (HasClip(defeatedAnim)) {
        PlayAnim(defeatedAnim, false);
        co_await Seconds(ClipLength(defeatedAnim));
    }
    OnPlayDefeatedAnimEventHandler(object);
    CurBattlePoint(nullptr);
    if (figure) {
        Tween::CancelAll(figure->object);
        Tween::Value(figure->object, 1.0f, 0.0f, FADES_OUT_FOR, [this](float alpha) { figure->Alpha(alpha); });
    }
    co_await Seconds(FADES_OUT_FOR);

    enabledEnemies.Remove(this);
    _wanderEnemies.Remove(this);
    GameController::AddDeadEnemySpawnRegistry(life.spawn->name);
    if (HasRole(EnemySpecialRole::Reinforcement)) StaticReinforcerController::RemoveRecord(this);
    Enabled(false);
}

void EnemyController::IsDead(bool isDead) {
    life.isDead = isDead;
    if (!isDead) return;
    Freeze(false);
    Start(ClearSpellEffects());
    OnDeadEventHandler(object);
}

Sequence EnemyController::ClearSpellEffects() {
    co_await Seconds(EFFECTS_END_AFTER);
    ZemHelper::ClearSpellEffect(object);
}
