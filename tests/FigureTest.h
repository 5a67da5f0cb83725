/*
 * Puts passive characters into a world where tests can aim spells at them and read in their effect
 * logs what arrived. A test calls CreateCharacters first, because the world and the pointers are
 * empty until then, and lets time pass with Run.
 */
#pragma once

#include <gtest/gtest.h>

#include "Figure.h"
#include "battlefield/GameController.h"
#include "engine/World.h"
#include "engine/scene/Templates.h"
#include "spells/BaseSpellBook.h"
#include "spells/SpellsIdManager.h"
#include "spells/ZemStaff.h"

/// Two units and two enemies in a row, each five world units to the right of the one before.
class FigureTest : public testing::Test {
protected:
    std::optional<World> world;
    PassiveUnit *knight = nullptr, *comrade = nullptr;
    PassiveEnemy *wolf = nullptr, *cub = nullptr;

    /// Creates the world with these four characters.
    void CreateCharacters(const std::filesystem::path& contentFolder) {
        world.emplace(HostEnvironment{.contentFolder = contentFolder});
        Object::Create("Skill Groups")->Add<SpellsIdManager>();
        GameController::gameController = Object::Create("Battle")->Add<GameController>();
        GameController::gameController->Enabled(false);
        knight = CreateCharacter<PassiveUnit>("Player");
        comrade = CreateCharacter<PassiveUnit>("Player");
        wolf = CreateCharacter<PassiveEnemy>("Enemy");
        cub = CreateCharacter<PassiveEnemy>("Enemy");
        // CreateCharacter leaves the components disabled, so the characters are entered in these
        // lists by hand.
        for (PassiveUnit* unit : {knight, comrade}) PlayerController::enabledFollowers.Add(unit);
        for (PassiveEnemy* enemy : {wolf, cub}) EnemyController::activeEnemies.Add(enemy);
        world->Frame();  // lets the new components start

        float x = 0;
        // x grows before it is used, so the four stand at 5, 10, 15 and 20.
        for (Object* character : {knight->object, comrade->object, wolf->object, cub->object})
            character->Position({x += 5, 0, 0});
    }
    void Run(float seconds, float frameSeconds = 1.0f / 30) {
        // Only whole frames run, so the last one can pass the end time.
        for (const float endTime = Time::Now() + seconds; Time::Now() < endTime;) world->Frame(frameSeconds);
    }
};
