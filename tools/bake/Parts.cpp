#include "Parts.h"

#include <algorithm>
#include <array>

namespace bake {
namespace {

/// Each part costs a draw call. So a cut must save more than MIN_SAVED_CELLS, and more than 1/MIN_SAVED_DIVISOR of the
/// box.
constexpr int MIN_SAVED_CELLS = 60, MIN_SAVED_DIVISOR = 16;
/// How often a part can be cut in two. A depth of 2 makes at most four parts.
constexpr int MAX_CUT_DEPTH = 2;

/// A picture divided into square cells, to find out quickly which areas are empty. Boxes are measured in cells here.
class CellGrid {
public:
    CellGrid(const Picture& picture, int cellSize)
        : width(picture.Width() / cellSize),
          height(picture.Height() / cellSize),
          visibleSums(std::size_t(width + 1) * std::size_t(height + 1)) {
        // An enlarged picture is blurred beyond its last visible pixels. So the cells of the empty pixels next to them
        // count as visible, too.
        const int blurRadius = cellSize / 2;
        auto cellOf = [cellSize](int pixel, int cellCount) { return std::clamp(pixel / cellSize, 0, cellCount - 1); };
        for (int y = 0; y < picture.Height(); y++) {
            for (int x = 0; x < picture.Width(); x++) {
                if (picture.Row(y)[x] >> 24 == 0) continue;
                for (int row : {y - blurRadius, y + blurRadius}) {
                    for (int column : {x - blurRadius, x + blurRadius})
                        VisibleSum(cellOf(column, width) + 1, cellOf(row, height) + 1) = 1;
                }
            }
        }
        // Until here, 1 marks a visible cell. Adding up the marks lets IsEmpty check any box with four numbers.
        for (int y = 1; y <= height; y++) {
            for (int x = 1; x <= width; x++)
                VisibleSum(x, y) += VisibleSum(x - 1, y) + VisibleSum(x, y - 1) - VisibleSum(x - 1, y - 1);
        }
    }

    /// Cuts a box in two where that saves most space, then cuts both halves in the same way. Adds the results to
    /// `parts`.
    void SplitBox(const Box& box, int remainingDepth, std::vector<Box>& parts) const {
        const int wholeSpace = SpaceOnPage(box);
        int maxSpace = wholeSpace - std::max(MIN_SAVED_CELLS, wholeSpace / MIN_SAVED_DIVISOR);
        std::array<Box, 2> bestHalves{};
        auto considerHalves = [&](const Box& first, const Box& second) {
            const std::array halves{Trimmed(first), Trimmed(second)};
            const int space = SpaceOnPage(halves[0]) + SpaceOnPage(halves[1]);
            if (space < maxSpace && halves[0].width && halves[1].width) maxSpace = space, bestHalves = halves;
        };
        for (int x = 1; remainingDepth && x < box.width; x++)
            considerHalves({box.x, box.y, x, box.height}, {box.x + x, box.y, box.width - x, box.height});
        for (int y = 1; remainingDepth && y < box.height; y++)
            considerHalves({box.x, box.y, box.width, y}, {box.x, box.y + y, box.width, box.height - y});
        if (bestHalves[0].width) {
            for (auto& half : bestHalves) SplitBox(half, remainingDepth - 1, parts);
        } else {
            parts.push_back(box);
        }
    }

private:
    int& VisibleSum(int x, int y) { return visibleSums[std::size_t(y) * std::size_t(width + 1) + std::size_t(x)]; }
    int VisibleSum(int x, int y) const { return const_cast<CellGrid*>(this)->VisibleSum(x, y); }
    bool IsEmpty(const Box& box) const {
        const int right = box.x + box.width, bottom = box.y + box.height;
        const int visibleCells =
            VisibleSum(right, bottom) - VisibleSum(box.x, bottom) - VisibleSum(right, box.y) + VisibleSum(box.x, box.y);
        return visibleCells == 0;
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
    static int SpaceOnPage(const Box& box) { return (box.width + 1) * (box.height + 1); }

    int width, height;
    std::vector<int> visibleSums;  // for each corner of a cell, the number of visible cells above and to the left of it
};

}  // namespace

std::vector<Box> SplitIntoParts(const Picture& picture, int cellSize) {
    std::vector<Box> parts;
    CellGrid(picture, cellSize)
        .SplitBox({0, 0, picture.Width() / cellSize, picture.Height() / cellSize}, MAX_CUT_DEPTH, parts);
    for (auto& part : parts)
        part = {part.x * cellSize, part.y * cellSize, part.width * cellSize, part.height * cellSize};
    return parts;
}

}  // namespace bake
