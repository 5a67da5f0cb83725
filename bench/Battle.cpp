#include "Battle.h"

#include <SDL.h>
#include <dlfcn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <array>
#include <cstdio>

#include "battle_ui/UiGameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Templates.h"
#include "records/EnemyClassType.h"
#include "records/GameData.h"
#include "units/UnitController.h"

namespace {
using UnitClass = PlayerClassType;
using EnemyClass = EnemyClassType;
constexpr std::array UNIT_CLASSES{UnitClass::Knight, UnitClass::Archer,    UnitClass::Magician,
                                  UnitClass::Rogue,  UnitClass::Berserker, UnitClass::Cleric};
constexpr std::array ENEMY_CLASSES{EnemyClass::Dire_Wolf, EnemyClass::Bandit, EnemyClass::Goo, EnemyClass::Troll};
constexpr int ENEMIES_PER_GROUP = 10;
constexpr int UNBEATABLE_HEALTH = 1000000;

/// Returns the processor time that this thread has used. Unlike the clock, this time does not run while the processor
/// works for other processes.
double ThreadMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

/// Creates an unused character. When a unit or an enemy of its class appears, the battle takes an unused one.
template <class Class>
void AddUnusedCharacter(const std::string& folder, Class classType, bool hasSpacesInName) {
    const std::string name =
        hasSpacesInName ? Helper::SplitAndStitchString(ToText(classType), /*withSpaces=*/true) : ToText(classType);
    Templates::Load("Prefabs/" + folder + name)->Copy(/*parent=*/GameController::StageGo());
}
}  // namespace

Battle::Battle(const char* contentFolder) : WholeGame(contentFolder) {
    Chance::Seed(1);
    MainController::GameData()->gameSettings->enableTut0 = false;  // the lesson would wait for touches that never come
}

/// Adds characters at random positions, half of them on each side. Then makes all characters too strong to die.
void Battle::AddCharacters(int count) {
    const int countPerSide = count / 2;
    for (int i = 0; i < countPerSide; ++i) {
        AddUnusedCharacter("Player/", UNIT_CLASSES[i % UNIT_CLASSES.size()], /*hasSpacesInName=*/false);
        AddUnusedCharacter("Enemy/", ENEMY_CLASSES[i / ENEMIES_PER_GROUP % ENEMY_CLASSES.size()],
                           /*hasSpacesInName=*/true);
    }
    Run(0.1f);  // the new objects start in the next frame

    const GameController* gameController = GameController::gameController;
    const auto randomPosition = [gameController] {
        return vec3(Chance::Between(gameController->TopLeftX(), -gameController->TopLeftX()), 0,
                    Chance::Between(-gameController->TopLeftZ(), gameController->TopLeftZ()));
    };

    // The units are NPCs, which means that the stage places them and not the player.
    std::vector<std::shared_ptr<NPCSpawn>> npcs;
    for (int i = 0; i < countPerSide; ++i) {
        const auto& npc = npcs.emplace_back(std::make_shared<NPCSpawn>());
        npc->classType = UNIT_CLASSES[i % UNIT_CLASSES.size()];
        npc->spawnMode = NPCSpawn::SpawnMode::Blockage;  // stands on the battlefield from the start
        npc->spawnPos = randomPosition();
    }
    SceneInfoController::NPCSpawns(npcs);
    UnitController::SpawnNPC();

    for (int i = 0; i < countPerSide; i += ENEMIES_PER_GROUP) {
        auto group = std::make_shared<EnemySpawn>();
        group->name = group->id = "Crowd " + std::to_string(i);
        group->arrangement = EnemySpawn::Arrangement::Auto;
        group->multipleSpawns = {{ENEMY_CLASSES[i / ENEMIES_PER_GROUP % ENEMY_CLASSES.size()], ENEMIES_PER_GROUP}};
        PathPointController::SpawnEnemy(group, randomPosition(), /*arrangeInCircle=*/true);
    }
    StrengthenUnits();
    StrengthenEnemies();
}

int Battle::CountFighting() {
    int count = 0;
    for (const PlayerController* unit : PlayerController::EnabledPlayers()) count += unit->IsBattling();
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) count += enemy->IsBattling();
    return count;
}

void Battle::StrengthenUnits() {
    for (PlayerController* unit : PlayerController::EnabledPlayers()) {
        unit->characterDetail.baseHealth = UNBEATABLE_HEALTH;
        unit->CurrentHealth(UNBEATABLE_HEALTH);
    }
}

void Battle::StrengthenEnemies() {
    for (EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        enemy->enemyDetail.baseHealth = UNBEATABLE_HEALTH;
        enemy->enemyDetail.health = UNBEATABLE_HEALTH;
    }
}

// ---- the longest frames

namespace {
double textureMilliseconds = 0;  // how long SDL has created and filled textures in this frame
}  // namespace

/// Replaces SDL's function, to measure how long it copies pictures to textures. This time is subtracted from the frame,
/// because it is much shorter for players: in a window, the game copies a large picture in parts, one per frame. Here
/// there is no window, so a picture is copied as a whole in the frame that draws it first.
extern "C" int SDL_UpdateTexture(SDL_Texture* texture, const SDL_Rect* area, const void* pixels, int pitch) {
    static const auto originalFunction =
        reinterpret_cast<decltype(&SDL_UpdateTexture)>(dlsym(RTLD_NEXT, "SDL_UpdateTexture"));
    const double startMilliseconds = ThreadMilliseconds();
    const int result = originalFunction(texture, area, pixels, pitch);
    textureMilliseconds += ThreadMilliseconds() - startMilliseconds;
    return result;
}

/// Replaces SDL's function, to measure how long it creates textures. This time is subtracted from the frame, too.
extern "C" SDL_Texture* SDL_CreateTexture(SDL_Renderer* renderer, Uint32 format, int access, int width, int height) {
    static const auto originalFunction =
        reinterpret_cast<decltype(&SDL_CreateTexture)>(dlsym(RTLD_NEXT, "SDL_CreateTexture"));
    const double startMilliseconds = ThreadMilliseconds();
    SDL_Texture* texture = originalFunction(renderer, format, access, width, height);
    textureMilliseconds += ThreadMilliseconds() - startMilliseconds;
    return texture;
}

/// How long each frame of the battle took.
struct Battle::FrameTimes {
    std::array<double, 40000> milliseconds;  // enough for 11 minutes
    int frameCount;
    int coveredFrames;  // how many frames the loading screen covers, from the first frame on
};

/// Runs one frame, draws it, and records how long the main thread worked on it.
void Battle::Frame() {
    if (!frameTimes) return WholeGame::Frame();
    textureMilliseconds = 0;
    const double startMilliseconds = ThreadMilliseconds();
    WholeGame::Frame();
    Painter::Get().Paint(Screen::Width(), Screen::Height(), /*pixelDensity=*/1, /*lastCamera=*/nullptr,
                         /*raisesDrawnEvents=*/false);
    frameTimes->milliseconds.at(frameTimes->frameCount++) =
        ThreadMilliseconds() - startMilliseconds - textureMilliseconds;
    SDL_RenderFlush(Renderer::Get());  // executes the draw calls, which is not a part of the measured time
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) frameTimes->coveredFrames = frameTimes->frameCount;
}

/// Plays the same battle several times, and prints how long its longest frame took: one number for the frames behind
/// the loading screen, and one for the frames after it.
void Battle::PrintLongestFrames(const char* contentFolder) {
    // Each run plays the same frames. If a frame takes longer in one run than in another, the machine was busy, so the
    // shortest time counts.
    constexpr int RUNS = 3;
    // Shared memory, filled with zeros: each run is a process of its own and writes its times here.
    auto* runs = static_cast<FrameTimes*>(
        mmap(nullptr, RUNS * sizeof(FrameTimes), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int run = 0; run < RUNS; ++run) {
        if (fork() == 0) {
            Battle battle(contentFolder);
            if (!Renderer::GetOrCreate()) _exit(1);
            // Draw the title screen once, so that its letters are loaded.
            Painter::Get().Paint(Screen::Width(), Screen::Height(), /*pixelDensity=*/1, /*lastCamera=*/nullptr,
                                 /*raisesDrawnEvents=*/false);
            battle.frameTimes = &runs[run];
            battle.StartFight("Level 0");
            StrengthenUnits();  // so that the battle is won
            battle.RunUntil([] { return UiGameController::PanelIsOpen(Panel::PanelType::GameOver); });
            battle.Run(3);
            _exit(0);
        }
        int exitStatus = 0;
        wait(&exitStatus);
        if (exitStatus != 0)
            return void(
                std::printf("longest frame of a battle: not measured, because the battle crashed or nothing "
                            "can be drawn here\n"));
    }

    double longestCovered = 0, longestVisible = 0;
    int longestVisibleFrame = 0;
    for (int i = 0; i < runs->frameCount; ++i) {
        double shortestTime = runs->milliseconds[i];
        for (int run = 1; run < RUNS; ++run) shortestTime = std::min(shortestTime, runs[run].milliseconds[i]);
        if (i >= runs->coveredFrames && shortestTime > longestVisible) longestVisibleFrame = i;
        double& longestOfKind = i < runs->coveredFrames ? longestCovered : longestVisible;
        longestOfKind = std::max(longestOfKind, shortestTime);
    }
    std::printf(
        "longest frame of a battle: %.1f ms, %d frames after the loading screen; behind the loading screen: %.1f ms\n",
        longestVisible, longestVisibleFrame - runs->coveredFrames, longestCovered);
}
