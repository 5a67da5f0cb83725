#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// The card of a unit that can be hired for coins. A tap asks the player to confirm.
class RecruitCard : public CachedTransformObject {
public:
    /// Makes the card show the unit of this class. Despite its name, this does not recruit the unit.
    void UnitRecruit(PlayerClassType classType);
    PlayerClassType UnitRecruit() const { return unitRecruit; }
    /// Hires the unit if `isConfirmed` is true. If `subtractsPrice` is true, the player pays its price in coins.
    void OnUnitRecruited(bool isConfirmed, bool subtractsPrice);

    void OnEnabled() override;
    void OnDisabled() override;

    // ---- for later
    /// Closes the message that the player has too few coins. `isConfirmed` has no effect.
    void OnConfirm_NotEnoughResource(bool isConfirmed);

private:
    void Listen(bool shouldListen);
    void UpdateCardStatus();
    /// Draws the price tag again, because the tag shows whether the player has enough coins.
    void OnCoinsChanged(int) { UpdateCardStatus(); }
    void OnCardClick();
    void OnConfirm(bool isConfirmed) { OnUnitRecruited(isConfirmed, /*subtractsPrice=*/true); }

    Ref<UISprite> image;
    Ref<UILabel> name, desc, price;
    Ref<UISprite> coin;
    Ref<UISprite> ownedImage;        // the price tag, or a sign that the player owns the unit
    Ref<UiButtonController> buyBtn;  // the button that covers the whole card

    PlayerClassType unitRecruit{};
    DESCRIBE(RecruitCard, (CachedTransformObject), image, name, desc, price, coin, ownedImage, buyBtn, unitRecruit)
};
