#pragma once

#include <vector>

#include "engine/Engine.h"

class UIWidget;

/// Keeps a row of widgets, such as an icon and its label, in the middle of a button, however long the label is in the
/// player's language.
class SideBySide : public Behaviour {
public:
    /// Places the widgets from left to right, centred on their parent. `gap` is the space between two widgets, in units
    /// of the interface (the screen is 768 units high).
    static void Arrange(const std::vector<Ref<UIWidget>>& row, float gap);

    void OnFrame() override;

private:
    std::vector<Ref<UIWidget>> line;
    float gap = 0;
    float arrangedWidth = -1;  // width of the row when it was last arranged; -1 before the first time
    DESCRIBE(SideBySide, (), line, gap)
};
