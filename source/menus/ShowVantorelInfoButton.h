#pragma once

#include <string>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UiButtonController;

/// The player's answer to a prompt of `ShowVantorelInfoButton`. Each prompt has three buttons: RATED is the first one,
/// REMIND the second one, and DECLINED the button "Back". The other values are not used.
ENUM(NativeDialogResult, NONE, YES, NO, RATED, DECLINED, REMIND, CANCEL)

/// A button that tells who made the game. A tap opens a prompt, whose buttons open web pages or further prompts. The
/// class can also show a panel with credits, but no layout has this panel yet.
class ShowVantorelInfoButton : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void OnFrame() override;

    /// Handles the answer to the first prompt. The button "Rate" opens the game's store page. The button "Vantorel",
    /// the name of the developer, opens the second prompt.
    void OnCompleteFirst(NativeDialogResult result);
    /// Handles the answer to the second prompt. The button "Our Games" opens a web page with other games, and "Follow
    /// Us" opens the third prompt.
    void OnCompleteSecond(NativeDialogResult result);
    /// Handles the answer to the third prompt. The buttons "Twitter" and "Facebook" open the game's pages there.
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
    bool canClick = true;  // false for a moment after a tap on this button
    /// Whether the button that closes the credits reacts to taps. False for a moment after each tap on it.
    bool canUsebutton = true;

    DESCRIBE(ShowVantorelInfoButton, (), buttonSound, creditPanel, creditBackBtn, storeURL, developerURL, twitterURL,
             faceBookURL, webSite, canClick, canUsebutton, OnClick, ShowCreditPanel)
};
