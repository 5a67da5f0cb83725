#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Lies beside a spell book and tells whether it is worth casting now. It looks only once in a while, and says no in
/// between.
class BaseCastSpellCond : public CachedTransformObject {
public:
    float scanInterval = 1;

    /// May put a better target into the record.
    bool ShouldCastSpell(CastSpellInfo& info);

    void OnCreated() override { nextScan = 0; }
    DESCRIBE(BaseCastSpellCond, (CachedTransformObject), scanInterval)

protected:
    virtual bool CheckCastSpellCond(CastSpellInfo& info) = 0;
    BaseSpellBook& thisSpellBook() const;

private:
    float nextScan = 0;
};
