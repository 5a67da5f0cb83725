#include "developer/DebugConsole.h"

#include <charconv>
#include <string>

#include "developer/DebugOptions.h"
#include "engine/draw/Overlay.h"

namespace {
constexpr float CONSOLE_WIDTH = 260, ROW_HEIGHT = 40, ROW_GAP = 5;
Rect consoleArea{20, 20, CONSOLE_WIDTH, 7 * ROW_HEIGHT + ROW_GAP};
float nextRowOffset = 0;

Rect NextRow() {
    nextRowOffset += ROW_HEIGHT;
    return {consoleArea.x + ROW_GAP, consoleArea.y + nextRowOffset - ROW_HEIGHT + ROW_GAP, CONSOLE_WIDTH - 2 * ROW_GAP,
            ROW_HEIGHT - ROW_GAP};
}

template <class Number>
void DrawNumberRow(const char* name, Number& number) {
    const Rect row = NextRow();
    Overlay::Box({row.x, row.y, row.width * 0.7f, row.height}, name);
    std::string text = fmt::format("{}", number);
    Number enteredNumber{};
    if (Overlay::Field({row.x + row.width * 0.7f, row.y, row.width * 0.3f, row.height}, text) &&
        std::from_chars(text.data(), text.data() + text.size(), enteredNumber).ec == std::errc())
        number = enteredNumber;
}

void DrawConsole() {
    DebugOptions& options = DebugOptions::Current();
    Overlay::Window(consoleArea, "Marrowvale Debug");
    nextRowOffset = ROW_HEIGHT / 2;
    if (Overlay::Button(NextRow(), "ToggleEndlessLevels")) options.ToggleEndlessLevels();
    if (Overlay::Button(NextRow(), "InstantClearLevel")) options.InstantClearLevel();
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
