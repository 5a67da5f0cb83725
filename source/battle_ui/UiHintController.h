#pragma once

#include <set>
#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// Tells somebody new in passing what no hand can show. It speaks in the levels of the first two lessons, between their
/// steps, and says everything once in a battle.
class UiHintController final : public CachedTransformObject {
public:
    static void Tell(const std::string& words);
    static void ForgetBattle();

    void OnCreated() override;

private:
    Sequence Show(std::string words);

    Ref<UILabel> label;
    std::set<std::string> told;

    static Ref<UiHintController> hint;
    DESCRIBE(UiHintController, (CachedTransformObject), label)
};
