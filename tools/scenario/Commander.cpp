#include "Commander.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <stdexcept>

#include <fmt/format.h>

#include "Habits.h"
#include "Player.h"
#include "Seeing.h"
#include "battle_ui/BattleFingers.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiInfoBarController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battlefield/EndlessModeHandler.h"
#include "battlefield/GameController.h"
#include "battlefield/PathPointController.h"
#include "battlefield/SceneInfoController.h"
#include "battlefield/TapHereIndicator.h"
#include "core/Const.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Scene.h"
#include "engine/time/Time.h"
#include "records/Helper.Lists.h"
#include "records/PlayerClassType.h"
#include "spells/VectorScaleTween.h"
#include "things/ItemController.h"
#include "things/SwitchController.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"

using Enemies = std::vector<EnemyController*>;
using State = GameController::State;

namespace {
constexpr float LONGEST_OPENING = 120, END_SHOW = 6;  // seconds
constexpr float STANDSTILL = 20;
constexpr int LONGEST_SHOW = 8;               // seconds, for a tutorial hand to show a whole drag
constexpr float INJURED = 0.6f, WEAK = 0.5f;  // share of the full health
constexpr int HASTY_TAPS = 4;                 // taps on a boss before the next decision
constexpr float BEYOND_RING = 3;
constexpr int FAVOURITES = 2;
constexpr float CLOSE = 0.5f;   // to the Summoner, as a share of the radius in which she can move units
constexpr float AT_HAND = 15;   // distance at which a warrior is already near the enemy
constexpr int SAVED_MANA = 36;  // with less mana the champion buys no levels for healthy units, and saves for new ones
constexpr int CROWD = 3;        // number of enemies that is worth a cast

/// The champion's favourite classes for his deck, the best first.
constexpr auto LIKED = [] {
    using enum PlayerClassType;
    return std::array{Berserker, Knight, Cleric, Hunter, Magician, Assassin, Archer, Rogue};
}();

vec2 OnScreen(vec3 place) {
    const Camera* camera = Camera::Main();
    return camera ? vec2(camera->WorldToScreen(place)) : vec2(-1);
}

/// Whether a touch at this pixel reaches the battlefield and not the interface.
bool IsFree(vec2 pixel) {
    return pixel.x > 0 && pixel.y > 0 && pixel.x < static_cast<float>(Screen::Width()) &&
           pixel.y < static_cast<float>(Screen::Height()) && !BattleFingers::UiCamRaycastHitObj(pixel);
}

vec3 Summoner() { return SummonerController::summoner->object->Position(); }

/// Returns the class that a card on the deck's board shows.
PlayerClassType Shown(const Ref<Object>& card) {
    const std::string& picture = card->Child("Sprite")->Get<UISprite>()->spriteName;
    return FromText<PlayerClassType>(picture.substr(picture.find('_') + 1)).value_or(PlayerClassType::Summoner);
}

/// Whether the class is a warrior. The warrior is the first class of each tier.
bool IsWarrior(PlayerClassType kind) {
    int place = 0;
    const MainController::Tier* tier = MainController::GetTier(kind, place);
    return tier && tier->front() == kind;
}

/// Returns the active enemies, sorted by their distance to the Summoner.
Enemies Attackers() {
    Enemies found = EnemyController::activeEnemies.List();
    std::ranges::sort(found, {}, [](EnemyController* it) { return glm::distance(it->object->Position(), Summoner()); });
    return found;
}

/// Counts the enemies that a spell over this one would hit. Leaves out those near the edge, who may walk out of it.
int Around(const EnemyController* middle, const Enemies& enemies, float radius) {
    return static_cast<int>(std::ranges::count_if(enemies, [&](const EnemyController* it) {
        return PlayerController::TargetIsInRange(it->object->Position(), middle->object->Position(), radius * 0.8f);
    }));
}

bool CanBeSent(const PlayerController* unit) {
    return !unit->IsDead() && !unit->IsMovingAway() && !unit->GetQueue() &&
           !SummonerController::summoner->IsWalkingWithSummoner();
}

/// Whether the tutorial points at a unit, and the battle waits until the player buys its next level.
bool IsTaughtLevels() { return Tut1Controller::TutIsOpen(Tut1Type::PointAtAvailableUnit); }
/// Whether the tutorial waits until the player picks up the mana for that level.
bool IsTaughtEther() { return Tut1Controller::TutIsOpen(Tut1Type::PointAtEther); }

std::string Where(const Object* object) {
    const vec3 at = object->Position();
    return fmt::format("{:.0f} {:.0f}", at.x, at.z);
}
/// Returns a text that tells why the Summoner does not walk on from a point of the way.
std::string WaitsFor(const std::string& point) {
    const SceneInfoData::SceneInfo& stage = SceneInfoController::ActiveSceneInfo();
    const PathPoint* held = Helper::FindByMember(stage.pathPoints, &PathPoint::name, point);
    if (!held) return "nobody knows what it waits for";
    std::string told = "\"" + point + "\" waits";
    const auto fired = [](const std::string& trigger) {
        return Helper::Contains(PathPointController::FiredTriggers(), trigger) ? " has fired" : " never fired";
    };
    for (const std::string& trigger : held->stayInBattleCond.triggers) told += "; \"" + trigger + "\"" + fired(trigger);
    for (const std::string& name : held->stayInBattleCond.affectedEnemySpawns) {
        if (Helper::Contains(GameController::deadEnemySpawnRegistry(), name)) continue;
        bool stands = false;
        for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
            stands = stands || (enemy->AssignedEnemySpawn() && enemy->AssignedEnemySpawn()->name == name);
        const auto group = SceneInfoController::GetEnemySpawn(name);
        told += "; the group \"" + name + "\" ";
        if (stands)
            told += "still stands";
        else if (group && !group->assignedTriggerName.empty())
            told += "never came: \"" + group->assignedTriggerName + "\"" + fired(group->assignedTriggerName);
        else
            told += "never came";
    }
    return told;
}
}  // namespace

Commander::Character Commander::Named(std::string name) {
    const std::string asked = name;
    if (!name.empty()) name[0] = static_cast<char>(std::toupper(name[0]));
    if (const auto character = FromText<Character>(name)) return *character;
    throw std::runtime_error("nobody is called \"" + asked + "\"");
}

Commander::Commander(Player& hands, Character character, int seed, std::optional<PlayerClassType> favourite)
    : hands(hands),
      character(character),
      does(Habits::Of(character)),
      favourite(favourite),
      fingers(static_cast<unsigned>(seed)) {}

Commander::Outcome Commander::Play(float atMost) {
    Open();
    began = Time::RealNow();
    while (GameController::IsActive() && GameController::GameState() < State::End && Seconds() < atMost) Fight();
    outcome.seconds = Seconds();
    outcome.isOver = GameController::IsActive() && GameController::GameState() == State::End;
    if (const auto* summoner = SummonerController::Get()) {
        outcome.isWon = outcome.isOver && !summoner->IsDead() && summoner->CurrentHealth() > 0;
        outcome.mana = SummonerController::Mana();
        outcome.experience = SummonerController::EXP();
    }
    if (const auto* endless = EndlessModeHandler::Instance())
        outcome.notes.push_back(fmt::format("wave {}, score {}", endless->WaveCount() + 1, endless->TotalScore()));
    if (!outcome.isWon) outcome.notes.push_back("at last: " + picture);
    if (!outcome.isOver) outcome.notes.push_back(WaitsFor(outcome.Where()));
    // The last stars are only counted during the victory animation.
    for (float waited = 0; outcome.isOver && waited < END_SHOW; waited += 1) {
        hands.Wait(1);
        outcome.stars = std::max(outcome.stars, GameController::StarScores());
    }
    for (std::size_t i = 0; i < summons.size();) {
        const std::string kind = summons[i];
        const auto amount = std::erase(summons, kind);
        outcome.summoned += fmt::format("{}{} {}", outcome.summoned.empty() ? "" : ", ", amount, kind);
    }
    return outcome;
}

// ---- before the fight

/// Skips the introduction, chooses the deck, places the first units and presses the start button.
void Commander::Open() {
    for (float waited = 0; GameController::GameState() < State::Ready; waited += 0.5f) {
        if (waited > LONGEST_OPENING)
            throw std::runtime_error("the battle does not open: it stands in " + ToText(GameController::GameState()));
        if (!ChooseDeck() && GameController::GameLoaded()) hands.Tap(vec2(Screen::Width(), Screen::Height()) / 2.0f);
        hands.Wait(0.5f);
    }
    hands.Wait(2.5f);
    for (int tries = 0; GameController::GameState() == State::Ready; ++tries) {
        if (tries > 60) throw std::runtime_error("the start button does not start the battle");
        hands.Wait(1);
        // Summon a unit before the start, unless the stage has none to summon.
        if (TapAway() || Summon() || (PlayerController::enabledFollowers.Empty() && tries < 10)) continue;
        Object* start = Seeing::Object("Container/Start");
        if (!start || !Tap(start)) hands.Tap(vec2(Screen::Width() / 2.0f, Screen::Height() * 0.7f));
    }
}

/// Closes a message, such as a new card or an explanation.
bool Commander::TapAway() {
    if (!GameController::GameIsPaused() && !GameController::SkipCharAction()) return false;
    for (const char* button : {"Okay", "Touch", "Right", "Close"})
        if (Object* object = Seeing::Object(button); object && Tap(object)) return true;
    return false;
}

/// Taps cards until the deck is full. The child takes them in random order, the champion takes his favourites first,
/// and all others begin with a warrior.
bool Commander::ChooseDeck() {
    const UiUnitSelectionController* board = UiUnitSelectionController::unitSelectUi;
    if (GameController::GameState() != State::Prepare || !board ||
        board->CurState() != UiUnitSelectionController::State::Show)
        return false;
    const Object* grid = Seeing::Object("CardGrid");
    if (!grid) return false;
    std::vector<Ref<Object>> cards;
    for (Object* card : grid->Children())  // leaves out cards that are for sale or locked
        if (!card->Child("Buy")->Active() && !card->Child("Seal")->Active()) cards.emplace_back(card);
    std::ranges::shuffle(cards, fingers);
    if (character == Character::Champion)
        std::ranges::sort(cards, {}, [](const auto& card) { return std::ranges::find(LIKED, Shown(card)); });
    else if (character != Character::Child)
        if (const auto warrior = std::ranges::find_if(cards, IsWarrior, Shown); warrior != cards.end())
            std::swap(*warrior, cards.front());
    if (favourite) {
        const auto card = std::ranges::find(cards, *favourite, Shown);
        if (card == cards.end()) throw std::runtime_error("no " + ToText(*favourite) + " may come along");
        std::swap(*card, cards.front());
    }
    for (const Ref<Object>& card : cards) {
        if (board->HasEnoughFollowers()) break;
        if (favourite && card) ScrollTo(card.Get());  // not all rows fit on the screen
        // The board ignores touches while it slides in.
        const std::size_t chosen = board->AllowedFollowers().size();
        for (int tries = 0; tries < 5 && card && board->AllowedFollowers().size() == chosen && Tap(card); ++tries)
            hands.Wait(0.5f);
    }
    if (Object* go = Seeing::Object("Continue Anchor/Continue")) Tap(go);
    return true;
}

/// Drags the board until the card is in the middle of the screen.
void Commander::ScrollTo(const Object* card) {
    constexpr int DRAGS = 4;
    const float middle = static_cast<float>(Screen::Height()) / 2;
    for (int drags = 0; drags < DRAGS; ++drags) {
        const vec2 place = Seeing::Middle(*card);
        const float way = std::clamp(middle - place.y, -middle / 2, middle / 2);
        if (std::abs(way) < middle / 3) return;
        Drag(vec2(place.x, middle), vec2(place.x, middle + way));
        hands.Wait(0.5f);
    }
}

// ---- the fight

void Commander::Fight() {
    if (GameController::GameIsPaused() || GameController::SkipCharAction()) {
        TapAway();
        return Wait(0.5f);
    }
    if (character == Character::Statue) return Wait(1);
    const bool acted = ((does.taps || IsTaughtEther()) && (TapBoss() || PickUp())) || FollowHand() ||
                       (does.moves && LeaveRing()) || (does.switches && TapSwitch()) || (does.casts && UseSkills()) ||
                       SpendMana();
    if (!acted && does.moves) Guard();
    Wait(character == Character::Child ? 1.5f : 0.7f);
}

void Commander::Wait(float seconds) {
    for (int frames = static_cast<int>(seconds * Player::FRAMES_A_SECOND); frames > 0; frames -= 10) {
        hands.Frames(10);
        Clock();
        if (!GameController::IsActive() || GameController::GameState() >= State::End) return;
    }
    Watch();
}

/// Adds the time since the last call to the present stretch of the way.
void Commander::Clock() {
    const auto point = SummonerController::CurPathPoint();
    if (!point) return;
    if (outcome.way.empty() || outcome.way.back().point != point->name) outcome.way.push_back({point->name});
    const float passed = Seconds() - clocked;
    clocked += passed;
    (SummonerController::IsEngaged() ? outcome.way.back().held : outcome.way.back().walked) += passed;
}

/// Notes the state of all characters if none has moved, attacked or lost health for a while.
void Commander::Watch() {
    std::string now;
    const auto add = [&now](const char* side, const auto* who, const std::string& name, const std::string& state,
                            int health) {
        now += fmt::format("{}{}{} {} at {}, health {}", now.empty() ? "" : "; ", side, name, state, Where(who->object),
                           health);
    };
    for (const PlayerController* unit : PlayerController::EnabledPlayers())
        add("", unit, unit->ClassName(), ToText(unit->CurrentState()), unit->CurrentHealth());
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        const EnemySpawn* group = enemy->AssignedEnemySpawn();
        add("enemy ", enemy, ToText(enemy->classType) + " of \"" + (group ? group->name : "") + "\"",
            ToText(enemy->CurrentState()), enemy->enemyDetail.health);
    }
    if (EnemyController::enabledEnemies.Empty()) now += "; no enemies";
    if (now != picture) {
        picture = now;
        pictureTaken = Seconds();
        isTold = false;
    } else if (Seconds() - pictureTaken >= STANDSTILL && !isTold) {
        isTold = true;
        outcome.notes.push_back(fmt::format("nothing moves from {:.0f} s on: {}", pictureTaken, now));
    }
}

/// Imitates the drag that a tutorial hand shows. The battle waits for it.
bool Commander::FollowHand() {
    bool sawItRaised = false;
    std::optional<vec2> from;
    vec2 to{0};
    for (int frame = 0; frame < LONGEST_SHOW * Player::FRAMES_A_SECOND; ++frame) {
        const Object* touch = Seeing::Object("Tut0/Dot");
        if (!touch || !touch->ActiveWithParents()) return false;
        const bool isPressed = touch->LocalScale().x > 1;
        if (from && !isPressed) return Drag(*from, to);
        if (isPressed && sawItRaised) {
            to = Seeing::Middle(*touch);
            if (!from) from = to;
        }
        sawItRaised = sawItRaised || !isPressed;
        hands.Frames(1);
    }
    return false;
}

// ---- actions

bool Commander::SpendMana() {
    if (MissesFavourite()) return Summon();
    if (character == Character::Champion && !IsTaughtLevels()) {
        // A new level also heals the unit, so he saves it for injured ones.
        if (LevelUpUnit(WEAK) || Summon() || LevelUpSummoner()) return true;
        return SummonerController::Mana() >= SAVED_MANA && LevelUpUnit();
    }
    // Players often miss the sign that a unit can gain a level: half of the time, the child three times out of four.
    // They never miss it when the tutorial points at it.
    const bool seesSign = (fingers() % 4 < (character == Character::Child ? 1 : 2) && does.levels) || IsTaughtLevels();
    return (seesSign && LevelUpUnit()) || (does.friends > 1 && LevelUpSummoner()) || Summon();
}

bool Commander::Summon() {
    if (!SummonerController::HaveSlotsToSummon() || SummonerController::IsSummoning()) return false;
    if (summons.size() >= does.friends || Seconds() > does.callsFor) return false;
    const SummonCard* card = ChooseCard();
    const std::optional<vec3> place = card ? ChoosePlace() : std::nullopt;
    if (!place) return false;

    const std::string kind = ToText(card->AssignedClass());
    const int mana = SummonerController::Mana();
    if (!Drag(card->object, *place)) return false;
    hands.Wait(0.5f);
    const bool isPaid = SummonerController::Mana() < mana;
    if (isPaid) summons.push_back(kind);
    return isPaid;
}

/// Returns the card of the unit to summon. The child takes any card that lights up, the friend balances warriors and
/// others, and the champion also considers the enemies' weaknesses. Returns null if no unit can be summoned, or if the
/// mana is saved for the favourite.
SummonCard* Commander::ChooseCard() {
    std::vector<SummonCard*> cards = SummonCardsPanel::ActiveCards(SpellBookState::ShowSummonCards);
    std::erase_if(cards, [](SummonCard* card) {
        return !card->object->ActiveWithParents() || card->IsUpgradeCard() ||
               !SummonCardsPanel::CanSummonFollower(card->AssignedClass());
    });
    if (cards.empty()) {
        if (SpellBookPage::CurSpellBookState() == SpellBookState::Close)
            if (Object* book = Seeing::Object("Holder/Book")) Tap(book);
        return nullptr;
    }
    std::ranges::shuffle(cards, fingers);
    if (MissesFavourite()) {
        const auto it =
            std::ranges::find_if(cards, [this](const SummonCard* card) { return card->AssignedClass() == *favourite; });
        if (it != cards.end()) return *it;
        if (!PlayerController::enabledFollowers.Empty()) return nullptr;  // but never leave the Summoner without units
    }
    if (character == Character::Child) return cards.front();
    return *std::ranges::max_element(cards, {}, [this](SummonCard* it) { return Worth(it->AssignedClass()); });
}

/// Returns where to put a new unit: before a fight on any free slot, in a fight near the Summoner. All players but the
/// child choose the side that the enemy is on.
std::optional<vec3> Commander::ChoosePlace() {
    if (!SummonerController::IsEngaged()) {
        std::vector<SummonSlot*> free;
        for (const auto& slot : SummonerController::GetSummonSlots())
            if (!slot->isTaken) free.push_back(slot.get());
        if (free.empty()) return {};
        return free[fingers() % free.size()]->transform->Position();
    }
    const auto anywhere = [this] { return static_cast<float>(fingers() % 200) / 100 - 1; };  // from -1 to 1
    const float reach = SummonerController::MoveRangeRadius() * 0.5f;
    const Enemies attackers = Attackers();
    const float side = !attackers.empty() && attackers.front()->object->Position().x < Summoner().x ? -1.0f : 1.0f;
    const float ahead = character == Character::Child ? anywhere() : side;
    return Summoner() + vec3(ahead * reach, 0, anywhere() * reach * 0.5f);
}

/// Whether more units of the favourite class should be summoned, and there is room for one.
bool Commander::MissesFavourite() const {
    if (!favourite || !SceneInfoController::ActiveSceneInfo().UnitIsAllowedToSummon(*favourite) ||
        !SceneInfoController::ClassUnlocked(*favourite) || !SummonerController::HaveSlotsToSummon())
        return false;
    int there = 0;
    bool isHealer = false;
    for (const PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->classType != *favourite) continue;
        ++there;
        isHealer = unit->HealSkill();
    }
    return there < (isHealer ? 1 : FAVOURITES);
}

float Commander::Worth(PlayerClassType kind) const {
    const std::vector<PlayerController*> pool = PlayerController::GetDisabledFollowers(kind);
    if (pool.empty()) return std::numeric_limits<float>::lowest();
    PlayerController* unit = pool.front();
    int warriors = 0, others = 0;
    bool hasHealer = false;
    for (const PlayerController* it : PlayerController::enabledFollowers.All()) {
        ++(it->unitCategory == UnitCategory::Warrior ? warriors : others);
        hasHealer = hasHealer || it->HealSkill();
    }
    const bool isWarrior = unit->unitCategory == UnitCategory::Warrior;
    float worth = isWarrior == (warriors <= others) ? 10.0f : 0.0f;
    if (unit->HealSkill() && hasHealer) worth -= 20;  // a second healer keeps units alive but wins no fights
    if (character != Character::Champion) return worth;
    for (const PlayerController* it : PlayerController::enabledFollowers.All()) worth -= it->classType == kind ? 4 : 0;
    const Enemies attackers = Attackers();
    for (EnemyController* enemy : attackers) {
        CharacterDetail& target = enemy->enemyDetail;
        const float defense = unit->combatType == CombatType::Magic ? target.MagDefense() : target.Defense();
        worth -= defense * 10 / static_cast<float>(attackers.size());
    }
    return worth;
}

bool Commander::LevelUpSummoner() {
    SummonCard* card = SummonCardsPanel::UpgradeCard();
    if (!card || !card->object->ActiveWithParents() || !SummonerController::CanUpgrade()) return false;
    const int mana = SummonerController::Mana();
    if (!Drag(card->object, Summoner())) return false;
    const bool isPaid = SummonerController::Mana() < mana;
    outcome.levels += isPaid;
    return isPaid;
}

/// Taps the unit and drags up the card of its next level.
bool Commander::LevelUpUnit(float healthBelow) {
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->HealthRatio() >= healthBelow) continue;
        const LevelUp* next = unit->GetLevelUpSetting(unit->Level() + 1);
        if (!next || !unit->CanUpgrade() || unit->IsDead()) continue;
        if (SummonerController::Mana() < PlayerController::ManaRequiredForLevelUp(*next, unit)) continue;
        const vec2 body = Seeing::Middle(*unit->object);
        if (!IsFree(body)) continue;
        hands.Tap(body);
        hands.Wait(1);
        Object* card = Seeing::Object("Upgrade/Card");
        if (!card || !UiInfoBarController::IsUpgradeBtn(card) || !card->ActiveWithParents()) return true;
        const vec2 from = Seeing::Middle(*card);
        const int mana = SummonerController::Mana();
        Drag(from, {from.x, static_cast<float>(Screen::Height()) * 0.5f});
        outcome.levels += SummonerController::Mana() < mana;
        return true;
    }
    return false;
}

bool Commander::UseSkills() {
    if (const Skill* heal = SummonerController::GetSkillByType(Skill::Type::Heal)) {
        PlayerController* hurt = PlayerController::LowestHpEnabledPlayer();
        if (hurt && hurt->HealthRatio() < INJURED && Cast(*heal, hurt->object->Position())) return true;
    }
    const Enemies attackers = Attackers();
    if (attackers.size() < CROWD) return false;
    for (const Skill::Type type : {Skill::Type::AoE, Skill::Type::Trap}) {
        const Skill* skill = SummonerController::GetSkillByType(type);
        if (!skill) continue;
        const EnemyController* middle = attackers[1];
        if (character == Character::Champion) {
            const auto struck = [&](const EnemyController* it) { return Around(it, attackers, skill->effectRadius); };
            middle = *std::ranges::max_element(attackers, {}, struck);
            if (struck(middle) < CROWD) continue;
        }
        if (Cast(*skill, middle->object->Position())) return true;
    }
    return false;
}

bool Commander::Cast(const Skill& skill, vec3 place) {
    const SkillBtn* button = UiGameController::GetSkillBtn(UiGameComponentController::ButtonOf(skill.type));
    if (!button || button->state != SkillBtn::State::Ready || skill.coolDownTimer > 0 || skill.activeTimer > 0 ||
        SummonerController::Mana() < skill.manaCost ||
        !PlayerController::TargetIsInRange(place, Summoner(), skill.spellCastRadius * 0.9f))
        return false;
    if (!Drag(button->component->object, place)) return false;
    hands.Wait(0.5f);
    const bool isCast = skill.coolDownTimer > 0 || skill.activeTimer > 0;
    outcome.skills += isCast;
    return isCast;
}

bool Commander::Send(PlayerController* unit, vec3 place) {
    if (!Drag(unit->object, place)) return false;
    const bool goes = unit->IsMovingAway() || unit->GetQueue();
    outcome.moves += goes;
    return goes;
}

/// Sends an idle warrior towards the enemy that is nearest to the Summoner.
bool Commander::Guard() {
    const Enemies attackers = Attackers();
    if (attackers.empty() || !SummonerController::IsEngaged()) return false;
    const vec3 threat = attackers.front()->object->Position();
    if (!PlayerController::TargetIsInRange(threat, Summoner(), SummonerController::MoveRangeRadius() * CLOSE))
        return false;
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->unitCategory != UnitCategory::Warrior || !CanBeSent(unit) || unit->IsBattling()) continue;
        if (unit->ManuallyMoved() || PlayerController::TargetIsInRange(unit->object->Position(), threat, AT_HAND))
            continue;
        return Send(unit, (threat + Summoner()) / 2.0f);
    }
    return false;
}

/// Taps a boss that has a finger icon above him. The taps cancel his spell.
bool Commander::TapBoss() {
    for (const TapHereIndicator* finger : Scene::All<TapHereIndicator>()) {
        const Object* owner = finger->object->Parent();
        const auto* enemy = owner ? owner->Get<EnemyController>() : nullptr;
        if (!enemy || !enemy->IsBoss()) continue;
        const vec2 spot = OnScreen(finger->object->Position());
        for (int taps = 0; taps < HASTY_TAPS; ++taps) {
            hands.Tap(spot);
            hands.Frames(6);
        }
        return true;
    }
    return false;
}

/// Moves a unit out of a ring that announces an attack, up or down, which is the shortest way. All players but the
/// champion overlook it half of the time.
bool Commander::LeaveRing() {
    if (character != Character::Champion && fingers() % 2 == 0) return false;
    std::vector<Ref<VectorScaleTween>> rings;  // `Ref`s, because a ring may end while a unit is being moved
    for (VectorScaleTween* ring : Scene::All<VectorScaleTween>()) rings.emplace_back(ring);
    for (const Ref<VectorScaleTween>& ring : rings) {
        if (!ring) continue;
        const vec3 middle = ring->object->Position();
        const float radius = ring->Radius();
        for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
            const vec3 here = unit->object->Position();
            if (!CanBeSent(unit) || !PlayerController::TargetIsInRange(here, middle, radius)) continue;
            const float way = (radius * Const::IsoPercentage + BEYOND_RING) * (here.z < middle.z ? -1.0f : 1.0f);
            vec3 place(here.x, here.y, middle.z + way);
            if (!SummonerController::InMoveRange(place)) place.z = middle.z - way;
            if (Send(unit, place)) return true;
        }
    }
    return false;
}

/// Taps a switch on the battlefield, such as a gong or a lantern, as often as it needs.
bool Commander::TapSwitch() {
    for (SwitchController* it : Scene::All<SwitchController>()) {
        const vec2 spot = OnScreen(it->object->Position());
        if (it->CurrentState() != SwitchController::State::Active || !IsFree(spot)) continue;
        const int left = it->TapCount();
        for (int taps = 0; taps < left; ++taps) {
            hands.Tap(spot);
            hands.Frames(10);
        }
        if (it->TapCount() < left) return true;
    }
    return false;
}

bool Commander::PickUp() {
    for (const ItemController* item : ItemController::enabledItems.All()) {
        const vec2 spot = OnScreen(item->object->Position());
        if (!item->canPickUp || item->isShrinking || !IsFree(spot)) continue;
        hands.Tap(spot);
        return true;
    }
    return false;
}

float Commander::Seconds() const { return began > 0 ? Time::RealNow() - began : 0; }

// ---- touches

bool Commander::Tap(Object* object) {
    if (!object->ActiveWithParents()) return false;
    const vec2 spot = Seeing::Middle(*object);
    const Object* front = Seeing::Front(spot);
    if (!front || (front != object && !front->IsBelow(object) && !object->IsBelow(front))) return false;
    hands.Tap(spot);
    return true;
}

bool Commander::Drag(Object* from, vec3 place) {
    return IsFree(OnScreen(place)) && Drag(Seeing::Middle(*from), OnScreen(place));
}

bool Commander::Drag(vec2 from, vec2 to) {
    hands.DragTo(from, to, 6);
    hands.Frames(3);
    hands.Release();
    return true;
}
