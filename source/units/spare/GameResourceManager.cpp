/*
 * Groups loaded units into boxes by object name, so that they can be counted by name or disabled
 * together. AddResource filters by tag and AddPlayerResource by component, and both counting and
 * disabling read the boxes filled there.
 */
#include "units/spare/GameResourceManager.h"

#include "records/Helper.Lists.h"
#include "units/PlayerController.h"

DESCRIBED_BEHAVIOUR(GameResourceManager);

void GameResourceManager::OnCreated() { manager = this; }

void GameResourceManager::AddResource(Object* resource) {
    if (resource->tag == Character::PLAYER_TAG) AddPlayerResource(resource);
}

void GameResourceManager::AddPlayerResource(Object* resource) {
    if (!resource->Get<PlayerController>()) return;
    ResourceBox* box = GetBox(players, resource->name);
    // The first unit with a name opens its box. Use the pointer at once, because a later
    // emplace_back can move the boxes.
    if (!box) box = &players.emplace_back(ResourceBox{resource->name, {}});
    box->AddResource(resource);
}

int GameResourceManager::ResourcesAmt(std::string_view type, std::string_view path) {
    const ResourceBox* box = path == "Player/" ? GetBox(players, type) : nullptr;
    return box ? static_cast<int>(box->objects.size()) : 0;
}

ResourceBox* GameResourceManager::GetBox(std::vector<ResourceBox>& boxes, std::string_view type) {
    return Helper::FindByMember(boxes, &ResourceBox::type, type);
}

// Works through `manager`, so OnCreated must have run before this call.
void GameResourceManager::DisableAll() {
    for (const ResourceBox& box : manager->players)
        for (Object* resource : box.objects)
            if (resource) resource->Call("Disable");
}
