#pragma once

struct Pixels;
struct SDL_Texture;

/// Splits a large picture into horizontal bands, each with a texture of its own. A driver clears a new texture all at
/// once, which takes too long for one frame if it holds a whole figure, and some chips support no more than 4096 rows.
/// The texture of the first band stands for the whole picture.
namespace Bands {

/// Creates an empty texture.
SDL_Texture* Make(int width, int height);
/// Sends the band that begins at `row` to the renderer. Returns the row at which the next band begins, or 0 if the
/// texture could not be created.
int Add(SDL_Texture*& first, const Pixels& picture, int row);
void Destroy(SDL_Texture* first);
bool IsOnlyOne(SDL_Texture* first);

struct Band {
    SDL_Texture* texture = nullptr;  // null after the last band
    int begin = 0, end = 0;          // the rows of the picture that this band draws
    int top = 0, height = 0;         // the rows of its texture: one more on each side, so that no seam is visible
};
Band First(SDL_Texture* first);
Band Next(const Band& band);

}  // namespace Bands
