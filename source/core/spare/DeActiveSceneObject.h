#pragma once

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

/// A click on this hides another object.
class DeActiveSceneObject : public Behaviour, public Touchable {
public:
    Ref<Object> root;
    DESCRIBE(DeActiveSceneObject, (), root)

    void OnClick() override;
};
