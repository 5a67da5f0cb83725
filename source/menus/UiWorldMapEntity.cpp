#include "menus/UiWorldMapEntity.h"

#include "engine/data/ClassTable.h"
#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(UiWorldMapEntity);

Ref<UiWorldMapEntity> UiWorldMapEntity::worldMapEntity;

void MapEntity::SetEntitiesAlpha(float _value) const {
    for (AnimatedSprite* sprite : entities)
        if (sprite) sprite->Alpha(_value);
}

void UiWorldMapEntity::InitMapEntity() {
    if (!worldMapEntity) return;
    worldMapEntity->StopAll();
    for (std::size_t i = 0; i < worldMapEntity->mapEntities.size(); ++i) {
        const MapEntity& entity = worldMapEntity->mapEntities[i];
        if (entity.entities.empty() || entity.travelDatas.size() < 2 || !entity.holder) continue;
        entity.SetEntitiesAlpha(0);
        worldMapEntity->Start(worldMapEntity->Travel(static_cast<int>(i)));
    }
}

Sequence UiWorldMapEntity::Travel(int index) {
    const MapEntity& entity = mapEntities[static_cast<std::size_t>(index)];
    if (entity.delayOnStart) co_await Seconds(entity.delay);
    while (true) {
        Tween::CancelAll(entity.holder);
        entity.holder->LocalPosition(entity.travelDatas.front().place);
        Tween::Value(entity.holder, 0, 1, entity.fadeTime, [this, index](float alpha) {
            mapEntities[static_cast<std::size_t>(index)].SetEntitiesAlpha(alpha);
        });
        for (std::size_t leg = 1; leg < entity.travelDatas.size(); ++leg) {
            Tween::MoveLocal(entity.holder, entity.travelDatas[leg].place, entity.travelDatas[leg].time);
            co_await Seconds(entity.travelDatas[leg].time);
        }
        entity.SetEntitiesAlpha(0);
        co_await Seconds(entity.fadeTime + entity.delay);
    }
}
