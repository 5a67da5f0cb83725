#include <gtest/gtest.h>

#include "engine/World.h"
#include "engine/data/ContentCheck.h"

TEST(ContentTest, NothingIsWrongInWhatTheGameShipsWith) {
    Surroundings surroundings;
    surroundings.content = CONTENT;
    World world(surroundings);
    for (const Fault& fault : ContentCheck::Run()) ADD_FAILURE() << fault.Text();
}
