#include "BattleBot.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>
#include <stdexcept>

#include <fmt/format.h>

#include "GameQuery.h"
#include "Habits.h"
#include "ScenarioPlayer.h"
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
constexpr float MAX_OPENING_SECONDS = 120, VICTORY_SECONDS = 6;
constexpr float STANDSTILL_SECONDS = 20;
constexpr int MAX_HAND_SECONDS = 8;           // in this time the hand of a tutorial shows a whole drag
constexpr float INJURED_HEALTH_RATIO = 0.6f;  // with less health, a unit is healed
constexpr float WEAK_HEALTH_RATIO = 0.5f;     // with less health, the champion heals a unit by buying a level for it
constexpr int TAPS_ON_BOSS = 4;
constexpr float MARGIN_OUTSIDE_RING = 3;
constexpr int FAVOURITE_COUNT = 2, FAVOURITE_HEALER_COUNT = 1;
constexpr float GUARD_RADIUS_SHARE = 0.5f;       // of the radius around the Summoner in which units can be moved
constexpr float WARRIOR_NEAR_ENEMY_RADIUS = 15;  // a warrior at this distance is already near the enemy
/// With less mana the champion buys no levels for healthy units, and saves for new ones.
constexpr int MANA_RESERVE = 36;
constexpr int MIN_ENEMIES_FOR_SKILL = 3;

/// The champion's favourite classes for his deck, the best first.
constexpr auto CHAMPION_CLASSES = [] {
    using enum PlayerClassType;
    return std::array{Berserker, Knight, Cleric, Hunter, Magician, Assassin, Archer, Rogue};
}();

vec2 ScreenPosition(vec3 position) {
    const Camera* camera = Camera::Main();
    return camera ? vec2(camera->WorldToScreen(position)) : vec2(-1);
}

/// Whether a touch at this pixel reaches the battlefield and not the interface.
bool ReachesBattlefield(vec2 pixel) {
    return pixel.x > 0 && pixel.y > 0 && pixel.x < static_cast<float>(Screen::Width()) &&
           pixel.y < static_cast<float>(Screen::Height()) && !BattleFingers::UiCamRaycastHitObj(pixel);
}

vec3 SummonerPosition() { return SummonerController::summoner->object->Position(); }

/// Returns the class that a card shows on the screen where the player chooses his deck.
PlayerClassType ClassOnCard(const Ref<Object>& card) {
    const std::string& spriteName = card->Child("Sprite")->Get<UISprite>()->spriteName;
    return FromText<PlayerClassType>(spriteName.substr(spriteName.find('_') + 1)).value_or(PlayerClassType::Summoner);
}

/// Whether the class is a warrior. The warrior is the first class of each tier.
bool IsWarrior(PlayerClassType classType) {
    int tierIndex = 0;  // not needed here
    const MainController::Tier* tier = MainController::GetTier(classType, tierIndex);
    return tier && tier->front() == classType;
}

/// Returns the active enemies, sorted by their distance to the Summoner.
Enemies EnemiesByDistance() {
    Enemies enemies = EnemyController::activeEnemies.List();
    std::ranges::sort(enemies, {}, [](EnemyController* enemy) {
        return glm::distance(enemy->object->Position(), SummonerPosition());
    });
    return enemies;
}

/// Counts the enemies that a spell on this one would hit. Leaves out those near its edge, who may walk out of it.
int CountEnemiesAround(const EnemyController* centerEnemy, const Enemies& enemies, float radius) {
    return static_cast<int>(std::ranges::count_if(enemies, [&](const EnemyController* enemy) {
        return PlayerController::TargetIsInRange(enemy->object->Position(), centerEnemy->object->Position(),
                                                 radius * 0.8f);
    }));
}

/// Whether the player can order the unit to move: it is alive and has no such order yet, and the Summoner stands still.
bool CanBeMoved(const PlayerController* unit) {
    return !unit->IsDead() && !unit->IsMovingAway() && !unit->GetQueue() &&
           !SummonerController::summoner->IsWalkingWithSummoner();
}

/// Whether the tutorial points at a unit, and the battle waits until the player buys its next level.
bool TutorialWaitsForLevel() { return Tut1Controller::TutIsOpen(Tut1Type::PointAtAvailableUnit); }
/// Whether the tutorial waits until the player picks up the mana for that level.
bool TutorialWaitsForEther() { return Tut1Controller::TutIsOpen(Tut1Type::PointAtEther); }

std::string PositionText(const Object* object) {
    const vec3 position = object->Position();
    return fmt::format("{:.0f} {:.0f}", position.x, position.z);
}
/// Returns a text that tells why the Summoner does not walk on from this point of her path.
std::string WhySummonerWaits(const std::string& pointName) {
    const SceneInfoData::SceneInfo& stage = SceneInfoController::ActiveSceneInfo();
    const PathPoint* point = Helper::FindByMember(stage.pathPoints, &PathPoint::name, pointName);
    if (!point) return "the stage has no such point";
    std::string description = "the Summoner waits at \"" + pointName + "\"";
    const auto describeTrigger = [](const std::string& trigger) {
        return Helper::Contains(PathPointController::FiredTriggers(), trigger) ? " has fired" : " never fired";
    };
    for (const std::string& trigger : point->stayInBattleCond.triggers)
        description += "; the trigger \"" + trigger + "\"" + describeTrigger(trigger);
    for (const std::string& groupName : point->stayInBattleCond.affectedEnemySpawns) {
        if (Helper::Contains(GameController::deadEnemySpawnRegistry(), groupName)) continue;
        bool isAlive = false;
        for (const EnemyController* enemy : EnemyController::enabledEnemies.All())
            isAlive = isAlive || (enemy->AssignedEnemySpawn() && enemy->AssignedEnemySpawn()->name == groupName);
        const auto group = SceneInfoController::GetEnemySpawn(groupName);
        description += "; the group \"" + groupName + "\" ";
        if (isAlive)
            description += "is still alive";
        else if (group && !group->assignedTriggerName.empty())
            description += "never came: its trigger \"" + group->assignedTriggerName + "\"" +
                           describeTrigger(group->assignedTriggerName);
        else
            description += "never came";
    }
    return description;
}
}  // namespace

BattleBot::Character BattleBot::ParsePlayerType(std::string typeName) {
    const std::string givenName = typeName;
    if (!typeName.empty()) typeName[0] = static_cast<char>(std::toupper(typeName[0]));
    if (const auto character = FromText<Character>(typeName)) return *character;
    throw std::runtime_error("no player is called \"" + givenName + "\"; `playtest` without options lists all players");
}

BattleBot::BattleBot(ScenarioPlayer& game, Character playerType, int seed,
                     std::optional<PlayerClassType> favouriteClass)
    : game(game),
      playerType(playerType),
      habits(Habits::Of(playerType)),
      favouriteClass(favouriteClass),
      random(static_cast<unsigned>(seed)) {}

/// Plays the battle from the loading of its stage to its end, or for this time.
BattleBot::Outcome BattleBot::Play(float maxSeconds) {
    StartBattle();
    startTime = Time::RealNow();
    while (GameController::IsActive() && GameController::GameState() < State::End && ElapsedSeconds() < maxSeconds)
        MakeNextMove();
    outcome.seconds = ElapsedSeconds();
    outcome.isOver = GameController::IsActive() && GameController::GameState() == State::End;
    if (const auto* summoner = SummonerController::Get()) {
        outcome.isWon = outcome.isOver && !summoner->IsDead() && summoner->CurrentHealth() > 0;
        outcome.mana = SummonerController::Mana();
        outcome.experience = SummonerController::EXP();
    }
    if (const auto* endless = EndlessModeHandler::Instance())
        outcome.notes.push_back(fmt::format("wave {}, score {}", endless->WaveCount() + 1, endless->TotalScore()));
    if (!outcome.isWon) outcome.notes.push_back("at last: " + lastState);
    if (!outcome.isOver) outcome.notes.push_back(WhySummonerWaits(outcome.LastPoint()));
    // The last stars are only counted during the victory animation.
    for (float waitedSeconds = 0; outcome.isOver && waitedSeconds < VICTORY_SECONDS; waitedSeconds += 1) {
        game.Wait(1);
        outcome.stars = std::max(outcome.stars, GameController::StarScores());
    }
    // Counts the units of each class: "2 Knight, 1 Archer".
    for (std::size_t i = 0; i < summonedClasses.size();) {
        const std::string className = summonedClasses[i];
        const auto count = std::erase(summonedClasses, className);
        outcome.summonedUnits += fmt::format("{}{} {}", outcome.summonedUnits.empty() ? "" : ", ", count, className);
    }
    return outcome;
}

// ---- before the fight

/// Skips the introduction, chooses the deck, places the first units and presses the start button.
void BattleBot::StartBattle() {
    for (float waitedSeconds = 0; GameController::GameState() < State::Ready; waitedSeconds += 0.5f) {
        if (waitedSeconds > MAX_OPENING_SECONDS)
            throw std::runtime_error("the battle does not start: its state is still " +
                                     ToText(GameController::GameState()));
        if (!ChooseDeck() && GameController::GameLoaded()) game.Tap(vec2(Screen::Width(), Screen::Height()) / 2.0f);
        game.Wait(0.5f);
    }
    game.Wait(2.5f);
    for (int attempt = 0; GameController::GameState() == State::Ready; ++attempt) {
        if (attempt > 60) throw std::runtime_error("the start button does not start the battle");
        game.Wait(1);
        // Summon as many units as possible before the start. If there is none after some time, the stage allows none.
        if (CloseMessage() || SummonUnit() || (PlayerController::enabledFollowers.Empty() && attempt < 10)) continue;
        // If the start button is covered, a tap on the battlefield may close what covers it.
        Object* startButton = GameQuery::FindObject("Container/Start");
        if (!startButton || !Tap(startButton)) game.Tap(vec2(Screen::Width() / 2.0f, Screen::Height() * 0.7f));
    }
}

/// Closes a message that interrupts the battle, such as a new card or an explanation.
bool BattleBot::CloseMessage() {
    if (!GameController::GameIsPaused() && !GameController::SkipCharAction()) return false;
    for (const char* button : {"Okay", "Touch", "Right", "Close"})
        if (Object* object = GameQuery::FindObject(button); object && Tap(object)) return true;
    return false;
}

/// Taps cards until the deck is full. The child takes them in random order, the champion takes his favourites first,
/// and all others begin with a warrior. Returns false if the screen for this is not open.
bool BattleBot::ChooseDeck() {
    const UiUnitSelectionController* deckScreen = UiUnitSelectionController::unitSelectUi;
    if (GameController::GameState() != State::Prepare || !deckScreen ||
        deckScreen->CurState() != UiUnitSelectionController::State::Show)
        return false;
    const Object* grid = GameQuery::FindObject("CardGrid");
    if (!grid) return false;
    std::vector<Ref<Object>> cards;
    for (Object* card : grid->Children())  // leaves out cards that are for sale or locked
        if (!card->Child("Buy")->Active() && !card->Child("Seal")->Active()) cards.emplace_back(card);
    std::ranges::shuffle(cards, random);
    if (playerType == Character::Champion)
        std::ranges::sort(cards, {},
                          [](const auto& card) { return std::ranges::find(CHAMPION_CLASSES, ClassOnCard(card)); });
    else if (playerType != Character::Child)
        if (const auto warriorCard = std::ranges::find_if(cards, IsWarrior, ClassOnCard); warriorCard != cards.end())
            std::swap(*warriorCard, cards.front());
    if (favouriteClass) {
        const auto card = std::ranges::find(cards, *favouriteClass, ClassOnCard);
        if (card == cards.end())
            throw std::runtime_error("the deck cannot contain the favourite class " + ToText(*favouriteClass));
        std::swap(*card, cards.front());
    }
    for (const Ref<Object>& card : cards) {
        if (deckScreen->HasEnoughFollowers()) break;
        if (favouriteClass && card) ScrollTo(card.Get());  // not all rows fit on the screen
        // The screen ignores touches while it slides in.
        const std::size_t chosenBefore = deckScreen->AllowedFollowers().size();
        for (int attempt = 0; attempt < 5 && card && deckScreen->AllowedFollowers().size() == chosenBefore && Tap(card);
             ++attempt)
            game.Wait(0.5f);
    }
    if (Object* continueButton = GameQuery::FindObject("Continue Anchor/Continue")) Tap(continueButton);
    return true;
}

/// Drags the cards until this one is near the middle of the screen.
void BattleBot::ScrollTo(const Object* card) {
    constexpr int MAX_DRAGS = 4;
    const float screenMiddle = static_cast<float>(Screen::Height()) / 2;
    for (int drags = 0; drags < MAX_DRAGS; ++drags) {
        const vec2 cardPosition = GameQuery::ScreenCenter(*card);
        const float distance = std::clamp(screenMiddle - cardPosition.y, -screenMiddle / 2, screenMiddle / 2);
        if (std::abs(distance) < screenMiddle / 3) return;
        Drag(vec2(cardPosition.x, screenMiddle), vec2(cardPosition.x, screenMiddle + distance));
        game.Wait(0.5f);
    }
}

// ---- the fight

/// Does the first thing that is useful at the moment, then waits as long as a player of this kind would.
void BattleBot::MakeNextMove() {
    if (GameController::GameIsPaused() || GameController::SkipCharAction()) {
        CloseMessage();
        return Wait(0.5f);
    }
    if (playerType == Character::Statue) return Wait(1);
    // Even players who ignore items pick up the mana for which a tutorial waits.
    const bool hasActed = ((habits.tapsBossesAndItems || TutorialWaitsForEther()) && (TapBoss() || PickUpItem())) ||
                          ImitateTutorialHand() || (habits.movesUnits && LeaveAttackRing()) ||
                          (habits.tapsSwitches && TapSwitch()) || (habits.castsSkills && UseSkills()) || SpendMana();
    if (!hasActed && habits.movesUnits) GuardSummoner();
    Wait(playerType == Character::Child ? 1.5f : 0.7f);
}

/// Lets the battle go on. Returns early when it has ended.
void BattleBot::Wait(float seconds) {
    for (int framesLeft = static_cast<int>(seconds * ScenarioPlayer::FRAMES_PER_SECOND); framesLeft > 0;
         framesLeft -= 10) {
        game.RunFrames(10);
        RecordTimeOnPath();
        if (!GameController::IsActive() || GameController::GameState() >= State::End) return;
    }
    NoteStandstill();
}

/// Adds the time since the last call to the current section of the path, as time for walking or for fighting.
void BattleBot::RecordTimeOnPath() {
    const auto point = SummonerController::CurPathPoint();
    if (!point) return;
    if (outcome.pathSections.empty() || outcome.pathSections.back().point != point->name)
        outcome.pathSections.push_back({point->name});
    const float newSeconds = ElapsedSeconds() - recordedSeconds;
    recordedSeconds += newSeconds;
    (SummonerController::IsEngaged() ? outcome.pathSections.back().fightingSeconds
                                     : outcome.pathSections.back().walkingSeconds) += newSeconds;
}

/// Notes the state of all characters if none has moved, attacked or lost health for a while.
void BattleBot::NoteStandstill() {
    std::string state;
    const auto addCharacter = [&state](const char* prefix, const auto* character, const std::string& name,
                                       const std::string& characterState, int health) {
        state += fmt::format("{}{}{} {} at {}, health {}", state.empty() ? "" : "; ", prefix, name, characterState,
                             PositionText(character->object), health);
    };
    for (const PlayerController* unit : PlayerController::EnabledPlayers())
        addCharacter("", unit, unit->ClassName(), ToText(unit->CurrentState()), unit->CurrentHealth());
    for (const EnemyController* enemy : EnemyController::enabledEnemies.All()) {
        const EnemySpawn* group = enemy->AssignedEnemySpawn();
        addCharacter("enemy ", enemy, ToText(enemy->classType) + " of \"" + (group ? group->name : "") + "\"",
                     ToText(enemy->CurrentState()), enemy->enemyDetail.health);
    }
    if (EnemyController::enabledEnemies.Empty()) state += "; no enemies";
    if (state != lastState) {
        lastState = state;
        lastChangeSeconds = ElapsedSeconds();
        isStandstillNoted = false;
    } else if (ElapsedSeconds() - lastChangeSeconds >= STANDSTILL_SECONDS && !isStandstillNoted) {
        isStandstillNoted = true;
        // The playtest of the whole game finds this note by its first words.
        outcome.notes.push_back(fmt::format("nothing moves from {:.0f} s on: {}", lastChangeSeconds, state));
    }
}

/// Imitates the drag that a tutorial hand shows. The battle waits for it.
bool BattleBot::ImitateTutorialHand() {
    bool hasSeenHandRaised = false;  // otherwise only the end of a drag would be imitated
    std::optional<vec2> from;
    vec2 to{0};
    for (int frame = 0; frame < MAX_HAND_SECONDS * ScenarioPlayer::FRAMES_PER_SECOND; ++frame) {
        const Object* touchMark = GameQuery::FindObject("Tut0/Dot");
        if (!touchMark || !touchMark->ActiveWithParents()) return false;
        const bool isPressed = touchMark->LocalScale().x > 1;  // the dot under the hand grows while the hand presses
        if (from && !isPressed) return Drag(*from, to);
        if (isPressed && hasSeenHandRaised) {
            to = GameQuery::ScreenCenter(*touchMark);
            if (!from) from = to;
        }
        hasSeenHandRaised = hasSeenHandRaised || !isPressed;
        game.RunFrames(1);
    }
    return false;
}

// ---- actions

/// Summons a unit, or buys a level for a unit or for the Summoner. How to decide depends on the kind of player.
bool BattleBot::SpendMana() {
    if (NeedsFavourite()) return SummonUnit();
    if (playerType == Character::Champion && !TutorialWaitsForLevel()) {
        // A new level also heals the unit, so he saves it for injured ones.
        if (LevelUpUnit(WEAK_HEALTH_RATIO) || SummonUnit() || LevelUpSummoner()) return true;
        return SummonerController::Mana() >= MANA_RESERVE && LevelUpUnit();
    }
    // Players often miss the sign that a unit can gain a level: half of the time, the child three times out of four.
    // They never miss it when the tutorial points at it.
    const bool noticesLevelSign =
        (random() % 4 < (playerType == Character::Child ? 1 : 2) && habits.buysUnitLevels) || TutorialWaitsForLevel();
    return (noticesLevelSign && LevelUpUnit()) || (habits.maxSummons > 1 && LevelUpSummoner()) || SummonUnit();
}

/// Drags the card of a unit onto the battlefield. Returns true if the unit was summoned.
bool BattleBot::SummonUnit() {
    if (!SummonerController::HaveSlotsToSummon() || SummonerController::IsSummoning()) return false;
    if (summonedClasses.size() >= habits.maxSummons || ElapsedSeconds() > habits.summoningSeconds) return false;
    const SummonCard* card = ChooseCard();
    const std::optional<vec3> position = card ? ChooseSummonPosition() : std::nullopt;
    if (!position) return false;

    const std::string className = ToText(card->AssignedClass());
    const int manaBefore = SummonerController::Mana();
    if (!Drag(card->object, *position)) return false;
    game.Wait(0.5f);
    const bool isSummoned = SummonerController::Mana() < manaBefore;
    if (isSummoned) summonedClasses.push_back(className);
    return isSummoned;
}

/// Returns the card of the unit to summon. The child takes any card that lights up, the friend balances warriors and
/// others, and the champion also considers the enemies' weaknesses. Returns null if no unit can be summoned, or if the
/// mana is saved for the favourite. If the cards are hidden, taps the book that shows them, and returns null, too.
SummonCard* BattleBot::ChooseCard() {
    std::vector<SummonCard*> cards = SummonCardsPanel::ActiveCards(SpellBookState::ShowSummonCards);
    std::erase_if(cards, [](SummonCard* card) {
        return !card->object->ActiveWithParents() || card->IsUpgradeCard() ||
               !SummonCardsPanel::CanSummonFollower(card->AssignedClass());
    });
    if (cards.empty()) {
        if (SpellBookPage::CurSpellBookState() == SpellBookState::Close)
            if (Object* book = GameQuery::FindObject("Holder/Book")) Tap(book);
        return nullptr;
    }
    std::ranges::shuffle(cards, random);
    if (NeedsFavourite()) {
        const auto favouriteCard = std::ranges::find_if(
            cards, [this](const SummonCard* card) { return card->AssignedClass() == *favouriteClass; });
        if (favouriteCard != cards.end()) return *favouriteCard;
        if (!PlayerController::enabledFollowers.Empty()) return nullptr;  // but never leave the Summoner without units
    }
    if (playerType == Character::Child) return cards.front();
    return *std::ranges::max_element(cards, {}, [this](SummonCard* card) { return RateUnit(card->AssignedClass()); });
}

/// Returns where to put a new unit: before a fight on any free slot, in a fight near the Summoner. All players but the
/// child choose the side that the enemy is on.
std::optional<vec3> BattleBot::ChooseSummonPosition() {
    if (!SummonerController::IsEngaged()) {
        std::vector<SummonSlot*> freeSlots;
        for (const auto& slot : SummonerController::GetSummonSlots())
            if (!slot->isTaken) freeSlots.push_back(slot.get());
        if (freeSlots.empty()) return {};
        return freeSlots[random() % freeSlots.size()]->transform->Position();
    }
    const auto randomShare = [this] { return static_cast<float>(random() % 200) / 100 - 1; };  // from -1 to 1
    const float maxDistance = SummonerController::MoveRangeRadius() * 0.5f;
    const Enemies enemies = EnemiesByDistance();
    const float enemySide =
        !enemies.empty() && enemies.front()->object->Position().x < SummonerPosition().x ? -1.0f : 1.0f;
    const float sideways = playerType == Character::Child ? randomShare() : enemySide;
    return SummonerPosition() + vec3(sideways * maxDistance, 0, randomShare() * maxDistance * 0.5f);
}

/// Whether more units of the favourite class should be summoned, and there is room for one.
bool BattleBot::NeedsFavourite() const {
    if (!favouriteClass || !SceneInfoController::ActiveSceneInfo().UnitIsAllowedToSummon(*favouriteClass) ||
        !SceneInfoController::ClassUnlocked(*favouriteClass) || !SummonerController::HaveSlotsToSummon())
        return false;
    int favouriteCount = 0;
    bool isHealer = false;
    for (const PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->classType != *favouriteClass) continue;
        ++favouriteCount;
        isHealer = unit->HealSkill();
    }
    return favouriteCount < (isHealer ? FAVOURITE_HEALER_COUNT : FAVOURITE_COUNT);
}

/// Returns how useful another unit of this class would be: the higher, the better.
float BattleBot::RateUnit(PlayerClassType classType) const {
    const std::vector<PlayerController*> availableUnits = PlayerController::GetDisabledFollowers(classType);
    if (availableUnits.empty()) return std::numeric_limits<float>::lowest();
    PlayerController* unit = availableUnits.front();
    int warriorCount = 0, otherCount = 0;
    bool hasHealer = false;
    for (const PlayerController* follower : PlayerController::enabledFollowers.All()) {
        ++(follower->unitCategory == UnitCategory::Warrior ? warriorCount : otherCount);
        hasHealer = hasHealer || follower->HealSkill();
    }
    const bool isWarrior = unit->unitCategory == UnitCategory::Warrior, needsWarrior = warriorCount <= otherCount;
    float rating = isWarrior == needsWarrior ? 10.0f : 0.0f;
    if (unit->HealSkill() && hasHealer) rating -= 20;  // a second healer keeps units alive but wins no fights
    if (playerType != Character::Champion) return rating;

    // The champion prefers classes of which there are few, and those against which the enemies have little defence.
    for (const PlayerController* follower : PlayerController::enabledFollowers.All())
        rating -= follower->classType == classType ? 4 : 0;
    const Enemies enemies = EnemiesByDistance();
    for (EnemyController* enemy : enemies) {
        CharacterDetail& enemyStats = enemy->enemyDetail;
        const float defense = unit->combatType == CombatType::Magic ? enemyStats.MagDefense() : enemyStats.Defense();
        rating -= defense * 10 / static_cast<float>(enemies.size());
    }
    return rating;
}

/// Buys the Summoner's next level by dragging its card onto her.
bool BattleBot::LevelUpSummoner() {
    SummonCard* card = SummonCardsPanel::UpgradeCard();
    if (!card || !card->object->ActiveWithParents() || !SummonerController::CanUpgrade()) return false;
    const int manaBefore = SummonerController::Mana();
    if (!Drag(card->object, SummonerPosition())) return false;
    const bool hasBoughtLevel = SummonerController::Mana() < manaBefore;
    outcome.boughtLevels += hasBoughtLevel;
    return hasBoughtLevel;
}

/// Buys a level for the first unit whose share of health is below this one: taps the unit, and drags up the card that
/// appears. Returns true as soon as a unit was tapped, even if the level was not bought.
bool BattleBot::LevelUpUnit(float maxHealthRatio) {
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->HealthRatio() >= maxHealthRatio) continue;
        const LevelUp* nextLevel = unit->GetLevelUpSetting(unit->Level() + 1);
        if (!nextLevel || !unit->CanUpgrade() || unit->IsDead()) continue;
        if (SummonerController::Mana() < PlayerController::ManaRequiredForLevelUp(*nextLevel, unit)) continue;
        const vec2 bodyPosition = GameQuery::ScreenCenter(*unit->object);
        if (!ReachesBattlefield(bodyPosition)) continue;
        game.Tap(bodyPosition);
        game.Wait(1);
        Object* card = GameQuery::FindObject("Upgrade/Card");
        if (!card || !UiInfoBarController::IsUpgradeBtn(card) || !card->ActiveWithParents()) return true;
        const vec2 cardPosition = GameQuery::ScreenCenter(*card);
        const int manaBefore = SummonerController::Mana();
        Drag(cardPosition, {cardPosition.x, static_cast<float>(Screen::Height()) * 0.5f});
        outcome.boughtLevels += SummonerController::Mana() < manaBefore;
        return true;
    }
    return false;
}

/// Heals the weakest unit if it is injured, or else attacks a crowd of enemies with one of the Summoner's skills.
bool BattleBot::UseSkills() {
    if (const Skill* heal = SummonerController::GetSkillByType(Skill::Type::Heal)) {
        PlayerController* weakestUnit = PlayerController::LowestHpEnabledPlayer();
        if (weakestUnit && weakestUnit->HealthRatio() < INJURED_HEALTH_RATIO &&
            CastSkill(*heal, weakestUnit->object->Position()))
            return true;
    }
    const Enemies enemies = EnemiesByDistance();
    if (enemies.size() < MIN_ENEMIES_FOR_SKILL) return false;
    for (const Skill::Type type : {Skill::Type::AoE, Skill::Type::Trap}) {
        const Skill* skill = SummonerController::GetSkillByType(type);
        if (!skill) continue;
        const EnemyController* target = enemies[1];  // has others before and behind him
        if (playerType == Character::Champion) {
            const auto countHitEnemies = [&](const EnemyController* enemy) {
                return CountEnemiesAround(enemy, enemies, skill->effectRadius);
            };
            target = *std::ranges::max_element(enemies, {}, countHitEnemies);
            if (countHitEnemies(target) < MIN_ENEMIES_FOR_SKILL) continue;
        }
        if (CastSkill(*skill, target->object->Position())) return true;
    }
    return false;
}

/// Drags the skill's button to this position, if the skill is ready and the position is well within its range. Returns
/// true if the skill was cast.
bool BattleBot::CastSkill(const Skill& skill, vec3 position) {
    const SkillBtn* button = UiGameController::GetSkillBtn(UiGameComponentController::ButtonOf(skill.type));
    if (!button || button->state != SkillBtn::State::Ready || skill.coolDownTimer > 0 || skill.activeTimer > 0 ||
        SummonerController::Mana() < skill.manaCost ||
        !PlayerController::TargetIsInRange(position, SummonerPosition(), skill.spellCastRadius * 0.9f))
        return false;
    if (!Drag(button->component->object, position)) return false;
    game.Wait(0.5f);
    const bool isCast = skill.coolDownTimer > 0 || skill.activeTimer > 0;
    outcome.castSkills += isCast;
    return isCast;
}

/// Drags the unit to this position. Returns true if it obeys.
bool BattleBot::MoveUnit(PlayerController* unit, vec3 position) {
    if (!Drag(unit->object, position)) return false;
    const bool isMoving = unit->IsMovingAway() || unit->GetQueue();
    outcome.movedUnits += isMoving;
    return isMoving;
}

/// If an enemy comes close to the Summoner, sends an idle warrior between the two.
bool BattleBot::GuardSummoner() {
    const Enemies enemies = EnemiesByDistance();
    if (enemies.empty() || !SummonerController::IsEngaged()) return false;
    const vec3 enemyPosition = enemies.front()->object->Position();
    if (!PlayerController::TargetIsInRange(enemyPosition, SummonerPosition(),
                                           SummonerController::MoveRangeRadius() * GUARD_RADIUS_SHARE))
        return false;
    for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
        if (unit->unitCategory != UnitCategory::Warrior || !CanBeMoved(unit) || unit->IsBattling()) continue;
        if (unit->ManuallyMoved() ||
            PlayerController::TargetIsInRange(unit->object->Position(), enemyPosition, WARRIOR_NEAR_ENEMY_RADIUS))
            continue;
        return MoveUnit(unit, (enemyPosition + SummonerPosition()) / 2.0f);
    }
    return false;
}

/// Taps a boss above whom a finger icon is shown. The taps cancel his spell.
bool BattleBot::TapBoss() {
    for (const TapHereIndicator* tapSign : Scene::All<TapHereIndicator>()) {
        const Object* owner = tapSign->object->Parent();
        const auto* enemy = owner ? owner->Get<EnemyController>() : nullptr;
        if (!enemy || !enemy->IsBoss()) continue;
        const vec2 position = ScreenPosition(tapSign->object->Position());
        for (int taps = 0; taps < TAPS_ON_BOSS; ++taps) {
            game.Tap(position);
            game.RunFrames(6);
        }
        return true;
    }
    return false;
}

/// Moves a unit out of a ring that announces an attack: up or down, because the ring is a flat ellipse, and this is
/// usually the shortest way out. All players but the champion overlook rings half of the time.
bool BattleBot::LeaveAttackRing() {
    if (playerType != Character::Champion && random() % 2 == 0) return false;
    std::vector<Ref<VectorScaleTween>> rings;  // `Ref`s, because a ring may end while a unit is being moved
    for (VectorScaleTween* ring : Scene::All<VectorScaleTween>()) rings.emplace_back(ring);
    for (const Ref<VectorScaleTween>& ring : rings) {
        if (!ring) continue;
        const vec3 ringCenter = ring->object->Position();
        const float radius = ring->Radius();
        for (PlayerController* unit : PlayerController::enabledFollowers.All()) {
            const vec3 unitPosition = unit->object->Position();
            if (!CanBeMoved(unit) || !PlayerController::TargetIsInRange(unitPosition, ringCenter, radius)) continue;
            const float offsetZ =
                (radius * Const::IsoPercentage + MARGIN_OUTSIDE_RING) * (unitPosition.z < ringCenter.z ? -1.0f : 1.0f);
            vec3 position(unitPosition.x, unitPosition.y, ringCenter.z + offsetZ);
            if (!SummonerController::InMoveRange(position)) position.z = ringCenter.z - offsetZ;
            if (MoveUnit(unit, position)) return true;
        }
    }
    return false;
}

/// Taps a switch on the battlefield, such as a gong or a lantern, as often as it takes to switch it.
bool BattleBot::TapSwitch() {
    for (SwitchController* switchObject : Scene::All<SwitchController>()) {
        const vec2 position = ScreenPosition(switchObject->object->Position());
        if (switchObject->CurrentState() != SwitchController::State::Active || !ReachesBattlefield(position)) continue;
        const int tapsNeeded = switchObject->TapCount();
        for (int taps = 0; taps < tapsNeeded; ++taps) {
            game.Tap(position);
            game.RunFrames(10);
        }
        if (switchObject->TapCount() < tapsNeeded) return true;
    }
    return false;
}

bool BattleBot::PickUpItem() {
    for (const ItemController* item : ItemController::enabledItems.All()) {
        const vec2 position = ScreenPosition(item->object->Position());
        if (!item->canPickUp || item->isShrinking || !ReachesBattlefield(position)) continue;
        game.Tap(position);
        return true;
    }
    return false;
}

float BattleBot::ElapsedSeconds() const { return startTime > 0 ? Time::RealNow() - startTime : 0; }

// ---- touches

/// Taps the middle of the object. Returns false if another object covers it.
bool BattleBot::Tap(Object* object) {
    if (!object->ActiveWithParents()) return false;
    const vec2 position = GameQuery::ScreenCenter(*object);
    const Object* frontObject = GameQuery::ObjectAt(position);
    if (!frontObject || (frontObject != object && !frontObject->IsBelow(object) && !object->IsBelow(frontObject)))
        return false;
    game.Tap(position);
    return true;
}

/// Drags the object to a position on the battlefield. Returns false if the interface covers this position.
bool BattleBot::Drag(Object* from, vec3 position) {
    return ReachesBattlefield(ScreenPosition(position)) &&
           Drag(GameQuery::ScreenCenter(*from), ScreenPosition(position));
}

bool BattleBot::Drag(vec2 from, vec2 to) {
    game.DragTo(from, to, 6);
    game.RunFrames(3);
    game.Release();
    return true;
}
