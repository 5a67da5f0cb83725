#pragma once

#include <functional>
#include <set>
#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// A hint for the player below the stars. It is not shown while a lesson has its own text there.
class UiHintController final : public CachedTransformObject {
public:
    static constexpr const char* TOO_DEAR = "Not enough mana yet.";

    /// Shows a hint once in a battle. Does nothing while another hint or a lesson is open.
    static void Remind(const std::string& words);
    /// Like Remind, but only in the levels of the first two lessons, where the player is new.
    static void Tell(const std::string& words);
    /// Explains why a touch did nothing. The text can be shown any number of times, and disappears when `isSo` returns
    /// false.
    static void Answer(const std::string& words, std::function<bool()> isSo = {});
    /// Hides this hint, because the player does not need it any more.
    static void Done(const std::string& words);
    /// Hides the hint that is shown, for example when a lesson shows a text.
    static void GiveWay();
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence Show(std::string words);

    Ref<UILabel> label;
    std::set<std::string> told;
    std::function<bool()> isStillSo;  // whether the present hint still applies; may be empty

    inline static Ref<UiHintController> hint;
    DESCRIBE(UiHintController, (CachedTransformObject), label)
};
