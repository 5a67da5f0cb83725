#pragma once

#include "core/CachedTransformObject.h"
#include "records/CastSpellInfo.h"

/// One part of a spell effect, such as damage or a buff. A fragment is done when its sequence `Activate` ends. The
/// spell effect lasts until all of its fragments are done.
class MagicFragment : public CachedTransformObject {
public:
    bool parallel = true;  // if false, the next fragment of the effect starts when this one is done
    float delay = 0;       // seconds before this fragment acts; some kinds of fragments ignore it

    virtual Sequence Activate(CastSpellInfo info) = 0;
    Event<MagicFragment*> MagicDoneHandler;  // fires when this fragment is done

    DESCRIBE(MagicFragment, (CachedTransformObject), parallel, delay)

protected:
    /// Whether this fragment belongs to a debuff and the target has a shield against debuffs.
    bool IsShielded(const Object* target) const;
    /// Returns an endless waiting time. A fragment that lasts until its spell effect is removed waits with
    /// `co_await Forever()`.
    static Seconds Forever() { return Seconds(1e9f); }
};
