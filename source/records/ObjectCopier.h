#pragma once

#include "engine/data/TypeOf.h"

/// Copies that share nothing with the original, not even the records that it holds together with others.
namespace ObjectCopier {

template <class T>
T Clone(const T& source) {
    T copy = source;
    Copies copies;
    TypeOf<T>().Detach(&copy, copies);
    return copy;
}

}  // namespace ObjectCopier
