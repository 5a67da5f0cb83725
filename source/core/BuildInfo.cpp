#include "core/BuildInfo.h"

#include <cerrno>
#include <cstring>
#include <fstream>

#include "engine/World.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/interface/UILabel.h"

DESCRIBED_BEHAVIOUR(BuildInfoPopulator);

namespace {
constexpr const char* VERSION_FILE = "version.txt";

std::string PathToVersion() { return (World::Current().Environment().contentFolder / VERSION_FILE).string(); }
}  // namespace

void BuildInfo::Load() {
    const std::optional<std::string> text = Files::ReadShipped(VERSION_FILE);
    if (!text) return Log::Error("BuildInfo.Load() - File does not exist at path: {}", PathToVersion());
    auto read = FromJson<BuildInfo>(*text);
    if (!read) return Log::Error("BuildInfo.Load() - Exception: {}", read.reason);
    *this = std::move(*read);
}

void BuildInfo::Save() const {
    std::ofstream file(PathToVersion());
    if (!(file << ToJson(*this)).flush()) Log::Error("BuildInfo.Save() - Exception: {}", std::strerror(errno));
}

void BuildInfoPopulator::OnStarted() {
    BuildInfo info;
    info.Load();
    if (buildVersion) buildVersion->text = info.version;
    if (buildDate) buildDate->text = info.buildDate;
}
