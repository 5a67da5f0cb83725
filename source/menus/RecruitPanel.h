#pragma once

#include "menus/TavernCards.h"
#include "records/ClassAndSkill.h"

class RecruitCard;

/// The tavern page with the units that can be hired, and those that have been.
class RecruitPanel : public TavernCards {
public:
    void Init();
    /// Returns the card of this class, or null if there is none.
    RecruitCard* GetRecruitCard(PlayerClassType classType) const;

private:
    DESCRIBE(RecruitPanel, (TavernCards))
};
