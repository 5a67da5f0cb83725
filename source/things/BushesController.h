#pragma once

#include <string>

#include "core/CachedTransformObject.h"

class ParticleSystem;
class Sprite;
enum class BushesColor;
struct SceneAssetSpawn;

/// A bush that shakes when it is touched. Some bushes belong to the stage. They become transparent when characters are
/// behind them. Others are disguises: an enemy hides in such a bush, which bursts open when the enemy comes out.
class BushesController : public CachedTransformObject {
public:
    /// Returns the colour of all bushes of the stage. Each season has its own colour.
    static BushesColor MainBushesColor();
    /// Returns the name of the pictures to use instead of `collection` in the season of the stage. For "Bush", this can
    /// be "Amber Bush", for example. All other names are returned unchanged.
    static std::string CollectionInSeason(const std::string& collection);
    /// Places a bush at the position in `record`. Does nothing if all bushes are in use.
    static void SpawnBushes(const SceneAssetSpawn& record);
    /// Shakes the bush with this name. Bushes get their names from the stage's data.
    static void NudgeBushes(const std::string& sceneAssetName);
    /// Shakes the bush of the stage that was touched, if there is one. Ignores the bushes that are disguises.
    static void ShakeTouchedBush(vec3 touchPoint);
    /// Shakes the bush, unless it is still shaking. With `playLeavesEffect`, leaves fall from it.
    void BushTap(bool playLeavesEffect);
    /// Bursts the bush open, because an enemy comes out.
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
    bool HidesCharacter() const;
    void PlayIdleClip(Sprite* bush);
    static bool SpriteCanPlay(const AnimatedSprite* animator, const std::string& clip);
    Sequence SpritePlay(Ref<AnimatedSprite> animator, std::string clip, std::string nextClip = "");

    Ref<AnimatedSprite> _bushAnim;
    Ref<AnimatedSprite> _effectAnim;   // an effect behind the bush, shown when the bush shakes or bursts open
    Ref<AnimatedSprite> _effectAnim2;  // falling leaves
    Ref<ParticleSystem> particle;
    std::string sceneAssetName;
    inline static Registry<BushesController> sceneBushes;  // all bushes except those in which enemies hide
    DESCRIBE(BushesController, (CachedTransformObject), particle)
};
