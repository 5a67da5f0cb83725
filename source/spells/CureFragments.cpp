#include "spells/CureFragments.h"

#include "battlefield/BattleQueries.h"
#include "engine/draw/Animator.h"
#include "engine/scene/Pool.h"
#include "spells/UnitInterfaces.h"

DESCRIBED_BEHAVIOUR(Cure);
DESCRIBED_BEHAVIOUR(DebuffShield);
DESCRIBED_BEHAVIOUR(TintColor);
DESCRIBED_BEHAVIOUR(SpellLifeSpan);

void Cure::DoCure(const Object* target) {
    if (!target) return;
    for (Object* child : target->Children())
        if (ZemHelper::IsDebuffSpellEffect(child->name)) Pool::Return(child);
}

Sequence Cure::Activate(CastSpellInfo info) {
    if (delay > 0) co_await Seconds(delay);
    DoCure(info.target);
}

Sequence DebuffShield::Activate(CastSpellInfo info) {
    DoCure(info.target);
    co_await Seconds(durationInSeconds);
}

Sequence TintColor::Activate(CastSpellInfo info) {
    IUnitWithMainSprite* unit = info.target ? info.target->Get<IUnitWithMainSprite>() : nullptr;
    if (!unit || unit->GetIsBoss() || unit->GetIsDead()) co_return;
    _sprite = unit->GetMainSprite();
    if (!_sprite) co_return;
    _sprite->Color(tintColor);
    co_await Seconds(duration);
    OnDisabled();
}

void TintColor::OnDisabled() {
    if (_sprite) _sprite->Color({});
    _sprite = nullptr;
}

Sequence SpellLifeSpan::Activate(CastSpellInfo) { co_await Seconds(durationInSeconds); }
