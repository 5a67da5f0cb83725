/*
 * Stores one stage with an order number, and declares its type description, which a source file
 * instantiates.
 */
#pragma once

#include "records/SceneInfoData.h"

/// A stored stage, for example "Levels/Challenge/Easy/Level 3".
struct SceneInfoHandler {
    int order = 0;
    SceneInfoData::SceneInfo sceneInfo;
    DESCRIBE(SceneInfoHandler, (), order, sceneInfo)
};

template <class T>
const Type& TypeOf();
extern template const Type& TypeOf<SceneInfoHandler>();
