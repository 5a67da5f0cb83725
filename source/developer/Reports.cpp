/*
 * Writes two live reports on screen: a label listing large textures, rebuilt on request, and an
 * overlay of behaviour counts, which draws in each pass from a shared list that is recounted only
 * at intervals.
 */
#include "developer/Reports.h"

#include <algorithm>
#include <map>

#include "core/TextureResourceManager.h"
#include "engine/data/ClassTable.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Texture.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(ShowTextureList);
DESCRIBED_BEHAVIOUR(DetectLeaks);

namespace {
constexpr float LINE_HEIGHT = 20;
}  // namespace

void ShowTextureList::UpdateTextureList() {
    if (!memoryList) return;
    memoryList->text.clear();
    // The limit itself is excluded: with the default of 2, a texture of size 2 is left out and one
    // of size 3 is listed.
    for (const Texture* texture : Texture::All())
        if (TextureResourceManager::GetMemorySize(*texture) > showIfTextureSizeBiggerThanThis)
            memoryList->text += texture->Name() + "\n";
}

// ---- number of behaviours

void DetectLeaks::OnEnabled() { Overlay::onDraw.Add(this, &DetectLeaks::Draw); }
void DetectLeaks::OnDisabled() { Overlay::onDraw.Remove(this, &DetectLeaks::Draw); }

/// Draws how many behaviours of each class exist, one class below the other.
void DetectLeaks::Draw() {
    const bool mustCountAgain = Time::Now() > refreshTime + interval;
    if (mustCountAgain) {
        refreshTime = Time::Now();
        CheckLeak();
    }
    float y = 0;
    for (const auto& [name, count] : myList) {
        Overlay::Box({0, y, 300, LINE_HEIGHT}, fmt::format("{}: {}", name, count));
        y += LINE_HEIGHT;
    }
}

void DetectLeaks::CheckLeak() {
    std::map<std::string, int> counts;
    for (const Behaviour* behaviour : Scene::Behaviours())
        if (behaviour->Table()) ++counts[behaviour->Table()->name];
    // The map delivers the names in alphabetical order, and the stable sort keeps that order among
    // equal counts, so tied rows do not swap places between recounts. Example: A 3, B 5, C 3
    // becomes B, A, C.
    myList.assign(counts.begin(), counts.end());
    std::ranges::stable_sort(myList, std::greater(), &std::pair<std::string, int>::second);
}
