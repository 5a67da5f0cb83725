#include "Sheet.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>
#include <span>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>

#include "Job.h"
#include "Parts.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

using Json = nlohmann::ordered_json;

/// The packing tries pages of several widths, from MIN_PAGE_WIDTH to MAX_PAGE_SIZE, in pixels at 1x. The 2x version of
/// the widest page is as wide as all graphics chips support.
constexpr int MIN_PAGE_WIDTH = 32, PAGE_WIDTH_STEP = 32, MAX_PAGE_SIZE = 2048;
/// The margin around each picture on a page, in pixels at 1x. Without a margin, neighbours would show at the edges of a
/// picture that is scaled.
constexpr int SPRITE_MARGIN = 1;

/// The position of a frame's picture, or of a part of the picture, on a page.
struct Placement {
    int frameIndex = 0;
    Box partBox{};                     // the part of the picture, in 2x pixels
    int pageIndex = -1, x = 0, y = 0;  // x and y in 1x pixels
};

/// The positions of all frames on the pages of a sheet.
struct Layout {
    std::vector<Placement> placements;  // in the order of the frames
    std::vector<Box> pageSizes;         // in 1x pixels
};

/// Removes duplicate frames. The clips of a figure often contain the same pose.
void MergeEqualFrames(Sheet& sheet) {
    std::vector<Frame> uniqueFrames;
    std::vector<int> newIndices;
    for (auto& frame : sheet.frames) {
        auto equalFrame = std::find_if(uniqueFrames.begin(), uniqueFrames.end(), [&](const Frame& other) {
            return other.offset == frame.offset && other.picture == frame.picture;
        });
        // If there is no equal frame, this is the index at which the frame is added in the next line.
        newIndices.push_back(int(equalFrame - uniqueFrames.begin()));
        if (equalFrame == uniqueFrames.end()) uniqueFrames.push_back(std::move(frame));
    }
    for (auto& clip : sheet.clips) {
        for (int& frame : clip.frames) frame = newIndices[frame];
    }
    sheet.frames = std::move(uniqueFrames);
}

/// Places the rectangles on a page of this width, and sets `was_packed` for each. Returns false if some do not fit. The
/// height is limited to MAX_PAGE_SIZE squares of the grid, which are more pixels in a coarser grid. The game can load
/// pages that are higher than graphics chips support.
bool PackPage(std::vector<stbrp_rect>& rects, int width) {
    std::vector<stbrp_node> nodes(width);
    stbrp_context context;
    stbrp_init_target(&context, width, MAX_PAGE_SIZE, nodes.data(), int(nodes.size()));
    return stbrp_pack_rects(&context, rects.data(), int(rects.size()));
}

/// Returns the area of the smallest page that contains the packed rectangles.
int UsedPageArea(const std::vector<stbrp_rect>& rects) {
    int width = 0, height = 0;
    for (auto& rect : rects) width = std::max(width, rect.x + rect.w), height = std::max(height, rect.y + rect.h);
    return width * height;
}

/// Places the rectangles on a new page. Adds further pages for those that do not fit. Rectangles are measured in
/// squares of `gridSize` pixels at 1x. Their id is the index of their placement in the layout.
void PackOntoNewPages(std::vector<stbrp_rect> remaining, int gridSize, Layout& layout) {
    const int maxPageWidth = MAX_PAGE_SIZE / gridSize;
    // In a grid of single pixels, each picture has a margin on both sides. In a coarser grid, pictures must begin on a
    // line of the grid. So both margins are before the picture, and the page ends with another such double margin.
    const int marginBefore = gridSize == 1 ? SPRITE_MARGIN : 2 * SPRITE_MARGIN,
              marginAfter = gridSize == 1 ? 0 : 2 * SPRITE_MARGIN;
    while (!remaining.empty()) {
        // Try all widths and take the smallest page. If no page is large enough, fill the widest one.
        std::vector<stbrp_rect> smallestPacking = remaining;
        bool fitsOnePage = PackPage(smallestPacking, maxPageWidth);
        for (int width = MIN_PAGE_WIDTH / gridSize; width < maxPageWidth; width += PAGE_WIDTH_STEP / gridSize) {
            std::vector<stbrp_rect> packing = remaining;
            if (!PackPage(packing, width)) continue;
            if (!fitsOnePage || UsedPageArea(packing) < UsedPageArea(smallestPacking))
                smallestPacking = std::move(packing);
            fitsOnePage = true;
        }
        remaining = std::move(smallestPacking);

        Box pageSize{0, 0, 1, 1};
        std::vector<stbrp_rect> unplaced;
        for (auto& rect : remaining) {
            if (!rect.was_packed) {
                unplaced.push_back(rect);
                continue;
            }
            Placement& placement = layout.placements[rect.id];
            placement.pageIndex = int(layout.pageSizes.size());
            placement.x = rect.x * gridSize + marginBefore, placement.y = rect.y * gridSize + marginBefore;
            pageSize.width = std::max(pageSize.width, (rect.x + rect.w) * gridSize + marginAfter);
            pageSize.height = std::max(pageSize.height, (rect.y + rect.h) * gridSize + marginAfter);
        }
        layout.pageSizes.push_back(pageSize);
        remaining = std::move(unplaced);
    }
}

/// Decides where all frames are placed. Splits the pictures of clips into parts, because they are mostly empty.
/// Positions and sizes on the pages are multiples of `gridSize`, in pixels at 1x.
Layout PackFrames(const std::vector<Frame>& frames, int gridSize, bool hasClips) {
    std::vector<std::vector<Box>> parts(frames.size());
    RunInParallel(frames.size(), [&](std::size_t i) {
        const Picture& picture = frames[i].picture;
        parts[i] = {{0, 0, picture.Width(), picture.Height()}};
        if (hasClips) parts[i] = SplitIntoParts(picture, 2 * gridSize);
    });

    Layout layout;
    const int maxPageSize = MAX_PAGE_SIZE / gridSize;
    std::map<std::string, std::vector<stbrp_rect>> groups;  // by Frame::page
    for (int i = 0; i < int(frames.size()); i++) {
        for (auto& part : parts[i]) {
            // Pictures are measured at 2x, and pages at 1x.
            const int width = (part.width / 2 + 2 * SPRITE_MARGIN) / gridSize,
                      height = (part.height / 2 + 2 * SPRITE_MARGIN) / gridSize;
            if (std::max(width, height) > maxPageSize)
                throw std::runtime_error(frames[i].name + " is larger than a page");
            groups[frames[i].page].push_back({int(layout.placements.size()), width, height, 0, 0, 0});
            layout.placements.push_back({i, part});
        }
    }
    for (auto& [groupName, rects] : groups) PackOntoNewPages(rects, gridSize, layout);
    return layout;
}

/// Repeats the edge pixels of a sprite in the margin around it. `box` is the sprite's position on the page.
void RepeatEdgePixels(Picture& page, const Box& box, int margin) {
    auto clampInside = [](int at, int start, int size) { return std::clamp(at, start, start + size - 1); };
    for (int y = box.y - margin; y < box.y + box.height + margin; y++) {
        for (int x = box.x - margin; x < box.x + box.width + margin; x++) {
            page.Row(y)[x] = page.Row(clampInside(y, box.y, box.height))[clampInside(x, box.x, box.width)];
        }
    }
}

/// Paints a page at 1, 1.5 or 2 times the size of its layout.
Picture PaintPage(const std::vector<Frame>& frames, const Layout& layout, int pageIndex, double scale, bool hasClips) {
    Picture page(int(layout.pageSizes[pageIndex].width * scale), int(layout.pageSizes[pageIndex].height * scale)),
        framePicture;  // the picture of the current frame at this scale
    auto scaled = [scale](int length) { return int(length * scale); };
    int currentFrame = -1;
    for (auto& placement : layout.placements) {
        if (placement.pageIndex != pageIndex || !placement.partBox.width) continue;
        // The parts of a frame follow each other, so each picture is scaled only once.
        if (std::exchange(currentFrame, placement.frameIndex) != placement.frameIndex) {
            framePicture = frames[currentFrame].picture;
            if (scale != 2) framePicture = scale == 1 ? framePicture.HalfSize() : framePicture.ThreeQuarterSize();
        }
        const int x = scaled(placement.x), y = scaled(placement.y);
        const Box part{scaled(placement.partBox.x / 2), scaled(placement.partBox.y / 2),
                       scaled(placement.partBox.width / 2), scaled(placement.partBox.height / 2)};
        if (!hasClips) {
            page.Paste(framePicture, x, y);
            RepeatEdgePixels(page, {x, y, part.width, part.height}, int(SPRITE_MARGIN * scale));
            continue;
        }
        // Include one more pixel on each side, so that the cuts between parts are invisible when the picture is
        // enlarged.
        const int left = std::max(part.x - 1, 0), right = std::min(part.x + part.width + 1, framePicture.Width());
        const int top = std::max(part.y - 1, 0), bottom = std::min(part.y + part.height + 1, framePicture.Height());
        page.Paste(framePicture.Crop({left, top, right - left, bottom - top}), x + left - part.x, y + top - part.y);
    }
    return page;
}

/// Returns the file of a page, such as "Menu.png", "Menu page 2.png" or "Menu page 2_HD.png".
fs::path PagePath(const fs::path& basePath, int pageIndex, bool isHighResolution) {
    std::string pageNumber = pageIndex ? " page " + std::to_string(pageIndex + 1) : "";
    return basePath.string() + pageNumber + (isHighResolution ? "_HD.png" : ".png");
}

/// Returns the entry of a frame in the sheet's JSON file, with its positions on the pages. `scale` is the size of the
/// pages that the file describes: 1, 1.5 or 2.
Json ToJson(const Frame& frame, std::span<const Placement> placements, double scale, bool hasClips) {
    auto scaled = [scale](int length) { return int(length * scale); };
    Json json = {{"name", frame.name}};
    if (placements.size() == 1) {
        json["page"] = placements[0].pageIndex;
        json["x"] = scaled(placements[0].x), json["y"] = scaled(placements[0].y);
    }
    json["w"] = scaled(frame.picture.Width() / 2), json["h"] = scaled(frame.picture.Height() / 2);
    json["ox"] = hasClips ? scaled(frame.offset[0] / 2) : 0, json["oy"] = hasClips ? scaled(frame.offset[1] / 2) : 0;
    if (placements.size() > 1) {  // page, position on the page, size, position in the picture
        for (auto& [frameIndex, part, page, x, y] : placements) {
            json["parts"].push_back({page, scaled(x), scaled(y), scaled(part.width / 2), scaled(part.height / 2),
                                     scaled(part.x / 2), scaled(part.y / 2)});
        }
    }
    if (frame.slice) {
        for (int border : *frame.slice) json["slice"].push_back(scaled(border));
    }
    return json;
}

Json ToJson(const Clip& clip) {
    Json events = Json::array();
    for (auto& event : clip.events) events.push_back({{"frame", event.frame}, {"text", event.text}});
    return {{"name", clip.name},
            {"rate", clip.frameRate},
            {"loop", clip.isLoop},
            {"frames", clip.frames},
            {"events", events}};
}

/// Formats a JSON list with one item per line, which is compact and still readable for debugging.
std::string FormatOnePerLine(const std::vector<Json>& items) {
    std::string text;
    for (auto& item : items) text += (text.empty() ? "\n  " : ",\n  ") + item.dump();
    return "[" + text + "]";
}

}  // namespace

/// Crops a frame to its visible part. Rounds all four sides outwards to multiples of `sizeMultiple`.
void TrimToVisible(Frame& frame, int sizeMultiple) {
    const Box box = frame.picture.VisibleBox();
    if (!box.width) {  // an empty frame must not enlarge the figure's bounds
        frame.picture = {};
        frame.offset = {};
        return;
    }
    auto roundDown = [sizeMultiple](int length) {
        return int(std::floor(double(length) / sizeMultiple)) * sizeMultiple;
    };
    auto roundUp = [sizeMultiple](int length) { return int(std::ceil(double(length) / sizeMultiple)) * sizeMultiple; };
    const int x = frame.offset[0] + box.x, y = frame.offset[1] + box.y;
    frame.offset = {roundDown(x), roundDown(y)};
    Picture trimmed(roundUp(x + box.width) - frame.offset[0], roundUp(y + box.height) - frame.offset[1]);
    trimmed.Paste(frame.picture.Crop(box), x - frame.offset[0], y - frame.offset[1]);
    frame.picture = std::move(trimmed);
}

std::vector<int> PageIndices(const Sheet& sheet) {
    std::vector<int> pages;
    for (auto& placement : PackFrames(sheet.frames, 1, /*hasClips=*/false).placements)
        pages.push_back(placement.pageIndex);
    return pages;
}

/// Packs a sheet onto pages. Writes the pages, and JSON files that describe where each frame is.
void WriteSheet(Sheet sheet, const fs::path& basePath, const std::vector<bool>& pagesToPaint) {
    const bool hasClips = !sheet.clips.empty();
    if (hasClips) MergeEqualFrames(sheet);
    // At 1.5 times the size, only positions that are even at 1x are whole pixels.
    const int gridSize = sheet.highResolutionScale == 2 ? 1 : 2;
    const Layout layout = PackFrames(sheet.frames, gridSize, hasClips);
    const int pageCount = int(layout.pageSizes.size());

    // Paint each page at each resolution: true stands for the _HD files, false for those at 1x.
    const std::vector<bool> resolutions = hasClips ? std::vector{true} : std::vector{true, false};
    RunInParallel(pageCount * resolutions.size(), [&](std::size_t i) {
        const int page = int(i / resolutions.size());
        if (page < int(pagesToPaint.size()) && !pagesToPaint[page]) return;
        const bool isHighResolution = resolutions[i % resolutions.size()];
        const Picture painted =
            PaintPage(sheet.frames, layout, page, isHighResolution ? sheet.highResolutionScale : 1, hasClips);
        const fs::path file = PagePath(basePath, page, isHighResolution);
        hasClips ? painted.Save(file, ArtKind::Figure) : painted.SaveWithoutPalette(file);
    });

    for (bool isHighResolution : resolutions) {
        const double scale = isHighResolution ? sheet.highResolutionScale : 1;
        Json pageNames = Json::array();
        for (int page = 0; page < pageCount; page++)
            pageNames.push_back(PagePath(basePath, page, isHighResolution).filename().string());
        // Delete further pages that an earlier, larger version of the sheet has left.
        for (int page = pageCount; fs::remove(PagePath(basePath, page, isHighResolution)); page++) {
        }

        std::vector<Json> frames, clips;
        for (int i = 0; i < int(sheet.frames.size()); i++) {
            const auto placements = std::ranges::equal_range(layout.placements, i, {}, &Placement::frameIndex);
            frames.push_back(ToJson(sheet.frames[i], placements, scale, hasClips));
        }
        for (auto& clip : sheet.clips) clips.push_back(ToJson(clip));

        fs::path file = basePath.string() + (isHighResolution ? "_HD.json" : ".json");
        std::ofstream stream(file);
        stream << "{\"name\":" << Json(sheet.name) << ",\"scale\":" << scale << ",\"pages\":" << pageNames
               << ",\n\"frames\":" << FormatOnePerLine(frames) << ",\n\"clips\":" << FormatOnePerLine(clips) << "}\n";
        if (!stream.flush()) throw std::runtime_error(file.generic_string() + " cannot be written");
    }
}

std::vector<fs::path> FigureFiles(const fs::path& basePath) {
    return {basePath.string() + "_HD.json", basePath.string() + "_HD.png"};
}

std::vector<fs::path> AtlasFiles(const fs::path& basePath) {
    return {basePath.string() + ".json", basePath.string() + ".png", basePath.string() + "_HD.json",
            basePath.string() + "_HD.png"};
}

void WritePicture(const Picture& picture, const fs::path& basePath) {
    RunInParallel(2, [&](std::size_t isHighResolution) {
        isHighResolution ? picture.Save(basePath.string() + "_HD.png")
                         : picture.HalfSize().Save(basePath.string() + ".png");
    });
}

std::vector<fs::path> PictureFiles(const fs::path& basePath) {
    return {basePath.string() + ".png", basePath.string() + "_HD.png"};
}

}  // namespace bake
