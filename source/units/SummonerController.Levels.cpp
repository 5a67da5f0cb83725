#include <algorithm>

#include "battlefield/Intent.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"
#include "units/SummonerController.h"

// The summoner's mana, experience and levels. Each of her first levels adds a slot to the wheel.

namespace {
constexpr int SLOTS_BEFORE_LEVELS = 2, MOST_SLOTS = 6;
constexpr float SIGN_LOW = 14, SIGN_HIGH = 16, SIGN_SECONDS = 0.5f;
constexpr float SIGN_WHEEL_ALPHA = 0.3f, LEVEL_WHEEL_ALPHA = 0.7f;
constexpr float LIGHT_FADES_FOR = 0.3f;
constexpr float GROUND_FADE_SECONDS = 0.5f, REST_SECONDS = 1;
}  // namespace

void SummonerController::SetOriginalHealth(int health) {
    if (summoner) summoner->characterDetail.health = summoner->characterDetail.baseHealth = health;
}

// ---- mana

int SummonerController::Mana() { return summoner ? summoner->_mana : 0; }
int SummonerController::TotalMana() { return summoner ? summoner->_totalMana : 0; }

void SummonerController::Mana(int mana) {
    if (!summoner || summoner->_mana == mana) return;
    summoner->_mana = summoner->characterDetail.mana = mana;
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
    onMeansChanged(Means::More);
}

void SummonerController::DecrementMana(int amount, bool autoCloseSpellBook) {
    Mana(std::max(Mana() - amount, 0));
    onMeansChanged(autoCloseSpellBook ? Means::Less : Means::LessForNow);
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

void SummonerController::LevelUp_Summoner() {
    if (!CanUpgrade() || IsLevellingUp()) return;
    DecrementMana(ManaRequiredForLevelUp(*summoner->GetLevelUpSetting(Level() + 1), summoner));
    onLevelUp(summoner, LevelUpStep::Bought);
    summoner->Start(summoner->LevelUpShow());
}

Sequence SummonerController::LevelUpShow() {
    Hold levellingUp(this, life.isLevelUp);
    if (summonGround) summonGround->object->LocalPosition(vec3(0));
    const float circleTime = ShowClip(summonGround, "Magic Circle Upgrade"),
                lightTime = HitEffect("Summon Light", true);
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Upgrade");
    co_await Seconds(lightTime);

    Level(Level() + 1);
    StatUp(false);
    onLevelUp(this, LevelUpStep::Grown);
    co_await NextFrame();

    if (const int slots = Level() + SLOTS_BEFORE_LEVELS; slots <= MOST_SLOTS) {
        if (_summonWheelSprite) _summonWheelSprite->Play("magiccircle_" + std::to_string(slots));
        AddNewSummonSlot(1);
    }
    ChosenUnit(nullptr);
    ShowSummonWheel(LEVEL_WHEEL_ALPHA);
    onMeansChanged(Means::More);
    co_await Seconds(circleTime - lightTime);

    if (summonGround)
        Tween::Value(summonGround, 1, 0, GROUND_FADE_SECONDS, [this](float alpha) { summonGround->Alpha(alpha); });
    co_await Seconds(GROUND_FADE_SECONDS);

    Helper::SetActive(summonGround, false);
    if (summonGround) summonGround->Color({});
    co_await Seconds(REST_SECONDS);

    // Close the wheel, unless the player already uses it for something else.
    if ((!ChosenUnit() || ChosenUnit() == this) && !Intent::Current().HoldsCard()) ShowSummonWheel(0);
    co_await Seconds(LIGHT_FADES_FOR);
}

// ---- the sign that she can gain a level

void SummonerController::ShowUpgradableSign(bool isShow, bool isTween) {
    if (!summoner || !summoner->upgradableSign) return;
    Object* sign = summoner->upgradableSign->object;
    if (isShow) {
        Helper::SetActive(sign, true);
        ShowSummonWheel(SIGN_WHEEL_ALPHA);
        if (!Tween::IsTweening(sign)) {
            TweenOptions bob;
            bob.loopType = TweenType::pingPong;
            Helper::reposLocalZ(sign, SIGN_LOW);
            Tween::Value(
                sign, SIGN_LOW, SIGN_HIGH, SIGN_SECONDS, [sign](float z) { Helper::reposLocalZ(sign, z); }, bob);
        }
    } else {
        Tween::CancelAll(sign);
        if (sign->Active()) ShowSummonWheel(0);
        Helper::SetActive(sign, false);
    }
    ShowGlowAndRune(isShow, isTween);
}

void SummonerController::ShowGlowAndRune(bool isShow, bool isTween) {
    if (!summoner) return;
    const float alpha = isShow ? 1 : 0;
    for (::Sprite* light : {summoner->levelUpWheelGlow.Get(), summoner->levelUpWheelRune.Get()}) {
        if (!light) continue;
        Tween::CancelAll(light->object);
        if (isTween)
            Tween::Value(light->object, light->Alpha(), alpha, LIGHT_FADES_FOR,
                         [light](float value) { light->Alpha(value); });
        else
            light->Alpha(alpha);
    }
}
