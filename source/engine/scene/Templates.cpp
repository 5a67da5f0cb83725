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
constexpr int MOST_LAYERS = 64;  // limit for nested objects and for chains of `from`, together

std::map<std::string, Ref<Object>, std::less<>>& Loaded() {
    static auto* loaded = new std::map<std::string, Ref<Object>, std::less<>>;
    return *loaded;
}

/// Returns the default name of an object: the name of its file, without folder and ending.
std::string NameOf(std::string_view path) {
    path = path.substr(path.rfind('/') + 1);
    return std::string(path.substr(0, path.rfind('.')));
}

/// Returns the object or template that a reference in a file leads to, or null.
Referable* Follow(Object& from, std::string_view path) {
    Object* at = &from;
    while (at && (path == ".." || path.starts_with("../"))) {
        at = at->Parent();
        path.remove_prefix(std::min<std::size_t>(3, path.size()));
    }
    if (path.empty() || path == ".") return at;
    Object* child = at ? at->Child(path) : nullptr;
    return child ? child : Templates::Load(path);
}

/// Removes the first fitting entry from the list and returns it, or null. Thus the next search for the same name finds
/// the next entry.
template <class T, class Fits>
T* TakeOut(std::vector<T*>& list, Fits fits) {
    auto found = std::find_if(list.begin(), list.end(), fits);
    if (found == list.end()) return nullptr;
    T* it = *found;
    list.erase(found);
    return it;
}
/// Returns the name without blanks and punctuation, which are easily left out.
std::string Letters(std::string_view name) {
    std::string letters;
    std::ranges::copy_if(name, std::back_inserter(letters), [](unsigned char c) { return std::isalnum(c); });
    return letters;
}
/// Whether one name is probably a misspelling of the other: they differ in one letter, but not in a digit. "Staf" means
/// "Staff", but "Card 6" does not mean "Card 5".
bool IsSlip(std::string_view name, std::string_view other) {
    if (Letters(name) == Letters(other)) return true;
    if (name.size() < other.size()) std::swap(name, other);
    const std::size_t same = std::mismatch(other.begin(), other.end(), name.begin()).first - other.begin();
    if (same == name.size() || (name[same] >= '0' && name[same] <= '9')) return false;
    return name.substr(same + 1) == other.substr(name.size() == other.size() ? same + 1 : same);
}
}  // namespace

/// Builds an object tree from its file and the files that it is based on. All objects and behaviours are created first
/// and get their values afterwards, so that references can lead to any of them.
class Templates::Loader {
public:
    void Load(std::string_view path, Object& root) {
        const XmlFile* file = Open(path);
        if (!file || !file->Root()) return;
        if (std::string_view(file->Root().name()) == "Scene") {
            for (pugi::xml_node element : file->Root().children("Object")) Build(*file, element, *Make(&root, true));
        } else {
            Build(*file, file->Root(), root);
        }
        for (const Values& values : values_) Read(values);
        if (Faults::AreGathered()) LookCloser();
    }

private:
    /// The values that one file gives to a behaviour.
    struct Values {
        const XmlFile* file;
        pugi::xml_node element;
        Behaviour* behaviour;
    };

    const XmlFile* Open(std::string_view path) {
        const std::string name = std::string(path) + ".xml";
        // Each file is read only once, because many templates of a tree are based on the same one.
        for (const auto& file : files_)
            if (file->name == name) return file.get();
        const std::optional<std::string> text = Resources::Text(name);
        if (!text) return nullptr;
        files_.push_back(std::make_unique<XmlFile>(name, *text));
        if (!files_.back()->Root()) Faults::Report(files_.back()->Broken());
        return files_.back().get();
    }

    static void Complain(const XmlFile& file, pugi::xml_node element, std::string reason) {
        Faults::Report({file.name, file.LineOf(element), std::move(reason)});
    }

    void Build(const XmlFile& file, pugi::xml_node element, Object& object) {
        if (depth_ == MOST_LAYERS) return Complain(file, element, "too many objects or templates inside each other");
        ++depth_;
        if (std::string_view(element.name()) != "Object")
            Complain(file, element, "<" + std::string(element.name()) + "> is no object");
        if (const char* from = element.attribute("from").value(); *from) {
            const XmlFile* base = Open(from);
            if (!base)
                Complain(file, element, "there is no template \"" + std::string(from) + "\"" + NearestFile(from));
            else if (base->Root())
                Build(*base, base->Root(), object);
        }
        if (element == file.Root()) object.name = NameOf(file.name);
        for (pugi::xml_attribute attribute : element.attributes())
            if (!Set(object, attribute.name(), attribute.value()))
                Complain(file, element,
                         "an object cannot have " + std::string(attribute.name()) + "=\"" + attribute.value() + "\"");

        std::vector<Object*> children = object.children_;
        std::vector<Behaviour*> behaviours = object.behaviours_;
        std::vector<pugi::xml_node> added;
        for (pugi::xml_node inner : element.children()) {
            if (inner.type() != pugi::node_element) continue;
            if (std::string_view(inner.name()) == "Object") {
                const std::string_view name = inner.attribute("name").value();
                Object* child = TakeOut(children, [&](const Object* it) { return it->name == name; });
                if (!child) added.push_back(inner);
                Build(file, inner, child ? *child : *Make(&object, true));
            } else {
                Add(file, inner, object, behaviours);
            }
        }
        if (!Faults::AreGathered()) added.clear();  // only the content check reports these
        for (pugi::xml_node inner : added)
            for (const Object* child : children)
                if (const std::string name = inner.attribute("name").value(); IsSlip(name, child->name))
                    Complain(file, inner, "there is no \"" + name + "\" to change; " + child->name + "?");
        --depth_;
    }

    static bool Set(Object& object, std::string_view name, std::string_view value) {
        const auto read = [&](auto& into) {
            return TypeOf<std::remove_reference_t<decltype(into)>>().Read(value, &into);
        };
        if (name == "from") return true;
        if (name == "name") return read(object.name);
        if (name == "tag") return read(object.tag);
        if (name == "layer") return object.layer = Layer(value), true;
        if (name == "active") {
            bool active;
            return read(active) && (object.Active(active), true);
        }
        vec3 place(0);
        if (name == "scale") {
            float all;
            if (read(all)) return object.LocalScale(vec3(all)), true;
            place = vec3(1);
        }
        if (!read(place)) return false;
        if (name == "position") return object.LocalPosition(place), true;
        if (name == "angles") return object.LocalEulerAngles(place), true;
        if (name == "scale") return object.LocalScale(place), true;
        return false;
    }

    void Add(const XmlFile& file, pugi::xml_node element, Object& object, std::vector<Behaviour*>& inherited) {
        const ClassTable* table = ClassTable::Named(element.name());
        if (!table || !table->make) {
            const std::string name = element.name();
            if (table)
                return Complain(file, element, "nobody can make \"" + name + "\": it lacks an operation of its base");
            std::vector<std::string> names;
            for (const ClassTable* other : ClassTable::All())
                if (other->make) names.push_back(other->name);
            const std::string meant = Nearest(name, names);
            return Complain(file, element,
                            "there is no behaviour \"" + name + "\"" +
                                (meant.empty() ? "; has its source a DESCRIBED_BEHAVIOUR?" : meant));
        }
        Behaviour* behaviour = TakeOut(inherited, [&](const Behaviour* it) { return it->Table() == table; });
        if (!behaviour) behaviour = TakeOut(inherited, [&](const Behaviour* it) { return table->Is(*it->Table()); });
        if (!behaviour) {
            behaviour = Behaviour::Make(object, table->make, table->steps);
        } else if (behaviour->Table() != table) {
            Behaviour* special = Behaviour::Make(object, table->make, table->steps);
            object.behaviours_.pop_back();
            std::replace(object.behaviours_.begin(), object.behaviours_.end(), behaviour, special);
            for (Values& values : values_)
                if (values.behaviour == behaviour) values.behaviour = special;
            delete std::exchange(behaviour, special);
        }
        values_.push_back({&file, element, behaviour});
    }

    static void Read(const Values& values) {
        Behaviour& behaviour = *values.behaviour;
        if (pugi::xml_attribute enabled = values.element.attribute("enabled"))
            if (!TypeOf<bool>().Read(enabled.value(), &behaviour.enabled_))
                Complain(*values.file, values.element, "enabled is true or false");
        XmlReader reader(*values.file, [&](std::string_view path) { return Follow(*behaviour.object, path); });
        reader.ReadMembers(values.element, behaviour.Table()->members, &behaviour, "enabled");
        for (auto* faults : {&reader.wrong, &reader.unknown})
            for (Fault& fault : *faults) Faults::Report(std::move(fault));
    }

    /// Runs the checks that were added with ContentCheck. They are too slow for the running game.
    void LookCloser() {
        std::map<const Behaviour*, std::vector<const Values*>> all;  // the file that was read last comes first
        for (auto values = values_.rbegin(); values != values_.rend(); ++values)
            all[values->behaviour].push_back(&*values);
        for (const auto& [behaviour, said] : all) {
            const std::vector<Member>& members = behaviour->Table()->members;
            const auto tell = [&said = said](const std::string& reason, std::string_view value) {
                Tell(said, reason,
                     [&](const Values& by) { return value.empty() ? 0 : by.file->LineOf(by.element, value); });
            };
            const auto lineOf = [&, behaviour = behaviour](const Values& by, const Type& type, const void* value) {
                int line = 0;
                by.file->EachPart(by.element, members, behaviour, [&](const XmlFile::Part& part) {
                    if (part.isWritten && part.value == value && &part.type == &type) line = part.line;
                });
                return line;
            };
            const auto tellOf = [&, &said = said](const std::string& reason, const Type& type, const void* value) {
                Tell(said, reason, [&](const Values& by) { return lineOf(by, type, value); });
            };
            const auto isWritten = [&, &said = said](const Type& type, const void* value) {
                return std::ranges::any_of(said, [&](const Values* by) { return lineOf(*by, type, value) > 0; });
            };
            const Values& last = *said.front();
            const ContentCheck::Complain complain(tell, last.file->name, tellOf, isWritten);
            ContentCheck::Look(*behaviour, complain);
            last.file->EachPart(last.element, members, behaviour, [&](const XmlFile::Part& part) {
                ContentCheck::Look(part.type, part.value, complain);
            });
        }
    }

    /// Reports a fault at the line where the value was set last. If no file has set it, the fault belongs to the last
    /// file that mentions the behaviour.
    template <class LineIn>
    static void Tell(const std::vector<const Values*>& said, const std::string& reason, LineIn lineIn) {
        const Values* by = said.front();
        int line = by->file->LineOf(by->element);
        for (const Values* values : said)
            if (const int found = lineIn(*values)) {
                by = values;
                line = found;
                break;
            }
        Faults::Report({by->file->name, line, std::string(by->element.name()) + ": " + reason});
    }

    std::vector<std::unique_ptr<XmlFile>> files_;
    std::vector<Values> values_;
    int depth_ = 0;
};

Object* Templates::Load(std::string_view path) {
    if (auto found = Loaded().find(path); found != Loaded().end() && found->second) return found->second;
    if (!Resources::Has(std::string(path) + ".xml")) return nullptr;
    Object* root = Make(nullptr, true);
    root->name = NameOf(path);
    // Stored before the file is read, because templates may refer to each other.
    Loaded()[std::string(path)] = root;
    Loader().Load(path, *root);
    return root;
}

void Templates::Clear() {
    for (auto& [path, root] : std::exchange(Loaded(), {}))
        if (root) Delete(root);
}

Object* Templates::Make(Object* parent, bool asleep) {
    auto* object = new Object;
    object->asleep_ = asleep;
    object->stale_ = true;
    object->parent_ = parent;
    if (parent) {
        parent->children_.push_back(object);
        object->activeWithParents_ = parent->activeWithParents_;
    } else if (!asleep) {
        Population::Now().roots.push_back(object);
    }
    return object;
}

void Templates::Delete(Object* object) {
    for (Object* child : object->children_) Delete(child);
    delete object;
}

/// The originals and copies of one copying, before any step of the copies has run.
struct Templates::Copied {
    Copies copies;
    std::vector<std::pair<const Behaviour*, Behaviour*>> behaviours;
};

Object* Templates::Copy(const Object& from, Object* parent, const vec3* position, bool forPool) {
    Copied copied;
    Object* copy = CopyTree(from, parent, copied);
    if (forPool) {
        copy->pooledFrom_ = &from;
        copy->handOuts_ = 1;
    }
    if (position) copy->Position(*position);
    Enliven(copied);
    return copy;
}

bool Templates::Populate(std::string_view scenePath) {
    const Object* scene = Load(scenePath);
    if (!scene) return false;
    Copied copied;
    for (const Object* object : scene->children_) CopyTree(*object, nullptr, copied);
    Enliven(copied);
    return true;
}

Object* Templates::CopyTree(const Object& from, Object* parent, Copied& copied) {
    Object* object = Make(parent, parent && parent->asleep_);
    copied.copies.Add(&from, object);
    object->name = from.name;
    object->tag = from.tag;
    object->layer = from.layer;
    object->localPosition_ = from.localPosition_;
    object->localScale_ = from.localScale_;
    object->localRotation_ = from.localRotation_;
    object->localAngles_ = from.localAngles_;
    object->active_ = from.active_;
    object->activeWithParents_ &= from.active_;
    for (const Behaviour* behaviour : from.behaviours_) {
        const ClassTable* table = behaviour->Table();
        if (behaviour->IsDestroyed()) continue;
        if (!table || !table->make) {
            Log::Error("A behaviour of \"{}\" is not described and has no copy", from.Path());
            continue;
        }
        copied.behaviours.emplace_back(behaviour, Behaviour::Make(*object, table->make, table->steps));
        copied.copies.Add(behaviour, copied.behaviours.back().second);
    }
    for (const Object* child : from.children_)
        if (!child->destroyed_) CopyTree(*child, object, copied);
    return object;
}

void Templates::Enliven(Copied& copied) {
    for (auto& [from, to] : copied.behaviours) {
        ClassTable::CopyMembers(*from, *to, copied.copies);
        to->enabled_ = from->enabled_;
    }
    for (auto& [from, to] : copied.behaviours)
        if (!to->object->asleep_) to->Wake();
}
