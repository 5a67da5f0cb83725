#pragma once

#include <string>
#include <string_view>

#include "engine/data/Space.h"
#include "engine/scene/Event.h"

class Canvas;

/// Boxes, buttons and text fields over the game, for developers. Handlers of `onDraw` add them anew in every frame.
/// Areas are in screen pixels from the UPPER left corner.
///
///     void Battle::OnOverlay() {
///         if (Overlay::Button({10, 10, 150, 50}, "Restart Game")) Restart();
///         Overlay::Field({10, 70, 60, 20}, health);
///     }
namespace Overlay {

constexpr Color BLACK{0, 0, 0, 0.7f}, BLUE{0.1f, 0.2f, 0.6f, 0.7f}, RED{0.6f, 0.1f, 0.1f, 0.7f};
constexpr Color WHITE{1, 1, 1, 1};

/// Fires once a frame, but only in debug builds. Handlers call the functions below.
extern Event<> onDraw;

/// Draws a box with a text. `align` is the position of the text in the box: (0, 0) is the upper left corner, (1, 1) the
/// lower right one.
void Box(const Rect& area, std::string_view text, const Color& background = BLACK, vec2 align = {0.5f, 0.5f},
         const Color& textColor = WHITE);
/// Draws a button. Returns true once for each click on the button.
bool Button(const Rect& area, std::string_view text, const Color& background = BLACK);
/// Draws a text field. Returns true when the text was edited.
bool Field(const Rect& area, std::string& text);
/// Draws an empty box with a title. The developer can drag the box by its title, which changes `area`. Draw the content
/// afterwards, relative to `area`.
void Window(Rect& area, std::string_view title);

// ---- for the engine. Here, positions count from the LOWER left corner, like those of touches
void Close();
/// Returns whether a touch at this position belongs to a control of the overlay, not to the game.
bool Covers(vec2 position);
/// Passes the input of this frame to the controls.
void PassInput(vec2 pointer, bool isPointerDown, std::string_view typedText);
/// Fires `onDraw`, so that its handlers add boxes and controls for this frame.
void Update();
/// Draws the boxes and controls that have been added in `Update`.
void Paint(Canvas& canvas);

}  // namespace Overlay
