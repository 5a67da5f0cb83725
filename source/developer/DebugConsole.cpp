#include "developer/DebugConsole.h"

#include <charconv>
#include <string>

#include "developer/DebugOptions.h"
#include "engine/draw/Overlay.h"

namespace {
constexpr float WIDTH = 260, ROW = 40, GAP = 5;
Rect window{20, 20, WIDTH, 7 * ROW + GAP};
float nextRow = 0;

Rect Row() {
    nextRow += ROW;
    return {window.x + GAP, window.y + nextRow - ROW + GAP, WIDTH - 2 * GAP, ROW - GAP};
}

template <class Number>
void NumberRow(const char* name, Number& number) {
    const Rect row = Row();
    Overlay::Box({row.x, row.y, row.width * 0.7f, row.height}, name);
    std::string text = fmt::format("{}", number);
    Number typed{};
    if (Overlay::Field({row.x + row.width * 0.7f, row.y, row.width * 0.3f, row.height}, text) &&
        std::from_chars(text.data(), text.data() + text.size(), typed).ec == std::errc())
        number = typed;
}

void Draw() {
    DebugOptions& options = DebugOptions::Current();
    Overlay::Window(window, "Marrowvale Debug");
    nextRow = ROW / 2;
    if (Overlay::Button(Row(), "ToggleEndlessLevels")) options.ToggleEndlessLevels();
    if (Overlay::Button(Row(), "InstantClearLevel")) options.InstantClearLevel();
    NumberRow("OnlyShowTextureSize", options.OnlyShowTextureSize);
    NumberRow("OnlyShowTextAssetSize", options.OnlyShowTextAssetSize);
    if (Overlay::Button(Row(), "Check Memories")) options.CheckMemory();
    if (Overlay::Button(Row(), "Check Text Assets")) options.CheckTextAsset();
}
}  // namespace

void DebugConsole::Open() {
    Close();
    Overlay::onDraw.Add(&Draw);
}
void DebugConsole::Close() { Overlay::onDraw.Remove(&Draw); }
