#include "Parts.h"

#include <algorithm>
#include <array>

namespace bake {
namespace {

/// Each part costs a draw call, so a cut must save at least LEAST_GAIN cells and 1/LEAST_PART of the box.
constexpr int LEAST_GAIN = 60, LEAST_PART = 16;
/// The depth of nested cuts. Two cuts make at most four parts.
constexpr int MOST_CUTS = 2;

/// A picture divided into square cells, to find out quickly which areas are empty. Boxes are measured in cells here.
class Cells {
public:
    Cells(const Picture& picture, int grain)
        : width(picture.Width() / grain),
          height(picture.Height() / grain),
          sums(std::size_t(width + 1) * std::size_t(height + 1)) {
        // An enlarged picture is blurred beyond its last pixels, so the empty pixels next to them are part of it.
        const int beside = grain / 2;
        auto cell = [grain](int pixel, int cells) { return std::clamp(pixel / grain, 0, cells - 1); };
        for (int y = 0; y < picture.Height(); y++) {
            for (int x = 0; x < picture.Width(); x++) {
                if (picture.Row(y)[x] >> 24 == 0) continue;
                for (int row : {y - beside, y + beside}) {
                    for (int column : {x - beside, x + beside}) Sum(cell(column, width) + 1, cell(row, height) + 1) = 1;
                }
            }
        }
        for (int y = 1; y <= height; y++) {
            for (int x = 1; x <= width; x++) Sum(x, y) += Sum(x - 1, y) + Sum(x, y - 1) - Sum(x - 1, y - 1);
        }
    }

    /// Cuts a box in two where that saves most space, then cuts both halves in the same way. Adds the results to
    /// `parts`.
    void Cut(const Box& box, int cuts, std::vector<Box>& parts) const {
        const int whole = Room(box);
        int least = whole - std::max(LEAST_GAIN, whole / LEAST_PART);
        std::array<Box, 2> best{};
        auto consider = [&](const Box& one, const Box& other) {
            const std::array halves{Trimmed(one), Trimmed(other)};
            const int room = Room(halves[0]) + Room(halves[1]);
            if (room < least && halves[0].width && halves[1].width) least = room, best = halves;
        };
        for (int x = 1; cuts && x < box.width; x++)
            consider({box.x, box.y, x, box.height}, {box.x + x, box.y, box.width - x, box.height});
        for (int y = 1; cuts && y < box.height; y++)
            consider({box.x, box.y, box.width, y}, {box.x, box.y + y, box.width, box.height - y});
        if (best[0].width) {
            for (auto& half : best) Cut(half, cuts - 1, parts);
        } else {
            parts.push_back(box);
        }
    }

private:
    int& Sum(int x, int y) { return sums[std::size_t(y) * std::size_t(width + 1) + std::size_t(x)]; }
    int Sum(int x, int y) const { return const_cast<Cells*>(this)->Sum(x, y); }
    bool IsEmpty(const Box& box) const {
        const int right = box.x + box.width, bottom = box.y + box.height;
        return Sum(right, bottom) - Sum(box.x, bottom) - Sum(right, box.y) + Sum(box.x, box.y) == 0;
    }

    /// Removes the empty rows and columns at the edges of a box. The width is 0 if the whole box is empty.
    Box Trimmed(Box box) const {
        if (IsEmpty(box)) return {};
        while (IsEmpty({box.x, box.y, 1, box.height})) box.x++, box.width--;
        while (IsEmpty({box.x + box.width - 1, box.y, 1, box.height})) box.width--;
        while (IsEmpty({box.x, box.y, box.width, 1})) box.y++, box.height--;
        while (IsEmpty({box.x, box.y + box.height - 1, box.width, 1})) box.height--;
        return box;
    }

    /// Returns the cells that a box takes on a page, including the free cell between neighbours.
    static int Room(const Box& box) { return (box.width + 1) * (box.height + 1); }

    int width, height;
    std::vector<int> sums;  // for each cell, the number of visible cells above and to the left
};

}  // namespace

std::vector<Box> PartsOf(const Picture& picture, int grain) {
    std::vector<Box> parts;
    Cells(picture, grain).Cut({0, 0, picture.Width() / grain, picture.Height() / grain}, MOST_CUTS, parts);
    for (auto& part : parts) part = {part.x * grain, part.y * grain, part.width * grain, part.height * grain};
    return parts;
}

}  // namespace bake
