#pragma once
#include <array>
#include <optional>

#include "Picture.h"

namespace bake {

/// A named picture of a sheet. It is drawn once, at 2x, which is twice the size of the ordinary pictures (1x), and with
/// even sides. The pictures at other sizes are made from this one.
struct Frame {
    std::string name;
    Picture picture;
    /// Only for sheets with clips: the position of the picture's upper left corner relative to the pivot, which is the
    /// point that the game places. In 2x pixels. TrimToVisible makes both numbers even.
    std::array<int, 2> offset{};
    /// Borders that keep their size when an interface sprite is stretched: left, top, right, bottom in 1x pixels.
    std::optional<std::array<int, 4>> slice;
    /// Any word. Frames with the same word share pages, which contain no other frames. Frames without a word are placed
    /// on the first pages.
    std::string page = {};
};

/// A text that the game receives when a clip reaches this frame, such as "hit".
struct Event {
    int frame = 0;  // the index in Clip::frames
    std::string text;
};

/// An animation: frames of the sheet, by index, in the order in which they are shown.
struct Clip {
    std::string name;
    double frameRate = 24;  // frames per second
    bool isLoop = false;
    std::vector<int> frames;
    std::vector<Event> events;
};

/// A collection of clips or an atlas of interface sprites.
struct Sheet {
    std::string name;
    std::vector<Frame> frames;
    std::vector<Clip> clips;
    /// The scale of the _HD pictures, 2 or 1.5. For 1.5, frames must be trimmed with a `sizeMultiple` of 4.
    double highResolutionScale = 2;
};

/// Crops the frame of a clip to its visible part and adjusts the offset. Leaves a narrow border where that is needed to
/// make sides and offset multiples of `sizeMultiple`. That is 2, or 4 if the _HD pictures have 1.5 times the size.
void TrimToVisible(Frame& frame, int sizeMultiple = 2);

/// Packs a sheet onto pages and writes its files. An atlas gets <basePath>.json and <basePath>.png at 1x, and larger
/// _HD versions of both. The sprites of an atlas are not split, and their edge pixels are repeated outside, so that
/// stretched sprites have no soft border. A sheet with clips gets only the _HD files. If one page is not enough, there
/// are further ones, such as "<basePath> page 2.png". `pagesToPaint` is false for pages that need not be painted again.
/// If the list is empty, all pages are painted.
void WriteSheet(Sheet sheet, const std::filesystem::path& basePath, const std::vector<bool>& pagesToPaint = {});
/// Returns the index of the page on which each frame of an atlas will be. That depends only on the size and the `page`
/// of each frame, so the frames need not be painted yet.
std::vector<int> PageIndices(const Sheet& sheet);
/// Return the files that WriteSheet writes for an atlas, and for a sheet with clips, for Job::outputs. Pages after the
/// first are left out, because their number is not known before the sheet is packed.
std::vector<std::filesystem::path> AtlasFiles(const std::filesystem::path& basePath);
std::vector<std::filesystem::path> FigureFiles(const std::filesystem::path& basePath);

/// Writes a single picture, given at 2x, as <basePath>_HD.png, and at half its size as <basePath>.png.
void WritePicture(const Picture& picture, const std::filesystem::path& basePath);
/// Returns the files that WritePicture writes.
std::vector<std::filesystem::path> PictureFiles(const std::filesystem::path& basePath);

}  // namespace bake
