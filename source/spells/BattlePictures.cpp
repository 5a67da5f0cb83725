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
/// Collects the sprite collections of a template and of all templates that it refers to.
class CollectionSearch {
public:
    std::vector<std::string> collectionNames;

    void SearchTemplate(const Object* root) {
        if (!root || !searchedTemplates.insert(root).second) return;
        for (const AnimatedSprite* sprite : root->AllBelow<AnimatedSprite>(Inactive::Include))
            if (!sprite->CollectionName().empty())
                collectionNames.push_back(BushesController::CollectionInSeason(sprite->CollectionName()));
        for (const BaseSpellBook* book : root->AllBelow<BaseSpellBook>(Inactive::Include)) SearchBook(*book);
        for (const BaseSpellEffect* effect : root->AllBelow<BaseSpellEffect>(Inactive::Include))
            for (const SpellGraphicInfo* info : {&effect->initSpellGraphicInfo, &effect->initParticleSystemInfo,
                                                 &effect->endSpellGraphicInfo, &effect->endParticleSystemInfo})
                SearchTemplate(info->spellGraphic);
        for (const Behaviour* ability : root->AllBelow<Behaviour>(Inactive::Include))
            if (const auto summonedClass = ClassTable::MemberAsText(*ability, "enemyClass");
                summonedClass && ClassTable::MemberAsText(*ability, "amountToSpawn") != "0")  // 0 spawns nobody
                SearchTemplate(Templates::Load("Prefabs/Enemy/" +
                                               Helper::SplitAndStitchString(*summonedClass, /*withSpaces=*/true)));
        for (const FreezeStatBuff* freezeBuff : root->AllBelow<FreezeStatBuff>(Inactive::Include))
            SearchObjectOf(freezeBuff->freezeBurstSpellEffect);
    }
    void SearchProjectile(BulletType type) { SearchTemplate(Templates::Load("Prefabs/Weapon/" + ToText(type))); }

private:
    template <class T>
    void SearchObjectOf(const Ref<T>& behaviour) {
        if (behaviour) SearchTemplate(behaviour->object);
    }
    void SearchBook(const BaseSpellBook& book) {
        SearchObjectOf(book.spellEffectPrefab);
        SearchObjectOf(book.alterSpellEffectPrefab);
        SearchObjectOf(book.chainSpellBook);
        if (const auto* areaBook = dynamic_cast<const AreaSpellBook*>(&book)) SearchObjectOf(areaBook->areaSpellPrefab);
        if (const auto* rangeAreaBook = dynamic_cast<const RangeAreaSpellBook*>(&book))
            SearchObjectOf(rangeAreaBook->areaSpellPrefab);
        if (const auto* rangeBook = dynamic_cast<const RangeSpellBook*>(&book)) SearchProjectile(rangeBook->bulletType);
        if (const auto* chainBook = dynamic_cast<const ChainSpellBook*>(&book)) SearchObjectOf(chainBook->chainSprite);
    }

    std::set<const Object*> searchedTemplates;
};
}  // namespace

/// Returns the sprite collections of the character, its projectiles and all of its spells, so that they can be loaded
/// before the battle.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character) {
    CollectionSearch search;
    search.SearchTemplate(&character);
    if (const auto* unit = character.Get<PlayerController>()) search.SearchProjectile(unit->projectileInfo.bulletType);
    if (const auto* enemy = character.Get<EnemyController>()) search.SearchProjectile(enemy->projectileInfo.bulletType);
    const auto* staff = character.GetBelow<ZemStaff>(Inactive::Include);
    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    if (!staff || !library) return search.collectionNames;

    std::vector<UnitSkill> skills = staff->initSkills;
    if (const auto* levelUps = character.GetBelow<LevelUpListener>(Inactive::Include))
        for (const LvlUpSkillsInfo& level : levelUps->levelUpPathInfos)
            if (!level.skillsInfos.empty())
                skills.insert(skills.end(), level.skillsInfos[0].skills.begin(), level.skillsInfos[0].skills.end());
    for (const BaseSpellBook* book : library->GetSpellBooks(skills))
        if (book) search.SearchTemplate(book->object);
    return search.collectionNames;
}
