#include "engine/draw/Bands.h"

#include <SDL.h>

#include <algorithm>

#include "engine/draw/Pixels.h"
#include "engine/draw/Renderer.h"

namespace {
constexpr int MAX_BAND_BYTES = 6 << 20, MAX_BAND_ROWS = 4000;

SDL_Texture* TextureOfNextBand(SDL_Texture* bandTexture) {
    return static_cast<SDL_Texture*>(SDL_GetTextureUserData(bandTexture));
}

/// Returns the height of a band. All bands of a picture are about equally high.
int BandHeight(const Pixels& picture) {
    // SDL's software renderer, the only one without premultiplied alpha, copies upright rectangles as a whole. So its
    // pictures have a single band.
    if (!Renderer::UsesPremultipliedAlpha()) return picture.height;
    const int bandCount =
        std::max(picture.width * picture.height / (MAX_BAND_BYTES / 4), picture.height / MAX_BAND_ROWS) + 1;
    return (picture.height + bandCount - 1) / bandCount;
}
}  // namespace

SDL_Texture* Bands::CreateTexture(int width, int height) {
    SDL_Texture* texture =
        SDL_CreateTexture(Renderer::Get(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    // Textures are filtered even at their original size. Sprites at rest lie on whole pixels and stay sharp; sprites
    // that turn or move have no jagged edges.
    if (texture) SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

/// Uploads the band of the picture that begins at `beginRow`, and appends it to the bands that exist already. Returns
/// the row at which the next band begins, or 0 if the texture could not be created.
int Bands::UploadBand(SDL_Texture*& firstBand, const Pixels& picture, int beginRow) {
    const int endRow = std::min(beginRow + BandHeight(picture), picture.height);
    // The texture contains one more row on each side, to hide the seams.
    const int textureBeginRow = std::max(beginRow - 1, 0), textureEndRow = std::min(endRow + 1, picture.height);
    SDL_Texture* bandTexture = CreateTexture(picture.width, textureEndRow - textureBeginRow);
    if (!bandTexture) return 0;
    SDL_UpdateTexture(bandTexture, nullptr, picture.Row(textureBeginRow), picture.width * 4);
    if (!firstBand) {
        firstBand = bandTexture;
        return endRow;
    }
    SDL_Texture* lastBand = firstBand;
    while (TextureOfNextBand(lastBand)) lastBand = TextureOfNextBand(lastBand);
    SDL_SetTextureUserData(lastBand, bandTexture);
    return endRow;
}

void Bands::DestroyAll(SDL_Texture* firstBand) {
    while (firstBand) {
        SDL_Texture* nextBand = TextureOfNextBand(firstBand);
        SDL_DestroyTexture(firstBand);
        firstBand = nextBand;
    }
}

bool Bands::HasSingleBand(SDL_Texture* firstBand) { return !TextureOfNextBand(firstBand); }

Bands::Band Bands::FirstBand(SDL_Texture* firstBand) {
    Band band{firstBand};
    SDL_QueryTexture(firstBand, nullptr, nullptr, nullptr, &band.textureHeight);
    band.endRow = band.textureHeight - (TextureOfNextBand(firstBand) ? 1 : 0);
    return band;
}

Bands::Band Bands::NextBand(const Band& band) {
    Band next{TextureOfNextBand(band.texture), band.endRow, band.endRow, band.endRow - 1};
    if (!next.texture) return next;
    SDL_QueryTexture(next.texture, nullptr, nullptr, nullptr, &next.textureHeight);
    next.endRow = next.textureBeginRow + next.textureHeight - (TextureOfNextBand(next.texture) ? 1 : 0);
    return next;
}
