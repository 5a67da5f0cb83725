#pragma once
#include <array>
#include <optional>

#include "Picture.h"

namespace bake {

/// A named picture of a sheet. Everything is drawn once, at 2x with even sides; all files are made from that.
struct Frame {
    std::string name;
    Picture picture;
    /// From the pivot to the picture's upper left corner, in 2x pixels, both even. Figures only.
    std::array<int, 2> offset{};
    /// Borders that keep their size when an interface sprite stretches: left, top, right, bottom in 1x pixels.
    std::optional<std::array<int, 4>> slice;
    /// Those with the same word share a page of their own; those without one share the first.
    std::string page = {};
};

struct Event {
    int frame = 0;
    std::string text;
};

struct Clip {
    std::string name;
    double rate = 24;
    bool loop = false;
    std::vector<int> frames;
    std::vector<Event> events;
};

/// A sprite collection or an interface atlas.
struct Sheet {
    std::string name;
    std::vector<Frame> frames;
    std::vector<Clip> clips;
    /// How large the fine art is. 1.5 needs frames that are trimmed for it.
    double fine = 2;
};

/// Cuts a figure's frame down to what can be seen and corrects its offset. Sides and offset stay multiples of `unit`:
/// 2, or 4 where the fine art has 1.5 times the size.
void Trim(Frame& frame, int unit = 2);

/// Packs and writes a sheet. Of the interface's that is `<base>.json` and `<base>.png` at 1x and their _HD companions.
/// Its sprites keep their size, and their edge pixels are repeated outside, so that stretched and full-bleed pictures
/// have no soft border. Of a figure it is only the _HD files: whoever needs it smaller makes it so.
/// `pages`: false for those that already look as they should.
void WriteSheet(Sheet sheet, const std::filesystem::path& base, const std::vector<bool>& pages = {});
/// The page of each frame. It follows from their sizes, so that it is known before they are painted.
std::vector<int> PagesOf(const Sheet& sheet);
/// What WriteSheet makes, for Job::outputs.
std::vector<std::filesystem::path> AtlasFiles(const std::filesystem::path& base);
std::vector<std::filesystem::path> FigureFiles(const std::filesystem::path& base);

/// Writes a single picture, given at 2x, as `<base>.png` and `<base>_HD.png`.
void WritePicture(const Picture& picture, const std::filesystem::path& base);
std::vector<std::filesystem::path> PictureFiles(const std::filesystem::path& base);

}  // namespace bake
