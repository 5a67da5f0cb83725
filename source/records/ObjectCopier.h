#pragma once

#include "engine/data/TypeOf.h"

/// Makes deep copies: also copies the records that the original holds by shared pointers.
namespace ObjectCopier {

template <class T>
T Clone(const T& source) {
    T copy = source;
    Copies copies;
    TypeOf<T>().RedirectToCopies(&copy, copies);
    return copy;
}

}  // namespace ObjectCopier
