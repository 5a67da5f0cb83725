#include "menus/UiLevelDetailController.h"

#include "core/BlackScreenLoan.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "menus/MapScreen.h"
#include "menus/UiChallengePanel.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/SaveDataController.h"
#include "persistence/UnlockQueries.h"

DESCRIBED_BEHAVIOUR(UiLevelDetailController);

namespace {
constexpr AtlasPath DETAIL_ATLASES[] = {UiAtlasManager::LVL_SEL_UI_PATH};
constexpr float SECONDS_BEFORE_LOADING = 0.05f;
}  // namespace

/// Listens to the buttons, and hides the tooltip that explains why the challenge is locked.
void UiLevelDetailController::OnCreated() {
    uiLevelDetail = this;
    if (tooltipChallenge)
        for (UIWidget* widget : tooltipChallenge->AllBelow<UIWidget>(Inactive::Include))
            tooltipSprites_challenge.push_back(widget);
    ShowUIs(tooltipSprites_challenge, /*alpha=*/0);
    storyBtnX = btn_storyMode->object->LocalPosition().x;  // stored, because an endless level moves the button
    btn_exit->onButtonClick.Add(this, &UiLevelDetailController::OnBtnClick_Exit);
    btn_storyMode->onButtonClick.Add(this, &UiLevelDetailController::OnBtnClick_StoryMode);
    // This button needs `onButtonPress`, because the tooltip is visible for as long as the player holds the button.
    btn_challengeMode->onButtonPress.Add(this, &UiLevelDetailController::OnBtnPress_ChallengeMode);
    btn_difficulty->onButtonClick.Add(this, &UiLevelDetailController::OnBtnClick_Difficulty);
    btn_play->onButtonClick.Add(this, &UiLevelDetailController::OnBtnClick_Play);
}

void UiLevelDetailController::OnFrame() {
    if (Input::BackDown() && UiMenuController::PanelIsOpen(MenuPanel::Type::LevelDetail)) OnBtnClick_Exit();
}

bool UiLevelDetailController::TavernIsOpen() { return UiMenuController::PanelIsOpen(MenuPanel::Type::Tavern); }

// ---- opening

/// Opens the panel for a level that the player has selected on the map.
void UiLevelDetailController::Open() {
    if (!uiLevelDetail) return;
    uiLevelDetail->canSelectStory = uiLevelDetail->canSelectChallenge = uiLevelDetail->canChangeDifficulty = true;
    uiLevelDetail->questDifficulty = Difficulty::Easy;  // the lowest difficulty that the player can choose
    // The panel itself is still inactive, so the atlas manager runs the sequence.
    UiAtlasManager::Instance()->Start(uiLevelDetail->OpenSequence(Mode::Story, MainController::Difficulty()));
}

/// Opens the panel for a quest. The player cannot change the mode. He can choose any difficulty, except Easy in a quest
/// for Medium.
void UiLevelDetailController::Open(Mode mode, Difficulty difficulty) {
    if (!uiLevelDetail) return;
    uiLevelDetail->canSelectStory = mode == Mode::Story;
    uiLevelDetail->canSelectChallenge = mode == Mode::Challenge;

    // The player cannot choose a difficulty below `questDifficulty`. A quest for Hard does not set this limit, so he
    // can choose any difficulty there.
    const bool setsLimit = difficulty < Difficulty::Hard;
    if (setsLimit) uiLevelDetail->questDifficulty = difficulty;
    uiLevelDetail->canChangeDifficulty = setsLimit;  // despite its name, only tells whether there is a limit

    UiAtlasManager::Instance()->Start(uiLevelDetail->OpenSequence(mode, difficulty));
}

/// Loads the images of the panel, then opens it with this mode and difficulty.
Sequence UiLevelDetailController::OpenSequence(Mode mode, Difficulty difficulty) {
    Hold opening(this, &UiLevelDetailController::isOpening);  // `isOpening` is true until this function ends
    MainController::PlayAudio_SoundEffect_UI("SFX_Level_Select");
    co_await UiAtlasManager::LoadAtlases(DETAIL_ATLASES);

    uiContainer->LocalScale(vec3(MapScreen::START_SCALE));
    UiMenuController::OpenPanel(MenuPanel::Type::LevelDetail, /*shouldOpen=*/true, /*fadeDimScreen=*/false,
                                /*moveDimScreen=*/false);
    UiOpenCloseController::Open(uiContainer, vec3(1));  // the content grows to its full size

    // `BlackScreen` darkens everything behind the tavern. If this panel opens over the map, that layer is not needed.
    if (!TavernIsOpen()) UiMenuController::BlackScreen()->Alpha(0);
    // Show another dark layer directly behind this panel.
    BlackScreenLoan::ShowBlackScreenBehind(object, /*shouldShow=*/true);

    const std::string level = UiLevelCard::selectedScene;
    curLevelIsEndless = SaveDataController::LevelIsEndless(level);
    btn_challengeMode->Sprite()->Enabled(!curLevelIsEndless);  // an endless level has no challenge
    if (!curLevelIsEndless)
        Helper::ChangeSprite(btn_challengeMode->Sprite(),
                             IsChallengeModeUnlocked(level) ? "mode_challenge" : "mode_locked");

    SwitchToDifficultyAndMode(difficulty, mode);
}

bool UiLevelDetailController::IsChallengeModeUnlocked(const std::string& sceneName) {
    return ZemHelper::IsLevelComplete(sceneName);
}

// ---- closing: the content shrinks, then the step is called by name

void UiLevelDetailController::CloseAndCall(const char* onClosed) {
    UiOpenCloseController::Close(uiContainer, MapScreen::CLOSE_SECONDS, object, onClosed,
                                 /*fadeOutDimScreen=*/!TavernIsOpen());
}

/// Starts to close the panel. `Exit` is called when it has shrunk.
void UiLevelDetailController::OnBtnClick_Exit() {
    if (isExiting || isPlaying) return;  // the panel is closing already: to leave the level, or to play it
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CloseAndCall("Exit");
    // Slide the numbers of stars and coins back in, because the map is visible again.
    if (!TavernIsOpen()) UiLevelSelectController::ShowCurrencyContainers(/*shouldShow=*/true);
    BlackScreenLoan::ShowBlackScreenBehind(object, /*shouldShow=*/false);
    isExiting = true;
}

/// Called when the panel has shrunk. Closes it and returns to the map, or to the tavern if the panel lies over it.
void UiLevelDetailController::Exit() {
    UiAtlasManager::UnloadAtlases(DETAIL_ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::LevelDetail, /*shouldOpen=*/false);
    UiLevelSelectController::Open();            // does nothing while the tavern is open
    UiChallengePanel::DisableChallengePanel();  // the rules of the challenge, shown beside this panel
    UiLevelSelectController::ShowBackBtn(/*shouldShow=*/true, /*isAnimated=*/true);
    isExiting = false;
}

void UiLevelDetailController::OnBtnClick_Play() {
    if (isExiting || isPlaying) return;
    MainController::PlayAudio_SoundEffect_UI("SFX_Level_Start");
    CloseAndCall("Play");
    isPlaying = true;
}

/// Called when the panel has shrunk. Closes the panel, and starts the selected level after a short pause.
void UiLevelDetailController::Play() {
    UiMenuController::OpenPanel(MenuPanel::Type::LevelDetail, /*shouldOpen=*/false);
    // Free the memory of the level pictures.
    cachedTextures.clear();
    levelImage->texture = nullptr;

    const auto startLevel = [this] {
        isPlaying = false;
        UiLevelSelectController::WorldMapUiIsOpen(false);  // so that the map opens anew after the battle
        UiLevelSelectController::LoadSelectedScene();
    };
    CallLater(startLevel, RealSeconds(SECONDS_BEFORE_LOADING));

    // The map is in front again, unless the tavern is open. So slide the map's numbers of stars and coins back in.
    if (!TavernIsOpen()) UiLevelSelectController::ShowCurrencyContainers(/*shouldShow=*/true);

    // Free the images of this panel and of the map. This takes effect after a delay.
    UiAtlasManager::UnloadAtlases(DETAIL_ATLASES);
    UiLevelSelectController::UnloadAssets();
}
