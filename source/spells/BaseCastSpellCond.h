#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Decides whether a character should use a skill now. The condition is a component of the skill's spell book, the
/// object that casts the skill.
class BaseCastSpellCond : public CachedTransformObject {
public:
    float scanInterval = 1;  // seconds between two checks; in between, ShouldCastSpell returns false

    /// Returns whether the character should use the skill now. Can also store another target for the skill in `info`.
    bool ShouldCastSpell(CastSpellInfo& info);

    void OnCreated() override { nextScanTime = 0; }
    DESCRIBE(BaseCastSpellCond, (CachedTransformObject), scanInterval)

protected:
    /// The check itself, which each subclass defines. Called by `ShouldCastSpell`, at most every `scanInterval`
    /// seconds.
    virtual bool CheckCastSpellCond(CastSpellInfo& info) = 0;
    BaseSpellBook& thisSpellBook() const;

private:
    float nextScanTime = 0;
};
