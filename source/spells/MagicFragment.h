#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// One part of a spell effect, such as damage or a buff. A fragment is done when its sequence ends. The effect lasts
/// until all of its fragments are done.
class MagicFragment : public CachedTransformObject {
public:
    bool parallel = true;  // whether the next fragment starts without waiting for this one
    float delay = 0;

    virtual Sequence Activate(CastSpellInfo info) = 0;
    Event<MagicFragment*> MagicDoneHandler;  // fires when this fragment is done; others of the effect may still run

    DESCRIBE(MagicFragment, (CachedTransformObject), parallel, delay)

protected:
    /// Whether the target has a shield that blocks this effect.
    bool IsShielded(const Object* target) const;
    /// For fragments that last as long as their effect: `co_await Forever()`
    static Seconds Forever() { return Seconds(1e9f); }
};
