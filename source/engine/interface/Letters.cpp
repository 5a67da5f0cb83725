#include "engine/interface/Letters.h"

#include <SDL_ttf.h>

#include <algorithm>
#include <array>
#include <condition_variable>
#include <deque>
#include <filesystem>
#include <future>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/World.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/Workers.h"
#include "engine/draw/Texture.h"
#include "engine/time/Time.h"

namespace {
constexpr int PAGE_SIZE = 512, MOST_PAGES = 32, GAP = 1;
constexpr int MEASURING_SIZE = 1000;
constexpr float WIDTH_WITHOUT_FONT = 0.6f;
constexpr std::array FONT_FILES{"Mplus1-Bold.otf", "Mplus1-Bold.otf", "Mplus1-ExtraBold.otf", "Mplus1-Black.otf"};
constexpr const char* SYSTEM_FOLDER = "/usr/share/fonts/opentype/mplus";

struct Wanted {
    UIFont font;
    char32_t letter;
    int pixels, line;
    std::uint64_t Key() const {
        return std::uint64_t(letter) | std::uint64_t(font) << 24 | std::uint64_t(pixels) << 32 |
               std::uint64_t(line) << 48;
    }
};

/// A drawn letter that has no place on a page yet.
struct Print {
    int width = 0, height = 0;
    vec2 corner{0};
    std::vector<std::uint8_t> pixels;
};

std::filesystem::path FileOf(const char* font) {
    const std::filesystem::path file = Resources::PathOf(std::string("Fonts/") + font);
    return file.empty() ? std::filesystem::path(SYSTEM_FOLDER) / font : file;
}

/// The open fonts. Each thread has its own, because a font has only one size at a time.
class FontCase {
public:
    FontCase() {
        const std::lock_guard lock(opening_);
        if (!TTF_WasInit()) TTF_Init();
        for (std::size_t i = 0; i < fonts_.size(); ++i)
            fonts_[i] = TTF_OpenFont(FileOf(FONT_FILES[i]).string().c_str(), MEASURING_SIZE);
    }
    FontCase(const FontCase&) = delete;
    FontCase& operator=(const FontCase&) = delete;
    ~FontCase() {
        const std::lock_guard lock(opening_);
        for (TTF_Font* font : fonts_)
            if (font) TTF_CloseFont(font);
    }
    /// Returns null if the font is missing. The game can be played without texts.
    TTF_Font* Get(UIFont font) const { return fonts_[static_cast<std::size_t>(font)]; }

private:
    inline static std::mutex opening_;  // the font library opens and closes only one font at a time
    std::array<TTF_Font*, FONT_FILES.size()> fonts_{};
};

Print Draw(TTF_Font* font, const Wanted& wanted) {
    TTF_SetFontSize(font, wanted.pixels);
    TTF_SetFontHinting(font, TTF_HINTING_LIGHT);
    TTF_SetFontOutline(font, wanted.line);
    int left = 0;
    TTF_GlyphMetrics32(font, wanted.letter, &left, nullptr, nullptr, nullptr, nullptr);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> drawn(
        TTF_RenderGlyph32_Blended(font, wanted.letter, {255, 255, 255, 255}), &SDL_FreeSurface);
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

    Print print{drawn->w, bottom - top, {}, {}};
    // The ascent contains the outline twice.
    print.corner = {float(std::min(left, 0) - wanted.line), float(top - TTF_FontAscent(font) + wanted.line)};
    print.pixels.assign(static_cast<std::size_t>(print.width) * print.height * 4, 255);
    std::uint8_t* alpha = print.pixels.data() + 3;
    for (int y = top; y < bottom; ++y)
        for (int x = 0; x < drawn->w; ++x, alpha += 4) *alpha = static_cast<std::uint8_t>(row(y)[x] >> 24);
    return print;
}

/// Draws letters in a thread of its own.
class Printer {
public:
    void Add(const Wanted& wanted) {
        {
            const std::lock_guard lock(mutex_);
            orders_.push_back(wanted);
        }
        wake_.notify_one();
    }
    std::deque<std::pair<std::uint64_t, Print>> TakeDone() {
        const std::lock_guard lock(mutex_);
        return std::exchange(done_, {});
    }

private:
    void Run(const std::stop_token& stop) {
        const FontCase fonts;
        std::unique_lock lock(mutex_);
        while (wake_.wait(lock, stop, [this] { return !orders_.empty(); })) {
            const Wanted wanted = orders_.front();
            orders_.pop_front();
            lock.unlock();
            TTF_Font* font = fonts.Get(wanted.font);
            Print print = font ? Draw(font, wanted) : Print();
            lock.lock();
            done_.emplace_back(wanted.Key(), std::move(print));
        }
    }

    std::mutex mutex_;
    std::condition_variable_any wake_;
    std::deque<Wanted> orders_;
    std::deque<std::pair<std::uint64_t, Print>> done_;
    std::jthread thread_{[this](const std::stop_token& stop) { Run(stop); }};
};

struct Shelf {
    int y, height, x;
};
struct Page {
    std::shared_ptr<Texture> texture;
    std::vector<Shelf> shelves;
    int bottom = GAP;
};

struct TypeShop {
    std::future<std::unique_ptr<FontCase>> opening;
    std::unique_ptr<FontCase> measuring, printing;  // `printing` is used only without a window
    std::unordered_map<std::uint64_t, float> advances;
    std::unordered_map<std::uint64_t, std::optional<Letters::Letter>> letters;  // no value: being drawn
    std::vector<Page> pages;
    // Discarded pages, which the current frame may still need.
    std::vector<Page> retired;
    std::uint64_t frame = 0;
    std::unique_ptr<Printer> printer;

    ~TypeShop() {
        if (opening.valid()) opening.wait();
    }
    FontCase& Measuring() {
        if (measuring) return *measuring;
        measuring = opening.valid() ? opening.get() : std::make_unique<FontCase>();
        if (!measuring->Get(UIFont::Bold)) Log::Error("There is no font \"{}\"", FONT_FILES.front());
        return *measuring;
    }
    FontCase& Printing() {
        if (!printing) printing = std::make_unique<FontCase>();
        return *printing;
    }
};
std::unique_ptr<TypeShop> workshop;

TypeShop& OpenShop() {
    if (!workshop) {
        workshop = std::make_unique<TypeShop>();
        if (World::Current().Environment().hasWindow) {
            workshop->opening = Workers::Submit([] { return std::make_unique<FontCase>(); });
            workshop->printer = std::make_unique<Printer>();
        }
    }
    return *workshop;
}

/// Returns a free place on the pages. Adds a page if all are full.
std::pair<Texture*, Rect> PlaceFor(int width, int height) {
    for (Page& page : workshop->pages) {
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
    if (workshop->pages.size() == MOST_PAGES) Letters::Refresh();
    workshop->pages.push_back({Texture::Blank(PAGE_SIZE, PAGE_SIZE, "Letters"), {}, GAP});
    return PlaceFor(width, height);
}

Letters::Letter Bind(const Print& print) {
    Letters::Letter letter;
    if (print.pixels.empty()) return letter;
    std::tie(letter.page, letter.area) = PlaceFor(print.width, print.height);
    letter.page->Write(int(letter.area.x), int(letter.area.y), print.width, print.height, print.pixels.data());
    letter.corner = print.corner;
    return letter;
}

void BeginFrame(TypeShop& shop) {
    if (shop.frame == Time::Frame()) return;
    shop.frame = Time::Frame();
    shop.retired.clear();
    if (!shop.printer) return;
    for (const auto& [key, print] : shop.printer->TakeDone()) {
        const Letters::Letter letter = Bind(print);
        shop.letters[key] = letter;
    }
}
}  // namespace

void Letters::Prepare() { OpenShop(); }

const Letters::Letter* Letters::Get(UIFont font, char32_t letter, int pixels, int line) {
    TypeShop& shop = OpenShop();
    BeginFrame(shop);
    const Wanted wanted{font, letter, pixels, line};
    const auto known = shop.letters.find(wanted.Key());
    if (known != shop.letters.end()) return known->second ? &*known->second : nullptr;

    if (shop.printer) {
        shop.printer->Add(wanted);
        shop.letters[wanted.Key()] = std::nullopt;
        return nullptr;
    }
    TTF_Font* type = shop.Printing().Get(font);
    const Letter drawn = type ? Bind(Draw(type, wanted)) : Letter();
    return &*(shop.letters[wanted.Key()] = drawn);
}

float Letters::Advance(UIFont font, char32_t letter) {
    TypeShop& shop = OpenShop();
    const auto [place, isNew] = shop.advances.try_emplace(Wanted{font, letter, 0, 0}.Key(), WIDTH_WITHOUT_FONT);
    TTF_Font* type = isNew ? shop.Measuring().Get(font) : nullptr;
    if (!type) return place->second;
    TTF_SetFontHinting(type, TTF_HINTING_NONE);
    int advance = 0;
    TTF_GlyphMetrics32(type, letter, nullptr, nullptr, nullptr, nullptr, &advance);
    return place->second = float(advance) / MEASURING_SIZE;
}

void Letters::Refresh() {
    if (!workshop) return;
    // Letters that are being drawn stay in the list, and get a place when they are finished.
    std::erase_if(workshop->letters, [](const auto& entry) { return entry.second.has_value(); });
    for (Page& page : workshop->pages) workshop->retired.push_back(std::move(page));
    workshop->pages.clear();
}

void Letters::Close() {
    workshop.reset();
    if (TTF_WasInit()) TTF_Quit();
}
