#pragma once

#include <cstdint>

#include "engine/data/Space.h"
#include "engine/interface/UILabel.h"

class Texture;

/// Letters as small pictures, each drawn once for every size at which it is shown. With a window they are drawn beside
/// the game, so that a page full of new words holds nothing up.
namespace Letters {

struct Letter {
    Texture* page = nullptr;  // none for a blank
    Rect area;                // pixels of the page, y down
    vec2 corner{0};           // from the pen on the base line to the upper left corner, in pixels, y down
};

/// Begins to open the fonts beside the game, so that its first words do not wait for them.
void Prepare();
/// The letter itself (line 0), or its shape grown by a line of so many pixels. None while it is still being drawn. What
/// it answers holds for this frame.
const Letter* Get(UIFont font, char32_t letter, int pixels, int line);
/// How far the pen moves on, in type sizes.
float Advance(UIFont font, char32_t letter);

/// Forgets all pictures; they are drawn anew when they are needed.
void Refresh();
void Close();

}  // namespace Letters
