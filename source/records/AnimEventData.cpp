/*
 * Loads the scripted events from XML, and finds or replaces scenes by name and events by id.
 * Replacements change only the object in memory; nothing here writes them to a file.
 */
#include "records/AnimEventData.h"

#include <algorithm>

#include "records/Helper.Lists.h"
#include "records/XmlManager.h"

template const Type& TypeOf<AnimEventData>();

std::unique_ptr<AnimEventData> AnimEventData::Load(std::string_view fileName) {
    return XmlManager::LoadInstanceAsXml<AnimEventData>("Data/" + std::string(fileName));
}

const AnimEventData::Scene* AnimEventData::GetScene(std::string_view sceneName) const {
    return Helper::FindByMember(scenes, &Scene::name, sceneName);
}

void AnimEventData::ReplaceScene(const Scene& scene) {
    if (Scene* existingScene = Helper::FindByMember(scenes, &Scene::name, scene.name)) *existingScene = scene;
}

int AnimEventData::Scene::IndexOf(std::string_view eventId) const {
    const auto found =
        std::find_if(animEvents.begin(), animEvents.end(), [&](const AnimEvent& event) { return event.id == eventId; });
    return found == animEvents.end() ? -1 : static_cast<int>(found - animEvents.begin());
}

void AnimEventData::Scene::ReplaceEvent(const AnimEvent& event, int insertIndex) {
    // Copied first, because `event` may refer to an element of `animEvents`, which the erase below
    // would overwrite or destroy.
    const AnimEvent newEvent = event;
    if (const int existingIndex = IndexOf(newEvent.id); existingIndex >= 0)
        animEvents.erase(animEvents.begin() + existingIndex);
    // The index counts after the removal: in a list of four, moving event 1 to index 3 puts it
    // last. A negative index becomes a huge unsigned number, so it appends too.
    animEvents.insert(animEvents.begin() + std::min<std::size_t>(insertIndex, animEvents.size()), newEvent);
}

bool AnimEventData::AnimEvent::HasTrigger(std::string_view id) const {
    return std::any_of(triggers.begin(), triggers.end(), [&](const Trigger& trigger) { return trigger.id == id; });
}
