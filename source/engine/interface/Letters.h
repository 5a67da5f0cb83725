#pragma once

#include <cstdint>

#include "engine/data/Space.h"
#include "engine/interface/UILabel.h"

class Texture;

/// A cache of drawn letters. Each letter is drawn once for every size at which it is shown. If the game has a window, a
/// separate thread draws the letters, so that many new words do not delay a frame.
namespace Letters {

struct Letter {
    Texture* page = nullptr;  // the texture that contains the letter, or null for a blank
    Rect area;                // in pixels of the page, y down
    vec2 corner{0};           // from the pen on the base line to the upper left corner, in pixels, y down
};

/// Opens the fonts in a worker thread, so that the first texts do not have to wait for them.
void StartLoadingFonts();
/// Returns a letter at a font size in pixels. If `outlineWidth` is above 0, the letter's shape is enlarged by an
/// outline of this number of pixels. Returns null while the letter is being drawn. The result is valid only in this
/// frame.
const Letter* Get(UIFont font, char32_t letter, int fontSize, int outlineWidth);
/// Returns the distance from this letter to the next one, as a multiple of the font size.
float Advance(UIFont font, char32_t letter);

/// Discards all drawn letters. They are drawn again when they are needed.
void DiscardAll();
void Close();

}  // namespace Letters
