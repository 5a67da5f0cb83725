#pragma once

#include <vector>

#include "engine/Engine.h"

class UIWidget;

/// Keeps a sign and its word, or whatever else makes a line, in the middle of a button, however long the word is in the
/// player's language.
class SideBySide : public Behaviour {
public:
    /// From left to right, about the middle of their parent.
    static void Arrange(const std::vector<Ref<UIWidget>>& line, float gap);

    void OnFrame() override;

private:
    std::vector<Ref<UIWidget>> line;
    float gap = 0;
    float arrangedWidth = -1;
    DESCRIBE(SideBySide, (), line, gap)
};
