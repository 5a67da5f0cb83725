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
constexpr float SLOWLY = 0.25f, SLOW_SECONDS = 0.9f;
constexpr float SHAKE = 5, SHAKE_SECONDS = 0.3f, SWING = 0.04f;
constexpr float TURNS_SECONDS = 0.8f, NEARER = 0.8f;
constexpr float FADES_FOR = 0.4f;  // as the boss does
constexpr float GOES_AWAY_FOR = 0.2f;
constexpr float HELPERS_RADIUS = 90, ONE_AFTER_THE_OTHER = 0.18f;

/// Slows the battle down while it exists. The destructor restores the normal speed, however the scene ends.
class SlowMotion {
public:
    SlowMotion() { Pace(SLOWLY); }
    SlowMotion(const SlowMotion&) = delete;
    SlowMotion& operator=(const SlowMotion&) = delete;
    ~SlowMotion() { Pace(1); }

private:
    static void Pace(float scale) {
        if (!GameController::IsActive()) return;
        GameController::gameController->assignedTimeScale = scale;
        if (!GameController::GameIsPaused()) Time::Scale(scale);
    }
};

/// Sets the opacity of a figure and of its words.
void Alpha(const Object* who, float alpha) {
    for (Sprite* sprite : who->AllBelow<Sprite>(Inactive::Include)) sprite->Alpha(alpha);
    for (UIWidget* words : who->AllBelow<UIWidget>(Inactive::Include)) words->Alpha(alpha);
}

void GoAway(Object* who) {
    Tween::Value(who, 1, 0, GOES_AWAY_FOR, [who](float alpha) {
        Alpha(who, alpha);
        if (alpha > 0) return;
        who->Active(false);
        Alpha(who, 1);  // the same object is used when he returns
    });
}

/// Whether another boss is still fighting. The camera must not turn away from him.
bool AnotherBossFights() {
    return std::ranges::any_of(EnemyController::activeEnemies.List(),
                               [](const EnemyController* it) { return it->IsBoss() && !it->IsDead(); });
}

/// Moves and zooms the camera in the same way, so that nothing beyond the edge of the ground becomes visible.
void LookAt(vec3 place, float size, float stay = 0) {
    Camera* camera = Camera::Main();
    if (!camera || !GameController::GameStarted() || SceneInfoController::isEndless()) return;
    TweenOptions way;
    way.ease = TweenType::easeOutQuad;
    const float before = camera->orthographicSize;
    MainController::UpdateCamOrthoSize(size);  // CameraFocusTo takes the limits from the new size
    GameController::CameraFocusTo(place, TURNS_SECONDS, way, stay);
    Tween::Value(camera->object, before, size, TURNS_SECONDS, &MainController::UpdateCamOrthoSize, way);
    MainController::UpdateCamOrthoSize(before);
}
}  // namespace

bool Farewell::SavesSummoner() { return isPlaying && !SceneInfoController::isEndless(); }

void Farewell::OnStarted() {
    if (auto* boss = object->Parent()->Get<EnemyController>())
        Helper::AddOnce(boss->OnDeadEventHandler, this, &Farewell::OnFallen);
}

void Farewell::OnFallen(Object* boss) {
    if (auto* group = boss->Get<GroupSpriteController>()) {
        if (SceneInfoController::isEndless() || AnotherBossFights())
            group->CachedSortingOrderController()->MoveToDrawnPosition();  // the battle goes on in front of the boss
        else
            group->DrawInFrontOfAll();
    }
    Stop(&Farewell::Play);
    Start(Play());
    if (!GameController::GameStarted()) return;
    Start(ShowTheBlow());
    if (!SceneInfoController::isEndless()) Start(HelpersGiveUp());
}

Sequence Farewell::Play() {
    std::optional<Hold> playing;
    if (GameController::GameStarted()) playing.emplace(isPlaying);
    const Camera* camera = Camera::Main();
    const float size = camera ? camera->orthographicSize : 0;
    const bool turnsToHim = !AnotherBossFights();
    if (turnsToHim) LookAt(object->Position(), size * NEARER, length - TURNS_SECONDS);
    TweenOptions atLast;
    atLast.delay = length - FADES_FOR;
    Tween::Value(
        this, 1, 0, FADES_FOR, [this](float alpha) { Alpha(object, alpha); }, atLast);
    float now = 0;
    for (const Cue& cue : cues) {
        if (cue.time > now) co_await Seconds(cue.time - now);
        now = std::max(now, cue.time);
        Do(cue);
    }
    co_await Seconds(length - now);
    for (Object* guest : object->Children()) guest->Active(false);
    Alpha(object, 1);
    if (turnsToHim) LookAt(SummonerController::summoner->object->Position(), size);
}

Sequence Farewell::ShowTheBlow() {
    const SlowMotion slow;
    if (CameraShake* camera = CameraShake::Instance()) Start(camera->ShakeTheCamera(SHAKE, SHAKE_SECONDS, SWING));
    co_await RealSeconds(SLOW_SECONDS);
}

Sequence Farewell::HelpersGiveUp() {
    for (const float end = Time::Now() + length; Time::Now() < end;) {
        co_await Seconds(ONE_AFTER_THE_OTHER);
        const auto near = EnemyController::GetActiveEnemies(object->Position(), HELPERS_RADIUS);
        const auto helper =
            std::ranges::find_if(near, [](EnemyController* it) { return !it->IsBoss() && !it->IsDead(); });
        if (helper != near.end()) (*helper)->DecrementHealth((*helper)->enemyDetail.health, nullptr, false);
    }
}

void Farewell::Do(const Cue& cue) const {
    if (!cue.sound.empty()) MainController::PlayAudio_SoundEffect(cue.sound);
    if (!cue.who) return;
    if (cue.clip.empty()) return GoAway(cue.who);
    cue.who->Active(true);
    if (cue.way > 0)
        Tween::MoveLocal(cue.who, cue.place, cue.way);
    else
        cue.who->LocalPosition(cue.place);
    if (auto* figure = cue.who->GetBelow<AnimatedSprite>(Inactive::Include)) figure->Play(cue.clip);
}
