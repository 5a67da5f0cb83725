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

// What the real game loads for its battles, and what the battles leave in memory.

namespace {
/// The number of memory blocks that are allocated now. The number also grows if battles leave something in an event, a
/// list or a cache.
std::atomic<long> allocatedBlockCount = 0;
/// So many more blocks are allowed, for lists that have not reached their final size and texts of different lengths.
constexpr long ALLOWED_EXTRA_BLOCKS = 7;
}  // namespace

// These operators replace those of the whole test program.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocatedBlockCount;
    if (void* memory = std::malloc(size > 0 ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    ++allocatedBlockCount;
    return std::malloc(size > 0 ? size : 1);
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    if (memory) --allocatedBlockCount;
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { operator delete(memory); }

namespace {
/// The amounts of everything that a battle could leave in memory.
struct MemoryCounts {
    long objects = 0, behaviours = 0, sequences = 0, tweens = 0, collections = 0, textures = 0, blocks = 0;

    static long CountWithChildren(const std::vector<Object*>& objects) {
        long count = static_cast<long>(objects.size());
        for (const Object* object : objects) count += CountWithChildren(object->Children());
        return count;
    }
    static MemoryCounts Current() {
        const auto size = [](const auto& list) { return static_cast<long>(list.size()); };
        return {CountWithChildren(Scene::Roots()),
                size(Population::Current().behaviours),
                static_cast<long>(Sequences::Count()),
                static_cast<long>(Tweens::Count()),
                size(Collection::All()),
                size(Texture::All()),
                allocatedBlockCount};
    }
};

}  // namespace

TEST(BattlesTest, EnemyPicturesAreInMemoryOnlyForTheirPartOfTheStage) {
    WholeGame game(CONTENT);
    MainController::SwitchScene("Game");
    MainController::NextStageName("Level 14");
    game.RunUntil([] { return GameController::GameLoaded(); });
    const auto hasTextures = [](std::string_view collectionName) {
        return std::ranges::any_of(Collection::All(), [collectionName](const auto& collection) {
            return collection->Name() == collectionName && collection->HasTextures();
        });
    };
    EXPECT_TRUE(hasTextures("Loonatic"));
    EXPECT_FALSE(hasTextures("Marsh Clown"));
    PathPointController::InitiateTriggerEvent("Ticket Booth");  // as if the Summoner had reached this path point
    EXPECT_TRUE(hasTextures("Marsh Clown")) << "the clowns wait at the next path point";
    EXPECT_FALSE(hasTextures("Ringmaster"));
    PathPointController::InitiateTriggerEvent("Red Carpet");
    EXPECT_FALSE(hasTextures("Marsh Clown")) << "the clowns do not appear any more";
    EXPECT_TRUE(hasTextures("Ringmaster")) << "the Ringmaster waits at the next path point";
}

TEST(BattlesTest, AnEnemyLoadsThePicturesOfOthersOnlyIfItCallsThem) {
    const WholeGame game(CONTENT);
    const auto loadsCollection = [](const char* enemy, const char* collectionName) {
        return std::ranges::count(SpriteCollectionsUsedBy(*Templates::Load(std::string("Prefabs/Enemy/") + enemy)),
                                  collectionName) > 0;
    };
    EXPECT_TRUE(loadsCollection("Maglem", "Moltee"));
    EXPECT_FALSE(loadsCollection("Darkwalker", "Dire Wolf")) << "his retreat could call wolves, but their number is 0";
}

TEST(BattlesTest, TenBattlesLeaveNothingBehind) {
    WholeGame game(CONTENT);
    MainController::CanPlaySoundEffect(false);  // the names of all played sounds stay in memory
    MainController::CanPlayMusic(false);
    MemoryCounts afterSecondBattle;
    for (int battle = 1; battle <= 10; ++battle) {  // the first two fill the caches
        game.StartFight(battle % 2 ? "Level 1" : "Level 0");
        game.Run(16);
        GameController::Quit();
        game.RunUntil([] { return !GameController::IsActive(); });
        game.Run(8);
        if (battle == 2) afterSecondBattle = MemoryCounts::Current();
    }
    const MemoryCounts afterTenthBattle = MemoryCounts::Current();
    EXPECT_EQ(afterTenthBattle.objects, afterSecondBattle.objects);
    EXPECT_EQ(afterTenthBattle.behaviours, afterSecondBattle.behaviours);
    EXPECT_EQ(afterTenthBattle.sequences, afterSecondBattle.sequences);
    EXPECT_EQ(afterTenthBattle.tweens, afterSecondBattle.tweens);
    EXPECT_LE(afterTenthBattle.collections, afterSecondBattle.collections);
    EXPECT_LE(afterTenthBattle.textures, afterSecondBattle.textures);
    EXPECT_LE(afterTenthBattle.blocks, afterSecondBattle.blocks + ALLOWED_EXTRA_BLOCKS);
}
