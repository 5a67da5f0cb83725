// What both sides of a fight use: formulas, defeated groups, stars, and the names of sounds.
#include <algorithm>
#include <cmath>

#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/sound/Sound.h"
#include "persistence/SaveDataController.h"
#include "units/SummonerController.h"

namespace {

constexpr int maxStarsScore = 3;
const std::string audioPrefix = "SFX";

/// Returns the class name as sound files spell it: "DireWolf" for "Dire_Wolf".
std::string ClassNameInSounds(const std::string& className) {
    return Helper::SplitAndStitchString(className, /*withSpaces=*/false);
}

bool IsEnemyAlive(const EnemyController& enemy) { return !enemy.IsDead() || enemy.enemyDetail.health > 0; }

}  // namespace

/// Returns the damage that is left after the target's defence.
int GameController::ModifiedAttack(CharacterDetail& targetDetail, int attack, CombatType combatType) {
    float defense = 0;
    if (combatType == CombatType::Physical) defense = targetDetail.Defense();
    if (combatType == CombatType::Magic) defense = targetDetail.MagDefense();
    return std::max(static_cast<int>(std::floor((1 - defense) * attack)), 0);
}

/// Returns the chance that an attack hits, from 0 to 1.
float GameController::AccuracyFilter(AttackType attackType, CharacterDetail& attackerDetail,
                                     CharacterDetail& targetDetail) {
    const float evadeRate = attackType == AttackType::Range ? targetDetail.EvadeRateRange() : targetDetail.EvadeRate();
    return std::max(attackerDetail.Accuracy() - evadeRate, 0.0f);
}

// ---- defeated groups

/// Records an enemy group as defeated if none of its members is alive.
void GameController::AddDeadEnemySpawnRegistry(const std::string& spawnName) {
    if (!gameController || Helper::Contains(deadEnemySpawnRegistry(), spawnName)) return;
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        const EnemySpawn* group = enemy->AssignedEnemySpawn();
        const bool isMember = group && group->name == spawnName;
        if (isMember && IsEnemyAlive(*enemy)) return;
    }

    // The player may get stars for this group.
    PathPointController::CheckStarScoreConditions(SceneInfoData::StarScoreCondition::Type::EnemyDefeated, spawnName);
    gameController->_deadEnemySpawnRegistry.push_back(spawnName);
    // The summoner walks on if she has only been waiting for this defeat.
    SummonerController::CheckCanStayInBattle(PathPoint::StayInBattleCondition::Mode::ByEnemySpawns, spawnName);
    if (EndlessModeHandler* endless = EndlessModeHandler::Instance()) endless->RemoveFromSpawnedList(spawnName);
}

const std::vector<std::string>& GameController::deadEnemySpawnRegistry() {
    static const std::vector<std::string> NONE;
    return gameController ? gameController->_deadEnemySpawnRegistry : NONE;
}

// ---- stars

int GameController::StarScores() { return gameController ? gameController->_starScores : 0; }

void GameController::IncrementStarScores(int amount) {
    if (gameController) gameController->_starScores = std::min(gameController->_starScores + amount, maxStarsScore);
}

void GameController::SubmitStarScores() {
    if (!gameController) return;
    SaveDataController::ChangeStarScores(MainController::NextStageName(), StarScores());
    AddStarScoresOrder("Save Data");
    onSubmitStarScores();
}

/// Adds a line to the log of star scores: the label, and the stars that the save slot has now.
void GameController::AddStarScoresOrder(const std::string& label) {
    if (!gameController) return;
    const int stars = SaveDataController::GetStarScores(MainController::NextStageName());
    gameController->starScoresOrder.push_back(label + " - Star: " + std::to_string(stars));
}

// ---- names of sounds

std::string GameController::AudioMaker(const std::vector<std::string>& parts) {
    std::string name = audioPrefix;
    for (const std::string& part : parts) name += "_" + part;
    return name;
}

/// Returns the name of an attack's sound. A class without a sound for this kind of attack uses that of its normal
/// attack.
std::string GameController::AudioMaker_Battle(const std::string& className, bool isRangedAttack, bool isCritical) {
    const std::string name = ClassNameInSounds(className), attack = AudioMaker({name, "Attack"});
    if (!isRangedAttack && !isCritical) return attack;
    const std::string specialAttack =
        AudioMaker({name, std::string(isRangedAttack ? "Ranged" : "") + (isCritical ? "Critical" : "Attack")});
    return Sound::HasCue(specialAttack) ? specialAttack : attack;
}

std::string GameController::AudioMaker_Skill(const std::string& className, const std::string& skillName) {
    return AudioMaker({ClassNameInSounds(className), "Skill", skillName});
}
std::string GameController::AudioMaker_Effect(const std::string& effectName) {
    return AudioMaker({"Effect", effectName});
}
std::string GameController::AudioMaker_Death(const std::string& className) {
    return AudioMaker({ClassNameInSounds(className), "Death"});
}
