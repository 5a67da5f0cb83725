#pragma once

#include <functional>
#include <set>
#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// A sentence below the stars, between the steps of lessons, which have words of their own there.
class UiHintController final : public CachedTransformObject {
public:
    static constexpr const char* TOO_DEAR = "Not enough mana yet.";

    /// Tells in passing what no hand can show, once in a battle.
    static void Remind(const std::string& words);
    /// So, but only somebody new: in the levels of the first two lessons.
    static void Tell(const std::string& words);
    /// Says why a touch did nothing, as often as it is asked, and no longer than that is so.
    static void Answer(const std::string& words, std::function<bool()> isSo = {});
    /// Nobody needs to read these any more.
    static void Done(const std::string& words);
    /// A lesson begins to speak.
    static void GiveWay();
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence Show(std::string words);

    Ref<UILabel> label;
    std::set<std::string> told;
    std::function<bool()> isStillSo;  // what it says now

    inline static Ref<UiHintController> hint;
    DESCRIBE(UiHintController, (CachedTransformObject), label)
};
