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
constexpr float WARNS_BELOW[] = {0.5f, 0.25f};  // shares of her health
constexpr float WELL = 0.75f;
constexpr float SECONDS = 2.1f, BEATS = 3;
constexpr float GLOW = 0.6f, JUMP = 14;
}  // namespace

void SummonerAlarm::OnCreated() {
    for (UISprite* glow : object->AllBelow<UISprite>(Inactive::Include)) glows.emplace_back(glow);
    portraitY = portrait->LocalPosition().y;
    Beat(0);
}

void SummonerAlarm::OnFrame() {
    SummonerController* summoner = SummonerController::Get();
    if (!summoner || !GameController::GameStarted()) return;
    const float health = summoner->HealthRatio();
    if (health > WELL) warnings = 0;
    const auto due = std::ranges::count_if(WARNS_BELOW, [health](float part) { return health < part; });
    if (due > warnings) Warn();
    warnings = std::max(warnings, static_cast<int>(due));
}

void SummonerAlarm::Warn() {
    MainController::PlayAudio_SoundEffect("SFX_Summoner_Danger");
    Tween::CancelAll(object);
    Tween::Value(this, 0, 1, SECONDS, [this](float part) { Beat(part); });
}

void SummonerAlarm::Beat(float part) {
    const float beat = std::abs(std::sin(part * BEATS * glm::pi<float>()));
    for (UISprite* glow : glows) glow->Alpha(GLOW * beat);
    Helper::reposLocalY(portrait, portraitY + JUMP * beat);
}
