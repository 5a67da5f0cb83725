#include "things/BushesController.h"

#include <algorithm>

#include "battlefield/FingerHit.h"
#include "battlefield/GameController.h"
#include "battlefield/GroupSpriteController.h"
#include "battlefield/SceneInfoController.h"
#include "core/Helper.Choice.h"
#include "core/Helper.h"
#include "core/MainController.h"
#include "enemies/EnemyController.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Particles.h"

DESCRIBED_BEHAVIOUR(BushesController);

namespace {
constexpr const char* BUSH = "Bush";
constexpr float TRANSPARENT_ALPHA = 0.5f, ALPHA_CHANGE_PER_SECOND = 2;

/// Returns the name of a collection or clip for the stage's season: "Bush" or, for example, "Amber Bush".
std::string NameInSeason(const std::string& name) {
    const BushesColor color = BushesController::MainBushesColor();
    return color == BushesColor::Green ? name : ToText(color) + " " + name;
}
}  // namespace

BushesColor BushesController::MainBushesColor() { return SceneInfoController::ActiveSceneInfo().mainBushesColor; }

std::string BushesController::CollectionInSeason(const std::string& collection) {
    return collection == BUSH ? NameInSeason(collection) : collection;
}

/// Finds the sprites of the bush, and hides a bush of the stage until the stage places it.
void BushesController::OnCreated() {
    const auto findSprite = [this](const char* name, int orderOffset) {
        const Object* child = object->Child(name);
        auto* sprite = child ? child->Get<AnimatedSprite>() : nullptr;
        if (sprite) sprite->CollectionName(CollectionInSeason(sprite->CollectionName()));
        Helper::SetInheritSortingOrder(sprite, orderOffset);
        return sprite;
    };
    _bushAnim = findSprite("Bush", /*orderOffset=*/2);
    _effectAnim = findSprite("Effect", /*orderOffset=*/1);     // behind the bush
    _effectAnim2 = findSprite("Effect 2", /*orderOffset=*/3);  // falling leaves in front of the bush
    bushAnim()->onActivated.Add(this, &BushesController::PlayIdleClip);
    Helper::SetActive(effectAnim(), false);
    Helper::SetActive(effectAnim2(), false);
    if (IsDisguise()) return PlayIdleClip(bushAnim());  // the enemy shows and hides its disguise

    // This is a bush of the stage.
    sceneBushes.Add(this);
    if (particle) particle->Stop();
    Hide();
    Enabled(false);
}

bool BushesController::IsDisguise() const { return object->Parent() && object->Parent()->layer == Layer("Enemy"); }

/// Shows the bush as it is before it bursts open. Called when its sprite is activated.
void BushesController::PlayIdleClip(Sprite*) {
    bushAnim()->playAtStart = false;
    bushAnim()->Play(NameInSeason("Bush Idle"));
}

void BushesController::Hide() {
    for (AnimatedSprite* sprite : {bushAnim(), effectAnim(), effectAnim2()}) Helper::SetActive(sprite, false);
}

void BushesController::OnEnabled() {
    if (!IsDisguise()) Helper::SetActive(bushAnim(), true);
}

/// Makes a bush of the stage transparent while a character is behind it.
void BushesController::OnFrame() {
    if (IsDisguise()) return;
    const float alpha = bushAnim()->Alpha(), step = ALPHA_CHANGE_PER_SECOND * Time::Delta();
    const float targetAlpha = HidesCharacter() ? TRANSPARENT_ALPHA : 1;
    if (alpha != targetAlpha) bushAnim()->Alpha(std::clamp(targetAlpha, alpha - step, alpha + step));
}

/// Whether the bush hides a character that the player must be able to see. The bush then becomes transparent.
bool BushesController::HidesCharacter() const {
    const auto* group = object->Get<GroupSpriteController>();  // knows the figures that touch the bush
    if (!group) return false;
    for (const GroupSpriteController* nearbyGroup : group->NearbySpriteList()) {
        // z points up the screen, so what has a larger z is further back.
        const bool isBehindBush = nearbyGroup && nearbyGroup->object->Position().z > object->Position().z;
        if (!isBehindBush) continue;
        // An enemy that cannot be attacked may be hiding. A transparent bush would give it away.
        const auto* enemy = nearbyGroup->object->Get<EnemyController>();
        const bool mustBeSeen = enemy ? enemy->IsAttackable() : nearbyGroup->object->tag == Character::PLAYER_TAG;
        if (mustBeSeen) return true;
    }
    return false;
}

void BushesController::OnDisabled() {
    Hide();
    GameController::RemoveCharacter(object);
}

// ---- bushes of the stage

/// Takes a bush from the pool and places it as the record says. Does nothing if all bushes are in use.
void BushesController::SpawnBushes(const SceneAssetSpawn& record) {
    BushesController* bush = Helper::FirstFree(sceneBushes);
    if (!bush) return;
    bush->Enabled(true);
    bush->sceneAssetName = record.name;
    bush->object->Position(record.position);
    if (record.setAsCharacter) GameController::AddCharacter(bush->object);  // sorts it by depth among the characters
}

/// Shakes the bush of this name.
void BushesController::NudgeBushes(const std::string& sceneAssetName) {
    for (BushesController* bush : sceneBushes.All())
        if (bush->Enabled() && bush->sceneAssetName == sceneAssetName) return bush->BushTap(/*playLeavesEffect=*/false);
}

/// Shakes the bush of the stage that was touched, if there is one.
void BushesController::ShakeTouchedBush(vec3 touchPoint) {
    const auto testTouch = [touchPoint](const BushesController* bush) {
        return bush->Enabled() ? FingerHit(bush->object, {bush->bushSprite()}, touchPoint) : FingerHit();
    };
    if (auto* touched = FindTouched<BushesController>(sceneBushes.All(), testTouch))
        touched->BushTap(/*playLeavesEffect=*/true);
}

// ---- effects

/// Shakes the bush. Does nothing while it is still shaking.
void BushesController::BushTap(bool playLeavesEffect) {
    if (Helper::IsActive(effectAnim())) return;
    MainController::PlayAudio_SoundEffect("SFX_Bush_Tap");
    Start(SpritePlay(bushAnim(), NameInSeason("Bush Tap"), NameInSeason("Bush Idle")));
    Start(SpritePlay(effectAnim(), NameInSeason("Bush Tap Effect")));
    const std::string leaves = NameInSeason("Leaves Effect");
    if (playLeavesEffect && SpriteCanPlay(effectAnim2(), leaves)) Start(SpritePlay(effectAnim2(), leaves));
}

/// Bursts the bush open, because an enemy comes out.
void BushesController::BushSpread() {
    MainController::PlayAudio_SoundEffect("SFX_Bush_Reveal");
    Start(SpritePlay(bushAnim(), NameInSeason("Bush Spread")));
    Start(SpritePlay(effectAnim(), NameInSeason("Bush Spread Effect")));
    if (particle) particle->Play();
}

bool BushesController::SpriteCanPlay(const AnimatedSprite* animator, const std::string& clip) {
    return animator && !Helper::IsActive(animator) && animator->HasClip(clip);
}

/// Shows the sprite and plays a clip. Afterwards plays `nextClip`, or hides the sprite if `nextClip` is empty.
Sequence BushesController::SpritePlay(Ref<AnimatedSprite> animator, std::string clip, std::string nextClip) {
    Helper::SetActive(animator, true);
    const ClipMoment end = co_await animator->PlayToEnd(clip);
    if (end == ClipMoment::Exchanged) co_return;  // another clip has replaced this one
    if (nextClip.empty())
        Helper::SetActive(animator, false);
    else
        animator->Play(nextClip);
}
