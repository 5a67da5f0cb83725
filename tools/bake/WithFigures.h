#pragma once
#include <string>

#include "Colour.h"
#include "Job.h"

namespace bake {

/// Wherever a drawing of the interface has
///
///   <figure from="figures/Knight.xml" clip="Attack" frame="8" mood="cheer" transform="scale(2)" weight=".8"/>
///
/// the puppet of the battle stands, feet at the origin, in that moment of the clip; further attributes change values of
/// its rig. weight: how thick its lines stay when it is drawn large. This puts the figures into a drawing's plain SVG;
/// it throws std::invalid_argument on what a figure does not have.
std::string WithFigures(const Folders& folders, const std::string& elements);

/// What the figures of one side say of their faces, each as values for a drawing: see Interface.cpp.
std::vector<Colours> FacesOf(const Folders& folders, bool ofUnits);

}  // namespace bake
