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
constexpr Color SELECTABLE{1, 1, 1, 1};
constexpr Color NOT_SELECTABLE{180 / 255.0f, 180 / 255.0f, 180 / 255.0f, 1};
constexpr Color STORY_RED{194 / 255.0f, 71 / 255.0f, 69 / 255.0f, 1};
constexpr Color CHALLENGE_PURPLE{119 / 255.0f, 102 / 255.0f, 145 / 255.0f, 1};
constexpr const char* LEVEL_PICTURES = "Sprites/Collection/Level Selection";

void TintModeButton(UiKitButtonController* button, bool canSelect) {
    const Color color = canSelect ? SELECTABLE : NOT_SELECTABLE;
    button->Sprite()->color = color;
    if (auto* tint = button->object->Get<UIButtonColor>()) tint->DefaultColor(color);
}

/// Returns the name of a level's picture, such as "tb_Level_1" for "Level 1".
std::string PictureName(std::string level) {
    for (char& c : level)
        if (c == ' ' || c == '-' || c == '.') c = '_';
    return "tb_" + level;
}
}  // namespace

void UiLevelDetailController::SwitchToDifficultyAndMode(Difficulty diff, Mode mode) {
    const std::string level = UiLevelCard::selectedScene;
    const SceneProgress* progress = SaveDataController::GetSceneProgress(level, Difficulty::Easy, mode);
    if (!progress) {
        if (diff != MainController::Difficulty()) Log::Warning("Cannot switch Difficulty to {}", ToText(diff));
        if (mode != MainController::Mode()) Log::Warning("Cannot switch Mode to {}", ToText(mode));
        return;
    }

    MainController::Difficulty(diff);
    Helper::ChangeSprite(uiLevelDetail->btn_difficulty->Sprite(), "difficulty_" + Text::Lower(DisplayName(diff)));
    uiLevelDetail->difficultyName->text = Localized(DisplayName(diff));
    TintModeButton(uiLevelDetail->btn_storyMode, uiLevelDetail->canSelectStory);
    TintModeButton(uiLevelDetail->btn_challengeMode, uiLevelDetail->canSelectChallenge);
    MainController::Mode(mode);
    uiLevelDetail->ShowMode(mode);
    SetupLevelDetails(*progress);
    SetupLevelDifficultyUis(progress->sceneName);
}

void UiLevelDetailController::ShowMode(Mode mode) {
    const bool isChallenge = mode == Mode::Challenge && !curLevelIsEndless;
    btn_storyMode_selected->Enabled(!isChallenge && !curLevelIsEndless);
    btn_challengeMode_selected->Enabled(isChallenge);
    gameMode->color = isChallenge ? CHALLENGE_PURPLE : STORY_RED;
    // For an endless level the story button opens the leaderboard, and is centred in the place of both buttons.
    const float middle = (storyBtnX + btn_challengeMode->object->LocalPosition().x) / 2;
    Helper::reposLocalX(btn_storyMode->object, curLevelIsEndless ? middle : storyBtnX);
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

void UiLevelDetailController::SwitchToNextDifficulty() {
    const auto after = [](Difficulty difficulty) {
        return static_cast<Difficulty>((static_cast<int>(difficulty) + 1) % SceneInfoData::DifficultyCount);
    };
    Difficulty next = after(MainController::Difficulty());
    if (uiLevelDetail->canChangeDifficulty && next < uiLevelDetail->questDifficulty) next = after(next);
    SwitchToDifficultyAndMode(next, MainController::Mode());
    if (!TavernIsOpen()) OriDifficulty(MainController::Difficulty());
}

void UiLevelDetailController::SetupLevelDetails(const SceneProgress& progress) {
    const std::string name = Localized(progress.sceneNameForDisplay, Helper::Style::Upper);
    uiLevelDetail->title->text = name;
    if (uiLevelDetail->title_shadow) uiLevelDetail->title_shadow->text = name;
    uiLevelDetail->description->text = Localized(progress.description);

    const bool isHD = ZemHelper::IsHD();
    UITexture* image = uiLevelDetail->levelImage;
    const auto picture =
        uiLevelDetail->GetCachedTexture(PictureName(progress.sceneName) + (isHD ? "_HD" : ""), LEVEL_PICTURES);
    Helper::ChangeTexture(image, picture);
    if (isHD && picture) image->object->LocalScale(image->object->LocalScale() * 0.5f);
}

std::shared_ptr<Texture> UiLevelDetailController::GetCachedTexture(const std::string& name, const std::string& path) {
    for (const auto& texture : cachedTextures)
        if (texture->Name().ends_with(name)) return texture;
    auto texture = TextureResourceManager::Instance()->LoadTextureFromResources(path + "/" + name);
    if (texture) cachedTextures.push_back(texture);
    return texture;
}

void UiLevelDetailController::SetupLevelDifficultyUis(const std::string& sceneName) {
    UIPanel* starsContainer = uiLevelDetail->starScores.front()->object->Parent()->Get<UIPanel>();
    if (starsContainer) starsContainer->Enabled(!uiLevelDetail->curLevelIsEndless);
    const auto complete = [](const std::string& line) {
        uiLevelDetail->completion->text = line;
        uiLevelDetail->completedIcon->Enabled(!line.empty());
    };
    if (uiLevelDetail->curLevelIsEndless) {
        const int score = SaveDataController::CurrentEndlessScores();
        return complete(score > 0 ? Localized("High score  ") + std::to_string(score) : "");
    }

    int bestStars = 0;
    bool challengeDone = false;
    std::string hardest;  // hardest difficulty won in the current mode
    for (const Difficulty difficulty : Progress::DIFFICULTIES)
        for (const Mode mode : Progress::MODES) {
            const SceneProgress* progress = SaveDataController::GetSceneProgress(sceneName, difficulty, mode);
            if (!progress || !progress->isCompleted) continue;
            if (mode == Mode::Challenge)
                challengeDone = true;
            else
                bestStars = std::max(bestStars, progress->stars);
            if (mode == MainController::Mode()) hardest = DisplayName(difficulty);
        }
    uiLevelDetail->ShowStars(bestStars, challengeDone);
    if (SaveDataController::LevelIsUnlocked(sceneName, MainController::Mode()))
        complete(hardest.empty() ? "" : Localized("Completed in " + hardest + " Mode."));
}

/// Shows the stars of the story, followed by that of the challenge.
void UiLevelDetailController::ShowStars(int bestStars, bool challengeDone) {
    const auto won = static_cast<std::size_t>(std::max(bestStars, 0));
    const std::size_t challengeStar = std::min<std::size_t>(won, Progress::STORY_STARS);
    for (std::size_t i = 0; i < starScores.size(); ++i) {
        const bool isChallenge = challengeDone && i == challengeStar;
        starScores[i]->Alpha(i < won || isChallenge ? 1 : 0);
        if (i < won || isChallenge) Helper::ChangeSprite(starScores[i], isChallenge ? "star_challenge" : "star_story");
    }
}

void UiLevelDetailController::ShowUIs(const std::vector<Ref<UIWidget>>& widgets, float alpha) {
    for (UIWidget* widget : widgets) widget->Alpha(alpha);
}

// ---- buttons

void UiLevelDetailController::OnBtnClick_StoryMode() {
    MainController::GenericTapSFX(0);
    if (curLevelIsEndless)
        ShowLeaderboard();
    else if (canSelectStory && MainController::Mode() != Mode::Story)
        SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Story);
}

void UiLevelDetailController::ShowLeaderboard() {
    BaseGameServiceSpawner::ShowServicePage("Leaderboards",
                                            [](BaseGameServiceManager& service) { service.ShowLeaderboardUI(); });
}

void UiLevelDetailController::OnBtnPress_ChallengeMode(bool isPressed) {
    // An endless level has no challenge, and its button is invisible.
    if (!canSelectChallenge || curLevelIsEndless || MainController::Mode() == Mode::Challenge) return;
    const bool unlocked = ZemHelper::IsGameUnlockAll() || IsChallengeModeUnlocked(UiLevelCard::selectedScene);
    if (isPressed) {
        if (unlocked) return;
        ShowUIs(tooltipSprites_challenge, 1);
        return UiMainController::ShakeButton(btn_challengeMode->object);
    }
    MainController::GenericTapSFX(0);
    ShowUIs(tooltipSprites_challenge, 0);
    if (unlocked) return SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Challenge);
    // After a short tap there was no time to read the tooltip, so the hint is shown here.
    completion->text = Localized("Win the story first.");
}

void UiLevelDetailController::OnBtnClick_ChallengeMode() {
    MainController::GenericTapSFX(0);
    if (SaveDataController::LevelIsUnlocked(UiLevelCard::selectedScene, Mode::Challenge))
        SwitchToDifficultyAndMode(MainController::Difficulty(), Mode::Challenge);
}

void UiLevelDetailController::OnBtnClick_Difficulty() {
    MainController::GenericTapSFX(0);
    SwitchToNextDifficulty();
}
