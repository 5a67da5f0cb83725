#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Engine.h"
#include "records/GameData.h"

struct PlayerClassDetail {
    PlayerClassType classType{};
    std::string description;
    std::shared_ptr<CharacterDetail> characterDetail;  // the unit's stats; shared with the game data
    DESCRIBE(PlayerClassDetail, (), classType, description, characterDetail)
};

struct EnemyClassDetail {
    EnemyClassType classType{};
    std::string description;
    std::shared_ptr<CharacterDetail> characterDetail;
    DESCRIBE(EnemyClassDetail, (), classType, description, characterDetail)
};

/// The descriptions and stats of all unit and enemy classes, except those that the game data marks as hidden.
class EncyclopediaController : public Behaviour {
public:
    inline static Ref<EncyclopediaController> encyclopedia;

    static const std::vector<PlayerClassDetail>& PlayerClassDetails();
    /// Returns null if the game data marks the class as hidden or does not contain it.
    static const PlayerClassDetail* GetPlayerClassDetail(PlayerClassType classType);
    static const EnemyClassDetail* GetEnemyClassDetail(EnemyClassType classType);

    void OnCreated() override;

private:
    std::vector<PlayerClassDetail> _playerClassDetails;
    std::vector<EnemyClassDetail> _enemyClassDetails;
    DESCRIBE(EncyclopediaController, (), _playerClassDetails, _enemyClassDetails)
};
