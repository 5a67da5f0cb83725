#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

// g++ 12 destroys some values of a `co_await` expression twice, without a warning and often without a crash. So these
// tests search the text of the sources for such expressions. `engine/time/Sequence.h` explains how to avoid them.

namespace {
bool IsWordCharacter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// Returns the source with blanks in place of its comments and of the contents of its string and character literals.
std::string BlankCommentsAndStrings(std::string text) {
    const auto blank = [&](std::size_t begin, std::size_t end) {
        for (end = std::min(end, text.size()); begin < end; ++begin)
            if (text[begin] != '\n') text[begin] = ' ';
    };
    for (std::size_t start = 0; start < text.size(); ++start) {
        std::size_t end = start;  // of the comment or literal that begins here, if there is one
        if (text.compare(start, 2, "//") == 0) {
            blank(start, end = text.find('\n', start));
        } else if (text.compare(start, 2, "/*") == 0) {
            blank(start, end = text.find("*/", start) + 2);
        } else if (text.compare(start, 2, "R\"") == 0 && (start == 0 || !IsWordCharacter(text[start - 1]))) {
            const std::size_t openBracket = text.find('(', start);
            const std::string delimiter = text.substr(start + 2, openBracket - start - 2);  // usually empty
            end = text.find(")" + delimiter + "\"", openBracket);
            blank(start + 2, end = text.find('"', end));
        } else if (text[start] == '"' || (text[start] == '\'' && (start == 0 || !IsWordCharacter(text[start - 1])))) {
            // A quotation mark within a number, such as 1'000, does not begin a literal.
            for (end = start + 1; end < text.size() && text[end] != text[start]; ++end)
                if (text[end] == '\\') ++end;  // skips the character after a backslash
            blank(start + 1, end);
        }
        if (end >= text.size()) break;
        start = end;
    }
    return text;
}

/// Returns where the part of an expression that starts at `position` ends: at the bracket that closes around it, or at
/// the first of the `endMarks` that is not inside further brackets.
std::size_t FindEndOfPart(const std::string& text, std::size_t position, std::string_view endMarks) {
    for (int depth = 0; position < text.size(); ++position) {
        const char c = text[position];
        const bool isEndMark = depth == 0 && endMarks.find(c) != endMarks.npos;
        if (isEndMark && text.compare(position, 2, "::") != 0 && text[position - 1] != ':') break;  // "::" ends nothing
        if (c == '(' || c == '[' || c == '{') ++depth;
        if ((c == ')' || c == ']' || c == '}') && --depth < 0) break;
    }
    return std::min(position, text.size());
}

std::string Trim(const std::string& text) {
    const std::size_t begin = std::min(text.find_first_not_of(" \n"), text.size());
    return text.substr(begin, text.find_last_not_of(" \n") + 1 - begin);
}

/// Whether the type of the variable `name` has a destructor. Looks for its last declaration before this position, and
/// judges by the name of the type.
bool HasDestructor(const std::string& text, std::size_t before, const std::string& name) {
    for (std::size_t position = text.rfind(name, before); position != text.npos && position > 0;
         position = text.rfind(name, position - 1)) {
        const bool isPartOfLongerName =
            IsWordCharacter(text[position - 1]) || IsWordCharacter(text[position + name.size()]);
        if (isPartOfLongerName) continue;
        const std::size_t typeStart = text.find_last_of(";{}(,", position - 1) + 1;
        const std::string type = Trim(text.substr(typeStart, position - typeStart));
        // Skip places that use the variable instead of declaring it. There, the text before the name is not a type.
        if (type.empty() || type == "return" ||
            !(IsWordCharacter(type.back()) || type.back() == '>' || type.back() == '&'))
            continue;
        if (type.find_first_of("=.?[") != type.npos) continue;

        if (type.ends_with("_t") || type.find("Ref<") != type.npos) return false;
        return type.find("std::") != type.npos || type.back() == '>';
    }
    return false;
}

/// Whether the compiler would destroy the value of this capture twice. `position` is that of the lambda.
bool IsDangerousCapture(const std::string& text, std::size_t position, const std::string& capture) {
    if (capture.empty() || capture == "this" || capture[0] == '&') return false;
    const std::size_t equalsSign = capture.find('=');
    if (equalsSign == capture.npos) return HasDestructor(text, position, capture);
    const std::string value = Trim(capture.substr(equalsSign + 1));  // empty for `[=]`
    if (value.empty() || value.find_first_of("\"{") != value.npos || value.starts_with("std::")) return true;
    return std::all_of(value.begin(), value.end(), IsWordCharacter) && HasDestructor(text, position, value);
}

/// Whether this side of a `?:` is a number, `true`, `false` or `nullptr`. Then the other side is harmless, too.
bool IsNumber(const std::string& side) {
    const std::string value = Trim(side);
    return value == "true" || value == "false" || value == "nullptr" ||
           (!value.empty() && value.find_first_not_of("-.0123456789f") == value.npos);
}

/// Whether this `co_await` is in the condition of an `if` or a `while`.
bool IsInCondition(const std::string& text, std::size_t awaitPosition) {
    const std::size_t statementStart = text.find_last_of(";{}", awaitPosition) + 1,
                      openBracket = text.find('(', statementStart);
    if (openBracket > awaitPosition || FindEndOfPart(text, openBracket + 1, "") < awaitPosition) return false;
    const std::string keyword = Trim(text.substr(statementStart, openBracket - statementStart));
    return keyword.ends_with("if") || keyword == "while";
}

/// Returns what makes the expression that starts with this `co_await` dangerous, or an empty string.
std::string FindFault(const std::string& text, std::size_t awaitPosition) {
    if (IsInCondition(text, awaitPosition)) return "a result without a name";
    const std::size_t end = FindEndOfPart(text, awaitPosition, ";,");
    std::vector<std::size_t> openBrackets;  // the positions of the round brackets around `position`
    for (std::size_t position = awaitPosition; position < end; ++position) {
        const char c = text[position];
        const std::size_t previousPosition = text.find_last_not_of(" \n", position - 1);
        if (c == '(') openBrackets.push_back(position);
        if (c == ')' && !openBrackets.empty()) openBrackets.pop_back();
        if (c == '{') return "braces";

        // After a name or a closing bracket, '[' is an index. Otherwise a lambda begins.
        const bool isLambda = c == '[' && !IsWordCharacter(text[previousPosition]) && text[previousPosition] != ')' &&
                              text[previousPosition] != ']';
        if (isLambda) {
            const std::size_t captureEnd = FindEndOfPart(text, position + 1, "");
            for (std::size_t captureStart = position + 1; captureStart < captureEnd;) {
                const std::size_t comma = FindEndOfPart(text, captureStart, ",");
                if (IsDangerousCapture(text, position, Trim(text.substr(captureStart, comma - captureStart))))
                    return "a captured value";
                captureStart = comma + 1;
            }
            // Skip the body, because every `co_await` in it is checked by itself.
            position = FindEndOfPart(text, text.find('{', captureEnd) + 1, "");
        }

        if (c != '?') continue;
        const std::size_t colon = FindEndOfPart(text, position + 1, ":");
        const std::string firstValue = text.substr(position + 1, colon - position - 1);
        const std::string secondValue = text.substr(colon + 1, FindEndOfPart(text, colon + 1, ",;") - colon - 1);
        // `Seconds` takes a number, even if neither side looks like one.
        const bool isSecondsArgument =
            !openBrackets.empty() && text.compare(openBrackets.back() - 7, 7, "Seconds") == 0;
        if (!isSecondsArgument && !IsNumber(firstValue) && !IsNumber(secondValue)) return "?:";
    }
    return "";
}

/// Returns a line for each dangerous `co_await`, such as "File.cpp:12 braces".
std::string FindFaults(const std::string& source, const std::string& file = "") {
    const std::string text = BlankCommentsAndStrings(source);
    std::string faults;
    for (std::size_t position = text.find("co_await"); position != text.npos;
         position = text.find("co_await", position + 1)) {
        const std::string fault = FindFault(text, position);
        if (fault.empty()) continue;
        const auto line = 1 + std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(position), '\n');
        faults += file + ":" + std::to_string(line) + " " + fault + "\n";
    }
    return faults;
}
}  // namespace

TEST(WaitsTest, FindsOnlyDangerousExpressions) {
    const struct {
        const char* source;
        const char* expectedFaults;
    } cases[] = {
        {"co_await Text(critical ? clip : \"Critical\");", ":1 ?:\n"},
        {"co_await Text(\n    critical\n        ? Clip() : clip);", ":1 ?:\n"},
        {"int i;\nif (co_await Ask()) {\n}", ":2 a result without a name\n"},
        {"co_await Fire({name, {1, 2}});", ":1 braces\n"},
        {"co_await Fly(Shot{name},\n 2);", ":1 braces\n"},
        {"std::string name;\nco_await Until([this, name] { return Has(name); });", ":2 a captured value\n"},
        {"void F(std::map<int, std::string> all) { co_await Do([all] {}); }", ":1 a captured value\n"},
        {"co_await Do([name = \"x\"] {});", ":1 a captured value\n"},
        {"co_await Do([=] {});", ":1 a captured value\n"},
        {"co_await Seconds(fast ? QUICK : slow.time);", ""},
        {"co_await Walk(left ? -1 : 1);", ""},
        {"const auto text = R\"(co_await Do({}))\"; // co_await Do({})", ""},
        {"if (isOpen) co_await Ask(1'000); a = b ? c : d;", ""},
        {"Ref<Unit> unit; int n = 0;\nco_await Until([this, unit, n, &list] { return unit ? list : none; });", ""},
        {"co_await Run([](int i) -> Sequence { Do({i}); co_await Do({i}); }(1));", ":1 braces\n"},
    };
    for (const auto& testCase : cases)
        EXPECT_EQ(FindFaults(testCase.source), testCase.expectedFaults) << testCase.source;
}

TEST(WaitsTest, NoSourceContainsADangerousExpression) {
    int filesWithWaits = 0;
    for (const char* folder : {"source", "tools", "tests", "bench"})
        for (const auto& entry :
             std::filesystem::recursive_directory_iterator(std::filesystem::path(SOURCE) / folder)) {
            if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
            std::stringstream text;
            text << std::ifstream(entry.path()).rdbuf();
            filesWithWaits += text.str().find("co_await") != std::string::npos;
            EXPECT_EQ(FindFaults(text.str(), entry.path().string()), "")
                << "these co_await expressions corrupt the memory; Sequence.h explains how to write them";
        }
    EXPECT_GT(filesWithWaits, 10) << "too few files contain co_await: have the sources moved?";
}
