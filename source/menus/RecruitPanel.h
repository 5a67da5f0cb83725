#pragma once

#include "menus/TavernCards.h"
#include "records/ClassAndSkill.h"

class RecruitCard;

/// The tavern page with a card for each unit that can be hired, or has already been hired.
class RecruitPanel : public TavernCards {
public:
    void Init();
    /// Returns the card of the unit of this class, or null if there is none.
    RecruitCard* GetRecruitCard(PlayerClassType classType) const;

private:
    DESCRIBE(RecruitPanel, (TavernCards))
};
