#include "menus/UiDifficultiesPanel.h"

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/UiAtlasManager.h"
#include "core/UiButtonController.h"
#include "core/UiMenuController.h"
#include "core/UiOpenCloseController.h"
#include "core/ZemHelper.h"
#include "engine/data/Text.h"
#include "engine/input/Input.h"
#include "engine/interface/UILabel.h"
#include "engine/interface/UISprite.h"
#include "menus/UiLevelCard.h"
#include "menus/UiLevelDetailController.h"
#include "persistence/SaveDataController.h"

DESCRIBED_BEHAVIOUR(UiDifficultiesPanel);

namespace {
constexpr AtlasPath DIFFICULTY_ATLASES[] = {UiAtlasManager::RATING_UI};
constexpr const char* ASK_AFTER_LEVEL = "Level 1";
const std::string ppKeyPrefix = "DiffPanelHasOpened_";
constexpr float PAGE_SCALE_SECONDS = 0.3f;
constexpr float ANSWER_IMAGE_ALPHA = 0.5f;

/// Returns the preferences key for the active slot. It contains the slot's number, because a copied saved game still
/// has the name of the original.
std::string hasOpenedPPKey() {
    return ppKeyPrefix + SaveDataController::SlotName(SaveDataController::selectedGameSlot());
}
/// Stores that the player has answered or closed the question. If the game is closed while the question is open, it is
/// asked again.
void MarkAsAnswered() { Helper::SetPP(hasOpenedPPKey(), true); }
}  // namespace

// ---- setup

void UiDifficultiesPanel::OnCreated() {
    uiDifficulties = this;
    FindParts();
    ListenToButtons();
    HideAll();
}

/// Finds the parts of both pages by their names. The first page (PG1) asks whether the game is too hard or too easy.
/// The second page (PG2) gives advice, and may offer other difficulties.
void UiDifficultiesPanel::FindParts() {
    containerPG1 = object->Child("PG1/Page");
    containerPG2 = object->Child("PG2/Page");
    closePG1 = containerPG1->Child("Button Close")->Get<UiButtonController>();
    closePG2 = containerPG2->Child("Button Close")->Get<UiButtonController>();
    contentLabelPG2 = containerPG2->Child("Content")->Get<UILabel>();
    for (int i = 0; i < CHOICE_COUNT; ++i) {
        const std::string number = " " + std::to_string(i + 1);
        choicesPG1[i] = containerPG1->Child("Button" + number)->Get<UiButtonController>();
        choicesPG1[i]->object->Child("Img")->Get<UISprite>()->Alpha(ANSWER_IMAGE_ALPHA);
        difficultyIconsPG2[i] = containerPG2->Child("Icon" + number);
        Object* choice = containerPG2->Child("Choice" + number);
        const Object* choiceButton = choice->Child("Choice" + number);  // has the same name as its parent
        choicesPG2[i] = {choice, choiceButton->Get<UISprite>(), choiceButton->Get<UiButtonController>()};
    }
}

void UiDifficultiesPanel::HideAll() {
    containerMain = nullptr;
    containerPG1->Active(false);
    containerPG2->Active(false);
    for (Object* icon : difficultyIconsPG2) icon->Active(false);
    for (const ChoicePG2& choice : choicesPG2) choice.parent->Active(false);
}

/// Listens to the buttons of both pages: the first page (PG1) has three answers, the second (PG2) offers difficulties.
void UiDifficultiesPanel::ListenToButtons() {
    using Self = UiDifficultiesPanel;
    choicesPG1[0]->onButtonClick.Add(this, &Self::PG1_Choice_Fast);
    choicesPG1[1]->onButtonClick.Add(this, &Self::PG1_Choice_Okay);
    choicesPG1[2]->onButtonClick.Add(this, &Self::PG1_Choice_Slow);
    // The second page shows the first two buttons, only the third one, or none.
    choicesPG2[0].button->onButtonClick.Add(this, &Self::KeepDifficultyBtn);
    choicesPG2[1].button->onButtonClick.Add(this, &Self::ChangeDifficultyBtn);
    choicesPG2[2].button->onButtonClick.Add(this, &Self::KeepDifficultyBtn);
    closePG1->onButtonClick.Add(this, &Self::OnCloseBtnClick);
    closePG2->onButtonClick.Add(this, &Self::OnCloseBtnClick);
}

void UiDifficultiesPanel::OnFrame() {
    if (Input::BackDown()) OnCloseBtnClick();
}

// ---- opening

/// Opens the panel after the second level, unless the player has answered or closed it before. Returns whether it
/// opens.
bool UiDifficultiesPanel::Open(const std::string& levelName) {
    if (!uiDifficulties || levelName != ASK_AFTER_LEVEL) return false;
    if (!SaveDataController::ActiveSaveSlot() || HasOpened()) return false;
    // The panel itself is still inactive, so the atlas manager runs the sequence.
    UiAtlasManager::Instance()->Start(uiDifficulties->OpenSequence());
    return true;
}

/// The panel asks the player once in each saved game whether the game is too hard or too easy. This function returns
/// whether he has already answered or closed the question. But if the game data unlocks all levels from the start, the
/// panel may always ask again, so the function returns false.
bool UiDifficultiesPanel::HasOpened() {
    const bool hasAnswered = GetHasOpened();
    return hasAnswered && !ZemHelper::IsGameUnlockAll();
}

/// Only reads the stored value: whether the player has answered or closed the question in this saved game.
bool UiDifficultiesPanel::GetHasOpened() { return Helper::GetPP(hasOpenedPPKey(), /*defaultValue=*/false); }

/// Loads the images of the panel, then opens its first page with the question.
Sequence UiDifficultiesPanel::OpenSequence() {
    MainController::PlayAudio_SoundEffect_UI("SFX_Level_Select");
    co_await UiAtlasManager::LoadAtlases(DIFFICULTY_ATLASES);
    UiMenuController::OpenPanel(MenuPanel::Type::Difficulties, /*shouldOpen=*/true, /*fadeDimScreen=*/true);
    co_await NextFrame();
    CurState(State::GamePacing);  // shows the first page
}

/// Opens the page for this state: the question (PG1), or the advice after one of the three answers (PG2).
void UiDifficultiesPanel::CurState(State state) {
    if (state == _curState) return;
    _curState = state;
    if (state == State::None) return HideAll();
    if (state == State::GamePacing) {
        containerMain = containerPG1;
        Start(OpenMainContainer(/*previousPage=*/nullptr));
        return;
    }
    containerMain = containerPG2;
    const int answerIndex = static_cast<int>(state) - static_cast<int>(State::FastChoice);
    difficultyIconsPG2[answerIndex]->Active(true);  // a picture for the answer
    DisplayGuide();                                 // the advice
    Start(OpenMainContainer(containerPG1));
}

/// Shrinks the previous page, then makes the new page `containerMain` grow.
Sequence UiDifficultiesPanel::OpenMainContainer(Ref<Object> previousPage) {
    if (previousPage && previousPage->Active()) {
        UiOpenCloseController::Open(previousPage, /*endScale=*/vec3(0), PAGE_SCALE_SECONDS);
        co_await RealSeconds(PAGE_SCALE_SECONDS);
        previousPage->Active(false);
    }

    if (!containerMain || containerMain->Active()) co_return;
    containerMain->LocalScale(vec3(0));
    co_await NextFrame();
    containerMain->Active(true);
    UiOpenCloseController::Open(containerMain, /*endScale=*/vec3(1), PAGE_SCALE_SECONDS);
}

// ---- the question and its answers

/// The player's answers to the question: the game is too hard (fast), right (okay) or too easy (slow).
void UiDifficultiesPanel::PG1_Choice_Fast() { AnswerPaceQuestion(State::FastChoice); }
void UiDifficultiesPanel::PG1_Choice_Okay() { AnswerPaceQuestion(State::OkayChoice); }
void UiDifficultiesPanel::PG1_Choice_Slow() { AnswerPaceQuestion(State::SlowChoice); }

/// Opens the page with the advice for this answer. The panel will not ask again.
void UiDifficultiesPanel::AnswerPaceQuestion(State answer) {
    if (_curState != State::GamePacing || isTweening) return;  // answered already, or the panel is closing
    MarkAsAnswered();
    MainController::GenericTapSFX(/*soundIndex=*/0);
    CurState(answer);
}

void UiDifficultiesPanel::ChoicePG2::ChangeDifficultySprite(GameDifficulty difficulty) const {
    parent->Active(true);
    // The icon is a sliced sprite, so it keeps its size with any image.
    icon->spriteName =
        "difficulty_" + (difficulty == GameDifficulty::Medium ? "normal" : Text::Lower(ToText(difficulty)));
}

/// Shows the advice for the player's answer. Offers an easier or a harder difficulty if the answer asks for one.
void UiDifficultiesPanel::DisplayGuide() {
    const GameDifficulty current = MainController::Difficulty();
    // -1 if the game is too hard (FastChoice), 0 if it is right (OkayChoice), 1 if it is too easy (SlowChoice).
    const int difficultyStep = static_cast<int>(_curState) - static_cast<int>(State::OkayChoice);
    const int wantedDifficulty = static_cast<int>(current) + difficultyStep;
    const auto showAdvice = [this](const char* advice) { contentLabelPG2->text = Localized(advice); };

    if (wantedDifficulty < static_cast<int>(GameDifficulty::Easy))
        return showAdvice("Check out the Tips Collection to help you in your journey.");
    if (wantedDifficulty > static_cast<int>(GameDifficulty::Hard))
        return showAdvice(
            "Subsequent levels will be more of a challenge. There’s also Challenge Modes if you want to test your "
            "limit.");
    if (difficultyStep == 0) {
        DisplayGuide_CurrentDifficulty();  // shows the button that keeps the difficulty
        return showAdvice("Great! For a different pace, there are other difficulties and Challenge Mode.");
    }
    // Show a button for each of the two difficulties.
    DisplayGuide_ChangeDifficulty(current, static_cast<GameDifficulty>(wantedDifficulty));
    showAdvice(difficultyStep < 0 ? "We recommend trying out an easier difficulty."
                                  : "We recommend trying out a harder difficulty.");
}

void UiDifficultiesPanel::DisplayGuide_ChangeDifficulty(GameDifficulty currentDifficulty,
                                                        GameDifficulty offeredDifficulty) {
    choicesPG2[0].ChangeDifficultySprite(currentDifficulty);
    choicesPG2[1].ChangeDifficultySprite(offeredDifficulty);
    newDifficulty = offeredDifficulty;
}

void UiDifficultiesPanel::DisplayGuide_CurrentDifficulty() {
    newDifficulty = MainController::Difficulty();
    choicesPG2[2].ChangeDifficultySprite(newDifficulty);
}

void UiDifficultiesPanel::KeepDifficultyBtn() {
    if (_curState != State::GamePacing) OnCloseBtnClick();
}
void UiDifficultiesPanel::ChangeDifficultyBtn() {
    if (_curState == State::GamePacing || isTweening) return;
    MainController::Difficulty(newDifficulty);
    UiLevelDetailController::OriDifficulty(newDifficulty);
    OnCloseBtnClick();
}

// ---- closing

/// Shrinks the open page, then calls `Close`. The question counts as answered, so the panel will not open again.
void UiDifficultiesPanel::OnCloseBtnClick() {
    if (_curState == State::None || isTweening) return;
    MarkAsAnswered();
    isTweening = true;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    Stop(&UiDifficultiesPanel::OpenMainContainer);  // the page may still be opening
    UiOpenCloseController::Close(containerMain, PAGE_SCALE_SECONDS, object, "Close", /*fadeOutDimScreen=*/true);
}

/// Called when the open page has shrunk. Closes the panel.
void UiDifficultiesPanel::Close() {
    isTweening = false;
    UiMenuController::OpenPanel(MenuPanel::Type::Difficulties, /*shouldOpen=*/false, /*fadeDimScreen=*/true);
    UiAtlasManager::UnloadAtlases(DIFFICULTY_ATLASES);
    CurState(State::None);
    // The card of a won level opens several panels with questions, one after the other. It listens to `onPanelClose` to
    // open the next one.
    if (onPanelClose.HasHandlers()) return onPanelClose();
    UiLevelCard::ShowMapButtons();  // they were hidden until the last question
}
