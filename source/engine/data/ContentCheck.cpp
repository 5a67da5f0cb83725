#include "engine/data/ContentCheck.h"

#include <algorithm>
#include <memory>
#include <nlohmann/json.hpp>

#include "engine/data/Resources.h"
#include "engine/data/XmlFile.h"
#include "engine/scene/Templates.h"

using ContentCheck::Complain;

namespace {
struct Record {
    Type::Getter type;
    std::function<std::shared_ptr<void>()> make;
    ContentCheck::RecordCheck check;
};

// Filled during static initialisation, so they must be created on first use.
std::vector<ContentCheck::BehaviourCheck>& BehaviourChecks() {
    static auto* checks = new std::vector<ContentCheck::BehaviourCheck>;
    return *checks;
}
std::vector<std::pair<Type::Getter, ContentCheck::ValueCheck>>& ValueChecks() {
    static auto* checks = new std::vector<std::pair<Type::Getter, ContentCheck::ValueCheck>>;
    return *checks;
}
std::vector<Record>& Records() {
    static auto* records = new std::vector<Record>;
    return *records;
}

void CheckRecord(const XmlFile& file) {
    const pugi::xml_node root = file.Root();
    for (const Record& record : Records()) {
        if (record.type().name != root.name()) continue;
        const std::shared_ptr<void> whole = record.make();
        XmlReader reader(file);
        reader.Read(root, record.type(), whole.get());
        for (auto* faults : {&reader.wrong, &reader.unknown})
            for (Fault& fault : *faults) Faults::Report(std::move(fault));
        if (!reader.wrong.empty()) return;  // a record with missing values would cause misleading faults
        const std::vector<Member>& members = static_cast<const RecordType&>(record.type()).members;
        const auto report = [&](std::string reason, int line) {
            Faults::Report({file.name, line ? line : file.LineOf(root), std::move(reason)});
        };
        const auto tell = [&](std::string reason, std::string_view at) {
            report(std::move(reason), at.empty() ? 0 : file.LineOf(root, at));
        };
        const auto tellOf = [&](std::string reason, const Type& type, const void* value) {
            int line = 0;
            file.EachPart(root, members, whole.get(), [&](const XmlFile::Part& part) {
                if (part.value == value && &part.type == &type) line = part.line;
            });
            report(std::move(reason), line);
        };
        record.check(whole.get(), Complain(tell, file.name, tellOf));
        return;
    }
    std::vector<std::string> names;
    for (const Record& record : Records()) names.push_back(record.type().name);
    const std::string name = root.name();
    Faults::Report({file.name, file.LineOf(root), "nobody reads a <" + name + ">" + Nearest(name, names)});
}

void CheckXml(const std::string& path) {
    const XmlFile file(path, Resources::Text(path).value_or(""));
    const std::string_view root = file.Root().name();
    if (root == "Object" || root == "Scene")
        Templates::Load(path.substr(0, path.rfind('.')));
    else if (file.Root())
        CheckRecord(file);
    else
        Faults::Report(file.Broken());
}
}  // namespace

std::vector<Fault> ContentCheck::Run() {
    Templates::Clear();  // templates report their faults only while they are loaded
    Faults::Gathering gathering;
    for (const std::string& path : Resources::Below("")) {
        if (path.ends_with(".xml")) CheckXml(path);
        if (path.ends_with(".json") && !nlohmann::json::accept(Resources::Text(path).value_or("")))
            Faults::Report({path, 0, "is not JSON"});
    }
    // The faults of a template are reported again for every template that is based on it.
    std::vector<Fault>& faults = gathering.faults;
    std::sort(faults.begin(), faults.end());
    faults.erase(std::unique(faults.begin(), faults.end()), faults.end());
    return std::move(faults);
}

bool ContentCheck::AddBehaviourCheck(BehaviourCheck check) {
    BehaviourChecks().push_back(std::move(check));
    return true;
}

bool ContentCheck::AddValueCheck(Type::Getter type, ValueCheck check) {
    ValueChecks().emplace_back(type, std::move(check));
    return true;
}

bool ContentCheck::AddRecordCheck(Type::Getter type, std::function<std::shared_ptr<void>()> make, RecordCheck check) {
    Records().push_back({type, std::move(make), std::move(check)});
    return true;
}

void ContentCheck::Look(const Behaviour& behaviour, const Complain& complain) {
    for (const BehaviourCheck& check : BehaviourChecks()) check(behaviour, complain);
}
void ContentCheck::Look(const Type& type, const void* value, const Complain& complain) {
    for (const auto& [getter, check] : ValueChecks())
        if (&getter() == &type) check(value, complain);
}
