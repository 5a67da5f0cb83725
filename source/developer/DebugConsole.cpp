#include "developer/DebugConsole.h"

#include <charconv>
#include <string>

#include "developer/DebugOptions.h"
#include "engine/draw/Overlay.h"

namespace {
constexpr float CONSOLE_WIDTH = 260, ROW_HEIGHT = 40, ROW_GAP = 5;
constexpr float NAME_WIDTH_FRACTION = 0.7f;  // of a row; the rest is for the number
Rect consoleArea{20, 20, CONSOLE_WIDTH, 7 * ROW_HEIGHT + ROW_GAP};
float nextRowOffset = 0;

/// Returns the area of the next row. Each call gives a row below the one before.
Rect NextRow() {
    nextRowOffset += ROW_HEIGHT;
    return {consoleArea.x + ROW_GAP, consoleArea.y + nextRowOffset - ROW_HEIGHT + ROW_GAP, CONSOLE_WIDTH - 2 * ROW_GAP,
            ROW_HEIGHT - ROW_GAP};
}

/// Draws a row with a name and a text field, in which the developer can edit the number.
template <class Number>
void DrawNumberRow(const char* name, Number& number) {
    const Rect row = NextRow();
    const float nameWidth = row.width * NAME_WIDTH_FRACTION;
    Overlay::Box({row.x, row.y, nameWidth, row.height}, name);
    std::string text = fmt::format("{}", number);
    const bool wasEdited = Overlay::Field({row.x + nameWidth, row.y, row.width - nameWidth, row.height}, text);
    if (!wasEdited) return;
    Number enteredNumber{};
    const bool isNumber = std::from_chars(text.data(), text.data() + text.size(), enteredNumber).ec == std::errc();
    if (isNumber) number = enteredNumber;  // otherwise the old number stays
}

/// Draws the console with its buttons and numbers.
void DrawConsole() {
    DebugOptions& options = DebugOptions::Current();
    Overlay::Window(consoleArea, "Marrowvale Debug");
    nextRowOffset = ROW_HEIGHT / 2;  // leaves room for the title
    if (Overlay::Button(NextRow(), "ToggleEndlessLevels")) options.ToggleEndlessLevels();
    if (Overlay::Button(NextRow(), "InstantClearLevel")) options.InstantClearLevel();
    // The two checks below only list textures and texts with at least this many megabytes.
    DrawNumberRow("OnlyShowTextureSize", options.OnlyShowTextureSize);
    DrawNumberRow("OnlyShowTextAssetSize", options.OnlyShowTextAssetSize);
    if (Overlay::Button(NextRow(), "Check Memories")) options.CheckMemory();
    if (Overlay::Button(NextRow(), "Check Text Assets")) options.CheckTextAsset();
}
}  // namespace

void DebugConsole::Open() {
    Close();
    Overlay::onDraw.Add(&DrawConsole);
}
void DebugConsole::Close() { Overlay::onDraw.Remove(&DrawConsole); }
