#pragma once

struct Pixels;
struct SDL_Texture;

/// Splits a large picture into horizontal bands, each with a texture of its own. A single texture would take too long
/// to create, and some graphics chips support no more than 4096 rows. Callers keep only the texture of the first band.
/// The functions below find the other bands from there.
namespace Bands {

/// Creates an empty texture for a whole picture, or for one horizontal band of a large picture. The size is in pixels.
/// Returns null if the texture could not be created.
SDL_Texture* CreateTexture(int width, int height);
/// Creates the texture of the band that begins at row `beginRow` of the picture. Returns the row after this band, or 0
/// if the texture could not be created. For the first band, `firstBand` must be null, and receives the new texture.
/// Pass the same variable for all other bands.
int UploadBand(SDL_Texture*& firstBand, const Pixels& picture, int beginRow);
/// Destroys all textures of a picture. `firstBand` is the texture of its uppermost band.
void DestroyAll(SDL_Texture* firstBand);
/// Returns whether a texture shows a whole picture, and not only the uppermost of several horizontal bands.
bool HasSingleBand(SDL_Texture* firstBand);

/// A horizontal strip of a picture. Its texture contains one more row of the picture above and below, to hide the seams
/// between the bands.
struct Band {
    SDL_Texture* texture = nullptr;  // null if `NextBand` has found no further band
    // The band draws the rows of the picture from `beginRow` to `endRow` - 1.
    int beginRow = 0, endRow = 0;
    int textureBeginRow = 0;  // the row of the picture that is at the top of the texture
    int textureHeight = 0;
};
Band FirstBand(SDL_Texture* firstBand);
/// Returns the band below this one. Its `texture` is null if this is the last band.
Band NextBand(const Band& band);

}  // namespace Bands
