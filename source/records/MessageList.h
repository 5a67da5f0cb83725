/*
 * Defines battle messages as plain records: a message owns its items by value, and each item keeps
 * its text, layout and button data together, so copying a message also copies its items and their
 * current content positions.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/data/Describe.h"
#include "engine/data/Space.h"
#include "engine/interface/UIWidget.h"
#include "records/TutorialTypes.h"

/// A message in a battle, made of texts, images and buttons.
struct MessageList {
    using AlertType = MessageAlertType;

    // One struct serves all kinds of item, so every item has the button and font fields, whatever
    // its `type`.
    struct Item {
        NESTED_ENUM(Type, SingleText, MultipleTexts, SingleImage, MultipleImages, Button)
        NESTED_ENUM(BtnFunction, NextContent, PrevContent, Close, UseRegenSkill, UseStarfallSkill, UseTrapSkill,
                    UseFumeSkill)

        Unread<std::string> uniqueId;
        std::string name;
        Type type = Type::SingleText;
        std::vector<std::string> content;
        Rect rect;
        std::string uiItemSetName;
        UISide labelPivot = UISide::BottomLeft;
        int fontSize = 0;
        // All four components, including alpha, are 0 until a color is set.
        Color fontColor{0, 0, 0, 0};
        std::string btnBGSpriteName;
        BtnFunction btnFunction = BtnFunction::NextContent;
        std::string btnAffectedItemName;
        // Starts at the first entry; if `content` is empty, even index 0 is out of range.
        int currentContentIndex = 0;
        DESCRIBE(Item, (), uniqueId, name, type, content, rect, uiItemSetName, labelPivot, fontSize, fontColor,
                 btnBGSpriteName, btnFunction, btnAffectedItemName, currentContentIndex)
    };

    std::string name;
    AlertType alertType = AlertType::Popup;
    std::string assignedTriggerName;
    Unread<bool> initBeforeStart, pauseGameOnInit;
    Unread<std::vector<std::string>> spriteNames;
    Unread<int> currentMessageIndex;
    std::vector<Item> items;
    DESCRIBE(MessageList, (), name, alertType, assignedTriggerName, initBeforeStart, pauseGameOnInit, spriteNames,
             currentMessageIndex, items)
};
