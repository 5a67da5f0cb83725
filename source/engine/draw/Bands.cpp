#include "engine/draw/Bands.h"

#include <SDL.h>

#include <algorithm>

#include "engine/draw/Pixels.h"
#include "engine/draw/Renderer.h"

namespace {
constexpr int MAX_BAND_PIXELS = (6 << 20) / 4;  // 6 megabytes, with 4 bytes for each pixel
constexpr int MAX_BAND_ROWS = 4000;

SDL_Texture* TextureOfNextBand(SDL_Texture* bandTexture) {
    return static_cast<SDL_Texture*>(SDL_GetTextureUserData(bandTexture));
}

/// A large picture is split into horizontal bands of equal height, each with a texture of its own. Returns this height,
/// in rows of pixels.
int BandHeight(const Pixels& picture) {
    const bool isSoftwareRenderer = !Renderer::UsesPremultipliedAlpha();  // all other renderers use premultiplied alpha
    if (isSoftwareRenderer) return picture.height;  // one band, because this renderer draws whole pictures much faster

    // A band has a limited number of rows, and also of pixels. The divisions round down, so add 1: with at most 4000
    // rows in a band, a picture with 9000 rows needs 9000 / 4000 + 1 = 3 bands.
    const int bandsNeededForRows = picture.height / MAX_BAND_ROWS + 1;
    const int bandsNeededForPixels = picture.width * picture.height / MAX_BAND_PIXELS + 1;
    const int bandCount = std::max(bandsNeededForRows, bandsNeededForPixels);
    return (picture.height + bandCount - 1) / bandCount;  // height / bandCount, rounded up
}
}  // namespace

SDL_Texture* Bands::CreateTexture(int width, int height) {
    SDL_Texture* texture =
        SDL_CreateTexture(Renderer::Get(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    // Keeps pictures smooth when they are stretched, turned or moved by less than a pixel.
    if (texture) SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

/// Creates the texture for one horizontal band of a picture, and links it to the previous band. Returns the row at
/// which the next band begins, or 0 if the texture could not be created.
int Bands::UploadBand(SDL_Texture*& firstBand, const Pixels& picture, int beginRow) {
    const int endRow = std::min(beginRow + BandHeight(picture), picture.height);
    // The texture contains one more row above and below, to hide the seams between the bands.
    const int textureBeginRow = std::max(beginRow - 1, 0), textureEndRow = std::min(endRow + 1, picture.height);
    SDL_Texture* bandTexture = CreateTexture(picture.width, textureEndRow - textureBeginRow);
    if (!bandTexture) return 0;
    SDL_UpdateTexture(bandTexture, /*rect=*/nullptr, picture.Row(textureBeginRow), /*pitch=*/picture.width * 4);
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

/// Describes the first band of a picture: its texture, and which rows of the picture it shows.
Bands::Band Bands::FirstBand(SDL_Texture* firstBand) {
    Band band{firstBand};
    SDL_QueryTexture(firstBand, nullptr, nullptr, nullptr, &band.textureHeight);
    band.endRow = band.textureHeight - (TextureOfNextBand(firstBand) ? 1 : 0);  // the last row belongs to the next band
    return band;
}

Bands::Band Bands::NextBand(const Band& band) {
    Band next{TextureOfNextBand(band.texture), band.endRow, band.endRow, band.endRow - 1};
    if (!next.texture) return next;
    SDL_QueryTexture(next.texture, nullptr, nullptr, nullptr, &next.textureHeight);
    next.endRow = next.textureBeginRow + next.textureHeight - (TextureOfNextBand(next.texture) ? 1 : 0);
    return next;
}
