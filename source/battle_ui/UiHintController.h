#pragma once

#include <functional>
#include <set>
#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// A hint for the player below the stars. It is not shown while a lesson has its own text there.
class UiHintController final : public CachedTransformObject {
public:
    static constexpr const char* NOT_ENOUGH_MANA = "Not enough mana yet.";

    /// Shows a hint once in a battle. Does nothing while another hint or a lesson is open.
    static void ShowOnce(const std::string& hintText);
    /// Like Remind, but only in the levels of the first two lessons, where the player is new.
    static void ShowOnceToBeginners(const std::string& hintText);
    /// Explains why a touch did nothing. The text can be shown any number of times, and disappears when `stillApplies`
    /// returns false.
    static void ShowNow(const std::string& hintText, std::function<bool()> stillApplies = {});
    /// Hides this hint, because the player does not need it any more.
    static void HideIfShown(const std::string& hintText);
    /// Hides the hint that is shown, for example when a lesson shows a text.
    static void HideCurrent();
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence Show(std::string hintText);

    Ref<UILabel> label;
    std::set<std::string> shownTexts;
    std::function<bool()> currentHintStillApplies;  // whether the present hint still applies; may be empty

    inline static Ref<UiHintController> hint;
    DESCRIBE(UiHintController, (CachedTransformObject), label)
};
