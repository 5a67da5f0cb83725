#include "engine/draw/Bands.h"

#include <SDL.h>

#include <algorithm>

#include "engine/draw/Pixels.h"
#include "engine/draw/Renderer.h"

namespace {
constexpr int MOST_BYTES = 6 << 20, MOST_ROWS = 4000;

SDL_Texture* After(SDL_Texture* band) { return static_cast<SDL_Texture*>(SDL_GetTextureUserData(band)); }

/// Returns the height of a band. All bands of a picture are about equally high.
int RowsOfABand(const Pixels& picture) {
    // SDL's software renderer copies upright rectangles as a whole, which is impossible if they are cut.
    if (!Renderer::Premultiplies()) return picture.height;
    const int count = std::max(picture.width * picture.height / (MOST_BYTES / 4), picture.height / MOST_ROWS) + 1;
    return (picture.height + count - 1) / count;
}
}  // namespace

SDL_Texture* Bands::Make(int width, int height) {
    SDL_Texture* texture =
        SDL_CreateTexture(Renderer::Get(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    // Textures are filtered even at their original size. Sprites at rest lie on whole pixels and stay sharp; sprites
    // that turn or move have no jagged edges.
    if (texture) SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    return texture;
}

int Bands::Add(SDL_Texture*& first, const Pixels& picture, int row) {
    const int end = std::min(row + RowsOfABand(picture), picture.height);
    const int top = std::max(row - 1, 0), bottom = std::min(end + 1, picture.height);
    SDL_Texture* band = Make(picture.width, bottom - top);
    if (!band) return 0;
    SDL_UpdateTexture(band, nullptr, picture.Row(top), picture.width * 4);
    if (!first) {
        first = band;
        return end;
    }
    SDL_Texture* last = first;
    while (After(last)) last = After(last);
    SDL_SetTextureUserData(last, band);
    return end;
}

void Bands::Destroy(SDL_Texture* first) {
    while (first) {
        SDL_Texture* next = After(first);
        SDL_DestroyTexture(first);
        first = next;
    }
}

bool Bands::IsOnlyOne(SDL_Texture* first) { return !After(first); }

Bands::Band Bands::First(SDL_Texture* first) {
    Band band{first};
    SDL_QueryTexture(first, nullptr, nullptr, nullptr, &band.height);
    band.end = band.height - (After(first) ? 1 : 0);
    return band;
}

Bands::Band Bands::Next(const Band& band) {
    Band next{After(band.texture), band.end, band.end, band.end - 1};
    if (!next.texture) return next;
    SDL_QueryTexture(next.texture, nullptr, nullptr, nullptr, &next.height);
    next.end = next.top + next.height - (After(next.texture) ? 1 : 0);
    return next;
}
