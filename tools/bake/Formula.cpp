#include "Formula.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <vector>

namespace bake {
namespace {

constexpr double DEGREE = M_PI / 180;

class Reader {
public:
    Reader(const std::string& text, const std::function<double(const std::string&)>& valueOf)
        : text(text), at(text.c_str()), valueOf(valueOf) {}

    double All() {
        double value = Sum();
        Space();
        if (*at) Fail();
        return value;
    }

private:
    double Sum() {
        double value = Product();
        for (;;) {
            if (Takes('+'))
                value += Product();
            else if (Takes('-'))
                value -= Product();
            else
                return value;
        }
    }
    double Product() {
        double value = Factor();
        for (;;) {
            if (Takes('*'))
                value *= Factor();
            else if (Takes('/'))
                value /= Factor();
            else
                return value;
        }
    }
    double Factor() {
        if (Takes('-')) return -Factor();
        if (Takes('(')) {
            double value = Sum();
            if (!Takes(')')) Fail();
            return value;
        }
        Space();
        if (std::isdigit(static_cast<unsigned char>(*at)) || *at == '.') {
            char* end;
            double value = std::strtod(at, &end);
            at = end;
            return value;
        }
        std::string name;
        while (std::isalnum(static_cast<unsigned char>(*at))) name += *at++;
        if (name.empty()) Fail();
        return Takes('(') ? Function(name) : valueOf(name);
    }
    double Function(const std::string& name) {
        std::vector<double> n = {Sum()};
        while (Takes(',')) n.push_back(Sum());
        if (!Takes(')')) Fail();
        if (n.size() == 1) {
            if (name == "sin") return std::sin(n[0] * DEGREE);
            if (name == "cos") return std::cos(n[0] * DEGREE);
            if (name == "abs") return std::abs(n[0]);
        } else {
            if (name == "min") return *std::min_element(n.begin(), n.end());
            if (name == "max") return *std::max_element(n.begin(), n.end());
        }
        if (n.size() == 2) {
            if (name == "length") return std::hypot(n[0], n[1]);
            if (name == "angle") return std::atan2(n[0], n[1]) / DEGREE;
        }
        Fail();
    }
    void Space() {
        while (std::isspace(static_cast<unsigned char>(*at))) at++;
    }
    bool Takes(char sign) {
        Space();
        if (*at != sign) return false;
        at++;
        return true;
    }
    [[noreturn]] void Fail() const { throw std::invalid_argument("this is not a formula: " + text); }

    const std::string& text;
    const char* at;
    const std::function<double(const std::string&)>& valueOf;
};

}  // namespace

double Calculate(const std::string& formula, const std::function<double(const std::string&)>& valueOf) {
    return Reader(formula, valueOf).All();
}

}  // namespace bake
