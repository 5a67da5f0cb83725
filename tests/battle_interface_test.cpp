/*
 * Loads the battle's interface from its template into a new `World` for each test and drives it
 * through the static functions of its controllers. A test first opens a panel or adds the camera
 * and units it depends on, then calls a controller, lets game time pass with `Run` or `Frames`,
 * and reads the result from the object tree: positions, scales, colours, texts and active flags.
 * Because the controllers are reached through static functions, the layout has to be loaded before
 * the first call. Animated results must be read after enough time has passed, so the durations in
 * the tests are part of what they check.
 */
#include <gtest/gtest.h>

#include "battle_ui/ComicPanel.h"
#include "battle_ui/SpellBookPage.h"
#include "battle_ui/SummonCard.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/UiEndlessMode.h"
#include "battle_ui/UiGameComponentController.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiGame_ExpBarController.h"
#include "battle_ui/UiLevelUpCardController.h"
#include "battle_ui/UiUnitSelectionController.h"
#include "battle_ui/spare/UiItemController.h"
#include "battlefield/Intent.h"
#include "core/Helper.h"
#include "engine/World.h"
#include "engine/data/ClassTable.h"
#include "engine/draw/Camera.h"
#include "engine/interface/Interface.h"
#include "engine/scene/Templates.h"
#include "records/PlayerClassType.h"
#include "units/SummonerController.h"

namespace {
using PanelType = Panel::PanelType;

/// The real layout of the battle's interface, without a battle.
class BattleInterface : public testing::Test {
protected:
    // Stays empty until `SetUp`, so that logging is already quiet when the world is built.
    std::optional<World> world;
    // The copied layout. Tests search it for children and add components to it, but do not delete
    // it.
    Object* root = nullptr;

    // The world has to exist before a template is loaded into it. The two frames let the new
    // objects run before a test makes its first call.
    void SetUp() override {
        Log::Quiet(true);
        world.emplace(HostEnvironment{.contentFolder = CONTENT});
        root = Templates::Load("Interface/UiGameController")->Copy();
        world->Frames(2);
    }
    // The position is relative to the panel's parent. The result of `GetPanel` is used unchecked,
    // so the layout must contain a panel of this type.
    static vec3 PanelPosition(PanelType type) {
        return UiGameController::GetPanel(type)->panel->object->LocalPosition();
    }
    // Paths start below `Anchor/UI_Game`, so "anchor_exp_bar" stands for
    // "Anchor/UI_Game/anchor_exp_bar".
    Object* FindChild(const char* path) const { return root->Child(std::string("Anchor/UI_Game/") + path); }
};
}  // namespace

TEST_F(BattleInterface, TheNewestOverlayIsInFrontAndCloseAllPanelsClosesThemAll) {
    // The order of opening decides the depth: Main is at z 0, GameStart at -100 and Tutorial at
    // -200.
    for (const PanelType type : {PanelType::Main, PanelType::GameStart, PanelType::Tutorial})
        UiGameController::OpenPanelOverlay(type, /*isOpen=*/true, /*resetPosition=*/true);
    // Main is the rearmost of the three. If opening it again moved it to the front, Tutorial would
    // lose its place at the top.
    UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    EXPECT_TRUE(UiGameController::IsTopPanel(PanelType::Tutorial)) << "a panel that is already open keeps its place";
    EXPECT_EQ(PanelPosition(PanelType::Tutorial), vec3(0, 0, -200))
        << "an overlay is 100 units in front of the one before";

    // Closing the middle panel leaves a gap at -100, and Tutorial has to move back from -200 to
    // fill it.
    UiGameController::OpenPanelOverlay(PanelType::GameStart, /*isOpen=*/false);
    EXPECT_EQ(PanelPosition(PanelType::Tutorial).z, -100);
    EXPECT_EQ(PanelPosition(PanelType::GameStart).y, 768) << "a closed panel is above the screen";

    // The two checks cover the rear and the front panel, so closing just the top one would not be
    // enough.
    UiGameController::CloseAllPanels();
    EXPECT_FALSE(UiGameController::PanelIsOpen(PanelType::Main));
    EXPECT_FALSE(UiGameController::IsTopPanel(PanelType::Tutorial));
}

// A fade-out closes the panel when it ends. The second fade-in comes 0.1 seconds after the
// fade-out began, so it has to cancel that pending close as well as turn the alpha around.
TEST_F(BattleInterface, TheBlackScreenStaysIfItFadesInAgainWhileItFadesOut) {
    UiGameController::BlackScreenFadeIn();
    world->Run(0.3f);
    UiGameController::BlackScreenFadeOut();
    world->Run(0.1f);
    // The scale stays 0 for the rest of the test, so the last fade-out also has to run without
    // game time.
    Time::Scale(0);  // the black screen also fades during a pause
    UiGameController::BlackScreenFadeIn();
    // A fade-out is over within 0.3 seconds, as the end of this test shows. After 0.5 seconds, one
    // that was still running would have closed the panel.
    world->Run(0.5f);
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::BlackScreen));
    EXPECT_FLOAT_EQ(UiGameController::BlackScreen()->Alpha(), 0.5f);
    UiGameController::BlackScreenFadeOut();
    world->Run(0.3f);
    EXPECT_FALSE(UiGameController::PanelIsOpen(PanelType::BlackScreen));
}

TEST_F(BattleInterface, ASkillButtonShowsItsCooldownAndIsDisabledMeanwhile) {
    UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    SkillBtn& button = UiGameController::SkillBtns().front();
    // The calls below find their button by its component type, so the first button is given the
    // type that they name.
    button.component->componentType = ComponentType::Regen;
    UiGameController::EnableSkillBtn(ComponentType::Regen, /*isUnlocked=*/true);
    EXPECT_TRUE(button.component->CanPress());

    UiGameController::SkillBtnUsed(ComponentType::Regen);
    // Shows the cooldown, and returns the height of the dark cover on the button.
    const auto showCoolDown = [&](float secondsLeft) {
        // With a total of 10 seconds, the height is 12 + 70 * secondsLeft / 10. This gives 82 for
        // 10 seconds and 47 for 5.
        UiGameController::SkillBtnCoolDown(ComponentType::Regen, secondsLeft, /*totalSeconds=*/10);
        return button.coolDown->object->LocalScale().y;
    };
    EXPECT_FLOAT_EQ(showCoolDown(10), 82);
    EXPECT_FLOAT_EQ(showCoolDown(5), 47) << "the height shrinks from 82 to 12";
    EXPECT_FALSE(button.component->Enabled());
    // The height is ignored here, because at 0 seconds the cover is hidden and the button can be
    // pressed again.
    showCoolDown(0);
    EXPECT_TRUE(button.component->Enabled());
    EXPECT_FALSE(button.coolDown->object->Active());

    // The skill is locked first and its cooldown is reported afterwards, with 5 seconds left. That
    // late report must not bring the cover back.
    UiGameController::DisableSkills();
    showCoolDown(5);
    EXPECT_FALSE(button.coolDown->object->Active()) << "a locked button must show no cooldown";
}

TEST_F(BattleInterface, ASkillThatIsTooExpensiveIsDarkAndKeepsItsPlace) {
    // Mana and the choice of a target belong to the summoner, so this test needs her and a camera
    // in addition to the interface.
    Object::Create("Camera")->Add<Camera>();
    Templates::Load("Prefabs/Player/Summoner")->Copy();
    world->Frames(2);
    UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    SkillBtn& button = UiGameController::SkillBtns().front();
    button.component->componentType = ComponentType::Starfall;
    UiGameController::EnableSkillBtn(ComponentType::Starfall, /*isUnlocked=*/true);
    // Changes the mana, tells the button whether the skill can be paid for, and then presses it.
    // The button gets this from the second call, so the press has to come last to be judged by the
    // new amount.
    const auto pressWithMana = [&](int mana) {
        SummonerController::Mana(mana);
        UiGameController::UpdateSkillBtnPayable(ComponentType::Starfall,
                                                SummonerController::CanUseSkill(Skill::Type::AoE));
        button.component->OnPress(/*isPressed=*/true);
        return button.state;
    };
    EXPECT_EQ(pressWithMana(1), SkillBtn::State::Ready);
    EXPECT_EQ(button.card->color, Helper::dark);
    EXPECT_FALSE(SummonerController::IsSelectingTargetForSkill());
    // A refused press shakes the card. A second is enough for the movement to end, so that any
    // remaining offset shows up in the next check.
    world->Run(1);
    EXPECT_EQ(button.container->LocalPosition(), vec3(0)) << "the card must return to its place after it has shaken";
    EXPECT_EQ(pressWithMana(50), SkillBtn::State::Selected);
    // The default colour means that the dark tint has been taken off again.
    EXPECT_EQ(button.card->color, Color());
    EXPECT_TRUE(SummonerController::IsSelectingTargetForSkill());

    const Object* buttonObject = button.component->object;
    const float restingHeight = buttonObject->LocalPosition().y;  // the button has not begun to rise yet
    EXPECT_EQ(pressWithMana(50), SkillBtn::State::Ready) << "a second press must deselect the skill";
    // The press before may have started to raise the button. After deselecting, it must settle at
    // exactly the height measured before any movement.
    world->Run(1);
    EXPECT_EQ(buttonObject->LocalPosition().y, restingHeight);
}

TEST_F(BattleInterface, ASelectedCardStaysSelectedUntilAnotherActionStarts) {
    Object::Create("Camera")->Add<Camera>();
    Templates::Load("Prefabs/Player/Summoner")->Copy();
    world->Frames(2);
    // Opens the page of the spell book that has a card for each unit. Without a battle, the page cannot open by itself.
    ClassTable::Set(*root->Add<SpellBookPage>(), "_spellBookState", "ShowSummonCards");
    // The allowed units must be set before the cards are built, since the checks below look up the
    // cards of both.
    UiUnitSelectionController::AllowedFollowers({PlayerClassType::Knight, PlayerClassType::Archer});
    SummonCardsPanel::SetupSummonCards();
    // Uses the card without a check, so `unit` has to be one of the two allowed classes.
    const auto isCardSelected = [](PlayerClassType unit) {
        return SummonCardsPanel::GetSummonCard(unit)->selected->Enabled();
    };

    // Sets the intent directly instead of pressing a card. The reset below must therefore take the
    // selection from the intent, not from an earlier press.
    Intent::Current({.kind = Intent::Kind::Summon, .classType = PlayerClassType::Knight});
    SpellBookPage::ResetSpellBookCards();  // as after a change of mana
    EXPECT_TRUE(isCardSelected(PlayerClassType::Knight));
    EXPECT_FALSE(isCardSelected(PlayerClassType::Archer));

    // This is the amount with which the test of the dark button can select the same skill.
    // Choosing the skill replaces the intent to summon, so the Knight's card loses its mark and
    // the class to summon becomes the Summoner.
    SummonerController::Mana(50);
    SummonerController::CurrentActiveSkill(Skill::Type::AoE);
    EXPECT_TRUE(SummonerController::IsSelectingTargetForSkill());
    EXPECT_FALSE(isCardSelected(PlayerClassType::Knight));
    EXPECT_EQ(GameController::ClassToSummon(), PlayerClassType::Summoner);
}

TEST_F(BattleInterface, TheExperienceBarMovesToTheLastValueAndLightsItsStars) {
    UiGameController::OpenPanelOverlay(PanelType::Main, /*isOpen=*/true, /*resetPosition=*/true);
    // The stars light up at 0.3, 0.6 and 1, so a value of 0.4 lights the first one and 0.2 lights
    // none.
    UiGame_ExpBarController::SetStarValues(0.3f, 0.6f, 1);
    const Object* bar = FindChild("anchor_exp_bar/offset/group/Exp Bar/Bar");
    const auto isLit = [&](const char* star) { return bar->Child(star)->Child("Container/Glow")->Active(); };
    // Dividing by the width of the background makes the result independent of the bar's size: a
    // width of 40 on a background of 400 is 0.1.
    const auto filledShare = [&] {
        return bar->Child("Main")->LocalScale().x / bar->Child("Background")->LocalScale().x;
    };

    // The three updates arrive without any time between them. The bar shows 0 after 1 second,
    // stands at 0.1 after 1.7 seconds and has reached 0.4 after 3.2 seconds.
    for (const float value : {0.1f, 0.2f, 0.4f}) UiGame_ExpBarController::UpdateExpBar(value);
    world->Run(1);
    EXPECT_EQ(filledShare(), 0) << "at first only a mark shows the change";
    EXPECT_FALSE(isLit("Star 1"));
    world->Run(0.7f);
    EXPECT_NEAR(filledShare(), 0.1f, 0.001f) << "the bar stops at the first value for a moment";
    world->Run(1.5f);
    EXPECT_NEAR(filledShare(), 0.4f, 0.001f);
    EXPECT_TRUE(isLit("Star 1"));
    EXPECT_FALSE(isLit("Star 2"));

    // The value can also fall. From 0.4 to 0.2 it passes the first star's threshold of 0.3
    // downwards, which must turn the light off.
    UiGame_ExpBarController::UpdateExpBar(0.2f);
    world->Run(2);
    EXPECT_NEAR(filledShare(), 0.2f, 0.001f);
    EXPECT_FALSE(isLit("Star 1"));
}

TEST_F(BattleInterface, WavesAreShownWithOrdinalNumbers) {
    // Inactive objects are included, so the display is found even while it is hidden.
    auto* display = root->GetBelow<UiEndlessMode>(Inactive::Include);
    // The last digit decides the ending, except for numbers ending in 11, 12 or 13: 21 gives
    // "21st", but 111 gives "111th".
    for (const char* wave : {"1st", "2nd", "3rd", "4th", "10th", "11th", "12th", "13th", "21st", "102nd", "111th"}) {
        // `std::stoi` stops at the first letter, so "102nd" gives 102 and one string serves as
        // both the input and the expected text.
        display->UpdateWaveCount(std::stoi(wave));
        EXPECT_EQ(display->object->Child("Board/Container/Wave")->Get<UILabel>()->text, std::string(wave) + " Wave");
    }
}

TEST_F(BattleInterface, PaidLevelUpsHappenOneAfterTheOther) {
    Object::Create("Camera")->Add<Camera>();
    Templates::Load("Prefabs/Player/Summoner")->Copy();
    PlayerController* units[] = {Templates::Load("Prefabs/Player/Knight")->Copy()->Get<PlayerController>(),
                                 Templates::Load("Prefabs/Player/Archer")->Copy()->Get<PlayerController>()};
    world->Frames(2);
    // Both requests are made before any time passes, so the second one arrives while the first is
    // unfinished. It has to wait without being lost.
    for (PlayerController* unit : units) UiLevelUpCardController::LevelUp(unit, /*currentLevel=*/1);
    // Long enough for two level-ups in a row.
    world->Run(8);
    for (const PlayerController* unit : units) EXPECT_EQ(unit->Level(), 2) << unit->ClassName();
}

TEST_F(BattleInterface, AMessageShowsItsPagesAndClosesAfterTheLast) {
    // The messages below find this object through `uiItemSetName`, so the two names have to agree.
    Object* itemSet = Object::Create("Notes", root);
    for (const char* name : {"Story", "Button"}) {
        Object* item = Object::Create(name, itemSet);
        Object::Create("Label", item)->Add<UILabel>();
        Object::Create("Sprite", item)->Add<UISprite>();
        // Added last, when the item's label and sprite already exist.
        item->Add<UiItemController>();
    }
    using Item = MessageList::Item;
    const Item story{
        .name = "Story", .type = Item::Type::MultipleTexts, .content = {"One", "Two"}, .uiItemSetName = "Notes"};
    // The button has pages of its own, which turn together with those of the story: "Next" belongs
    // to "One" and "Close" to "Two".
    const Item button{.type = Item::Type::Button,
                      .content = {"Next", "Close"},
                      .uiItemSetName = "Notes",
                      .btnFunction = Item::BtnFunction::NextContent,
                      .btnAffectedItemName = "Story"};
    MessageList list;
    list.items = {story, button};
    UiItemController::SetUpItem(list);

    auto* next = itemSet->Child("Button")->Get<UiItemController>();
    const auto shownText = [itemSet](const char* item) { return itemSet->Child(item)->GetBelow<UILabel>()->text; };
    // Joining the two texts checks in one comparison that the story and its button are on the same
    // page.
    EXPECT_EQ(shownText("Story") + shownText("Button"), "OneNext");
    next->OnClick();
    EXPECT_EQ(shownText("Story") + shownText("Button"), "TwoClose");
    // There is no third page, so this click closes the message instead of starting again at "One".
    next->OnClick();
    EXPECT_FALSE(next->Enabled());
    EXPECT_TRUE(UiGameController::PanelIsOpen(PanelType::Main)) << "the battle must continue";
}

TEST_F(BattleInterface, AComicPageShowsItsPicturesInTheOrderOfTheirNumbers) {
    Object* comicObject = Object::Create("Page");
    // The order of creation is deliberately wrong, and so would be the order of the names as text,
    // in which "10" comes before "2". "Frame" has no number. All three start invisible, so any
    // alpha above 0 comes from the panel.
    for (const char* name : {"10", "Frame", "2"}) Object::Create(name, comicObject)->Add<UISprite>()->Alpha(0);
    auto* comicPanel = comicObject->Add<ComicPanel>();
    // The pictures have to be collected before the panel is enabled and begins to show them.
    comicPanel->AcquireElements();
    comicPanel->Enabled(true);
    world->Frames(30);  // half a second, in which the first picture fades in
    EXPECT_GT(comicObject->Child("2")->Get<UISprite>()->Alpha(), 0);
    // An alpha of exactly 0 means that these fades have not even begun.
    for (const char* name : {"10", "Frame"}) EXPECT_EQ(comicObject->Child(name)->Get<UISprite>()->Alpha(), 0) << name;
}
