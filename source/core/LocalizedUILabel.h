#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// Translates a label whose text is authored in the layout. A new text that somebody puts on it is translated when the
/// label is shown again.
class LocalizedUILabel : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Ref<UILabel> thisLabel;  // that of the same object, unless another is set
    std::string oriTextBeforeLocalized, translatedText;
    DESCRIBE(LocalizedUILabel, (), thisLabel, oriTextBeforeLocalized, translatedText)
};
