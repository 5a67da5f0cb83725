#pragma once

#include <string>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UiButtonController;

/// The answer to a prompt. `ShowVantorelInfoButton` uses RATED for the first button, REMIND for the second one, and
/// DECLINED for "Back".
ENUM(NativeDialogResult, NONE, YES, NO, RATED, DECLINED, REMIND, CANCEL)

/// A button that tells who made the game, in up to three prompts that lead to the developer's pages. It can also slide
/// a panel with credits in and out.
class ShowVantorelInfoButton : public Behaviour, public Touchable {
public:
    void OnClick() override;
    void OnFrame() override;

    // Called with the answer to the first, second and third prompt.
    void OnCompleteFirst(NativeDialogResult result);
    void OnCompleteSecond(NativeDialogResult result);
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
