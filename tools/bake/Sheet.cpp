#include "Sheet.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <map>
#include <nlohmann/json.hpp>

#define STB_RECT_PACK_IMPLEMENTATION
#include <stb_rect_pack.h>

#include "Job.h"

namespace fs = std::filesystem;

namespace bake {
namespace {

using Json = nlohmann::ordered_json;

/// Sides of a page at 1x; its 2x companion is as large as every graphics chip allows.
constexpr int NARROWEST_PAGE = 32, LARGEST_PAGE = 2048;
/// Room around each picture at 1x, so that no neighbour shines in when it is scaled.
constexpr int MARGIN = 1;

/// Where a frame's picture lies, in 1x pixels.
struct Place {
    int page = -1, x = 0, y = 0;
};

struct Layout {
    std::vector<Place> places;
    std::vector<Box> pages;
};

/// Clips of a figure often rest in the same pose; it is kept once.
void MergeEqualFrames(Sheet& sheet) {
    std::vector<Frame> kept;
    std::vector<int> index;
    for (auto& frame : sheet.frames) {
        auto same = std::find_if(kept.begin(), kept.end(), [&](const Frame& other) {
            return other.offset == frame.offset && other.picture == frame.picture;
        });
        index.push_back(int(same - kept.begin()));
        if (same == kept.end()) kept.push_back(std::move(frame));
    }
    for (auto& clip : sheet.clips) {
        for (int& frame : clip.frames) frame = index[frame];
    }
    sheet.frames = std::move(kept);
}

/// Finds places on a page of that width; false if some found none.
bool PackPage(std::vector<stbrp_rect>& rects, int width) {
    std::vector<stbrp_node> nodes(width);
    stbrp_context context;
    stbrp_init_target(&context, width, LARGEST_PAGE, nodes.data(), int(nodes.size()));
    return stbrp_pack_rects(&context, rects.data(), int(rects.size()));
}

/// Of the page that these need.
int Area(const std::vector<stbrp_rect>& rects) {
    int width = 0, height = 0;
    for (auto& rect : rects) width = std::max(width, rect.x + rect.w), height = std::max(height, rect.y + rect.h);
    return width * height;
}

/// Finds places for them on as few new pages as hold them; `unit`: the places are multiples of it.
void PackGroup(std::vector<stbrp_rect> waiting, int unit, Layout& layout) {
    const int largest = LARGEST_PAGE / unit;
    const int before = MARGIN / unit * unit;  // otherwise the whole margin lies behind
    while (!waiting.empty()) {
        // Of all widths the one with the smallest page; if no page holds everything, as much as the largest does.
        std::vector<stbrp_rect> best = waiting;
        bool isWhole = PackPage(best, largest);
        for (int width = NARROWEST_PAGE / unit; width < largest; width += 32 / unit) {
            std::vector<stbrp_rect> packed = waiting;
            if (!PackPage(packed, width)) continue;
            if (!isWhole || Area(packed) < Area(best)) best = std::move(packed);
            isWhole = true;
        }
        waiting = std::move(best);

        Box page{0, 0, 1, 1};
        std::vector<stbrp_rect> left;
        for (auto& rect : waiting) {
            if (!rect.was_packed) {
                left.push_back(rect);
                continue;
            }
            layout.places[rect.id] = {int(layout.pages.size()), rect.x * unit + before, rect.y * unit + before};
            page.width = std::max(page.width, (rect.x + rect.w) * unit);
            page.height = std::max(page.height, (rect.y + rect.h) * unit);
        }
        layout.pages.push_back(page);
        waiting = std::move(left);
    }
}

Layout Pack(const std::vector<Frame>& frames, int unit) {
    const int largest = LARGEST_PAGE / unit;
    std::map<std::string, std::vector<stbrp_rect>> groups;
    for (int i = 0; i < int(frames.size()); i++) {
        int width = (frames[i].picture.Width() / 2 + 2 * MARGIN) / unit;
        int height = (frames[i].picture.Height() / 2 + 2 * MARGIN) / unit;
        if (std::max(width, height) > largest) throw std::runtime_error(frames[i].name + " is too large");
        groups[frames[i].page].push_back({i, width, height, 0, 0, 0});
    }
    Layout layout{std::vector<Place>(frames.size()), {}};
    for (auto& [word, waiting] : groups) PackGroup(waiting, unit, layout);
    return layout;
}

/// Repeats the edge pixels around a picture, as far as the margin reaches.
void Bleed(Picture& page, const Box& box, int margin) {
    auto nearest = [](int at, int start, int size) { return std::clamp(at, start, start + size - 1); };
    for (int y = box.y - margin; y < box.y + box.height + margin; y++) {
        for (int x = box.x - margin; x < box.x + box.width + margin; x++) {
            page.Row(y)[x] = page.Row(nearest(y, box.y, box.height))[nearest(x, box.x, box.width)];
        }
    }
}

/// One of the pages, at 1, 1.5 or 2 times the size of its layout.
Picture Paint(const std::vector<Frame>& frames, const Layout& layout, int number, double scale, bool isFigure) {
    Picture page(int(layout.pages[number].width * scale), int(layout.pages[number].height * scale));
    for (std::size_t i = 0; i < frames.size(); i++) {
        auto& place = layout.places[i];
        auto& picture = frames[i].picture;
        if (place.page != number || !picture.Width()) continue;
        const Box box{int(place.x * scale), int(place.y * scale), int(picture.Width() / 2 * scale),
                      int(picture.Height() / 2 * scale)};
        if (scale == 2)
            page.Paste(picture, box.x, box.y);
        else
            page.Paste(scale == 1 ? picture.Half() : picture.ThreeQuarters(), box.x, box.y);
        if (!isFigure) Bleed(page, box, int(MARGIN * scale));
    }
    return page;
}

fs::path PageFile(const fs::path& base, int page, bool isFine) {
    std::string number = page ? " page " + std::to_string(page + 1) : "";
    return base.string() + number + (isFine ? "_HD.png" : ".png");
}

Json Describe(const Frame& frame, const Place& place, double scale, bool isFigure) {
    auto scaled = [scale](int length) { return int(length * scale); };
    Json json = {{"name", frame.name},
                 {"page", place.page},
                 {"x", scaled(place.x)},
                 {"y", scaled(place.y)},
                 {"w", scaled(frame.picture.Width() / 2)},
                 {"h", scaled(frame.picture.Height() / 2)},
                 {"ox", isFigure ? scaled(frame.offset[0] / 2) : 0},
                 {"oy", isFigure ? scaled(frame.offset[1] / 2) : 0}};
    if (frame.slice) {
        for (int border : *frame.slice) json["slice"].push_back(scaled(border));
    }
    return json;
}

Json Describe(const Clip& clip) {
    Json events = Json::array();
    for (auto& event : clip.events) events.push_back({{"frame", event.frame}, {"text", event.text}});
    return {{"name", clip.name}, {"rate", clip.rate}, {"loop", clip.loop}, {"frames", clip.frames}, {"events", events}};
}

/// One line for each frame and clip: small, and still readable when something looks wrong in the game.
std::string Lines(const std::vector<Json>& items) {
    std::string text;
    for (auto& item : items) text += (text.empty() ? "\n  " : ",\n  ") + item.dump();
    return "[" + text + "]";
}

}  // namespace

void Trim(Frame& frame, int unit) {
    const Box box = frame.picture.Used();
    if (!box.width) {  // it must not pull the figure's bounds apart
        frame.picture = {};
        frame.offset = {};
        return;
    }
    auto down = [unit](int length) { return int(std::floor(double(length) / unit)) * unit; };
    auto up = [unit](int length) { return int(std::ceil(double(length) / unit)) * unit; };
    const int x = frame.offset[0] + box.x, y = frame.offset[1] + box.y;
    frame.offset = {down(x), down(y)};
    Picture trimmed(up(x + box.width) - frame.offset[0], up(y + box.height) - frame.offset[1]);
    trimmed.Paste(frame.picture.Cut(box), x - frame.offset[0], y - frame.offset[1]);
    frame.picture = std::move(trimmed);
}

std::vector<int> PagesOf(const Sheet& sheet) {
    std::vector<int> pages;
    for (auto& place : Pack(sheet.frames, 1).places) pages.push_back(place.page);
    return pages;
}

void WriteSheet(Sheet sheet, const fs::path& base, const std::vector<bool>& due) {
    const bool isFigure = !sheet.clips.empty();
    if (isFigure) MergeEqualFrames(sheet);
    const Layout layout = Pack(sheet.frames, sheet.fine == 2 ? 1 : 2);
    const int pages = int(layout.pages.size());
    const std::vector<bool> forms = isFigure ? std::vector{true} : std::vector{true, false};
    ShareOut(pages * forms.size(), [&](std::size_t i) {
        const int page = int(i / forms.size());
        if (page < int(due.size()) && !due[page]) return;
        const bool isFine = forms[i % forms.size()];
        Paint(sheet.frames, layout, page, isFine ? sheet.fine : 1, isFigure)
            .Save(PageFile(base, page, isFine), isFigure ? Art::Figure : Art::Painting);
    });

    for (bool isFine : forms) {
        const double scale = isFine ? sheet.fine : 1;
        Json names = Json::array();
        for (int page = 0; page < pages; page++) names.push_back(PageFile(base, page, isFine).filename().string());
        for (int page = pages; fs::remove(PageFile(base, page, isFine)); page++) {  // it was larger once
        }
        std::vector<Json> frames, clips;
        for (std::size_t i = 0; i < sheet.frames.size(); i++) {
            frames.push_back(Describe(sheet.frames[i], layout.places[i], scale, isFigure));
        }
        for (auto& clip : sheet.clips) clips.push_back(Describe(clip));

        fs::path file = base.string() + (isFine ? "_HD.json" : ".json");
        std::ofstream stream(file);
        stream << "{\"name\":" << Json(sheet.name) << ",\"scale\":" << scale << ",\"pages\":" << names
               << ",\n\"frames\":" << Lines(frames) << ",\n\"clips\":" << Lines(clips) << "}\n";
        if (!stream.flush()) throw std::runtime_error(file.generic_string() + " cannot be written");
    }
}

std::vector<fs::path> FigureFiles(const fs::path& base) {
    return {base.string() + "_HD.json", base.string() + "_HD.png"};
}

std::vector<fs::path> AtlasFiles(const fs::path& base) {
    return {base.string() + ".json", base.string() + ".png", base.string() + "_HD.json", base.string() + "_HD.png"};
}

void WritePicture(const Picture& picture, const fs::path& base) {
    ShareOut(2, [&](std::size_t isFine) {
        isFine ? picture.Save(base.string() + "_HD.png") : picture.Half().Save(base.string() + ".png");
    });
}

std::vector<fs::path> PictureFiles(const fs::path& base) { return {base.string() + ".png", base.string() + "_HD.png"}; }

}  // namespace bake
