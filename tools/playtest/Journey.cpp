#include "playtest/Journey.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include <fmt/format.h>

#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "core/MainController.h"
#include "core/UiMenuController.h"
#include "engine/data/Text.h"
#include "engine/device/Alert.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "menus/UiLevelSelectController.h"
#include "persistence/BaseResourceManager.h"
#include "persistence/SaveDataController.h"
#include "playtest/Shipped.h"
#include "scenario/Home.h"
#include "scenario/Player.h"
#include "scenario/Seeing.h"

namespace fs = std::filesystem;
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

namespace {
constexpr int TRIES = 3;  // battles on Medium before the player changes to Easy, and on Easy before he gets help
constexpr int PICTURE_BETWEEN_BATTLES_EVERY = 2;  // seconds
constexpr int NOTE_LENGTH = 160;
constexpr float ENDLESS_SECONDS = 3600;
enum End { MORE, DONE, FAILED };

/// Returns the first level that has not been won on any difficulty, or the endless level after the end of the story.
SceneData NextLevel() {
    for (const SceneData& level : Shipped::Levels()) {
        const SceneProgress* its = SaveDataController::GetSceneProgress(level.name, Difficulty::Easy, Mode::Story);
        if (level.isEndless || !its || !its->levelIsDone) return level;
    }
    throw std::runtime_error("there is no endless gate");
}

int Purse(int (BaseResourceManager::*what)() const) {
    const BaseResourceManager* purse = BaseResourceManager::Instance();
    return purse ? (purse->*what)() : 0;
}

bool Shows(const std::string& object, const std::string& member, const std::string& value) {
    return Seeing::Value(object, member) == value;
}
}  // namespace

bool Journey::Play() {
    // A new game starts directly with its first battle.
    Until("a battle or the map", 30, [] {
        return GameController::IsActive() ||
               UiLevelSelectController::uiLevelSelect->CurrentState() == UiLevelSelectController::State::LevelSelect;
    });
    if (!GameController::IsActive()) ComeToMap();
    const SceneData next = NextLevel();
    if (next.isEndless)
        PlayEndless(next.name);
    else
        PlayStory(next.name);
    return !next.isEndless;
}

// ---- battles

void Journey::PlayStory(const std::string& level) {
    const float began = Time::RealNow();
    Commander::Outcome battle;
    int tries = 0;
    auto difficulty = Difficulty::Medium;
    for (bool isHelped = false; !battle.isWon && !isHelped; ++tries) {
        if (tries == TRIES) difficulty = Difficulty::Easy;
        isHelped = tries == 2 * TRIES;
        if (!GameController::IsActive()) OpenLevel(level, difficulty);
        if (isHelped)
            Win();
        else
            battle = Fight();
        LeaveBattle();
        if (!battle.isWon && !isHelped)
            std::printf("    lost at \"%s\" after %.0f s, %s, %s\n", battle.Where().c_str(), battle.seconds,
                        ToText(difficulty).c_str(), battle.summoned.c_str());
    }
    std::printf("%-9s %s, %s, try %d, %d stars, %.1f min, in all %.1f\n", level.c_str(),
                battle.isWon ? "won" : "HELPED OVER", ToText(difficulty).c_str(), tries, battle.stars,
                battle.seconds / 60, (Time::RealNow() - began) / 60);
}

void Journey::PlayEndless(const std::string& level) {
    float played = 0;
    for (int battles = 1; played < ENDLESS_SECONDS; ++battles) {
        OpenLevel(level, Difficulty::Medium);
        Commander::Outcome battle;
        float seconds = 0;
        int wave = 0, score = 0;
        while (!battle.isOver && played + seconds < ENDLESS_SECONDS) {
            battle = Fight();
            seconds += battle.seconds;
            if (const auto* endless = EndlessModeHandler::Instance()) {
                wave = endless->WaveCount() + 1;
                score = endless->TotalScore();
            }
        }
        played += seconds;
        LeaveBattle();
        std::printf("%-9s battle %d: wave %d, score %d, %.1f min\n", level.c_str(), battles, wave, score, seconds / 60);
    }
}

Commander::Outcome Journey::Fight() {
    hands.PausePictures(true);
    Commander::Outcome battle = Commander(hands, player, ++seed).Play();
    hands.PausePictures(false);
    for (const std::string& note : battle.notes)
        if (note.starts_with("nothing moves")) std::printf("    %.*s\n", NOTE_LENGTH, note.c_str());
    return battle;
}

void Journey::Win() {
    Until("the battle to load", 60, [] { return GameController::GameLoaded(); });
    GameController::IncrementStarScores(2);
    GameController::SubmitStarScores();
    GameController::Quit();
}

/// Returns to the map: from the result screen by its button and through the last pages of the story, and from a running
/// battle by its menu.
void Journey::LeaveBattle() {
    Until("the way home", 90, [this] {
        if (!GameController::IsActive()) return true;
        if (GameController::GameState() < GameController::State::End &&
            !Seeing::Object("Setting/Container")->ActiveWithParents())
            Input::PressBack();
        for (const char* button : {"Victory/Scrolls/Continue", "Defeat/Scrolls/Continue", "Setting/Container/Quit"})
            if (hands.Tap(button)) return false;
        hands.Tap(vec2(Screen::Width(), Screen::Height()) / 2.0f);
        return false;
    });
    ComeToMap();
}

// ---- on the map

/// Waits until the map can be touched, and closes all messages that the game shows before that.
void Journey::ComeToMap() {
    float quiet = 0;
    Until("the map", 90, [&] {
        if (Alert::IsOpen()) Alert::Press(Alert::Unanswered().front().buttons.back());
        quiet = MapIsAtRest() ? 0 : quiet + 1;
        if (quiet > 20 && UiMenuController::OpenedPanelAmt() > 1) Input::PressBack();
        return MapIsAtRest();
    });
    hands.Wait(1);
}

void Journey::OpenLevel(const std::string& level, Difficulty difficulty) {
    SpendStars();
    VisitTavern();
    ClaimAchievements();
    if (!bought.empty()) std::printf("    before %s: %s\n", level.c_str(), std::exchange(bought, "").c_str());

    if (!hands.Tap("Cards/" + level)) throw std::runtime_error(level + " cannot be chosen");
    Until("the level's detail", 10, [] { return UiMenuController::OpenedPanelAmt() == 2; });
    hands.Wait(1);
    for (int taps = 0; taps < 3 && MainController::Difficulty() != difficulty; ++taps) {
        hands.Tap("LevelDetail/Container/Difficulty");
        hands.Wait(0.5f);
    }
    if (!hands.Tap("LevelDetail/Container/Play")) throw std::runtime_error(level + " cannot be played");
    Until("the battle", 30, [] { return GameController::IsActive(); });
}

/// Buys the upgrades tier by tier, one from each line, until the stars are spent.
void Journey::SpendStars() {
    if (Purse(&BaseResourceManager::Stars) == 0 || !hands.Tap("Holder/Upgrades")) return;
    hands.Wait(2);
    for (int tier = 1; tier <= 5; ++tier)
        for (const char* line : {"WARRIOR", "RANGED", "MAGIC", "STEALTH"}) {
            const std::string node = fmt::format("btn{}_{}", line, tier);
            if (!Shows(node, "state", "Available") || !hands.Tap("Pages/" + node)) continue;
            hands.Wait(0.3f);
            hands.Tap("Upgrade/Container/Buy");
            hands.Wait(0.5f);
            if (Shows(node, "state", "Activated")) bought += " " + node.substr(3);
        }
    BuySkills();
    CloseScreen();
}

void Journey::BuySkills() {
    hands.Tap("Page/Skills");
    hands.Wait(1);
    for (const char* skill : {"Regen", "Starfall", "Trap"}) {
        const int stars = Purse(&BaseResourceManager::Stars);
        if (!hands.Tap(std::string("Pages/") + skill)) continue;
        hands.Wait(0.3f);
        hands.Tap("Upgrade/Container/Buy");
        hands.Wait(0.5f);
        if (Purse(&BaseResourceManager::Stars) < stars) bought += std::string(" ") + skill;
    }
}

void Journey::VisitTavern() {
    if (!Shows("Holder/Tavern/Alert", "UIPanel.enabled", "true") || !hands.Tap("Holder/Tavern")) return;
    hands.Wait(2);
    for (const Object* quest : Seeing::All("QuestCard")) {
        if (!quest->Child("Done")->Active() || !hands.Tap(quest->name)) continue;
        hands.Wait(1.5f);
        hands.Tap("Tavern_Quest_Reward/Cover");
        hands.Wait(1.5f);
        bought += " (" + quest->name.substr(quest->name.find("quest")) + ")";
    }
    HireFriends();
    CloseScreen();
}

void Journey::HireFriends() {
    hands.Tap("Page/Recruits");
    hands.Wait(0.5f);
    for (const Object* card : Seeing::All("RecruitCard")) {
        const int coins = Purse(&BaseResourceManager::Coins);
        const Object* price = card->Child("Price");
        if (!price->ActiveWithParents() || !hands.Tap("Recruits/Scroll Panel/Grid/" + card->name)) continue;
        hands.Wait(0.7f);
        if (!hands.Tap("Confirmation/Container/Yes")) continue;
        hands.Wait(1);
        if (Purse(&BaseResourceManager::Coins) < coins) bought += " " + card->name;
        if (UiMenuController::OpenedPanelAmt() > 2) Input::PressBack();  // the coins were not enough
        hands.Wait(0.7f);
    }
}

void Journey::ClaimAchievements() {
    if (!Shows("Holder/Achievements/Alert", "UIPanel.enabled", "true") || !hands.Tap("Holder/Achievements")) return;
    hands.Wait(1.5f);
    for (int number = 1; number <= 16; ++number) {
        const std::string left = Seeing::Value("AchievementPanel", "CompletedAchievementCount").value_or("0");
        if (left == "0") break;
        hands.Tap(fmt::format("Achievement/Container/Cards/{:02}", number));
        hands.Wait(0.5f);
        if (!Shows("AchievementPanel", "CompletedAchievementCount", left))
            bought += fmt::format(" (achievement {})", number);
    }
    CloseScreen();
}

void Journey::CloseScreen() {
    Input::PressBack();
    ComeToMap();
}

template <class Condition>
void Journey::Until(const char* wish, float within, Condition isSo) {
    for (float waited = 0; !isSo(); waited += 0.5f) {
        if (waited > within) throw std::runtime_error(std::string("waited in vain for ") + wish);
        hands.Wait(0.5f);
    }
}

// ---- all sessions

namespace {
End PlayEvening(const fs::path& saves, Commander::Character player, int seed, const fs::path& pictures) {
    std::fflush(stdout);
    const pid_t child = fork();  // because the game's static variables live as long as a process
    if (child == 0) {
        const Script script = Script::Read(SOURCE "/tools/playtest/evening.txt", {std::to_string(seed)});
        Player hands(script, saves, Shipped::Folder());
        if (!pictures.empty()) hands.TakePictures(pictures, PICTURE_BETWEEN_BATTLES_EVERY);
        bool isMore = true;
        hands.more["play-on"] = [&](const Player::Words&) { isMore = Journey(hands, player, seed * 100).Play(); };
        Player::Result result;
        hands.Play(result);
        std::exit(result.failed ? FAILED : isMore ? MORE : DONE);
    }
    int end = 0;
    waitpid(child, &end, 0);
    if (!WIFSIGNALED(end)) return static_cast<End>(WEXITSTATUS(end));
    std::printf("the game broke off: %s\n", strsignal(WTERMSIG(end)));
    return FAILED;
}
}  // namespace

bool PlayWhole(const std::string& player, int seed, const std::string& pictures) {
    const auto character = Commander::Named(player);
    std::string saves = (fs::temp_directory_path() / "marrowvale-journey-XXXXXX").string();
    if (!mkdtemp(saves.data())) throw std::runtime_error("no folder for the saved game");
    int failed = 0, inARow = 0;
    End end = MORE;
    for (int evening = 0; end != DONE && inARow < 3; ++evening) {
        end = PlayEvening(saves, character, seed + evening,
                          pictures.empty() ? fs::path() : fs::path(pictures) / std::to_string(evening));
        failed += end == FAILED;
        inARow = end == FAILED ? inARow + 1 : 0;
    }
    fs::remove_all(saves);
    std::printf("%s, %d evenings with faults\n", end == DONE ? "played to the end" : "never came to the end", failed);
    return end == DONE && failed == 0;
}
