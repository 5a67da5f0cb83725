#include "engine/draw/Detail.h"

#include "engine/data/Resources.h"
#include "engine/draw/Screen.h"

namespace {
constexpr float OF_PLAIN_PICTURES = 1 / 1.5f;
// On devices with little memory all figures are shrunk a little more.
constexpr float OF_FIGURES_ON_SMALL_DEVICES = 0.77f;
}  // namespace

std::string Detail::SourceOf(std::string_view path) {
    std::string plain(path), fine = plain + "_HD";
    return !Resources::Has(plain) && Resources::Has(fine) ? fine : plain;
}

float Detail::Of(std::string_view path) {
    const bool losesMore = path.starts_with("Collections/") && !Screen::HasRoomForFineArt();
    return (SourceOf(path) == path ? 1 : OF_PLAIN_PICTURES) * (losesMore ? OF_FIGURES_ON_SMALL_DEVICES : 1);
}
