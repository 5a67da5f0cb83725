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
constexpr int LETTER_PAGE_SIZE = 512, MAX_LETTER_PAGES = 32, LETTER_GAP = 1;
constexpr int MEASURING_FONT_SIZE = 1000;
constexpr float ADVANCE_WITHOUT_FONT = 0.6f;
constexpr std::array FONT_FILES{"Mplus1-Bold.otf", "Mplus1-Bold.otf", "Mplus1-ExtraBold.otf", "Mplus1-Black.otf"};
constexpr const char* SYSTEM_FOLDER = "/usr/share/fonts/opentype/mplus";

struct LetterRequest {
    UIFont font;
    char32_t letter;
    int fontSize, outlineWidth;
    std::uint64_t Key() const {
        return std::uint64_t(letter) | std::uint64_t(font) << 24 | std::uint64_t(fontSize) << 32 |
               std::uint64_t(outlineWidth) << 48;
    }
};

/// A drawn letter that has not been copied to a page yet.
struct LetterImage {
    int width = 0, height = 0;
    vec2 cornerFromPen{0};
    std::vector<std::uint8_t> pixels;
};

std::filesystem::path FontPath(const char* font) {
    const std::filesystem::path file = Resources::PathOf(std::string("Fonts/") + font);
    return file.empty() ? std::filesystem::path(SYSTEM_FOLDER) / font : file;
}

/// The open fonts. Measuring and drawing use different sets, because a font has only one size at a time.
class FontSet {
public:
    FontSet() {
        const std::lock_guard lock(libraryMutex_);
        if (!TTF_WasInit()) TTF_Init();
        for (std::size_t i = 0; i < fonts_.size(); ++i)
            fonts_[i] = TTF_OpenFont(FontPath(FONT_FILES[i]).string().c_str(), MEASURING_FONT_SIZE);
    }
    FontSet(const FontSet&) = delete;
    FontSet& operator=(const FontSet&) = delete;
    ~FontSet() {
        const std::lock_guard lock(libraryMutex_);
        for (TTF_Font* font : fonts_)
            if (font) TTF_CloseFont(font);
    }
    /// Returns null if the font is missing. The game can be played without texts.
    TTF_Font* Get(UIFont font) const { return fonts_[static_cast<std::size_t>(font)]; }

private:
    inline static std::mutex libraryMutex_;  // the font library opens and closes only one font at a time
    std::array<TTF_Font*, FONT_FILES.size()> fonts_{};
};

/// Draws a letter in white, without the empty rows above and below it. Returns an empty image if nothing is visible, or
/// if the letter is too large for a page.
LetterImage RenderLetter(TTF_Font* font, const LetterRequest& request) {
    // Let the font draw the letter.
    TTF_SetFontSize(font, request.fontSize);
    TTF_SetFontHinting(font, TTF_HINTING_LIGHT);
    TTF_SetFontOutline(font, request.outlineWidth);
    int left = 0;  // where the visible part of the letter begins; negative if it overlaps the previous letter
    TTF_GlyphMetrics32(font, request.letter, &left, nullptr, nullptr, nullptr, nullptr);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> surface(
        TTF_RenderGlyph32_Blended(font, request.letter, {255, 255, 255, 255}), &SDL_FreeSurface);
    if (!surface) return {};

    // Find the first and the last row in which something is visible.
    const auto row = [&surface](int y) {
        return reinterpret_cast<const std::uint32_t*>(static_cast<const char*>(surface->pixels) + y * surface->pitch);
    };
    const auto isBlank = [&](int y) {
        return std::all_of(row(y), row(y) + surface->w, [](std::uint32_t pixel) { return pixel >> 24 == 0; });
    };
    int top = 0, bottom = surface->h;
    while (top < bottom && isBlank(top)) ++top;
    while (bottom > top && isBlank(bottom - 1)) --bottom;
    const int neededSize = std::max(surface->w, bottom - top) + 2 * LETTER_GAP;
    if (top == bottom || neededSize > LETTER_PAGE_SIZE) return {};

    // Copy these rows, and note where they lie relative to the pen, the point at which the letter is written.
    LetterImage image{surface->w, bottom - top, {}, {}};
    // The font's ascent contains the outline twice, but there is only one outline above the letter.
    const int baseLineRow = TTF_FontAscent(font) - request.outlineWidth;
    // The image begins at the pen, or further left if the letter overlaps the previous one.
    image.cornerFromPen = {float(std::min(left, 0) - request.outlineWidth), float(top - baseLineRow)};
    // All pixels are white. Only their alpha shows the letter, so it can be drawn in any colour.
    image.pixels.assign(static_cast<std::size_t>(image.width) * image.height * 4, 255);
    std::uint8_t* alpha = image.pixels.data() + 3;
    for (int y = top; y < bottom; ++y)
        for (int x = 0; x < surface->w; ++x, alpha += 4) *alpha = static_cast<std::uint8_t>(row(y)[x] >> 24);
    return image;
}

/// Draws letters in a separate thread.
class LetterThread {
public:
    void Add(const LetterRequest& request) {
        {
            const std::lock_guard lock(mutex_);
            requests_.push_back(request);
        }
        wake_.notify_one();
    }
    std::deque<std::pair<std::uint64_t, LetterImage>> TakeFinished() {
        const std::lock_guard lock(mutex_);
        return std::exchange(finished_, {});
    }

private:
    void Run(const std::stop_token& stop) {
        const FontSet fonts;
        std::unique_lock lock(mutex_);
        while (wake_.wait(lock, stop, [this] { return !requests_.empty(); })) {
            const LetterRequest request = requests_.front();
            requests_.pop_front();
            lock.unlock();
            TTF_Font* font = fonts.Get(request.font);
            LetterImage image = font ? RenderLetter(font, request) : LetterImage();
            lock.lock();
            finished_.emplace_back(request.Key(), std::move(image));
        }
    }

    std::mutex mutex_;
    std::condition_variable_any wake_;
    std::deque<LetterRequest> requests_;
    std::deque<std::pair<std::uint64_t, LetterImage>> finished_;
    std::jthread thread_{[this](const std::stop_token& stop) { Run(stop); }};
};

/// A row of letters on a page. The next letter is placed at `nextX`.
struct PageRow {
    int y, height, nextX;
};
struct Page {
    std::shared_ptr<Texture> texture;
    std::vector<PageRow> rows;
    int nextRowY = LETTER_GAP;
};

struct LetterCache {
    std::future<std::unique_ptr<FontSet>> loadingFonts;
    std::unique_ptr<FontSet> measuringFonts, renderingFonts;  // the second one is used only without a window
    std::unordered_map<std::uint64_t, float> advances;
    std::unordered_map<std::uint64_t, std::optional<Letters::Letter>> letters;  // no value while being drawn
    std::vector<Page> pages;
    // Discarded pages, which the current frame may still need.
    std::vector<Page> discardedPages;
    std::uint64_t lastFrame = 0;
    std::unique_ptr<LetterThread> letterThread;

    ~LetterCache() {
        if (loadingFonts.valid()) loadingFonts.wait();
    }
    FontSet& MeasuringFonts() {
        if (measuringFonts) return *measuringFonts;
        measuringFonts = loadingFonts.valid() ? loadingFonts.get() : std::make_unique<FontSet>();
        if (!measuringFonts->Get(UIFont::Bold)) Log::Error("There is no font \"{}\"", FONT_FILES.front());
        return *measuringFonts;
    }
    FontSet& RenderingFonts() {
        if (!renderingFonts) renderingFonts = std::make_unique<FontSet>();
        return *renderingFonts;
    }
};
std::unique_ptr<LetterCache> letterCache;

/// Returns the cache, and creates it on first use. If the game has a window, this also starts to load the fonts, and
/// starts the thread that draws letters.
LetterCache& GetLetterCache() {
    if (!letterCache) {
        letterCache = std::make_unique<LetterCache>();
        if (World::Current().Environment().hasWindow) {
            letterCache->loadingFonts = Workers::Submit([] { return std::make_unique<FontSet>(); });
            letterCache->letterThread = std::make_unique<LetterThread>();
        }
    }
    return *letterCache;
}

/// Reserves an area for a letter on one of the pages, which are filled row by row. Sizes are in pixels.
std::pair<Texture*, Rect> ReservePageArea(int width, int height) {
    for (Page& page : letterCache->pages) {
        // Search for a row with enough room, but not for one that is much too high.
        for (PageRow& row : page.rows) {
            const int maxRowHeight = height * 5 / 4 + 2;
            const bool isHeightSuitable = height <= row.height && row.height <= maxRowHeight;
            const bool isRowFull = row.nextX + width + LETTER_GAP > LETTER_PAGE_SIZE;
            if (!isHeightSuitable || isRowFull) continue;
            const Rect area{float(row.nextX), float(row.y), float(width), float(height)};
            row.nextX += width + LETTER_GAP;
            return {page.texture.get(), area};
        }

        // No row has enough room, so begin a new one.
        const bool isPageFull = page.nextRowY + height + LETTER_GAP > LETTER_PAGE_SIZE;
        if (isPageFull) continue;
        page.rows.push_back({page.nextRowY, height, /*nextX=*/LETTER_GAP + width + LETTER_GAP});
        const Rect area{float(LETTER_GAP), float(page.nextRowY), float(width), float(height)};
        page.nextRowY += height + LETTER_GAP;
        return {page.texture.get(), area};
    }

    // All pages are full, so add one.
    if (letterCache->pages.size() == MAX_LETTER_PAGES) Letters::DiscardAll();
    letterCache->pages.push_back({Texture::Blank(LETTER_PAGE_SIZE, LETTER_PAGE_SIZE, "Letters"), {}, LETTER_GAP});
    return ReservePageArea(width, height);
}

/// Copies a drawn letter to a page. An empty image gives a letter without a page.
Letters::Letter PlaceOnPage(const LetterImage& image) {
    Letters::Letter letter;
    if (image.pixels.empty()) return letter;
    std::tie(letter.page, letter.area) = ReservePageArea(image.width, image.height);
    letter.page->Write(int(letter.area.x), int(letter.area.y), image.width, image.height, image.pixels.data());
    letter.cornerFromPen = image.cornerFromPen;
    return letter;
}

/// Deletes the pages that were discarded in earlier frames, and adds the letters that the thread has finished.
void UpdateCacheOncePerFrame(LetterCache& cache) {
    if (cache.lastFrame == Time::Frame()) return;
    cache.lastFrame = Time::Frame();
    cache.discardedPages.clear();  // kept until now: the frame that discarded them may have drawn their letters
    if (!cache.letterThread) return;
    for (const auto& [key, image] : cache.letterThread->TakeFinished()) {
        const Letters::Letter letter = PlaceOnPage(image);
        cache.letters[key] = letter;  // only now, because `PlaceOnPage` may discard all letters of the cache
    }
}
}  // namespace

void Letters::StartLoadingFonts() { GetLetterCache(); }  // a new cache loads them

/// Returns a letter from the cache. If the game has a window, a separate thread draws each new letter. Returns null
/// until the letter is finished.
const Letters::Letter* Letters::Get(UIFont font, char32_t letter, int fontSize, int outlineWidth) {
    LetterCache& cache = GetLetterCache();
    UpdateCacheOncePerFrame(cache);

    const LetterRequest request{font, letter, fontSize, outlineWidth};
    const auto entry = cache.letters.find(request.Key());
    if (entry != cache.letters.end()) {
        const std::optional<Letter>& cachedLetter = entry->second;
        return cachedLetter ? &cachedLetter.value() : nullptr;
    }

    if (cache.letterThread) {
        cache.letterThread->Add(request);
        cache.letters[request.Key()] = std::nullopt;
        return nullptr;
    }

    // Without the thread, draw the letter at once.
    TTF_Font* openFont = cache.RenderingFonts().Get(font);
    const Letter newLetter = openFont ? PlaceOnPage(RenderLetter(openFont, request)) : Letter();
    std::optional<Letter>& newEntry = cache.letters[request.Key()];
    newEntry = newLetter;
    return &newEntry.value();
}

/// Returns the distance from the beginning of this letter to that of the next one, as a multiple of the font size.
/// Measures each letter only once.
float Letters::Advance(UIFont font, char32_t letter) {
    LetterCache& cache = GetLetterCache();
    // The result is the same for all sizes.
    const LetterRequest request{font, letter, /*fontSize=*/0, /*outlineWidth=*/0};
    const auto [entry, isNew] = cache.advances.try_emplace(request.Key(), ADVANCE_WITHOUT_FONT);
    TTF_Font* fontToMeasure = isNew ? cache.MeasuringFonts().Get(font) : nullptr;
    if (!fontToMeasure) return entry->second;  // the letter has been measured before, or the font is missing

    TTF_SetFontHinting(fontToMeasure, TTF_HINTING_NONE);  // hinting would adjust the letter to whole pixels
    int advance = 0;
    TTF_GlyphMetrics32(fontToMeasure, letter, nullptr, nullptr, nullptr, nullptr, &advance);
    return entry->second = float(advance) / MEASURING_FONT_SIZE;
}

void Letters::DiscardAll() {
    if (!letterCache) return;
    // Letters that are being drawn stay in the list, and are copied to a page when they are finished.
    std::erase_if(letterCache->letters, [](const auto& entry) { return entry.second.has_value(); });
    for (Page& page : letterCache->pages) letterCache->discardedPages.push_back(std::move(page));
    letterCache->pages.clear();
}

void Letters::Close() {
    letterCache.reset();
    if (TTF_WasInit()) TTF_Quit();
}
