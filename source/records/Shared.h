#pragma once

#include <memory>
#include <vector>

/// Returns copies of the records as shared pointers, for records that several owners read and change.
template <class Record>
auto MakeSharedCopies(const std::vector<Record>& records) {
    std::vector<std::shared_ptr<Record>> copies;
    for (const Record& record : records) copies.push_back(std::make_shared<Record>(record));
    return copies;
}
