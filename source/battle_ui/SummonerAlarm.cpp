/*
 * Each frame turns the summoner's health ratio into a number of warnings due and compares it with
 * the number already given. A rise plays the sound and starts a tween, which drives the glow and
 * the portrait through one shared function of progress.
 */
#include "battle_ui/SummonerAlarm.h"

#include <algorithm>
#include <cmath>

#include "battlefield/GameController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "engine/interface/UISprite.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(SummonerAlarm);

namespace {
constexpr float WARNING_HEALTH_RATIOS[] = {0.5f, 0.25f};
constexpr float SAFE_HEALTH_RATIO = 0.75f;  // above this, the warnings can come again
constexpr float WARNING_SECONDS = 2.1f, HEARTBEATS_PER_WARNING = 3;
constexpr float MAX_DANGER_GLOW_ALPHA = 0.6f, PORTRAIT_JUMP_HEIGHT = 14;
}  // namespace

void SummonerAlarm::OnCreated() {
    for (UISprite* glow : object->AllBelow<UISprite>(Inactive::Include)) glows.emplace_back(glow);
    // Must be read before ShowHeartbeat, which sets the portrait's height from it.
    portraitY = portrait->LocalPosition().y;
    ShowHeartbeat(0);
}

/// Warns the player when the summoner has less than half of her health left, and again below a quarter.
void SummonerAlarm::OnFrame() {
    SummonerController* summoner = SummonerController::Get();
    if (!summoner || !GameController::GameStarted()) return;
    const float healthRatio = summoner->HealthRatio();
    if (healthRatio > SAFE_HEALTH_RATIO) warnings = 0;
    // At 0.4 one warning is due, at 0.2 two. A fall from 0.6 straight to 0.2 therefore starts a
    // single warning.
    const auto warningsDue = std::ranges::count_if(
        WARNING_HEALTH_RATIOS, [healthRatio](float warningRatio) { return healthRatio < warningRatio; });
    if (warningsDue > warnings) StartWarning();
    // Keeps the count while she heals up to 0.75, so hovering around 0.5 doesn't repeat the alarm.
    warnings = std::max(warnings, static_cast<int>(warningsDue));
}

void SummonerAlarm::StartWarning() {
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Danger");
    Tween::CancelAll(object);
    Tween::Value(this, 0, 1, WARNING_SECONDS, [this](float progress) { ShowHeartbeat(progress); });
}

void SummonerAlarm::ShowHeartbeat(float progress) {
    // Peaks at progress 1/6, 1/2 and 5/6. It is practically 0 at both ends, so the portrait
    // finishes at rest.
    const float strength = std::abs(std::sin(progress * HEARTBEATS_PER_WARNING * glm::pi<float>()));
    for (UISprite* glow : glows) glow->Alpha(MAX_DANGER_GLOW_ALPHA * strength);
    Helper::reposLocalY(portrait, portraitY + PORTRAIT_JUMP_HEIGHT * strength);
}
