#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UILabel;

// Reports on the running game for developers.

/// Lists the large textures in memory when the player taps this object.
class ShowTextureList : public Behaviour, public Touchable {
public:
    void UpdateTextureList();
    void OnClick() override { UpdateTextureList(); }

private:
    Ref<UILabel> memoryList;
    int showIfTextureSizeBiggerThanThis = 2;  // megabytes
    DESCRIBE(ShowTextureList, (), memoryList, showIfTextureSizeBiggerThanThis, UpdateTextureList)
};

/// Shows how many behaviours of each class exist, updated once a second. A number that only grows shows a leak.
class DetectLeaks : public Behaviour {
public:
    /// Counts the behaviours of each class, and stores the numbers in `myList`.
    static void CheckLeak();

    void OnEnabled() override;
    void OnDisabled() override;

    /// The names of all classes, each with the number of its behaviours. The highest number comes first.
    inline static std::vector<std::pair<std::string, int>> myList;

private:
    void Draw();
    float refreshTime = 0, interval = 1;
    DESCRIBE(DetectLeaks, (), interval)
};
