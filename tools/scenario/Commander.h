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

/// Plays a battle by touching the screen, as one of several people would. It knows what a player can see, and does
/// nothing that a finger could not do.
class Commander {
public:
    /// The child summons whatever lights up and never moves anybody; the friend guards her, levels up and uses
    /// skills; the champion also chooses his deck, calls whom the enemy stands worst, heals with new levels, keeps some
    /// mana, and leaves every ring before it strikes. The statue does nothing once the fight has begun.
    /// The others are the friend without something: the buyer only buys friends and levels, the sceptic never casts,
    /// the miser calls nobody after the first minute, the fan has one friend, the collector never levels them.
    NESTED_ENUM(Character, Child, Friend, Champion, Statue, Buyer, Sceptic, Miser, Fan, Collector)
    /// "friend"
    static Character Named(std::string name);

    struct Outcome {
        bool isOver = false, isWon = false;
        int stars = 0, experience = 0, mana = 0;
        float seconds = 0;  // from the start button to the end
        /// How long she walked to each point of the way, and how long she was held there.
        struct Stretch {
            std::string point;
            float walked = 0, held = 0;
        };
        std::vector<Stretch> way;
        std::string Where() const { return way.empty() ? "" : way.back().point; }
        std::string summoned;
        int skills = 0, moves = 0, levels = 0;  // what else was done and had its effect
        std::vector<std::string> notes;         // who stood where when nothing moved, and when it was lost
    };

    static constexpr float LONGEST_BATTLE = 1200;  // seconds

    /// A favourite comes along, and two of them are called and saved for before anybody else.
    Commander(Player& hands, Character character, int seed, std::optional<PlayerClassType> favourite = {});
    /// From the stage's loading to its end. Gives up on a battle that never ends, or earlier if that is wanted.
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

    // ---- what the characters do; each answers whether it did something
    bool SpendMana();
    bool Summon();
    SummonCard* ChooseCard();
    std::optional<vec3> ChoosePlace();
    bool LevelUpSummoner();
    /// The first whose health is below that, of the whole.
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
    /// Since the start button; 0 before it.
    float Seconds() const;

    Player& hands;
    Character character;
    const Habits& does;
    std::optional<PlayerClassType> favourite;
    std::mt19937 fingers;
    Outcome outcome;
    float began = 0, clocked = 0;
    std::vector<std::string> summons;  // in their order

    // ---- what must change for a battle to be alive: who stands where, in which state and health
    std::string picture;
    float pictureTaken = 0;
    bool isTold = false;
};
