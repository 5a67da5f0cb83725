#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;

/// Somebody who travels over the map, again and again.
struct MapEntity {
    struct TravelData {
        vec3 place{0};
        float time = 0;  // of the leg that ends there
        DESCRIBE(TravelData, (), place, time)
    };
    Ref<Object> holder;
    float delay = 0;
    bool delayOnStart = false;
    float fadeTime = 0;
    std::vector<TravelData> travelDatas;
    std::vector<Ref<AnimatedSprite>> entities;
    DESCRIBE(MapEntity, (), holder, delay, delayOnStart, fadeTime, travelDatas, entities)

    void Init();
    void SetEntitiesAlpha(float _value) const;

private:
    /// One journey, and then the next.
    void Tween();
};

/// Keeps the map alive: birds, and a cart on the road.
class UiWorldMapEntity : public CachedTransformObject {
public:
    inline static Ref<UiWorldMapEntity> worldMapEntity;
    /// Sends everybody on their way, once; later calls change nothing.
    static void InitMapEntity();
    void OnCreated() override { worldMapEntity = this; }

private:
    std::vector<MapEntity> mapEntities;
    bool areOnTheirWay = false;
    DESCRIBE(UiWorldMapEntity, (CachedTransformObject), mapEntities)
};
