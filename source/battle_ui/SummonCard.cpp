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
constexpr const char* WHITE = "unitCard_White";
constexpr float HELD_SIZE = 0.8f, ABOVE_FINGER = 90;  // above the finger, so that the thumb does not hide the card
}  // namespace

void SummonCard::OnCreated() { flash->Enabled(false); }
void SummonCard::OnEnabled() { uiButton->onButtonPress.Add(this, &SummonCard::OnCardPress); }
void SummonCard::OnFrame() {
    Color light = IsAllowed() && CanBePaid() ? Color() : Helper::dark;
    light.a = background->Alpha();
    background->color = light;
}
void SummonCard::OnDisabled() { uiButton->onButtonPress.Remove(this, &SummonCard::OnCardPress); }

void SummonCard::AssignedClass(PlayerClassType classType) {
    if (classType == _assignedClass) return;
    _assignedClass = classType;
    Helper::ChangeSprite(background, "unitCard_" + Helper::SplitAndStitchString(ToText(classType), false));
}

void SummonCard::ShowPrice(int mana) {
    Object* price = object->Child("Price");
    price->Active(true);
    price->GetBelow<UILabel>(Inactive::Include)->text = std::to_string(mana);
}

vec3 SummonCard::ParentOffset() const {
    return actualParent->LocalPosition() + UiMainController::anchor_mana_spell_book()->object->LocalPosition();
}
vec3 SummonCard::Pivot() const { return object->LocalPosition() + ParentOffset(); }

// ---- taking a card

bool SummonCard::IsAllowed() { return !GameController::GameStarted() || Permit::Allows(Permit::Action::SummonInFight); }

bool SummonCard::CanBePaid() const {
    if (IsUpgradeCard()) return SummonerController::CanUpgrade();
    return SummonerController::HaveSlotsToSummon() && SummonCardsPanel::CanSummonFollower(_assignedClass);
}

void SummonCard::OnCardPress(bool isPressed) {
    if (!isPressed || GameController::HasEnded() || BattleFingers::IsSecond() || GameController::GameIsPaused()) return;
    if (!IsAllowed()) return UiMainController::Refuse(object);

    const bool isNew = ActiveCard() != this;
    if (isNew && !CanBePaid()) {
        const bool isFull = !IsUpgradeCard() && !SummonerController::HaveSlotsToSummon();
        UiHintController::Answer(isFull ? "There is no room for one more yet." : UiHintController::TOO_DEAR,
                                 [card = Ref(this)] { return !card->CanBePaid(); });
        return UiMainController::Refuse(object);
    }
    if (isNew) IsUpgradeCard() ? SelectLevelUpSummoner() : SelectUnitToSummon();
    _currentState = isNew ? State::Drag : State::ClickedDrag;
    Lessons::Did(IsUpgradeCard() ? Deed::TookLevelCard : Deed::TookCard);
}

void SummonCard::SelectUnitToSummon() const {
    MainController::PlayAudio_SoundEffect("SFX_Tap_ClassToSummon");
    Intent::Current({.kind = Intent::Kind::Summon, .classType = _assignedClass});
}

void SummonCard::SelectLevelUpSummoner() {
    Intent::Current({.kind = Intent::Kind::LevelUp, .unit = SummonerController::Get()});
}

// ---- the taken card

SummonCard* SummonCard::ActiveCard() { return SummonCardsPanel::CardOf(Intent::Current()); }

bool SummonCard::WaitsForPlace() {
    const SummonCard* card = ActiveCard();
    return card && card->CurrentState() == State::Click;
}

void SummonCard::Select() {
    Tween::CancelAll(flash->object);
    flash->Enabled(false);
    flash->object->Parent(object->Parent());
    flash->SortingOrder(1);  // in front of everything that the finger passes
    ShowFriend();
    SummonCardsPanel::ShowSummonCardEffect(object->LocalPosition());
    selected->Enabled(true);
}

void SummonCard::Deselect() {
    _currentState = State::None;
    selected->Enabled(false);
    Tween::CancelAll(flash->object);
    Helper::ChangeSprite(flash, WHITE);
    flash->MakePixelPerfect();
    flash->object->Parent(object);
    flash->object->LocalPosition({});
    flash->SortingOrder(0);
    flash->Alpha(1);
    flash->Enabled(false);
    SummonCardsPanel::HideSummonCardEffect();
    UiMainController::ShowGlowSprite(false);

    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();
    Lessons::Did(Deed::PutCardBack);
    if (!SummonerController::IsLevellingUp()) Lessons::Did(Deed::PutLevelCardBack);
}

void SummonCard::ShowFriend() {
    Helper::ChangeSprite(flash, background->spriteName);
    flash->MakePixelPerfect();
    flash->object->LocalScale(flash->object->LocalScale() * HELD_SIZE);
}

// ---- finger move and finger up

void SummonCard::ActiveCardTap_Move(const Object* hitGo, vec2 tapPos, vec3 hitPoint) {
    SummonCard* card = ActiveCard();
    if (!card) return;
    const bool isDragged = hitGo != card->object && card->_currentState != State::Click;
    if (isDragged)
        card->FollowFinger(tapPos);
    else
        card->flash->Enabled(false);

    const bool fits = card->IsUpgradeCard() ? TapActions::InRangeToLevelUpSummoner(hitPoint)
                                            : isDragged && TapActions::CanSummonUnit(tapPos, hitPoint);
    if (fits)
        UiMainController::ReposGlowSprite(AddMaths::InputToUiPos(tapPos, UISide::Center), card->flash->Depth() - 1);
    UiMainController::ShowGlowSprite(fits);
}

void SummonCard::FollowFinger(vec2 tapPos) {
    const UIAnchor* anchor = UiMainController::anchor_mana_spell_book();
    const Camera* camera = UiGameController::UiCamera();
    vec3 finger = AddMaths::InputToUiPos(tapPos, anchor->side);
    if (actualParent) {
        const vec3 page = actualParent->LocalPosition();
        const float missingPixels = Screen::Width() - camera->WorldToScreen(anchor->object->Position()).x;
        finger += vec3(-Const::DESIGN_WIDTH - page.x + missingPixels, Const::DESIGN_HEIGHT - page.y, 0);
    }

    _currentState = State::None;
    flash->Enabled(true);
    if (Tween::IsTweening(flash->object)) {
        Tween::CancelAll(flash->object);
        ShowFriend();
    }
    flash->Alpha(1);
    flash->object->LocalPosition({finger.x, finger.y + ABOVE_FINGER, flash->object->LocalPosition().z});
}

void SummonCard::ActiveCardTap_Up(const Object* hitGo, vec3 hitPoint) {
    SummonCard* card = ActiveCard();
    if (!card) return Intent::CancelAction();
    const bool isOnCard = hitGo == card->object;
    if (isOnCard && card->_currentState == State::Drag) {
        card->_currentState = State::Click;
        Lessons::Did(Deed::PutCardBack);
        Lessons::Did(Deed::PutLevelCardBack);
        return;
    }
    if (!isOnCard) card->IsUpgradeCard() ? TapActions::TapLevelUpSummoner(hitPoint) : TapActions::SummonUnit(hitPoint);
    const bool isTooFar =
        !hitGo && !card->IsUpgradeCard() && Intent::Current().HoldsCard() && !SummonerController::InMoveRange(hitPoint);
    Intent::CancelAction();  // the card goes back unless it was played
    if (isTooFar) TapActions::ShowReach(SummonerController::MoveRangeRadius());
}
