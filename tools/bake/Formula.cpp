#include "Formula.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <vector>

namespace bake {
namespace {

constexpr double RADIANS_PER_DEGREE = M_PI / 180;

/// Calculates a formula while reading it from left to right. Each function reads one part of the formula and returns
/// its value.
class FormulaParser {
public:
    FormulaParser(const std::string& text, const std::function<double(const std::string&)>& valueOf)
        : text(text), next(text.c_str()), valueOf(valueOf) {}

    double ParseAll() {
        double value = ParseSum();
        SkipSpaces();
        if (*next) ThrowError();
        return value;
    }

private:
    double ParseSum() {
        double value = ParseProduct();
        for (;;) {
            if (ConsumeIf('+'))
                value += ParseProduct();
            else if (ConsumeIf('-'))
                value -= ParseProduct();
            else
                return value;
        }
    }
    double ParseProduct() {
        double value = ParseFactor();
        for (;;) {
            if (ConsumeIf('*'))
                value *= ParseFactor();
            else if (ConsumeIf('/'))
                value /= ParseFactor();
            else
                return value;
        }
    }
    /// Reads a number, a named value, a function call or an expression in brackets, possibly after a minus sign.
    double ParseFactor() {
        if (ConsumeIf('-')) return -ParseFactor();
        if (ConsumeIf('(')) {
            double value = ParseSum();
            if (!ConsumeIf(')')) ThrowError();
            return value;
        }
        SkipSpaces();
        if (std::isdigit(static_cast<unsigned char>(*next)) || *next == '.') {
            char* end;
            double value = std::strtod(next, &end);
            next = end;
            return value;
        }
        std::string name;
        while (std::isalnum(static_cast<unsigned char>(*next))) name += *next++;
        if (name.empty()) ThrowError();
        return ConsumeIf('(') ? ParseFunction(name) : valueOf(name);
    }
    /// Reads the arguments of a function, after its opening bracket, and calls the function.
    double ParseFunction(const std::string& name) {
        std::vector<double> arguments = {ParseSum()};
        while (ConsumeIf(',')) arguments.push_back(ParseSum());
        if (!ConsumeIf(')')) ThrowError();
        if (arguments.size() == 1) {
            if (name == "sin") return std::sin(arguments[0] * RADIANS_PER_DEGREE);
            if (name == "cos") return std::cos(arguments[0] * RADIANS_PER_DEGREE);
            if (name == "abs") return std::abs(arguments[0]);
        } else {
            if (name == "min") return *std::min_element(arguments.begin(), arguments.end());
            if (name == "max") return *std::max_element(arguments.begin(), arguments.end());
        }
        if (arguments.size() == 2) {
            if (name == "length") return std::hypot(arguments[0], arguments[1]);
            if (name == "angle") return std::atan2(arguments[0], arguments[1]) / RADIANS_PER_DEGREE;
        }
        throw std::invalid_argument("no function \"" + name + "\" with this number of arguments: " + text);
    }
    void SkipSpaces() {
        while (std::isspace(static_cast<unsigned char>(*next))) next++;
    }
    /// Moves past the next character if it is this one.
    bool ConsumeIf(char character) {
        SkipSpaces();
        if (*next != character) return false;
        next++;
        return true;
    }
    [[noreturn]] void ThrowError() const { throw std::invalid_argument("this is not a formula: " + text); }

    const std::string& text;
    const char* next;  // the next character to read
    const std::function<double(const std::string&)>& valueOf;
};

}  // namespace

double Calculate(const std::string& formula, const std::function<double(const std::string&)>& valueOf) {
    return FormulaParser(formula, valueOf).ParseAll();
}

}  // namespace bake
