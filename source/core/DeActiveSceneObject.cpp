#include "core/DeActiveSceneObject.h"

#include "engine/data/DescribedBehaviour.h"

DESCRIBED_BEHAVIOUR(DeActiveSceneObject);

void DeActiveSceneObject::OnClick() { root->Active(false); }
