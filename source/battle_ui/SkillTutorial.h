#pragma once

#include "core/CachedTransformObject.h"

class UISprite;
struct SaveSlot;
enum class ComponentType;

/// Introduces a skill of the summoner: a sign bobs above its button until the player selects it, and comes back until
/// the skill has been used. A tap on the sign opens the page that explains the skill.
class SkillTutorial : public CachedTransformObject {
public:
    /// Where the middle of a skill's disc is in the design.
    static vec3 SkillButtonPlace(ComponentType skill);

    void OnCreated() override;
    void OnFrame() override;

protected:
    /// The story's level where a skill is new.
    static bool IsPlayed(const char* level, bool isEnabled);
    /// Unlocks the skill, too.
    void Open(ComponentType skill);
    void Use();
    void Close();
    bool IsOpen() const { return isOpen; }

private:
    /// Somebody else may play now.
    void ForgetPlayer(const SaveSlot&) { isUsed = false; }
    void ShowSign(bool isShown) const;
    void Explain();

    Ref<UISprite> newSkillSign;
    ComponentType taught{};
    bool isOpen = false, isUsed = false;
    DESCRIBE(SkillTutorial, (CachedTransformObject), newSkillSign, isOpen, isUsed)
};
