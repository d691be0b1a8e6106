// Logical functions and type tests.
#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// The functions without arguments go through OfNumbers, which then reads no numbers and only
// converts the result.
bool True() { return true; }
bool False() { return false; }
xlsEvaluator Not(FunctionCall& call) { return xlsOperand(!call.boolean(0)); }
CellError Na() { return CellError::NA; }
// Stands in the table for functions that are not calculated. It returns #N/A and marks the run
// incomplete; its rows carry kKeepsResult.
xlsEvaluator NotHere(FunctionCall& call) { return Unavailable(call); }

// AND is decided by a FALSE, OR by a TRUE.
template <bool kDecisive>
xlsEvaluator Logical(FunctionCall& call) {
    const Conversions conversions = call.interpreter().conversions();
    bool hasAny = false;
    bool isDecided = false;
    call.walkArguments(0, call.kAll, [&](const xlsOperand& value, FunctionCall::Source source) {
        // Text in referenced cells is passed over before `hasAny` is set, so a range with nothing
        // but text ends in #VALUE!.
        if (value.isText() && source == FunctionCall::Source::Referenced) return;
        // A text that is an argument itself may denote a number.
        const xlsOperand number = value.isText() ? conversions.coerceNumber(value) : value;
        // Text that is no number goes on unchanged, so that coerceBoolean can judge the text
        // itself and not the failed conversion.
        const xlsOperand flag = conversions.coerceBoolean(number.isError() ? value : number);
        if (flag.isError()) call.fail(0, flag.getErrorCode());
        hasAny = true;
        // There is no early exit: an error in a later argument still fails the call after the
        // outcome is settled.
        isDecided |= flag.isTrue() == kDecisive;
    });
    call.require(hasAny, CellError::Value);
    // For AND, a FALSE sets `isDecided`, and true == false gives FALSE; with none, false == false
    // gives TRUE. For OR the decisive value is true, so the flag is the result itself.
    return isDecided == kDecisive;
}

// Compares the exact type without converting, so a text that looks like a number is not one for
// ISNUMBER.
template <ValueType kType>
xlsEvaluator IsOfType(FunctionCall& call) {
    return call.value(0).getType() == kType;
}

// Not the same as ISNUMBER: empty values, booleans and errors also give TRUE.
xlsEvaluator IsNonText(FunctionCall& call) { return !call.value(0).isText(); }
xlsEvaluator IsNa(FunctionCall& call) { return call.value(0).isNA(); }
xlsEvaluator IsErr(FunctionCall& call) { return call.value(0).isError() && !call.value(0).isNA(); }
// Asks for the area and not for its value, so an error inside the referenced cell does not matter.
xlsEvaluator IsRef(FunctionCall& call) { return call.argument(0).area() != nullptr; }

// Picks the index first and then returns that argument; an error in the replacement is passed on
// as it is.
xlsEvaluator IfError(FunctionCall& call) { return call.value(call.value(0).isError() ? 1 : 0); }
xlsEvaluator IfNa(FunctionCall& call) { return call.value(call.value(0).isNA() ? 1 : 0); }

xlsEvaluator ErrorType(FunctionCall& call) {
    const xlsOperand value = call.value(0);
    if (!value.isError()) return CellError::NA;
    // The number of the enumerator is the result of the worksheet function, so renumbering
    // CellError would change what formulas return.
    return static_cast<int32_t>(value.getErrorCode());
}

xlsEvaluator Type(FunctionCall& call) {
    enum { kNumber = 1, kText = 2, kBoolean = 4, kError = 16, kArray = 64 };
    // Indexed by the numeric value of ValueType. Reordering or extending that enum needs the same
    // change here, or the lookup reads a wrong entry or runs past the end.
    constexpr int32_t kByValueType[] = {kNumber, kNumber, kText, kBoolean, kError};
    const xlsEvaluator& argument = call.argument(0);
    if (argument.matrix()) return int32_t{kArray};
    // The order of the tests matters: a matrix gives 64 and a range of several cells 16, and only
    // then is a single value looked up.
    if (argument.area() && !argument.area()->range.isSingleCell()) return int32_t{kError};
    return kByValueType[static_cast<size_t>(call.value(0).getType())];
}

xlsEvaluator N(FunctionCall& call) {
    const xlsOperand value = call.firstValue(0);
    // Errors are passed on; otherwise they would be turned into a number here, and into text in T.
    return value.isError() ? value : value.getValue();
}

xlsEvaluator T(FunctionCall& call) {
    const xlsOperand value = call.firstValue(0);
    return value.isError() ? value : value.getText();
}

// The rows for `*` and IF hold a null pointer, so they must be handled before anything calls
// through the table. REGISTER.ID and REGISTERID are two names for one number.
constexpr xlsFunctionDef kFunctions[] = {
    {"*", kUserFunction, 1, kMostArguments, "R", nullptr},
    {"AND", 36, 1, kMostArguments, "R", Logical<false>},
    {"BAHTTEXT", 368, 1, 1, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"CALL", 150, 2, 50, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"DATESTRING", 352, 1, 1, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"ERROR.TYPE", 261, 1, 1, "V", ErrorType},
    {"FALSE", kFunctionFalse, 0, 0, "", OfNumbers<False>},
    {"GETPIVOTDATA", 358, 2, kMostArguments, "VRV", NotHere, xlsFunctionDef::kKeepsResult},
    {"IF", kFunctionIf, 2, 3, "VR", nullptr, xlsFunctionDef::kReturnsReference},
    {"IFERROR", kFunctionIfError, 2, 2, "V", IfError},
    {"IFNA", kFunctionIfNA, 2, 2, "V", IfNa},
    {"ISBLANK", 129, 1, 1, "V", IsOfType<ValueType::Empty>},
    {"ISERR", 126, 1, 1, "V", IsErr},
    {"ISERROR", 3, 1, 1, "V", IsOfType<ValueType::Error>},
    {"ISLOGICAL", 198, 1, 1, "V", IsOfType<ValueType::Boolean>},
    {"ISNA", 2, 1, 1, "V", IsNa},
    {"ISNONTEXT", 190, 1, 1, "V", IsNonText},
    {"ISNUMBER", 128, 1, 1, "V", IsOfType<ValueType::Number>},
    {"ISREF", 105, 1, 1, "R", IsRef},
    {"ISTEXT", 127, 1, 1, "V", IsOfType<ValueType::Text>},
    {"N", 131, 1, 1, "R", N, xlsFunctionDef::kSpreadsReferences},
    {"NA", 10, 0, 0, "", OfNumbers<Na>},
    {"NOT", 38, 1, 1, "V", Not},
    {"NUMBERSTRING", 353, 2, 2, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"OR", 37, 1, kMostArguments, "R", Logical<true>},
    {"PHONETIC", 360, 1, 1, "R", NotHere, xlsFunctionDef::kKeepsResult},
    {"REGISTER.ID", 267, 2, 3, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"REGISTERID", 267, 2, 3, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"RTD", 379, 3, kMostArguments, "V", NotHere, xlsFunctionDef::kKeepsResult},
    {"T", 130, 1, 1, "R", T, xlsFunctionDef::kSpreadsReferences},
    {"TRUE", kFunctionTrue, 0, 0, "", OfNumbers<True>},
    {"TYPE", 86, 1, 1, "R", Type},
    {"SQL.REQUEST", kUserFunction, 4, 5, "V", NotHere, xlsFunctionDef::kKeepsResult},
};

}  // namespace

FunctionTable InfoFunctions() { return kFunctions; }

}  // namespace kx::sheet
