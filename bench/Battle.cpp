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
using Unit = PlayerClassType;
using Foe = EnemyClassType;
constexpr std::array OURS{Unit::Knight, Unit::Archer, Unit::Magician, Unit::Rogue, Unit::Berserker, Unit::Cleric};
constexpr std::array THEIRS{Foe::Dire_Wolf, Foe::Bandit, Foe::Goo, Foe::Troll};
constexpr int GROUP = 10;
constexpr int STRONG = 1000000;

/// Returns this thread's processor time, so that other processes do not distort the result.
double Milliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

template <class Class>
void Pool(const std::string& path, Class kind, bool spaced) {
    const std::string name = spaced ? Helper::SplitAndStitchString(ToText(kind), true) : ToText(kind);
    Templates::Load("Prefabs/" + path + name)->Copy(GameController::StageGo());
}
}  // namespace

Battle::Battle(const char* content) : WholeGame(content) {
    Chance::Seed(1);
    MainController::GameData()->gameSettings->enableTut0 = false;  // the lesson would wait for touches that never come
}

void Battle::Fill(int figures) {
    const int each = figures / 2;
    for (int i = 0; i < each; ++i) {
        Pool("Player/", OURS[i % OURS.size()], false);
        Pool("Enemy/", THEIRS[i / GROUP % THEIRS.size()], true);
    }
    Run(0.1f);
    const GameController* field = GameController::gameController;
    const auto anywhere = [field] {
        return vec3(Chance::Between(field->TopLeftX(), -field->TopLeftX()), 0,
                    Chance::Between(-field->TopLeftZ(), field->TopLeftZ()));
    };
    std::vector<std::shared_ptr<NPCSpawn>> friends;
    for (int i = 0; i < each; ++i) {
        const auto& unit = friends.emplace_back(std::make_shared<NPCSpawn>());
        unit->classType = OURS[i % OURS.size()];
        unit->spawnMode = NPCSpawn::SpawnMode::Blockage;
        unit->spawnPos = anywhere();
    }
    SceneInfoController::NPCSpawns(friends);
    UnitController::SpawnNPC();
    for (int i = 0; i < each; i += GROUP) {
        auto group = std::make_shared<EnemySpawn>();
        group->name = group->id = "Crowd " + std::to_string(i);
        group->arrangement = EnemySpawn::Arrangement::Auto;
        group->multipleSpawns = {{THEIRS[i / GROUP % THEIRS.size()], GROUP}};
        PathPointController::SpawnEnemy(group, anywhere(), true);
    }
    StrengthenUs();
    StrengthenThem();
}

int Battle::Fighting() {
    int count = 0;
    for (const PlayerController* unit : PlayerController::EnabledPlayers()) count += unit->IsBattling();
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) count += enemy->IsBattling();
    return count;
}

void Battle::StrengthenUs() {
    for (PlayerController* unit : PlayerController::EnabledPlayers()) {
        unit->characterDetail.baseHealth = STRONG;
        unit->CurrentHealth(STRONG);
    }
}

void Battle::StrengthenThem() {
    for (EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        enemy->enemyDetail.baseHealth = STRONG;
        enemy->enemyDetail.health = STRONG;
    }
}

// ---- the longest frames

namespace {
double handingOver = 0;  // milliseconds spent on uploading textures in this frame
}  // namespace

/// Replaces SDL's function to measure the time of uploads, which is subtracted from the frame. Without a window a
/// texture is uploaded whole when it is first drawn. With a window it is uploaded earlier, some rows per frame.
extern "C" int SDL_UpdateTexture(SDL_Texture* texture, const SDL_Rect* area, const void* pixels, int pitch) {
    static const auto update = reinterpret_cast<decltype(&SDL_UpdateTexture)>(dlsym(RTLD_NEXT, "SDL_UpdateTexture"));
    const double before = Milliseconds();
    const int result = update(texture, area, pixels, pitch);
    handingOver += Milliseconds() - before;
    return result;
}

extern "C" SDL_Texture* SDL_CreateTexture(SDL_Renderer* renderer, Uint32 format, int access, int width, int height) {
    static const auto create = reinterpret_cast<decltype(&SDL_CreateTexture)>(dlsym(RTLD_NEXT, "SDL_CreateTexture"));
    const double before = Milliseconds();
    SDL_Texture* texture = create(renderer, format, access, width, height);
    handingOver += Milliseconds() - before;
    return texture;
}

/// The duration of each frame in milliseconds. The loading screen hides the first `covered` frames.
struct Battle::Times {
    std::array<double, 40000> frames;
    int count, covered;
};

void Battle::Frame() {
    if (!times) return WholeGame::Frame();
    handingOver = 0;
    const double before = Milliseconds();
    WholeGame::Frame();
    Painter::Get().Paint(Screen::Width(), Screen::Height(), 1, nullptr, false);
    times->frames.at(times->count++) = Milliseconds() - before - handingOver;
    SDL_RenderFlush(Renderer::Get());
    if (UiMenuController::PanelIsOpen(MenuPanel::Type::Loading)) times->covered = times->count;
}

void Battle::TellLongestFrames(const char* content) {
    // Each run plays the same frames. If a frame takes longer in one run than in another, the machine was busy, so the
    // shortest time counts.
    constexpr int RUNS = 3;
    auto* runs = static_cast<Times*>(
        mmap(nullptr, RUNS * sizeof(Times), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
    for (int run = 0; run < RUNS; ++run) {
        if (fork() == 0) {
            Battle battle(content);
            if (!Renderer::GetOrCreate()) _exit(1);
            // Draws the title screen once, so that its letters are loaded.
            Painter::Get().Paint(Screen::Width(), Screen::Height(), 1, nullptr, false);
            battle.times = &runs[run];
            battle.Fight("Level 0");
            StrengthenUs();
            battle.Until([] { return UiGameController::PanelIsOpen(Panel::PanelType::GameOver); });
            battle.Run(3);
            _exit(0);
        }
        int end = 0;
        wait(&end);
        if (end != 0) return void(std::printf("The battle for the longest frame broke off\n"));
    }
    double covered = 0, seen = 0;
    int worst = 0;
    for (int i = 0; i < runs->count; ++i) {
        double least = runs->frames[i];
        for (int run = 1; run < RUNS; ++run) least = std::min(least, runs[run].frames[i]);
        if (i >= runs->covered && least > seen) worst = i;
        double& longest = i < runs->covered ? covered : seen;
        longest = std::max(longest, least);
    }
    std::printf("longest frame of a battle: %.1f ms, %d frames after its first; %.1f ms behind the loading picture\n",
                seen, worst - runs->covered, covered);
}
