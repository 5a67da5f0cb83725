#pragma once

#include "core/CachedTransformObject.h"

class UIAnchor;
class UISprite;

/// The parts of the interface that are visible throughout a battle. The skills, the experience bar and the challenge
/// label slide in when the battle is ready. This class also marks where the player can drop a card or unit, and where
/// an order was refused.
class UiMainController final : public CachedTransformObject {
public:
    inline static Ref<UiMainController> uiMain;
    /// Despite its name, the y position of the object that contains the skill buttons, while they are visible. This
    /// position is counted up from the lower edge of the screen, which is 768 units high. The buttons themselves lie
    /// almost a screen height lower.
    static constexpr float InfoBarShow = 765;
    /// Despite its name, the y position of the object that contains the skill buttons, while they are hidden. The
    /// buttons themselves lie almost a screen height lower, and so below the lower edge of the screen.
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

    /// Slides the skill buttons, the experience bar and the challenge label into the screen.
    static void ShowHiddenUIs();
    /// Hides the skill buttons, the experience bar and the challenge label until the next battle is ready.
    static void HideUIs();
    static void ShowChallengeLabel(bool isVisible);

    /// Shakes a button and plays a sound, to show that the button cannot be used now.
    static void ShakeButton(Object* button);
    /// Shows a cross for half a second where the player has given an order that was refused. `position` is measured
    /// from the upper left corner of the interface's design (1024 x 768 units), with a negative y.
    static void ShowCancelSprite(vec3 position);
    static void FadeOutCancelSprite();
    static void HideCancelSprite();

    /// Shows or hides the glow under the finger. It means that the player can drop the card or unit that he is
    /// dragging.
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
