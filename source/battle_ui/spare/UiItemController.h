#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"
#include "records/MessageList.h"

class UILabel;
class UISprite;

/// Shows one part of a message in a battle: a text, an image or a button. The component is disabled while no message
/// uses it.
class UiItemController final : public Behaviour, public Touchable {
public:
    /// Shows a message.
    static void SetUpItem(const MessageList& list);
    /// Closes the message and continues the battle.
    static void DisableAllItems();
    /// Returns the visible text or image with this name. Only finds texts and images with pages that the player can
    /// turn. Returns null if there is none.
    static UiItemController* GetAffectedItem(const std::string& name);
    /// Returns the text, image or button that is named `name` in the message `list`, or null.
    static const MessageList::Item* GetAffectedItem(const MessageList& list, const std::string& name);
    /// Updates the captions of the message's buttons, such as "Next" or "Close", after a page has been turned.
    static void UpdateAffectedButtonsLabel();

    // ---- pages of a text or image
    bool AtMinContent() const { return HasPages() && msgItem.currentContentIndex <= 0; }
    bool AtMaxContent() const;
    void PrevContent() { TurnPages(-1); }
    void NextContent() { TurnPages(1); }

    void OnClick() override;

    void OnCreated() override;
    void OnDisabled() override;

private:
    using Item = MessageList::Item;

    void Show(const Item& item, const MessageList& list);
    void ShowText();
    void ShowImage(const std::string& spriteName);
    void ShowButton(const MessageList& list);
    bool HasPages() const;
    void TurnPages(int pageOffset);
    void UpdateCaption();

    Item msgItem;
    std::string uiItemSetName;
    Ref<UILabel> label;
    Ref<UISprite> sprite;
    int index = 0;  // objects with a higher index lie in front

    inline static Registry<UiItemController> uiItems;
    DESCRIBE(UiItemController, ())
};
