#include "engine/data/Faults.h"

#include <utility>

#include "engine/data/Log.h"

namespace {
Faults::Gathering* gathering = nullptr;
}  // namespace

std::string Fault::Text() const { return file + ":" + (line > 0 ? std::to_string(line) + ":" : "") + " " + reason; }

void Faults::Report(Fault fault) {
    if (gathering)
        gathering->faults.push_back(std::move(fault));
    else
        Log::Warning("{}", fault.Text());
}

bool Faults::AreGathered() { return gathering; }

Faults::Gathering::Gathering() : before_(std::exchange(gathering, this)) {}
Faults::Gathering::~Gathering() { gathering = before_; }
