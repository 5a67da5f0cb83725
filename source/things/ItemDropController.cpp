#include "things/ItemDropController.h"

DESCRIBED_BEHAVIOUR(ItemDropController);

/// Lets the object jump out of its source, straight up or in bounces to the side.
void ItemDropController::Drop() {
    ground = object->LocalPosition().z;
    if (dropDirection == Direction::Up) {
        Start(DropUp());
        return;
    }
    CalculateDistances();  // how far each bounce goes to the right
    std::vector<float> bounceDistances = distances;
    if (dropDirection == Direction::Left)
        for (float& bounceDistance : bounceDistances) bounceDistance = -bounceDistance;
    Start(Bounce(bounceDistances));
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

/// Bounces to the side. Each bounce is half as high as the one before.
Sequence ItemDropController::Bounce(std::vector<float> bounceDistances) {
    const float bounceSeconds = time / float(bounceDistances.size());
    float x = object->LocalPosition().x, height = startHeight;
    for (const float bounceDistance : bounceDistances) {
        x += bounceDistance;
        Tween::MoveLocalX(object, x, bounceSeconds);
        Rise(height, bounceSeconds / 2);
        co_await Seconds(bounceSeconds / 2);
        Fall(bounceSeconds / 2);
        co_await Seconds(bounceSeconds / 2);
        height /= 2;
    }
    co_await Seconds(bounceSeconds / 2);  // the object rests for a moment before it counts as landed
    ItemDropped();                        // tells the listeners that the object has landed
}

/// Bounces twice on the spot.
Sequence ItemDropController::DropUp() {
    for (const float height : {startHeight, startHeight / 2}) {
        Rise(height, time / 4);
        co_await Seconds(time / 4);
        Fall(time / 4);
        co_await Seconds(time / 4);
    }
    ItemDropped();  // tells the listeners that the object has landed
}
