#include "units/TrapController.h"

#include <algorithm>

#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "units/PlayerController.h"
#include "units/SummonerController.h"
#include "units/SummonerSkills.h"

DESCRIBED_BEHAVIOUR(TrapController);

namespace {
constexpr int TRAP_BOTTOM_ORDER = 10, TRAP_TOP_ORDER = 30;
constexpr float TRAP_TRIGGER_RADIUS_SHARE = 0.5f;  // share of the radius in which the trap deals damage
constexpr float TRAP_DAMAGE_AFTER_CLIP_SHARE = 0.6f,
                TRAP_END_AFTER_CLIP_SHARE = 0.3f;  // shares of the explosion clip, one after the other

const Skill* TrapSkill() { return SummonerController::GetSkillByType(Skill::Type::Trap); }
}  // namespace

/// Finds the two sprites of the trap. The top one is drawn over the bottom one.
void TrapController::OnCreated() {
    traps.Add(this);
    const auto find = [this](const char* name, int order) {
        const Object* child = object->Child(name);
        auto* sprite = child ? child->Get<AnimatedSprite>() : nullptr;
        Helper::SetInitialSortingOrder(sprite, order);
        return sprite;
    };
    bottom = find("Bottom Sprite", TRAP_BOTTOM_ORDER);
    top = find("Top Sprite", TRAP_TOP_ORDER);
}

void TrapController::OnStarted() { Enabled(false); }

void TrapController::OnDisabled() {
    step = Step::Unused;
    Hide();
    object->Position(Instant::AssetHidePos);
}

float TrapController::ActualSpawnDelay() const {
    const int level = SummonerSkills::ActiveUpgradeLevel(UpgradeItem::SKILLC_1);
    return std::max(spawnDelay - static_cast<float>(level) * spawnDelayUpgradeDecrement, 0.0f);
}

void TrapController::OnFrame() {
    if (step == Step::Aiming) FollowPointer();
    if (step == Step::Armed) CheckForEnemy();
    if (step == Step::Triggered) CountDownToExplosion();
}

// ---- aiming

bool TrapController::IsAiming() { return aimedTrap; }

/// Takes an unused trap, which follows the pointer until the player places it. Does nothing if all traps are in use.
void TrapController::StartAim() {
    if (aimedTrap) return;
    TrapController* trap = Helper::FirstFree(traps);
    if (!trap) return;
    trap->Enabled(true);
    trap->step = Step::Aiming;
    aimedTrap = trap;
}

void TrapController::StopAim() {
    if (aimedTrap) aimedTrap->Enabled(false);
    aimedTrap = nullptr;
}

/// Moves the aimed trap to the place where the player points. Hides it while he does not point to the ground.
void TrapController::FollowPointer() {
    const std::optional<vec3> point = SummonerSkills::AimPoint(aim_ray_layerMask);
    if (!point) return Hide();
    object->Position(*point);
    Show(bottom, "Trap Aim");
}

void TrapController::Show(AnimatedSprite* sprite, const char* clip) {
    if (!sprite) return;
    sprite->Alpha(1);
    Helper::PlayOnce(sprite, clip);
}

void TrapController::Hide() {
    for (AnimatedSprite* sprite : {bottom.Get(), top.Get()})
        if (sprite) sprite->Alpha(0);
}

// ---- placed traps

/// Places the aimed trap and pays its mana.
void TrapController::Spawn(vec3 position) {
    if (!aimedTrap) return;
    TrapController* trap = aimedTrap;
    aimedTrap = nullptr;
    SummonerController::DecrementMana(TrapSkill()->manaCost);
    trap->object->Position(Helper::yZeroed(position));
    trap->timer = TrapSkill()->stayActiveTime;  // only runs once an enemy has set the trap off
    trap->Show(trap->bottom, "Trap Summon");
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Skill_Trap");
    trap->Start(trap->SetUp());
}

/// Fades the placed trap in. After that it is armed. Until it explodes, only its bottom sprite is visible.
Sequence TrapController::SetUp() {
    const float delay = ActualSpawnDelay();  // `spawnDelay`, shortened by the bought upgrades
    step = Step::SettingUp;
    if (delay > 0) {
        if (bottom) Tween::Value(this, 0, 1, delay, [this](float alpha) { bottom->Alpha(alpha); });
        co_await Seconds(delay);
    }
    step = Step::Armed;
}

/// Called in each frame while the trap is armed. An enemy sets it off by walking onto it. Enemies that stand still, for
/// example to fight, do not set it off.
void TrapController::CheckForEnemy() {
    const float triggerRadius = TrapSkill()->effectRadius * TRAP_TRIGGER_RADIUS_SHARE;  // smaller than the explosion
    for (EnemyController* enemy : EnemyController::enabledEnemies.All())
        if (enemy->CanMove() && PlayerController::EnemyColliderIsInRange(enemy, object->Position(), triggerRadius)) {
            step = Step::Triggered;
            return;
        }
}

/// Called in each frame after an enemy has set the trap off. When the time is over, the trap explodes.
void TrapController::CountDownToExplosion() {
    timer -= Time::Delta();
    if (timer > 0) return;
    std::vector<LifeRef<EnemyController>> enemiesInRadius;
    for (EnemyController* enemy : EnemyController::enabledEnemies.All())
        if (PlayerController::EnemyColliderIsInRange(enemy, object->Position(), TrapSkill()->effectRadius))
            enemiesInRadius.push_back(enemy);
    Start(Explode(enemiesInRadius));
}

/// Plays the explosion and damages these enemies. Reports how many of them are dead then, and returns the trap to the
/// unused ones.
Sequence TrapController::Explode(std::vector<LifeRef<EnemyController>> enemiesInRadius) {
    step = Step::Exploding;
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Skill_Trap_Activate");
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Skill_Trap");  // the same sound as when the trap was placed
    Show(bottom, "Trap Explode Bottom");
    Show(top, "Trap Explode Top");
    const float clipSeconds = Helper::ClipLength(bottom, "Trap Explode Bottom");
    co_await Seconds(clipSeconds * TRAP_DAMAGE_AFTER_CLIP_SHARE);

    int deadCount = 0;
    for (EnemyController* enemy : enemiesInRadius) {
        if (enemy)
            enemy->DecrementHealth(static_cast<int>(TrapSkill()->effect), /*attacker=*/nullptr, /*isRangeAttack=*/true);
        const bool isDead = !enemy || enemy->IsDead() || enemy->enemyDetail.health <= 0;  // null: it died earlier
        if (isDead) ++deadCount;
    }
    co_await Seconds(clipSeconds * TRAP_END_AFTER_CLIP_SHARE);

    if (!enemiesInRadius.empty()) onTrapExploded(deadCount);
    Enabled(false);
}
