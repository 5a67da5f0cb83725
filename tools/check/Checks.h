#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "engine/data/ContentCheck.h"
#include "engine/data/XmlFile.h"

/// The rules of the content check, grouped by the folders of the content. Each Add function registers its rules. It
/// must be called once, before the first check.
namespace Checks {

void AddData();     // Data/, Levels/: DataCheck.cpp
void AddFigures();  // Prefabs/: FigureCheck.cpp
void AddLayouts();  // Interface/, Scenes/: LayoutCheck.cpp
void AddSkills();   // Skills/: SkillCheck.cpp

/// Reads the data that several rules share, such as the list of levels. Must be called before each check.
void ReadData();

/// Reports common slips in one XML element of any file. Defined in SlipCheck.cpp.
void LookForSlips(const XmlFile& file, pugi::xml_node element);

/// Reports each item whose key occurs earlier in the list. `key` is a member, or a function that returns the key.
template <class T, class Key>
void NoneTwice(const std::vector<T>& list, Key key, const std::string& what, const ContentCheck::Complain& complain) {
    for (auto it = list.begin(); it != list.end(); ++it)
        if (const auto& its = std::invoke(key, *it); std::ranges::find(list.begin(), it, its, key) != it)
            complain.About(its, "two {} are \"{}\"", what, ToText(its));
}

}  // namespace Checks
