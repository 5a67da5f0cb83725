#pragma once

#include <compare>
#include <string>
#include <vector>

#include "engine/data/Nearest.h"

/// A mistake in a content file: "Player/Knight.xml:12: there is no behaviour \"UnitControler\"".
struct Fault {
    std::string file;
    int line = 0;  // 0 if the whole file is at fault
    std::string reason;

    std::string Text() const;
    friend auto operator<=>(const Fault&, const Fault&) = default;
};

/// Receives the faults that are found in content files. The game logs them and continues. The content check collects
/// them in a list.
namespace Faults {

/// Logs the fault as a warning. But while a `Collector` exists, adds the fault to its list instead.
void Report(Fault fault);
/// Whether a `Collector` exists at the moment, so that faults are added to its list and not logged.
bool AreCollected();

/// Collects all faults that are reported while this object exists.
class Collector {
public:
    Collector();
    ~Collector();
    Collector(const Collector&) = delete;
    Collector& operator=(const Collector&) = delete;
    std::vector<Fault> faults;

private:
    Collector* outer_;  // the previous Collector, which continues when this one is destroyed; may be null
};

}  // namespace Faults
