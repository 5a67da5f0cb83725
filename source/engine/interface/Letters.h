#pragma once

#include <cstdint>

#include "engine/data/Space.h"
#include "engine/interface/UILabel.h"

class Texture;

/// A cache of drawn letters. Each letter is drawn once for every size at which it is shown. If the game has a window, a
/// separate thread draws the letters, so that a new text does not delay the frame.
namespace Letters {

struct Letter {
    Texture* page = nullptr;  // the texture that contains the letter, or null if nothing is visible
    Rect area;                // where the letter lies on `page`, in pixels from the texture's upper left corner
    /// The offset from the point on the base line where the letter begins to the upper left corner of its picture. In
    /// pixels, with y pointing down.
    vec2 cornerFromPen{0};
};

/// Opens the fonts in a worker thread, so that the first texts do not have to wait for them.
void StartLoadingFonts();
/// Returns a letter from the cache, or null while the letter is still being drawn. `fontSize` and `outlineWidth` are in
/// pixels. If `outlineWidth` is not 0, returns a thicker letter. Shown behind the normal letter, it looks like an
/// outline. Use the result at once: the next call may delete it.
const Letter* Get(UIFont font, char32_t letter, int fontSize, int outlineWidth);
/// Returns the distance from the beginning of this letter to that of the next one, as a multiple of the font size.
float Advance(UIFont font, char32_t letter);

/// Discards all drawn letters. They are drawn again when they are needed.
void DiscardAll();
void Close();

}  // namespace Letters
