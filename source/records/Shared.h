#pragma once

#include <memory>
#include <vector>

/// Copies each record, and returns shared pointers to the copies.
template <class Record>
auto MakeSharedCopies(const std::vector<Record>& records) {
    std::vector<std::shared_ptr<Record>> copies;
    for (const Record& record : records) copies.push_back(std::make_shared<Record>(record));
    return copies;
}
