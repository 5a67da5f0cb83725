#include "units/SummonerController.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/SliderController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/draw/Animator.h"

namespace {
constexpr float WIN_MUSIC_FADE_SECONDS = 0.5f;
constexpr float WIN_CHEER_SECONDS = 2;
constexpr float PAUSE_AFTER_DEFEAT_SECONDS = 1;
}  // namespace

/// Called in each frame. Updates the summoner's health bar, and ends the battle when she has no health left.
void SummonerController::CheckHealth() {
    if (SliderController* bar = HealthBarSlider()) bar->UpdateSlider(CurrentHealth(), OriginalHealth());
    if (CurrentHealth() > 0 || isDefeated) return;
    isDefeated = true;
    StopAll();
    Start(Defeated());
}

void SummonerController::InstantWin() {
    if (!summoner) return;
    summoner->winSequence.Stop();
    summoner->winSequence = summoner->Start(summoner->GameEnds());
}

/// Ends a won battle. The summoner and her living followers cheer. Then the player sees the result.
Sequence SummonerController::GameEnds() {
    // The player earns stars only once, even if a developer wins the same battle again.
    const bool isAlreadyOver = GameController::HasEnded();
    if (!isAlreadyOver) hasUnstoredStars = true;  // StoreStarsOfWin (below) stores the stars
    GameController::GameState(GameController::State::End);

    // All characters cheer.
    FullHealAllDirect();  // also hides the health bars
    Win();                // the summoner
    for (PlayerController* follower : enabledFollowers.All()) follower->Win();

    // The music fades out, unless the player has switched off all music. Then the sound of the victory follows.
    const bool isMusicOn = MainController::CanPlayMusic();
    if (isMusicOn) MainController::StopAudio_Music(WIN_MUSIC_FADE_SECONDS);
    co_await Seconds(WIN_MUSIC_FADE_SECONDS);
    MainController::PlayAudio_SoundEffect("SFX_Win");
    co_await Seconds(WIN_CHEER_SECONDS);

    StoreStarsOfWin();
    GameController::ReportResult(/*isWon=*/true);
}

/// Stores the stars of a won battle in the save slot, once. Called when the characters have cheered, and also whenever
/// the game is saved. So a player who leaves earlier keeps his stars.
void SummonerController::StoreStarsOfWin() {
    if (!std::exchange(hasUnstoredStars, false)) return;
    using StarCondition = SceneInfoData::StarScoreCondition::Type;
    // These two conditions for stars can only be checked at the end. A condition for the summoner's health does not
    // work yet, because GameEnds has already healed her. No stage has such a condition.
    PathPointController::CheckStarScoreConditions(StarCondition::SummonerHealth);
    PathPointController::CheckStarScoreConditions(StarCondition::EXP);
    GameController::SubmitStarScores();
}

/// Ends the battle with a defeat: the summoner falls, then the result is shown.
Sequence SummonerController::Defeated() {
    IsDead(true);
    CurrentState(State::None);
    ClearHandlingEnemies();  // she no longer fights anybody
    GameController::GameState(GameController::State::End);
    MainController::PlayAudio_SoundEffect("SFX_Unit_Death");
    if (Helper::ContainsAnim(figure, "Defeated")) {
        Helper::PlayOnce(figure, "Defeated");
        co_await Seconds(Helper::ClipLength(figure, "Defeated") + PAUSE_AFTER_DEFEAT_SECONDS);
    }
    GameController::ReportResult(/*isWon=*/false);
}
