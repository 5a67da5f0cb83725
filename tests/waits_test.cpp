#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

// g++ 12 destroys some values of a `co_await` expression twice, without a warning and often without a crash. So these
// tests search the sources for such expressions. Sequence.h explains the rule.

namespace {
bool IsWord(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

/// Returns the source with blanks in place of its comments and of the contents of its string literals.
std::string Bare(std::string text) {
    const auto blank = [&](std::size_t from, std::size_t to) {
        for (to = std::min(to, text.size()); from < to; ++from)
            if (text[from] != '\n') text[from] = ' ';
    };
    for (std::size_t at = 0; at < text.size(); ++at) {
        std::size_t end = at;
        if (text.compare(at, 2, "//") == 0) {
            blank(at, end = text.find('\n', at));
        } else if (text.compare(at, 2, "/*") == 0) {
            blank(at, end = text.find("*/", at) + 2);
        } else if (text.compare(at, 2, "R\"") == 0 && (at == 0 || !IsWord(text[at - 1]))) {
            const std::size_t open = text.find('(', at);
            end = text.find(")" + text.substr(at + 2, open - at - 2) + "\"", open);
            blank(at + 2, end = text.find('"', end));
        } else if (text[at] == '"' || (text[at] == '\'' && (at == 0 || !IsWord(text[at - 1])))) {
            for (end = at + 1; end < text.size() && text[end] != text[at]; ++end)
                if (text[end] == '\\') ++end;
            blank(at + 1, end);
        }
        if (end >= text.size()) break;
        at = end;
    }
    return text;
}

/// Returns the end of the part that starts at `at`: the bracket that closes it, or one of the marks outside all
/// brackets.
std::size_t EndOf(const std::string& text, std::size_t at, std::string_view marks) {
    for (int depth = 0; at < text.size(); ++at) {
        const char c = text[at];
        if (depth == 0 && marks.find(c) != marks.npos && text.compare(at, 2, "::") != 0 && text[at - 1] != ':') break;
        if (c == '(' || c == '[' || c == '{') ++depth;
        if ((c == ')' || c == ']' || c == '}') && --depth < 0) break;
    }
    return std::min(at, text.size());
}

std::string Trimmed(const std::string& text) {
    const std::size_t begin = std::min(text.find_first_not_of(" \n"), text.size());
    return text.substr(begin, text.find_last_not_of(" \n") + 1 - begin);
}

/// Whether the variable `name` was last declared, before this position, with a type that has a destructor.
bool IsLarge(const std::string& text, std::size_t before, const std::string& name) {
    for (std::size_t at = text.rfind(name, before); at != text.npos && at > 0; at = text.rfind(name, at - 1)) {
        if (IsWord(text[at - 1]) || IsWord(text[at + name.size()])) continue;
        const std::size_t begin = text.find_last_of(";{}(,", at - 1) + 1;
        const std::string type = Trimmed(text.substr(begin, at - begin));
        if (type.empty() || type == "return" || !(IsWord(type.back()) || type.back() == '>' || type.back() == '&'))
            continue;
        if (type.find_first_of("=.?[") != type.npos) continue;
        if (type.ends_with("_t") || type.find("Ref<") != type.npos) return false;
        return type.find("std::") != type.npos || type.back() == '>';
    }
    return false;
}

bool IsBadCapture(const std::string& text, std::size_t at, const std::string& capture) {
    if (capture.empty() || capture == "this" || capture[0] == '&') return false;
    const std::size_t equals = capture.find('=');
    if (equals == capture.npos) return IsLarge(text, at, capture);
    const std::string value = Trimmed(capture.substr(equals + 1));
    if (value.empty() || value.find_first_of("\"{") != value.npos || value.starts_with("std::")) return true;
    return std::all_of(value.begin(), value.end(), IsWord) && IsLarge(text, at, value);
}

/// Whether this side of a `?:` is a number. The other side must then be one, too.
bool IsNumber(const std::string& side) {
    const std::string value = Trimmed(side);
    return value == "true" || value == "false" || value == "nullptr" ||
           (!value.empty() && value.find_first_not_of("-.0123456789f") == value.npos);
}

/// Whether this `co_await` is in the condition of an `if` or a `while`.
bool IsCondition(const std::string& text, std::size_t await) {
    const std::size_t begin = text.find_last_of(";{}", await) + 1, open = text.find('(', begin);
    if (open > await || EndOf(text, open + 1, "") < await) return false;
    const std::string word = Trimmed(text.substr(begin, open - begin));
    return word.ends_with("if") || word == "while";
}

/// Returns what is wrong with the expression that starts with this `co_await`, or an empty string.
std::string Fault(const std::string& text, std::size_t await) {
    if (IsCondition(text, await)) return "an answer without a name";
    const std::size_t end = EndOf(text, await, ";,");
    std::vector<std::size_t> open;
    for (std::size_t at = await; at < end; ++at) {
        const char c = text[at];
        const std::size_t previous = text.find_last_not_of(" \n", at - 1);
        if (c == '(') open.push_back(at);
        if (c == ')' && !open.empty()) open.pop_back();
        if (c == '{') return "braces";
        if (c == '[' && !IsWord(text[previous]) && text[previous] != ')' && text[previous] != ']') {
            const std::size_t close = EndOf(text, at + 1, "");
            for (std::size_t from = at + 1; from < close;) {
                const std::size_t comma = EndOf(text, from, ",");
                if (IsBadCapture(text, at, Trimmed(text.substr(from, comma - from)))) return "a captured value";
                from = comma + 1;
            }
            at = EndOf(text, text.find('{', close) + 1, "");  // every co_await in the body is checked by itself
        }
        if (c != '?') continue;
        const std::size_t colon = EndOf(text, at + 1, ":");
        const std::string first = text.substr(at + 1, colon - at - 1);
        const std::string second = text.substr(colon + 1, EndOf(text, colon + 1, ",;") - colon - 1);
        const bool isTime = !open.empty() && text.compare(open.back() - 7, 7, "Seconds") == 0;
        if (!isTime && !IsNumber(first) && !IsNumber(second)) return "?:";
    }
    return "";
}

std::string FaultsOf(const std::string& source, const std::string& name = "") {
    const std::string text = Bare(source);
    std::string faults;
    for (std::size_t at = text.find("co_await"); at != text.npos; at = text.find("co_await", at + 1)) {
        const std::string fault = Fault(text, at);
        if (fault.empty()) continue;
        const auto line = 1 + std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(at), '\n');
        faults += name + ":" + std::to_string(line) + " " + fault + "\n";
    }
    return faults;
}
}  // namespace

TEST(WaitsTest, FindsOnlyDangerousExpressions) {
    const struct {
        const char* source;
        const char* fault;
    } cases[] = {
        {"co_await Text(critical ? clip : \"Critical\");", ":1 ?:\n"},
        {"co_await Text(\n    critical\n        ? Clip() : clip);", ":1 ?:\n"},
        {"int i;\nif (co_await Ask()) {\n}", ":2 an answer without a name\n"},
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
    for (const auto& one : cases) EXPECT_EQ(FaultsOf(one.source), one.fault) << one.source;
}

TEST(WaitsTest, NoSourceContainsADangerousExpression) {
    int waits = 0;
    for (const char* room : {"source", "tools", "tests", "bench"})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(std::filesystem::path(SOURCE) / room)) {
            if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h") continue;
            std::stringstream text;
            text << std::ifstream(entry.path()).rdbuf();
            waits += text.str().find("co_await") != std::string::npos;
            EXPECT_EQ(FaultsOf(text.str(), entry.path().string()), "");
        }
    EXPECT_GT(waits, 10) << "too few waits were found: has the source folder moved?";
}
