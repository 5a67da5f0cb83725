#pragma once

#include "core/CachedTransformObject.h"

class UIAnchor;
class UISprite;

/// The parts of the interface that are visible throughout a battle. The skills, the experience bar and the challenge
/// label slide in when the battle is ready. This class also marks where the player can drop something, and where an
/// order was refused.
class UiMainController final : public CachedTransformObject {
public:
    inline static Ref<UiMainController> uiMain;
    /// y of the group with the skill buttons, while the group is visible and while it is hidden.
    static constexpr float InfoBarShow = 765, InfoBarHide = 618;

    // ---- groups; null if the layout does not have them
    static UIAnchor* anchor_info_bar();
    static UIAnchor* anchor_challenge();
    static UIAnchor* anchor_exp_bar();
    static UIAnchor* anchor_settings();
    static UIAnchor* anchor_mana_spell_book();
    static UIAnchor* anchor_center_info_bar();
    static Object* skillBtnsBox();
    static Object* SkillsHolder() { return skillBtnsBox(); }
    static Object* ExpBar();
    static Object* ChLabel();

    static void ShowHiddenUIs();
    /// Moves the groups back to their hidden positions before the next battle.
    static void HideUIs();
    static void ShowChallengeLabel(bool isVisible);

    /// Shakes a button and plays a sound, because the button cannot be used now.
    static void ShakeButton(Object* button);
    /// Shows a cross for half a second, because an order was refused. The position is in interface coordinates.
    static void ShowCancelSprite(vec3 position);
    static void FadeOutCancelSprite();
    static void HideCancelSprite();

    /// Shows or hides the glow that marks where the player can drop something.
    static void ShowGlowSprite(bool isVisible);
    static void ReposGlowSprite(vec3 position, int depth);

    void OnCreated() override;
    void OnStarted() override;

private:
    struct Groups {
        Ref<UIAnchor> infoBar, challenge, expBar, settings, manaSpellBook, centerInfoBar;
        Ref<Object> skills, expBarBody, challengeLabel;
    };
    Groups groups;
    void CreateSkillsRibbon();

    Ref<UISprite> cancelSprite, glowSprite, challengeLabel;
    vec3 cancelSpriteScale{1}, glowSpriteScale{1};
    DESCRIBE(UiMainController, (CachedTransformObject), cancelSprite, glowSprite, challengeLabel, ShowHiddenUIs)
};
