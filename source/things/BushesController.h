#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class ParticleSystem;
class Sprite;
enum class BushesColor;
struct SceneAssetSpawn;

/// A bush that shakes when somebody touches it and bursts open when somebody comes out. Some stand in the stage, and
/// let whoever fights behind them be seen; others are the disguise of an enemy, who switches them on and off himself.
class BushesController : public CachedTransformObject {
public:
    /// The season of the stage.
    static BushesColor MainBushesColor();
    /// Bushes of each season are a collection of their own: this one's, if the given one is that of bushes.
    static std::string InSeason(const std::string& collection);
    /// A free one of the stage takes this place.
    static void SpawnBushes(const SceneAssetSpawn& record);
    /// Shakes the one of that name.
    static void NudgeBushes(const std::string& sceneAssetName);
    /// Shakes the one of the stage under a finger: nobody sits in it, but who could know.
    static void Touch(vec3 finger);
    /// Nothing while it still shakes.
    void BushTap(bool playLeavesEffect);
    /// Somebody comes out.
    void BushSpread();
    void Hide();

    AnimatedSprite* bushAnim() const { return _bushAnim; }
    AnimatedSprite* effectAnim() const { return _effectAnim; }
    AnimatedSprite* effectAnim2() const { return _effectAnim2; }
    AnimatedSprite* bushSprite() const { return _bushAnim; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void OnDisabled() override;

private:
    bool IsDisguise() const;
    bool HidesSomebody() const;
    void OnShown(Sprite* bush);
    static bool SpriteCanPlay(const AnimatedSprite* animator, const std::string& clip);
    Sequence SpritePlay(Ref<AnimatedSprite> animator, std::string clip, std::string playOnComplete = "");

    Ref<AnimatedSprite> _bushAnim;
    Ref<AnimatedSprite> _effectAnim;   // a tap
    Ref<AnimatedSprite> _effectAnim2;  // leaves
    Ref<ParticleSystem> particle;
    std::string sceneAssetName;
    inline static Registry<BushesController> sceneBushes;  // without disguises
    DESCRIBE(BushesController, (CachedTransformObject), particle)
};
