// The catalogue of worksheet functions, with the name, arguments and properties of each. The definitions are
// constants, in tables beside the implementations in sheet/functions.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/sheet/formula/formula_token.h"

namespace kx::sheet {

class FunctionCall;
class xlsEvaluator;

// The numbers of functions that need special handling, from [MS-XLS] 2.5.198.17 Ftab.
enum FunctionNumber : int16_t {
    kFunctionIf = 1,
    kFunctionSum = 4,
    kFunctionTrue = 34,
    kFunctionFalse = 35,
    kFunctionDate = 65,
    kFunctionTime = 66,
    kFunctionNow = 74,
    kFunctionChoose = 100,
    kFunctionToday = 221,
    kUserFunction = 255,  // called by name: add-in functions and unknown ones
    kFunctionSubtotal = 344,
    // Those of [MS-XLSB] 2.2.2.4 Ftab, and our own number for the last. XLS files call these by name.
    kFunctionIfError = 480,
    kFunctionCountIfs,
    kFunctionSumIfs,
    kFunctionAverageIf,
    kFunctionAverageIfs,
    kFunctionIfNA,
};

struct xlsFunctionDef {
    enum Trait : uint8_t {
        kVolatile = 1,          // files mark the formula for calculation at every change
        kReturnsReference = 2,  // else a value
        kReturnsArray = 4,
        kKeepsResult = 8,         // never calculated: known only so that files keep their formulas
        kSpreadsReferences = 16,  // given an array of references, it is called for each of them
        kTakesPairs = 32,         // the last two letters, in turn, are for all arguments that follow
    };

    std::string_view name;
    int16_t number;
    uint8_t minArgs;
    uint8_t maxArgs;
    // A letter for each argument, the last one also for all that follow:
    //   V  one value; given an array, the function is called for each element
    //   R  a reference, an array or a value, as it comes
    //   F  the same, and an expression there is calculated as in an array formula
    //   A  an array
    std::string_view arguments;
    // Null for the three that the interpreter runs: IF, CHOOSE and "*".
    xlsEvaluator (*evaluate)(FunctionCall&);
    uint8_t traits = 0;

    bool isVolatile() const { return traits & kVolatile; }
    bool isAddIn() const { return number == kUserFunction && name != "*"; }
    // Newer than the XLS format; see later_functions.h.
    bool isLater() const { return number >= kFunctionIfError; }
    bool hasVariableCount() const { return minArgs != maxArgs; }
    char argumentLetter(size_t index) const {
        if (arguments.empty()) return 'V';
        const size_t last = arguments.size() - 1;
        if (index <= last) return arguments[index];
        return arguments[last - ((traits & kTakesPairs) ? (index - last) % 2 : 0)];
    }
};

// Return null for a function that is not in the catalogue. The case of names is ignored.
const xlsFunctionDef* GetFunctionDef(int32_t number);
const xlsFunctionDef* FindFunction(std::u16string_view name);
const xlsFunctionDef* FindAddInFunction(std::u16string_view name);

// Every definition, add-in functions included, sorted by name.
std::span<const xlsFunctionDef* const> FunctionCatalog();

}  // namespace kx::sheet
