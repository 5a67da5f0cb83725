#pragma once

#include <vector>

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"
#include "records/SkillPath.h"

class BaseStaff;
class PlayerController;

/// Teaches a unit the skills of each level that it reaches.
class LevelUpListener : public CachedTransformObject {
public:
    /// What the unit learns: the first entry is for level 2, the next one for level 3, and so on. An entry can list
    /// several choices; the unit always learns the first one.
    std::vector<LvlUpSkillsInfo> levelUpPathInfos;

    /// Returns what units of this class learn at a level. Returns null if there is nothing to learn, or if no unit of
    /// this class exists yet.
    static const LvlUpSkillsInfo* GetSkillInfo(PlayerClassType classType, int level);
    static bool HasListenerOfClass(PlayerClassType classType);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    PlayerController* Controller();
    BaseStaff* Staff();
    /// Returns the entry of levelUpPathInfos for this level, or null if there is none.
    const LvlUpSkillsInfo* SkillsAtLevel(int level) const;
    void LevelUpEventHandler(PlayerController* controller);

    /// Contains the first LevelUpListener of each class of units. GetSkillInfo needs no others, because all units of a
    /// class learn the same skills.
    inline static Registry<LevelUpListener> listeners;
    std::optional<Ref<PlayerController>> _controller;
    std::optional<Ref<BaseStaff>> _staff;

    DESCRIBE(LevelUpListener, (CachedTransformObject), levelUpPathInfos)
};
