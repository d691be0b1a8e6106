/*
 * Gathers the tables of all function groups into one catalogue and looks functions up by number or
 * by name. The catalogue is built at the first query and doesn't change afterwards. Names are
 * found by binary search regardless of case, numbers by direct index. One list of names holds
 * built-in and add-in functions alike, and the two public searches by name filter what it finds.
 */
#include <algorithm>
#include <array>
#include <vector>

#include "engine/common/text/characters.h"
#include "engine/sheet/functions/function_tables.h"

namespace kx::sheet {
namespace {

// A built-in function with a number above kFunctionIfNA needs a larger array; until then at()
// throws while the catalogue is being built.
constexpr size_t kFunctionNumbers = kFunctionIfNA + 1;

struct Catalogue {
    Catalogue() {
        for (FunctionTable table : {MathFunctions(),
                                    TextFunctions(),
                                    DateFunctions(),
                                    InfoFunctions(),
                                    CellInfoFunctions(),
                                    LookupFunctions(),
                                    AggregateFunctions(),
                                    ConditionalFunctions(),
                                    xlsDatabaseFunctions(),
                                    StatisticsFunctions(),
                                    xlsDistributionFunctions(),
                                    MatrixFunctions(),
                                    RegressionFunctions(),
                                    CashFlowFunctions(),
                                    DepreciationFunctions(),
                                    BondFunctions(),
                                    SecurityFunctions(),
                                    BesselFunctions(),
                                    ComplexFunctions(),
                                    NumberBaseFunctions(),
                                    UnitFunctions()}) {
            for (const xlsFunctionDef& function : table) {
                byName.push_back(&function);
                // When a number has two names, the first one is used for printing.
                if (!function.isAddIn() && !byNumber.at(function.number))
                    byNumber[function.number] = &function;
            }
        }
        // The search in find() needs this order. Sorting compares the names as written but find()
        // compares capitals, so the tables must spell their names in capitals.
        std::ranges::sort(byName, {}, &xlsFunctionDef::name);
    }

    const xlsFunctionDef* find(std::u16string_view name) const {
        const auto found = std::ranges::partition_point(byName, [&](const xlsFunctionDef* function) {
            return std::ranges::lexicographical_compare(function->name, name, {}, ToUpperChar, ToUpperChar);
        });
        // The search stops at the first name that is not smaller, which may be a different one:
        // "SUMS" can stop at SUMSQ.
        return found != byName.end() && IsKeyword(name, (*found)->name) ? *found : nullptr;
    }

    std::vector<const xlsFunctionDef*> byName;
    // Null for numbers that no function has.
    std::array<const xlsFunctionDef*, kFunctionNumbers> byNumber{};
};

const Catalogue& catalogue() {
    static const Catalogue instance;
    return instance;
}

}  // namespace

bool IsKeyword(std::u16string_view text, std::string_view keyword) {
    return std::ranges::equal(text, keyword, {}, ToUpperChar, ToUpperChar);
}

const xlsFunctionDef* GetFunctionDef(int32_t number) {
    // The cast turns a negative number into a huge one, so one comparison checks both ends.
    return static_cast<size_t>(number) < kFunctionNumbers ? catalogue().byNumber[number] : nullptr;
}

const xlsFunctionDef* FindFunction(std::u16string_view name) {
    const xlsFunctionDef* function = catalogue().find(name);
    // Functions without a number of their own, such as BESSELI, count as not found here.
    return function && function->number != kUserFunction ? function : nullptr;
}

const xlsFunctionDef* FindAddInFunction(std::u16string_view name) {
    const xlsFunctionDef* function = catalogue().find(name);
    return function && function->isAddIn() ? function : nullptr;
}

std::span<const xlsFunctionDef* const> FunctionCatalog() { return catalogue().byName; }

}  // namespace kx::sheet
