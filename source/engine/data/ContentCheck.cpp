#include "engine/data/ContentCheck.h"

#include <algorithm>
#include <memory>
#include <nlohmann/json.hpp>

#include "engine/data/Resources.h"
#include "engine/data/XmlFile.h"
#include "engine/scene/Templates.h"

using ContentCheck::FaultReporter;

namespace {
struct RegisteredRecord {
    Type::Getter type;
    std::function<std::shared_ptr<void>()> create;
    ContentCheck::RecordCheck check;
};

// These lists are filled during static initialisation, so they must be created on first use.
std::vector<ContentCheck::BehaviourCheck>& BehaviourChecks() {
    static auto* checks = new std::vector<ContentCheck::BehaviourCheck>;
    return *checks;
}
std::vector<std::pair<Type::Getter, ContentCheck::ValueCheck>>& ValueChecks() {
    static auto* checks = new std::vector<std::pair<Type::Getter, ContentCheck::ValueCheck>>;
    return *checks;
}
std::vector<RegisteredRecord>& RegisteredRecords() {
    static auto* records = new std::vector<RegisteredRecord>;
    return *records;
}

/// Reads a data file into a record of the type that its root element names, and runs the check of this type. Reports
/// all faults.
void CheckRecord(const XmlFile& file) {
    const pugi::xml_node root = file.Root();
    for (const RegisteredRecord& registered : RegisteredRecords()) {
        if (registered.type().name != root.name()) continue;
        const std::shared_ptr<void> loadedRecord = registered.create();
        XmlReader reader(file);
        reader.Read(root, registered.type(), loadedRecord.get());
        for (auto* faults : {&reader.valueFaults, &reader.nameFaults})  // wrong values; unknown or repeated names
            for (Fault& fault : *faults) Faults::Report(std::move(fault));
        if (!reader.valueFaults.empty()) return;  // a record with missing values would cause misleading faults

        // The check reports its faults through `reportAtText` and `reportAtValue`, which find the right line. If
        // there is none, they pass 0, which stands for the line of the root element.
        const std::vector<Member>& members = static_cast<const RecordType&>(registered.type()).members;
        const auto reportAtLine = [&](std::string reason, int line) {
            Faults::Report({file.name, line ? line : file.LineOf(root), std::move(reason)});
        };
        // Finds the first line with the value `text`. An empty text stands for the whole file.
        const auto reportAtText = [&](std::string reason, std::string_view text) {
            reportAtLine(std::move(reason), text.empty() ? 0 : file.LineOf(root, text));
        };
        // Finds the line from which `value`, a part of the record, was read.
        const auto reportAtValue = [&](std::string reason, const Type& type, const void* value) {
            int line = 0;
            file.VisitValues(root, members, loadedRecord.get(), [&](const XmlFile::LocatedValue& located) {
                // The type must fit, too, because a record has the same address as its first member.
                if (located.value == value && &located.type == &type) line = located.line;
            });
            reportAtLine(std::move(reason), line);
        };
        registered.check(loadedRecord.get(), FaultReporter(reportAtText, file.name, reportAtValue));
        return;
    }
    std::vector<std::string> names;
    for (const RegisteredRecord& registered : RegisteredRecords()) names.push_back(registered.type().name);
    const std::string name = root.name();
    Faults::Report({file.name, file.LineOf(root), "nobody reads a <" + name + ">" + SuggestNearest(name, names)});
}

/// Reports all faults of an XML file, which contains an object template, a scene or data.
void CheckXml(const std::string& path) {
    const XmlFile file(path, Resources::Text(path).value_or(""));
    const std::string_view root = file.Root().name();
    if (root == "Object" || root == "Scene")
        Templates::Load(path.substr(0, path.rfind('.')));  // reports the faults that it finds
    else if (file.Root())
        CheckRecord(file);
    else
        Faults::Report(file.ParseFault());
}
}  // namespace

/// Checks all XML and JSON files of the content folder. Returns the faults that were reported meanwhile, each one once.
std::vector<Fault> ContentCheck::Run() {
    Templates::Clear();  // templates report their faults only while they are loaded
    Faults::Collector collector;
    for (const std::string& path : Resources::FilesBelow("")) {
        if (path.ends_with(".xml")) CheckXml(path);
        if (path.ends_with(".json") && !nlohmann::json::accept(Resources::Text(path).value_or("")))
            Faults::Report({path, 0, "is not JSON"});
    }
    // The faults of a template are reported again for every template that is based on it.
    std::vector<Fault>& faults = collector.faults;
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
    RegisteredRecords().push_back({type, std::move(make), std::move(check)});
    return true;
}

void ContentCheck::RunChecks(const Behaviour& behaviour, const FaultReporter& complain) {
    for (const BehaviourCheck& check : BehaviourChecks()) check(behaviour, complain);
}
void ContentCheck::RunChecks(const Type& type, const void* value, const FaultReporter& complain) {
    for (const auto& [getter, check] : ValueChecks())
        if (&getter() == &type) check(value, complain);
}
