#pragma once

#include "core/CachedTransformObject.h"

class UISprite;
struct SaveSlot;
enum class ComponentType;

/// Introduces a new skill of the summoner: a sign stays above the skill's button until the player has used the skill
/// once. The sign is hidden while the skill is selected. A tap on the sign opens the popup that explains the skill.
class SkillTutorial : public CachedTransformObject {
public:
    /// Returns the centre of the skill's button in design coordinates (1024 x 768), or zero if there is no such button.
    static vec3 SkillButtonCentre(ComponentType skill);

    void OnCreated() override;
    void OnFrame() override;

protected:
    /// Whether `level` is being played in Story mode and the game settings allow the lesson about the skill.
    static bool IsLessonActive(const char* level, bool isAllowedBySettings);
    /// Unlocks the skill. Marks the skill's button with a sign, unless the player has used the skill before.
    void Open(ComponentType skill);
    /// Ends the lesson because the player has used the skill. The lesson can only come back after a save slot has been
    /// chosen, because the slot may belong to another player.
    void EndForGood();
    void Close();
    bool IsOpen() const { return isOpen; }

private:
    /// Called when a save slot is chosen. The lesson can come back then, because the slot may belong to another player.
    void OnSaveSlotChosen(const SaveSlot&) { isUsed = false; }
    void ShowSign(bool isShown) const;
    /// Opens the popup that explains the skill.
    void Explain();

    Ref<UISprite> newSkillSign;
    ComponentType taughtSkill{};
    bool isOpen = false, isUsed = false;
    DESCRIBE(SkillTutorial, (CachedTransformObject), newSkillSign, isOpen, isUsed)
};
