/*
 * Exempts the object from scene changes as soon as it is created.
 */
#include "game/BootBehaviours.h"

DESCRIBED_BEHAVIOUR(DontDestroyMain);

void DontDestroyMain::OnCreated() { object->KeepOverScenes(); }
