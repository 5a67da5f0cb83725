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

void AddDataChecks();    // Data/, Levels/: DataCheck.cpp
void AddFigureChecks();  // Prefabs/: FigureCheck.cpp
void AddLayoutChecks();  // Interface/, Scenes/: LayoutCheck.cpp
void AddSkillChecks();   // Skills/: SkillCheck.cpp

/// Reads the data that several rules share, such as the list of levels. Must be called each time before the content is
/// checked.
void LoadSharedData();

/// Reports common mistakes in one XML element, whatever file it belongs to. Defined in SlipCheck.cpp.
void CheckXmlElement(const XmlFile& file, pugi::xml_node element);

/// Reports each item whose key occurs earlier in the list. `keyOf` is a member, or a function that returns the key.
/// `pluralNoun` says in the report what the items are, such as "quests".
template <class T, class Key>
void ReportDuplicates(const std::vector<T>& list, Key keyOf, const std::string& pluralNoun,
                      const ContentCheck::FaultReporter& complain) {
    for (auto item = list.begin(); item != list.end(); ++item)
        if (const auto& itemKey = std::invoke(keyOf, *item);
            std::ranges::find(list.begin(), item, itemKey, keyOf) != item)
            complain.About(itemKey, "two {} are \"{}\"", pluralNoun, ToText(itemKey));
}

}  // namespace Checks
