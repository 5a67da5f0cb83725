#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"

/// All loaded units with the same name, which is stored in `type`.
struct ResourceBox {
    std::string type;
    std::vector<Ref<Object>> objects;

    void AddResource(Object* resource) { objects.push_back(resource); }
};

/// Keeps a list of the units that have been loaded.
class GameResourceManager : public CachedTransformObject {
public:
    inline static Ref<GameResourceManager> manager;

    /// Returns the object to which the manager is attached.
    static Object* Container() { return manager->CachedTransform(); }
    /// Adds a loaded object to the list if it is a unit. Ignores all other objects.
    void AddResource(Object* resource);
    /// Adds a loaded unit to the list. Ignores objects that are not units.
    void AddPlayerResource(Object* resource);
    /// Returns how many units with the name `type` have been loaded. `path` must be "Player/", the folder of the units.
    /// For any other folder, the result is 0.
    int ResourcesAmt(std::string_view type, std::string_view path);
    /// Returns the entry of `boxes` that contains the units with the name `type`, or null.
    static ResourceBox* GetBox(std::vector<ResourceBox>& boxes, std::string_view type);
    /// Takes all units out of the battle. They can be summoned again.
    static void DisableAll();

    void OnCreated() override;

private:
    std::vector<ResourceBox> players;
    DESCRIBE(GameResourceManager, (CachedTransformObject))
};
