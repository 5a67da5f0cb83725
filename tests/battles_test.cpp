#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <new>

#include "WholeGame.h"
#include "battlefield/PathPointController.h"
#include "engine/draw/Collection.h"
#include "engine/scene/Population.h"
#include "engine/scene/Templates.h"
#include "engine/time/Sequences.h"
#include "engine/time/Tweens.h"
#include "spells/BattlePictures.h"

// Whole battles of the real game, one after the other.

namespace {
/// The number of allocated blocks of memory. It also finds objects that stay in an event, a list or a cache.
std::atomic<long> pieces = 0;
/// The difference that is allowed, for lists that have not reached their final size and texts of different lengths.
constexpr long A_FEW = 7;
}  // namespace
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++pieces;
    if (void* memory = std::malloc(size > 0 ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++pieces;
    return std::malloc(size > 0 ? size : 1);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    if (memory) --pieces;
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }

namespace {
struct Counts {
    long objects = 0, behaviours = 0, sequences = 0, tweens = 0, collections = 0, textures = 0, memory = 0;

    static long Below(const std::vector<Object*>& objects) {
        long count = static_cast<long>(objects.size());
        for (const Object* object : objects) count += Below(object->Children());
        return count;
    }
    static Counts Now() {
        const auto size = [](const auto& list) { return static_cast<long>(list.size()); };
        return {Below(Scene::Roots()),
                size(Population::Current().behaviours),
                static_cast<long>(Sequences::Count()),
                static_cast<long>(Tweens::Count()),
                size(Collection::All()),
                size(Texture::All()),
                pieces};
    }
};

}  // namespace

TEST(BattlesTest, EnemyPicturesAreInMemoryOnlyForTheirPartOfTheStage) {
    WholeGame game(CONTENT);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 14");
    game.Until([] { return GameController::GameLoaded(); });
    const auto takesMemory = [](std::string_view figure) {
        return std::ranges::any_of(Collection::All(), [figure](const auto& collection) {
            return collection->Name() == figure && collection->HasTextures();
        });
    };
    EXPECT_TRUE(takesMemory("Loonatic"));
    EXPECT_FALSE(takesMemory("Marsh Clown"));
    PathPointController::InitiateTriggerEvent("Ticket Booth");
    EXPECT_TRUE(takesMemory("Marsh Clown")) << "the clowns wait at the next path point";
    EXPECT_FALSE(takesMemory("Ringmaster"));
    PathPointController::InitiateTriggerEvent("Red Carpet");
    EXPECT_FALSE(takesMemory("Marsh Clown")) << "the clowns do not appear any more";
    EXPECT_TRUE(takesMemory("Ringmaster")) << "the Ringmaster waits at the next path point";
}

TEST(BattlesTest, OnlyEnemiesThatSpawnOthersLoadTheirPictures) {
    const WholeGame game(CONTENT);
    const auto brings = [](const char* enemy, const char* figure) {
        return std::ranges::count(SpriteCollectionsUsedBy(*Templates::Load(std::string("Prefabs/Enemy/") + enemy)),
                                  figure) > 0;
    };
    EXPECT_TRUE(brings("Maglem", "Moltee"));
    EXPECT_FALSE(brings("Darkwalker", "Dire Wolf"));
}

TEST(BattlesTest, TenBattlesLeaveNothingBehind) {
    WholeGame game(CONTENT);
    MainController::CanPlaySoundEffect(false);  // the names of all played sounds stay in memory
    MainController::CanPlayMusic(false);
    Counts second;
    for (int battle = 1; battle <= 10; ++battle) {
        game.Fight(battle % 2 ? "Level 1" : "Level 0");
        game.Run(16);
        GameController::Quit();
        game.Until([] { return !GameController::IsActive(); });
        game.Run(8);
        if (battle == 2) second = Counts::Now();
    }
    const Counts tenth = Counts::Now();
    EXPECT_EQ(tenth.objects, second.objects);
    EXPECT_EQ(tenth.behaviours, second.behaviours);
    EXPECT_EQ(tenth.sequences, second.sequences);
    EXPECT_EQ(tenth.tweens, second.tweens);
    EXPECT_LE(tenth.collections, second.collections);
    EXPECT_LE(tenth.textures, second.textures);
    EXPECT_LE(tenth.memory, second.memory + A_FEW);
}
