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
    /// From level 2 on. Only the first choice of a level is ever learnt.
    std::vector<LvlUpSkillsInfo> levelUpPathInfos;

    /// What a class learns at a level, as far as one of it is known.
    static const LvlUpSkillsInfo* GetSkillInfo(PlayerClassType classType, int level);
    static bool HasListenerOfClass(PlayerClassType classType);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    PlayerController* Controller();
    BaseStaff* Staff();
    /// None if the path ends before that level.
    const LvlUpSkillsInfo* InfoOf(int level) const;
    void LevelUpEventHandler(PlayerController* controller);

    inline static Registry<LevelUpListener> listeners;  // one for each class
    std::optional<Ref<PlayerController>> _controller;
    std::optional<Ref<BaseStaff>> _staff;

    DESCRIBE(LevelUpListener, (CachedTransformObject), levelUpPathInfos)
};
