#include "spells/BattlePictures.h"

#include <set>

#include "core/Helper.h"
#include "enemies/EnemyController.h"
#include "engine/data/ClassTable.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Templates.h"
#include "spells/AreaSpell.h"
#include "spells/AreaSpellBook.h"
#include "spells/BaseSpellEffect.h"
#include "spells/ChainSpellBook.h"
#include "spells/LevelUpListener.h"
#include "spells/RangeAreaSpellBook.h"
#include "spells/SpellBooksLibrary.h"
#include "spells/StatBuff.h"
#include "spells/ZemStaff.h"
#include "things/BushesController.h"
#include "units/PlayerController.h"

namespace {
/// Collects the pictures of a template and of all templates that it refers to.
class Search {
public:
    std::vector<std::string> found;

    void In(const Object* part) {
        if (!part || !seen.insert(part).second) return;
        for (const AnimatedSprite* sprite : part->AllBelow<AnimatedSprite>(Inactive::Include))
            if (!sprite->CollectionName().empty())
                found.push_back(BushesController::CollectionInSeason(sprite->CollectionName()));
        for (const BaseSpellBook* book : part->AllBelow<BaseSpellBook>(Inactive::Include)) InBook(*book);
        for (const BaseSpellEffect* effect : part->AllBelow<BaseSpellEffect>(Inactive::Include))
            for (const SpellGraphicInfo* info : {&effect->initSpellGraphicInfo, &effect->initParticleSystemInfo,
                                                 &effect->endSpellGraphicInfo, &effect->endParticleSystemInfo})
                In(info->spellGraphic);
        for (const Behaviour* ability : part->AllBelow<Behaviour>(Inactive::Include))
            if (const auto called = ClassTable::MemberAsText(*ability, "enemyClass");
                called &&
                ClassTable::MemberAsText(*ability, "amountToSpawn") != "0")  // with 0 the ability spawns nobody
                In(Templates::Load("Prefabs/Enemy/" + Helper::SplitAndStitchString(*called, true)));
        for (const FreezeStatBuff* ice : part->AllBelow<FreezeStatBuff>(Inactive::Include))
            InOf(ice->freezeBurstSpellEffect);
    }
    void InProjectile(BulletType type) { In(Templates::Load("Prefabs/Weapon/" + ToText(type))); }

private:
    template <class T>
    void InOf(const Ref<T>& behaviour) {
        if (behaviour) In(behaviour->object);
    }
    void InBook(const BaseSpellBook& book) {
        InOf(book.spellEffectPrefab);
        InOf(book.alterSpellEffectPrefab);
        InOf(book.chainSpellBook);
        if (const auto* area = dynamic_cast<const AreaSpellBook*>(&book)) InOf(area->areaSpellPrefab);
        if (const auto* thrown = dynamic_cast<const RangeAreaSpellBook*>(&book)) InOf(thrown->areaSpellPrefab);
        if (const auto* shot = dynamic_cast<const RangeSpellBook*>(&book)) InProjectile(shot->bulletType);
        if (const auto* chain = dynamic_cast<const ChainSpellBook*>(&book)) InOf(chain->chainSprite);
    }

    std::set<const Object*> seen;
};
}  // namespace

std::vector<std::string> BattlePictures(const Object& model) {
    Search search;
    search.In(&model);
    if (const auto* unit = model.Get<PlayerController>()) search.InProjectile(unit->projectileInfo.bulletType);
    if (const auto* enemy = model.Get<EnemyController>()) search.InProjectile(enemy->projectileInfo.bulletType);
    const auto* staff = model.GetBelow<ZemStaff>(Inactive::Include);
    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    if (!staff || !library) return search.found;

    std::vector<UnitSkill> skills = staff->initSkills;
    if (const auto* learns = model.GetBelow<LevelUpListener>(Inactive::Include))
        for (const LvlUpSkillsInfo& level : learns->levelUpPathInfos)
            if (!level.skillsInfos.empty())
                skills.insert(skills.end(), level.skillsInfos[0].skills.begin(), level.skillsInfos[0].skills.end());
    for (const BaseSpellBook* book : library->GetSpellBooks(skills))
        if (book) search.In(book->object);
    return search.found;
}
