#pragma once

#include "menus/TavernCards.h"

/// Who would like to come along, and who does already.
class RecruitPanel : public TavernCards {
public:
    void Init();

private:
    DESCRIBE(RecruitPanel, (TavernCards))
};
