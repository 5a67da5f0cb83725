#include "things/ItemDropController.h"

DESCRIBED_BEHAVIOUR(ItemDropController);

void ItemDropController::Drop() {
    ground = object->LocalPosition().z;
    if (dropDirection == Direction::Up) {
        Start(DropUp());
        return;
    }
    CalculateDistances();
    std::vector<float> ways = distances;
    if (dropDirection == Direction::Left)
        for (float& way : ways) way = -way;
    Start(Bounce(ways));
}

void ItemDropController::CalculateDistances() {
    if (distances.empty()) distances = {0.6f * distance, 0.4f * distance};
}

void ItemDropController::Rise(float height, float seconds) {
    Tween::MoveLocalZ(object, ground + height, seconds, {.ease = TweenType::easeOutQuad});
}

void ItemDropController::Fall(float seconds) {
    Tween::MoveLocalZ(object, ground, seconds, {.ease = TweenType::easeInQuad});
}

Sequence ItemDropController::Bounce(std::vector<float> ways) {
    const float each = time / float(ways.size());
    float x = object->LocalPosition().x, height = startHeight;
    for (const float way : ways) {
        x += way;
        Tween::MoveLocalX(object, x, each);
        Rise(height, each / 2);
        co_await Seconds(each / 2);
        Fall(each / 2);
        co_await Seconds(each / 2);
        height /= 2;
    }
    co_await Seconds(each / 2);
    ItemDropped();
}

Sequence ItemDropController::DropUp() {
    for (const float height : {startHeight, startHeight / 2}) {
        Rise(height, time / 4);
        co_await Seconds(time / 4);
        Fall(time / 4);
        co_await Seconds(time / 4);
    }
    ItemDropped();
}
