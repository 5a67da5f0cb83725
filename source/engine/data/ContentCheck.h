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

/// Lets messages contain values of enumerations: `{}` becomes the name of the value, such as "Knight".
template <class T>
requires std::is_enum_v<T>
struct fmt::formatter<T> : fmt::formatter<std::string> {
    auto format(T value, fmt::format_context& context) const {
        return fmt::formatter<std::string>::format(ToText(value), context);
    }
};

/// Finds mistakes in the content files that are shipped with the game. The checks are added with `Add`, `AddValue`
/// and `AddRecord`.
namespace ContentCheck {

/// Reads all content files and returns the faults in them, sorted by file and line. Do not call this while a game is
/// running: it deletes the loaded templates, from which the game copies its objects.
std::vector<Fault> Run();

/// Reports the faults that a check finds in a content file. Each check is a function with a FaultReporter as its
/// parameter `complain`. To report a fault, the check calls `complain("\"{}\" pays nothing", quest.id)`, for example.
class FaultReporter {
public:
    // Reports a fault at the first line with this text as a value. An empty text stands for the whole file.
    using ReportAtText = std::function<void(std::string reason, std::string_view text)>;
    // Reports a fault at the line of a value that was read from the file.
    using ReportAtValue = std::function<void(std::string reason, const Type& type, const void* part)>;
    // Answers whether the file sets a value.
    using AskIfSet = std::function<bool(const Type& type, const void* part)>;
    FaultReporter(ReportAtText reportAtText, std::string file = {}, ReportAtValue reportAtValue = nullptr,
                  AskIfSet isSetInFile = nullptr)
        : reportAtText_(std::move(reportAtText)),
          file_(std::move(file)),
          reportAtValue_(std::move(reportAtValue)),
          isSetInFile_(std::move(isSetInFile)) {}
    /// Returns the name of the checked file: "Levels/Challenge/Easy/Level 3.xml".
    const std::string& File() const { return file_; }
    /// Reports a fault of the checked behaviour or record as a whole. If a single member is wrong, use `About` instead.
    template <class... Args>
    void operator()(fmt::format_string<Args...> pattern, Args&&... args) const {
        reportAtText_(fmt::format(pattern, std::forward<Args>(args)...), {});
    }
    /// Reports a fault of `part`, a member of the checked value. The message names the line of the file that sets this
    /// member. If no line sets it, the message names the line of the XML element that lacks it.
    template <class T, class... Args>
    void About(const T& part, fmt::format_string<Args...> pattern, Args&&... args) const {
        std::string reason = fmt::format(pattern, std::forward<Args>(args)...);
        reportAtValue_ ? reportAtValue_(std::move(reason), TypeOf<T>(), &part) : reportAtText_(std::move(reason), {});
    }
    /// Reports a fault at the first line of the checked XML element where `text` appears as a value. Use this if the
    /// fault belongs to no single member. Otherwise use `About`.
    template <class... Args>
    void At(std::string_view text, fmt::format_string<Args...> pattern, Args&&... args) const {
        reportAtText_(fmt::format(pattern, std::forward<Args>(args)...), text);
    }

    /// Returns false if `part`, a member of the checked behaviour, has its default value because no file sets it.
    /// `type` is the type of this member. In checks that were added with `AddRecord`, the result is always true.
    bool IsSetInFile(const Type& type, const void* part) const { return !isSetInFile_ || isSetInFile_(type, part); }

private:
    ReportAtText reportAtText_;
    std::string file_;
    ReportAtValue reportAtValue_;
    AskIfSet isSetInFile_;
};

/// Adds a check that runs for all behaviours of the class T in all files:
///
///     static const bool uiSpritesChecked = ContentCheck::Add<UISprite>(
///         [](const UISprite& sprite, const ContentCheck::FaultReporter& complain) { ... });
template <class T>
bool Add(void (*check)(const T& behaviour, const FaultReporter& complain));

/// Adds a check that runs for all members of the type T, whatever behaviour they belong to.
template <class T>
bool AddValue(void (*check)(const T& value, const FaultReporter& complain));

/// Adds a check that runs for all data files of the type T. The root element of these files has the name of the type,
/// such as `<GameData>`. If `check` is null, only the names and values in the files are checked. Data files of a type
/// that was not added are reported as faults.
template <class T>
bool AddRecord(void (*check)(const T& record, const FaultReporter& complain) = nullptr);

// ---- used by the functions above
using ValueCheck = std::function<void(const void*, const FaultReporter&)>;
using BehaviourCheck = std::function<void(const Behaviour&, const FaultReporter&)>;
using RecordCheck = std::function<void(const void* record, const FaultReporter&)>;
bool AddBehaviourCheck(BehaviourCheck check);
bool AddValueCheck(Type::Getter type, ValueCheck check);
bool AddRecordCheck(Type::Getter type, std::function<std::shared_ptr<void>()> make, RecordCheck check);
/// Runs all checks that were added for the class of this behaviour.
void RunChecks(const Behaviour& behaviour, const FaultReporter& complain);
/// Runs all checks that were added for this type on one value.
void RunChecks(const Type& type, const void* value, const FaultReporter& complain);

template <class T>
bool Add(void (*check)(const T&, const FaultReporter&)) {
    return AddBehaviourCheck([check](const Behaviour& behaviour, const FaultReporter& complain) {
        if (const T* checked = dynamic_cast<const T*>(&behaviour)) check(*checked, complain);
    });
}

template <class T>
bool AddValue(void (*check)(const T&, const FaultReporter&)) {
    return AddValueCheck(&TypeOf<T>, [check](const void* value, const FaultReporter& complain) {
        check(*static_cast<const T*>(value), complain);
    });
}

template <class T>
bool AddRecord(void (*check)(const T&, const FaultReporter&)) {
    return AddRecordCheck(
        &TypeOf<T>, [] { return std::make_shared<T>(); },
        [check](const void* record, const FaultReporter& complain) {
            if (check) check(*static_cast<const T*>(record), complain);
        });
}

}  // namespace ContentCheck
