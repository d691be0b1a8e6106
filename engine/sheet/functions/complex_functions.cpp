// Functions on complex numbers, which are texts such as "3+4i" or "-j".
#include <complex>
#include <numbers>

#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/number_format/number_digits.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

using Complex = std::complex<double>;

// The factor of the imaginary unit, where no digits mean 1.
std::optional<double> parseFactor(xlsString text) {
    // The text comes without its unit: "i" arrives empty and gives 1, "-j" arrives as "-" and
    // gives -1. Lone signs are handled before parseNumber, as they have no digits to parse.
    // Anything left after the number makes the factor invalid.
    text.skipBlanks();
    if (text.atEnd() || text.restText() == u"+") return 1;
    if (text.restText() == u"-") return -1;
    const std::optional<double> factor = text.parseNumber();
    return text.atEnd() ? factor : std::nullopt;
}

// Parses a text without its unit.
std::optional<Complex> parseComplexText(xlsString text, bool hadUnit) {
    // "4i" is wholly imaginary. For "3+4i" this attempt fails at the "+", and since parseFactor
    // works on a copy, the real part is then read from the start.
    if (const std::optional<double> alone = hadUnit ? parseFactor(text) : std::nullopt)
        return Complex(0, *alone);
    const std::optional<double> real = text.parseNumber();
    if (!real) return std::nullopt;
    // Without a unit the whole text must be one number, so "3+4" is refused.
    if (!hadUnit) return text.atEnd() ? std::optional(Complex(*real)) : std::nullopt;

    text.skipBlanks();
    // The sign is required but not consumed here. parseFactor reads it with the digits, so "3-i"
    // gets the factor -1.
    const std::optional<double> imaginary =
        text.peekIs('+') || text.peekIs('-') ? parseFactor(text) : std::nullopt;
    return imaginary ? std::optional(Complex(*real, *imaginary)) : std::nullopt;
}

// Reads the numbers of a call and writes its result with the same unit, "i" or "j". The two do not mix.
class ComplexCall {
public:
    // A unit of 0 means that none is known yet; the first text with a unit then sets it.
    explicit ComplexCall(FunctionCall& call, char16_t unit = 0) : m_call(call), m_unit(unit) {}

    Complex argument(size_t index) { return read(m_call.value(index), index); }

    Complex read(const xlsOperand& value, size_t index) {
        if (value.isError()) m_call.fail(index, value.getErrorCode());
        if (value.isBoolean()) m_call.fail(index, CellError::Value);
        if (!value.isText()) return value.getValue();

        std::u16string_view text = value.getText().view();
        const bool hasUnit = text.ends_with('i') || text.ends_with('j');
        if (hasUnit) {
            // Once "1+i" has been read, "1+j" fails the call.
            m_call.require(!m_unit || m_unit == text.back());
            m_unit = text.back();
            text.remove_suffix(1);
        }
        const std::optional<Complex> number = parseComplexText(xlsString(text), hasUnit);
        if (!number) m_call.fail(index, CellError::Num);
        return number.value_or(0);
    }

    xlsEvaluator formatComplexResult(Complex number) const {
        // Overflows and undefined results, such as a division by zero in IMDIV, end here as an
        // error.
        if (!std::isfinite(number.real()) || !std::isfinite(number.imag())) return CellError::Num;
        xlsStringBuffer text;
        // A real part of 0 is left out unless the imaginary part is 0 too, so 4i gives "4i" and
        // zero gives "0".
        if (number.real() != 0 || number.imag() == 0) formatGeneral(number.real(), text);
        if (number.imag() == 0) return TextResult(text);

        // A plus is needed only after a real part. The sign is written here, so the factor below
        // is formatted without it.
        if (number.imag() < 0 || !text.empty()) text += number.imag() < 0 ? '-' : '+';
        xlsStringBuffer factor;
        formatGeneral(std::fabs(number.imag()), factor);
        // Comparing the text and not the number also drops a factor that merely prints as 1, so -1
        // gives "-i".
        if (factor != u"1") text += factor;
        return TextResult(text += m_unit ? m_unit : u'i');
    }

private:
    FunctionCall& m_call;
    char16_t m_unit;
};

xlsEvaluator MakeComplex(FunctionCall& call) {
    const Complex number(call.number(0), call.number(1));
    const RefString unit = call.text(2);
    if (!unit.isEmpty() && unit != "i" && unit != "j") return CellError::Value;
    return ComplexCall(call, unit.at(0)).formatComplexResult(number);
}

xlsEvaluator ImAbs(FunctionCall& call) { return std::abs(ComplexCall(call).argument(0)); }
xlsEvaluator ImReal(FunctionCall& call) { return ComplexCall(call).argument(0).real(); }
xlsEvaluator Imaginary(FunctionCall& call) { return ComplexCall(call).argument(0).imag(); }

xlsEvaluator ImArgument(FunctionCall& call) {
    const Complex number = ComplexCall(call).argument(0);
    // Zero has no angle, but std::arg would answer 0 for it.
    call.require(number != 0.0, CellError::DivZero);
    return std::arg(number);
}

// The type of the parameter picks the complex overload of functions such as std::cos.
template <Complex (*Function)(const Complex&)>
xlsEvaluator OfComplex(FunctionCall& call) {
    ComplexCall complex(call);
    // The argument is read before the result is formatted, and by the same object, so the unit is
    // known by then and "j" stays "j".
    return complex.formatComplexResult(Function(complex.argument(0)));
}

template <int kBase>  // 0 for the natural one
xlsEvaluator Logarithm(FunctionCall& call) {
    ComplexCall complex(call);
    const Complex number = complex.argument(0);
    if (number == 0.0) return CellError::DivZero;
    // Changes the base by division: for 100 and base 10, 4.605 / 2.303 gives 2. The natural
    // logarithm is divided by 1.
    return complex.formatComplexResult(std::log(number) / (kBase ? std::log(kBase) : 1));
}

xlsEvaluator ImPower(FunctionCall& call) {
    ComplexCall complex(call);
    const Complex base = complex.argument(0);
    const double exponent = call.number(1);
    // A zero base is left with positive exponents, for which the result is 0.
    if (base == 0.0 && exponent <= 0) return CellError::Num;
    // Works in polar form: the length is raised to the power and the angle multiplied by it. For
    // "2i" and 2, length 4 and angle pi give about -4.
    const double angle = std::arg(base) * exponent;
    return complex.formatComplexResult(std::pow(std::abs(base), exponent) *
                                       Complex(std::cos(angle), std::sin(angle)));
}

// Combines all values from left to right.
template <typename Operation>
xlsEvaluator Fold(FunctionCall& call) {
    ComplexCall complex(call);
    std::optional<Complex> result;
    call.walkArguments(0, call.kAll, [&](const xlsOperand& value, FunctionCall::Source) {
        const Complex number = complex.read(value, 0);
        // The first value is the start, as subtraction and division need: 10 and 3 give 7, where a
        // start at 0 would give -13.
        result = result ? Operation()(*result, number) : number;
    });
    // Without any value the result is 0, for products too.
    return complex.formatComplexResult(result.value_or(0));
}

// These functions have no numbers of their own, so FindAddInFunction finds them and FindFunction
// does not. IMSUM and IMPRODUCT take references, so that their walk can cover ranges.
constexpr xlsFunctionDef kFunctions[] = {
    {"COMPLEX", kUserFunction, 2, 3, "V", MakeComplex},
    {"IMABS", kUserFunction, 1, 1, "V", ImAbs},
    {"IMAGINARY", kUserFunction, 1, 1, "V", Imaginary},
    {"IMARGUMENT", kUserFunction, 1, 1, "V", ImArgument},
    {"IMCONJUGATE", kUserFunction, 1, 1, "V", OfComplex<std::conj>},
    {"IMCOS", kUserFunction, 1, 1, "V", OfComplex<std::cos>},
    {"IMDIV", kUserFunction, 2, 2, "V", Fold<std::divides<>>},
    {"IMEXP", kUserFunction, 1, 1, "V", OfComplex<std::exp>},
    {"IMLN", kUserFunction, 1, 1, "V", Logarithm<0>},
    {"IMLOG10", kUserFunction, 1, 1, "V", Logarithm<10>},
    {"IMLOG2", kUserFunction, 1, 1, "V", Logarithm<2>},
    {"IMPOWER", kUserFunction, 2, 2, "V", ImPower},
    {"IMPRODUCT", kUserFunction, 1, 254, "R", Fold<std::multiplies<>>},
    {"IMREAL", kUserFunction, 1, 1, "V", ImReal},
    {"IMSIN", kUserFunction, 1, 1, "V", OfComplex<std::sin>},
    {"IMSQRT", kUserFunction, 1, 1, "V", OfComplex<std::sqrt>},
    {"IMSUB", kUserFunction, 2, 2, "V", Fold<std::minus<>>},
    {"IMSUM", kUserFunction, 1, 254, "R", Fold<std::plus<>>},
};

}  // namespace

FunctionTable ComplexFunctions() { return kFunctions; }

}  // namespace kx::sheet
