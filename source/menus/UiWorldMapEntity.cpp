#include "menus/UiWorldMapEntity.h"

#include "engine/draw/Animator.h"

DESCRIBED_BEHAVIOUR(UiWorldMapEntity);

void UiWorldMapEntity::InitMapEntity() {
    if (!worldMapEntity || std::exchange(worldMapEntity->haveStarted, true)) return;
    for (MapEntity& entity : worldMapEntity->mapEntities) entity.Init();
}

void MapEntity::Init() {
    if (entities.empty() || travelDatas.empty() || !holder) return;
    SetEntitiesAlpha(0);
    UiWorldMapEntity::worldMapEntity->CallLater([this] { Tween(); }, delayOnStart ? delay : 0);
}

/// Moves the figures, such as a flock of birds, along their path over the map, again and again.
void MapEntity::Tween() {
    const auto fade = [this](float alpha) { SetEntitiesAlpha(alpha); };
    // The figures fade in while they leave the first point of their path.
    holder->LocalPosition(travelDatas.front().place);
    ::Tween::Value(holder, 0, 1, fadeTime, fade);

    TweenOptions afterPreviousLegs;
    for (std::size_t leg = 1; leg < travelDatas.size(); ++leg) {
        ::Tween::MoveLocal(holder, travelDatas[leg].place, travelDatas[leg].time, afterPreviousLegs);
        afterPreviousLegs.delay += travelDatas[leg].time;
    }
    // The figures fade out at the end of their path.
    ::Tween::Value(holder, 1, 0, fadeTime, fade, afterPreviousLegs);
    // After a pause, the next journey begins.
    UiWorldMapEntity::worldMapEntity->CallLater([this] { Tween(); }, afterPreviousLegs.delay + fadeTime + delay);
}

void MapEntity::SetEntitiesAlpha(float alpha) const {
    for (AnimatedSprite* sprite : entities)
        if (sprite) sprite->Alpha(alpha);
}
