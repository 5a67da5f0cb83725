#include "menus/CharacterBook.h"

#include "core/Helper.h"
#include "core/LocalizationManager.h"
#include "core/MainController.h"
#include "core/StatWords.h"
#include "core/UiButtonCustomController.h"
#include "engine/interface/Interface.h"
#include "menus/UiMainCollectionController.h"
#include "records/GameData.h"

DESCRIBED_BEHAVIOUR(CharacterBook);

void CharacterBook::OnCreated() {
    ListenToExitButtons(backBtn, exitBtn);
    object->Active(false);
}

// ---- boxes

/// Creates a box for each character in the book, as a copy of `unitBox`.
void CharacterBook::CreateBoxes() {
    if (!boxes.empty()) return;  // the boxes exist already
    for (const std::string& name : ClassNames()) {
        Object* box = unitBox->object->Copy(grid->object);
        box->name = name;
        boxes.push_back(box->Get<UiButtonCustomController>());
        boxes.back()->onButtonClick2.Add(this, &CharacterBook::OnBoxClick);  // passes the tapped box
    }
    grid->Reposition();
}

void CharacterBook::OpenAtFirstBox() {
    OpenBook();
    SetupCollection();
    if (auto* list = grid->object->Parent()->Get<UIDraggablePanel>()) list->ResetPosition();
}

void CharacterBook::SetupCollection() {
    for (int i = 0; i < static_cast<int>(boxes.size()); ++i) Helper::ChangeSprite(boxes[i]->display, BoxSpriteName(i));
    selected = NONE;
    if (!boxes.empty()) Select(0);
}

void CharacterBook::OnBoxClick(Object* box) {
    const int index = Helper::IndexOf(Helper::ToTransforms(boxes), box);
    if (index == selected || !IsUnlocked(index)) return;
    MainController::GenericTapSFX(/*soundIndex=*/0);
    Select(index);
}

void CharacterBook::Select(int index) {
    selected = index;
    for (const auto& box : boxes) box->highlight->Enabled(box == boxes[index]);
    ShowCharacter(index);
}

// ---- selected character

/// Shows the values of the selected character. The icons also depend on `attackType`, which is melee or ranged,
/// and on `combatType`, the kind of damage.
void CharacterBook::ShowStats(const BasicStats& stats, const CharacterDetail& detail, AttackType attackType,
                              CombatType combatType) {
    const ValueRange& attack = stats.attackValueRange;
    healthLabel->text = std::to_string(stats.health);
    attackLabel->text = fmt::format("{}-{}", attack.min, attack.max);
    attackSpeedLabel->text = StatWords::Speed(detail.coolDownSpeed);
    defenseLabel->text = StatWords::Defense(stats.defense, stats.magDefense);
    UiMainCollectionController::UpdateAttackAndSpeedIcons(attackSprite, attackSpeedSprite, attackType, combatType);
    UiMainCollectionController::UpdateDefenseIcon(defenseSprite, stats.defense, stats.magDefense);
}
