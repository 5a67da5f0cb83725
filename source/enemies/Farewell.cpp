#include "enemies/Farewell.h"

#include <optional>

#include "battlefield/CameraShake.h"
#include "battlefield/GameController.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SortingOrderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Camera.h"
#include "engine/interface/UIWidget.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(Farewell);

namespace {
constexpr float SLOW_MOTION_TIME_SCALE = 0.25f, SLOW_MOTION_SECONDS = 0.9f;
constexpr float CAMERA_SHAKE_INTENSITY = 5, CAMERA_SHAKE_SECONDS = 0.3f, SECONDS_PER_SWING = 0.04f;
constexpr float CAMERA_MOVE_SECONDS = 0.8f, ZOOM_FACTOR = 0.8f;
constexpr float ALL_FIGURES_FADE_SECONDS = 0.4f;  // at the end of the scene, together with the boss
constexpr float FIGURE_FADE_SECONDS = 0.2f;
constexpr float HELPERS_RADIUS = 90, SECONDS_BETWEEN_HELPER_DEATHS = 0.18f;

/// Slows the battle down while it exists. The destructor restores the normal speed, however the scene ends.
class SlowMotion {
public:
    SlowMotion() { SetTimeScale(SLOW_MOTION_TIME_SCALE); }
    SlowMotion(const SlowMotion&) = delete;
    SlowMotion& operator=(const SlowMotion&) = delete;
    ~SlowMotion() { SetTimeScale(1); }

private:
    static void SetTimeScale(float scale) {
        if (!GameController::IsActive()) return;
        GameController::gameController->assignedTimeScale = scale;
        if (!GameController::GameIsPaused()) Time::Scale(scale);
    }
};

/// Sets the opacity of a figure and of the text that it speaks.
void SetAlpha(const Object* figure, float alpha) {
    for (Sprite* sprite : figure->AllBelow<Sprite>(Inactive::Include)) sprite->Alpha(alpha);
    for (UIWidget* text : figure->AllBelow<UIWidget>(Inactive::Include)) text->Alpha(alpha);
}

/// Fades a figure out and deactivates it.
void FadeOutFigure(Object* figure) {
    Tween::Value(figure, 1, 0, FIGURE_FADE_SECONDS, [figure](float alpha) {
        SetAlpha(figure, alpha);
        if (alpha > 0) return;
        figure->Active(false);
        SetAlpha(figure, 1);  // for the next time that this figure appears
    });
}

/// Whether another boss is still fighting. In this case the camera must not move to the dead one.
bool IsAnotherBossFighting() {
    return std::ranges::any_of(EnemyController::activeEnemies.List(),
                               [](const EnemyController* enemy) { return enemy->IsBoss() && !enemy->IsDead(); });
}

/// Moves the camera smoothly to a position, and keeps it there for `staySeconds`. The camera also zooms on the way:
/// `newSize` is the new value of half the height of the view. Does nothing after the battle, or in endless battles.
void MoveCameraTo(vec3 position, float newSize, float staySeconds = 0) {
    Camera* camera = Camera::Main();
    if (!camera || !GameController::GameStarted() || SceneInfoController::isEndless()) return;

    TweenOptions tweenOptions;
    tweenOptions.ease = TweenType::easeOutQuad;
    const float oldSize = camera->orthographicSize;
    // The camera has the new size only until the end of this function, where it gets the old one back. After that, the
    // size changes smoothly.
    MainController::UpdateCamOrthoSize(newSize);
    GameController::CameraFocusTo(position, CAMERA_MOVE_SECONDS, tweenOptions, staySeconds);
    Tween::Value(camera->object, oldSize, newSize, CAMERA_MOVE_SECONDS, &MainController::UpdateCamOrthoSize,
                 tweenOptions);
    MainController::UpdateCamOrthoSize(oldSize);
}
}  // namespace

bool Farewell::ProtectsSummoner() { return isPlaying && !SceneInfoController::isEndless(); }

void Farewell::OnStarted() {
    if (auto* boss = object->Parent()->Get<EnemyController>())
        Helper::AddOnce(boss->OnDeadEventHandler, this, &Farewell::OnBossDefeated);
}

/// Starts the farewell, the scene that follows the death of a boss.
void Farewell::OnBossDefeated(Object* boss) {
    // In a crowd, a figure can be drawn a little beside its real position. Move the boss to where he is drawn. Unless
    // the battle goes on, also draw him in front of all others.
    if (auto* bossFigure = boss->Get<GroupSpriteController>()) {
        const bool battleGoesOn = SceneInfoController::isEndless() || IsAnotherBossFighting();
        if (battleGoesOn)
            bossFigure->CachedSortingOrderController()->MoveToDrawnPosition();
        else
            bossFigure->DrawInFrontOfAll();
    }

    Stop(&Farewell::Play);  // the scene of the boss's previous death may still be running
    Start(Play());
    const bool isBattleRunning = GameController::GameStarted();
    if (!isBattleRunning) return;
    Start(ShowSlowMotion());
    if (!SceneInfoController::isEndless()) Start(DefeatHelpers());
}

/// Plays the scene after the defeat of a boss, which takes `length` seconds. The camera moves to the boss, and other
/// figures appear beside him.
Sequence Farewell::Play() {
    // While `isPlaying` is true, the summoner cannot die, except in endless battles. The `Hold` makes the flag true,
    // and false again at the end of the scene. If the battle is already over, the summoner needs no protection.
    std::optional<Hold> protection;
    if (GameController::GameStarted()) protection.emplace(isPlaying);

    // Show the boss from nearby until the scene ends, unless the player must watch another boss.
    const Camera* camera = Camera::Main();
    const float normalSize = camera ? camera->orthographicSize : 0;
    const bool movesCameraToBoss = !IsAnotherBossFighting();
    if (movesCameraToBoss) {
        const vec3 bossPosition = object->Position();  // this object is attached to the boss
        const float staySeconds = length - CAMERA_MOVE_SECONDS;
        MoveCameraTo(bossPosition, normalSize * ZOOM_FACTOR, staySeconds);
    }

    // Let all figures fade out together at the end of the scene.
    TweenOptions fadeOptions;
    fadeOptions.delay = length - ALL_FIGURES_FADE_SECONDS;
    Tween::Value(
        this, 1, 0, ALL_FIGURES_FADE_SECONDS, [this](float alpha) { SetAlpha(object, alpha); }, fadeOptions);

    // Until then, the figures act one after another.
    float elapsed = 0;
    for (const Cue& cue : cues) {
        if (cue.time > elapsed) co_await Seconds(cue.time - elapsed);
        elapsed = std::max(elapsed, cue.time);
        Perform(cue);
    }
    co_await Seconds(length - elapsed);

    // Prepare the figures for the next scene, and return to the summoner.
    for (Object* figure : object->Children()) figure->Active(false);
    SetAlpha(object, 1);
    if (movesCameraToBoss) MoveCameraTo(SummonerController::summoner->object->Position(), normalSize);
}

/// Shows the boss's death in slow motion, with a shaking camera.
Sequence Farewell::ShowSlowMotion() {
    const SlowMotion slow;
    if (CameraShake* camera = CameraShake::Instance())
        Start(camera->ShakeTheCamera(CAMERA_SHAKE_INTENSITY, CAMERA_SHAKE_SECONDS, SECONDS_PER_SWING));
    co_await RealSeconds(SLOW_MOTION_SECONDS);
}

/// Kills the other enemies near the boss one after another.
Sequence Farewell::DefeatHelpers() {
    const float sceneEndTime = Time::Now() + length;
    while (Time::Now() < sceneEndTime) {
        co_await Seconds(SECONDS_BETWEEN_HELPER_DEATHS);
        const auto nearbyEnemies = EnemyController::GetActiveEnemies(object->Position(), HELPERS_RADIUS);
        const auto helper = std::ranges::find_if(
            nearbyEnemies, [](EnemyController* enemy) { return !enemy->IsBoss() && !enemy->IsDead(); });
        if (helper != nearbyEnemies.end())
            (*helper)->DecrementHealth((*helper)->enemyDetail.health, /*attacker=*/nullptr, /*isRangeAttack=*/false);
    }
}

/// Carries out one action of the scene: plays its sound, and lets its figure appear, move, play a clip or disappear.
void Farewell::Perform(const Cue& cue) const {
    if (!cue.sound.empty()) MainController::PlayAudio_SoundEffect(cue.sound);
    Object* figure = cue.who;
    if (!figure) return;
    const bool disappears = cue.clip.empty();  // an action without a clip is the exit of its figure
    if (disappears) return FadeOutFigure(figure);
    figure->Active(true);
    const float moveSeconds = cue.way;  // 0: the figure appears at its place without moving
    if (moveSeconds > 0)
        Tween::MoveLocal(figure, cue.place, moveSeconds);
    else
        figure->LocalPosition(cue.place);
    if (auto* sprite = figure->GetBelow<AnimatedSprite>(Inactive::Include)) sprite->Play(cue.clip);
}
