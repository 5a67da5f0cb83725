#pragma once

#include "core/CachedTransformObject.h"

/// The book of tips. It has no pages yet.
class UiTipsCollectionController : public CachedTransformObject {
public:
    static void Init() {}
};
