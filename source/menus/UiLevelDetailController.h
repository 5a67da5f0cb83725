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

/// A level before it is played: its picture and stars, in which mode and how hard it will be. It opens over the world
/// map, and over the tavern for a quest.
class UiLevelDetailController : public CachedTransformObject {
public:
    using Mode = SceneInfoData::Mode;
    using Difficulty = SceneInfoData::Difficulty;

    inline static Ref<UiLevelDetailController> uiLevelDetail;

    /// The selected level, in any mode and difficulty.
    static void Open();
    /// What a quest asks for: this mode alone, and nothing easier.
    static void Open(Mode mode, Difficulty diff);
    /// The player's own choice, from the moment it is made. A quest does not change it.
    static Difficulty OriDifficulty() { return _oriDifficulty; }
    static void OriDifficulty(Difficulty difficulty) { _oriDifficulty = difficulty; }
    /// Its pictures are on their way.
    static bool IsOpening() { return uiLevelDetail && uiLevelDetail->isOpening; }
    static bool IsExiting() { return uiLevelDetail && uiLevelDetail->isExiting; }
    /// The level has been chosen, and is about to load.
    static bool IsPlaying() { return uiLevelDetail && uiLevelDetail->isPlaying; }
    /// The level has been won in Story mode, however easily.
    static bool IsChallengeModeUnlocked(const std::string& sceneName);

    static void SwitchToDifficultyAndMode(Difficulty diff, Mode mode);
    static void SwitchToNextDifficulty();
    static void SetupLevelDetails(const SceneProgress& progress);
    static void SetupLevelDifficultyUis(const std::string& sceneName);
    std::shared_ptr<Texture> GetCachedTexture(const std::string& name, const std::string& path);
    void ShowUIs(const std::vector<Ref<UIWidget>>& widgets, float alpha);

    void OnCreated() override;
    void OnFrame() override;

private:
    /// The level is that of a quest.
    static bool TavernIsOpen();
    // the opening, and what the closing calls by name
    Sequence OpenSequence(Mode mode, Difficulty diff);
    void CloseAndCall(const char* step);
    void Exit();
    void Play();

    void ShowMode(Mode mode);
    void ShowStars(int bestStars, bool challengeDone);
    void ShowLeaderboard();

    void OnBtnClick_Exit();
    void OnBtnClick_StoryMode();
    void OnBtnPress_ChallengeMode(bool isPressed);
    void OnBtnClick_ChallengeMode();
    void OnBtnClick_Difficulty();
    void OnBtnClick_Play();

    Ref<UILabel> title, title_shadow, gameMode, description, completion;
    Ref<UILabel> storyName, challengeName, difficultyName;  // on their buttons
    Ref<UISprite> completedIcon;
    Ref<UITexture> levelImage;
    std::vector<Ref<UISprite>> starScores;
    Ref<UiKitButtonController> btn_exit, btn_storyMode, btn_challengeMode, btn_difficulty, btn_play;
    Ref<UISprite> btn_storyMode_selected, btn_challengeMode_selected;
    Ref<Object> uiContainer, tooltipChallenge;

    bool canSelectStory = true, canSelectChallenge = true;
    bool canChangeDifficulty = true;
    Difficulty questDifficulty = Difficulty::Easy;
    std::vector<Ref<UIWidget>> tooltipSprites_challenge;
    bool curLevelIsEndless = false;
    float storyBtnX = 0;  // beside the challenge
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
