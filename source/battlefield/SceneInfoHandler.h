#pragma once

#include <string>

#include "battlefield/SceneInfoData.h"

/// A stored stage: "Levels/Challenge/Easy/Level 3". What a battle needs of it joins these records with the battle.
struct SceneInfoHandler {
    struct SceneInfo {
        std::string sceneName;
        SceneInfoData::ChallengePanel challengePanel;
        DESCRIBE(SceneInfo, (), sceneName, challengePanel)
    };
    int order = 0;
    SceneInfo sceneInfo;
    DESCRIBE(SceneInfoHandler, (), order, sceneInfo)
};
