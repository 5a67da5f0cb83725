#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/ComponentType.h"
#include "records/Skill.h"

class UISprite;

/// A button of the battle interface. Its type says what it is for: a skill of the summoner, the pause, or the developer
/// overlay, for example.
class UiGameComponentController final : public CachedTransformObject, public Touchable {
public:
    using ComponentType = ::ComponentType;

    ComponentType componentType = ComponentType::Pause;
    Ref<UISprite> sprite;  // the picture on the button; a locked skill shows "activeskill_locked"

    inline static Registry<UiGameComponentController> uiGameComponents;

    // ---- buttons and their skills; `ComponentType::Empty` belongs to `Skill::Type::None`
    static ComponentType ButtonOf(Skill::Type skill);
    static Skill::Type SkillOf(ComponentType button);
    /// Returns the text that tells the player how to use the skill.
    static const char* UsageHint(Skill::Type skill);

    /// Selects the skill of the button with this type, so that the player can aim it. If the skill is selected already,
    /// deselects it.
    static void UseSkillBtnComponent(ComponentType type);
    /// Whether the summoner can use skills now: the battle is not paused, and she is alive.
    static bool CanUseSkillButton();
    /// Whether this is the button of an unlocked skill. The skill may be cooling down.
    bool CanPress() const;
    void ChangeSprite(const std::string& spriteName);
    ComponentType GetActiveComponent() const { return activeComponent; }

    void OnCreated() override;
    void OnPress(bool isPressed) override;
    void OnClick() override;

private:
    void ShowWhyLocked() const;
    void ShowHowToUse() const;
    static void OpenCardSelection(bool isOpen);
    void BecomeConfirmButton();
    void Confirm();

    /// The real type of the button while the button waits for a second tap as confirmation. Meanwhile, `componentType`
    /// is Confirm_Selection.
    ComponentType activeComponent = ComponentType::Pause;
    Ref<UISprite> slicedSprite;
    DESCRIBE(UiGameComponentController, (CachedTransformObject), componentType, sprite, OnClick)
};
