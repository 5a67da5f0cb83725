#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/CachedTransformObject.h"

/// The loaded objects of one name.
struct ResourceBox {
    std::string type;
    std::vector<Ref<Object>> objects;

    void AddResource(Object* resource) { objects.push_back(resource); }
};

/// Keeps a list of the units that have been loaded.
class GameResourceManager : public CachedTransformObject {
public:
    inline static Ref<GameResourceManager> manager;

    static Object* Container() { return manager->CachedTransform(); }
    /// Adds a unit. Ignores all other objects.
    void AddResource(Object* resource);
    void AddPlayerResource(Object* resource);
    int ResourcesAmt(std::string_view type, std::string_view path);
    /// Returns null if there is no box of this type.
    static ResourceBox* GetBox(std::vector<ResourceBox>& boxes, std::string_view type);
    static void DisableAll();

    void OnCreated() override;

private:
    std::vector<ResourceBox> players;
    DESCRIBE(GameResourceManager, (CachedTransformObject))
};
