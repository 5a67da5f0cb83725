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

/// The limits for the sides of a page at 1x. The 2x version of the largest page is the largest size that all graphics
/// chips support.
constexpr int NARROWEST_PAGE = 32, LARGEST_PAGE = 2048;
/// The free space around each picture at 1x, so that neighbours do not show at its edges when it is scaled.
constexpr int MARGIN = 1;

/// The place of a frame's picture, or of a part of it, on a page, in 1x pixels.
struct Place {
    int frame = 0;
    Box part{};  // the part of the picture, in the picture's own pixels
    int page = -1, x = 0, y = 0;
};

struct Layout {
    std::vector<Place> places;  // in the order of the frames
    std::vector<Box> pages;
};

/// Removes duplicate frames. The clips of a figure often contain the same pose.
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

/// Places the rectangles on a page of this width. Returns false if some do not fit.
bool PackPage(std::vector<stbrp_rect>& rects, int width) {
    std::vector<stbrp_node> nodes(width);
    stbrp_context context;
    stbrp_init_target(&context, width, LARGEST_PAGE, nodes.data(), int(nodes.size()));
    return stbrp_pack_rects(&context, rects.data(), int(rects.size()));
}

/// Returns the area of the page that the rectangles need.
int Area(const std::vector<stbrp_rect>& rects) {
    int width = 0, height = 0;
    for (auto& rect : rects) width = std::max(width, rect.x + rect.w), height = std::max(height, rect.y + rect.h);
    return width * height;
}

/// Places the rectangles on as few new pages as possible. Their positions are multiples of `unit`.
void PackGroup(std::vector<stbrp_rect> waiting, int unit, Layout& layout) {
    const int largest = LARGEST_PAGE / unit;
    // For unit 1 the margin is on both sides of each place. Otherwise it is only before each place, and once after the
    // last.
    const int before = unit == 1 ? MARGIN : 2 * MARGIN, behind = unit == 1 ? 0 : 2 * MARGIN;
    while (!waiting.empty()) {
        // Tries all widths and takes the smallest page. If no page is large enough, fills the largest one.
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
            Place& place = layout.places[rect.id];
            place.page = int(layout.pages.size());
            place.x = rect.x * unit + before, place.y = rect.y * unit + before;
            page.width = std::max(page.width, (rect.x + rect.w) * unit + behind);
            page.height = std::max(page.height, (rect.y + rect.h) * unit + behind);
        }
        layout.pages.push_back(page);
        waiting = std::move(left);
    }
}

Layout Pack(const std::vector<Frame>& frames, int unit, bool isFigure) {
    std::vector<std::vector<Box>> parts(frames.size());
    ShareOut(frames.size(), [&](std::size_t i) {
        const Picture& picture = frames[i].picture;
        parts[i] = {{0, 0, picture.Width(), picture.Height()}};
        if (isFigure) parts[i] = PartsOf(picture, 2 * unit);
    });

    Layout layout;
    const int largest = LARGEST_PAGE / unit;
    std::map<std::string, std::vector<stbrp_rect>> groups;
    for (int i = 0; i < int(frames.size()); i++) {
        for (auto& part : parts[i]) {
            const int width = (part.width / 2 + 2 * MARGIN) / unit, height = (part.height / 2 + 2 * MARGIN) / unit;
            if (std::max(width, height) > largest) throw std::runtime_error(frames[i].name + " is too large");
            groups[frames[i].page].push_back({int(layout.places.size()), width, height, 0, 0, 0});
            layout.places.push_back({i, part});
        }
    }
    for (auto& [word, waiting] : groups) PackGroup(waiting, unit, layout);
    return layout;
}

/// Repeats the edge pixels of a picture in the margin around it.
void Bleed(Picture& page, const Box& box, int margin) {
    auto nearest = [](int at, int start, int size) { return std::clamp(at, start, start + size - 1); };
    for (int y = box.y - margin; y < box.y + box.height + margin; y++) {
        for (int x = box.x - margin; x < box.x + box.width + margin; x++) {
            page.Row(y)[x] = page.Row(nearest(y, box.y, box.height))[nearest(x, box.x, box.width)];
        }
    }
}

/// Paints a page at 1, 1.5 or 2 times the size of its layout.
Picture Paint(const std::vector<Frame>& frames, const Layout& layout, int number, double scale, bool isFigure) {
    Picture page(int(layout.pages[number].width * scale), int(layout.pages[number].height * scale)), picture;
    auto scaled = [scale](int length) { return int(length * scale); };
    int shown = -1;
    for (auto& place : layout.places) {
        if (place.page != number || !place.part.width) continue;
        if (std::exchange(shown, place.frame) != place.frame) {
            picture = frames[shown].picture;
            if (scale != 2) picture = scale == 1 ? picture.Half() : picture.ThreeQuarters();
        }
        const int x = scaled(place.x), y = scaled(place.y);
        const Box part{scaled(place.part.x / 2), scaled(place.part.y / 2), scaled(place.part.width / 2),
                       scaled(place.part.height / 2)};
        if (!isFigure) {
            page.Paste(picture, x, y);
            Bleed(page, {x, y, part.width, part.height}, int(MARGIN * scale));
            continue;
        }
        // Includes one more pixel on each side, so that the cuts between parts are invisible when the picture is
        // enlarged.
        const int left = std::max(part.x - 1, 0), right = std::min(part.x + part.width + 1, picture.Width());
        const int top = std::max(part.y - 1, 0), bottom = std::min(part.y + part.height + 1, picture.Height());
        page.Paste(picture.Cut({left, top, right - left, bottom - top}), x + left - part.x, y + top - part.y);
    }
    return page;
}

fs::path PageFile(const fs::path& base, int page, bool isFine) {
    std::string number = page ? " page " + std::to_string(page + 1) : "";
    return base.string() + number + (isFine ? "_HD.png" : ".png");
}

Json Describe(const Frame& frame, std::span<const Place> places, double scale, bool isFigure) {
    auto scaled = [scale](int length) { return int(length * scale); };
    Json json = {{"name", frame.name}};
    if (places.size() == 1) {
        json["page"] = places[0].page;
        json["x"] = scaled(places[0].x), json["y"] = scaled(places[0].y);
    }
    json["w"] = scaled(frame.picture.Width() / 2), json["h"] = scaled(frame.picture.Height() / 2);
    json["ox"] = isFigure ? scaled(frame.offset[0] / 2) : 0, json["oy"] = isFigure ? scaled(frame.offset[1] / 2) : 0;
    if (places.size() > 1) {  // page, position on the page, size, position in the picture
        for (auto& [number, part, page, x, y] : places) {
            json["parts"].push_back({page, scaled(x), scaled(y), scaled(part.width / 2), scaled(part.height / 2),
                                     scaled(part.x / 2), scaled(part.y / 2)});
        }
    }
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

/// Writes one line for each frame and clip, which is compact and still readable for debugging.
std::string Lines(const std::vector<Json>& items) {
    std::string text;
    for (auto& item : items) text += (text.empty() ? "\n  " : ",\n  ") + item.dump();
    return "[" + text + "]";
}

}  // namespace

void Trim(Frame& frame, int unit) {
    const Box box = frame.picture.Used();
    if (!box.width) {  // an empty frame must not enlarge the figure's bounds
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
    for (auto& place : Pack(sheet.frames, 1, false).places) pages.push_back(place.page);
    return pages;
}

void WriteSheet(Sheet sheet, const fs::path& base, const std::vector<bool>& due) {
    const bool isFigure = !sheet.clips.empty();
    if (isFigure) MergeEqualFrames(sheet);
    const Layout layout = Pack(sheet.frames, sheet.fine == 2 ? 1 : 2, isFigure);
    const int pages = int(layout.pages.size());
    const std::vector<bool> forms = isFigure ? std::vector{true} : std::vector{true, false};
    ShareOut(pages * forms.size(), [&](std::size_t i) {
        const int page = int(i / forms.size());
        if (page < int(due.size()) && !due[page]) return;
        const bool isFine = forms[i % forms.size()];
        const Picture painted = Paint(sheet.frames, layout, page, isFine ? sheet.fine : 1, isFigure);
        const fs::path file = PageFile(base, page, isFine);
        isFigure ? painted.Save(file, Art::Figure) : painted.SaveAllColours(file);
    });

    for (bool isFine : forms) {
        const double scale = isFine ? sheet.fine : 1;
        Json names = Json::array();
        for (int page = 0; page < pages; page++) names.push_back(PageFile(base, page, isFine).filename().string());
        // Delete the pages of an earlier, larger version.
        for (int page = pages; fs::remove(PageFile(base, page, isFine)); page++) {
        }
        std::vector<Json> frames, clips;
        for (int i = 0; i < int(sheet.frames.size()); i++) {
            const auto places = std::ranges::equal_range(layout.places, i, {}, &Place::frame);
            frames.push_back(Describe(sheet.frames[i], places, scale, isFigure));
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
