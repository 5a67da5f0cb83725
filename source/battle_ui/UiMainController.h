#pragma once

#include "core/CachedTransformObject.h"

class UIAnchor;
class UISprite;

/// The main parts of the battle interface, such as the skill buttons and the experience bar. This class shows and hides
/// them. It also shows two marks on the battlefield: a glow where the player can drop a card or unit, and a cross where
/// he has given an order that is not possible.
class UiMainController final : public CachedTransformObject {
public:
    inline static Ref<UiMainController> uiMain;
    /// The y position of the object that contains the skill buttons, while the buttons are visible. It is counted up
    /// from the lower edge of the screen, which is 768 units high.
    static constexpr float InfoBarShow = 765;
    /// The y position of the object that contains the skill buttons, while the buttons are hidden below the screen. It
    /// is counted up from the lower edge of the screen, which is 768 units high.
    static constexpr float InfoBarHide = 618;

    // ---- parts of the battle interface. Each function returns null if the layout does not have the part.
    static UIAnchor* anchor_info_bar();
    static UIAnchor* anchor_challenge();
    static UIAnchor* anchor_exp_bar();
    static UIAnchor* anchor_settings();
    static UIAnchor* anchor_mana_spell_book();
    static UIAnchor* anchor_center_info_bar();
    /// Returns the parent of all skill buttons.
    static Object* skillBtnsBox();
    static Object* SkillsHolder() { return skillBtnsBox(); }
    static Object* ExpBar();
    /// Returns the label that marks a battle in Challenge mode.
    static Object* ChLabel();

    /// Slides the skill buttons, the experience bar and the label of Challenge mode into the screen.
    static void ShowHiddenUIs();
    /// Hides the skill buttons, the experience bar and the label of Challenge mode. They appear again when the next
    /// battle is ready.
    static void HideUIs();
    static void ShowChallengeLabel(bool isVisible);

    /// Shakes a button and plays a sound, to show that the button cannot be used now.
    static void ShakeButton(Object* button);
    /// Shows a cross for half a second where the player has given an order that is not possible. `position` is in
    /// design coordinates, from (0, 0) in the upper left corner to (1024, -768) in the lower right corner.
    static void ShowCancelSprite(vec3 position);
    static void FadeOutCancelSprite();
    static void HideCancelSprite();

    /// Shows or hides the glow under the player's finger. The glow means that he can drop the dragged card or unit.
    static void ShowGlowSprite(bool isVisible);
    static void ReposGlowSprite(vec3 position, int depth);

    void OnCreated() override;
    void OnStarted() override;

private:
    /// The parts of the interface, found by name when the layout has been loaded.
    struct Parts {
        Ref<UIAnchor> infoBarAnchor, challengeAnchor, expBarAnchor;
        Ref<UIAnchor> settingsAnchor, spellBookAnchor, centerInfoBarAnchor;
        Ref<Object> skillButtons, experienceBar, challengeLabelObject;
    };
    Parts parts;
    void CreateSkillsRibbon();

    Ref<UISprite> cancelSprite, glowSprite, challengeLabel;
    vec3 cancelSpriteScale{1};  // scale of the cross when it has grown to its full size
    vec3 glowSpriteScale{1};    // scale of the glow when it has grown to its full size
    DESCRIBE(UiMainController, (CachedTransformObject), cancelSprite, glowSprite, challengeLabel, ShowHiddenUIs)
};
