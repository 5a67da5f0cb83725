/*
 * Stores the consent to automatic sign-in as 1 or 0 in the preferences; any value but 1 counts as
 * no.
 */
#include "services/BaseGameServiceManager.h"

#include "engine/data/Preferences.h"

DESCRIBED_BEHAVIOUR(BaseGameServiceManager);

bool BaseGameServiceManager::ShouldAutoSignIn() { return Preferences::Int(PLAYER_PREF_AUTO_LOGIN) == 1; }
void BaseGameServiceManager::ShouldAutoSignIn(bool shouldAutoSignIn) {
    Preferences::Int(PLAYER_PREF_AUTO_LOGIN, shouldAutoSignIn ? 1 : 0);
}
