/*
 * Keeps the version and build date as JSON in one file, and copies them to labels when the
 * populator starts.
 */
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

std::string VersionFilePath() { return (World::Current().Environment().contentFolder / VERSION_FILE).string(); }
}  // namespace

void BuildInfo::Load() {
    const std::optional<std::string> text = Files::ReadShipped(VERSION_FILE);
    if (!text) return Log::Error("BuildInfo.Load() - File does not exist at path: {}", VersionFilePath());
    auto buildInfo = FromJson<BuildInfo>(*text);
    // The text is parsed into a separate object, so a broken file cannot leave this one half
    // filled.
    if (!buildInfo) return Log::Error("BuildInfo.Load() - Exception: {}", buildInfo.reason);
    *this = std::move(*buildInfo);
}

void BuildInfo::Save() const {
    std::ofstream file(VersionFilePath());
    // Without the flush, a write error could stay hidden until the stream closes, after this
    // check.
    if (!(file << ToJson(*this)).flush()) Log::Error("BuildInfo.Save() - Exception: {}", std::strerror(errno));
}

void BuildInfoPopulator::OnStarted() {
    BuildInfo info;
    info.Load();
    // After a failed load both texts are empty, which blanks the labels.
    if (buildVersion) buildVersion->text = info.version;
    if (buildDate) buildDate->text = info.buildDate;
}
