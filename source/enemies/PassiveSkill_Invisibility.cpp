#include "enemies/PassiveSkill_Invisibility.h"

#include <algorithm>

#include "battlefield/BattleQueries.h"
#include "battlefield/GameController.h"
#include "battlefield/SliderController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "records/CastSpellInfo.h"
#include "spells/BaseStaff.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(PassiveSkill_Invisibility);

namespace {
constexpr char MORE_DAMAGE_SPELL[] = "critical_buff_spellbook";  // the enemy deals more damage for some seconds
constexpr float DETECTION_DELAY_SECONDS = 0.5f;
}  // namespace

void PassiveSkill_Invisibility::OnCreated() {
    Enemy()->minVisibleAlpha = detectedAlpha;
    Enemy()->onAttacked.Add(this, &PassiveSkill_Invisibility::ReceivedDamage);
}

void PassiveSkill_Invisibility::OnEnabled() {
    state = State::Normal;
    isDetected = isRevealing = false;
    timer = 0;
}

void PassiveSkill_Invisibility::OnDisabled() {
    StopAll();
    Tween::Cancel(fadeTween);
    invisibleEnemies.Remove(this);
}

bool PassiveSkill_Invisibility::IsInvisible() const { return Enemy()->IsInvisible(); }

/// Makes the enemy invisible some time after it has found a target, and visible again when it is near the target.
void PassiveSkill_Invisibility::OnFrame() {
    EnemyController* enemy = Enemy();
    if (SliderController* healthBar = enemy->HealthBarSlider()) healthBar->ChangeSliderAlpha(IsInvisible() ? 0 : 1);
    const Object* target = enemy->CurTarget();
    if (!target || enemy->IsDead()) return;
    if (state == State::Invisible) {
        const bool isNearTarget =
            PlayerController::TargetIsInRange(target->Position(), object->Position(), revealRadius);
        if (isNearTarget) Reveal();
    } else if (state == State::Normal) {
        timer += Time::Delta();
        if (timer < fadeOutDelay) return;
        timer = 0;
        if (!isFadingOut) Start(FadeOut());
    }
}

/// Makes the enemy invisible, unless it is detected meanwhile. Also casts a spell that increases the enemy's damage.
Sequence PassiveSkill_Invisibility::FadeOut() {
    Hold fading(this, &PassiveSkill_Invisibility::isFadingOut);  // isFadingOut is true until this sequence ends
    if (BaseStaff* staff = Enemy()->Staff()) {
        CastSpellInfo castOnItself;
        castOnItself.caster = castOnItself.target = object;
        staff->Start(staff->CastSpell(std::string(MORE_DAMAGE_SPELL), castOnItself));
    }
    const bool isSelected = GameController::HitObj_Enemy() == Enemy();
    if (isSelected) GameController::HitObj_Enemy(nullptr);  // deselects the enemy

    const Ref<AnimatedSprite> figure = Enemy()->Sprite();
    while (figure && figure->Alpha() > 0 && !isDetected) {
        figure->Alpha(std::max(figure->Alpha() - Time::Delta() * fadeOutSpeed, 0.0f));
        co_await NextFrame();
    }
    if (isDetected) co_return;
    state = State::Invisible;
    invisibleEnemies.Add(this);
}

// ---- detected: half visible, and can be attacked

void PassiveSkill_Invisibility::Detected() {
    if (!isDetected) Start(ShowDetected());
}

/// Makes a detected enemy half visible, so that units can attack it. The other enemies of its group are detected, too.
Sequence PassiveSkill_Invisibility::ShowDetected() {
    isDetected = true;
    co_await Seconds(DETECTION_DELAY_SECONDS);
    ZemHelper::ClearSpellEffect(object);  // such as the one that increases its damage
    for (EnemyController* comrade : Enemy()->Comrades())
        if (comrade->InvisibilitySkill()) comrade->InvisibilitySkill()->Detected();

    // The enemy may already be becoming completely visible, for example if it was attacked during the delay above.
    const bool isBecomingFullyVisible = isRevealing;
    if (!isBecomingFullyVisible) FadeTo(detectedAlpha);
    const float fadeSeconds = 1 / fadeInSpeed;
    co_await Seconds(fadeSeconds);
    RegisterAsAttacker();  // lets the enemy's target fight back
}

/// Called when a unit attacks the enemy. The first attack on a detected enemy makes it completely visible.
void PassiveSkill_Invisibility::ReceivedDamage() {
    if (state != State::None && isDetected) Reveal();
}

// ---- becoming visible

void PassiveSkill_Invisibility::Reveal() {
    if (!std::exchange(isRevealing, true)) Start(FadeIn());
}

/// Makes the enemy completely visible. It stays visible for the rest of its life.
Sequence PassiveSkill_Invisibility::FadeIn() {
    OnRevealEvent(this);  // tells listeners, such as particles that are hidden together with the enemy
    FadeTo(1);
    const float fadeSeconds = 1 / fadeInSpeed;
    co_await Seconds(fadeSeconds);
    RegisterAsAttacker();
    state = State::None;  // in this state it never fades out again
}

/// Changes the opacity of the enemy's figure smoothly to this value.
void PassiveSkill_Invisibility::FadeTo(float targetAlpha) {
    Tween::Cancel(fadeTween);
    const float fadeSeconds = 1 / fadeInSpeed;
    fadeTween = Tween::Value(this, Enemy()->Sprite()->Alpha(), targetAlpha, fadeSeconds, [this](float alpha) {
        if (AnimatedSprite* figure = Enemy()->Sprite()) figure->Alpha(alpha);
    });
}

/// Called when the enemy has become visible. Lets its target fight back, which could not see it before. If the target
/// already fights enough enemies, this one looks for another target.
void PassiveSkill_Invisibility::RegisterAsAttacker() {
    PlayerController* target = Enemy()->Target();
    if (!target || target->IsHandlingEnemy(Enemy())) return;
    if (target->HaveSpaceToAttack())
        target->AddToHandlingEnemies(Enemy());  // the enemies that the target fights
    else
        Enemy()->ResetTarget();
}
