#include "units/SummonerController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"

namespace {
constexpr float MUSIC_FADE_SECONDS = 0.5f;
constexpr float CHEERS_SECONDS = 2;
constexpr float AFTER_HER_FALL = 1;
}  // namespace

void SummonerController::CheckHealth() {
    if (SliderController* bar = HealthBarSlider()) bar->UpdateSlider(CurrentHealth(), OriginalHealth());
    if (CurrentHealth() > 0 || isDefeated) return;
    isDefeated = true;
    StopAll();
    Start(Defeated());
}

void SummonerController::InstantWin() {
    if (!summoner) return;
    summoner->victory.Stop();
    summoner->victory = summoner->Start(summoner->GameEnds());
}

Sequence SummonerController::GameEnds() {
    if (!GameController::HasEnded()) winIsToCount = true;
    GameController::GameState(GameController::State::End);
    FullHealAllDirect();
    Win();
    for (PlayerController* follower : enabledFollowers.All()) follower->Win();
    if (MainController::CanPlayMusic()) MainController::StopAudio_Music(MUSIC_FADE_SECONDS);
    co_await Seconds(MUSIC_FADE_SECONDS);

    MainController::PlayAudio_SoundEffect("SFX_Win");
    co_await Seconds(CHEERS_SECONDS);

    CountWin();
    GameController::ReportResult(true);
}

/// Counts the win, once. This happens after the cheers, or earlier if the game is saved, so that a player who leaves
/// before the result has won, too.
void SummonerController::CountWin() {
    if (!std::exchange(winIsToCount, false)) return;
    using Star = SceneInfoData::StarScoreCondition::Type;
    PathPointController::CheckStarScoreConditions(Star::SummonerHealth);
    PathPointController::CheckStarScoreConditions(Star::EXP);
    GameController::SubmitStarScores();
}

Sequence SummonerController::Defeated() {
    IsDead(true);
    CurrentState(State::None);
    ClearHandlingEnemies();
    GameController::GameState(GameController::State::End);
    MainController::PlayAudio_SoundEffect("SFX_Unit_Death");
    if (Helper::ContainsAnim(figure, "Defeated")) {
        Helper::PlayOnce(figure, "Defeated");
        co_await Seconds(Helper::ClipLength(figure, "Defeated") + AFTER_HER_FALL);
    }
    GameController::ReportResult(false);
}
