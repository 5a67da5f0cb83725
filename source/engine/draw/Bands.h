#pragma once

struct Pixels;
struct SDL_Texture;

/// Splits a large picture into horizontal bands, each with a texture of its own. Drivers clear a new texture all at
/// once, which takes too long for one frame if it contains a whole figure. Also, some chips support no more than 4096
/// rows. Callers keep only the texture of the first band. The functions below find the other bands from there.
namespace Bands {

/// Creates an empty texture.
SDL_Texture* CreateTexture(int width, int height);
/// Creates the band that begins at `beginRow` of the picture, and uploads its pixels. Sets `firstBand` if it is null.
/// Returns the row at which the next band begins, or 0 if the texture could not be created.
int UploadBand(SDL_Texture*& firstBand, const Pixels& picture, int beginRow);
void DestroyAll(SDL_Texture* firstBand);
bool HasSingleBand(SDL_Texture* firstBand);

struct Band {
    SDL_Texture* texture = nullptr;  // null after the last band
    int beginRow = 0, endRow = 0;    // the rows of the picture that this band draws
    // The rows that its texture contains: one more on each side, to hide the seams.
    int textureBeginRow = 0, textureHeight = 0;
};
Band FirstBand(SDL_Texture* firstBand);
Band NextBand(const Band& band);

}  // namespace Bands
