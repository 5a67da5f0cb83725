#include <algorithm>

#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// The summoner's mana, experience and levels. Each of her first levels adds a slot to the wheel.

namespace {
constexpr int SLOTS_AT_LEVEL_0 = 2, MAX_SLOTS = 6;
constexpr float UPGRADABLE_SIGN_Z_MIN = 14, UPGRADABLE_SIGN_Z_MAX = 16, UPGRADABLE_SIGN_RISE_SECONDS = 0.5f;
constexpr float WHEEL_ALPHA_WHILE_UPGRADABLE = 0.3f, WHEEL_ALPHA_DURING_LEVEL_UP = 0.7f;
constexpr float WHEEL_LIGHT_FADE_SECONDS = 0.3f;
constexpr float MAGIC_CIRCLE_FADE_SECONDS = 0.5f, WHEEL_SHOWN_AFTER_LEVEL_UP_SECONDS = 1;
}  // namespace

void SummonerController::SetOriginalHealth(int health) {
    if (summoner) summoner->characterDetail.health = summoner->characterDetail.baseHealth = health;
}

// ---- mana

int SummonerController::Mana() { return summoner ? summoner->_mana : 0; }
/// Returns all mana that the summoner has received in this battle, even if she has spent it.
int SummonerController::TotalMana() { return summoner ? summoner->_totalMana : 0; }

/// Sets the mana that the summoner can spend now.
void SummonerController::Mana(int mana) {
    if (!summoner || summoner->_mana == mana) return;
    summoner->_mana = mana;
    summoner->characterDetail.mana = mana;  // her stats contain the same value
    onManaChanged(mana);
}

void SummonerController::SetOriginalMana(int mana) {
    if (!summoner) return;
    summoner->_totalMana = summoner->characterDetail.baseMana = mana;
    Mana(mana);
}

void SummonerController::IncrementMana(int amount) {
    if (!summoner || summoner->IsDead()) return;
    summoner->_totalMana += amount;
    Mana(Mana() + amount);
    onBuyingPowerChanged(Means::More);
}

void SummonerController::DecrementMana(int amount, bool mayCloseSpellBook) {
    Mana(std::max(Mana() - amount, 0));
    onBuyingPowerChanged(mayCloseSpellBook ? Means::Less : Means::LessForNow);
}

// ---- experience

int SummonerController::EXP() { return summoner ? summoner->_exp : 0; }

void SummonerController::EXP(int points) {
    if (!summoner) return;
    summoner->_exp = std::clamp(points, 0, std::max(SceneInfoController::MaxExpPoints(), 0));
    onExpChanged();
}

// ---- levels

int SummonerController::Level() { return summoner ? summoner->life.level : 1; }
void SummonerController::Level(int level) {
    if (summoner) summoner->life.level = level;
}
bool SummonerController::CanUpgrade() { return summoner && summoner->PlayerController::CanUpgrade(); }
bool SummonerController::IsLevellingUp() { return summoner && summoner->life.isLevelUp; }

/// Buys the summoner's next level, if she has enough mana and is not gaining one already.
void SummonerController::LevelUp_Summoner() {
    if (!CanUpgrade() || IsLevellingUp()) return;
    DecrementMana(ManaRequiredForLevelUp(*summoner->GetLevelUpSetting(Level() + 1), summoner));
    onLevelUpStep(summoner, LevelUpStep::Bought);
    summoner->Start(summoner->PlayLevelUp());
}

/// Plays the summoner's level-up. Meanwhile her stats rise. Her first levels also add a slot to the wheel.
Sequence SummonerController::PlayLevelUp() {
    Hold levellingUp(this, life.isLevelUp);  // life.isLevelUp is true until this sequence ends
    if (summonGround) summonGround->object->LocalPosition(vec3(0));
    const float circleSeconds = ShowAndPlay(summonGround, "Magic Circle Upgrade"),
                lightSeconds = HitEffect("Summon Light", /*isOnGround=*/true);
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Upgrade");
    co_await Seconds(lightSeconds);

    Level(Level() + 1);
    StatUp(/*ignoreStageLimit=*/false);
    onLevelUpStep(this, LevelUpStep::Grown);
    co_await NextFrame();

    if (const int slotCount = Level() + SLOTS_AT_LEVEL_0; slotCount <= MAX_SLOTS) {
        if (_summonWheelSprite) _summonWheelSprite->Play("magiccircle_" + std::to_string(slotCount));
        AddNewSummonSlot(1);
    }
    ChosenUnit(nullptr);  // ends a pause: all characters stand still while the selected one gains a level
    ShowSummonWheel(WHEEL_ALPHA_DURING_LEVEL_UP);
    onBuyingPowerChanged(Means::More);               // the player can summon a unit into the new slot
    co_await Seconds(circleSeconds - lightSeconds);  // until the clip of the magic circle has ended

    if (summonGround)
        Tween::Value(summonGround, 1, 0, MAGIC_CIRCLE_FADE_SECONDS,
                     [this](float alpha) { summonGround->Alpha(alpha); });
    co_await Seconds(MAGIC_CIRCLE_FADE_SECONDS);

    Helper::SetActive(summonGround, false);
    if (summonGround) summonGround->Color({});  // visible again for its next use
    co_await Seconds(WHEEL_SHOWN_AFTER_LEVEL_UP_SECONDS);

    // Close the wheel, unless the player already uses it for something else.
    const bool hasSelectedUnit = ChosenUnit() && ChosenUnit() != this;
    const bool playerUsesWheel = hasSelectedUnit || Intent::Current().HoldsCard();
    if (!playerUsesWheel) ShowSummonWheel(0);
    co_await Seconds(WHEEL_LIGHT_FADE_SECONDS);
}

// ---- the sign that she can gain a level

/// Shows or hides the sign above the summoner, which tells the player that she can gain a level. While the sign is
/// shown, the wheel (the circle of unit slots around her) is open and glows. `isAnimated` only concerns the glow: the
/// glow fades in or out.
void SummonerController::ShowUpgradableSign(bool isShown, bool isAnimated) {
    if (!summoner || !summoner->upgradableSign) return;
    Object* sign = summoner->upgradableSign->object;
    if (isShown) {
        Helper::SetActive(sign, true);
        ShowSummonWheel(WHEEL_ALPHA_WHILE_UPGRADABLE);
        if (!Tween::IsTweening(sign)) {
            TweenOptions upAndDown;
            upAndDown.loopType = TweenType::pingPong;
            Helper::reposLocalZ(sign, UPGRADABLE_SIGN_Z_MIN);
            Tween::Value(
                sign, UPGRADABLE_SIGN_Z_MIN, UPGRADABLE_SIGN_Z_MAX, UPGRADABLE_SIGN_RISE_SECONDS,
                [sign](float z) { Helper::reposLocalZ(sign, z); }, upAndDown);
        }
    } else {
        Tween::CancelAll(sign);
        if (sign->Active()) ShowSummonWheel(/*alpha=*/0);  // closes the wheel
        Helper::SetActive(sign, false);
    }
    ShowGlowAndRune(isShown, isAnimated);
}

/// Switches the light of the wheel, the circle of unit slots around the summoner, on or off. The light consists of a
/// glow and a rune. With `isAnimated`, they fade in or out.
void SummonerController::ShowGlowAndRune(bool isShown, bool isAnimated) {
    if (!summoner) return;
    const float alpha = isShown ? 1 : 0;
    for (::Sprite* wheelLight : {summoner->levelUpWheelGlow.Get(), summoner->levelUpWheelRune.Get()}) {
        if (!wheelLight) continue;
        Tween::CancelAll(wheelLight->object);
        if (isAnimated)
            Tween::Value(wheelLight->object, wheelLight->Alpha(), alpha, WHEEL_LIGHT_FADE_SECONDS,
                         [wheelLight](float value) { wheelLight->Alpha(value); });
        else
            wheelLight->Alpha(alpha);
    }
}
