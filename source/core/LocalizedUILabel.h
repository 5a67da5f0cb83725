#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// Translates a label whose text is authored in the layout. If code changes the text, the new text is translated when
/// the label is next enabled.
class LocalizedUILabel : public Behaviour {
public:
    void OnCreated() override;
    void OnEnabled() override;

private:
    Ref<UILabel> thisLabel;  // the label to translate; by default, the one on the same object
    std::string oriTextBeforeLocalized, translatedText;
    DESCRIBE(LocalizedUILabel, (), thisLabel, oriTextBeforeLocalized, translatedText)
};
