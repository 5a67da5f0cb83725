#pragma once

struct Pixels;
struct SDL_Texture;

/// A large picture lies in the renderer in bands, one below the other, each a texture. A driver clears a new texture in
/// one go, which for a whole figure takes longer than a frame should, and some chips have none of more than 4096 rows.
/// The first band stands for all.
namespace Bands {

/// A texture with nothing in it yet.
SDL_Texture* Make(int width, int height);
/// Hands on the band that begins with that row. Answers with which the next one does; 0 if there is no room.
int Add(SDL_Texture*& first, const Pixels& picture, int row);
void Destroy(SDL_Texture* first);
bool IsOnlyOne(SDL_Texture* first);

struct Band {
    SDL_Texture* texture = nullptr;  // none after the last
    int begin = 0, end = 0;          // rows of the picture
    int top = 0, height = 0;         // with those of its neighbours that it has too, so that no cut shows
};
Band First(SDL_Texture* first);
Band Next(const Band& band);

}  // namespace Bands
