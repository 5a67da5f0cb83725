#include <gtest/gtest.h>

#include "engine/World.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Resources.h"

TEST(ContentTest, NothingIsWrongInWhatTheGameShipsWith) {
    Surroundings surroundings;
    surroundings.content = CONTENT;
    World world(surroundings);
    ASSERT_FALSE(Resources::Below("").empty()) << "nothing has been baked";
    for (const Fault& fault : ContentCheck::Run()) ADD_FAILURE() << fault.Text();
}
