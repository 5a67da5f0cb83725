// What would silently not work in templates and layouts: clips that nobody has drawn, fighters who cannot fall, buttons
// that nobody can press.
#include <iterator>

#include "battlefield/GameController.h"
#include "check/Checks.h"
#include "core/Helper.h"
#include "enemies/ActiveSkill_SpecialAttack.h"
#include "enemies/EnemyController.h"
#include "enemies/PassiveSkill_Retreat.h"
#include "engine/draw/Animator.h"
#include "engine/input/Collider.h"
#include "engine/interface/UIButtonSink.h"
#include "engine/interface/UISprite.h"
#include "engine/scene/Templates.h"
#include "engine/sound/Sound.h"
#include "menus/UpgradePanels.h"
#include "records/GameData.h"
#include "spells/BaseSpellBook.h"
#include "spells/LevelUpListener.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/ZemStaff.h"
#include "units/PlayerController.h"
#include "units/UpgradeController.h"

using ContentCheck::Complain;

namespace {
/// None if nobody has drawn it.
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
    complain(figure->CollectionName() + " has no clip \"" + clip + "\"" + Nearest(clip, clips), clip);
}

/// A figure has only the clips that it is said to need.
void LookAtSkills(const ZemStaff& staff, const Complain& complain) {
    const Object* caster = staff.object->Parent();
    const AnimatedSprite* figure = FigureOf(caster);
    if (!figure) return;
    std::vector<UnitSkill> skills = staff.initSkills;
    if (const auto* learner = caster->Get<LevelUpListener>())
        for (const LvlUpSkillsInfo& level : learner->levelUpPathInfos)
            for (const SkillUnlockedInfo& choice : level.skillsInfos)
                std::ranges::copy(choice.skills, std::back_inserter(skills));
    const auto* library = Templates::Load("Skills/SpellBooksLibrary")->Get<SpellBooksLibrary>();
    for (const UnitSkill skill : skills) {
        const BaseSpellBook* book = library->GetSpellBook(skill);
        if (!library->GetSpellBookInfo(skill))
            complain("no book in Skills/SpellBooksLibrary.xml teaches " + ToText(skill), ToText(skill));
        else if (book && !book->animationName.empty() && !figure->HasClip(book->animationName))
            complain(ToText(skill) + " needs the clip \"" + book->animationName + "\": is it among the abilities of " +
                         figure->CollectionName() + "?",
                     ToText(skill));
    }
}

/// A blow that falls after the end of its clip hits nobody.
void LookAtBlows(const Behaviour& fighter, const std::vector<AnimFramePreset>& blows, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    for (const AnimFramePreset& blow : blows) {
        const Clip* clip = figure ? figure->FindClip(blow.animName) : nullptr;
        for (const int frame : blow.framePresets)
            if (clip && frame >= std::ssize(clip->frames))
                complain.Of(blow.framePresets, "\"" + blow.animName + "\" hits at frame " + std::to_string(frame) +
                                                   ", and has " + std::to_string(clip->frames.size()));
    }
}

void LookAtSounds(const EnemyController& enemy, const Complain& complain) {
    const bool strikes = FigureOf(enemy.object) && enemy.combatType != CombatType::Trap;
    const std::string name = ToText(enemy.classType), blow = GameController::AudioMaker_Battle(name, false, false);
    for (const std::string& sound : {blow, blow + "_Hit", GameController::AudioMaker_Death(name)})
        if (strikes && !Sound::IsKnown(sound)) complain(name + " has no sound " + sound, name);
}

/// Each skill has a book, in the folder of its class or among those of the enemies.
void LookAtLibrary(const SpellBooksLibrary& library, const Complain& complain) {
    Checks::NoneTwice(library.spellBookInfos, &SpellBookInfo::unitSkill, "books", complain);
    for (const SpellBookInfo& info : library.spellBookInfos) {
        if (library.GetSpellBook(info.unitSkill)) continue;
        const std::string folder = PlayerController::ClassNameFix(info.classType), file = info.spellbookName + ".xml";
        complain.Of(info.spellbookName,
                    "there is no Skills/SpellBooks/" + folder + "/" + file + ", nor one in Enemy Spells or NPC");
    }
}

/// Whoever can be seen can fall, and whoever can walk gets somewhere.
void LookAtFighter(const Character& fighter, const CharacterDetail& stats, const Complain& complain) {
    const AnimatedSprite* figure = FigureOf(fighter.object);
    if (!figure) return;
    if (stats.health <= 0) complain.Of(stats.health, "without health nobody could beat him");
    if (figure->HasClip("Attack") && stats.attackValueRange.max <= 0)
        complain.Of(stats.attackValueRange, "his blows do no harm without an attackValueRange");
    if (fighter.speed <= 0 && figure->HasClip("Walk")) complain.Of(fighter.speed, "without speed he never arrives");
}

void LookAtBook(const BaseSpellBook& book, const Complain& complain) {
    const std::pair<const float*, const char*> amounts[] = {{&book.coolDown, "coolDown"},
                                                            {&book.castingRange, "castingRange"}};
    for (const auto& [amount, name] : amounts)
        if (*amount < 0) complain.Of(*amount, std::string(name) + " is below 0");
    if (book.hitProbability < 0 || book.hitProbability > 100)
        complain.Of(book.hitProbability, "hitProbability is in percent");
}

/// Whatever wants to be touched needs a shape, and what looks like a button gives way. The root of a layout may get
/// both where it is used.
void LookAtButton(const Behaviour& button, const Complain& complain) {
    const Object& object = *button.object;
    const bool isSink = dynamic_cast<const UIButtonSink*>(&button);
    if (!object.Parent() || !button.Table() || !(isSink || button.Table()->Has("OnClick"))) return;
    if (!object.Get<Collider>()) complain("nobody can touch it without a BoxCollider");
    const auto isFace = [](const Object* part) {
        const auto* sprite = part->Get<UISprite>();
        return sprite && (sprite->spriteName.starts_with("button_") || sprite->spriteName.starts_with("btn_"));
    };
    if (!object.Get<UIButtonSink>() && std::ranges::any_of(object.Children(), isFace))
        complain("it does not give way like other buttons without a UIButtonSink");
}

/// The upgrades show whom they are for.
void LookAtUpgradesView(const AutoTintCharacters& view, const Complain& complain) {
    const auto data = GameData::Load();
    for (const UnitCollection& page : data ? data->collection.units : std::vector<UnitCollection>())
        if (!page.hidden && !std::ranges::count(view.tintCharacterInfos, page.classType, &TintCharacterInfo::classType))
            complain("the view of the upgrades does not show the " + ToText(page.classType));
}
}  // namespace

void Checks::AddFigures() {
    ContentCheck::Add<ZemStaff>(&LookAtSkills);
    ContentCheck::Add<SpellBooksLibrary>(&LookAtLibrary);
    ContentCheck::Add<EnemyController>([](const EnemyController& enemy, const Complain& complain) {
        for (const AnimFramePreset& blow : enemy.animFramePresets) NeedsClip(enemy, blow.animName, complain);
        LookAtBlows(enemy, enemy.animFramePresets, complain);
        LookAtSounds(enemy, complain);
        LookAtFighter(enemy, enemy.enemyDetail, complain);
    });
    ContentCheck::Add<PlayerController>([](const PlayerController& unit, const Complain& complain) {
        LookAtBlows(unit, unit.attackAnimFramePresets, complain);
        if (!unit.IsSummoner()) LookAtFighter(unit, unit.characterDetail, complain);  // her health is the stage's
    });
    ContentCheck::Add<BaseSpellBook>(&LookAtBook);
    ContentCheck::Add<Behaviour>(&LookAtButton);
    ContentCheck::Add<UpgradeController>([](const UpgradeController& levels, const Complain& complain) {
        Checks::NoneTwice(levels.levelUps, &LevelUp::toLevel, "levels", complain);
    });
    ContentCheck::Add<AutoTintCharacters>(&LookAtUpgradesView);
    ContentCheck::Add<TimedActiveSkill>([](const TimedActiveSkill& skill, const Complain& complain) {
        NeedsClip(skill, skill.skillAnimName, complain);
        if (skill.initialCoolDownTime < 0) complain.Of(skill.initialCoolDownTime, "initialCoolDownTime is below 0");
        if (skill.skillTimeInterval < 0) complain.Of(skill.skillTimeInterval, "skillTimeInterval is below 0");
    });
    ContentCheck::Add<ActiveSkill_SpecialAttack>([](const ActiveSkill_SpecialAttack& skill, const Complain& complain) {
        for (const auto& strike : skill.specialAttacks) {
            NeedsClip(skill, strike.name, complain);
            if (strike.coolDown < 0) complain.Of(strike.coolDown, "coolDown is below 0");
        }
    });
    ContentCheck::Add<PassiveSkill_Retreat>([](const PassiveSkill_Retreat& skill, const Complain& complain) {
        NeedsClip(skill, skill.retreatAnim, complain);
    });
}
