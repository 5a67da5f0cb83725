#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "engine/data/ContentCheck.h"
#include "engine/data/XmlFile.h"

/// What the content check looks at, by the rooms of the content. Each is said once, before the first check.
namespace Checks {

void AddData();     // Data/, Levels/: DataCheck.cpp
void AddFigures();  // Prefabs/: FigureCheck.cpp
void AddLayouts();  // Interface/, Scenes/: LayoutCheck.cpp
void AddSkills();   // Skills/: SkillCheck.cpp

/// What records ask of each other is read anew for each check.
void ReadData();

/// In one element of any file: SlipCheck.cpp.
void LookForSlips(const XmlFile& file, pugi::xml_node element);

/// Of two that must differ the later one is told. `key` is a member, or answers one.
template <class T, class Key>
void NoneTwice(const std::vector<T>& list, Key key, const std::string& what, const ContentCheck::Complain& complain) {
    for (auto it = list.begin(); it != list.end(); ++it)
        if (const auto& its = std::invoke(key, *it); std::ranges::find(list.begin(), it, its, key) != it)
            complain.Of(its, "two {} are \"{}\"", what, ToText(its));
}

}  // namespace Checks
