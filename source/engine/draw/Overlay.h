#pragma once

#include <string>
#include <string_view>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"

class Canvas;

/// Boxes, buttons and fields over the game, for its developers: whoever listens to `onDraw` says anew in every frame
/// what is to be seen. There is none of it outside debug builds. Places are screen pixels from the UPPER left corner.
///
///     void Battle::OnOverlay() {
///         if (Overlay::Button({10, 10, 150, 50}, "Restart Game")) Restart();
///         Overlay::Field({10, 70, 60, 20}, health);
///     }
namespace Overlay {

constexpr Color BLACK{0, 0, 0, 0.7f}, BLUE{0.1f, 0.2f, 0.6f, 0.7f}, RED{0.6f, 0.1f, 0.1f, 0.7f};
constexpr Color WHITE{1, 1, 1, 1};

extern Event<> onDraw;

/// Where in the box its text stands: (0, 0) for the upper left corner.
void Box(const Rect& place, std::string_view text, const Color& back = BLACK, vec2 align = {0.5f, 0.5f},
         const Color& ink = WHITE);
/// True when it was pressed.
bool Button(const Rect& place, std::string_view text, const Color& back = BLACK);
/// True when the text was edited.
bool Field(const Rect& place, std::string& text);
/// An empty box that can be dragged by its title; draw into it afterwards, relative to its place.
void Window(Rect& place, std::string_view title);

// ---- for the engine
void Close();
/// Whether a touch there is for the overlay.
bool Covers(vec2 position);
void TakeInput(vec2 pointer, bool isDown, std::string_view typed);
void Update();
void Paint(Canvas& canvas);

}  // namespace Overlay
