#pragma once
#include <array>
#include <optional>

#include "Picture.h"

namespace bake {

/// A named picture of a sheet. It is drawn once, at 2x and with even sides. All sizes are made from that.
struct Frame {
    std::string name;
    Picture picture;
    /// The position of the picture's upper left corner relative to the pivot, in 2x pixels. Both numbers are even. Only
    /// for figures.
    std::array<int, 2> offset{};
    /// Borders that keep their size when an interface sprite is stretched: left, top, right, bottom in 1x pixels.
    std::optional<std::array<int, 4>> slice;
    /// Frames with the same word are placed on separate pages. Frames without a word are placed on the first pages.
    std::string page = {};
};

struct Event {
    int frame = 0;
    std::string text;
};

struct Clip {
    std::string name;
    double frameRate = 24;
    bool isLoop = false;
    std::vector<int> frames;
    std::vector<Event> events;
};

/// A sprite collection or an interface atlas.
struct Sheet {
    std::string name;
    std::vector<Frame> frames;
    std::vector<Clip> clips;
    /// The scale of the large pictures, 2 or 1.5. For 1.5, frames must be trimmed with `sizeMultiple` 4.
    double highResolutionScale = 2;
};

/// Crops a figure's frame to its visible part and adjusts its offset. Sides and offset stay multiples of
/// `sizeMultiple`, which is 2, or 4 if the large pictures have 1.5 times the size.
void TrimToVisible(Frame& frame, int sizeMultiple = 2);

/// Packs a sheet onto pages and writes its files. Interface sheets get `<base>.json` and `<base>.png` at 1x, and larger
/// _HD versions of both. Their sprites keep their size, and their edge pixels are repeated outside, so that stretched
/// pictures have no soft border. Figures get only the _HD files. `pagesToPaint` is false for pages that need not be
/// painted again.
void WriteSheet(Sheet sheet, const std::filesystem::path& basePath, const std::vector<bool>& pagesToPaint = {});
/// Returns the page of each frame. It depends only on the sizes of the frames, so they need not be painted yet.
std::vector<int> PageIndices(const Sheet& sheet);
/// Return the files that WriteSheet writes, for Job::outputs.
std::vector<std::filesystem::path> AtlasFiles(const std::filesystem::path& basePath);
std::vector<std::filesystem::path> FigureFiles(const std::filesystem::path& basePath);

/// Writes a single picture, given at 2x, as `<base>.png` and `<base>_HD.png`.
void WritePicture(const Picture& picture, const std::filesystem::path& basePath);
std::vector<std::filesystem::path> PictureFiles(const std::filesystem::path& basePath);

}  // namespace bake
