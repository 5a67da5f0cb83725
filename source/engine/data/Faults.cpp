#include "engine/data/Faults.h"

#include <utility>

#include "engine/data/Log.h"

namespace {
Faults::Collector* currentCollector = nullptr;
}  // namespace

std::string Fault::Text() const { return file + ":" + (line > 0 ? std::to_string(line) + ":" : "") + " " + reason; }

/// Adds the fault to the current Collector, or logs it if there is none.
void Faults::Report(Fault fault) {
    if (currentCollector)
        currentCollector->faults.push_back(std::move(fault));
    else
        Log::Warning("{}", fault.Text());
}

bool Faults::AreCollected() { return currentCollector; }

Faults::Collector::Collector() : outer_(std::exchange(currentCollector, this)) {}
Faults::Collector::~Collector() { currentCollector = outer_; }
