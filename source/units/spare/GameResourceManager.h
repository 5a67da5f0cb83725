#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"

/// All loaded units that have the same name. The member `type` holds this name.
struct ResourceBox {
    std::string type;
    std::vector<Ref<Object>> objects;

    void AddResource(Object* resource) { objects.push_back(resource); }
};

/// Keeps a list of the units that have been loaded.
class GameResourceManager : public CachedTransformObject {
public:
    inline static Ref<GameResourceManager> manager;

    /// Returns the object that this behaviour belongs to.
    static Object* Container() { return manager->CachedTransform(); }
    /// Adds a loaded object to the list if it is a unit. Ignores all other objects.
    void AddResource(Object* resource);
    /// Like AddResource, but does not check the object's tag.
    void AddPlayerResource(Object* resource);
    /// Returns how many units of this name have been loaded. `path` is the folder of their templates. Only units are
    /// counted, so the result is 0 for all folders except "Player/".
    int ResourcesAmt(std::string_view type, std::string_view path);
    /// Returns the box of this type, or null.
    static ResourceBox* GetBox(std::vector<ResourceBox>& boxes, std::string_view type);
    /// Calls the function "Disable" on all units. They leave the battle and can be summoned again.
    static void DisableAll();

    void OnCreated() override;

private:
    std::vector<ResourceBox> players;
    DESCRIBE(GameResourceManager, (CachedTransformObject))
};
