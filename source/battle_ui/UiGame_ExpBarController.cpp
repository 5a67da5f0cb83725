#include "battle_ui/UiGame_ExpBarController.h"

#include <cmath>

#include "battle_ui/UiHintController.h"
#include "battlefield/SceneInfoController.h"
#include "core/AddMaths.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/interface/Interface.h"
#include "engine/time/Tween.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiGame_ExpBarController);

namespace {
constexpr const char *REACHED_STAR_SPRITE = "starlevel_on", *UNREACHED_STAR_SPRITE = "starlevel_off",
                     *EXP_GAIN_SPRITE = "starlevel_barincrease", *EXP_LOSS_SPRITE = "starlevel_bardecrease";
constexpr float BAR_BACKGROUND_ALPHA = 0.5f;
constexpr float EXP_BAR_TWEEN_SECONDS = 0.3f;
constexpr float SECONDS_BEFORE_BAR_MOVES = 1.2f;
constexpr float Z_IN_FRONT_OF_BAR = -0.05f;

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

constexpr float BONUS_STAR_POP_SCALE = 1.3f, BONUS_STAR_POP_SECONDS = 0.1f, BONUS_STAR_STILL_SECONDS = 0.4f,
                BONUS_STAR_RISE_SECONDS = 0.3f;
constexpr float BONUS_STAR_START_HEIGHT = 50, BONUS_STAR_RISE_HEIGHT = 50;
// The sounds of the victory panel, but softer.
constexpr const char* STAR_SOUNDS[] = {"SFX_WinStar1", "SFX_WinStar2", "SFX_WinStar3"};
constexpr float STAR_SOUND_VOLUME = 0.5f;
}  // namespace

/// Prepares the empty bar, which will follow the summoner's experience.
void UiGame_ExpBarController::OnCreated() {
    uiExpBar = this;
    SummonerController::onExpChanged.Add(this, &UiGame_ExpBarController::OnExpChanged);
    EnemyController::onBonusExp.Add(&UiGame_ExpBarController::ShowAddExpStar);
    _panelComp = object->GetBelow<UIPanel>(Inactive::Include);
    background->Alpha(BAR_BACKGROUND_ALPHA);
    initBarLength = background->object->LocalScale().x;
    initBarPos = mainBar->object->LocalPosition();
    const vec3 size = mainBar->object->LocalScale();
    initBarScale = {0, size.y, size.z};   // the scale of an empty bar
    for (UISprite* star : addExpStars) {  // hidden until ShowAddExpStar lets one rise from an enemy
        star->Alpha(0);
        star->MakePixelPerfect();
        star->Enabled(false);
    }
    if (!addExpStars.empty()) addExpStarScale = addExpStars.front()->object->LocalScale();
    ForgetBattle();  // empties the bar
}
void UiGame_ExpBarController::OnExpChanged() {
    const int maxExp = SceneInfoController::MaxExpPoints();
    UpdateExpBar(maxExp > 0 ? static_cast<float>(SummonerController::EXP()) / static_cast<float>(maxExp) : 0);
}
void UiGame_ExpBarController::OnEnabled() { _panelComp->Enabled(true); }
void UiGame_ExpBarController::OnDisabled() {
    if (_panelComp) _panelComp->Enabled(false);
}

/// Empties the bar for the next battle. No star is reached any more.
void UiGame_ExpBarController::ForgetBattle() {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar) return;
    for (const UISprite* part : {bar->mainBar.Get(), bar->tempBar.Get()}) {
        Tween::CancelAll(part->object);
        part->object->LocalScale(bar->initBarScale);  // empty
    }
    // The bar is at 0, and no new value is waiting.
    bar->_mainExpValue = bar->_tempExpValue = bar->mainBuffer = 0;
    bar->nextExpValue.reset();
    bar->starScores = {};
    for (std::size_t i = 0; i < bar->starSprites.size(); ++i) bar->StarActivate(i, /*isReached=*/false);
    while (!bar->activeAddExpStars.empty()) bar->DisableAddExpStar(bar->activeAddExpStars.back().star);
}

void UiGame_ExpBarController::Show(bool isVisible) {
    if (uiExpBar) uiExpBar->Enabled(isVisible);
}
/// Returns the panel that contains the whole bar, so that a developer can hide it.
UIPanel* UiGame_ExpBarController::PanelComp() { return uiExpBar->_panelComp; }

// ---- the stars on the bar

/// Moves the three stars to these places on the bar, from 0 (start) to 1 (end). A star with the value 0 stays.
void UiGame_ExpBarController::SetStarValues(float value0, float value1, float value2) {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar || !bar->Enabled()) return;
    const float values[] = {value0, value1, value2};
    for (std::size_t i = 0; i < bar->starScores.size(); ++i) {
        bar->starScores[i].score = values[i];
        const float starX = bar->background->object->LocalPosition().x + bar->initBarLength * values[i];
        if (values[i] > 0) Helper::reposLocalX(bar->starSprites[i].holder, starX);
    }
}

/// Shows a star on the bar as reached or not reached. A star that has just been reached wobbles.
void UiGame_ExpBarController::StarActivate(std::size_t index, bool isReached) {
    const StarSprite& star = starSprites[index];
    starScores[index].activated = isReached;
    star.starSprite->spriteName = isReached ? REACHED_STAR_SPRITE : UNREACHED_STAR_SPRITE;
    star.glowSprite->object->Active(isReached);
    Tween::CancelAll(star.starContainer);
    Helper::rerotateZ(star.starContainer, 0);
    if (!isReached) return;
    MainController::PlayAudio_SoundEffect(STAR_SOUNDS[index], /*delaySeconds=*/0, STAR_SOUND_VOLUME);
    for (const Swing& swing : SWINGS)
        Tween::TurnZ(star.starContainer, swing.angle, swing.seconds, {.ease = swing.ease, .delay = swing.delay});
}

// ---- the bar

void UiGame_ExpBarController::UpdateExpBar(float value) {
    if (!uiExpBar || !uiExpBar->Enabled()) return;
    uiExpBar->nextExpValue = value;
    uiExpBar->CheckExpValueAddQueue();
}

/// Shows the value that is waiting, if any, unless the bar is still moving.
void UiGame_ExpBarController::CheckExpValueAddQueue() {
    if (!nextExpValue || Tween::IsTweening(mainBar->object) || Tween::IsTweening(tempBar->object)) return;
    const float value = *nextExpValue;
    nextExpValue.reset();
    MainExpValue(value);
}

/// Shows in two steps that the summoner's experience has changed to this value (0 to 1). At once, a mark (`tempBar`)
/// appears between the end of the bar and the new value. A moment later, TempExpValue moves the bar (`mainBar`) there.
void UiGame_ExpBarController::MainExpValue(float value) {
    if (value == _mainExpValue) return;
    _mainExpValue = value;
    mainBuffer = SECONDS_BEFORE_BAR_MOVES;  // OnFrame counts down

    Object* changeMark = tempBar->object;
    const vec3 barPosition = mainBar->object->LocalPosition();
    const float shownLength = mainBar->object->LocalScale().x, newLength = initBarLength * value;
    const float difference = newLength - shownLength;
    const bool isLoss = difference < 0;
    const float markZ = barPosition.z + (isLoss ? Z_IN_FRONT_OF_BAR : -Z_IN_FRONT_OF_BAR);
    changeMark->LocalPosition({barPosition.x + shownLength, barPosition.y, markZ});
    Helper::rerotateY(changeMark, isLoss ? 180 : 0);  // the mark for a loss extends to the left
    tempBar->spriteName = isLoss ? EXP_LOSS_SPRITE : EXP_GAIN_SPRITE;
    Tween::CancelAll(changeMark);
    Tween::ScaleX(changeMark, std::abs(difference), EXP_BAR_TWEEN_SECONDS);

    if (isLoss) UiHintController::ShowOnce("Hits on you cost stars. Keep friends in front of you.");
}

/// Moves the experience bar to a new value, from 0 (empty) to 1 (full). Until now, only a colored mark at the end of
/// the bar has shown the change. The mark disappears during the movement.
void UiGame_ExpBarController::TempExpValue(float value) {
    // Two names are misleading: `_tempExpValue` is the value of the bar, but `tempBar` is the mark.
    const float oldValue = _tempExpValue;
    if (value == oldValue) return;
    Object *bar = mainBar->object, *mark = tempBar->object;
    Tween::CancelAll(bar);
    Tween::CancelAll(mark);

    TweenOptions options;
    options.then = WhileAlive(this, &UiGame_ExpBarController::ResetTempBarScale);  // hides the mark at the end
    const auto drawBar = [this](float exp) { DrawBarAt(exp); };
    Tween::Value(bar, oldValue, value, EXP_BAR_TWEEN_SECONDS, drawBar, options);

    // A growing bar covers the mark. A shrinking bar does not, so the mark shrinks, too.
    const bool isShrinking = value < oldValue;
    if (isShrinking) {
        const float newEndOfBar = initBarPos.x + initBarLength * value;
        Tween::MoveLocalX(mark, newEndOfBar, EXP_BAR_TWEEN_SECONDS);
        Tween::ScaleX(mark, 0, EXP_BAR_TWEEN_SECONDS);
    }
    _tempExpValue = value;
}

void UiGame_ExpBarController::DrawBarAt(float value) {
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

/// Moves the bar when its time has come. Also keeps the rising stars at their places on the battlefield, because the
/// camera may move.
void UiGame_ExpBarController::OnFrame() {
    const bool isBarWaiting = mainBuffer > 0;  // only a mark shows the new value so far
    if (isBarWaiting) {
        mainBuffer -= Time::Delta();
        if (mainBuffer <= 0) TempExpValue(_mainExpValue);  // moves the bar
    } else {
        CheckExpValueAddQueue();  // shows the next value, if one is waiting and the bar no longer moves
    }
    for (const ActiveAddExpStar& star : activeAddExpStars) ReposStar(star);
}

// ---- stars that rise from enemies

/// Shows a star that rises from a group of enemies, because the player gets experience for calling the group early.
void UiGame_ExpBarController::ShowAddExpStar(vec3 enemyPosition) {
    UiGame_ExpBarController* bar = uiExpBar;
    if (!bar) return;
    const auto freeStar = std::ranges::find_if(bar->addExpStars, [](const auto& star) { return !star->Enabled(); });
    if (freeStar == bar->addExpStars.end()) return;
    UISprite* star = *freeStar;
    star->Enabled(true);
    star->Alpha(1);
    bar->activeAddExpStars.push_back({star, enemyPosition, Time::Now()});
    ReposStar(bar->activeAddExpStars.back());

    const vec3 size = bar->addExpStarScale;
    star->object->LocalScale(size);
    Tween::Scale(star->object, size * BONUS_STAR_POP_SCALE, BONUS_STAR_POP_SECONDS);
    Tween::Scale(star->object, size, BONUS_STAR_POP_SECONDS, {.delay = BONUS_STAR_POP_SECONDS});
    TweenOptions options{.delay = BONUS_STAR_STILL_SECONDS};
    options.then = WhileAlive(bar, &UiGame_ExpBarController::DisableAddExpStar, Ref(star));
    Helper::AlphaTween(star, 1, 0, BONUS_STAR_RISE_SECONDS, options);
}

/// Places a rising star above the point of the battlefield where it appeared, even if the camera moves.
void UiGame_ExpBarController::ReposStar(const ActiveAddExpStar& star) {
    const float risenPart = (Time::Now() - star.startTime - BONUS_STAR_STILL_SECONDS) / BONUS_STAR_RISE_SECONDS;
    const vec3 screenPosition = AddMaths::ToUiPos_IPAD(star.pivot, UISide::Center);
    star.star->object->LocalPosition(
        {screenPosition.x,
         screenPosition.y + BONUS_STAR_START_HEIGHT + BONUS_STAR_RISE_HEIGHT * std::clamp(risenPart, 0.0f, 1.0f), 0});
}

void UiGame_ExpBarController::DisableAddExpStar(Ref<UISprite> star) {
    Tween::CancelAll(star->object);
    star->Enabled(false);
    std::erase_if(activeAddExpStars, [&](const ActiveAddExpStar& active) { return active.star == star; });
}
