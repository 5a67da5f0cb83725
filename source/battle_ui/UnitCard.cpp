#include "battle_ui/UnitCard.h"

#include <string>

#include "core/Helper.h"
#include "core/TextureResourceManager.h"
#include "core/ZemHelper.h"

/// Loads the picture of a unit's card. `level` counts from 0: the card for level 2 has the number 1.
std::shared_ptr<Texture> UnitCard::LoadTexture(PlayerClassType classType, int level) {
    const auto* textures = TextureResourceManager::Instance();
    if (!textures) return nullptr;
    // The cards of Helix_Guard, for example, have the names "card_HelixGuard_0" and so on.
    const std::string name = Helper::SplitAndStitchString(ToText(classType), /*withSpaces=*/false);
    return textures->LoadTextureFromResources("Sprites/UnitCards/card_" + name + "_" + std::to_string(level) +
                                              (ZemHelper::IsHD() ? "_HD" : ""));
}
