#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "records/ComponentType.h"
#include "records/Skill.h"

class UISprite;

/// A button of the battle interface that knows what it is for: a skill of the summoner, the pause, the developers'
/// overlay.
class UiGameComponentController final : public CachedTransformObject, public Touchable {
public:
    using ComponentType = ::ComponentType;

    ComponentType componentType = ComponentType::Pause;
    Ref<UISprite> sprite;  // its face; a locked one cannot be pressed

    inline static Registry<UiGameComponentController> uiGameComponents;

    // ---- which button belongs to which skill; Empty and None belong together
    static ComponentType ButtonOf(Skill::Type skill);
    static Skill::Type SkillOf(ComponentType button);
    /// What one does with it.
    static const char* UseOf(Skill::Type skill);

    /// Chooses a skill to aim. The same again drops it.
    static void UseSkillBtnComponent(ComponentType type);
    static bool CanUseSkillButton();
    bool CanPress() const;
    void ChangeSprite(const std::string& spriteName);
    ComponentType GetActiveComponent() const { return activeComponent; }

    void OnCreated() override;
    void OnPress(bool isPressed) override;
    void OnClick() override;

private:
    void SayWhyLocked() const;
    void SayHowToUse() const;
    static void OpenCardSelection(bool isOpen);
    void AskToConfirm();
    void Confirm();

    ComponentType activeComponent = ComponentType::Pause;  // what it asks to confirm
    Ref<UISprite> slicedSprite;
    DESCRIBE(UiGameComponentController, (CachedTransformObject), componentType, sprite, OnClick)
};
