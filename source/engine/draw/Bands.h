#pragma once

struct Pixels;
struct SDL_Texture;

/// Splits a large picture into horizontal bands, each with a texture of its own. A driver clears a new texture all at
/// once, which takes too long for one frame if it holds a whole figure, and some chips support no more than 4096 rows.
/// Callers keep only the texture of the first band. The functions below find the other bands from there.
namespace Bands {

/// Creates an empty texture.
SDL_Texture* Make(int width, int height);
/// Creates the band that begins at `row` of the picture, and sends its pixels to the renderer. Sets `first` if it is
/// null. Returns the row at which the next band begins, or 0 if the texture could not be created.
int Add(SDL_Texture*& first, const Pixels& picture, int row);
void Destroy(SDL_Texture* first);
bool IsOnlyOne(SDL_Texture* first);

struct Band {
    SDL_Texture* texture = nullptr;  // null after the last band
    int begin = 0, end = 0;          // the rows of the picture that this band draws
    int top = 0, height = 0;         // the rows that its texture contains: one more on each side, to hide the seams
};
Band First(SDL_Texture* first);
Band Next(const Band& band);

}  // namespace Bands
