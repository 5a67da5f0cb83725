#include <algorithm>

#include "battle_ui/UiMainController.h"
#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/TextureResourceManager.h"
#include "core/UiKitButtonController.h"
#include "core/ZemHelper.h"
#include "engine/data/Text.h"
#include "engine/draw/Texture.h"
#include "engine/interface/Interface.h"
#include "menus/UiChallengePanel.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelDetailController.h"
#include "persistence/Progress.h"
#include "persistence/SaveDataController.h"
#include "services/BaseGameServiceSpawner.h"

namespace {
constexpr Color SELECTABLE_MODE_TINT{1, 1, 1, 1};
constexpr Color UNAVAILABLE_MODE_TINT{180 / 255.0f, 180 / 255.0f, 180 / 255.0f, 1};
constexpr Color STORY_TEXT_COLOR{194 / 255.0f, 71 / 255.0f, 69 / 255.0f, 1};
constexpr Color CHALLENGE_TEXT_COLOR{119 / 255.0f, 102 / 255.0f, 145 / 255.0f, 1};
constexpr const char* LEVEL_IMAGE_FOLDER = "Sprites/Collection/Level Selection";

void TintModeButton(UiKitButtonController* button, bool canSelect) {
    const Color color = canSelect ? SELECTABLE_MODE_TINT : UNAVAILABLE_MODE_TINT;
    button->Sprite()->color = color;
    if (auto* tint = button->object->Get<UIButtonColor>()) tint->DefaultColor(color);
}

/// Returns the name of a level's image, such as "tb_Level_1" for "Level 1".
std::string LevelImageName(std::string levelName) {
    for (char& letter : levelName)
        if (letter == ' ' || letter == '-' || letter == '.') letter = '_';
    return "tb_" + levelName;
}
}  // namespace

/// Selects the difficulty and the mode in which the level will be played, and shows them in the panel.
void UiLevelDetailController::SwitchToDifficultyAndMode(Difficulty difficulty, Mode mode) {
    const std::string level = UiLevelCard::selectedScene;
    // Easy stands for any difficulty here, because the texts of a level are the same at all of them.
    const SceneProgress* levelTexts = SaveDataController::GetSceneProgress(level, Difficulty::Easy, mode);
    if (!levelTexts) {  // the level does not exist in this mode
        if (difficulty != MainController::Difficulty())
            Log::Warning("Cannot switch Difficulty to {}", ToText(difficulty));
        if (mode != MainController::Mode()) Log::Warning("Cannot switch Mode to {}", ToText(mode));
        return;
    }

    MainController::Difficulty(difficulty);
    Helper::ChangeSprite(uiLevelDetail->btn_difficulty->Sprite(), "difficulty_" + Text::Lower(DisplayName(difficulty)));
    uiLevelDetail->difficultyName->text = Localized(DisplayName(difficulty));

    TintModeButton(uiLevelDetail->btn_storyMode, uiLevelDetail->canSelectStory);
    TintModeButton(uiLevelDetail->btn_challengeMode, uiLevelDetail->canSelectChallenge);
    MainController::Mode(mode);
    uiLevelDetail->ShowMode(mode);

    SetupLevelDetails(*levelTexts);
    SetupLevelDifficultyUis(levelTexts->sceneName);
}

/// Shows whether the story or the challenge is selected. An endless level has neither: its story button opens the
/// leaderboard instead, and its challenge button is invisible.
void UiLevelDetailController::ShowMode(Mode mode) {
    const bool isChallenge = mode == Mode::Challenge && !curLevelIsEndless;
    const bool isStory = !isChallenge && !curLevelIsEndless;
    btn_storyMode_selected->Enabled(isStory);
    btn_challengeMode_selected->Enabled(isChallenge);
    gameMode->color = isChallenge ? CHALLENGE_TEXT_COLOR : STORY_TEXT_COLOR;
    // The only visible button of an endless level is centred in the place of both buttons.
    const float middleX = (storyBtnX + btn_challengeMode->object->LocalPosition().x) / 2;
    Helper::reposLocalX(btn_storyMode->object, curLevelIsEndless ? middleX : storyBtnX);
    btn_storyMode->Sprite()->spriteName = curLevelIsEndless ? "button_highscore" : "mode_story";
    storyName->text = Localized(curLevelIsEndless ? "High Scores" : "Story");
    challengeName->text = curLevelIsEndless ? "" : Localized("Challenge");
    gameMode->text =
        curLevelIsEndless ? Localized("ENDLESS MODE") : Localized(ToText(mode) + " MODE", Helper::Style::Upper);
    if (isChallenge)
        UiChallengePanel::LoadChallengePanel(UiLevelCard::selectedScene, MainController::Difficulty());
    else
        UiChallengePanel::DisableChallengePanel();
}

/// Selects the next difficulty:
/// - in a quest for Medium: Medium, Hard, Medium, Hard...
/// - in all other quests (even those for Hard), and in levels that were opened on the map: Easy, Medium, Hard, Easy...
void UiLevelDetailController::SwitchToNextDifficulty() {
    const auto difficultyAfter = [](Difficulty difficulty) {
        const int nextIndex = (static_cast<int>(difficulty) + 1) % SceneInfoData::DifficultyCount;
        return static_cast<Difficulty>(nextIndex);
    };
    Difficulty nextDifficulty = difficultyAfter(MainController::Difficulty());

    // Skip a difficulty that is too easy for the quest. Despite its name, the flag `canChangeDifficulty` only tells
    // whether `questDifficulty` is such a limit.
    const bool hasLimit = uiLevelDetail->canChangeDifficulty;
    const bool isTooEasy = hasLimit && nextDifficulty < uiLevelDetail->questDifficulty;
    if (isTooEasy) nextDifficulty = difficultyAfter(nextDifficulty);
    SwitchToDifficultyAndMode(nextDifficulty, MainController::Mode());

    // Remember the difficulty for the next level, unless the player has chosen it for a quest.
    if (!TavernIsOpen()) OriDifficulty(MainController::Difficulty());
}

/// Shows the name, the description and the image of the level.
void UiLevelDetailController::SetupLevelDetails(const SceneProgress& progress) {
    const std::string name = Localized(progress.sceneNameForDisplay, Helper::Style::Upper);
    uiLevelDetail->title->text = name;
    if (uiLevelDetail->title_shadow) uiLevelDetail->title_shadow->text = name;
    uiLevelDetail->description->text = Localized(progress.description);

    const bool isHD = ZemHelper::IsHD();
    UITexture* image = uiLevelDetail->levelImage;
    const auto texture =
        uiLevelDetail->GetCachedTexture(LevelImageName(progress.sceneName) + (isHD ? "_HD" : ""), LEVEL_IMAGE_FOLDER);
    Helper::ChangeTexture(image, texture);
    // The image is now shown in its own size, and high-resolution images are twice as large.
    if (isHD && texture) image->object->LocalScale(image->object->LocalScale() * 0.5f);
}

std::shared_ptr<Texture> UiLevelDetailController::GetCachedTexture(const std::string& name, const std::string& path) {
    for (const auto& texture : cachedTextures)
        if (texture->Name().ends_with(name)) return texture;
    auto texture = TextureResourceManager::Instance()->LoadTextureFromResources(path + "/" + name);
    if (texture) cachedTextures.push_back(texture);
    return texture;
}

/// Shows what the player has reached in the level: stars, or the best score of an endless level.
void UiLevelDetailController::SetupLevelDifficultyUis(const std::string& sceneName) {
    // An endless level shows no stars.
    UIPanel* starsContainer = uiLevelDetail->starScores.front()->object->Parent()->Get<UIPanel>();
    if (starsContainer) starsContainer->Enabled(!uiLevelDetail->curLevelIsEndless);
    const auto showCompletion = [](const std::string& message) {
        uiLevelDetail->completion->text = message;
        uiLevelDetail->completedIcon->Enabled(!message.empty());
    };
    if (uiLevelDetail->curLevelIsEndless) {
        const int score = SaveDataController::CurrentEndlessScores();
        return showCompletion(score > 0 ? Localized("High score  ") + std::to_string(score) : "");
    }

    // The best results at all difficulties count.
    int storyStarCount = 0;
    bool isChallengeWon = false;
    std::string hardestWonDifficulty;  // in the current mode
    for (const Difficulty difficulty : Progress::DIFFICULTIES)
        for (const Mode mode : Progress::MODES) {
            const SceneProgress* progress = SaveDataController::GetSceneProgress(sceneName, difficulty, mode);
            if (!progress || !progress->isCompleted) continue;
            if (mode == Mode::Challenge)
                isChallengeWon = true;
            else
                storyStarCount = std::max(storyStarCount, progress->stars);
            // The loop goes from Easy to Hard, so the hardest difficulty is stored last.
            if (mode == MainController::Mode()) hardestWonDifficulty = DisplayName(difficulty);
        }
    uiLevelDetail->ShowStars(storyStarCount, isChallengeWon);
    // This check is only for safety, because the panel does not open for locked levels.
    if (SaveDataController::LevelIsUnlocked(sceneName, MainController::Mode()))
        showCompletion(hardestWonDifficulty.empty() ? ""
                                                    : Localized("Completed in " + hardestWonDifficulty + " Mode."));
}

/// Shows the stars that the player has won in the story, and directly after them the star for the challenge.
void UiLevelDetailController::ShowStars(int storyStarCount, bool isChallengeWon) {
    const auto filledStars = static_cast<std::size_t>(std::max(storyStarCount, 0));
    const std::size_t challengeStarIndex = std::min<std::size_t>(filledStars, Progress::STORY_STARS);
    for (std::size_t i = 0; i < starScores.size(); ++i) {
        const bool isChallengeStar = isChallengeWon && i == challengeStarIndex;
        const bool isVisible = i < filledStars || isChallengeStar;
        starScores[i]->Alpha(isVisible ? 1 : 0);
        if (isVisible) Helper::ChangeSprite(starScores[i], isChallengeStar ? "star_challenge" : "star_story");
    }
}

void UiLevelDetailController::ShowUIs(const std::vector<Ref<UIWidget>>& widgets, float alpha) {
    for (UIWidget* widget : widgets) widget->Alpha(alpha);
}

// ---- buttons

void UiLevelDetailController::OnBtnClick_StoryMode() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (curLevelIsEndless)
        ShowLeaderboard();
    else if (canSelectStory && MainController::Mode() != Mode::Story)
        SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Story);
}

void UiLevelDetailController::ShowLeaderboard() {
    BaseGameServiceSpawner::ShowServicePage("Leaderboards",
                                            [](BaseGameServiceManager& service) { service.ShowLeaderboardUI(); });
}

/// Selects the challenge when the button is released. If the challenge is locked, holding the button shows a tooltip.
void UiLevelDetailController::OnBtnPress_ChallengeMode(bool isPressed) {
    const bool isChallengeExcluded = !canSelectChallenge || curLevelIsEndless;  // in a story quest or an endless level
    if (isChallengeExcluded || MainController::Mode() == Mode::Challenge) return;
    const bool isUnlocked = ZemHelper::IsGameUnlockAll() || IsChallengeModeUnlocked(UiLevelCard::selectedScene);

    if (isPressed) {
        if (isUnlocked) return;
        ShowUIs(tooltipSprites_challenge, /*alpha=*/1);
        return UiMainController::ShakeButton(btn_challengeMode->object);
    }

    MainController::GenericTapSFX(/*soundIndex=*/0);
    ShowUIs(tooltipSprites_challenge, /*alpha=*/0);
    if (isUnlocked) return SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Challenge);
    // A short tap gives no time to read the tooltip, so repeat its advice in the panel.
    completion->text = Localized("Win the story first.");
}

/// Not used, because `OnBtnPress_ChallengeMode` handles this button.
void UiLevelDetailController::OnBtnClick_ChallengeMode() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    if (SaveDataController::LevelIsUnlocked(UiLevelCard::selectedScene, Mode::Challenge))
        SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Challenge);
}

void UiLevelDetailController::OnBtnClick_Difficulty() {
    MainController::GenericTapSFX(/*soundIndex=*/0);
    SwitchToNextDifficulty();
}
