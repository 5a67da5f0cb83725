#include "engine/interface/Letters.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <memory>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/draw/Texture.h"
#include "engine/time/Time.h"

namespace {
constexpr int PAGE_SIZE = 1024, MOST_PAGES = 8, GAP = 1;
constexpr int MEASURING_SIZE = 1000;
constexpr float WIDTH_WITHOUT_FONT = 0.6f;
constexpr std::array FONT_FILES{"Mplus1-Bold.otf", "Mplus1-Bold.otf", "Mplus1-ExtraBold.otf", "Mplus1-Black.otf"};
constexpr const char* SYSTEM_FOLDER = "/usr/share/fonts/opentype/mplus";

struct Shelf {
    int y, height, x;
};
struct Page {
    std::shared_ptr<Texture> texture;
    std::vector<Shelf> shelves;
    int bottom = GAP;
};

struct Press {
    std::array<TTF_Font*, FONT_FILES.size()> fonts{};
    bool lacksFonts = false;
    std::unordered_map<std::uint64_t, Letters::Letter> letters;
    std::unordered_map<std::uint64_t, float> advances;
    std::vector<Page> pages;
    // The frame that is being drawn may still need them.
    std::vector<Page> retired;
    std::uint64_t retiredIn = 0;
} press;

/// None, and one line in the log, where the fonts are missing: the game can be played without words.
TTF_Font* FontOf(UIFont font) {
    TTF_Font*& open = press.fonts[static_cast<std::size_t>(font)];
    if (open || press.lacksFonts) return open;
    if (!TTF_WasInit()) TTF_Init();
    const char* name = FONT_FILES[static_cast<std::size_t>(font)];
    std::filesystem::path file = Resources::File(std::string("Fonts/") + name);
    if (file.empty()) file = std::filesystem::path(SYSTEM_FOLDER) / name;
    open = TTF_OpenFont(file.string().c_str(), MEASURING_SIZE);
    if (!open) Log::Error("There is no font \"{}\"", name);
    press.lacksFonts = !open;
    return open;
}

std::uint64_t KeyOf(UIFont font, char32_t letter, int pixels, int line) {
    return std::uint64_t(letter) | std::uint64_t(font) << 24 | std::uint64_t(pixels) << 32 | std::uint64_t(line) << 48;
}

/// Finds a free place on the pages.
std::pair<Texture*, Rect> PlaceFor(int width, int height) {
    for (Page& page : press.pages) {
        for (Shelf& shelf : page.shelves) {
            const bool fits = height <= shelf.height && shelf.height <= height * 5 / 4 + 2;
            if (!fits || shelf.x + width + GAP > PAGE_SIZE) continue;
            const Rect area{float(shelf.x), float(shelf.y), float(width), float(height)};
            shelf.x += width + GAP;
            return {page.texture.get(), area};
        }
        if (page.bottom + height + GAP > PAGE_SIZE) continue;
        page.shelves.push_back({page.bottom, height, GAP + width + GAP});
        const Rect area{float(GAP), float(page.bottom), float(width), float(height)};
        page.bottom += height + GAP;
        return {page.texture.get(), area};
    }
    if (press.pages.size() == MOST_PAGES) Letters::Refresh();
    press.pages.push_back({Texture::Blank(PAGE_SIZE, PAGE_SIZE, "Letters"), {}, GAP});
    return PlaceFor(width, height);
}

Letters::Letter Print(UIFont font, char32_t letter, int pixels, int line) {
    TTF_Font* type = FontOf(font);
    if (!type) return {};
    TTF_SetFontSize(type, pixels);
    TTF_SetFontHinting(type, TTF_HINTING_LIGHT);
    TTF_SetFontOutline(type, line);
    int left = 0;
    TTF_GlyphMetrics32(type, letter, &left, nullptr, nullptr, nullptr, nullptr);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> drawn(
        TTF_RenderGlyph32_Blended(type, letter, {255, 255, 255, 255}), &SDL_FreeSurface);
    if (!drawn) return {};

    const auto row = [&drawn](int y) {
        return reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(drawn->pixels) + y * drawn->pitch);
    };
    const auto isBlank = [&](int y) {
        return std::all_of(row(y), row(y) + drawn->w, [](std::uint32_t pixel) { return pixel >> 24 == 0; });
    };
    int top = 0, bottom = drawn->h;
    while (top < bottom && isBlank(top)) ++top;
    while (bottom > top && isBlank(bottom - 1)) --bottom;
    if (top == bottom || drawn->w + 2 * GAP > PAGE_SIZE || bottom - top + 2 * GAP > PAGE_SIZE) return {};

    std::vector<std::uint8_t> white(static_cast<std::size_t>(drawn->w) * (bottom - top) * 4, 255);
    std::uint8_t* alpha = white.data() + 3;
    for (int y = top; y < bottom; ++y)
        for (int x = 0; x < drawn->w; ++x, alpha += 4) *alpha = static_cast<std::uint8_t>(row(y)[x] >> 24);

    Letters::Letter printed;
    std::tie(printed.page, printed.area) = PlaceFor(drawn->w, bottom - top);
    printed.page->Write(int(printed.area.x), int(printed.area.y), drawn->w, bottom - top, white.data());
    // The ascent counts the line twice.
    printed.corner = {float(std::min(left, 0) - line), float(top - TTF_FontAscent(type) + line)};
    return printed;
}
}  // namespace

const Letters::Letter& Letters::Get(UIFont font, char32_t letter, int pixels, int line) {
    if (!press.retired.empty() && press.retiredIn != Time::Frame()) press.retired.clear();
    const std::uint64_t key = KeyOf(font, letter, pixels, line);
    const auto known = press.letters.find(key);
    if (known != press.letters.end()) return known->second;
    const Letter printed = Print(font, letter, pixels, line);
    return press.letters[key] = printed;
}

float Letters::Advance(UIFont font, char32_t letter) {
    const auto [place, isNew] = press.advances.try_emplace(KeyOf(font, letter, 0, 0));
    if (!isNew) return place->second;
    TTF_Font* type = FontOf(font);
    if (!type) return place->second = WIDTH_WITHOUT_FONT;
    TTF_SetFontSize(type, MEASURING_SIZE);
    TTF_SetFontHinting(type, TTF_HINTING_NONE);
    TTF_SetFontOutline(type, 0);
    int advance = 0;
    TTF_GlyphMetrics32(type, letter, nullptr, nullptr, nullptr, nullptr, &advance);
    return place->second = float(advance) / MEASURING_SIZE;
}

void Letters::Refresh() {
    press.letters.clear();
    press.retiredIn = Time::Frame();
    for (Page& page : press.pages) press.retired.push_back(std::move(page));
    press.pages.clear();
}

void Letters::Close() {
    for (TTF_Font* font : press.fonts)
        if (font) TTF_CloseFont(font);
    press = {};
    if (TTF_WasInit()) TTF_Quit();
}
