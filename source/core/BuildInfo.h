#pragma once

#include <string>

#include "engine/Engine.h"

class UILabel;

/// Which version of the game this is.
struct BuildInfo {
    std::string version, buildDate;
    DESCRIBE(BuildInfo, (), version, buildDate)
    /// From the file that the build leaves beside the content. If that cannot be read, nothing changes.
    void Load();

    // ---- for later
    /// For a tool that builds: to that file, as the next start reads it.
    void Save() const;
};

/// Writes the version on two labels.
class BuildInfoPopulator : public Behaviour {
public:
    void OnStarted() override;

private:
    Ref<UILabel> buildVersion, buildDate;
    DESCRIBE(BuildInfoPopulator, (), buildVersion, buildDate)
};
