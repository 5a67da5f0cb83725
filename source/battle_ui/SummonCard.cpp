#include "battle_ui/SummonCard.h"

#include "battle_ui/BattleFingers.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TapActions.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiHintController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
#include "battlefield/Intent.h"
#include "battlefield/Permit.h"
#include "core/AddMaths.h"
#include "core/Const.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "core/UiButtonController.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Screen.h"
#include "engine/interface/Interface.h"
#include "units/SummonerController.h"

DESCRIBED_BEHAVIOUR(SummonCard);

namespace {
constexpr const char* FLASH_SPRITE = "unitCard_White";
constexpr float DRAG_COPY_SCALE = 0.8f;
constexpr float DRAG_COPY_HEIGHT = 90;  // so that the finger does not hide the card
}  // namespace

void SummonCard::OnCreated() { flash->Enabled(false); }
void SummonCard::OnEnabled() { uiButton->onButtonPress.Add(this, &SummonCard::OnCardPress); }
void SummonCard::OnFrame() {
    Color tint = IsAllowed() && CanBePlayed() ? Color() : Helper::dark;
    tint.a = background->Alpha();
    background->color = tint;
}
void SummonCard::OnDisabled() { uiButton->onButtonPress.Remove(this, &SummonCard::OnCardPress); }

/// Sets which unit the card summons, and shows its picture.
void SummonCard::AssignedClass(PlayerClassType classType) {
    if (classType == _assignedClass) return;
    _assignedClass = classType;
    // The sprites are named after the classes, but without "_".
    Helper::ChangeSprite(background,
                         "unitCard_" + Helper::SplitAndStitchString(ToText(classType), /*withSpaces=*/false));
}

void SummonCard::ShowPrice(int mana) {
    Object* priceObject = object->Child("Price");
    priceObject->Active(true);
    priceObject->GetBelow<UILabel>(Inactive::Include)->text = std::to_string(mana);
}

vec3 SummonCard::ParentOffset() const {
    return actualParent->LocalPosition() + UiMainController::anchor_mana_spell_book()->object->LocalPosition();
}
/// Returns the card's position on the screen, for the lessons that point at the card.
vec3 SummonCard::Pivot() const { return object->LocalPosition() + ParentOffset(); }

// ---- taking a card

/// Whether the player may take cards. A lesson can forbid it, but only during the fight.
bool SummonCard::IsAllowed() { return !GameController::GameStarted() || Permit::Allows(Permit::Action::SummonInFight); }

/// Whether there is enough mana for the card and, if it summons a unit, a free slot.
bool SummonCard::CanBePlayed() const {
    if (IsUpgradeCard()) return SummonerController::CanUpgrade();
    return SummonerController::HaveSlotsToSummon() && SummonCardsPanel::CanSummonFollower(_assignedClass);
}

/// Takes the card. If the card cannot be played now, it only shakes.
void SummonCard::OnCardPress(bool isPressed) {
    const bool isBattleStopped = GameController::HasEnded() || GameController::GameIsPaused();
    const bool isOtherFingerBusy = BattleFingers::IgnoredLastFinger();
    if (!isPressed || isBattleStopped || isOtherFingerBusy) return;
    if (!IsAllowed()) return UiMainController::ShakeButton(object);

    const bool isNewlyTaken = ActiveCard() != this;
    if (isNewlyTaken && !CanBePlayed()) {
        const bool areSlotsFull = !IsUpgradeCard() && !SummonerController::HaveSlotsToSummon();
        UiHintController::ShowNow(
            areSlotsFull ? "There is no room for one more yet." : UiHintController::NOT_ENOUGH_MANA,
            /*stillApplies=*/[card = Ref(this)] { return !card->CanBePlayed(); });
        return UiMainController::ShakeButton(object);
    }

    if (isNewlyTaken && IsUpgradeCard()) SelectLevelUpSummoner();
    if (isNewlyTaken && !IsUpgradeCard()) SelectUnitToSummon();
    _currentState = isNewlyTaken ? State::Drag : State::ClickedDrag;  // ClickedDrag: pressed for the second time
    Lessons::Report(IsUpgradeCard() ? LessonEvent::SummonerCardTaken : LessonEvent::UnitCardTaken);
}

void SummonCard::SelectUnitToSummon() const {
    MainController::PlayAudio_SoundEffect("SFX_Tap_ClassToSummon");
    Intent::Current({.kind = Intent::Kind::Summon, .classType = _assignedClass});
}

void SummonCard::SelectLevelUpSummoner() {
    Intent::Current({.kind = Intent::Kind::LevelUp, .unit = SummonerController::Get()});
}

// ---- the taken card

SummonCard* SummonCard::ActiveCard() { return SummonCardsPanel::CardForIntent(Intent::Current()); }

bool SummonCard::IsWaitingForTarget() {
    const SummonCard* card = ActiveCard();
    return card && card->CurrentState() == State::Click;
}

/// Called when the player takes the card. Marks the card, and turns its flash sprite into a copy that will follow the
/// finger.
void SummonCard::Select() {
    Tween::CancelAll(flash->object);
    flash->Enabled(false);
    flash->object->Parent(object->Parent());
    flash->SortingOrder(1);  // in front of everything that the finger passes
    MakeDragCopy();
    SummonCardsPanel::ShowSummonCardEffect(object->LocalPosition());
    selected->Enabled(true);
}

/// Called when the player no longer holds the card, because he has played it or put it back.
void SummonCard::Deselect() {
    _currentState = State::None;
    selected->Enabled(false);

    // The same sprite makes the card flash, and follows the finger as a copy of the card. Now it returns to the card.
    Tween::CancelAll(flash->object);
    Helper::ChangeSprite(flash, FLASH_SPRITE);
    flash->MakePixelPerfect();
    flash->object->Parent(object);
    flash->object->LocalPosition({});
    flash->SortingOrder(0);
    flash->Alpha(1);
    flash->Enabled(false);
    SummonCardsPanel::HideSummonCardEffect();
    UiMainController::ShowGlowSprite(false);

    // A lesson may want the card to flash again.
    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();

    // If a lesson still waits until a card is played, the lesson now shows again how to drag the card.
    Lessons::Report(LessonEvent::UnitCardPutBack);
    const bool hasBoughtSummonerLevel = SummonerController::IsLevellingUp();
    if (!hasBoughtSummonerLevel) Lessons::Report(LessonEvent::SummonerCardPutBack);
}

void SummonCard::MakeDragCopy() {
    Helper::ChangeSprite(flash, background->spriteName);
    flash->MakePixelPerfect();
    flash->object->LocalScale(flash->object->LocalScale() * DRAG_COPY_SCALE);
}

// ---- finger move and finger up

/// Called when the finger moves while the player uses a card. There are two ways to use a card: the player drags the
/// card to its target, or he taps first the card and then the target.
void SummonCard::ActiveCardTap_Move(const Object* touchedWidget, vec2 fingerPos, vec3 hitPoint) {
    SummonCard* card = ActiveCard();
    if (!card) return;

    // While the card is dragged, a copy of the card follows the finger.
    UISprite* cardCopy = card->flash;
    const bool isFingerOnCard = touchedWidget == card->object;
    const bool waitsForTargetTap = card->_currentState == State::Click;  // the player has tapped the card
    const bool isDragged = !isFingerOnCard && !waitsForTargetTap;
    if (isDragged)
        card->FollowFinger(fingerPos);
    else
        cardCopy->Enabled(false);

    // A glow under the finger shows that the card can be played here. A unit's card has this glow only while the card
    // is dragged. The card for the summoner's next level (IsUpgradeCard) also has the glow without a drag.
    const bool showsGlow = card->IsUpgradeCard() ? TapActions::InRangeToLevelUpSummoner(hitPoint)
                                                 : isDragged && TapActions::CanSummonUnit(fingerPos, hitPoint);
    const int depthBehindCopy = cardCopy->Depth() - 1;
    if (showsGlow)
        UiMainController::ReposGlowSprite(AddMaths::InputToUiPos(fingerPos, UISide::Center), depthBehindCopy);
    UiMainController::ShowGlowSprite(showsGlow);
}

/// Moves the copy of the card to the finger. This copy is the sprite that otherwise makes the card flash (`flash`).
void SummonCard::FollowFinger(vec2 fingerPos) {
    const UIAnchor* anchor = UiMainController::anchor_mana_spell_book();
    const Camera* camera = UiGameController::UiCamera();
    vec3 copyPosition = AddMaths::InputToUiPos(fingerPos, anchor->side);
    if (actualParent) {
        // The copy lies on the panel with the cards. On narrow screens, this panel is moved away from its usual
        // position, and the copy with it. So the copy has to be moved back by the same distance.
        const vec2 usualPanelPosition(-Const::DESIGN_WIDTH, Const::DESIGN_HEIGHT);
        const vec3 panelPosition = actualParent->LocalPosition();
        // 0 at present, because the panel's anchor is at the right edge of the screen
        const float anchorToScreenEdge = Screen::Width() - camera->WorldToScreen(anchor->object->Position()).x;
        const vec3 wayBack(usualPanelPosition.x - panelPosition.x + anchorToScreenEdge,
                           usualPanelPosition.y - panelPosition.y, 0);
        copyPosition += wayBack;
    }

    _currentState = State::None;  // the touch can no longer be a tap on the card
    flash->Enabled(true);
    const bool isFlashingForLesson = Tween::IsTweening(flash->object);
    if (isFlashingForLesson) {
        Tween::CancelAll(flash->object);
        MakeDragCopy();  // restores the size of the copy, which the lesson has changed
    }
    flash->Alpha(1);
    flash->object->LocalPosition({copyPosition.x, copyPosition.y + DRAG_COPY_HEIGHT, flash->object->LocalPosition().z});
}

/// Called when the finger is lifted while a card is taken. After a first tap on the card, the card waits for a tap on
/// its target. Otherwise plays the card at this point, or puts it back.
void SummonCard::ActiveCardTap_Up(const Object* touchedWidget, vec3 hitPoint) {
    SummonCard* card = ActiveCard();
    if (!card) return Intent::CancelAction();

    const bool isOnCard = touchedWidget == card->object;
    const bool isFirstTap = isOnCard && card->_currentState == State::Drag;
    if (isFirstTap) {
        card->_currentState = State::Click;
        // The card stays taken. But a lesson about this card goes back one step, as if the card had been put back.
        Lessons::Report(LessonEvent::UnitCardPutBack);
        Lessons::Report(LessonEvent::SummonerCardPutBack);
        return;
    }

    // Play the card if that is possible at this point.
    if (!isOnCard && card->IsUpgradeCard()) TapActions::TapLevelUpSummoner(hitPoint);
    if (!isOnCard && !card->IsUpgradeCard()) TapActions::SummonUnit(hitPoint);

    const bool wasPlayed = !Intent::Current().HoldsCard();
    const bool isUnitCardOnField = !card->IsUpgradeCard() && !touchedWidget;
    const bool isTooFar = !wasPlayed && isUnitCardOnField && !SummonerController::InMoveRange(hitPoint);
    Intent::CancelAction();  // the card goes back unless it was played
    if (isTooFar) TapActions::ShowTooFar(SummonerController::MoveRangeRadius());
}
