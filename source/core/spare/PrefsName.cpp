/*
 * Keeps the active slot's index in the singleton; a negative index counts as not chosen.
 */
#include "core/spare/PrefsName.h"

#include <stdexcept>

DESCRIBED_BEHAVIOUR(PrefsName);

int PrefsName::GameSlot() {
    const int slot = Instance()->_gameSlot;
    if (slot < 0) throw std::logic_error("Please assign game slot before use it");
    return slot;
}
void PrefsName::GameSlot(int slot) { Instance()->_gameSlot = slot; }

// Slot 2 gives "UpgradeFac2". Throws while no slot is chosen.
std::string PrefsName::GetUpgradeFacilitySaveName() { return "UpgradeFac" + std::to_string(GameSlot()); }
