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

/// Formats enumerations by name: `{}` for an enemy's class gives "Goo".
template <class T>
requires std::is_enum_v<T>
struct fmt::formatter<T> : fmt::formatter<std::string> {
    auto format(T value, fmt::format_context& context) const {
        return fmt::formatter<std::string>::format(ToText(value), context);
    }
};

/// Reads all content that the game ships with and finds what is wrong in it.
namespace ContentCheck {

/// Returns all faults in the templates, layouts, scenes and records of the content folder, in the order of the files.
/// Loads all templates again, so call it only in a World of its own.
std::vector<Fault> Run();

/// Reports the faults that a check finds. The check calls this once for each fault.
class Complain {
public:
    // Reports a fault at the first line that contains the text. An empty text stands for the whole file.
    using ReportAtText = std::function<void(std::string reason, std::string_view text)>;
    // Reports a fault at the line of a value that was read from the file.
    using ReportAtValue = std::function<void(std::string reason, const Type& type, const void* part)>;
    using AskIfSet = std::function<bool(const Type& type, const void* part)>;
    Complain(ReportAtText reportAtText, std::string file = {}, ReportAtValue reportAtValue = nullptr,
             AskIfSet isSetInFile = nullptr)
        : reportAtText_(std::move(reportAtText)),
          file_(std::move(file)),
          reportAtValue_(std::move(reportAtValue)),
          isSetInFile_(std::move(isSetInFile)) {}
    /// Returns the name of the checked file: "Levels/Challenge/Easy/Level 3.xml".
    const std::string& File() const { return file_; }
    // Reports a fault of the whole behaviour or record. All reasons are formatted like lines of the log:
    // `complain.About(quest.reward, "\"{}\" pays nothing", quest.id)`.
    template <class... Args>
    void operator()(fmt::format_string<Args...> pattern, Args&&... args) const {
        reportAtText_(fmt::format(pattern, std::forward<Args>(args)...), {});
    }
    /// Reports a fault at the line of a member. If the file does not set the member, the line is that of the element
    /// that lacks it.
    template <class T, class... Args>
    void About(const T& part, fmt::format_string<Args...> pattern, Args&&... args) const {
        std::string reason = fmt::format(pattern, std::forward<Args>(args)...);
        reportAtValue_ ? reportAtValue_(std::move(reason), TypeOf<T>(), &part) : reportAtText_(std::move(reason), {});
    }
    /// Reports a fault at the first line that contains this text, for checks that have no member at hand.
    template <class... Args>
    void At(std::string_view text, fmt::format_string<Args...> pattern, Args&&... args) const {
        reportAtText_(fmt::format(pattern, std::forward<Args>(args)...), text);
    }

    /// Whether the file sets this value. If not, it is the default of its class.
    bool IsSetInFile(const Type& type, const void* part) const { return !isSetInFile_ || isSetInFile_(type, part); }

private:
    ReportAtText reportAtText_;
    std::string file_;
    ReportAtValue reportAtValue_;
    AskIfSet isSetInFile_;
};

/// Adds a check that runs for all behaviours of a class, in every template and layout. It finds faults that only this
/// class can know, such as wrong names of pictures:
///
///     static const bool uiSpritesChecked = ContentCheck::Add<UISprite>(
///         [](const UISprite& sprite, const ContentCheck::Complain& complain) { ... });
template <class T>
bool Add(void (*check)(const T& behaviour, const Complain& complain));

/// Adds a check that runs for all values of a type, whatever behaviour they belong to.
template <class T>
bool AddValue(void (*check)(const T& value, const Complain& complain));

/// Registers a record that is the root of data files, `<GameData>...</GameData>`, with an optional check of its values.
template <class T>
bool AddRecord(void (*check)(const T& record, const Complain& complain) = nullptr);

// ---- used by the functions above
using ValueCheck = std::function<void(const void*, const Complain&)>;
using BehaviourCheck = std::function<void(const Behaviour&, const Complain&)>;
using RecordCheck = std::function<void(const void* record, const Complain&)>;
bool AddBehaviourCheck(BehaviourCheck check);
bool AddValueCheck(Type::Getter type, ValueCheck check);
bool AddRecordCheck(Type::Getter type, std::function<std::shared_ptr<void>()> make, RecordCheck check);
/// Runs the registered checks on a behaviour, or on a value of a behaviour.
void RunChecks(const Behaviour& behaviour, const Complain& complain);
void RunChecks(const Type& type, const void* value, const Complain& complain);

template <class T>
bool Add(void (*check)(const T&, const Complain&)) {
    return AddBehaviourCheck([check](const Behaviour& behaviour, const Complain& complain) {
        if (const T* checked = dynamic_cast<const T*>(&behaviour)) check(*checked, complain);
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
