#pragma once

#include <string>
#include <string_view>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"

class Canvas;

/// Boxes, buttons and text fields over the game, for developers. Handlers of `onDraw` call these functions in every
/// frame. Outside of debug builds `onDraw` never fires. Positions are screen pixels from the UPPER left corner.
///
///     void Battle::OnOverlay() {
///         if (Overlay::Button({10, 10, 150, 50}, "Restart Game")) Restart();
///         Overlay::Field({10, 70, 60, 20}, health);
///     }
namespace Overlay {

constexpr Color BLACK{0, 0, 0, 0.7f}, BLUE{0.1f, 0.2f, 0.6f, 0.7f}, RED{0.6f, 0.1f, 0.1f, 0.7f};
constexpr Color WHITE{1, 1, 1, 1};

extern Event<> onDraw;

/// Draws a box with a text. `align` is the position of the text in the box: (0, 0) is the upper left corner.
void Box(const Rect& area, std::string_view text, const Color& background = BLACK, vec2 align = {0.5f, 0.5f},
         const Color& textColor = WHITE);
/// Draws a button. Returns true when it was pressed.
bool Button(const Rect& area, std::string_view text, const Color& background = BLACK);
/// Draws a text field. Returns true when the text was edited.
bool Field(const Rect& area, std::string& text);
/// Draws an empty box. Dragging its title changes `area`. Draw its content afterwards, relative to `area`.
void Window(Rect& area, std::string_view title);

// ---- for the engine
void Close();
/// Returns whether a button or field of the overlay takes a touch at this position.
bool Covers(vec2 position);
/// Passes the input of this frame to the controls.
void PassInput(vec2 pointer, bool isPointerDown, std::string_view typedText);
/// Calls the handlers of `onDraw`. `Paint` then draws what they have added.
void Update();
void Paint(Canvas& canvas);

}  // namespace Overlay
