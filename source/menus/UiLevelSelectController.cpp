#include "menus/UiLevelSelectController.h"

#include "battlefield/AnimEventController.h"
#include "battlefield/GameController.h"
#include "core/BatchUIButtonColor.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/ParticleHandler.h"
#include "core/UiAtlasManager.h"
#include "core/UiKitButtonController.h"
#include "core/UiMenuController.h"
#include "core/ZemHelper.h"
#include "engine/draw/Animator.h"
#include "engine/input/Input.h"
#include "engine/interface/Interface.h"
#include "menus/AchievementHandler.h"
#include "menus/AchievementPanel.h"
#include "menus/MenuController.h"
#include "menus/TavernPanel.h"
#include "menus/TutLevelSelectController.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelDetailController.h"
#include "menus/UiMainCollectionController.h"
#include "menus/UiUpgradeController.h"
#include "menus/UiWorldMapDrag.h"
#include "menus/UiWorldMapEntity.h"
#include "menus/UpgradeFacilityManager.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "persistence/UnlockQueries.h"

DESCRIBED_BEHAVIOUR(UiLevelSelectController);

namespace {
constexpr AtlasPath MAP_ATLASES[] = {
    UiAtlasManager::GENERIC_WORLD_MAP_PATH, UiAtlasManager::WORLD_MAP_BG, UiAtlasManager::SHARED_BG,
    UiAtlasManager::COLLECTION_UI_PATH,     UiAtlasManager::UI_INFO_PATH, UiAtlasManager::BATTLE_GUIDE};
constexpr float HIDDEN_PARTICLES_Y = 10000;
constexpr float SECONDS_BEFORE_MAP_BUTTONS_APPEAR = 2;
constexpr float MUSIC_FADE_SECONDS = 0.5f;
constexpr const char* GO_TO_TITLE_CALL = "Menu_GoToSlotSelect";
constexpr const char* ENDLESS_LEVEL = "Level 15";

void SetLevelUnlocked(const char* level, bool isUnlocked) {
    using namespace Progress;
    if (SceneProgress* progress = SaveDataController::GetSceneProgress(level, Difficulty::Easy, Mode::Story))
        progress->isUnlocked = isUnlocked;
}

void HideParticles(ParticleHandler* particles) {
    if (!particles) return;
    particles->Enabled(false);
    Helper::reposLocalY(particles->object, HIDDEN_PARTICLES_Y);
}
}  // namespace

/// Finds the cards and trails on the map, and hides everything that is not needed yet.
void UiLevelSelectController::OnCreated() {
    uiLevelSelect = this;
    ListenToButtons();
    if (levelCardsContainer)
        for (UiLevelCard* card : levelCardsContainer->AllBelow<UiLevelCard>(Inactive::Include))
            levelCards.push_back(card);
    if (mapTrailsContainer)
        for (AnimatedSprite* trail : mapTrailsContainer->AllBelow<AnimatedSprite>(Inactive::Include)) {
            mapTrails.push_back(trail);
            trail->object->Active(false);
        }
    ShowBackBtn(/*shouldShow=*/false, /*isAnimated=*/false);
    HideParticles(_cardUnlockedParticle);  // never shown, but a layout may contain this effect
    // Hide the sparkle effects until the card of a new level needs one.
    for (ParticleHandler* particles : cardUnlockParticles) HideParticles(particles);
    for (UIPanel* badge : Badges()) SetBadgeOriginToCentre(badge);
}

void UiLevelSelectController::OnStarted() {
    auto* purse = BaseResourceManager::Instance();
    if (!purse) return;
    purse->StarsChangedEventHandler.Add(this, &UiLevelSelectController::OnStarsChanged);
    purse->OnCoinChangedEventHandler.Add(this, &UiLevelSelectController::OnCoinsChanged);
}

/// Called when the map closes. Hides the cards of the levels, and forgets what the map still had to show.
void UiLevelSelectController::OnDisabled() {
    HideLevelCards();
    _isPlayingCardAnim = _isPlayingStarAnim = _hasLevelCardAnim = false;

    // The map no longer has to show what the last battle has changed: new levels, and the end of the story.
    UiLevelCard::newLevelCards.clear();
    SaveDataController::NewLevelUnlocked(false);
    SaveDataController::gameIsJustCompleted(false);

    UiWorldMapDrag::CancelTweenRequest();  // stops the map if it is still scrolling
}

void UiLevelSelectController::ListenToButtons() {
    upgradeBtn->onButtonClick.Add(this, &UiLevelSelectController::OnUpgradeBtnClick);
    collectionBtn->onButtonClick.Add(this, &UiLevelSelectController::OnCollectionBtnClick);
    achievementBtn->onButtonClick.Add(this, &UiLevelSelectController::OnAchievementBtnClick);
    tavernBtn->onButtonClick.Add(this, &UiLevelSelectController::OnTavernBtnClick);
    musicBtn->onButtonClick.Add(this, &UiLevelSelectController::OnMusicBtnClick);
    sfxBtn->onButtonClick.Add(this, &UiLevelSelectController::OnSfxBtnClick);
    backBtn->onButtonClick.Add(this, &UiLevelSelectController::OnBackBtnClick);
}

void UiLevelSelectController::OnFrame() {
    if (Input::BackDown() && UiMenuController::OpenedPanelAmt() == 1 && !Scene::Find("book_credit_panel"))
        OnBackBtnClick();
}

// ---- opening

/// Opens the map, or returns to it when another screen has closed.
void UiLevelSelectController::Open() {
    if (!uiLevelSelect) return;
    const bool isOtherScreenOpen = UiMenuController::OpenedPanelAmt() > 1;  // the map itself counts as one panel
    if (isOtherScreenOpen) return;

    // `WorldMapUiIsOpen` means that a screen is open over the map. This value is still true when the screen has just
    // closed.
    const bool returnsFromOtherScreen = WorldMapUiIsOpen();
    if (!returnsFromOtherScreen) {
        uiLevelSelect->HideUnlockParticles();
        AnimEventController::Init("World Map");            // selects the scripted scenes of the map
        SaveDataController::CheckHardcodedAchievements();  // updates achievements for won levels
    }
    MainController::GameIsSaved(false);  // the next battle will have a new result to save
    // The map may still be inactive, so the atlas manager runs the sequence.
    UiAtlasManager::Instance()->Start(uiLevelSelect->OpenSequence());
}

void UiLevelSelectController::HideUnlockParticles() {
    for (ParticleHandler* particles : cardUnlockParticles) {
        if (particles) particles->object->Parent(object, Transform::KeepLocal);
        HideParticles(particles);
    }
    HideParticles(_cardUnlockedParticle);
}

Sequence UiLevelSelectController::OpenSequence() {
    co_await UiAtlasManager::LoadAtlases(MAP_ATLASES);

    MainController::Difficulty(UiLevelDetailController::OriDifficulty());
    UiMenuController::OpenPanel(MenuPanel::Type::LevelSelect, /*shouldOpen=*/true);
    AnimEventController::ActivateAnimEvent("World Map");

    bool shouldShowFeatureBtns = false;
    if (_currentState != State::LevelSelect) {
        ShowBackBtn(/*shouldShow=*/false, /*isAnimated=*/false);
        shouldShowFeatureBtns = true;
        TutLevelSelectController::HideBtns();
        CurrentState(State::LevelSelect);
    }
    if (const SaveSlot* slot = SaveDataController::ActiveSaveSlot())
        UpgradeFacilityManager::Init(slot->upgradeFacilityInfo, /*lockUnmetClasses=*/false);
    UpdateDisplayStars();
    UpdateDisplayCoins();
    UpdateUpgradeAlert();
    UpdateAchievementAlert();
    UpdateQuestAlert();
    if (_worldMapUiIsOpen) {
        _worldMapUiIsOpen = false;
    } else {
        // The numbers of stars and coins are still hidden if the last battle was started from a quest.
        ShowCurrencyContainers(/*shouldShow=*/true);
        co_await Seconds(SECONDS_BEFORE_MAP_BUTTONS_APPEAR);
        if (_currentState != State::LevelSelect) co_return;  // the player has left the map meanwhile
    }

    if (_hasLevelCardAnim) {
        // The cards show the back button and the buttons at the bottom when their animations are over.
        CanShowBackBtn(/*canShow=*/false);
        shouldShowFeatureBtns = false;
    }
    _hasLevelCardAnim = false;
    GameController::LevelIsClosed = false;
    const bool hasQuestionsToAsk = std::any_of(levelCards.begin(), levelCards.end(), [](const Ref<UiLevelCard>& card) {
        return card && card->completedLevel > 0;
    });
    if (shouldShowFeatureBtns && !hasQuestionsToAsk) TutLevelSelectController::CheckFeatureBtns();
    ShowBackBtn(/*shouldShow=*/true, /*isAnimated=*/true);
    UiWorldMapDrag::CanDrag(true);
}

/// Shows the map in state LevelSelect, and leaves it for the title screen in state MainMenu.
void UiLevelSelectController::CurrentState(State state) {
    if (state == _currentState) return;
    _currentState = state;
    if (state == State::LevelSelect) ShowLevelSelect();
    if (state == State::MainMenu) {
        // Shows the loading panel, and calls `Menu_GoToSlotSelect` behind it.
        UiMenuController::SimulateLoadingTransition(object, GO_TO_TITLE_CALL);
        MainController::StopAudio_Music(MUSIC_FADE_SECONDS);
    }
    OnStateChangedEventHandler(this);
}

/// Updates the map to the loaded game and shows it.
void UiLevelSelectController::ShowLevelSelect() {
    CheckLevelCards();
    UpdateMuteIcons();
    MainController::PlayAudio_Music("BGM_Menu");
    AchievementHandler::Init();         // updates achievements for won levels and stars
    UiWorldMapEntity::InitMapEntity();  // starts the birds and the cart on the map
    if (levelSelectContainer) levelSelectContainer->Active(true);
}

/// Switches to the title screen. The player may choose another saved game there, so the map forgets what was new in the
/// present game. Called while the loading panel covers the map.
void UiLevelSelectController::Menu_GoToSlotSelect() {
    MenuController::GoToSlotSelect();
    TutLevelSelectController::CloseTut();  // hides the label "new" on the buttons
    TutLevelSelectController::justDoneLevel0 = TutLevelSelectController::justDoneLevel1 = false;
    for (UiLevelCard* card : levelCards) card->ClearProgress();
    UiLevelCard::LevelWithUnseenWin("");
    UiMenuController::OpenPanel(MenuPanel::Type::LevelSelect, /*shouldOpen=*/false);
    HideMapTrails();
}

void UiLevelSelectController::LoadSelectedScene() {
    MainController::SwitchScene("Game");
    MainController::NextStageName(UiLevelCard::selectedScene);
    if (uiLevelSelect) uiLevelSelect->CurrentState(State::None);
    MainController::StopAudio_Music(MUSIC_FADE_SECONDS);
}

void UiLevelSelectController::UnloadAssets() { UiAtlasManager::UnloadAtlases(MAP_ATLASES); }

void UiLevelSelectController::WorldMapUiIsOpen(bool isOpen) {
    if (uiLevelSelect) uiLevelSelect->_worldMapUiIsOpen = isOpen;
}

// ---- cards and trails

/// Updates all cards to the player's progress. The special levels are unlocked if he has won the last regular level.
void UiLevelSelectController::CheckLevelCards() {
    if (levelCards.empty()) return;
    const bool areSpecialLevelsUnlocked = IsLevel12Completed();  // the last regular level
    for (const char* level : Progress::SPECIAL_LEVELS) SetLevelUnlocked(level, areSpecialLevelsUnlocked);
    if (ZemHelper::unlockEndless) SetLevelUnlocked(ENDLESS_LEVEL, /*isUnlocked=*/true);  // a switch for developers
    for (UiLevelCard* card : levelCards) {
        card->Enabled(true);
        card->CheckLevelProgress();
    }
}

bool UiLevelSelectController::IsLevel12Completed() const {
    return ZemHelper::IsLevelComplete(Progress::LAST_REGULAR_LEVEL);
}

void UiLevelSelectController::HideLevelCards() {
    for (UiLevelCard* card : levelCards) {
        card->CurrentState(UiLevelCard::State::Locked);
        card->Enabled(false);
    }
}

void UiLevelSelectController::HideMapTrails() {
    for (AnimatedSprite* trail : mapTrails) {
        trail->Stop();
        trail->object->Active(false);
    }
}

UiLevelCard* UiLevelSelectController::GetLevelCard(const std::string& levelName) {
    if (!uiLevelSelect) return nullptr;
    for (UiLevelCard* card : uiLevelSelect->levelCards)
        if (card && card->LevelName() == levelName) return card;
    return nullptr;
}

UiLevelCard* UiLevelSelectController::GetNewLevelCard() {
    if (!uiLevelSelect) return nullptr;
    for (UiLevelCard* card : uiLevelSelect->levelCards)
        if (card && card->CurrentState() == UiLevelCard::State::New) return card;
    return nullptr;
}

AnimatedSprite* UiLevelSelectController::GetMapTrail(const std::string& sceneName) {
    if (!uiLevelSelect) return nullptr;
    for (AnimatedSprite* trail : uiLevelSelect->mapTrails)
        if (trail && trail->object->name == sceneName) return trail;
    return nullptr;
}

ParticleHandler* UiLevelSelectController::GetCardUnlockParticle() {
    if (!uiLevelSelect) return nullptr;
    for (ParticleHandler* particles : uiLevelSelect->cardUnlockParticles)
        if (particles && !particles->Enabled()) return particles;
    return nullptr;
}

/// Returns the burst of stars for the reward of a quest, or null. The first call looks for it among the map's children.
ParticleHandler* UiLevelSelectController::StarParticle() {
    if (!uiLevelSelect) return nullptr;
    Ref<ParticleHandler>& particles = uiLevelSelect->_starParticle;
    if (particles) return particles;
    if (const Object* child = uiLevelSelect->object->Child("Star Particle")) {
        particles = child->Get<ParticleHandler>();
        if (particles) particles->DisableLoop();
    }
    return particles;
}

void UiLevelSelectController::IsPlayingCardAnim(bool isPlaying) {
    if (uiLevelSelect) uiLevelSelect->_isPlayingCardAnim = isPlaying;
}
void UiLevelSelectController::IsPlayingStarAnim(bool isPlaying) {
    if (uiLevelSelect) uiLevelSelect->_isPlayingStarAnim = isPlaying;
}
void UiLevelSelectController::HasLevelCardAnim(bool hasAnim) {
    if (uiLevelSelect) uiLevelSelect->_hasLevelCardAnim = hasAnim;
}

// ---- buttons

bool UiLevelSelectController::IsCovered() {
    const UISprite* blackScreen = UiMenuController::BlackScreenLoad();
    return (blackScreen && blackScreen->Alpha() > 0) || UiMenuController::PanelIsOpen(MenuPanel::Type::Loading);
}

bool UiLevelSelectController::CanOpenNewUI() const {
    // A screen takes a moment to load its atlases, and a second one must not open on top of it. When the player has
    // left for the title screen or a battle, no screen may open, even if the map is not dark yet.
    return _currentState == State::LevelSelect && !_worldMapUiIsOpen && !IsCovered();
}

/// Hides the back button and the numbers of stars and coins, then opens a screen over the map.
void UiLevelSelectController::OpenScreen(const std::function<void()>& openScreen) {
    ShowCurrencyContainers(/*shouldShow=*/false);
    // The button has to leave first, because it does not move while another screen is open.
    ShowBackBtn(/*shouldShow=*/false, /*isAnimated=*/true);
    WorldMapUiIsOpen(true);
    openScreen();
}

/// Makes an object of the map a button, which gets darker while it is touched. Returns null if there is no object with
/// this path.
UiButtonController* UiLevelSelectController::ConvertToBtn(const std::string& path) {
    Object* child = object->Child(path);
    if (!child) return nullptr;
    if (!child->Get<BatchUIButtonColor>()) {
        auto* tint = child->Add<BatchUIButtonColor>();
        tint->hover = tint->pressed = Helper::dark;
    }
    return child->GetOrAdd<UiButtonController>();
}

void UiLevelSelectController::OnUpgradeBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    OpenScreen(UiUpgradeController::Open);
    TutLevelSelectController::CloseTut(/*hideUpgradeLabel=*/true, /*hideTavernLabel=*/false);
}

void UiLevelSelectController::OnCollectionBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    SaveDataController::UpdateUnitEnemyCollection();
    OpenScreen(UiMainCollectionController::Open);
}

/// Opens the tavern, with the quests and the units for hire.
void UiLevelSelectController::OnTavernBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    // Stores the player's difficulty, because a quest may change the current one.
    UiLevelDetailController::OriDifficulty(MainController::Difficulty());
    OpenScreen(TavernPanel::Open);
    // Hides the label "new" on the button.
    TutLevelSelectController::CloseTut(/*hideUpgradeLabel=*/false, /*hideTavernLabel=*/true);
}

void UiLevelSelectController::OnAchievementBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    OpenScreen(AchievementPanel::Open);
}

void UiLevelSelectController::UpdateMuteIcons() {
    if (musicCloseIcon) musicCloseIcon->Enabled(!MainController::CanPlayMusic());
    if (sfxCloseIcon) sfxCloseIcon->Enabled(!MainController::CanPlaySoundEffect());
}

void UiLevelSelectController::OnMusicBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    MainController::CanPlayMusic(!MainController::CanPlayMusic());
    UpdateMuteIcons();
}

void UiLevelSelectController::OnSfxBtnClick() {
    if (!CanOpenNewUI()) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    MainController::CanPlaySoundEffect(!MainController::CanPlaySoundEffect());
    UpdateMuteIcons();
}

/// Saves the game and returns to the title screen.
void UiLevelSelectController::OnBackBtnClick() {
    if (!CanOpenNewUI()) return;
    TavernPanel::CloseSubPanels();  // hides the quest cards, because another saved game has other quests
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CurrentState(State::MainMenu);  // fades to the title screen
    ShowBackBtn(/*shouldShow=*/false, /*isAnimated=*/true);
    SaveDataController::SaveGameData(/*includeUpgrade=*/false);  // upgrades were saved when they were bought
    UiLevelCard::selectedScene.clear();
}
