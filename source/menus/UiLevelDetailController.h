#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/CachedTransformObject.h"
#include "records/SceneInfoData.h"

class Texture;
class UILabel;
class UIPanel;
class UISprite;
class UITexture;
class UIWidget;
class UiKitButtonController;
struct SceneProgress;

/// The panel that opens before a level is played. It shows the level's picture and stars, and lets the player choose
/// mode and difficulty. It opens over the world map, or over the tavern for a quest.
class UiLevelDetailController : public CachedTransformObject {
public:
    using Mode = SceneInfoData::Mode;
    using Difficulty = SceneInfoData::Difficulty;

    inline static Ref<UiLevelDetailController> uiLevelDetail;

    /// Opens the panel for the level `UiLevelCard::selectedScene`. The player can choose any difficulty, and the
    /// challenge if it is unlocked.
    static void Open();
    /// Opens the panel for a quest in the level `UiLevelCard::selectedScene`. The player cannot change the mode of the
    /// quest. He can change the difficulty, but he cannot play a quest for Medium on Easy.
    static void Open(Mode mode, Difficulty difficulty);
    /// Returns the difficulty that the player has chosen for the levels on the map. Quests do not change it.
    static Difficulty OriDifficulty() { return _oriDifficulty; }
    static void OriDifficulty(Difficulty difficulty) { _oriDifficulty = difficulty; }
    /// Whether the panel is loading its images and will open in a moment.
    static bool IsOpening() { return uiLevelDetail && uiLevelDetail->isOpening; }
    static bool IsExiting() { return uiLevelDetail && uiLevelDetail->isExiting; }
    /// Whether the play button has been tapped and the level is about to load.
    static bool IsPlaying() { return uiLevelDetail && uiLevelDetail->isPlaying; }
    /// Whether the player may play the challenge of this level. He must first win the level in Story mode, at any
    /// difficulty.
    static bool IsChallengeModeUnlocked(const std::string& sceneName);

    static void SwitchToDifficultyAndMode(Difficulty difficulty, Mode mode);
    /// Selects the next difficulty: Easy, Medium, Hard, and then Easy again. Skips Easy if the panel was opened for a
    /// quest with the difficulty Medium.
    static void SwitchToNextDifficulty();
    static void SetupLevelDetails(const SceneProgress& progress);
    static void SetupLevelDifficultyUis(const std::string& sceneName);
    std::shared_ptr<Texture> GetCachedTexture(const std::string& name, const std::string& path);
    /// Sets the alpha of all `widgets`. 1 shows them, 0 hides them.
    void ShowUIs(const std::vector<Ref<UIWidget>>& widgets, float alpha);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// Whether the panel lies over the tavern, and so was opened for a quest.
    static bool TavernIsOpen();
    // Opening and closing. `Exit` and `Play` are called by name when the panel has shrunk.
    Sequence OpenSequence(Mode mode, Difficulty difficulty);
    void CloseAndCall(const char* onClosed);
    void Exit();
    void Play();

    void ShowMode(Mode mode);
    void ShowStars(int storyStarCount, bool isChallengeWon);
    void ShowLeaderboard();

    void OnBtnClick_Exit();
    void OnBtnClick_StoryMode();
    void OnBtnPress_ChallengeMode(bool isPressed);
    void OnBtnClick_ChallengeMode();
    void OnBtnClick_Difficulty();
    void OnBtnClick_Play();

    Ref<UILabel> title, title_shadow, gameMode, description, completion;
    Ref<UILabel> storyName, challengeName, difficultyName;  // the words on the mode and difficulty buttons
    Ref<UISprite> completedIcon;
    Ref<UITexture> levelImage;
    std::vector<Ref<UISprite>> starScores;
    Ref<UiKitButtonController> btn_exit, btn_storyMode, btn_challengeMode, btn_difficulty, btn_play;
    Ref<UISprite> btn_storyMode_selected, btn_challengeMode_selected;
    Ref<Object> uiContainer, tooltipChallenge;

    bool canSelectStory = true, canSelectChallenge = true;
    /// Whether `questDifficulty` is the lowest difficulty that the player can choose. If false, the player can choose
    /// any difficulty.
    bool canChangeDifficulty = true;
    Difficulty questDifficulty = Difficulty::Easy;
    std::vector<Ref<UIWidget>> tooltipSprites_challenge;
    bool curLevelIsEndless = false;
    float storyBtnX = 0;  // local x position of the story button while the challenge button is visible beside it
    std::vector<std::shared_ptr<Texture>> cachedTextures;
    bool isExiting = false, isPlaying = false;
    Flag isOpening;

    inline static Difficulty _oriDifficulty = Difficulty::Easy;

    DESCRIBE(UiLevelDetailController, (CachedTransformObject), title, title_shadow, gameMode, description, completion,
             storyName, challengeName, difficultyName, completedIcon, levelImage, starScores, btn_exit, btn_storyMode,
             btn_challengeMode, btn_difficulty, btn_play, btn_storyMode_selected, btn_challengeMode_selected,
             uiContainer, tooltipChallenge, canSelectStory, canSelectChallenge, canChangeDifficulty, questDifficulty,
             curLevelIsEndless, isExiting, isPlaying, Exit, Play)
};
