#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Faults.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Behaviour.h"

/// Reads all content that the game ships with and finds what is wrong in it.
namespace ContentCheck {

/// All faults of the templates, layouts, scenes and records below the content folder, in the order of the files. It
/// loads all templates anew, so give it a world of its own.
std::vector<Fault> Run();

/// Told once for each thing that is wrong. The value that is wrong leads to its line.
class Complain {
public:
    using Tell = std::function<void(std::string reason, std::string_view value)>;
    Complain(Tell tell, std::string file = {}) : tell_(std::move(tell)), file_(std::move(file)) {}
    void operator()(std::string reason, std::string_view value = {}) const { tell_(std::move(reason), value); }
    /// Where the record stands, "Levels/Challenge/Easy/Level 3.xml".
    const std::string& File() const { return file_; }

private:
    Tell tell_;
    std::string file_;
};

/// Looks for what only one class can know, like names of pictures, in every template and layout:
///
///     static const bool uiSpritesChecked = ContentCheck::Add<UISprite>(
///         [](const UISprite& sprite, const ContentCheck::Complain& complain) { ... });
template <class T>
bool Add(void (*check)(const T& behaviour, const Complain& complain));

/// Makes a record known that is the root of data files, with a check of its values: `<GameData>...</GameData>`.
template <class T>
bool AddRecord(void (*check)(const T& record, const Complain& complain) = nullptr);

// ---- for the above
using BehaviourCheck = std::function<void(const Behaviour&, const Complain&)>;
using RecordCheck = std::function<void(const void* record, const Complain&)>;
bool AddBehaviourCheck(BehaviourCheck check);
bool AddRecordCheck(Type::Getter type, std::function<std::shared_ptr<void>()> make, RecordCheck check);
/// Lets everybody look at a behaviour.
void Look(const Behaviour& behaviour, const Complain& complain);

template <class T>
bool Add(void (*check)(const T&, const Complain&)) {
    return AddBehaviourCheck([check](const Behaviour& behaviour, const Complain& complain) {
        if (const T* it = dynamic_cast<const T*>(&behaviour)) check(*it, complain);
    });
}

template <class T>
bool AddRecord(void (*check)(const T&, const Complain&)) {
    return AddRecordCheck(
        &TypeOf<T>, [] { return std::make_shared<T>(); },
        [check](const void* record, const Complain& complain) {
            if (check) check(*static_cast<const T*>(record), complain);
        });
}

}  // namespace ContentCheck
