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
    /// The skills for each level, starting with level 2. Only the first choice of a level is used.
    std::vector<LvlUpSkillsInfo> levelUpPathInfos;

    /// Returns what a class learns at a level. Returns null if that is not known, because no unit of the class exists
    /// yet.
    static const LvlUpSkillsInfo* GetSkillInfo(PlayerClassType classType, int level);
    static bool HasListenerOfClass(PlayerClassType classType);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    PlayerController* Controller();
    BaseStaff* Staff();
    /// Returns null if there is no entry for this level.
    const LvlUpSkillsInfo* SkillsAtLevel(int level) const;
    void LevelUpEventHandler(PlayerController* controller);

    inline static Registry<LevelUpListener> listeners;  // contains one listener for each class
    std::optional<Ref<PlayerController>> _controller;
    std::optional<Ref<BaseStaff>> _staff;

    DESCRIBE(LevelUpListener, (CachedTransformObject), levelUpPathInfos)
};
