/*
 * On a click, deactivates the object that `root` refers to.
 */
#include "core/DeActiveSceneObject.h"

DESCRIBED_BEHAVIOUR(DeActiveSceneObject);

void DeActiveSceneObject::OnClick() { root->Active(false); }
