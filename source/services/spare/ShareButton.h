#pragma once

#include <string>

#include "core/CachedTransformObject.h"
#include "engine/interface/Touchable.h"
#include "services/spare/OnRenderListener.h"

/// Shares a screenshot. The button is invisible and cannot be touched. Other code has to call `OnClick`.
class ShareButton : public CachedTransformObject, public Touchable {
public:
    void OnEnabled() override;
    void OnClick() override;

private:
    void OnPostRenderEventHandler(OnRenderListener* listener);

    Ref<OnRenderListener> onRenderListener;
    std::string link;  // web address that is shared with the screenshot
    DESCRIBE(ShareButton, (CachedTransformObject), onRenderListener, link, OnClick)
};
