#include "battle_ui/UiGame_ExpBarController.h"

#include <cmath>

#include "battle_ui/UiHintController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/Instant.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiGame_ExpBarController);

namespace {
constexpr const char *STAR_ON = "starlevel_on", *STAR_OFF = "starlevel_off", *INCREASE = "starlevel_barincrease",
                     *DECREASE = "starlevel_bardecrease";
constexpr float GROUND_ALPHA = 0.5f;
constexpr float BAR_TIME = 0.3f;
constexpr float CATCH_UP_AFTER = 1.2f;
constexpr float NEARER = -0.05f;

/// One movement of a star that has just been reached.
struct Swing {
    float angle, seconds, delay;
    TweenType ease = TweenType::easeInOutQuad;
};
constexpr Swing SWINGS[] = {{-35, 0.3f, 0, TweenType::easeOutQuad},
                            {35, 0.4f, 0.3f},
                            {-15, 0.3f, 0.7f},
                            {10, 0.3f, 1},
                            {-5, 0.2f, 1.3f},
                            {2, 0.2f, 1.5f},
                            {0, 0.2f, 1.7f}};

constexpr float STAR_POP = 1.3f, STAR_POP_TIME = 0.1f, STAR_STAYS = 0.4f, STAR_RISE_TIME = 0.3f;
constexpr float STAR_ABOVE = 50, STAR_RISES = 50;
// The sounds of the victory panel, but softer.
constexpr const char* STAR_SOUNDS[] = {"SFX_WinStar1", "SFX_WinStar2", "SFX_WinStar3"};
constexpr float STAR_VOLUME = 0.5f;
}  // namespace

void UiGame_ExpBarController::OnCreated() {
    uiExpBar = this;
    SummonerController::onExpChanged.Add(this, &UiGame_ExpBarController::OnExpChanged);
    EnemyController::onBonusExp.Add(&UiGame_ExpBarController::ShowAddExpStar);
    _panelComp = object->GetBelow<UIPanel>(Inactive::Include);
    background->Alpha(GROUND_ALPHA);
    initBarLength = background->object->LocalScale().x;
    initBarPos = mainBar->object->LocalPosition();
    const vec3 size = mainBar->object->LocalScale();
    initBarScale = {0, size.y, size.z};
    for (UISprite* star : addExpStars) {
        star->Alpha(0);
        star->MakePixelPerfect();
        star->Enabled(false);
    }
    if (!addExpStars.empty()) addExpStarScale = addExpStars.front()->object->LocalScale();
    ForgetBattle();
}
void UiGame_ExpBarController::OnExpChanged() {
    const int most = SceneInfoController::MaxExpPoints();
    UpdateExpBar(most > 0 ? static_cast<float>(SummonerController::EXP()) / static_cast<float>(most) : 0);
}
void UiGame_ExpBarController::OnEnabled() { _panelComp->Enabled(true); }
void UiGame_ExpBarController::OnDisabled() {
    if (_panelComp) _panelComp->Enabled(false);
}

void UiGame_ExpBarController::ForgetBattle() {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar) return;
    for (const UISprite* part : {bar->mainBar.Get(), bar->tempBar.Get()}) {
        Tween::CancelAll(part->object);
        part->object->LocalScale(bar->initBarScale);
    }
    bar->_mainExpValue = bar->_tempExpValue = bar->mainBuffer = 0;
    bar->nextExpValue.reset();
    bar->starScores = {};
    for (std::size_t i = 0; i < bar->starSprites.size(); ++i) bar->StarActivate(i, false);
    while (!bar->activeAddExpStars.empty()) bar->DisableAddExpStar(bar->activeAddExpStars.back().star);
}

void UiGame_ExpBarController::Show(bool isShow) {
    if (uiExpBar) uiExpBar->Enabled(isShow);
}
UIPanel* UiGame_ExpBarController::PanelComp() { return uiExpBar->_panelComp; }

// ---- the stars on the bar

void UiGame_ExpBarController::SetStarValues(float value0, float value1, float value2) {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar || !bar->Enabled()) return;
    const float values[] = {value0, value1, value2};
    for (std::size_t i = 0; i < bar->starScores.size(); ++i) {
        bar->starScores[i].score = values[i];
        const float place = bar->background->object->LocalPosition().x + bar->initBarLength * values[i];
        if (values[i] > 0) Helper::reposLocalX(bar->starSprites[i].holder, place);
    }
}

void UiGame_ExpBarController::StarActivate(std::size_t index, bool isOn) {
    const StarSprite& star = starSprites[index];
    starScores[index].activated = isOn;
    star.starSprite->spriteName = isOn ? STAR_ON : STAR_OFF;
    star.glowSprite->object->Active(isOn);
    Tween::CancelAll(star.starContainer);
    Helper::rerotateZ(star.starContainer, 0);
    if (!isOn) return;
    MainController::PlayAudio_SoundEffect(STAR_SOUNDS[index], 0, STAR_VOLUME);
    for (const Swing& swing : SWINGS)
        Tween::TurnZ(star.starContainer, swing.angle, swing.seconds, Instant::Hash(swing.ease, swing.delay));
}

// ---- the bar

void UiGame_ExpBarController::UpdateExpBar(float value) {
    if (!uiExpBar || !uiExpBar->Enabled()) return;
    uiExpBar->nextExpValue = value;
    uiExpBar->CheckExpValueAddQueue();
}

void UiGame_ExpBarController::CheckExpValueAddQueue() {
    if (!nextExpValue || Tween::IsTweening(mainBar->object) || Tween::IsTweening(tempBar->object)) return;
    const float value = *nextExpValue;
    nextExpValue.reset();
    MainExpValue(value);
}

/// Marks the difference at the end of the bar.
void UiGame_ExpBarController::MainExpValue(float value) {
    if (value == _mainExpValue) return;
    _mainExpValue = value;
    mainBuffer = CATCH_UP_AFTER;

    Object* change = tempBar->object;
    const vec3 bar = mainBar->object->LocalPosition();
    const float length = mainBar->object->LocalScale().x, difference = initBarLength * value - length;
    // A gain lies behind the bar, which then grows over it. A loss lies in front of the bar.
    change->LocalPosition({bar.x + length, bar.y, bar.z + (difference < 0 ? NEARER : -NEARER)});
    Helper::rerotateY(change, difference < 0 ? 180 : 0);
    tempBar->spriteName = difference < 0 ? DECREASE : INCREASE;
    Tween::CancelAll(change);
    Tween::ScaleX(change, std::abs(difference), BAR_TIME);
    if (difference < 0) UiHintController::Remind("Hits on you cost stars. Keep friends in front of you.");
}

/// Moves the bar to the new value.
void UiGame_ExpBarController::TempExpValue(float value) {
    if (value == _tempExpValue) return;
    Tween::CancelAll(mainBar->object);
    Tween::CancelAll(tempBar->object);
    TweenOptions options;
    options.then = WhileAlive(this, &UiGame_ExpBarController::ResetTempBarScale);
    const auto step = [this](float exp) { ShowExp(exp); };
    Tween::Value(mainBar->object, _tempExpValue, value, BAR_TIME, step, options);
    if (value < _tempExpValue) {
        Tween::MoveLocalX(tempBar->object, initBarPos.x + initBarLength * value, BAR_TIME);
        Tween::ScaleX(tempBar->object, 0, BAR_TIME);
    }
    _tempExpValue = value;
}

void UiGame_ExpBarController::ShowExp(float value) {
    Helper::rescaleX(mainBar->object, initBarLength * value);
    for (std::size_t i = 0; i < starScores.size(); ++i) {
        const bool isReached = starScores[i].score <= value;
        if (isReached != starScores[i].activated) StarActivate(i, isReached);
    }
}

void UiGame_ExpBarController::ResetTempBarScale() {
    tempBar->object->LocalScale(initBarScale);
    CheckExpValueAddQueue();
}

void UiGame_ExpBarController::OnFrame() {
    if (mainBuffer > 0) {
        mainBuffer -= Time::Delta();
        if (mainBuffer <= 0) TempExpValue(_mainExpValue);
    } else {
        CheckExpValueAddQueue();  // the bar reaches the last value first
    }
    for (const ActiveAddExpStar& star : activeAddExpStars) ReposStar(star);
}

// ---- stars that rise from enemies

void UiGame_ExpBarController::ShowAddExpStar(vec3 pivot) {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar) return;
    const auto free = std::ranges::find_if(bar->addExpStars, [](const auto& star) { return !star->Enabled(); });
    if (free == bar->addExpStars.end()) return;
    UISprite* star = *free;
    star->Enabled(true);
    star->Alpha(1);
    bar->activeAddExpStars.push_back({star, pivot, Time::Now()});
    ReposStar(bar->activeAddExpStars.back());

    const vec3 size = bar->addExpStarScale;
    star->object->LocalScale(size);
    Tween::Scale(star->object, size * STAR_POP, STAR_POP_TIME);
    Tween::Scale(star->object, size, STAR_POP_TIME, Instant::Hash(STAR_POP_TIME));
    TweenOptions options = Instant::Hash(STAR_STAYS);
    options.then = WhileAlive(bar, &UiGame_ExpBarController::DisableAddExpStar, Ref(star));
    Helper::AlphaTween(star, 1, 0, STAR_RISE_TIME, options);
}

void UiGame_ExpBarController::ReposStar(const ActiveAddExpStar& star) {
    const float rises = (Time::Now() - star.since - STAR_STAYS) / STAR_RISE_TIME;
    const vec3 place = AddMaths::ToUiPos_IPAD(star.pivot, UISide::Center);
    star.star->object->LocalPosition({place.x, place.y + STAR_ABOVE + STAR_RISES * std::clamp(rises, 0.0f, 1.0f), 0});
}

void UiGame_ExpBarController::DisableAddExpStar(Ref<UISprite> star) {
    Tween::CancelAll(star->object);
    star->Enabled(false);
    std::erase_if(activeAddExpStars, [&](const ActiveAddExpStar& active) { return active.star == star; });
}
