#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// The card of a unit that can be hired for coins. A tap asks the player to confirm.
class RecruitCard : public CachedTransformObject {
public:
    /// Makes the card show a unit of this class.
    void UnitRecruit(PlayerClassType classType);
    PlayerClassType UnitRecruit() const { return unitRecruit; }
    /// Recruits the unit if the player has confirmed this. With `subtractsPrice`, its price is subtracted from the
    /// coins.
    void OnUnitRecruited(bool isConfirmed, bool subtractsPrice);

    void OnEnabled() override;
    void OnDisabled() override;

    // ---- for later
    /// Closes the message that the player has too few coins.
    void OnConfirm_NotEnoughResource(bool isConfirmed);

private:
    void Listen(bool shouldListen);
    void UpdateCardStatus();
    /// Updates the price tag, which shows whether the player can pay.
    void OnCoinsChanged(int) { UpdateCardStatus(); }
    void OnCardClick();
    void OnConfirm(bool isConfirmed) { OnUnitRecruited(isConfirmed, /*subtractsPrice=*/true); }

    Ref<UISprite> image;
    Ref<UILabel> name, desc, price;
    Ref<UISprite> coin;
    Ref<UISprite> ownedImage;        // the price tag, or the sign that the unit is owned
    Ref<UiButtonController> buyBtn;  // the whole card

    PlayerClassType unitRecruit{};
    DESCRIBE(RecruitCard, (CachedTransformObject), image, name, desc, price, coin, ownedImage, buyBtn, unitRecruit)
};
