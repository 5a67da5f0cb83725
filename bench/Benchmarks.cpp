#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <new>

#include "Battle.h"
#include "Crowd.h"
#include "engine/Engine.h"
#include "engine/World.h"
#include "engine/draw/Renderer.h"

// These operators replace those of the standard library, to count memory allocations. A frame should allocate nothing
// once the game runs steadily.
namespace {
std::atomic<std::size_t> allocationCount = 0;
}
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++allocationCount;
    if (void* memory = std::malloc(size > 0 ? size : 1)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {
constexpr float WARM_UP_SECONDS = 5;  // until all containers have reached their final size

/// Measures how long a frame takes without drawing, and how often it allocates memory.
void MeasureFrames(benchmark::State& state, World& world) {
    const std::size_t allocationsBefore = allocationCount;
    for (auto _ : state) world.Frame();
    state.counters["allocations"] = benchmark::Counter(static_cast<double>(allocationCount - allocationsBefore),
                                                       benchmark::Counter::kAvgIterations);
}

/// Measures a frame of a crowd. The benchmark's two arguments are the number of figures, and the percentage of the
/// field's width and depth that they cover.
void crowd_frame(benchmark::State& state) {
    World world({.contentFolder = CONTENT});
    const int fighterCount = static_cast<int>(state.range(0));
    const float fieldShare = static_cast<float>(state.range(1)) / 100;
    Crowd::Create(fighterCount, fieldShare);
    world.Run(WARM_UP_SECONDS);
    MeasureFrames(state, world);
}

/// Measures one of the functions that draw the crowd: with the game's own work, or only SDL's part.
void MeasureDrawing(benchmark::State& state, void (*drawFrame)()) {
    World world({.contentFolder = CONTENT});
    Crowd::Create(300);
    world.Run(WARM_UP_SECONDS);
    if (!Renderer::GetOrCreate()) return state.SkipWithError("no renderer could be created, so nothing can be drawn");
    Crowd::DrawFrame();  // loads the pictures
    Crowd::RecordDrawCalls();
    for (auto _ : state) drawFrame();
}
void crowd_draw(benchmark::State& state) { MeasureDrawing(state, Crowd::DrawFrame); }
void crowd_draw_bare(benchmark::State& state) { MeasureDrawing(state, Crowd::RepeatDrawCalls); }

/// Measures a frame with 3000 running tweens.
void tweens_3000(benchmark::State& state) {
    World world;
    float sum = 0;
    Object* object = Object::Create("Tweened");
    for (int i = 0; i < 3000; ++i)
        Tween::Value(object, 0.0f, 1.0f, 0.5f + float(i % 10) / 10, [&sum](float value) { sum += value; },
                     {.ease = TweenType::easeInOutQuad, .loopType = TweenType::pingPong});
    world.Frames(2);
    MeasureFrames(state, world);
    benchmark::DoNotOptimize(sum);  // otherwise the compiler could remove the work of the tweens
}

/// A behaviour with a sequence that only waits.
class WaitingBehaviour : public Behaviour {
public:
    Sequence Wait() {
        for (;;) co_await Seconds(1e6f);
    }
};

/// Measures a frame with 3000 waiting sequences.
void sequences_3000(benchmark::State& state) {
    World world;
    auto* waiter = Object::Create("Waiter")->Add<WaitingBehaviour>();
    for (int i = 0; i < 3000; ++i) waiter->Start(waiter->Wait());
    world.Frames(2);
    MeasureFrames(state, world);
}

/// Measures a frame of a fight between characters of the real game.
void MeasureBattle(benchmark::State& state, int characterCount) {
    Battle battle(CONTENT);
    battle.StartFight("Level 0");
    battle.AddCharacters(characterCount);
    battle.Run(WARM_UP_SECONDS);
    MeasureFrames(state, battle.world);
    state.counters["fighting"] = Battle::CountFighting();
}
void battle_200(benchmark::State& state) { MeasureBattle(state, 200); }
void battle_400(benchmark::State& state) { MeasureBattle(state, 400); }

BENCHMARK(battle_200)->Unit(benchmark::kMillisecond);
BENCHMARK(battle_400)->Unit(benchmark::kMillisecond);
BENCHMARK(crowd_frame)
    ->Unit(benchmark::kMillisecond)
    ->Args({200, 100})  // 200 figures on the whole field
    ->Args({400, 100})
    ->Args({400, 50})
    ->Args({400, 25});
BENCHMARK(crowd_draw)->Unit(benchmark::kMillisecond);
BENCHMARK(crowd_draw_bare)->Unit(benchmark::kMillisecond);
BENCHMARK(tweens_3000)->Unit(benchmark::kMillisecond);
BENCHMARK(sequences_3000)->Unit(benchmark::kMillisecond);
}  // namespace

/// Runs all benchmarks. `bench --picture crowd.png` saves a picture of the crowd instead.
int main(int argumentCount, char** arguments) {
    if (argumentCount == 3 && std::strcmp(arguments[1], "--picture") == 0) {
        World world({.contentFolder = CONTENT});
        Crowd::Create();
        Crowd::SavePicture(arguments[2], /*secondsBefore=*/3);
        return 0;
    }
    benchmark::Initialize(&argumentCount, arguments);
    if (benchmark::ReportUnrecognizedArguments(argumentCount, arguments)) return 1;
    Battle::PrintLongestFrames(CONTENT);
    benchmark::RunSpecifiedBenchmarks();
}
