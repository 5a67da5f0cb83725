#include "spells/BossTunnelBooks.h"

#include <algorithm>

#include "core/LastingSound.h"
#include "core/MainController.h"
#include "core/ZemHelper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/EnemyClassType.h"
#include "spells/BaseStaff.h"
#include "spells/BossCast.h"
#include "spells/BossVolleyBooks.h"
#include "spells/MeleeSpellBook.h"

DESCRIBED_BEHAVIOUR(BossTunnelSpellBook);
DESCRIBED_BEHAVIOUR(WorzulChargeBombardSpellbook);
DESCRIBED_BEHAVIOUR(WorzulHideSummonHealSpellbook);
DESCRIBED_BEHAVIOUR(WorzulHideSummonThrowBombSpellbook);

namespace {
constexpr float WEAK_STINGER_HEALTH = 480;
constexpr std::size_t MAX_EXIT_DIRECTIONS = 4;
constexpr int MIN_MINIONS_TO_HEAL = 3;
constexpr float MAX_SECONDS_UNTIL_MINIONS = 10;
constexpr float SECONDS_BETWEEN_BOMBS = 1.5f;
constexpr const char *PANIC_CLIP = "Panic", *HIDE_IDLE_CLIP = "Hide Idle", *UNHIDE_CLIP = "Unhide";

int CountMinions() { return BossCasts::GetEnemiesCountBasedOnType(EnemyClassType::Worzul_Minion); }

/// Hides a sprite when this object is destroyed.
struct HiddenAtEnd {
    Ref<AnimatedSprite> sprite;
    ~HiddenAtEnd() {
        if (sprite) sprite->object->Active(false);
    }
};

/// Stops a movement when this object is destroyed, which also happens if the cast is cancelled.
struct CancelledAtEnd {
    int tween;
    ~CancelledAtEnd() { Tween::Cancel(tween); }
};
}  // namespace

/// The course of all tunnel spells. What the boss does meanwhile is in `Perform`, which subclasses replace.
Sequence BossTunnelSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!PrepareCast(info, onError)) co_return;
    std::optional<Hold> recastLock;
    PreventRecast(recastLock);  // no second cast while `recastLock` exists
    if (delay > 0) co_await Seconds(delay);
    CastingBoss boss(info);  // at the end, undoes what the spell has changed about him
    co_await Perform(info, boss);
    co_await ActivateBaseSpellBook(info);  // finishes the cast
    co_await CastFollowUpOfTunnel(info, boss, onError);
    // He stands elsewhere now: he looks for a new target, and units no longer gather where he was.
    boss->ResetTarget();
    boss->ClearSurroundPoints();
}

Sequence BossTunnelSpellBook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    co_await DoTunnelSpell(info, boss);
}

/// The boss digs in, crawls under the ground to the place that `GetTargetLocation` returns, and digs out.
Sequence BossTunnelSpellBook::DoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss) {
    const vec3 exitPosition = GetTargetLocation(info.caster->Position());
    boss->SetFacingScale(exitPosition);
    boss->ForceClearAnimName();  // lets his idle clip start again after the spell
    info.animator->Play(channellingAnim);
    {
        const LastingSound warningSound(channelingSound);
        const AimingCone cone(boss, exitPosition);
        co_await Seconds(channellingTime);
    }
    boss->SetImmortal(true);  // attacks can hurt him, but not kill him
    LastingSound diggingSound(digInSound);
    co_await BossCasts::PlayWholeClip(info.animator, digInAnim);

    if (!runningAnim.empty()) info.animator->Play(runningAnim);
    boss->ForceClearAnimName();        // lets his idle clip start again after the spell
    boss->ModIsUnitAttackAble(false);  // nobody can attack him now
    const CancelledAtEnd crawling{BossCasts::Move(boss, exitPosition, crawlingDuration)};
    float crawledSeconds = 0;
    do {
        CastSpellInfo areaInfo = info;
        areaInfo.spellTargetLocation = info.caster->Position();
        InstantiateAreaSpell(areaInfo, areaSpellPrefab);  // hits the player's characters near the boss
        co_await Seconds(areaDamageInterval);
        crawledSeconds += std::max(areaDamageInterval, Time::Delta());
    } while (crawledSeconds < crawlingDuration);
    // The boss releases his old battle points (places for fighters).
    boss->CurBattlePoint(nullptr);
    boss->TargetSurroundPos(nullptr);
    boss->ClearSurroundPoints();

    diggingSound.End();
    MainController::PlayAudio_SoundEffect(digOutSound);
    co_await BossCasts::PlayWholeClip(info.animator, digOutAnim);
    boss->ModIsUnitAttackAble(true);  // he can be attacked again
    boss->SetImmortal(false);
}

Sequence BossTunnelSpellBook::CoWorzulDoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss) {
    co_await DoTunnelSpell(info, boss);
    boss->ResetTarget();
    boss->ClearSurroundPoints();
    boss->SetFacingScale(BossCasts::SummonerPosition());
}

vec3 BossTunnelSpellBook::PositionAroundSummoner(vec3 direction) const {
    return BossCasts::SummonerPosition() + BossCasts::Direction(vec3(0), direction) * travelDist;
}

/// Returns where the boss digs out: at the position around the Summoner that is farthest away from the boss. So he
/// crosses the whole fight.
vec3 BossTunnelSpellBook::GetTargetLocation(vec3 casterPos) {
    vec3 farthestPosition = BossCasts::SummonerPosition();
    float longestDistance = -1;
    // `dirs` are directions as seen from the Summoner, usually four.
    for (std::size_t i = 0; i < std::min(dirs.size(), MAX_EXIT_DIRECTIONS); ++i) {
        const vec3 position = PositionAroundSummoner(dirs[i]);
        const float distanceFromCaster = length(vec2(position.x - casterPos.x, position.z - casterPos.z));
        if (distanceFromCaster <= longestDistance) continue;
        longestDistance = distanceFromCaster;
        farthestPosition = position;
    }
    return farthestPosition;
}

/// Casts the book that follows the tunnel. The boss Stinger has a more powerful one when he has little health.
Sequence BossTunnelSpellBook::CastFollowUpOfTunnel(CastSpellInfo info, Ref<EnemyController> boss,
                                                   SpellErrorHandler onError) {
    const bool isWeakStinger = boss->classType == EnemyClassType::Stinger && boss->GetCurrentHp() < WEAK_STINGER_HEALTH;
    const BorrowedSpellBook nextBook = CreateNewSpellBook(isWeakStinger ? powerfulVersionChainSpell : chainSpellBook);
    if (!nextBook) co_return;
    // The boss's staff holds his spell books, and cancels their casts when he dies. So it must hold this one, too.
    if (Object* staff = object->Parent()) {
        nextBook->object->Parent(staff, Transform::KeepLocal);
        if (auto* bossStaff = staff->Get<BaseStaff>()) bossStaff->RefreshSpellBooks();
    }
    co_await nextBook->Activate(info, onError);
}

Sequence BossTunnelSpellBook::CastCopyOf(Ref<BaseSpellBook> spellBookPrefab, CastSpellInfo info) {
    const BorrowedSpellBook copy = CreateNewSpellBook(spellBookPrefab);
    const SpellErrorHandler noErrorHandler;
    if (copy) co_await copy->Activate(info, noErrorHandler);
}

// ---- attacks around the Summoner

/// The boss tunnels `chargeCount` times. Each time he has dug out, he throws projectiles. Meanwhile `spriteAnimator`, a
/// sprite above him, shows his panic.
Sequence WorzulChargeBombardSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    targetLocations.clear();  // the Summoner may have moved since the last cast
    const HiddenAtEnd panickingSprite{spriteAnimator};
    if (spriteAnimator) {
        spriteAnimator->object->Active(true);
        spriteAnimator->Play(PANIC_CLIP);
    }
    for (int i = 0; i < chargeCount; ++i) {
        OnCastingSpellEvent();  // plays the sound and tells the listeners
        co_await CoWorzulDoTunnelSpell(info, boss);
        boss->ModIsUnitAttackAble(false);                    // digging out has made him attackable again
        co_await CastCopyOf(multiRangeAreaSpellbook, info);  // throws the projectiles
        info.animator->Play(IDLE_ANIMATION);
    }
    boss->ModIsUnitAttackAble(true);
}

/// Returns where the boss digs out next. He visits the positions around the Summoner one after the other.
vec3 WorzulChargeBombardSpellbook::GetTargetLocation(vec3 casterPos) {
    if (targetLocations.empty()) {
        const std::size_t locationCount = std::min(dirs.size(), static_cast<std::size_t>(std::max(chargeCount, 1)));
        for (std::size_t i = 0; i < locationCount; ++i) targetLocations.push_back(PositionAroundSummoner(dirs[i]));
        ZemHelper::Shuffle(targetLocations);
        // He starts with the farthest location. The list is used from its end, so this location is moved there.
        const vec3 farthestLocation = BossTunnelSpellBook::GetTargetLocation(casterPos);
        std::erase(targetLocations, farthestLocation);
        targetLocations.push_back(farthestLocation);
    }
    const vec3 nextLocation = targetLocations.back();
    targetLocations.pop_back();
    return nextLocation;
}

// ---- summoned helpers

/// The boss tunnels and summons minions, `waveOfSummonedUnits` times. Each time, he then heals himself again and again
/// until few minions are left, but at least once.
Sequence WorzulHideSummonHealSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    OnCastingSpellEvent();  // plays the sound and tells the listeners
    co_await CoWorzulDoTunnelSpell(info, boss);
    for (int wave = 0; wave < waveOfSummonedUnits; ++wave) {
        const bool mustTunnelAgain = wave > 0;  // for the first wave, he has already tunnelled
        if (mustTunnelAgain) co_await CoWorzulDoTunnelSpell(info, boss);
        boss->ModIsUnitAttackAble(false);  // digging out has made him attackable again
        co_await CastCopyOf(summonUnitsSpellbookPrefab, info);
        info.animator->Play(IDLE_ANIMATION);

        // The minions appear after a while.
        const float latestTime = Time::Now() + MAX_SECONDS_UNTIL_MINIONS;
        co_await Until([latestTime] { return CountMinions() > 0 || Time::Now() > latestTime; });
        do {
            co_await CastCopyOf(healSelfSpellBookPrefab, info);
            info.animator->Play(IDLE_ANIMATION);
            co_await NextFrame();
        } while (CountMinions() >= MIN_MINIONS_TO_HEAL);
    }
    boss->ModIsUnitAttackAble(true);  // he can be attacked again
}

/// The boss tunnels, summons minions and hides. He throws bombs until the minions are defeated.
Sequence WorzulHideSummonThrowBombSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    OnCastingSpellEvent();             // plays the sound and tells the listeners
    boss->ModIsUnitAttackAble(false);  // nobody can attack him now
    co_await CoWorzulDoTunnelSpell(info, boss);
    for (int wave = 0; wave < waveOfSummonedUnits; ++wave) {
        boss->ModIsUnitAttackAble(false);  // digging out has made him attackable again
        co_await CastCopyOf(summonUnitsSpellbookPrefab, info);
        co_await BossCasts::PlayWholeClip(info.animator, hideAnim);
        info.animator->Play(HIDE_IDLE_CLIP);
        co_await Seconds(SECONDS_BETWEEN_BOMBS);
        do {
            if (!throwBombsSpellbookPrefabs.empty()) {
                const auto bombs = Chance::OneOf(throwBombsSpellbookPrefabs);
                co_await CastCopyOf(bombs, info);
                boss->ModIsUnitAttackAble(false);  // the spell of the bombs has made him attackable again
            }
            info.animator->Play(HIDE_IDLE_CLIP);
            co_await Seconds(SECONDS_BETWEEN_BOMBS);
        } while (CountMinions() > 0);
        co_await BossCasts::PlayWholeClip(info.animator, UNHIDE_CLIP);
    }
    boss->ModIsUnitAttackAble(true);  // he can be attacked again
}
