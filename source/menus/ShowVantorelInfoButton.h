#pragma once

#include <string>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UiButtonController;

/// The player's answer to a prompt. The prompts of `ShowVantorelInfoButton` do not ask for a rating, but use the same
/// panel, so RATED is the answer of their first button, REMIND of the second one, and DECLINED of "Back".
ENUM(NativeDialogResult, NONE, YES, NO, RATED, DECLINED, REMIND, CANCEL)

/// A button that tells who made the game. It shows up to three prompts, one after the other. Their buttons open web
/// pages of the developer. This class can also slide a panel with credits in and out.
class ShowVantorelInfoButton : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void OnFrame() override;

    /// Called when the player has answered the first prompt. Opens the store, or the second prompt.
    void OnCompleteFirst(NativeDialogResult result);
    /// Called when the player has answered the second prompt. Opens the page with other games, or the third prompt.
    void OnCompleteSecond(NativeDialogResult result);
    /// Called when the player has answered the third prompt. Opens the game's page on Twitter or Facebook.
    void OnCompleteThird(NativeDialogResult result);

    Sequence ShowCreditPanel();
    void CreditBackBtn_onButtonClick();

private:
    using AnswerHandler = void (ShowVantorelInfoButton::*)(NativeDialogResult);
    void ShowPrompt(const std::string& title, const std::string& message, const std::string& firstButton,
                    const std::string& secondButton, AnswerHandler onAnswered);

    std::string buttonSound;
    Ref<Object> creditPanel;
    Ref<UiButtonController> creditBackBtn;
    // Pages that the prompts can open. An empty address opens nothing.
    std::string storeURL, developerURL, twitterURL, faceBookURL, webSite;
    bool canClick = true;      // false for a moment after a tap on this button
    bool canUsebutton = true;  // false for a moment after a tap on `creditBackBtn`

    DESCRIBE(ShowVantorelInfoButton, (), buttonSound, creditPanel, creditBackBtn, storeURL, developerURL, twitterURL,
             faceBookURL, webSite, canClick, canUsebutton, OnClick, ShowCreditPanel)
};
