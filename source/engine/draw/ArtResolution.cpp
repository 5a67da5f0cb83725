/*
 * Chooses between a picture's SD and HD file, then derives the shrink factor from this choice and
 * the device's memory.
 */
#include "engine/draw/ArtResolution.h"

#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"

namespace {
constexpr float SD_SCALE = 1 / 1.5f;
// On devices with little memory, all figures are shrunk a little more.
constexpr float LOW_MEMORY_FIGURE_SCALE = 0.77f;
}  // namespace

std::string ArtResolution::SourcePath(std::string_view path) {
    std::string sdPath(path), hdPath = sdPath + "_HD";
    // SD wins if both exist. If neither does, the plain path counts as SD.
    return !Resources::Has(sdPath) && Resources::Has(hdPath) ? hdPath : sdPath;
}

float ArtResolution::ScaleInMemory(std::string_view path) {
    const bool isMadeFromHd = SourcePath(path) != path;
    const bool isReducedFurther = path.starts_with("Collections/") && !Screen::HasMemoryForHdArt();
    // Both factors can apply: 1 / 1.5 * 0.77 is about 0.51.
    return (isMadeFromHd ? SD_SCALE : 1) * (isReducedFurther ? LOW_MEMORY_FIGURE_SCALE : 1);
}
