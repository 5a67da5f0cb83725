#pragma once

#include "engine/data/TypeOf.h"

/// Makes deep copies: the copy shares nothing with the original, not even records held by shared pointers.
namespace ObjectCopier {

template <class T>
T Clone(const T& source) {
    T copy = source;
    Copies copies;
    TypeOf<T>().RedirectToCopies(&copy, copies);
    return copy;
}

}  // namespace ObjectCopier
