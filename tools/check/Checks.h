#pragma once

#include <algorithm>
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

/// Of two that must differ the later one is told.
template <class T, class Key>
void NoneTwice(const std::vector<T>& list, Key T::*key, const std::string& what,
               const ContentCheck::Complain& complain) {
    for (auto it = list.begin(); it != list.end(); ++it)
        if (std::find_if(list.begin(), it, [&](const T& other) { return other.*key == (*it).*key; }) != it)
            complain.Of((*it).*key, "two {} are \"{}\"", what, ToText((*it).*key));
}

}  // namespace Checks
