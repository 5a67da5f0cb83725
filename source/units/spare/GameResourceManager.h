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

/// Knows the units that have been loaded.
class GameResourceManager : public CachedTransformObject {
public:
    inline static Ref<GameResourceManager> manager;

    static Object* Container() { return manager->CachedTransform(); }
    /// Takes units; other objects are none of its business.
    void AddResource(Object* resource);
    void AddPlayerResource(Object* resource);
    int ResourcesAmt(std::string_view type, std::string_view path);
    /// None if there is no box of that type.
    static ResourceBox* GetBox(std::vector<ResourceBox>& boxes, std::string_view type);
    static void DisableAll();

    void OnCreated() override;

private:
    std::vector<ResourceBox> players;
    DESCRIBE(GameResourceManager, (CachedTransformObject))
};
