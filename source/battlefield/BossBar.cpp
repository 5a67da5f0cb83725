#include "battlefield/BossBar.h"

#include <algorithm>

#include "battlefield/ElbowRoom.h"
#include "core/Helper.h"
#include "engine/draw/Camera.h"

DESCRIBED_BEHAVIOUR(BossBar);

namespace {
constexpr float BELOW_THE_STARS = 0.76f;  // part of the way from the centre of the view to its upper edge
}

void BossBar::OnFrame() {
    const Camera* camera = Camera::Main();
    if (!camera) return;
    const float top = camera->object->Position().z + BELOW_THE_STARS * camera->orthographicSize;
    Helper::reposLocalZ(object, std::clamp(top - ElbowRoom::SeenAt(object->Parent()).z, 0.0f, height));
}
