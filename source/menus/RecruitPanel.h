#pragma once

#include "menus/TavernCards.h"
#include "records/ClassAndSkill.h"

class RecruitCard;

/// Who would like to come along, and who does already.
class RecruitPanel : public TavernCards {
public:
    void Init();
    /// None if nobody of the class is there.
    RecruitCard* GetRecruitCard(PlayerClassType classType) const;

private:
    DESCRIBE(RecruitPanel, (TavernCards))
};
