#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

/// Deactivates another object when this one is clicked.
class DeActiveSceneObject : public Behaviour, public Touchable {
public:
    Ref<Object> root;
    DESCRIBE(DeActiveSceneObject, (), root)

    void OnClick() override;
};
