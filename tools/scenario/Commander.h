#pragma once

#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "records/ClassAndSkill.h"

class Object;
class Player;
class PlayerController;
class SummonCard;
struct Skill;

struct Habits;

/// An automatic player for battles. It imitates one of several kinds of players, uses only what a player can see, and
/// acts only through touches.
class Commander {
public:
    /// The kinds of players:
    /// - Child: summons any card that lights up, and never moves units.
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
    /// Returns the character with this name, such as "friend". Throws if there is none.
    static Character Named(std::string name);

    struct Outcome {
        bool isOver = false, isWon = false;
        int stars = 0, experience = 0, mana = 0;
        float seconds = 0;  // from the start button to the end
        /// The seconds that the Summoner walked to a point of the way, and that she had to fight there.
        struct Stretch {
            std::string point;
            float walked = 0, held = 0;
        };
        std::vector<Stretch> way;
        std::string Where() const { return way.empty() ? "" : way.back().point; }
        std::string summoned;
        int skills = 0, moves = 0, levels = 0;  // successful casts, orders to move, and bought levels
        std::vector<std::string> notes;         // what happened when the battle stood still, was lost or did not end
    };

    static constexpr float LONGEST_BATTLE = 1200;  // seconds

    /// If a favourite is given, its class is in the deck, and two units of it are summoned before any others. The
    /// player saves mana for them.
    Commander(Player& hands, Character character, int seed, std::optional<PlayerClassType> favourite = {});
    /// Plays the battle from the loading of its stage to its end. Gives up after `atMost` seconds.
    Outcome Play(float atMost = LONGEST_BATTLE);

private:
    void Open();
    bool ChooseDeck();
    void ScrollTo(const Object* card);
    bool TapAway();
    void Fight();
    bool FollowHand();
    void Watch();
    void Clock();

    // ---- actions; each returns whether it did something
    bool SpendMana();
    bool Summon();
    SummonCard* ChooseCard();
    std::optional<vec3> ChoosePlace();
    bool LevelUpSummoner();
    /// Buys a level for the first unit whose share of health is below this value.
    bool LevelUpUnit(float healthBelow = 2);
    bool UseSkills();
    bool Guard();
    bool TapBoss();
    bool LeaveRing();
    bool TapSwitch();
    bool PickUp();

    bool MissesFavourite() const;
    float Worth(PlayerClassType kind) const;
    bool Cast(const Skill& skill, vec3 place);
    bool Send(PlayerController* unit, vec3 place);
    bool Drag(Object* from, vec3 place);
    bool Drag(vec2 from, vec2 to);
    bool Tap(Object* object);
    void Wait(float seconds);
    /// Returns the seconds since the start button was pressed, or 0 before that.
    float Seconds() const;

    Player& hands;
    Character character;
    const Habits& does;
    std::optional<PlayerClassType> favourite;
    std::mt19937 fingers;
    Outcome outcome;
    float began = 0, clocked = 0;
    std::vector<std::string> summons;  // the classes of all summoned units, in order

    // ---- detection of a battle that stands still
    std::string picture;  // position, state and health of all characters as text
    float pictureTaken = 0;
    bool isTold = false;
};
