#pragma once

#include <gtest/gtest.h>

#include "Figure.h"
#include "battlefield/GameController.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"
#include "spells/BaseSpellBook.h"
#include "spells/SpellsIdManager.h"
#include "spells/ZemStaff.h"

/// Two units and two enemies in a row, five units of length apart.
class FigureTest : public testing::Test {
protected:
    std::optional<World> world;
    Friend *knight = nullptr, *comrade = nullptr;
    Foe *wolf = nullptr, *cub = nullptr;

    void LineUp(const std::filesystem::path& content) {
        world.emplace(HostEnvironment{.contentFolder = content});
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        GameController::gameController = Object::Create("Battle")->Add<GameController>();
        GameController::gameController->Enabled(false);
        knight = Make<Friend>("Player");
        comrade = Make<Friend>("Player");
        wolf = Make<Foe>("Enemy");
        cub = Make<Foe>("Enemy");
        for (Friend* it : {knight, comrade}) PlayerController::enabledFollowers.Add(it);
        for (Foe* it : {wolf, cub}) EnemyController::activeEnemies.Add(it);
        world->Frame();  // units that were not summoned hide in their first frame
        float x = 0;
        for (Object* it : {knight->object, comrade->object, wolf->object, cub->object}) it->Position({x += 5, 0, 0});
    }
    void Run(float seconds, float frame = 1.0f / 30) {
        for (const float last = Time::Now() + seconds; Time::Now() < last;) world->Frame(frame);
    }
};
