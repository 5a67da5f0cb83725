/*
 * Offers two independent starts: a delayed scene load, or a copied template.
 */
#include "game/spare/BootBehaviours.h"

#include "engine/scene/Templates.h"

DESCRIBED_BEHAVIOUR(InitScene);
DESCRIBED_BEHAVIOUR(TheOne);

void InitScene::OnStarted() {
    Time::Scale(1);
    Start(LoadMainScene());
}
Sequence InitScene::LoadMainScene() {
    co_await Seconds(10);
    Scene::Load("Scenes/MainScene");
}

void TheOne::OnStarted() {
    // If the template cannot be loaded, nothing is created.
    if (const Object* root = Templates::Load("Prefabs/FastLoad/MainSceneObject")) root->Copy(vec3(0));
}
