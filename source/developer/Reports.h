#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"

class UILabel;

// What developers read off the running game.

/// A tap lists the large pictures that are in memory.
class ShowTextureList : public Behaviour, public Touchable {
public:
    void UpdateTextureList();
    void OnClick() override { UpdateTextureList(); }

private:
    Ref<UILabel> memoryList;
    int showIfTextureSizeBiggerThanThis = 2;  // megabytes
    DESCRIBE(ShowTextureList, (), memoryList, showIfTextureSizeBiggerThanThis, UpdateTextureList)
};

/// Counts what is alive, class by class, once a second: a number that only grows is a leak.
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
