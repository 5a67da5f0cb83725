/*
 * Starts at a character and follows the references from template to template, noting the sprite
 * collection of each sprite on the way. `SpriteCollectionsUsedBy` feeds one `CollectionSearch`
 * with the character itself, then its projectile, then the books of its initial and learnable
 * skills. Because the same search object serves all these steps, a template that is reached by
 * several paths is searched only once.
 */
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
    // Can hold the same name several times, because only templates are checked for duplicates, not
    // names.
    std::vector<std::string> collectionNames;

    // Calls itself, directly and through `SearchBook`. A template is marked as searched before its
    // references are followed, so templates that refer to each other, such as an enemy that
    // summons its own kind, do not cause endless recursion. Null is ignored, so callers can pass
    // on the result of a failed load.
    void SearchTemplate(const Object* root) {
        const bool isNew = root && searchedTemplates.insert(root).second;
        if (!isNew) return;
        for (const AnimatedSprite* sprite : root->AllBelow<AnimatedSprite>(Inactive::Include))
            if (!sprite->CollectionName().empty())
                collectionNames.push_back(BushesController::CollectionInSeason(sprite->CollectionName()));
        for (const BaseSpellBook* book : root->AllBelow<BaseSpellBook>(Inactive::Include)) SearchBook(*book);
        for (const BaseSpellEffect* effect : root->AllBelow<BaseSpellEffect>(Inactive::Include))
            for (const SpellGraphicInfo* info : {&effect->initSpellGraphicInfo, &effect->initParticleSystemInfo,
                                                 &effect->endSpellGraphicInfo, &effect->endParticleSystemInfo})
                SearchTemplate(info->spellGraphic);
        // Abilities that summon enemies have the members `enemyClass` and `amountToSpawn`.
        for (const Behaviour* ability : root->AllBelow<Behaviour>(Inactive::Include)) {
            // The member is looked up by its name as text, so this works for behaviours of
            // unrelated classes. If `enemyClass` is renamed in one of them, its summoned enemies
            // silently drop out of the search.
            const auto summonedClass = ClassTable::MemberAsText(*ability, "enemyClass");
            if (!summonedClass || ClassTable::MemberAsText(*ability, "amountToSpawn") == "0") continue;
            const std::string enemyName = Helper::SplitAndStitchString(*summonedClass, /*withSpaces=*/true);
            SearchTemplate(Templates::Load("Prefabs/Enemy/" + enemyName));
        }
        for (const FreezeStatBuff* freezeBuff : root->AllBelow<FreezeStatBuff>(Inactive::Include))
            SearchObjectOf(freezeBuff->freezeBurstSpellEffect);
    }
    void SearchProjectile(BulletType type) { SearchTemplate(Templates::Load("Prefabs/Weapon/" + ToText(type))); }

private:
    template <class T>
    void SearchObjectOf(const Ref<T>& behaviour) {
        if (behaviour) SearchTemplate(behaviour->object);
    }
    // The casts are independent tests, not alternatives, because a book can match more than one of
    // these types through inheritance. A new kind of book that refers to further templates needs
    // its own line here.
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

    // The pointers serve only as identities and are not dereferenced.
    std::set<const Object*> searchedTemplates;
};
}  // namespace

/// Returns the sprite collections of the character, of its projectiles, and of all spells that it has or can learn.
std::vector<std::string> SpriteCollectionsUsedBy(const Object& character) {
    CollectionSearch search;
    search.SearchTemplate(&character);
    // A unit or enemy names its projectile by type instead of referring to a template, so
    // searching the character does not find it.
    if (const auto* unit = character.Get<PlayerController>()) search.SearchProjectile(unit->projectileInfo.bulletType);
    if (const auto* enemy = character.Get<EnemyController>()) search.SearchProjectile(enemy->projectileInfo.bulletType);
    const auto* staff = character.GetBelow<ZemStaff>(Inactive::Include);
    const SpellBooksLibrary* library = SpellBooksLibrary::Instance();
    // Without a staff or library, the result still covers the character and its projectile.
    if (!staff || !library) return search.collectionNames;

    // This is a copy, so adding the learnable skills below leaves the staff's own list unchanged.
    std::vector<UnitSkill> skills = staff->initSkills;
    if (const auto* levelUps = character.GetBelow<LevelUpListener>(Inactive::Include))
        for (const LvlUpSkillsInfo& level : levelUps->levelUpPathInfos) {
            // Protects the access to element 0 below.
            if (level.skillsInfos.empty()) continue;
            // A level can offer several choices. Units always learn the first one.
            const std::vector<UnitSkill>& learnedSkills = level.skillsInfos[0].skills;
            skills.insert(skills.end(), learnedSkills.begin(), learnedSkills.end());
        }
    for (const BaseSpellBook* book : library->GetSpellBooks(skills))
        if (book) search.SearchTemplate(book->object);
    return search.collectionNames;
}
