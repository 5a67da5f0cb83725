#include <gtest/gtest.h>

#include "battlefield/AnimEventData.h"
#include "battlefield/SceneDataHandler.h"
#include "battlefield/SceneInfoHandler.h"
#include "core/GameData.h"
#include "core/UnitData.h"
#include "engine/World.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Resources.h"

TEST(ContentTest, NothingIsWrongInWhatTheGameShipsWith) {
    ContentCheck::AddRecord<GameData>();
    ContentCheck::AddRecord<UnitData>();
    ContentCheck::AddRecord<AnimEventData>();
    ContentCheck::AddRecord<SceneDataHandler>();
    ContentCheck::AddRecord<SceneInfoHandler>();

    Surroundings surroundings;
    surroundings.content = CONTENT;
    World world(surroundings);
    ASSERT_FALSE(Resources::Below("").empty()) << "nothing has been baked";
    for (const Fault& fault : ContentCheck::Run()) ADD_FAILURE() << fault.Text();
}
