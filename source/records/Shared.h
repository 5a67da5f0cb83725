#pragma once

#include <memory>
#include <vector>

/// Returns copies of the records as shared pointers, for records that several owners read and change.
template <class Record>
auto Shared(const std::vector<Record>& records) {
    std::vector<std::shared_ptr<Record>> shared;
    for (const Record& record : records) shared.push_back(std::make_shared<Record>(record));
    return shared;
}
