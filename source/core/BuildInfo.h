#pragma once

#include <string>

#include "engine/Engine.h"

class UILabel;

/// The version and the build date of the game.
struct BuildInfo {
    std::string version, buildDate;
    DESCRIBE(BuildInfo, (), version, buildDate)
    /// Reads the version file that the build writes to the content folder. If that fails, logs an error and changes
    /// nothing.
    void Load();

    // ---- for later
    /// Writes the version file. For build tools.
    void Save() const;
};

/// Shows the version and the build date on two labels.
class BuildInfoPopulator : public Behaviour {
public:
    void OnStarted() override;

private:
    Ref<UILabel> buildVersion, buildDate;
    DESCRIBE(BuildInfoPopulator, (), buildVersion, buildDate)
};
