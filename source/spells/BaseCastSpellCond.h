#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// Decides whether a spell book should be cast now. It is on the same object as the book. It checks only every
/// `scanInterval` seconds and returns false in between.
class BaseCastSpellCond : public CachedTransformObject {
public:
    float scanInterval = 1;

    /// Whether to cast the book now. Can change the target in the record.
    bool ShouldCastSpell(CastSpellInfo& info);

    void OnCreated() override { nextScanTime = 0; }
    DESCRIBE(BaseCastSpellCond, (CachedTransformObject), scanInterval)

protected:
    /// The condition of the subclass. Called by `ShouldCastSpell` every `scanInterval` seconds.
    virtual bool CheckCastSpellCond(CastSpellInfo& info) = 0;
    BaseSpellBook& thisSpellBook() const;

private:
    float nextScanTime = 0;
};
