#pragma once

#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class Object;
class ScenarioPlayer;
class PlayerController;
class SummonCard;
struct Skill;

struct Habits;

/// An automatic player for battles. It imitates one of several kinds of players, uses only what a player can see, and
/// acts only through touches.
class BattleBot {
public:
    /// The kinds of players:
    /// - Child: summons any card that lights up. Never moves units, casts, or taps switches.
    /// - Friend: protects the Summoner with units, buys levels and uses skills.
    /// - Champion: like the friend, but also chooses his deck, summons units that the enemies resist least, uses new
    ///   levels to heal, saves some mana, and leaves each ring before the attack lands.
    /// - Statue: does nothing once the fight has begun.
    ///
    /// The others are the friend without one of his habits:
    /// - Buyer: only buys units and levels.
    /// - Sceptic: never casts.
    /// - Miser: summons no units after the first minute.
    /// - Fan: summons only one unit.
    /// - Collector: never gives units levels.
    NESTED_ENUM(Character, Child, Friend, Champion, Statue, Buyer, Sceptic, Miser, Fan, Collector)
    /// Returns the kind of player with this name, such as "friend". Throws if there is none.
    static Character ParsePlayerType(std::string typeName);

    /// What happened in the battle.
    struct Outcome {
        bool isOver = false, isWon = false;
        int stars = 0, experience = 0, mana = 0;
        float seconds = 0;  // from the start button to the end
        /// How long the Summoner walked to a point of her path, and how long she had to fight there.
        struct PathSection {
            std::string point;
            float walkingSeconds = 0, fightingSeconds = 0;
        };
        std::vector<PathSection> pathSections;
        std::string LastPoint() const { return pathSections.empty() ? "" : pathSections.back().point; }
        std::string summonedUnits;                             // such as "2 Knight, 1 Archer"
        int castSkills = 0, movedUnits = 0, boughtLevels = 0;  // how many
        /// Texts for the developer: how far an endless battle went, and where a battle stood still, was lost or did not
        /// end.
        std::vector<std::string> notes;
    };

    static constexpr float MAX_BATTLE_SECONDS = 1200;

    /// If there is a favourite class, the player takes it into the battle, saves mana for it, and summons two of its
    /// units before any others. One unit is enough if it can heal.
    BattleBot(ScenarioPlayer& game, Character playerType, int seed, std::optional<PlayerClassType> favouriteClass = {});
    /// Plays the battle from the loading of its stage to its end. Gives up after this time.
    Outcome Play(float maxSeconds = MAX_BATTLE_SECONDS);

private:
    void StartBattle();
    bool ChooseDeck();
    void ScrollTo(const Object* card);
    bool CloseMessage();
    void MakeNextMove();
    bool ImitateTutorialHand();
    void NoteStandstill();
    void RecordTimeOnPath();

    // ---- actions; each returns whether it did something
    bool SpendMana();
    bool SummonUnit();
    SummonCard* ChooseCard();
    std::optional<vec3> ChooseSummonPosition();
    bool LevelUpSummoner();
    /// Buys a level for the first unit whose share of health is below this value. By default, any unit will do.
    bool LevelUpUnit(float maxHealthRatio = 2);
    bool UseSkills();
    bool GuardSummoner();
    bool TapBoss();
    bool LeaveAttackRing();
    bool TapSwitch();
    bool PickUpItem();

    bool NeedsFavourite() const;
    float RateUnit(PlayerClassType classType) const;
    bool CastSkill(const Skill& skill, vec3 position);
    bool MoveUnit(PlayerController* unit, vec3 position);
    bool Drag(Object* from, vec3 position);
    bool Drag(vec2 from, vec2 to);
    bool Tap(Object* object);
    void Wait(float seconds);
    /// Returns the seconds since the start button was pressed, or 0 before that.
    float ElapsedSeconds() const;

    ScenarioPlayer& game;
    Character playerType;
    const Habits& habits;
    std::optional<PlayerClassType> favouriteClass;
    std::mt19937 random;
    Outcome outcome;
    float startTime = 0;
    float recordedSeconds = 0;                 // the part of the battle that `outcome.pathSections` contains
    std::vector<std::string> summonedClasses;  // of all units, in the order in which they were summoned

    // ---- detection of a battle that stands still
    std::string lastState;  // position, state and health of all characters as text
    float lastChangeSeconds = 0;
    bool isStandstillNoted = false;
};
