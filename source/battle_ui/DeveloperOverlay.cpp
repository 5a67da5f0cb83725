#include "battle_ui/DeveloperOverlay.h"

#include <array>
#include <charconv>

#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiGame_ExpBarController.h"
#include "battle_ui/UiSpellBookController.h"
#include "battlefield/GameController.h"
#include "battlefield/GameTime.h"
#include "battlefield/PathPointController.h"
#include "core/AddMaths.h"
#include "core/DevManager.h"
#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Overlay.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/interface/UIPanel.h"
#include "engine/interface/UISprite.h"
#include "records/PathPoint.h"
#include "records/StageSpawns.h"
#include "units/SummonSlot.h"
#include "units/SummonerController.h"
#include "units/UnitController.h"

DESCRIBED_BEHAVIOUR(DeveloperOverlay);

namespace {
constexpr vec2 LEFT_ALIGNED{0, 0.5f};
constexpr Color GREEN{0, 1, 0, 1};
constexpr vec2 STATUS_BOX_SIZE{200, 120};
constexpr float SIDE_MARGIN = 5, TOP_MARGIN = 60, GAP = 5;
constexpr int COLUMN_COUNT = 6;

float ScreenWidth() { return static_cast<float>(Screen::Width()); }
float ScreenHeight() { return static_cast<float>(Screen::Height()); }
/// Returns the width of one of the columns in which the stats of the units stand side by side.
float ColumnWidth() { return (ScreenWidth() - 2 * SIDE_MARGIN - 2 * GAP) / COLUMN_COUNT; }

/// Draws a number that can be edited. Calls `setValue` when a new number has been typed.
template <class Set>
void NumberField(const Rect& rect, float value, Set setValue) {
    std::string text = fmt::format("{}", value);
    const bool hasTyped = Overlay::Field(rect, text);
    if (!hasTyped) return;
    float typedNumber = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), typedNumber);
    if (error == std::errc() && end == text.data() + text.size()) setValue(typedNumber);
}

/// Draws a text box above a character's head.
void DrawStatusBox(const Object* character, float heightAbove, const std::string& text) {
    const vec3 screenPosition = AddMaths::To2dPos(character->Position() + vec3(0, 0, heightAbove));
    Overlay::Box({screenPosition.x - STATUS_BOX_SIZE.x / 2, screenPosition.y - STATUS_BOX_SIZE.y, STATUS_BOX_SIZE.x,
                  STATUS_BOX_SIZE.y},
                 text, Overlay::RED);
}

// ---- stats pages of a unit

struct Stat {
    const char* label;
    std::string (*value)(PlayerController& unit);
};
template <class T>
std::string Show(const T& value) {
    return fmt::format("{}", value);
}
std::string Show(const ValueRange& value) { return value.Text(); }
// DETAIL_STAT shows a value of the unit's CharacterDetail, UNIT_STAT a value of the unit itself.
#define DETAIL_STAT(label, stat)                                                        \
    Stat {                                                                              \
        label, [](PlayerController& unit) { return Show(unit.characterDetail.stat()); } \
    }
#define UNIT_STAT(label, value)                                        \
    Stat {                                                             \
        label, [](PlayerController& unit) { return Show(unit.value); } \
    }

/// Returns how many enemies the unit is holding back now, and how many it can hold back at most.
std::string EnemiesHeldText(const PlayerController& unit, const char* separator) {
    return fmt::format("{}{}{}", unit.HandlingEnemies().Count(), separator, unit.tankability);
}

const std::array<std::vector<Stat>, 3> STAT_PAGES{{
    {UNIT_STAT("Name: ", object->name),
     DETAIL_STAT("\nMana: ", Mana),
     {"\nTank: ", [](PlayerController& unit) { return EnemiesHeldText(unit, " / "); }},
     {"\nAttack Type: ", [](PlayerController& unit) { return ToText(unit.attackType); }},
     UNIT_STAT("\nAttack Radius: ", AttackRadius()),
     DETAIL_STAT("\nAttack Damage Range: ", AttackValueRange),
     DETAIL_STAT("\nAttack Speed: ", AttackSpeed),
     DETAIL_STAT("\nAccuracy: ", Accuracy),
     UNIT_STAT("\nAggro: ", aggroLevel),
     DETAIL_STAT("\nAilment Resistance:", AilmentResistance),
     DETAIL_STAT("\nCool Down Speed: ", CoolDownSpeed),
     DETAIL_STAT("\nCool Down Speed Range:", CoolDownSpeedRange)},
    {UNIT_STAT("Name: ", object->name), UNIT_STAT("\nCurrent Activity: ", CurrentActivity()),
     DETAIL_STAT("\nCritical Damage Rate:", CriticalDamageRate), DETAIL_STAT("\nCritical Rate:", CriticalRate),
     DETAIL_STAT("\nCritical True Damage Rate:", CriticalTrueDamageRate), DETAIL_STAT("\nDefense: ", Defense),
     DETAIL_STAT("\nDouble Accurarcy: ", DoubleAccuracy), UNIT_STAT("\nDash Speed:", dashSpeed),
     DETAIL_STAT("\nEvade Rate: ", EvadeRate), DETAIL_STAT("\nEvade Rate Range: ", EvadeRateRange),
     DETAIL_STAT("\nHealth Regen %:", HealthRegenPercentage), UNIT_STAT("\nLevel: ", Level()),
     DETAIL_STAT("\nLuck: ", Luck)},
    {UNIT_STAT("Name: ", object->name),
     DETAIL_STAT("\nMag Defense:", MagDefense),
     DETAIL_STAT("\nMelee: ", Melee),
     UNIT_STAT("\nMelee Radius:", meleeRadius),
     UNIT_STAT("\nMelee Dash Radius:", meleeDashRadius),
     DETAIL_STAT("\nRange Defense: ", RangeDefense),
     DETAIL_STAT("\nRevive Req:", ReviveRequirement),
     UNIT_STAT("\nSpeed:", speed),
     UNIT_STAT("\nSplash Damage Radius:", splashDamageRadius),
     DETAIL_STAT("\nSplash Damage %:", SplashDamagePercentage),
     {"\nTankability: ", [](PlayerController& unit) { return EnemiesHeldText(unit, "/"); }},
     UNIT_STAT("\nVision Radius:", visionRadius)},
}};
#undef DETAIL_STAT
#undef UNIT_STAT

DeveloperOverlay* FindOverlay() {
    const Object* stage = GameController::StageGo();
    return stage ? stage->Get<DeveloperOverlay>() : nullptr;
}
}  // namespace

// ---- opening and closing

void DeveloperOverlay::SwitchDebugInterfaceOnOff() {
    if (DeveloperOverlay* overlay = FindOverlay()) overlay->Open(!overlay->openDebugInterface);
}
void DeveloperOverlay::Close() {
    if (DeveloperOverlay* overlay = FindOverlay()) overlay->Open(false);
}

/// Places an enemy of this class on the ground below the pointer.
void DeveloperOverlay::CreateEnemy(EnemyClassType classType) {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    auto spawn = std::make_shared<EnemySpawn>();
    spawn->name = "asd";                          // any name will do, because no trigger refers to this enemy
    spawn->spawnMode = EnemySpawnMode::Blockage;  // the enemy stands there and waits for units
    spawn->arrangement = EnemySpawn::Arrangement::Auto;
    spawn->multipleSpawns = {{classType, 1}};
    spawn->assignedSpawnPos = Helper::yZeroed(camera->ScreenToWorld({Input::Pointer(), 0}));
    PathPointController::SpawnEnemyInstant(spawn);
}

/// Opens or closes the overlay. Time stops while it is open.
void DeveloperOverlay::Open(bool isOpen) {
    if (openDebugInterface == isOpen) return;
    openDebugInterface = isOpen;

    // If the battle itself is paused, time stands still anyway, and the overlay must not change that.
    const bool isBattlePaused = GameController::GameIsPaused();
    if (isBattlePaused) return;

    // Pause() and Unpause() only change the speed of time. GameIsPaused() stays false.
    if (isOpen)
        GameController::Pause();
    else
        GameController::gameController->Unpause();
}

void DeveloperOverlay::OnCreated() { Overlay::onDraw.Add(this, &DeveloperOverlay::Draw); }

/// The H key hides the interface of the battle, for screenshots, and shows it again.
void DeveloperOverlay::OnFrame() {
    const bool hasTypedH = Input::Typed().find_first_of("hH") != std::string::npos;
    if (!GameController::GameStarted() || !hasTypedH) return;
    isInterfaceHidden = !isInterfaceHidden;
    const bool isShown = !isInterfaceHidden;
    for (const auto type : {Panel::PanelType::Main, Panel::PanelType::Upgrade, Panel::PanelType::UpgradeInfo})
        if (const Panel* overlay = UiGameController::GetPanel(type)) overlay->panel->Enabled(isShown);
    for (UIPanel* panel : {SummonCardsPanel::PanelComp(), UiGame_ExpBarController::PanelComp()})
        if (panel) panel->Enabled(isShown);
    SummonCardsPanel::ShowSpellBookSprites(isShown);
    UiSpellBookController::ShowSprites(isShown);
}

// ---- drawing

/// Draws the parts of the overlay that are switched on.
void DeveloperOverlay::Draw() {
    if (showSummoningInterface) DrawSlots();
    if (showPathPoints) DrawPathPoints();
    if (openActivityWindow) DebugActivityWindow();
    if (showEnemyStatus) DrawEnemyStatus();
    if (showNPCStatus) DrawNPCStatus();
    if (showUiEditPanel) DrawSkillEditor();
    if (openDebugInterface) DrawControls();
}

void DeveloperOverlay::DrawSlots() {
    for (const auto& slot : SummonerController::GetSummonSlots()) Overlay::Box(slot->screenPos2d, "");
}

void DeveloperOverlay::DrawPathPoints() {
    for (const PathPointController* point : PathPointController::PathPoints()) {
        const vec3 screenPosition = AddMaths::To2dPos(point->object->Position());
        Overlay::Box({screenPosition.x - 50, screenPosition.y - 20, 100, 20},
                     ToText(point->GetPathPointDetail()->pathPointType), Overlay::BLUE);
    }
}

void DeveloperOverlay::DebugActivityWindow() {
    if (!activityWindowRect) activityWindowRect = {10, ScreenHeight() / 2 - 60, ScreenWidth() / 4, ScreenHeight() / 2};
    Rect& window = *activityWindowRect;
    Overlay::Window(window, "Activity Window");
    Overlay::Box({window.x + 5, window.y + 20, window.width - 10, window.height - 20}, activityList, Overlay::BLACK,
                 {0, 1}, GREEN);
}

/// Writes the state of the selected enemy above its head.
void DeveloperOverlay::DrawEnemyStatus() {
    EnemyController* enemy = GameController::HitObj_Enemy();
    const EnemySpawn* spawn = enemy ? enemy->AssignedEnemySpawn() : nullptr;
    if (!spawn) return;
    const EnemyState state = enemy->CurrentState();
    const bool isBattling = state == EnemyState::None && enemy->IsBattling();
    std::string text = fmt::format("{}\n{} ({})\n{} - Moving: {}\n Activated: {}", enemy->object->name, spawn->name,
                                   ToText(spawn->spawnMode), isBattling ? "Battling" : ToText(state), enemy->CanMove(),
                                   enemy->IsActivated());
    if (state == EnemyState::WaitThenFindTarget) text += fmt::format(" ( {} )", enemy->WaitTimer());
    text += enemy->CurTarget() ? "\nTarget: " + enemy->CurTarget()->name : "\nNo Target";
    text += fmt::format("\nIs Captain: {}", enemy->IsCaptain());
    DrawStatusBox(enemy->object, /*heightAbove=*/5, text);
}

/// Writes the state of the selected character above its head, if the game controls this character and not the player.
void DeveloperOverlay::DrawNPCStatus() {
    const PlayerController* unit = GameController::HitObj_Player();
    const UnitController* npc = unit && unit->IsNPC() ? unit->UnitComp() : nullptr;
    const NPCSpawn* spawn = npc ? npc->AssignedNPCSpawn() : nullptr;
    if (!spawn) return;
    const std::string text = fmt::format("{}\n({} {})\nState: {}\nBattling: {}", unit->object->name, spawn->name,
                                         ToText(spawn->spawnMode), ToText(unit->CurrentState()), unit->IsBattling());
    DrawStatusBox(unit->object, /*heightAbove=*/8, text);
}

/// Draws two fields above each skill button. They move the button's cooldown sprite.
void DeveloperOverlay::DrawSkillEditor() {
    const Camera* camera = UiGameController::UiCamera();
    if (!camera) return;
    for (const SkillBtn& button : UiGameController::SkillBtns()) {
        if (!button.coolDown) continue;
        Object* cooldownSprite = button.coolDown->object;
        const vec3 position = cooldownSprite->LocalPosition();
        // The labels are on the left and the fields on the right, together 10 pixels wider than the sprite.
        const float width = (cooldownSprite->LocalScale().x + 10) / 2;
        const vec3 spriteOnScreen = camera->WorldToScreen(cooldownSprite->Position());  // from the lower left corner
        const float left = spriteOnScreen.x - width, top = ScreenHeight() - spriteOnScreen.y - 150;
        Overlay::Box({left, top, width, 40}, "x:\ny:", Overlay::RED);
        NumberField({left + width, top, width, 20}, position.x, [&](float x) {
            cooldownSprite->LocalPosition({x, position.y, position.z});
        });
        NumberField({left + width, top + 20, width, 20}, position.y, [&](float y) {
            cooldownSprite->LocalPosition({position.x, y, position.z});
        });
    }
}

/// Draws the buttons of the overlay along the upper and lower edge, and the stats of all units.
void DeveloperOverlay::DrawControls() {
    const float width = ScreenWidth(), height = ScreenHeight();
    Overlay::Box({width / 2 - 100, 120, 200, 30}, "Tap State: " + ToText(GameController::CurrentTapState()));
    if (!GameController::GameIsPaused()) DrawTimeScale();  // the overlay itself does not count as a pause
    const ::GameTime* time = GameController::GameTime();
    Overlay::Box(
        {width / 2 - 100, height - 30, 200, 30},
        time ? fmt::format("Game Time: {}min {}sec {}mil", time->Minutes(), time->Seconds(), time->MilliSeconds())
             : "Game Time:  - ");

    // Each of these buttons switches one part of the overlay on or off.
    float x = SIDE_MARGIN;
    for (const auto& [label, flag] : {std::pair{"Show Summoning Slots:\n", &showSummoningInterface},
                                      {"Show Enemy Status:\n", &showEnemyStatus},
                                      {"Show NPC Status:\n", &showNPCStatus},
                                      {"Show UI Edit:\n", &showUiEditPanel}}) {
        if (Overlay::Button({x, GAP, 150, 50}, fmt::format("{}{}", label, *flag))) *flag = !*flag;
        x += 150 + GAP;
    }

    const float bottom = height - 50 - GAP;
    if (Overlay::Button({SIDE_MARGIN, bottom, 150, 50}, "Main Menu")) return GameController::Quit();
    if (Overlay::Button({SIDE_MARGIN + 155, bottom, 150, 50}, "Restart Game")) return GameController::Restart();
    if (Overlay::Button({SIDE_MARGIN + 310, bottom, 150, 50}, fmt::format("God Mode is {}", DevManager::DevMode())))
        DevManager::DevMode(!DevManager::DevMode());
    DrawStats();
}

/// Draws the buttons for the time scale. The new value takes effect when the overlay closes.
void DeveloperOverlay::DrawTimeScale() const {
    float& scale = GameController::gameController->assignedTimeScale;
    const float x = ScreenWidth() / 2, y = ScreenHeight() - 150;
    Overlay::Box({x - 50, y, 100, 30}, fmt::format("Time scale: {:.1f}", scale));
    constexpr std::array<std::pair<const char*, float>, 4> CHANGES{
        {{"- 0.5", -0.5f}, {"- 0.1", -0.1f}, {"+ 0.1", 0.1f}, {"+ 0.5", 0.5f}}};
    constexpr std::array<float, 4> BUTTON_OFFSETS{-120, -85, 55, 90};
    for (std::size_t i = 0; i < CHANGES.size(); ++i)
        if (Overlay::Button({x + BUTTON_OFFSETS[i], y, 30, 30}, CHANGES[i].first))
            scale = std::max(scale + CHANGES[i].second, 0.0f);
}

// ---- stats

void DeveloperOverlay::DrawStats() {
    DrawSummoner();
    int column = 0;
    for (const Registry<PlayerController>* units :
         {&PlayerController::enabledFollowers, &PlayerController::ghostFollowers})
        for (PlayerController* unit : units->All()) DrawUnit(unit, column++);
}

/// Draws the summoner's stats, and beside them two fields in which her health and mana can be changed.
void DeveloperOverlay::DrawSummoner() {
    SummonerController* summoner = SummonerController::summoner;
    if (!summoner) return;
    CharacterDetail& detail = summoner->characterDetail;
    const Rect box{SIDE_MARGIN, TOP_MARGIN, ColumnWidth(), 160};
    Overlay::Box(box,
                 fmt::format("Name: {}\nMana: {}\nCollected Mana: {}\nAttack: {}\nAGGRO: {}\nMelee: {}\nDefense: {}\n"
                             "AttackType: {}\nCurrent Activity: {}\n",
                             summoner->object->name, SummonerController::Mana(), SummonerController::TotalMana(),
                             detail.Attack(), summoner->aggroLevel, detail.Melee(), detail.Defense(),
                             ToText(summoner->attackType), summoner->CurrentActivity()),
                 Overlay::BLACK, LEFT_ALIGNED);
    const float x = box.x + box.width + GAP;
    NumberField({x, box.y, 60, 20}, static_cast<float>(summoner->CurrentHealth()),
                [&](float health) { summoner->CurrentHealth(static_cast<int>(health)); });
    NumberField({x, box.y + 25, 60, 20}, static_cast<float>(SummonerController::Mana()),
                [](float mana) { SummonerController::Mana(static_cast<int>(mana)); });
}

/// Draws one page of the unit's stats in a column, with two buttons that turn the pages and a field for its health.
void DeveloperOverlay::DrawUnit(PlayerController* unit, int column) {
    int& shownPage = nextPages[column];  // despite its name, nextPages contains the pages that are shown now
    std::string text;
    for (const Stat& stat : STAT_PAGES[shownPage]) text += stat.label + stat.value(*unit);
    const float width = ColumnWidth(), x = SIDE_MARGIN + static_cast<float>(column) * (width + GAP);
    const float textTop = TOP_MARGIN + 170, buttonsTop = TOP_MARGIN + 400;
    Overlay::Box({x, textTop, width, 220}, text, Overlay::BLACK, LEFT_ALIGNED);

    const Color background = unit->IsGhost() ? Overlay::BLUE : Overlay::BLACK;
    if (Overlay::Button({x, buttonsTop, 40, 30}, "<", background)) shownPage = std::max(shownPage - 1, 0);
    if (Overlay::Button({x + 45, buttonsTop, 40, 30}, ">", background))
        shownPage = std::min(shownPage + 1, static_cast<int>(STAT_PAGES.size()) - 1);
    NumberField({x + 90, buttonsTop, 60, 20}, static_cast<float>(unit->CurrentHealth()),
                [&](float health) { unit->CurrentHealth(static_cast<int>(health)); });
}
