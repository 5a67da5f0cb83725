#include "engine/scene/Templates.h"

#include <cctype>
#include <iterator>
#include <map>
#include <memory>

#include "engine/data/ClassTable.h"
#include "engine/data/ContentCheck.h"
#include "engine/data/Copies.h"
#include "engine/data/Log.h"
#include "engine/data/Resources.h"
#include "engine/data/XmlFile.h"
#include "engine/scene/Population.h"

namespace {
constexpr int MAX_NESTING_DEPTH = 64;  // limit for nested objects and for chains of `from`, together

std::map<std::string, Ref<Object>, std::less<>>& LoadedTemplates() {
    static auto* loaded = new std::map<std::string, Ref<Object>, std::less<>>;
    return *loaded;
}

/// Returns the default name of an object: the name of its file, without folder and ending.
std::string NameWithoutFolder(std::string_view path) {
    path = path.substr(path.rfind('/') + 1);
    return std::string(path.substr(0, path.rfind('.')));
}

/// Returns the object to which a path such as "../Door" leads from `start`. If there is none, returns the template with
/// this path, or null.
Referable* ResolveReference(Object& start, std::string_view path) {
    Object* object = &start;
    while (object && (path == ".." || path.starts_with("../"))) {
        object = object->Parent();
        path.remove_prefix(std::min(std::string_view("../").size(), path.size()));  // a ".." at the end has no slash
    }
    if (path.empty() || path == ".") return object;
    Object* child = object ? object->Child(path) : nullptr;
    return child ? child : Templates::Load(path);
}

/// Removes the first wanted element from the list and returns it, or null. Thus the next search for the same name finds
/// the next element.
template <class T, class IsWanted>
T* RemoveFirst(std::vector<T*>& list, IsWanted isWanted) {
    auto found = std::find_if(list.begin(), list.end(), isWanted);
    if (found == list.end()) return nullptr;
    T* removed = *found;
    list.erase(found);
    return removed;
}
/// Returns the name without blanks and punctuation, which are easily left out.
std::string LettersAndDigits(std::string_view name) {
    std::string letters;
    std::ranges::copy_if(name, std::back_inserter(letters), [](unsigned char c) { return std::isalnum(c); });
    return letters;
}
/// Returns whether one name is probably a misspelling of the other. This is so if the names differ only in blanks and
/// punctuation, or in a single letter. A different digit means another name: "Card 6" is not "Card 5".
bool IsMisspelling(std::string_view name, std::string_view otherName) {
    if (LettersAndDigits(name) == LettersAndDigits(otherName)) return true;

    // Remove the beginning that both names share. "Card" and "Crd" become "ard" and "rd".
    std::string_view longer = name, shorter = otherName;
    if (longer.size() < shorter.size()) std::swap(longer, shorter);
    const std::size_t sharedLength =
        std::mismatch(shorter.begin(), shorter.end(), longer.begin()).first - shorter.begin();
    longer.remove_prefix(sharedLength);
    shorter.remove_prefix(sharedLength);

    const bool isDigitDifferent = longer[0] >= '0' && longer[0] <= '9';
    if (isDigitDifferent) return false;

    // One letter is missing, as in "ard" and "rd".
    if (longer.size() > shorter.size()) return longer.substr(1) == shorter;
    // One letter is wrong, as in "ard" and "ord".
    return longer.substr(1) == shorter.substr(1);
}
}  // namespace

/// Builds an object tree from its file and the files that it is based on. The behaviours get their values when all
/// objects and behaviours exist, so that references can lead to any of them.
class Templates::Loader {
public:
    void Load(std::string_view path, Object& root) {
        const XmlFile* file = OpenFile(path);
        if (!file || !file->Root()) return;
        if (std::string_view(file->Root().name()) == "Scene") {
            for (pugi::xml_node element : file->Root().children("Object"))
                BuildObject(*file, element, *CreateObject(&root, /*isTemplate=*/true));
        } else {
            BuildObject(*file, file->Root(), root);
        }
        for (const BehaviourSource& source : sources_) ReadMembers(source);
        if (Faults::AreCollected()) RunContentChecks();
    }

private:
    /// The XML element that gives a behaviour its values. There is one for each file that mentions the behaviour.
    struct BehaviourSource {
        const XmlFile* file;
        pugi::xml_node element;
        Behaviour* behaviour;
    };

    const XmlFile* OpenFile(std::string_view path) {
        const std::string name = std::string(path) + ".xml";
        // Each file is read only once, because many templates of a tree are based on the same one.
        for (const auto& file : files_)
            if (file->name == name) return file.get();
        const std::optional<std::string> text = Resources::Text(name);
        if (!text) return nullptr;
        files_.push_back(std::make_unique<XmlFile>(name, *text));
        if (!files_.back()->Root()) Faults::Report(files_.back()->ParseFault());
        return files_.back().get();
    }

    static void ReportFault(const XmlFile& file, pugi::xml_node element, std::string reason) {
        Faults::Report({file.name, file.LineOf(element), std::move(reason)});
    }

    void BuildObject(const XmlFile& file, pugi::xml_node element, Object& object) {
        if (depth_ == MAX_NESTING_DEPTH)
            return ReportFault(file, element, "too many objects or templates inside each other");
        ++depth_;
        if (std::string_view(element.name()) != "Object")
            ReportFault(file, element, "<" + std::string(element.name()) + "> is no object");
        if (const char* baseName = element.attribute("from").value(); *baseName) {
            const XmlFile* baseFile = OpenFile(baseName);
            if (!baseFile)
                ReportFault(file, element,
                            "there is no template \"" + std::string(baseName) + "\"" + SuggestNearestFile(baseName));
            else if (baseFile->Root())
                BuildObject(*baseFile, baseFile->Root(), object);
        }
        if (element == file.Root()) object.name = NameWithoutFolder(file.name);
        for (pugi::xml_attribute attribute : element.attributes())
            if (!SetAttribute(object, attribute.name(), attribute.value()))
                ReportFault(
                    file, element,
                    "an object cannot have " + std::string(attribute.name()) + "=\"" + attribute.value() + "\"");

        std::vector<Object*> children = object.children_;
        std::vector<Behaviour*> behaviours = object.behaviours_;
        std::vector<pugi::xml_node> newChildren;
        for (pugi::xml_node childElement : element.children()) {
            if (childElement.type() != pugi::node_element) continue;
            if (std::string_view(childElement.name()) == "Object") {
                const std::string_view name = childElement.attribute("name").value();
                Object* child = RemoveFirst(children, [&](const Object* candidate) { return candidate->name == name; });
                if (!child) newChildren.push_back(childElement);
                BuildObject(file, childElement, child ? *child : *CreateObject(&object, /*isTemplate=*/true));
            } else {
                AddBehaviour(file, childElement, object, behaviours);
            }
        }
        if (!Faults::AreCollected()) newChildren.clear();  // only the content check reports these
        for (pugi::xml_node childElement : newChildren)
            for (const Object* child : children)
                if (const std::string name = childElement.attribute("name").value(); IsMisspelling(name, child->name))
                    ReportFault(file, childElement, "there is no \"" + name + "\" to change; " + child->name + "?");
        --depth_;
    }

    static bool SetAttribute(Object& object, std::string_view name, std::string_view value) {
        const auto read = [&](auto& target) {
            return TypeOf<std::remove_reference_t<decltype(target)>>().Read(value, &target);
        };
        if (name == "from") return true;
        if (name == "name") return read(object.name);
        if (name == "tag") return read(object.tag);
        if (name == "layer") return object.layer = Layer(value), true;
        if (name == "active") {
            bool active;
            return read(active) && (object.Active(active), true);
        }
        vec3 vector(0);
        if (name == "scale") {
            float uniformScale;
            if (read(uniformScale)) return object.LocalScale(vec3(uniformScale)), true;
            vector = vec3(1);
        }
        if (!read(vector)) return false;
        if (name == "position") return object.LocalPosition(vector), true;
        if (name == "angles") return object.LocalEulerAngles(vector), true;
        if (name == "scale") return object.LocalScale(vector), true;
        return false;
    }

    void AddBehaviour(const XmlFile& file, pugi::xml_node element, Object& object, std::vector<Behaviour*>& inherited) {
        const ClassTable* table = ClassTable::Named(element.name());
        if (!table || !table->create) {
            const std::string name = element.name();
            if (table)
                return ReportFault(file, element,
                                   "nobody can make \"" + name + "\": it lacks an operation of its base");
            std::vector<std::string> names;
            for (const ClassTable* knownClass : ClassTable::All())
                if (knownClass->create) names.push_back(knownClass->name);
            const std::string suggestion = SuggestNearest(name, names);
            return ReportFault(file, element,
                               "there is no behaviour \"" + name + "\"" +
                                   (suggestion.empty() ? "; has its source a DESCRIBED_BEHAVIOUR?" : suggestion));
        }
        Behaviour* behaviour =
            RemoveFirst(inherited, [&](const Behaviour* candidate) { return candidate->Table() == table; });
        if (!behaviour)
            behaviour =
                RemoveFirst(inherited, [&](const Behaviour* candidate) { return table->Is(*candidate->Table()); });
        if (!behaviour) {
            behaviour = Behaviour::Create(object, table->create, table->typeInfo);
        } else if (behaviour->Table() != table) {
            Behaviour* derived = Behaviour::Create(object, table->create, table->typeInfo);
            object.behaviours_.pop_back();
            std::replace(object.behaviours_.begin(), object.behaviours_.end(), behaviour, derived);
            for (BehaviourSource& source : sources_)
                if (source.behaviour == behaviour) source.behaviour = derived;
            delete std::exchange(behaviour, derived);
        }
        sources_.push_back({&file, element, behaviour});
    }

    static void ReadMembers(const BehaviourSource& source) {
        Behaviour& behaviour = *source.behaviour;
        if (pugi::xml_attribute enabled = source.element.attribute("enabled"))
            if (!TypeOf<bool>().Read(enabled.value(), &behaviour.enabled_))
                ReportFault(*source.file, source.element, "enabled is true or false");
        XmlReader reader(*source.file,
                         [&](std::string_view path) { return ResolveReference(*behaviour.object, path); });
        reader.ReadMembers(source.element, behaviour.Table()->members, &behaviour, "enabled");
        for (auto* faults : {&reader.valueFaults, &reader.nameFaults})
            for (Fault& fault : *faults) Faults::Report(std::move(fault));
    }

    /// Runs the checks that were added with ContentCheck. They are too slow for the running game.
    void RunContentChecks() {
        // For each behaviour, the file that has set its values last comes first.
        std::map<const Behaviour*, std::vector<const BehaviourSource*>> sourcesOfBehaviour;
        for (auto source = sources_.rbegin(); source != sources_.rend(); ++source)
            sourcesOfBehaviour[source->behaviour].push_back(&*source);
        for (const auto& [behaviour, sources] : sourcesOfBehaviour) {
            const std::vector<Member>& members = behaviour->Table()->members;
            const auto report = [&](const std::string& reason, std::string_view value) {
                ReportWhereSet(sources, reason, [&](const BehaviourSource& source) {
                    return value.empty() ? 0 : source.file->LineOf(source.element, value);
                });
            };
            const auto lineOfValue = [&, behaviour = behaviour](const BehaviourSource& source, const Type& type,
                                                                const void* value) {
                int line = 0;
                source.file->VisitValues(source.element, members, behaviour, [&](const XmlFile::LocatedValue& part) {
                    if (part.isSetInFile && part.value == value && &part.type == &type) line = part.line;
                });
                return line;
            };
            const auto reportValue = [&](const std::string& reason, const Type& type, const void* value) {
                ReportWhereSet(sources, reason,
                               [&](const BehaviourSource& source) { return lineOfValue(source, type, value); });
            };
            const auto isSetInFile = [&](const Type& type, const void* value) {
                return std::ranges::any_of(
                    sources, [&](const BehaviourSource* source) { return lineOfValue(*source, type, value) > 0; });
            };
            const BehaviourSource& lastSource = *sources.front();
            const ContentCheck::FaultReporter complain(report, lastSource.file->name, reportValue, isSetInFile);
            ContentCheck::RunChecks(*behaviour, complain);
            lastSource.file->VisitValues(
                lastSource.element, members, behaviour,
                [&](const XmlFile::LocatedValue& part) { ContentCheck::RunChecks(part.type, part.value, complain); });
        }
    }

    /// Reports a fault at the line where the value was set last. If no file has set it, the fault belongs to the last
    /// file that mentions the behaviour.
    template <class FindLine>
    static void ReportWhereSet(const std::vector<const BehaviourSource*>& sources, const std::string& reason,
                               FindLine findLine) {
        const BehaviourSource* setBy = sources.front();
        int line = setBy->file->LineOf(setBy->element);
        for (const BehaviourSource* source : sources)
            if (const int foundLine = findLine(*source)) {
                setBy = source;
                line = foundLine;
                break;
            }
        Faults::Report({setBy->file->name, line, std::string(setBy->element.name()) + ": " + reason});
    }

    std::vector<std::unique_ptr<XmlFile>> files_;
    std::vector<BehaviourSource> sources_;
    int depth_ = 0;
};

/// Returns the template with this path, and reads its file when it is needed for the first time.
Object* Templates::Load(std::string_view path) {
    // If a loaded template has been deleted since, its `Ref` in the list is null, and the file is read again.
    if (auto found = LoadedTemplates().find(path); found != LoadedTemplates().end() && found->second)
        return found->second;
    if (!Resources::Has(std::string(path) + ".xml")) return nullptr;
    Object* root = CreateObject(/*parent=*/nullptr, /*isTemplate=*/true);
    root->name = NameWithoutFolder(path);
    // Stored before the file is read, because templates may refer to each other.
    LoadedTemplates()[std::string(path)] = root;
    Loader().Load(path, *root);
    return root;
}

void Templates::Clear() {
    for (auto& [path, root] : std::exchange(LoadedTemplates(), {}))
        if (root) DeleteTree(root);
}

/// Creates an object without behaviours. Without a parent, it becomes a root of the scene, unless it is a template.
Object* Templates::CreateObject(Object* parent, bool isTemplate) {
    auto* object = new Object;
    object->isTemplate_ = isTemplate;
    object->isToWorldStale_ = true;  // `ToWorld` calculates the matrix on first use
    object->parent_ = parent;
    if (parent) {
        parent->children_.push_back(object);
        object->activeWithParents_ = parent->activeWithParents_;
    } else if (!isTemplate) {
        Population::Current().roots.push_back(object);
    }
    return object;
}

void Templates::DeleteTree(Object* object) {
    for (Object* child : object->children_) DeleteTree(child);
    delete object;
}

/// The copies of an object tree, or of all objects of a scene. `OnCreated` has not run yet, and the behaviours have no
/// values yet.
struct Templates::CopiedTree {
    Copies copies;
    std::vector<std::pair<const Behaviour*, Behaviour*>> behaviours;
};

/// Copies an object with everything below it. With `forPool`, the original is a template, and the copy can later return
/// to the pool of that template.
Object* Templates::Copy(const Object& original, Object* parent, const vec3* position, bool forPool) {
    CopiedTree copied;
    Object* copy = CopyTree(original, parent, copied);
    if (forPool) {
        copy->pooledTemplate_ = &original;
        copy->poolGeneration_ = 1;  // above 0 only for pooled objects
    }
    if (position) copy->Position(*position);
    CopyMembersAndInitialize(copied);
    return copy;
}

/// Creates all objects of a scene. Returns false if the scene has no file.
bool Templates::CreateScene(std::string_view scenePath) {
    const Object* scene = Load(scenePath);
    if (!scene) return false;
    CopiedTree copied;
    for (const Object* original : scene->children_) CopyTree(*original, /*parent=*/nullptr, copied);
    CopyMembersAndInitialize(copied);  // runs every `OnCreated`, now that all objects exist
    return true;
}

/// Copies an object with everything below it, and lists the copies in `copied`. The behaviours get their values later.
Object* Templates::CopyTree(const Object& original, Object* parent, CopiedTree& copied) {
    // A copy below a template becomes a part of that template.
    Object* copy = CreateObject(parent, /*isTemplate=*/parent && parent->isTemplate_);
    copied.copies.Add(&original, copy);

    copy->name = original.name;
    copy->tag = original.tag;
    copy->layer = original.layer;
    copy->localPosition_ = original.localPosition_;
    copy->localScale_ = original.localScale_;
    copy->localRotation_ = original.localRotation_;
    copy->localAngles_ = original.localAngles_;
    copy->active_ = original.active_;
    // An object is active in the scene only if its parents are active, too. `CreateObject` has checked the parents.
    copy->activeWithParents_ &= original.active_;

    for (const Behaviour* behaviour : original.behaviours_) {
        const ClassTable* table = behaviour->Table();
        if (behaviour->IsDestroyed()) continue;
        const bool canBeCreated = table && table->create;
        if (!canBeCreated) {
            Log::Error("A behaviour of \"{}\" is not described and has no copy", original.Path());
            continue;
        }
        Behaviour* behaviourCopy = Behaviour::Create(*copy, table->create, table->typeInfo);
        copied.behaviours.emplace_back(behaviour, behaviourCopy);
        copied.copies.Add(behaviour, behaviourCopy);
    }

    for (const Object* child : original.children_)
        if (!child->destroyed_) CopyTree(*child, copy, copied);
    return copy;
}

/// Gives the copied behaviours the values of their originals. When all of them have their values, runs `OnCreated`.
void Templates::CopyMembersAndInitialize(CopiedTree& copied) {
    for (auto& [original, copy] : copied.behaviours) {
        ClassTable::CopyMembers(*original, *copy, copied.copies);
        copy->enabled_ = original->enabled_;
    }
    for (auto& [original, copy] : copied.behaviours)
        if (!copy->object->isTemplate_) copy->Initialize();
}
