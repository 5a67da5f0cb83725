#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/ComponentType.h"
#include "records/Skill.h"

class UISprite;

/// A button of the battle interface that knows its purpose: a skill of the summoner, the pause, or the developer
/// overlay.
class UiGameComponentController final : public CachedTransformObject, public Touchable {
public:
    using ComponentType = ::ComponentType;

    ComponentType componentType = ComponentType::Pause;
    Ref<UISprite> sprite;  // the button's picture, which also shows whether the button is locked

    inline static Registry<UiGameComponentController> uiGameComponents;

    // ---- buttons and their skills; `ComponentType::Empty` belongs to `Skill::Type::None`
    static ComponentType ButtonOf(Skill::Type skill);
    static Skill::Type SkillOf(ComponentType button);
    /// Returns the text that tells the player how to use the skill.
    static const char* UsageHint(Skill::Type skill);

    /// Selects a skill to aim. Deselects it if it is already selected.
    static void UseSkillBtnComponent(ComponentType type);
    static bool CanUseSkillButton();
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

    ComponentType activeComponent = ComponentType::Pause;  // `componentType` before the button asked for confirmation
    Ref<UISprite> slicedSprite;
    DESCRIBE(UiGameComponentController, (CachedTransformObject), componentType, sprite, OnClick)
};
