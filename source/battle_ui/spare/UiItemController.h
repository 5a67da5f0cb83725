#pragma once

#include <string>
#include <vector>

#include "engine/Engine.h"
#include "engine/interface/Touchable.h"
#include "records/MessageList.h"

class UILabel;
class UISprite;

/// One of the objects that show what a stage's message consists of: a text, a picture, or a button that turns their
/// pages. It is free while it is disabled. Those of a set lie below an object with the set's name.
class UiItemController final : public Behaviour, public Touchable {
public:
    static void SetUpItem(const MessageList& list);
    /// The message goes, and the battle goes on.
    static void DisableAllItems();
    /// Among those that can be turned; none if there is no such item.
    static UiItemController* GetAffectedItem(const std::string& name);
    static const MessageList::Item* GetAffectedItem(const MessageList& list, const std::string& name);
    /// What the buttons say after one of them has turned a page.
    static void UpdateAffectedButtonsLabel();

    // ---- pages
    bool AtMinContent() const { return HasPages() && msgItem.currentContentIndex <= 0; }
    bool AtMaxContent() const;
    void PrevContent() { Turn(-1); }
    void NextContent() { Turn(1); }

    void OnClick() override;

    void OnCreated() override;
    void OnDisabled() override;

private:
    using Item = MessageList::Item;

    void Show(const Item& item, const MessageList& list);
    void ShowText();
    void ShowPicture(const std::string& spriteName);
    void ShowButton(const MessageList& list);
    bool HasPages() const;
    void Turn(int way);
    void WriteCaption();

    Item msgItem;
    std::string uiItemSetName;
    Ref<UILabel> label;
    Ref<UISprite> sprite;
    int index = 0;  // among all: the later ones lie in front

    inline static Registry<UiItemController> uiItems;
    DESCRIBE(UiItemController, ())
};
