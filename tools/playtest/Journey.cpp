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
#include "playtest/ShippedContent.h"
#include "scenario/GameQuery.h"
#include "scenario/Home.h"
#include "scenario/ScenarioPlayer.h"

namespace fs = std::filesystem;
using Difficulty = SceneInfoData::Difficulty;
using Mode = SceneInfoData::Mode;

namespace {
constexpr int TRIES_PER_DIFFICULTY = 3;  // on Medium, then on Easy; after that the level is skipped
constexpr int SECONDS_BETWEEN_MAP_PICTURES = 2;
constexpr int MAX_NOTE_LENGTH = 160;
constexpr int SKIPPED_LEVEL_STARS = 2;
constexpr int ACHIEVEMENT_COUNT = 16;
constexpr float ENDLESS_SECONDS = 3600;
constexpr int MAX_FAILURES_IN_A_ROW = 3;

/// The exit code of a process that has played one session. The sanitizers exit with 1 when they find an error.
enum SessionResult { MORE_LEVELS = 0, GAME_FINISHED = 10, SESSION_FAILED = 11 };

/// Returns the first level that has not been won on any difficulty, or the endless level after the end of the story.
SceneData NextLevel() {
    for (const SceneData& level : ShippedContent::Levels()) {
        const SceneProgress* progress = SaveDataController::GetSceneProgress(level.name, Difficulty::Easy, Mode::Story);
        if (level.isEndless || !progress || !progress->levelIsDone) return level;
    }
    throw std::runtime_error("there is no endless level");
}

/// Returns how many coins or stars the player has: `CurrencyAmount(&BaseResourceManager::Coins)`.
int CurrencyAmount(int (BaseResourceManager::*getAmount)() const) {
    const BaseResourceManager* resources = BaseResourceManager::Instance();
    return resources ? (resources->*getAmount)() : 0;
}

bool MemberEquals(const std::string& objectName, const std::string& member, const std::string& value) {
    return GameQuery::MemberValue(objectName, member) == value;
}
}  // namespace

/// Plays the next level that has not been won. Returns false if it was the endless level, which is the last one.
bool Journey::PlayNextLevel() {
    // A new game starts directly with its first battle.
    WaitUntil("a battle or the map", 30, [] {
        return GameController::IsActive() ||
               UiLevelSelectController::uiLevelSelect->CurrentState() == UiLevelSelectController::State::LevelSelect;
    });
    if (!GameController::IsActive()) WaitForMap();
    const SceneData nextLevel = NextLevel();
    if (nextLevel.isEndless)
        PlayEndlessLevel(nextLevel.name);
    else
        PlayStoryLevel(nextLevel.name);
    return !nextLevel.isEndless;
}

// ---- battles

/// Plays a level until it is won, up to three times on Medium and then three times on Easy. After that, skips it.
void Journey::PlayStoryLevel(const std::string& level) {
    const float startTime = Time::RealNow();
    BattleBot::Outcome outcome;
    int attempt = 0;
    auto difficulty = Difficulty::Medium;
    for (bool isSkipped = false; !outcome.isWon && !isSkipped; ++attempt) {
        if (attempt == TRIES_PER_DIFFICULTY) difficulty = Difficulty::Easy;
        isSkipped = attempt == 2 * TRIES_PER_DIFFICULTY;
        if (!GameController::IsActive()) StartLevel(level, difficulty);
        if (isSkipped)
            WinWithoutFight();
        else
            outcome = PlayBattle();
        LeaveBattle();
        if (!outcome.isWon && !isSkipped)
            std::printf("    lost at \"%s\" after %.0f s, %s, summoned %s\n", outcome.LastPoint().c_str(),
                        outcome.seconds, ToText(difficulty).c_str(), outcome.summonedUnits.c_str());
    }
    std::printf("%-9s %s, %s, try %d, %d stars, %.1f min, with all tries %.1f min\n", level.c_str(),
                outcome.isWon ? "won" : "SKIPPED", ToText(difficulty).c_str(), attempt, outcome.stars,
                outcome.seconds / 60, (Time::RealNow() - startTime) / 60);
}

/// Plays the endless level for an hour of the game's time, with as many battles as that takes.
void Journey::PlayEndlessLevel(const std::string& level) {
    float totalSeconds = 0;
    for (int battleNumber = 1; totalSeconds < ENDLESS_SECONDS; ++battleNumber) {
        StartLevel(level, Difficulty::Medium);
        BattleBot::Outcome outcome;
        float battleSeconds = 0;
        int wave = 0, score = 0;
        // The automatic player stops after MAX_BATTLE_SECONDS, and must be called again to continue a long battle.
        while (!outcome.isOver && totalSeconds + battleSeconds < ENDLESS_SECONDS) {
            outcome = PlayBattle();
            battleSeconds += outcome.seconds;
            if (const auto* endless = EndlessModeHandler::Instance()) {
                wave = endless->WaveCount() + 1;
                score = endless->TotalScore();
            }
        }
        totalSeconds += battleSeconds;
        LeaveBattle();
        std::printf("%-9s battle %d: wave %d, score %d, %.1f min\n", level.c_str(), battleNumber, wave, score,
                    battleSeconds / 60);
    }
}

/// Lets the automatic player fight the current battle, and prints where it stood still.
BattleBot::Outcome Journey::PlayBattle() {
    game.PausePictures(/*isPaused=*/true);
    BattleBot::Outcome outcome = BattleBot(game, playerType, ++seed).Play();
    game.PausePictures(/*isPaused=*/false);
    for (const std::string& note : outcome.notes)
        if (note.starts_with("nothing moves")) std::printf("    %.*s\n", MAX_NOTE_LENGTH, note.c_str());
    return outcome;
}

/// Ends the current battle as won, because the automatic player has lost too often.
void Journey::WinWithoutFight() {
    WaitUntil("the battle to load", 60, [] { return GameController::GameLoaded(); });
    GameController::IncrementStarScores(SKIPPED_LEVEL_STARS);
    GameController::SubmitStarScores();
    GameController::Quit();
}

/// Returns to the map: after a battle with the button on the result screen and by tapping through the story, from a
/// running battle through its menu.
void Journey::LeaveBattle() {
    WaitUntil("the battle to close", 90, [this] {
        if (!GameController::IsActive()) return true;
        if (GameController::GameState() < GameController::State::End &&
            !GameQuery::FindObject("Setting/Container")->ActiveWithParents())
            Input::PressBack();  // opens the menu of the running battle
        for (const char* button : {"Victory/Scrolls/Continue", "Defeat/Scrolls/Continue", "Setting/Container/Quit"})
            if (game.Tap(button)) return false;
        game.Tap(vec2(Screen::Width(), Screen::Height()) / 2.0f);  // shows the next page of the story
        return false;
    });
    WaitForMap();
}

// ---- on the map

/// Waits until the map can be touched, and closes all messages that the game shows before that.
void Journey::WaitForMap() {
    float busyHalfSeconds = 0;  // how long the map has not reacted to touches
    WaitUntil("the map", 90, [&] {
        if (Alert::IsOpen()) Alert::Press(Alert::Unanswered().front().buttons.back());
        busyHalfSeconds = IsMapReady() ? 0 : busyHalfSeconds + 1;
        const bool isPanelOverMap = UiMenuController::OpenedPanelAmt() > 1;
        if (busyHalfSeconds > 20 && isPanelOverMap) Input::PressBack();
        return IsMapReady();
    });
    game.Wait(1);
}

/// Spends what the player has earned, then starts a level from the map.
void Journey::StartLevel(const std::string& level, Difficulty difficulty) {
    SpendStars();
    VisitTavern();
    ClaimAchievements();
    if (!purchases.empty()) std::printf("    before %s: %s\n", level.c_str(), std::exchange(purchases, "").c_str());

    if (!game.Tap("Cards/" + level)) throw std::runtime_error("the card of " + level + " on the map cannot be tapped");
    WaitUntil("the panel of the level", 10, [] { return UiMenuController::OpenedPanelAmt() == 2; });  // and the map
    game.Wait(1);
    // Each tap selects the next difficulty.
    for (int taps = 0; taps < 3 && MainController::Difficulty() != difficulty; ++taps) {
        game.Tap("LevelDetail/Container/Difficulty");
        game.Wait(0.5f);
    }
    if (!game.Tap("LevelDetail/Container/Play"))
        throw std::runtime_error("the Play button of " + level + " cannot be tapped");
    WaitUntil("the battle", 30, [] { return GameController::IsActive(); });
}

/// Buys upgrades until the stars are spent: first those for units, tier by tier and one from each line, then those for
/// the Summoner's skills.
void Journey::SpendStars() {
    if (CurrencyAmount(&BaseResourceManager::Stars) == 0 || !game.Tap("Holder/Upgrades")) return;
    game.Wait(2);
    for (int tier = 1; tier <= 5; ++tier)
        for (const char* line : {"WARRIOR", "RANGED", "MAGIC", "STEALTH"}) {
            const std::string upgradeButton = fmt::format("btn{}_{}", line, tier);
            if (!MemberEquals(upgradeButton, "state", "Available") || !game.Tap("Pages/" + upgradeButton)) continue;
            game.Wait(0.3f);
            game.Tap("Upgrade/Container/Buy");
            game.Wait(0.5f);
            if (MemberEquals(upgradeButton, "state", "Activated"))
                purchases += " " + upgradeButton.substr(3);  // without "btn"
        }
    BuySkills();
    CloseScreen();
}

/// Buys one upgrade for each of the Summoner's skills, as far as the stars suffice.
void Journey::BuySkills() {
    game.Tap("Page/Skills");
    game.Wait(1);
    for (const char* skill : {"Regen", "Starfall", "Trap"}) {
        const int stars = CurrencyAmount(&BaseResourceManager::Stars);
        if (!game.Tap(std::string("Pages/") + skill)) continue;
        game.Wait(0.3f);
        game.Tap("Upgrade/Container/Buy");
        game.Wait(0.5f);
        if (CurrencyAmount(&BaseResourceManager::Stars) < stars) purchases += std::string(" ") + skill;
    }
}

/// Takes the rewards for completed quests in the tavern, and hires units there. Does nothing if the map shows no news
/// of quests.
void Journey::VisitTavern() {
    const bool hasQuestNews = MemberEquals("Holder/Tavern/Alert", "UIPanel.enabled", "true");
    if (!hasQuestNews || !game.Tap("Holder/Tavern")) return;
    game.Wait(2);
    for (const Object* quest : GameQuery::FindAll("QuestCard")) {
        if (!quest->Child("Done")->Active() || !game.Tap(quest->name)) continue;
        game.Wait(1.5f);
        game.Tap("Tavern_Quest_Reward/Cover");
        game.Wait(1.5f);
        purchases += " (" + quest->name.substr(quest->name.find("quest")) + ")";  // the id at the end of the name
    }
    HireRecruits();
    CloseScreen();
}

void Journey::HireRecruits() {
    game.Tap("Page/Recruits");
    game.Wait(0.5f);
    for (const Object* card : GameQuery::FindAll("RecruitCard")) {
        const int coins = CurrencyAmount(&BaseResourceManager::Coins);
        const Object* price = card->Child("Price");
        if (!price->ActiveWithParents() || !game.Tap("Recruits/Scroll Panel/Grid/" + card->name)) continue;
        game.Wait(0.7f);
        if (!game.Tap("Confirmation/Container/Yes")) continue;  // the unit has already been hired
        game.Wait(1);
        const bool isHired = CurrencyAmount(&BaseResourceManager::Coins) < coins;
        if (isHired) purchases += " " + card->name;
        // A third panel, besides the map and the tavern, says that the coins were not enough.
        const bool areCoinsMissing = UiMenuController::OpenedPanelAmt() > 2;
        if (isHired || areCoinsMissing) Input::PressBack();  // closes the card of the new unit, or the panel
        game.Wait(0.7f);
    }
}

void Journey::ClaimAchievements() {
    const bool hasUnclaimed = MemberEquals("Holder/Achievements/Alert", "UIPanel.enabled", "true");
    if (!hasUnclaimed || !game.Tap("Holder/Achievements")) return;
    game.Wait(1.5f);
    for (int number = 1; number <= ACHIEVEMENT_COUNT; ++number) {
        const std::string unclaimedCount =
            GameQuery::MemberValue("AchievementPanel", "CompletedAchievementCount").value_or("0");
        if (unclaimedCount == "0") break;
        game.Tap(fmt::format("Achievement/Container/Cards/{:02}", number));
        game.Wait(0.5f);
        if (!MemberEquals("AchievementPanel", "CompletedAchievementCount", unclaimedCount))
            purchases += fmt::format(" (achievement {})", number);
    }
    CloseScreen();
}

void Journey::CloseScreen() {
    Input::PressBack();
    WaitForMap();
}

/// Calls the condition every half second until it returns true.
template <class Condition>
void Journey::WaitUntil(const char* awaitedEvent, float maxSeconds, Condition condition) {
    for (float waitedSeconds = 0; !condition(); waitedSeconds += 0.5f) {
        if (waitedSeconds > maxSeconds)
            throw std::runtime_error(fmt::format("waited {} seconds in vain for {}", maxSeconds, awaitedEvent));
        game.Wait(0.5f);
    }
}

// ---- all sessions

namespace {
/// Starts the game in a process of its own, and plays the next level.
SessionResult PlaySession(const fs::path& saveFolder, BattleBot::Character playerType, int seed,
                          const fs::path& pictureFolder) {
    std::fflush(stdout);
    const pid_t child = fork();  // because the game's static variables live as long as a process
    if (child == 0) {
        const Script script = Script::Read(SOURCE "/tools/playtest/evening.txt", {std::to_string(seed)});
        ScenarioPlayer game(script, saveFolder, ShippedContent::Folder());
        if (!pictureFolder.empty()) game.StartTakingPictures(pictureFolder, SECONDS_BETWEEN_MAP_PICTURES);
        bool hasMoreLevels = true;
        game.extraCommands["play-on"] = [&](const ScenarioPlayer::Words&) {
            const int firstBattleSeed = seed * 100;  // so that each battle has its own seed
            hasMoreLevels = Journey(game, playerType, firstBattleSeed).PlayNextLevel();
        };
        ScenarioPlayer::Result result;
        game.Play(result);
        std::exit(result.failedLines ? SESSION_FAILED : hasMoreLevels ? MORE_LEVELS : GAME_FINISHED);
    }
    int exitStatus = 0;
    waitpid(child, &exitStatus, 0);
    if (WIFEXITED(exitStatus)) {
        const int exitCode = WEXITSTATUS(exitStatus);
        const bool isKnownCode = exitCode == MORE_LEVELS || exitCode == GAME_FINISHED;  // others mean a failure
        return isKnownCode ? static_cast<SessionResult>(exitCode) : SESSION_FAILED;
    }
    std::printf("the game crashed: %s\n", strsignal(WTERMSIG(exitStatus)));
    return SESSION_FAILED;
}
}  // namespace

/// Plays the whole game, one level in each session. Gives up after some failed sessions in a row.
bool PlayWholeGame(const std::string& playerTypeName, int seed, const std::string& pictureFolder) {
    const auto playerType = BattleBot::ParsePlayerType(playerTypeName);
    std::string saveFolder = (fs::temp_directory_path() / "marrowvale-journey-XXXXXX").string();
    if (!mkdtemp(saveFolder.data())) throw std::runtime_error("cannot create the folder " + saveFolder);
    int failedSessions = 0, failuresInARow = 0;
    SessionResult lastResult = MORE_LEVELS;
    for (int session = 0; lastResult != GAME_FINISHED && failuresInARow < MAX_FAILURES_IN_A_ROW; ++session) {
        lastResult =
            PlaySession(saveFolder, playerType, seed + session,
                        pictureFolder.empty() ? fs::path() : fs::path(pictureFolder) / std::to_string(session));
        failedSessions += lastResult == SESSION_FAILED;
        failuresInARow = lastResult == SESSION_FAILED ? failuresInARow + 1 : 0;
    }
    fs::remove_all(saveFolder);
    std::printf("%s, %d sessions with errors\n",
                lastResult == GAME_FINISHED ? "played to the end" : "gave up before the end", failedSessions);
    return lastResult == GAME_FINISHED && failedSessions == 0;
}
