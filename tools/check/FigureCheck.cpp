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

using ContentCheck::Complain;

namespace {
constexpr float FASTEST = 60;
constexpr std::string_view KINDS[] = {"classType", "itemType", "bulletType"};
constexpr std::string_view CLIPS[] = {"Anim", "Anims", "AnimName", "AnimationName", "animationName"};

/// Returns the object's animated figure, or null if it has no pictures.
const AnimatedSprite* FigureOf(const Object* somebody) {
    const Object* sprite = somebody ? somebody->Child("Sprite") : nullptr;
    const auto* figure = sprite ? sprite->Get<AnimatedSprite>() : nullptr;
    return figure && figure->Collection() ? figure : nullptr;
}

void NeedsClip(const Behaviour& whose, const std::string& clip, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(whose.object);
    if (!figure || clip.empty() || figure->HasClip(clip)) return;
    std::vector<std::string> clips;
    for (const Clip& known : figure->Collection()->Clips()) clips.push_back(known.name);
    complain.At(clip, "{} has no clip \"{}\"{}", figure->CollectionName(), clip, SuggestNearest(clip, clips));
}

/// Checks that the clips which a behaviour names exist in the object's pictures. Skips base templates, which have no
/// pictures.
void LookAtClips(const Behaviour& whose, const Complain& complain) {
    const bool isOfCaster = dynamic_cast<const BaseSpellBook*>(&whose);
    if (isOfCaster || !whose.Table() || (whose.object->Child("Sprite") && !FigureOf(whose.object))) return;
    std::set<std::string> clips;
    for (const AnimatedSprite* sprite : whose.object->AllBelow<AnimatedSprite>(Inactive::Include))
        if (sprite->Collection())
            for (const Clip& clip : sprite->Collection()->Clips()) clips.insert(clip.name);
    if (clips.empty()) return;
    for (const Member& member : whose.Table()->members) {
        const Type& type = member.type();
        const bool isText = &type == &TypeOf<std::string>() || &type == &TypeOf<std::vector<std::string>>();
        if (!isText || std::ranges::none_of(CLIPS, [&](auto end) { return member.name.ends_with(end); })) continue;
        for (const std::string& name : Text::Split(type.AsText(member.AddressIn(&whose)), ","))
            if (const std::string clip(Text::Trim(name));
                !clip.empty() && !clips.contains(clip) && complain.IsSetInFile(type, member.AddressIn(&whose)))
                complain.At(clip, "nobody has drawn a clip \"{}\"{}", clip,
                            SuggestNearest(clip, {clips.begin(), clips.end()}));
    }
}

/// Checks that the figure has the clips for all of its skills. A figure is baked only with the clips that it lists.
void LookAtSkills(const ZemStaff& staff, const Complain& complain) {
    const Object* caster = staff.object->Parent();
    const AnimatedSprite* figure = FigureOf(caster);
    if (!figure) return;
    std::vector<UnitSkill> skills = staff.initSkills;
    const auto* library = Templates::Load("Skills/SpellBooksLibrary")->Get<SpellBooksLibrary>();
    int atLevel = 1;
    if (const auto* learner = caster->Get<LevelUpListener>())
        for (const LvlUpSkillsInfo& level : learner->levelUpPathInfos) {
            ++atLevel;
            for (const SkillUnlockedInfo& choice : level.skillsInfos)
                for (const UnitSkill skill : choice.skills) {
                    skills.push_back(skill);
                    if (const auto* info = library->GetSpellBookInfo(skill); info && info->toLevel != atLevel)
                        complain.At(ToText(skill),
                                    "he learns {} at level {}, but its toLevel in Skills/SpellBooksLibrary.xml is {}",
                                    skill, atLevel, info->toLevel);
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
            complain.At(ToText(skill), "Skills/SpellBooksLibrary.xml has no book for {}", skill);
        else if (book && !book->animationName.empty() && !figure->HasClip(book->animationName))
            complain.At(ToText(skill), "{} needs the clip \"{}\": add it to the abilities of {}", skill,
                        book->animationName, figure->CollectionName());
    }
}

/// Checks that each attack clip has a frame at which it hits, and that this frame exists.
void LookAtBlows(const Behaviour& fighter, const std::vector<AnimFramePreset>& blows, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    for (const char* strike : {"Attack", "Critical", "Range Attack"})
        if (figure && figure->HasClip(strike) && !std::ranges::count(blows, strike, &AnimFramePreset::animName))
            complain.About(blows, "\"{}\" hits nobody: it has no AnimFramePreset", strike);
    for (const AnimFramePreset& blow : blows) {
        const Clip* clip = figure ? figure->FindClip(blow.animName) : nullptr;
        for (const int frame : blow.framePresets)
            if (clip && (frame < 0 || frame >= std::ssize(clip->frames)))
                complain.About(blow.framePresets, "\"{}\" hits at frame {}, but has only {} frames", blow.animName,
                               frame, clip->frames.size());
    }
}

void LookAtSounds(const EnemyController& enemy, const Complain& complain) {
    const bool strikes = FigureOf(enemy.object) && enemy.combatType != CombatType::Trap;
    const std::string name = ToText(enemy.classType), blow = GameController::AudioMaker_Battle(name, false, false);
    for (const std::string& sound : {blow, blow + "_Hit", GameController::AudioMaker_Death(name)})
        if (strikes && !Sound::HasCue(sound)) complain.At(name, "{} has no sound {}", name, sound);
}
void LookAtSounds(const PlayerController& unit, const Complain& complain) {
    const bool shoots = unit.attackType == AttackType::Range;
    const std::string name = unit.ClassName(), blow = GameController::AudioMaker_Battle(name, shoots, false);
    std::vector<std::string> sounds{blow, "SFX_" + name + "_RaiseWeapon", "SFX_" + name + "_KeepWeapon"};
    if (shoots) sounds.push_back(blow + "_Hit");
    for (const std::string& sound : sounds)
        if (FigureOf(unit.object) && !Sound::HasCue(sound)) complain.At(name, "{} has no sound {}", name, sound);
}

/// Checks that a character has a figure. An invisible one could not be attacked, so the fight would never end. Skips
/// base templates, which have no class.
template <class Fighter>
void IsDrawn(const Fighter& fighter, const Complain& complain) {
    const Object* sprite = fighter.object->Child("Sprite");
    const auto* figure = sprite ? sprite->template Get<AnimatedSprite>() : nullptr;
    if ((!figure || figure->CollectionName().empty()) &&
        complain.IsSetInFile(TypeOf<typename Fighter::ClassType>(), &fighter.classType))
        complain.About(fighter.classType, "nobody sees him: his Sprite needs the collection of his figure");
}

/// Checks the basic values of a character, such as health, speed and reach.
void LookAtFighter(const Character& fighter, const CharacterDetail& stats, const char* side, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    if (!figure) return;
    const Object& object = *fighter.object;
    if (object.tag != side || object.layer != Layer(side) || !object.Get<Collider>())
        complain("he is no {}: does he start from one of their families?", side);
    if (stats.health <= 0) complain.About(stats.health, "without health nobody could beat him");
    if (stats.coolDownSpeed <= 0 && figure->HasClip("Attack"))
        complain.About(stats.coolDownSpeed, "he attacks without a pause: set his coolDownSpeed");
    if (fighter.shootPos && fighter.shootPos->LocalPosition() == vec3(0))
        complain("his shots start at his feet: set the position of {}", fighter.shootPos->name);
    if (fighter.attackRadius <= 0)
        complain.About(fighter.attackRadius, "his attacks cannot reach anybody: set his attackRadius");
    if (fighter.speed > FASTEST) complain.About(fighter.speed, "he runs too fast to be seen: lower his speed");
    if (figure->HasClip("Attack") && stats.attackValueRange.max <= 0)
        complain.About(stats.attackValueRange, "his attacks do no damage: set his attackValueRange");
    if (fighter.speed <= 0 && figure->HasClip("Walk")) complain.About(fighter.speed, "he cannot walk: set his speed");
}

/// Checks the pause between shots. It is a value of its own, beside the pause between attacks in close combat.
void LookAtShots(const PlayerController& unit, const Complain& complain) {
    const float& pause = unit.characterDetail.coolDownSpeed_range;
    if (unit.attackType == AttackType::Range && pause <= 0 && FigureOf(unit.object))
        complain.About(pause, "he shoots without a pause: set his coolDownSpeed_range");
}

/// Checks that a template has the type that its file name says: "Prefabs/Enemy/Goo" must have the class Goo.
void LookAtKind(const Behaviour& behaviour, const Complain& complain) {
    if (behaviour.object->Parent() || !behaviour.Table()) return;
    std::string name = behaviour.object->name;
    std::ranges::replace(name, ' ', '_');
    for (const Member& member : behaviour.Table()->members) {
        const bool isKind = std::ranges::count(KINDS, member.name) > 0;
        const auto* type = isKind ? dynamic_cast<const EnumType*>(&member.type()) : nullptr;
        if (!type || std::ranges::none_of(type->names, [&](const auto& one) { return name == one.name; })) continue;
        if (const std::string kind = type->AsText(member.AddressIn(&behaviour)); kind != name)
            complain.At(kind, "the file is named {}, but its {} is {}", behaviour.object->name, member.name, kind);
    }
}

/// Checks an enemy that splits into other enemies when it dies. They must not lead to the same enemy again.
void LookAtSplit(const PassiveSkill_Multiply& skill, const Complain& complain) {
    if (!complain.IsSetInFile(TypeOf<EnemyClassType>(), &skill.enemyClass))
        return complain("no enemies appear when he dies: set an enemyClass");
    if (skill.amountToSpawn <= 0)
        complain.About(skill.amountToSpawn, "no enemies appear when he dies: set an amountToSpawn");
    const auto* enemy = skill.object->Get<EnemyController>();
    std::set<EnemyClassType> fallen;
    if (enemy) fallen.insert(enemy->classType);
    for (const PassiveSkill_Multiply* next = &skill; next;) {
        if (!fallen.insert(next->enemyClass).second)
            return complain.About(skill.enemyClass, "the splitting never ends, because it leads to a {} again",
                                  next->enemyClass);
        const Object* part =
            Templates::Load("Prefabs/Enemy/" + Helper::SplitAndStitchString(ToText(next->enemyClass), true));
        next = part ? part->Get<PassiveSkill_Multiply>() : nullptr;
    }
}

/// Checks that no level is missing or free, and that each gives more health than the one before.
void LookAtLevels(const UpgradeController& levels, const Complain& complain) {
    Checks::NoneTwice(levels.levelUps, &LevelUp::toLevel, "levels", complain);
    const auto* unit = levels.object->Get<PlayerController>();
    float health = 0;
    for (int level = 2; const LevelUp& up : levels.levelUps) {
        if (up.toLevel != level++)
            complain.About(up.toLevel, "toLevel must be {} here: the levels follow each other without a gap",
                           level - 1);
        if (up.manaRequired <= 0 && unit && unit->characterDetail.mana > 0)
            complain.About(up.manaRequired, "the level costs nothing: set its manaRequired");
        const auto* change = up.GetUpgrade(UpgradeType::Health);
        if (!change || change->valueType != LevelUp::UpgradeSetting::ValueType::Replace) continue;
        if (change->value <= health || (unit && change->value <= static_cast<float>(unit->characterDetail.health)))
            complain.About(*change, "this level gives him no more health than he had before");
        health = change->value;
    }
    const auto* learner = levels.object->Get<LevelUpListener>();
    if (learner && learner->levelUpPathInfos.size() > levels.levelUps.size())
        complain("he never learns his last skills: he has only {} levels to gain", levels.levelUps.size());
}

void LookAtAilment(const AilmentDetail& ailment, const Complain& complain) {
    if (ailment.ailmentType == StatusAilment::Normal) return;
    if (ailment.affectTime <= 0) complain.About(ailment.affectTime, "{} needs an affectTime", ailment.ailmentType);
    const auto shown = Collection::LoadByName("Ailment");
    for (const std::string* clip : {&ailment.ailmentStartAnim, &ailment.ailmentEndAnim})
        if (shown && !clip->empty() && !shown->FindClip(*clip))
            complain.About(*clip, "the collection \"Ailment\" has no clip \"{}\"", *clip);
}

void LookAtTrap(const EnemyController::EnemySkill& skill, const Complain& complain) {
    if (skill.ailmentToCause.ailmentType != StatusAilment::Normal && skill.effectRadius <= 0)
        complain.About(skill.effectRadius, "it affects nobody: set its effectRadius");
}

/// Checks the hit effect of a projectile.
void LookAtShot(const ProjectileInfo& shot, const Complain& complain) {
    const auto shown = Collection::LoadByName("Unit Effect");
    if (shown && !shot.hitEffectName.empty() && !shown->FindClip(shot.hitEffectName))
        complain.About(shot.hitEffectName, "the collection \"Unit Effect\" has no clip \"{}\"", shot.hitEffectName);
}
void LookAtBullet(const BulletType& bullet, const Complain& complain) {
    if (!Resources::Has("Prefabs/Weapon/" + ToText(bullet) + ".xml"))
        complain.About(bullet, "there is no Prefabs/Weapon/{}.xml", bullet);
}

// ---- items and other objects on the battlefield

void LookAtItem(const ItemController& item, const Complain& complain) {
    if (item.effect <= 0 && item.itemType != ItemType::Empty && item.itemType != ItemType::CardUnlock)
        complain.About(item.effect, "it has no effect when it is picked up: set its effect");
}
void LookAtBarricade(const ObstacleController& barricade, const Complain& complain) {
    if (!FigureOf(barricade.object)) return;
    if (barricade.initialHealth <= 0)
        complain.About(barricade.initialHealth, "it cannot block the way: set its initialHealth");
    if (barricade.surroundMarks.empty())
        complain.About(barricade.surroundMarks, "units cannot attack it: it has no surroundMarks");
}
void LookAtBox(const BoxCollider& box, const Complain& complain) {
    if (std::min({box.size.x, box.size.y, box.size.z}) <= 0)
        complain.About(box.size, "a box without a size cannot be touched");
}
void LookAtTrollTrap(const TrollTrapController& trap, const Complain& complain) {
    for (const char* list : {"damages", "idleStateAnims", "attackStateAnims"})
        if (ClassTable::MemberAsText(trap, std::string(list) + ".size") != ClassTable::MemberAsText(trap, "maxUsage"))
            complain("its maxUsage must be the number of its {}", list);
}
void LookAtParticles(const ParticleSystem& particles, const Complain& complain) {
    for (const vec2* ends : {&particles.size, &particles.life, &particles.speed})
        if (ends->x > ends->y) complain.About(*ends, "from {} to {} is no range", ends->x, ends->y);
}

void LookAtCue(const Farewell::Cue& cue, const Complain& complain) {
    const auto* drawn = cue.who ? cue.who->Get<AnimatedSprite>() : nullptr;
    if (drawn && drawn->Collection() && !cue.clip.empty() && !drawn->HasClip(cue.clip))
        complain.About(cue.clip, "{} has no clip \"{}\"", drawn->CollectionName(), cue.clip);
}

}  // namespace

void Checks::AddFigures() {
    ContentCheck::Add<ZemStaff>(&LookAtSkills);
    ContentCheck::Add<EnemyController>([](const EnemyController& enemy, const Complain& complain) {
        for (const AnimFramePreset& blow : enemy.animFramePresets) NeedsClip(enemy, blow.animName, complain);
        LookAtBlows(enemy, enemy.animFramePresets, complain);
        LookAtSounds(enemy, complain);
        IsDrawn(enemy, complain);
        LookAtFighter(enemy, enemy.enemyDetail, "Enemy", complain);
    });
    ContentCheck::Add<PlayerController>([](const PlayerController& unit, const Complain& complain) {
        LookAtBlows(unit, unit.attackAnimFramePresets, complain);
        LookAtSounds(unit, complain);
        LookAtShots(unit, complain);
        IsDrawn(unit, complain);
        if (!unit.IsSummoner())
            LookAtFighter(unit, unit.characterDetail, "Player", complain);  // the stage sets the Summoner's health
    });
    ContentCheck::Add<Behaviour>(&LookAtClips);
    ContentCheck::Add<Behaviour>(&LookAtKind);
    ContentCheck::Add<ItemController>(&LookAtItem);
    ContentCheck::Add<ObstacleController>(&LookAtBarricade);
    ContentCheck::Add<BoxCollider>(&LookAtBox);
    ContentCheck::Add<TrollTrapController>(&LookAtTrollTrap);
    ContentCheck::Add<ParticleSystem>(&LookAtParticles);
    ContentCheck::Add<PassiveSkill_Multiply>(&LookAtSplit);
    ContentCheck::Add<UpgradeController>(&LookAtLevels);
    ContentCheck::AddValue<AilmentDetail>(&LookAtAilment);
    ContentCheck::AddValue<EnemyController::EnemySkill>(&LookAtTrap);
    ContentCheck::AddValue<ProjectileInfo>(&LookAtShot);
    ContentCheck::AddValue<BulletType>(&LookAtBullet);
    ContentCheck::AddValue<Farewell::Cue>(&LookAtCue);
    ContentCheck::Add<ActiveSkill_SpecialAttack>([](const ActiveSkill_SpecialAttack& skill, const Complain& complain) {
        for (const auto& strike : skill.specialAttacks) {
            NeedsClip(skill, strike.name, complain);
            const auto* enemy = skill.object->Get<EnemyController>();
            if (enemy && !std::ranges::count(enemy->animFramePresets, strike.name, &AnimFramePreset::animName))
                complain.About(strike.name, "\"{}\" hits nobody: it has no AnimFramePreset", strike.name);
        }
    });
}
