// Finds mistakes in templates that cause no error message in the game, such as missing clips and characters that cannot
// be defeated.
#include <iterator>
#include <set>

#include "battlefield/GameController.h"
#include "check/Checks.h"
#include "core/Helper.h"
#include "enemies/ActiveSkill_SpecialAttack.h"
#include "enemies/EnemyController.h"
#include "enemies/Farewell.h"
#include "enemies/PassiveSkill_Multiply.h"
#include "engine/data/ClassTable.h"
#include "engine/data/Resources.h"
#include "engine/data/Text.h"
#include "engine/draw/Animator.h"
#include "engine/draw/Particles.h"
#include "engine/input/Collider.h"
#include "engine/scene/Templates.h"
#include "engine/sound/Sound.h"
#include "records/EnemyClassType.h"
#include "spells/BaseSpellBook.h"
#include "spells/LevelUpListener.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/ZemStaff.h"
#include "things/ItemController.h"
#include "things/ObstacleController.h"
#include "things/TrollTrapController.h"
#include "units/PlayerController.h"
#include "units/UpgradeController.h"

using ContentCheck::FaultReporter;

namespace {
constexpr float MAX_SPEED = 60;  // in units of the battlefield per second
/// Members that say which enemy, unit, item or projectile a template is.
constexpr std::string_view TYPE_MEMBERS[] = {"classType", "itemType", "bulletType"};
/// How the names of members end that contain names of clips.
constexpr std::string_view CLIP_MEMBER_ENDINGS[] = {"Anim", "Anims", "AnimName", "AnimationName", "animationName"};

/// Returns the animated sprite of a character, or null if it has no pictures.
const AnimatedSprite* FigureOf(const Object* character) {
    const Object* sprite = character ? character->Child("Sprite") : nullptr;
    const auto* figure = sprite ? sprite->Get<AnimatedSprite>() : nullptr;
    return figure && figure->Collection() ? figure : nullptr;
}

void CheckHasClip(const Behaviour& behaviour, const std::string& clip, const FaultReporter& complain) {
    const AnimatedSprite* figure = FigureOf(behaviour.object);
    if (!figure || clip.empty() || figure->HasClip(clip)) return;
    std::vector<std::string> clips;
    for (const Clip& existingClip : figure->Collection()->Clips()) clips.push_back(existingClip.name);
    complain.At(clip, "{} has no clip \"{}\"{}", figure->CollectionName(), clip, SuggestNearest(clip, clips));
}

/// Checks that the clips which a behaviour names exist in the object's pictures. Skips base templates, which have no
/// pictures.
void CheckClipNames(const Behaviour& behaviour, const FaultReporter& complain) {
    const bool namesClipsOfCaster = dynamic_cast<const BaseSpellBook*>(&behaviour);
    if (namesClipsOfCaster || !behaviour.Table() || (behaviour.object->Child("Sprite") && !FigureOf(behaviour.object)))
        return;
    std::set<std::string> clips;
    for (const AnimatedSprite* sprite : behaviour.object->AllBelow<AnimatedSprite>(Inactive::Include))
        if (sprite->Collection())
            for (const Clip& clip : sprite->Collection()->Clips()) clips.insert(clip.name);
    if (clips.empty()) return;
    for (const Member& member : behaviour.Table()->members) {
        const Type& type = member.type();
        const bool isText = &type == &TypeOf<std::string>() || &type == &TypeOf<std::vector<std::string>>();
        if (!isText ||
            std::ranges::none_of(CLIP_MEMBER_ENDINGS, [&](auto ending) { return member.name.ends_with(ending); }))
            continue;
        for (const std::string& name : Text::Split(type.AsText(member.AddressIn(&behaviour)), ","))
            if (const std::string clip(Text::Trim(name));
                !clip.empty() && !clips.contains(clip) && complain.IsSetInFile(type, member.AddressIn(&behaviour)))
                complain.At(clip, "nobody has drawn a clip \"{}\"{}", clip,
                            SuggestNearest(clip, {clips.begin(), clips.end()}));
    }
}

/// Checks the skills of a character: each is learned once and at the right level, and the figure has a clip for it. The
/// clips of skills are baked only for figures that list them among their `abilities`. A staff holds all skills of a
/// character, and a spell book describes how one of them is cast.
void CheckSkills(const ZemStaff& staff, const FaultReporter& complain) {
    const Object* caster = staff.object->Parent();
    const AnimatedSprite* figure = FigureOf(caster);
    if (!figure) return;
    std::vector<UnitSkill> skills = staff.initSkills;
    const auto* library = Templates::Load("Skills/SpellBooksLibrary")->Get<SpellBooksLibrary>();

    int level = 1;  // the first entry of levelUpPathInfos is for level 2
    if (const auto* levelUpSkills = caster->Get<LevelUpListener>())
        for (const LvlUpSkillsInfo& skillsAtLevel : levelUpSkills->levelUpPathInfos) {
            ++level;
            for (const SkillUnlockedInfo& skillChoice : skillsAtLevel.skillsInfos)
                for (const UnitSkill skill : skillChoice.skills) {
                    skills.push_back(skill);
                    if (const auto* info = library->GetSpellBookInfo(skill); info && info->toLevel != level)
                        complain.At(ToText(skill),
                                    "he learns {} at level {}, but its toLevel in Skills/SpellBooksLibrary.xml is {}",
                                    skill, level, info->toLevel);
                }
        }

    for (auto skill = skills.begin(); skill != skills.end(); ++skill)
        if (std::find(skills.begin(), skill, *skill) != skill)
            complain.At(ToText(*skill), "he learns {} twice", *skill);
    for (const BaseSpellBook* book : staff.object->AllBelow<BaseSpellBook>(Inactive::Include))
        if (!book->animationName.empty() && !figure->HasClip(book->animationName))
            complain("\"{}\" needs the clip \"{}\", which {} does not have", book->object->name, book->animationName,
                     figure->CollectionName());
    for (const UnitSkill skill : skills) {
        const BaseSpellBook* book = library->GetSpellBook(skill);
        if (!library->GetSpellBookInfo(skill))
            complain.At(ToText(skill), "Skills/SpellBooksLibrary.xml has no entry for {}", skill);
        else if (book && !book->animationName.empty() && !figure->HasClip(book->animationName))
            complain.At(ToText(skill), "{} needs the clip \"{}\": add it to the abilities of {}", skill,
                        book->animationName, figure->CollectionName());
    }
}

/// Checks that each attack clip has a frame at which it hits, and that this frame exists.
void CheckAttackFrames(const Behaviour& fighter, const std::vector<AnimFramePreset>& attackFrames,
                       const FaultReporter& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    for (const char* attackClip : {"Attack", "Critical", "Range Attack"})
        if (figure && figure->HasClip(attackClip) &&
            !std::ranges::count(attackFrames, attackClip, &AnimFramePreset::animName))
            complain.About(attackFrames, "\"{}\" hits nobody: it has no AnimFramePreset", attackClip);
    for (const AnimFramePreset& attack : attackFrames) {
        const Clip* clip = figure ? figure->FindClip(attack.animName) : nullptr;
        for (const int frame : attack.framePresets)
            if (clip && (frame < 0 || frame >= std::ssize(clip->frames)))
                complain.About(attack.framePresets, "\"{}\" hits at frame {}, but has only {} frames", attack.animName,
                               frame, clip->frames.size());
    }
}

/// Checks that the sounds exist that a battle plays for this enemy or unit.
void CheckSounds(const EnemyController& enemy, const FaultReporter& complain) {
    const bool canAttack = FigureOf(enemy.object) && enemy.combatType != CombatType::Trap;
    const std::string name = ToText(enemy.classType), attackSound = GameController::AudioMaker_Battle(
                                                          name, /*isRangedAttack=*/false, /*isCritical=*/false);
    for (const std::string& sound : {attackSound, attackSound + "_Hit", GameController::AudioMaker_Death(name)})
        if (canAttack && !Sound::HasCue(sound)) complain.At(name, "{} has no sound {}", name, sound);
}
void CheckSounds(const PlayerController& unit, const FaultReporter& complain) {
    const bool isShooter = unit.attackType == AttackType::Range;
    const std::string name = unit.ClassName(),
                      attackSound = GameController::AudioMaker_Battle(name, isShooter, /*isCritical=*/false);
    std::vector<std::string> sounds{attackSound, "SFX_" + name + "_RaiseWeapon", "SFX_" + name + "_KeepWeapon"};
    if (isShooter) sounds.push_back(attackSound + "_Hit");
    for (const std::string& sound : sounds)
        if (FigureOf(unit.object) && !Sound::HasCue(sound)) complain.At(name, "{} has no sound {}", name, sound);
}

/// Checks that a character has a figure. An invisible one could not be attacked, so the fight would never end. Skips
/// base templates, which have no class.
template <class Fighter>
void CheckHasFigure(const Fighter& fighter, const FaultReporter& complain) {
    const Object* sprite = fighter.object->Child("Sprite");
    const auto* figure = sprite ? sprite->template Get<AnimatedSprite>() : nullptr;
    if ((!figure || figure->CollectionName().empty()) &&
        complain.IsSetInFile(TypeOf<typename Fighter::ClassType>(), &fighter.classType))
        complain.About(fighter.classType, "nobody sees him: his Sprite needs the collection of his figure");
}

/// Checks the basic values of a character, such as health, speed and reach.
void CheckBasicValues(const Character& fighter, const CharacterDetail& stats, const char* tagAndLayer,
                      const FaultReporter& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    if (!figure) return;
    const Object& object = *fighter.object;
    // The tag, the layer and the collider come from the template from which all enemies or all units start.
    if (object.tag != tagAndLayer || object.layer != Layer(tagAndLayer) || !object.Get<Collider>())
        complain("he is no {}: does he start from one of their families? Write from=\"Prefabs/{}/..\" in his template",
                 tagAndLayer, tagAndLayer);
    if (stats.health <= 0) complain.About(stats.health, "without health nobody could beat him");
    if (stats.coolDownSpeed <= 0 && figure->HasClip("Attack"))
        complain.About(stats.coolDownSpeed, "he attacks without a pause: set his coolDownSpeed");
    if (fighter.shootPos && fighter.shootPos->LocalPosition() == vec3(0))
        complain("his shots start at his feet: set the position of {}", fighter.shootPos->name);
    if (fighter.attackRadius <= 0)
        complain.About(fighter.attackRadius, "his attacks cannot reach anybody: set his attackRadius");
    if (fighter.speed > MAX_SPEED) complain.About(fighter.speed, "he runs too fast to be seen: lower his speed");
    if (figure->HasClip("Attack") && stats.attackValueRange.max <= 0)
        complain.About(stats.attackValueRange, "his attacks do no damage: set his attackValueRange");
    if (fighter.speed <= 0 && figure->HasClip("Walk")) complain.About(fighter.speed, "he cannot walk: set his speed");
}

/// Checks the pause between shots. It is a value of its own, beside the pause between attacks in close combat.
void CheckShotInterval(const PlayerController& unit, const FaultReporter& complain) {
    const float& secondsBetweenShots = unit.characterDetail.coolDownSpeed_range;
    if (unit.attackType == AttackType::Range && secondsBetweenShots <= 0 && FigureOf(unit.object))
        complain.About(secondsBetweenShots, "he shoots without a pause: set his coolDownSpeed_range");
}

/// Checks that a template has the type that its file name says: "Prefabs/Enemy/Goo" must have the class Goo.
void CheckTypeMatchesFileName(const Behaviour& behaviour, const FaultReporter& complain) {
    if (behaviour.object->Parent() || !behaviour.Table()) return;
    std::string fileName = behaviour.object->name;
    std::ranges::replace(fileName, ' ', '_');
    for (const Member& member : behaviour.Table()->members) {
        const bool isTypeMember = std::ranges::count(TYPE_MEMBERS, member.name) > 0;
        const auto* enumType = isTypeMember ? dynamic_cast<const EnumType*>(&member.type()) : nullptr;
        // Templates such as "Unit Bow", from which others start, have no type of their own.
        if (!enumType ||
            std::ranges::none_of(enumType->names, [&](const auto& enumerator) { return fileName == enumerator.name; }))
            continue;
        if (const std::string writtenType = enumType->AsText(member.AddressIn(&behaviour)); writtenType != fileName)
            complain.At(writtenType, "the file is named {}, but its {} is {}", behaviour.object->name, member.name,
                        writtenType);
    }
}

/// Checks an enemy that splits into other enemies when it dies. They must not lead to the same enemy again.
void CheckSplitting(const PassiveSkill_Multiply& skill, const FaultReporter& complain) {
    if (!complain.IsSetInFile(TypeOf<EnemyClassType>(), &skill.enemyClass))
        return complain("no enemies appear when he dies: set an enemyClass");
    if (skill.amountToSpawn <= 0)
        complain.About(skill.amountToSpawn, "no enemies appear when he dies: set an amountToSpawn");
    const auto* enemy = skill.object->Get<EnemyController>();
    std::set<EnemyClassType> splitClasses;
    if (enemy) splitClasses.insert(enemy->classType);
    for (const PassiveSkill_Multiply* splitSkill = &skill; splitSkill;) {
        if (!splitClasses.insert(splitSkill->enemyClass).second)
            return complain.About(skill.enemyClass, "the splitting never ends, because it leads to a {} again",
                                  splitSkill->enemyClass);
        const Object* nextPrefab = Templates::Load(
            "Prefabs/Enemy/" + Helper::SplitAndStitchString(ToText(splitSkill->enemyClass), /*withSpaces=*/true));
        splitSkill = nextPrefab ? nextPrefab->Get<PassiveSkill_Multiply>() : nullptr;
    }
}

/// Checks that no level is missing or free, and that each level that sets the health gives more than the ones before.
void CheckLevelUps(const UpgradeController& upgrades, const FaultReporter& complain) {
    Checks::ReportDuplicates(upgrades.levelUps, &LevelUp::toLevel, "levels", complain);
    const auto* unit = upgrades.object->Get<PlayerController>();
    float previousHealth = 0;
    for (int nextLevel = 2; const LevelUp& levelUp : upgrades.levelUps) {
        const int expectedLevel = nextLevel++;
        if (levelUp.toLevel != expectedLevel)
            complain.About(levelUp.toLevel, "toLevel must be {} here: the levels follow each other without a gap",
                           expectedLevel);
        if (levelUp.manaRequired <= 0 && unit && unit->characterDetail.mana > 0)
            complain.About(levelUp.manaRequired, "the level costs nothing: set its manaRequired");
        const auto* healthUpgrade = levelUp.GetUpgrade(UpgradeType::Health);
        if (!healthUpgrade || healthUpgrade->valueType != LevelUp::UpgradeSetting::ValueType::Replace) continue;
        if (healthUpgrade->value <= previousHealth ||
            (unit && healthUpgrade->value <= static_cast<float>(unit->characterDetail.health)))
            complain.About(*healthUpgrade, "this level gives him no more health than he had before");
        previousHealth = healthUpgrade->value;
    }
    const auto* levelUpSkills = upgrades.object->Get<LevelUpListener>();
    if (levelUpSkills && levelUpSkills->levelUpPathInfos.size() > upgrades.levelUps.size())
        complain("he never learns his last skills: he has only {} levels to gain", upgrades.levelUps.size());
}

/// Checks the duration and the clips of an ailment, such as poison.
void CheckAilment(const AilmentDetail& ailment, const FaultReporter& complain) {
    if (ailment.ailmentType == StatusAilment::Normal) return;
    if (ailment.affectTime <= 0) complain.About(ailment.affectTime, "{} needs an affectTime", ailment.ailmentType);
    const auto ailmentClips = Collection::LoadByName("Ailment");
    for (const std::string* clip : {&ailment.ailmentStartAnim, &ailment.ailmentEndAnim})
        if (ailmentClips && !clip->empty() && !ailmentClips->FindClip(*clip))
            complain.About(*clip, "the collection \"Ailment\" has no clip \"{}\"", *clip);
}

/// Checks that a trap that causes an ailment, such as poison, has a radius.
void CheckEnemySkill(const EnemyController::EnemySkill& skill, const FaultReporter& complain) {
    if (skill.ailmentToCause.ailmentType != StatusAilment::Normal && skill.effectRadius <= 0)
        complain.About(skill.effectRadius, "this trap affects nobody: set its effectRadius");
}

/// Checks that the clip of a projectile's hit effect exists.
void CheckHitEffect(const ProjectileInfo& projectile, const FaultReporter& complain) {
    const auto effectClips = Collection::LoadByName("Unit Effect");
    if (effectClips && !projectile.hitEffectName.empty() && !effectClips->FindClip(projectile.hitEffectName))
        complain.About(projectile.hitEffectName, "the collection \"Unit Effect\" has no clip \"{}\"",
                       projectile.hitEffectName);
}
void CheckBulletTemplate(const BulletType& bullet, const FaultReporter& complain) {
    if (!Resources::Has("Prefabs/Weapon/" + ToText(bullet) + ".xml"))
        complain.About(bullet, "there is no Prefabs/Weapon/{}.xml", bullet);
}

// ---- items and other objects on the battlefield

void CheckItem(const ItemController& item, const FaultReporter& complain) {
    if (item.effect <= 0 && item.itemType != ItemType::Empty && item.itemType != ItemType::CardUnlock)
        complain.About(item.effect, "this item does nothing when it is picked up: set its effect");
}
void CheckBarricade(const ObstacleController& barricade, const FaultReporter& complain) {
    if (!FigureOf(barricade.object)) return;
    if (barricade.initialHealth <= 0)
        complain.About(barricade.initialHealth, "this barricade cannot block the way: set its initialHealth");
    if (barricade.surroundMarks.empty())
        complain.About(barricade.surroundMarks, "units cannot attack this barricade: it has no surroundMarks");
}
void CheckBoxCollider(const BoxCollider& box, const FaultReporter& complain) {
    if (std::min({box.size.x, box.size.y, box.size.z}) <= 0)
        complain.About(box.size, "a box without a size cannot be touched");
}
/// Checks that a trap has its damage and its clips for each number of taps until the player has broken it.
void CheckTrollTrap(const TrollTrapController& trap, const FaultReporter& complain) {
    for (const char* list : {"damages", "idleStateAnims", "attackStateAnims"})
        if (ClassTable::MemberAsText(trap, std::string(list) + ".size") != ClassTable::MemberAsText(trap, "maxUsage"))
            complain("its maxUsage must be the number of its {}", list);
}
void CheckParticles(const ParticleSystem& particles, const FaultReporter& complain) {
    for (const vec2* range : {&particles.size, &particles.life, &particles.speed})
        if (range->x > range->y) complain.About(*range, "from {} to {} is no range", range->x, range->y);
}

/// Checks a step of a boss's last scene: the figure must have the clip that it plays.
void CheckFarewellCue(const Farewell::Cue& cue, const FaultReporter& complain) {
    const auto* figure = cue.who ? cue.who->Get<AnimatedSprite>() : nullptr;
    if (figure && figure->Collection() && !cue.clip.empty() && !figure->HasClip(cue.clip))
        complain.About(cue.clip, "{} has no clip \"{}\"", figure->CollectionName(), cue.clip);
}

}  // namespace

void Checks::AddFigureChecks() {
    ContentCheck::Add<ZemStaff>(&CheckSkills);
    ContentCheck::Add<EnemyController>([](const EnemyController& enemy, const FaultReporter& complain) {
        for (const AnimFramePreset& attack : enemy.animFramePresets) CheckHasClip(enemy, attack.animName, complain);
        CheckAttackFrames(enemy, enemy.animFramePresets, complain);
        CheckSounds(enemy, complain);
        CheckHasFigure(enemy, complain);
        CheckBasicValues(enemy, enemy.enemyDetail, "Enemy", complain);
    });
    ContentCheck::Add<PlayerController>([](const PlayerController& unit, const FaultReporter& complain) {
        CheckAttackFrames(unit, unit.attackAnimFramePresets, complain);
        CheckSounds(unit, complain);
        CheckShotInterval(unit, complain);
        CheckHasFigure(unit, complain);
        // The stage sets the Summoner's health.
        if (!unit.IsSummoner()) CheckBasicValues(unit, unit.characterDetail, "Player", complain);
    });
    ContentCheck::Add<Behaviour>(&CheckClipNames);
    ContentCheck::Add<Behaviour>(&CheckTypeMatchesFileName);
    ContentCheck::Add<ItemController>(&CheckItem);
    ContentCheck::Add<ObstacleController>(&CheckBarricade);
    ContentCheck::Add<BoxCollider>(&CheckBoxCollider);
    ContentCheck::Add<TrollTrapController>(&CheckTrollTrap);
    ContentCheck::Add<ParticleSystem>(&CheckParticles);
    ContentCheck::Add<PassiveSkill_Multiply>(&CheckSplitting);
    ContentCheck::Add<UpgradeController>(&CheckLevelUps);
    ContentCheck::AddValue<AilmentDetail>(&CheckAilment);
    ContentCheck::AddValue<EnemyController::EnemySkill>(&CheckEnemySkill);
    ContentCheck::AddValue<ProjectileInfo>(&CheckHitEffect);
    ContentCheck::AddValue<BulletType>(&CheckBulletTemplate);
    ContentCheck::AddValue<Farewell::Cue>(&CheckFarewellCue);
    ContentCheck::Add<ActiveSkill_SpecialAttack>([](const ActiveSkill_SpecialAttack& skill,
                                                    const FaultReporter& complain) {
        for (const auto& specialAttack : skill.specialAttacks) {
            CheckHasClip(skill, specialAttack.name, complain);
            const auto* enemy = skill.object->Get<EnemyController>();
            if (enemy && !std::ranges::count(enemy->animFramePresets, specialAttack.name, &AnimFramePreset::animName))
                complain.About(specialAttack.name, "\"{}\" hits nobody: it has no AnimFramePreset", specialAttack.name);
        }
    });
}
