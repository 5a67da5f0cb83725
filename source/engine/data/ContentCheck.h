#pragma once

#include <spdlog/fmt/fmt.h>

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Faults.h"
#include "engine/data/TypeOf.h"
#include "engine/scene/Behaviour.h"

/// Names are told by their words: `{}` for an enemy's class is "Goo".
template <class T>
requires std::is_enum_v<T>
struct fmt::formatter<T> : fmt::formatter<std::string> {
    auto format(T value, fmt::format_context& context) const {
        return fmt::formatter<std::string>::format(ToText(value), context);
    }
};

/// Reads all content that the game ships with and finds what is wrong in it.
namespace ContentCheck {

/// All faults of the templates, layouts, scenes and records below the content folder, in the order of the files. It
/// loads all templates anew, so give it a world of its own.
std::vector<Fault> Run();

/// Told once for each thing that is wrong, which leads to its line.
class Complain {
public:
    using Tell = std::function<void(std::string reason, std::string_view value)>;
    using TellOf = std::function<void(std::string reason, const Type& type, const void* part)>;
    using Ask = std::function<bool(const Type& type, const void* part)>;
    Complain(Tell tell, std::string file = {}, TellOf tellOf = nullptr, Ask isWritten = nullptr)
        : tell_(std::move(tell)),
          file_(std::move(file)),
          tellOf_(std::move(tellOf)),
          isWritten_(std::move(isWritten)) {}
    /// Where the record stands, "Levels/Challenge/Easy/Level 3.xml".
    const std::string& File() const { return file_; }
    // Reasons are written like lines of the log: `complain.Of(quest.reward, "\"{}\" pays nothing", quest.id)`.
    template <class... Args>
    void operator()(fmt::format_string<Args...> form, Args&&... args) const {
        tell_(fmt::format(form, std::forward<Args>(args)...), {});
    }
    /// By a member of what is looked at. If nobody wrote it, by what lacks it.
    template <class T, class... Args>
    void Of(const T& part, fmt::format_string<Args...> form, Args&&... args) const {
        std::string reason = fmt::format(form, std::forward<Args>(args)...);
        tellOf_ ? tellOf_(std::move(reason), TypeOf<T>(), &part) : tell_(std::move(reason), {});
    }
    /// By the first such value in the file, where no member is at hand.
    template <class... Args>
    void At(std::string_view value, fmt::format_string<Args...> form, Args&&... args) const {
        tell_(fmt::format(form, std::forward<Args>(args)...), value);
    }

    /// Or it is as the class has it.
    bool IsWritten(const Type& type, const void* part) const { return !isWritten_ || isWritten_(type, part); }

private:
    Tell tell_;
    std::string file_;
    TellOf tellOf_;
    Ask isWritten_;
};

/// Looks for what only one class can know, like names of pictures, in every template and layout:
///
///     static const bool uiSpritesChecked = ContentCheck::Add<UISprite>(
///         [](const UISprite& sprite, const ContentCheck::Complain& complain) { ... });
template <class T>
bool Add(void (*check)(const T& behaviour, const Complain& complain));

/// Looks at every value of a type, whatever behaviour it belongs to.
template <class T>
bool AddValue(void (*check)(const T& value, const Complain& complain));

/// Makes a record known that is the root of data files, with a check of its values: `<GameData>...</GameData>`.
template <class T>
bool AddRecord(void (*check)(const T& record, const Complain& complain) = nullptr);

// ---- for the above
using ValueCheck = std::function<void(const void*, const Complain&)>;
using BehaviourCheck = std::function<void(const Behaviour&, const Complain&)>;
using RecordCheck = std::function<void(const void* record, const Complain&)>;
bool AddBehaviourCheck(BehaviourCheck check);
bool AddValueCheck(Type::Getter type, ValueCheck check);
bool AddRecordCheck(Type::Getter type, std::function<std::shared_ptr<void>()> make, RecordCheck check);
/// Lets everybody look at a behaviour, or at a value of one.
void Look(const Behaviour& behaviour, const Complain& complain);
void Look(const Type& type, const void* value, const Complain& complain);

template <class T>
bool Add(void (*check)(const T&, const Complain&)) {
    return AddBehaviourCheck([check](const Behaviour& behaviour, const Complain& complain) {
        if (const T* it = dynamic_cast<const T*>(&behaviour)) check(*it, complain);
    });
}

template <class T>
bool AddValue(void (*check)(const T&, const Complain&)) {
    return AddValueCheck(&TypeOf<T>, [check](const void* value, const Complain& complain) {
        check(*static_cast<const T*>(value), complain);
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
