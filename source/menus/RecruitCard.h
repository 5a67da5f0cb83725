#pragma once

#include "core/CachedTransformObject.h"
#include "records/ClassAndSkill.h"

class UILabel;
class UISprite;
class UiButtonController;

/// A unit that coins bring to the summoner's table. A tap asks whether to pay.
class RecruitCard : public CachedTransformObject {
public:
    void UnitRecruit(PlayerClassType classType);
    PlayerClassType UnitRecruit() const { return unitRecruit; }
    void OnUnitRecruited(bool recruited, bool willReduceCoins);

    void OnEnabled() override;
    void OnDisabled() override;

    // ---- for later, when somebody asks in front of the note that there are too few coins
    void OnConfirm_NotEnoughResource(bool confirm);

private:
    void Listen(bool listens);
    void UpdateCardStatus();
    /// Whoever has been hired is paid by then.
    void OnCoinsChanged(int) { UpdateCardStatus(); }
    void OnCardClick();
    void OnConfirm(bool confirm) { OnUnitRecruited(confirm, true); }

    Ref<UISprite> image;
    Ref<UILabel> name, desc, price;
    Ref<UISprite> coin;
    Ref<UISprite> ownedImage;        // its price tag, or the sign that it is here
    Ref<UiButtonController> buyBtn;  // the whole card

    PlayerClassType unitRecruit{};
    DESCRIBE(RecruitCard, (CachedTransformObject), image, name, desc, price, coin, ownedImage, buyBtn, unitRecruit)
};
