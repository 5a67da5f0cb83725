#pragma once

#include <functional>
#include <set>
#include <string>

#include "core/CachedTransformObject.h"

class UILabel;

/// Shows short hints to the player, below the experience bar. The lessons in the first two levels show their texts in
/// the same place. While such a text is visible, no hint appears.
class UiHintController final : public CachedTransformObject {
public:
    static constexpr const char* NOT_ENOUGH_MANA = "Not enough mana yet.";

    /// Shows a hint, but only once in each battle. Does nothing while another hint or a lesson is open.
    static void ShowOnce(const std::string& hintText);
    /// Shows a hint once in each battle, but only in the first two levels, where lessons teach the game to new players.
    static void ShowOnceToBeginners(const std::string& hintText);
    /// Shows a hint in place of the current one, for example to explain why a touch did nothing. The same hint can
    /// appear any number of times. If `stillApplies` is given, the hint disappears as soon as this function returns
    /// false.
    static void ShowNow(const std::string& hintText, std::function<bool()> stillApplies = {});
    /// Hides this hint if it is shown, because the player no longer needs it.
    static void HideIfShown(const std::string& hintText);
    /// Hides the hint that is shown, if any. Called when a lesson shows a text in the same place, for example.
    static void HideCurrent();
    static void ForgetBattle();

    void OnCreated() override;
    void OnFrame() override;

private:
    Sequence Show(std::string hintText);

    Ref<UILabel> label;
    std::set<std::string> shownTexts;
    std::function<bool()> currentHintStillApplies;  // the hint disappears when this returns false; can be empty

    inline static Ref<UiHintController> hint;
    DESCRIBE(UiHintController, (CachedTransformObject), label)
};
