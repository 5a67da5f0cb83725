#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UILabel;

// Reports on the running game for developers.

/// Lists the large textures in memory when it is tapped.
class ShowTextureList : public Behaviour, public Touchable {
public:
    void UpdateTextureList();
    void OnClick() override { UpdateTextureList(); }

private:
    Ref<UILabel> memoryList;
    int showIfTextureSizeBiggerThanThis = 2;  // megabytes
    DESCRIBE(ShowTextureList, (), memoryList, showIfTextureSizeBiggerThanThis, UpdateTextureList)
};

/// Shows how many behaviours of each class exist, updated once a second. A number that only grows is a leak.
class DetectLeaks : public Behaviour {
public:
    static void CheckLeak();

    void OnEnabled() override;
    void OnDisabled() override;

    inline static std::vector<std::pair<std::string, int>> myList;  // the most frequent first

private:
    void Draw();
    float refreshTime = 0, interval = 1;
    DESCRIBE(DetectLeaks, (), interval)
};
