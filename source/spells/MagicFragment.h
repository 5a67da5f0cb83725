#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// One thing that a spell effect does to somebody. It is done when its sequence ends, and the effect lasts until all of
/// its fragments are done.
class MagicFragment : public CachedTransformObject {
public:
    bool parallel = true;  // the next one does not wait for this one
    float delay = 0;

    virtual Sequence Activate(CastSpellInfo info) = 0;
    Event<MagicFragment*> MagicDoneHandler;  // this one is; others of its effect may go on

    DESCRIBE(MagicFragment, (CachedTransformObject), parallel, delay)

protected:
    /// Does a shield keep this effect away from somebody?
    bool IsShielded(const Object* target) const;
    /// `co_await Forever()`: for what ends only with its effect.
    static Seconds Forever() { return Seconds(1e9f); }
};
