#include "battle_ui/SummonCard.h"

#include "battle_ui/BattleFingers.h"
#include "battle_ui/Lessons.h"
#include "battle_ui/SummonCardsPanel.h"
#include "battle_ui/TapActions.h"
#include "battle_ui/Tut1Controller.h"
#include "battle_ui/UiGameController.h"
#include "battle_ui/UiMainController.h"
#include "battlefield/GameController.h"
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
constexpr float HELD_SIZE = 0.5f;
}  // namespace

Ref<SummonCard> SummonCard::_activeCard;

void SummonCard::OnCreated() {
    flash->Enabled(false);
    _activeCard = nullptr;
}
void SummonCard::OnEnabled() { uiButton->onButtonPress.Add(this, &SummonCard::OnCardPress); }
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

// ---- touched

bool SummonCard::CanBePaid() const {
    if (IsUpgradeCard()) return SummonerController::CanUpgrade();
    return SummonerController::HaveSlotsToSummon() && SummonCardsPanel::CanSummonFollower(_assignedClass);
}

void SummonCard::OnCardPress(bool isPressed) {
    if (!isPressed || BattleFingers::IsSecond()) return;
    if (_currentState == State::Drag) _currentState = State::None;
    if (GameController::GameStarted() && !Permit::Allows(Permit::Act::SummonInFight)) return;

    if (_currentState == State::Click) {
        _currentState = State::ClickedDrag;
        Lessons::Did(Deed::TookLevelCard);
    } else if (_currentState == State::None) {
        if (!CanBePaid()) return UiMainController::Refuse(object);
        GameController::ClassToSummon(PlayerClassType::Summoner);
        OnCardClick();
        _currentState = State::Drag;
    } else {
        return;
    }
    Lessons::Did(Deed::TookCard);
}

void SummonCard::OnCardClick() {
    if (!CanBePaid()) return;
    IsUpgradeCard() ? SelectLevelUpSummoner(!ActiveCard()) : SelectUnitToSummon();
}

void SummonCard::SelectUnitToSummon() {
    if (GameController::GameIsPaused()) return;
    SummonerController::DeselectCurrentSkill();
    GameController::ClassToSummon() == _assignedClass ? CancelSummon() : BeginSummon();

    PlayerController::ChosenUnit(nullptr);
    PlayerController::SetChosenToMoveUnit(nullptr);
    GameController::SelectHitObj_Player(nullptr);
    GameController::HitObj_Enemy(nullptr);
}

void SummonCard::CancelSummon() {
    GameController::CancelSummon();
    SummonCardsPanel::HideSummonCardEffect();
    ActiveCard(nullptr);
    SummonerController::ShowSummonUnitComps(false);
    Lessons::Did(Deed::PutCardBack);
}

void SummonCard::BeginSummon() {
    GameController::ClassToSummon(_assignedClass);
    MainController::PlayAudio_SoundEffect("SFX_Tap_ClassToSummon");
    if (SummonerController::IsEngaged())
        SummonerController::ShowSummonUnitComps(true);
    else
        SummonerController::CanSummon(true);
    GameController::CurrentTapState(GameController::TapState::SummonUnit);
    SummonCardsPanel::DeselectOtherSummonCards(object);
    ActiveCard(this);
}

void SummonCard::SelectLevelUpSummoner(bool isSelect) {
    SummonerController* summoner = SummonerController::summoner;
    if (isSelect) {
        if (PlayerController::ChosenUnit() != summoner) PlayerController::ChosenUnit(summoner);
        SummonerController::ShowUpgradableSign(true, false);
        ActiveCard(this);
        Lessons::Did(Deed::TookLevelCard);
    } else {
        PlayerController::ChosenUnit(nullptr);
        SummonerController::ShowUpgradableSign(false, false);
        SummonCardsPanel::HideSummonCardEffect();
        ActiveCard(nullptr);
    }
    GameController::CurrentTapState(GameController::TapState::Normal);
}

// ---- the active card

SummonCard* SummonCard::ActiveCard() { return _activeCard; }

void SummonCard::ActiveCard(SummonCard* card) {
    if (card == _activeCard) return;
    if (_activeCard) _activeCard->Deselect();
    _activeCard = card;
    GameController::HoldsCard(card);
    if (card) card->Select();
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
    RevertFlashAttributes();
    Tween::CancelAll(flash->object);
    flash->Alpha(1);
    flash->Enabled(false);
    _currentState = State::None;
    selected->Enabled(false);

    Tut0Controller::FlashSummonCard();
    Tut1Controller::FlashUpgradeCard();
    if (!SummonerController::IsLevellingUp()) Lessons::Did(Deed::PutLevelCardBack);
}

void SummonCard::NullActiveCard() {
    if (!_activeCard) return;
    _activeCard->OnCardClick();
    ActiveCard(nullptr);
}

void SummonCard::PutBack() {
    SummonCard* card = ActiveCard();
    if (!card || card->_currentState == State::Click) return;
    card->IsUpgradeCard() ? card->SelectLevelUpSummoner(false) : card->CancelSummon();
    UiMainController::ShowGlowSprite(false);
}

void SummonCard::RevertFlashAttributes() {
    Helper::ChangeSprite(flash, WHITE);
    flash->MakePixelPerfect();
    flash->object->Parent(object);
    flash->object->LocalPosition({});
    flash->SortingOrder(0);
}
void SummonCard::ShowFriend() {
    Helper::ChangeSprite(flash, background->spriteName);
    flash->MakePixelPerfect();
    flash->object->LocalScale(flash->object->LocalScale() * HELD_SIZE);
}

// ---- the finger moves, and is lifted

void SummonCard::ActiveCardTap_Move(Object* hitGo, vec2 tapPos, vec3 hitPoint) {
    SummonCard* card = ActiveCard();
    if (!card) return;
    if (hitGo != card->object && card->CurrentState() != State::Click) {
        card->FollowFinger(tapPos);
        // For the upgrade card the battle shows it, round the summoner.
        if (card->IsUpgradeCard()) return;
        if (TapActions::CanSummonUnit(tapPos, hitPoint)) {
            const vec3 finger = AddMaths::InputToUiPos(tapPos, UISide::Center);
            UiMainController::ReposGlowSprite(finger, card->flash->Depth() - 1);
            UiMainController::ShowGlowSprite(true);
            return;
        }
    } else {
        card->flash->Enabled(false);
    }
    UiMainController::ShowGlowSprite(false);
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
    flash->object->LocalPosition({finger.x, finger.y, flash->object->LocalPosition().z});
}

void SummonCard::ActiveCardTap_Up(Object* hitGo, vec2 tapPos, vec3 hitPoint) {
    if (SummonCard* card = ActiveCard()) {
        const bool isOnCard = hitGo == card->object;
        if (isOnCard && card->CurrentState() == State::Drag) {
            card->CurrentState(State::Click);
            Lessons::Did(Deed::PutCardBack);
            Lessons::Did(Deed::PutLevelCardBack);
            return;
        }
        if (isOnCard) {
            if (card->CurrentState() == State::ClickedDrag) card->OnCardClick();
        } else if (card->IsUpgradeCard()) {
            TapActions::TapLevelUpSummoner(hitPoint, nullptr);
        } else {
            TapActions::SummonUnit(hitPoint);
            SummonerController::ShowUpgradableSign(false, SummonerController::IsEngaged());
        }
        NullActiveCard();
    }
    UiMainController::ShowGlowSprite(false);
}
