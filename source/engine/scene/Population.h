#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// All objects and behaviours in the game. Templates are not included: they are only originals for copies. Only the
/// engine itself uses this struct.
struct Population {
    std::vector<Object*> roots;
    std::vector<Behaviour*> behaviours;             // all behaviours, the oldest first
    std::vector<Behaviour*> behavioursWithOnFrame;  // behaviours whose class overrides `OnFrame`
    std::vector<Behaviour*> behavioursToStart;      // behaviours that were switched on and wait for `OnStarted`
    std::vector<Object*> destroyedObjects;
    std::vector<Behaviour*> destroyedBehaviours;
    std::string nextScene;                 // the path of the scene that begins after this frame; empty if none does
    std::uint32_t lastCreationNumber = 0;  // the number of the youngest behaviour; older behaviours have lower numbers
    std::uint64_t onFramePass = 0;         // increases by 1 in each frame, before the behaviours' `OnFrame` runs

    static Population& Current() {
        static auto* population = new Population;
        return *population;
    }
};

void ReportFailedStep(const Behaviour& behaviour, std::string_view step, const char* reason);

/// Calls `step`, which runs a function of the behaviour. If the function throws an exception, logs the exception
/// instead of passing it to the caller. `name` is the function's name for the log, such as "OnFrame".
template <class Step>
void RunAndLogErrors(Behaviour& behaviour, std::string_view name, Step step) {
    try {
        step();
    } catch (const std::exception& error) {
        ReportFailedStep(behaviour, name, error.what());
    }
}
