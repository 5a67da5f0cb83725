#include "engine/scene/Pool.h"

#include <unordered_map>
#include <vector>

#include "engine/scene/Templates.h"

namespace {
/// Returned copies, by the template they were made from.
std::unordered_map<const Object*, std::vector<Ref<Object>>>& Resting() {
    static auto* resting = new std::unordered_map<const Object*, std::vector<Ref<Object>>>;
    return *resting;
}
}  // namespace

Object* Pool::Take(std::string_view templatePath) {
    const Object* from = Templates::Load(templatePath);
    return from ? Take(from) : nullptr;
}

Object* Pool::Take(std::string_view templatePath, vec3 position) {
    const Object* from = Templates::Load(templatePath);
    return from ? Take(from, &position) : nullptr;
}

Object* Pool::Take(const Object* from, const vec3* position) {
    std::vector<Ref<Object>>& resting = Resting()[from];
    Object* object = nullptr;
    while (!object && !resting.empty()) {
        object = resting.back();
        resting.pop_back();
    }
    if (!object) {
        object = position ? from->Copy(*position) : from->Copy();
        object->pooledFrom_ = from;
        ++object->handOuts_;
        return object;
    }

    object->inPool_ = false;
    ++object->handOuts_;
    object->LocalPosition(position ? *position : from->LocalPosition());
    object->LocalRotation(from->LocalRotation());
    object->LocalScale(from->LocalScale());
    // Nobody is enabled before all have been created anew.
    const std::vector<Behaviour*> behaviours = object->AllBelow<Behaviour>(Inactive::Include);
    for (Behaviour* behaviour : behaviours) behaviour->created_ = false;
    object->Active(from->Active());
    for (Behaviour* behaviour : behaviours) behaviour->Wake();
    return object;
}

void Pool::Return(Object* object) {
    if (!object || object->inPool_ || object->IsDestroyed()) return;
    if (!object->pooledFrom_) return object->Destroy();
    object->inPool_ = true;
    ++object->handOuts_;
    object->Active(false);
    object->Parent(nullptr);
    Resting()[object->pooledFrom_].push_back(object);
}

std::uint32_t Pool::HandOuts(const Object* object) { return object->handOuts_; }
