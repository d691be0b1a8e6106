/*
 * Translates between the plain names of functions and the prefixed ones in files, and tells which
 * cells keep the result of their file. The catalogue's isLater() and the list of unprefixed names
 * decide together: a function may be later, and so prefixed in XLS, yet be written plainly in
 * XLSX. Both directions use the same prefix and list, so a change to either affects reading and
 * writing.
 */
#include "engine/sheet/formula/later_functions.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/model/defined_name.h"

namespace kx::sheet {
namespace {

constexpr std::u16string_view kPrefix = u"_xlfn.";
// XLSX files use no prefix for these, although the last three are from 2010.
constexpr std::u16string_view kUnprefixedFunctions[] = {
    u"AVERAGEIF",    u"AVERAGEIFS",         u"COUNTIFS",         u"CUBEKPIMEMBER",
    u"CUBEMEMBER",   u"CUBEMEMBERPROPERTY", u"CUBERANKEDMEMBER", u"CUBESET",
    u"CUBESETCOUNT", u"CUBEVALUE",          u"IFERROR",          u"SUMIFS",
    u"ISO.CEILING",  u"NETWORKDAYS.INTL",   u"WORKDAY.INTL"};

}  // namespace

std::u16string_view PrefixInXlsx(const xlsFunctionDef& function) {
    const auto isThis = [&](std::u16string_view name) { return std::ranges::equal(name, function.name); };
    return function.isLater() && std::ranges::none_of(kUnprefixedFunctions, isThis) ? kPrefix : u"";
}

// The prefix is matched exactly, in small letters. A function that the catalogue has but does not
// count as later gives null, even with the prefix.
const xlsFunctionDef* FindLaterFunction(std::u16string_view name) {
    if (!IsNameOfLaterFunction(name)) return nullptr;
    const xlsFunctionDef* function = FindFunction(name.substr(kPrefix.size()));
    return function && function->isLater() ? function : nullptr;
}

RefString NameOfFunction(std::u16string_view function) {
    const xlsFunctionDef* known = FindFunction(function);
    // The list also covers functions that the catalogue lacks: "sumifs" becomes "_xlfn.SUMIFS"
    // either way. All other names are returned with their letters unchanged.
    const bool isLater = (known && known->isLater()) ||
                         std::ranges::count(kUnprefixedFunctions, RefString(function).toUpper().view()) > 0;
    return isLater ? RefString(kPrefix) + RefString(function).toUpper() : RefString(function);
}

bool IsNameOfLaterFunction(std::u16string_view name) { return name.starts_with(kPrefix); }

// The result is a view into `name` and must not outlive its characters. A prefixed name that
// neither the list, the catalogue nor the add-ins know keeps its prefix.
std::u16string_view SpellingOfFunction(std::u16string_view name) {
    if (!IsNameOfLaterFunction(name)) return name;
    const std::u16string_view function = name.substr(kPrefix.size());
    const bool isPlain = std::ranges::count(kUnprefixedFunctions, function) > 0 || FindFunction(function) ||
                         FindAddInFunction(function);
    return isPlain ? function : name;
}

bool KeepsResultOfFile(const xlsCell& cell) {
    if (!cell.hasFormula()) return cell.storedFormula() != nullptr;
    return std::ranges::any_of(cell.formula()->tokens(), [](const xlsFormulaToken& token) {
        if (const TokenCall* call = token.call())
            return (call->function->traits & xlsFunctionDef::kKeepsResult) != 0;
        const TokenName* name = token.name();
        // A defined name counts when it has no formula to run, an external one when no add-in
        // function stands behind it. A name with neither does not count.
        return name && (name->definedName ? !name->definedName->getFormula()
                                          : name->externName && !name->externName->addInFunction);
    });
}

}  // namespace kx::sheet
