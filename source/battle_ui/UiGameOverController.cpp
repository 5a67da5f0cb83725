#include "battle_ui/UiGameOverController.h"

#include <algorithm>
#include <iterator>

#include "battle_ui/BattleOpening.h"
#include "battle_ui/UiDefeatedController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiVictoryController.h"
#include "battlefield/AnalyticsObserver.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Advice.h"
#include "core/BlockInputScreen.h"
#include "core/CachedSpriteTextureManager.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiKitButtonController.h"
#include "engine/data/Text.h"
#include "engine/interface/Interface.h"
#include "engine/sound/Sound.h"
#include "engine/time/Tween.h"
#include "persistence/SaveDataController.h"
#include "records/GameData.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(UiGameOverController);

namespace {
constexpr float MUSIC_FADE_SECONDS = 0.5f, DEFEAT_MUSIC_DELAY_SECONDS = 0.5f;
constexpr float RESULT_SHRINK_SECONDS = 0.3f;
constexpr float COMIC_DELAY_SECONDS = 0.5f;
constexpr int LOADING_SCREEN_FRAMES = 30;  // before and after the loading

/// Covers the screen while textures are loaded, and blocks all touches. Both end when it is destroyed.
class LoadingScreen {
public:
    LoadingScreen() {
        if (blocker_) blocker_->CustomActivate(/*showLoadingSprite=*/false, SwitchAtlasPanel::AtlasType::None);
    }
    LoadingScreen(const LoadingScreen&) = delete;
    LoadingScreen& operator=(const LoadingScreen&) = delete;
    ~LoadingScreen() {
        if (blocker_) blocker_->CustomDeActivate();
    }

private:
    Ref<BlockInputScreen> blocker_ = BlockInputScreen::blockInputScreens.First();
};

void EndBattleMusic() {
    if (MainController::CanPlayMusic()) MainController::StopAudio_Music(MUSIC_FADE_SECONDS);
}

/// Whether a tip can help the player in the next try. It must not recommend the difficulty that he has just played, nor
/// units or skills that he cannot use.
bool IsUsefulTip(const std::string& tip) {
    const bool namesPlayedDifficulty = tip.find(ToText(MainController::Difficulty())) != tip.npos;
    if (namesPlayedDifficulty) return false;

    static constexpr ComponentType SKILLS[] = {ComponentType::Regen, ComponentType::Starfall, ComponentType::Trap};
    const std::string lowerCaseTip = Text::Lower(tip);
    const bool areSkillsAllowed = std::ranges::all_of(SKILLS, [&](ComponentType skill) {
        const bool isNamed = lowerCaseTip.find(Text::Lower(ToText(skill))) != lowerCaseTip.npos;
        return !isNamed || Helper::Contains(SceneInfoController::GetAllowableSkills(), skill);
    });
    const auto isAvailable = [](PlayerClassType unit) {
        return SceneInfoController::IsAllowed(unit) && SaveDataController::UnitIsUnlocked(unit);
    };
    return areSkillsAllowed && Advice::NamesOnlyAvailableUnits(tip, isAvailable);
}

void WriteDifficulty(UILabel* label) {
    label->Enabled(true);
    label->text =
        LocalizationManager::GetLocalizedText(DisplayName(MainController::Difficulty()), Helper::Style::Upper);
}
}  // namespace

/// Hides both result panels until a battle ends, and connects their buttons.
void UiGameOverController::OnCreated() {
    uiGameOver = this;
    GameController::onResult.Add(this, &UiGameOverController::OnBattleResult);
    GameController::onStateChanged.Add(this, &UiGameOverController::OnBattleStateChanged);
    winUiContainer->Active(false);
    loseUiContainer->Active(false);
    winUiGameModeLabel->Enabled(false);
    loseUiGameModeLabel->Enabled(false);
    for (auto& button : {winUiRestartBtn, loseUiRestartBtn})
        button->onButtonClick.Add(this, &UiGameOverController::OnRestartBtnClick);
    for (auto& button : {winUiQuitBtn, loseUiQuitBtn})
        button->onButtonClick.Add(this, &UiGameOverController::OnQuitBtnClick);
}

// ---- result

/// Loads the images of the result panel early, while the summoner still cheers or falls. They have a texture of their
/// own, which its atlas loads on first use.
void UiGameOverController::OnBattleStateChanged(GameController::State state) {
    const UIPanel* panel = object->Get<UIPanel>();
    if (state != GameController::State::End || !panel || !panel->atlas) return;
    const UIAtlas::FoundSprite ribbon = panel->atlas->Find("victory_ribbon");
    if (ribbon.sprite) ribbon.atlas->Page(ribbon.sprite->page);
}

void UiGameOverController::Victory() {
    if (uiGameOver) uiGameOver->Init(GameOverState::Victory);
}
void UiGameOverController::Defeated() {
    if (uiGameOver) uiGameOver->Init(GameOverState::Defeated);
}

/// Darkens the battle and opens the panel that shows its result.
void UiGameOverController::Init(GameOverState state) {
    GameController::AllowCameraMove(false);
    UiGameController::BlackScreenFadeIn();
    UiGameController::OpenPanelOverlay(Panel::PanelType::GameOver, /*isOpen=*/true, /*resetPosition=*/true);

    const bool isWon = state == GameOverState::Victory;
    using Result = AnalyticsObserver::GameResult;
    AnalyticsObserver::SendGameEndEvent(isWon ? Result::Win : Result::Lost);
    for (Object* container : {winUiContainer.Get(), loseUiContainer.Get()}) {
        Tween::CancelAll(container);
        container->LocalScale(vec3{1});  // it has shrunk to nothing when it was closed last time
    }
    winUiContainer->Active(isWon);
    loseUiContainer->Active(!isWon);
    if (isWon) {
        UiVictoryController::Init();
        PlayVictoryMusic();
    } else {
        UiDefeatedController::Init();
        ShowTipOrScore();
        PlayDefeatMusic();
    }
}

void UiGameOverController::PlayVictoryMusic() {
    EndBattleMusic();  // in the endless level the music is still playing
    MainController::PlayAudio_SoundEffect_UI("SFX_Win_Panel");
}

void UiGameOverController::PlayDefeatMusic() {
    EndBattleMusic();
    MainController::PlayAudio_SoundEffect_UI("SFX_Defeat_Panel");
    CallLater([] { MainController::PlayAudio_SoundEffect_UI("SFX_Defeat"); }, DEFEAT_MUSIC_DELAY_SECONDS);
}

void UiGameOverController::SetVictoryModeLabel() { WriteDifficulty(uiGameOver->winUiGameModeLabel); }
void UiGameOverController::SetLoseModeLabel() { WriteDifficulty(uiGameOver->loseUiGameModeLabel); }

/// Shows a random tip after a defeat.
void UiGameOverController::ShowTipOrScore() {
    if (SceneInfoController::isEndless()) {  // does not happen, because an endless battle always counts as won
        const EndlessModeHandler* endless = EndlessModeHandler::Instance();
        loseUiTipsLabel->text = std::to_string(endless ? endless->TotalScore() : 0);
        return;
    }

    const GameData* data = MainController::GameData();
    std::vector<std::string> usefulTips;
    if (data && data->gameSettings)
        std::ranges::copy_if(data->gameSettings->gameOverTips, std::back_inserter(usefulTips), &IsUsefulTip);
    loseUiTipsLabel->text = usefulTips.empty() ? "Tip Here" : Localized(Chance::OneOf(usefulTips));
}

// ---- leaving the battle

void UiGameOverController::OnRestartBtnClick() {
    CloseResultPanel(&UiGameOverController::ComicCheckRestart, &UiGameOverController::Restart);
}
void UiGameOverController::OnQuitBtnClick() {
    CloseResultPanel(&UiGameOverController::ComicCheck, &UiGameOverController::Quit);
}

/// Closes the result panel, and then runs `afterVictory` or `afterDefeat`.
void UiGameOverController::CloseResultPanel(ExitStep afterVictory, ExitStep afterDefeat) {
    const bool isWon = winUiContainer->Active();
    Object* container = isWon ? winUiContainer : loseUiContainer;
    const bool isClosingAlready = Tween::IsTweening(container);
    if (isClosingAlready) return;

    // Ends the sounds of the panel, also those that have not started yet.
    CancelCalls();
    Sound::StopAll(MUSIC_FADE_SECONDS);
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (isWon) UiVictoryController::Close();

    TweenOptions realTimeOptions{.ease = TweenType::easeInQuint, .isRealTime = true};
    realTimeOptions.then = WhileAlive(this, isWon ? afterVictory : afterDefeat);
    Tween::Scale(container, vec3{0}, RESULT_SHRINK_SECONDS, realTimeOptions);
}

/// Called when the player leaves a battle that he has won. Shows the comic that belongs to the end of this battle, if
/// there is one. Then calls `afterComic`.
Sequence UiGameOverController::ShowEndComic(ExitStep afterComic) {
    const auto currentPoint = SummonerController::CurPathPoint();
    const std::string comic = currentPoint ? currentPoint->comic : "";
    if (comic.empty()) {
        (this->*afterComic)();
        co_return;
    }

    // If the last point of the path has a comic, the textures for it must be loaded first.
    const auto lastPoint = SceneInfoController::EndPoint();
    const bool isComicOfLastPoint = lastPoint && !lastPoint->comic.empty();
    if (isComicOfLastPoint) co_await LoadEndComicTextures();

    const bool hasOpened = BattleOpening::ShowComic(comic, /*onDone=*/WhileAlive(this, afterComic));
    if (hasOpened)
        UiGameController::OpenPanelOverlay(Panel::PanelType::Main, /*isOpen=*/false);
    else
        (this->*afterComic)();
}

/// Loads the textures of all comics that follow a victory, behind a loading screen. Frees those of the characters
/// first, because memory is short.
Sequence UiGameOverController::LoadEndComicTextures() {
    co_await Seconds(COMIC_DELAY_SECONDS);
    const LoadingScreen loadingScreen;
    // The pauses before and after the loading give the player time to see the loading screen.
    for (int i = 0; i < LOADING_SCREEN_FRAMES; ++i) co_await EndOfFrame();

    if (auto* spriteTextures = CachedSpriteTextureManager::Instance()) spriteTextures->ReleaseMemory();
    if (auto* textures = TextureResourceManager::Instance()) {
        co_await textures->LoadTexture("Atlas/Comic_ED/Comic_ED1");
        co_await textures->LoadTexture("Atlas/Comic_ED/Comic_ED2");
    }
    for (int i = 0; i < LOADING_SCREEN_FRAMES; ++i) co_await EndOfFrame();
}

void UiGameOverController::Restart() {
    GameController::Restart();
    DisableAll();
}
void UiGameOverController::Quit() {
    GameController::Quit();
    DisableAll();
}
void UiGameOverController::DisableAll() {
    winUiContainer->Active(false);
    loseUiContainer->Active(false);
}
