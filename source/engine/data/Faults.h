#pragma once

#include <compare>
#include <string>
#include <vector>

#include "engine/data/Nearest.h"

/// Something wrong in the content: "Player/Knight.xml:12: there is no behaviour \"UnitControler\"".
struct Fault {
    std::string file;
    int line = 0;  // 0 if it is the whole file
    std::string reason;

    std::string Text() const;
    friend auto operator<=>(const Fault&, const Fault&) = default;
};

/// The game goes on when its content is wrong, and says so; the content check wants the whole list instead.
namespace Faults {

/// To the log, or to whoever gathers.
void Report(Fault fault);
bool AreGathered();

/// Gets all reports while it lives.
class Gathering {
public:
    Gathering();
    ~Gathering();
    Gathering(const Gathering&) = delete;
    Gathering& operator=(const Gathering&) = delete;
    std::vector<Fault> faults;

private:
    Gathering* before_;
};

}  // namespace Faults
