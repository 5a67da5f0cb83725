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
constexpr float WEAK_STINGER = 480;
constexpr std::size_t FIRST_DIRECTIONS = 4;
constexpr int ENOUGH_TO_FEED_HIM = 3;
constexpr float LONGEST_WAIT_FOR_HELPERS = 10;
constexpr float HIDES_BETWEEN_BOMBS = 1.5f;
constexpr const char *PANIC = "Panic", *HIDE_IDLE = "Hide Idle", *UNHIDE = "Unhide";

int Minions() { return BossCasts::GetEnemiesCountBasedOnType(EnemyClassType::Worzul_Minion); }

/// Hides a picture when this object is destroyed.
struct Shown {
    Ref<AnimatedSprite> sprite;
    ~Shown() {
        if (sprite) sprite->object->Active(false);
    }
};

/// Stops a movement when the cast ends, even if the cast is cancelled.
struct Moving {
    int tween;
    ~Moving() { Tween::Cancel(tween); }
};
}  // namespace

Sequence BossTunnelSpellBook::Activate(CastSpellInfo info, SpellErrorHandler onError) {
    if (!Accepts(info, onError)) co_return;
    std::optional<Hold> casting;
    Occupy(casting);
    if (delay > 0) co_await Seconds(delay);
    BossCast boss(info);
    co_await Perform(info, boss);
    co_await ActivateBaseSpellBook(info);
    co_await CastFollowUp(info, boss, onError);
    boss->ResetTarget();
    boss->ClearSurroundPoints();
}

Sequence BossTunnelSpellBook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    co_await DoTunnelSpell(info, boss);
}

Sequence BossTunnelSpellBook::DoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss) {
    const vec3 end = GetTargetLocation(info.caster->Position());
    boss->SetFacingScale(end);
    boss->ForceClearAnimName();
    info.animator->Play(channellingAnim);
    {
        const LastingSound warning(channelingSound);
        const AimingCone cone(boss, end);
        co_await Seconds(channellingTime);
    }
    boss->SetImmortal(true);
    LastingSound digging(digInSound);
    co_await BossCasts::PlayThrough(info.animator, digInAnim);

    if (!runningAnim.empty()) info.animator->Play(runningAnim);
    boss->ForceClearAnimName();
    boss->ModIsUnitAttackAble(false);
    const Moving crawling{BossCasts::Move(boss, end, crawlingDuration)};
    float crawled = 0;
    do {
        CastSpellInfo here = info;
        here.spellTargetLocation = info.caster->Position();
        InstantiateAreaSpell(here, areaSpellPrefab);
        co_await Seconds(areaDamageInterval);
        crawled += std::max(areaDamageInterval, Time::Delta());
    } while (crawled < crawlingDuration);
    // Otherwise units around the boss's old position would continue to attack him.
    boss->CurBattlePoint(nullptr);
    boss->TargetSurroundPos(nullptr);
    boss->ClearSurroundPoints();

    digging.End();
    MainController::PlayAudio_SoundEffect(digOutSound);
    co_await BossCasts::PlayThrough(info.animator, digOutAnim);
    boss->ModIsUnitAttackAble(true);
    boss->SetImmortal(false);
}

Sequence BossTunnelSpellBook::CoWorzulDoTunnelSpell(CastSpellInfo info, Ref<EnemyController> boss) {
    co_await DoTunnelSpell(info, boss);
    boss->ResetTarget();
    boss->ClearSurroundPoints();
    boss->SetFacingScale(BossCasts::SummonerPlace());
}

vec3 BossTunnelSpellBook::Around(vec3 dir) const {
    return BossCasts::SummonerPlace() + BossCasts::Direction(vec3(0), dir) * travelDist;
}

vec3 BossTunnelSpellBook::GetTargetLocation(vec3 casterPos) {
    vec3 farthest = BossCasts::SummonerPlace();
    float longest = -1;
    for (std::size_t i = 0; i < std::min(dirs.size(), FIRST_DIRECTIONS); ++i) {
        const vec3 place = Around(dirs[i]);
        const float way = length(vec2(place.x - casterPos.x, place.z - casterPos.z));
        if (way <= longest) continue;
        longest = way;
        farthest = place;
    }
    return farthest;
}

Sequence BossTunnelSpellBook::CastFollowUp(CastSpellInfo info, Ref<EnemyController> boss, SpellErrorHandler onError) {
    const bool isWeak = boss->classType == EnemyClassType::Stinger && boss->GetCurrentHp() < WEAK_STINGER;
    const BorrowedSpellBook next = CreateNewSpellBook(isWeak ? powerfulVersionChainSpell : chainSpellBook);
    if (!next) co_return;
    if (Object* staff = object->Parent()) {
        next->object->Parent(staff, Transform::KeepLocal);
        if (auto* books = staff->Get<BaseStaff>()) books->RefreshSpellBooks();
    }
    co_await next->Activate(info, onError);
}

Sequence BossTunnelSpellBook::CastCopy(Ref<BaseSpellBook> spellBookPrefab, CastSpellInfo info) {
    const BorrowedSpellBook copy = CreateNewSpellBook(spellBookPrefab);
    const SpellErrorHandler nobody;
    if (copy) co_await copy->Activate(info, nobody);
}

// ---- attacks around the Summoner

Sequence WorzulChargeBombardSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    targetLocations.clear();  // the Summoner may have moved since the last cast
    const Shown panic{spriteAnimator};
    if (spriteAnimator) {
        spriteAnimator->object->Active(true);
        spriteAnimator->Play(PANIC);
    }
    for (int i = 0; i < chargeCount; ++i) {
        OnCastingSpellEvent();
        co_await CoWorzulDoTunnelSpell(info, boss);
        boss->ModIsUnitAttackAble(false);
        co_await CastCopy(multiRangeAreaSpellbook, info);
        info.animator->Play(IDLE_ANIMATION);
    }
    boss->ModIsUnitAttackAble(true);
}

vec3 WorzulChargeBombardSpellbook::GetTargetLocation(vec3 casterPos) {
    if (targetLocations.empty()) {
        for (std::size_t i = 0; i < std::min(dirs.size(), static_cast<std::size_t>(std::max(chargeCount, 1))); ++i)
            targetLocations.push_back(Around(dirs[i]));
        ZemHelper::Shuffle(targetLocations);
        // The locations are taken from the end of the list, so the first one to visit is moved there.
        const vec3 first = BossTunnelSpellBook::GetTargetLocation(casterPos);
        std::erase(targetLocations, first);
        targetLocations.push_back(first);
    }
    const vec3 next = targetLocations.back();
    targetLocations.pop_back();
    return next;
}

// ---- summoned helpers

Sequence WorzulHideSummonHealSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    OnCastingSpellEvent();
    co_await CoWorzulDoTunnelSpell(info, boss);
    for (int wave = 0; wave < waveOfSummonedUnits; ++wave) {
        if (wave > 0) co_await CoWorzulDoTunnelSpell(info, boss);
        boss->ModIsUnitAttackAble(false);
        co_await CastCopy(summonUnitsSpellbookPrefab, info);
        info.animator->Play(IDLE_ANIMATION);
        const float last = Time::Now() + LONGEST_WAIT_FOR_HELPERS;
        co_await Until([last] { return Minions() > 0 || Time::Now() > last; });
        do {
            co_await CastCopy(healSelfSpellBookPrefab, info);
            info.animator->Play(IDLE_ANIMATION);
            co_await NextFrame();
        } while (Minions() >= ENOUGH_TO_FEED_HIM);
    }
    boss->ModIsUnitAttackAble(true);
}

Sequence WorzulHideSummonThrowBombSpellbook::Perform(CastSpellInfo info, Ref<EnemyController> boss) {
    OnCastingSpellEvent();
    boss->ModIsUnitAttackAble(false);
    co_await CoWorzulDoTunnelSpell(info, boss);
    for (int wave = 0; wave < waveOfSummonedUnits; ++wave) {
        boss->ModIsUnitAttackAble(false);
        co_await CastCopy(summonUnitsSpellbookPrefab, info);
        co_await BossCasts::PlayThrough(info.animator, hideAnim);
        info.animator->Play(HIDE_IDLE);
        co_await Seconds(HIDES_BETWEEN_BOMBS);
        do {
            if (!throwBombsSpellbookPrefabs.empty()) {
                const auto bombs = Chance::OneOf(throwBombsSpellbookPrefabs);
                co_await CastCopy(bombs, info);
                boss->ModIsUnitAttackAble(false);  // the bomb spell has made the boss attackable again
            }
            info.animator->Play(HIDE_IDLE);
            co_await Seconds(HIDES_BETWEEN_BOMBS);
        } while (Minions() > 0);
        co_await BossCasts::PlayThrough(info.animator, UNHIDE);
    }
    boss->ModIsUnitAttackAble(true);
}
