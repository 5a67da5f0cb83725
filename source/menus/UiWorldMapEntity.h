#pragma once

#include <vector>

#include "core/CachedTransformObject.h"

class AnimatedSprite;

/// A group of figures that travel along the same path over the map, again and again.
struct MapEntity {
    struct TravelData {
        vec3 place{0};
        float time = 0;  // seconds in which the figures move from the previous point of their path to `place`
        DESCRIBE(TravelData, (), place, time)
    };
    Ref<Object> holder;
    float delay = 0;            // seconds between two journeys
    bool delayOnStart = false;  // whether the figures also wait for `delay` seconds before their first journey
    float fadeTime = 0;
    std::vector<TravelData> travelDatas;
    std::vector<Ref<AnimatedSprite>> entities;
    DESCRIBE(MapEntity, (), holder, delay, delayOnStart, fadeTime, travelDatas, entities)

    void Init();
    void SetEntitiesAlpha(float alpha) const;

private:
    /// Moves the figures along their path. Starts again `delay` seconds after they have faded out.
    void Tween();
};

/// The figures that move on the map: birds, and a cart on the road.
class UiWorldMapEntity : public CachedTransformObject {
public:
    inline static Ref<UiWorldMapEntity> worldMapEntity;
    /// Makes all figures start to move over the map. Only the first call has an effect.
    static void InitMapEntity();
    void OnCreated() override { worldMapEntity = this; }

private:
    std::vector<MapEntity> mapEntities;
    bool haveStarted = false;
    DESCRIBE(UiWorldMapEntity, (CachedTransformObject), mapEntities)
};
