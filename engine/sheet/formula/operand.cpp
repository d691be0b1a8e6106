/*
 * Holds the operand's rules for truth, comparison and equality, its packing into an RK number, and
 * the translation of errors to and from text and BIFF codes. One table serves all the error
 * conversions, each with a fallback for what it does not list. compareValues() adapts empty
 * operands and tolerates rounding errors, while valueEquals() is strict.
 */
#include "engine/sheet/formula/operand.h"

#include <algorithm>
#include <array>
#include <bit>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/sheet/formula/numeric.h"
#include "engine/sheet/text/collation.h"

namespace kx::sheet {
namespace {

struct ErrorName {
    CellError error;
    std::u16string_view text;
    uint8_t biffCode;
};

constexpr uint8_t kBiffNA = 0x2A;
// Two errors share a code, and a search by code takes the first: #N/A must stay ahead of
// #FORMULA!, or 0x2A would be read as the latter.
constexpr std::array<ErrorName, 8> kErrors{{
    {CellError::Null, u"#NULL!", 0x00},
    {CellError::DivZero, u"#DIV/0!", 0x07},
    {CellError::Value, u"#VALUE!", 0x0F},
    {CellError::Ref, u"#REF!", 0x17},
    {CellError::Name, u"#NAME?", 0x1D},
    {CellError::Num, u"#NUM!", 0x24},
    {CellError::NA, u"#N/A", kBiffNA},
    {CellError::Formula, u"#FORMULA!", kBiffNA},
}};

template <typename T>
int order(T a, T b) {
    return (a > b) - (a < b);
}

}  // namespace

std::u16string_view ErrorText(CellError error) {
    auto found = std::ranges::find(kErrors, error, &ErrorName::error);
    return found == kErrors.end() ? u"#ERROR!" : found->text;
}

// Only the start of the text has to match, in capitals or small letters, so more may follow the
// error. No name in the table begins another, so their order does not matter here.
std::optional<CellError> parseErrorText(std::u16string_view text) {
    for (const ErrorName& name : kErrors)
        if (std::ranges::equal(text.substr(0, name.text.size()), name.text, {}, ToUpperChar))
            return name.error;
    return std::nullopt;
}

uint8_t biffErrorCode(CellError error) {
    auto found = std::ranges::find(kErrors, error, &ErrorName::error);
    return found == kErrors.end() ? kBiffNA : found->biffCode;
}

CellError ErrorFromBiff(uint8_t code) {
    auto found = std::ranges::find(kErrors, code, &ErrorName::biffCode);
    return found == kErrors.end() ? CellError::NA : found->error;
}

// Static because callers get a reference, which has to stay valid after the return.
const RefString& xlsOperand::noText() {
    static const RefString empty;
    return empty;
}

bool xlsOperand::isTrue() const {
    if (isText()) return m_text.view() == u"TRUE";
    return !isError() && m_number != 0;
}

int xlsOperand::compareValues(const xlsOperand& other, bool emptyLast, bool ignoreCase) const {
    // An empty operand yields 1 against a filled one, so it sorts behind; two empty ones are
    // equal.
    if (emptyLast && (isEmpty() || other.isEmpty())) return order(isEmpty(), other.isEmpty());

    // An empty operand takes the type of the other and is compared as such a value, except beside
    // an error, where it keeps its own type.
    const ValueType mine = isEmpty() && !other.isError() ? other.m_type : m_type;
    const ValueType theirs = other.isEmpty() && !isError() ? mine : other.m_type;
    // Different types rank by the order of the enumerators in ValueType, so moving one there
    // changes how mixed values sort.
    if (mine != theirs) return order(mine, theirs);
    if (mine == ValueType::Text)
        return order(collate(getText().view(), other.getText().view(),
                             ignoreCase ? LetterCase::isIgnored : LetterCase::matters),
                     0);
    return xlsCompareDoubles(getValue(), other.getValue());
}

// Types must match and numbers be equal to the last bit, apart from 0 and -0.
bool xlsOperand::valueEquals(const xlsOperand& other) const {
    return m_type == other.m_type && (isText() ? m_text == other.m_text : m_number == other.m_number);
}

std::optional<uint32_t> xlsOperand::toRK() const {
    constexpr uint64_t kBitsThatRkDrops = (uint64_t{1} << 34) - 1;
    constexpr uint32_t kIsInteger = 2;
    if (!isNumber()) return std::nullopt;

    const auto bits = std::bit_cast<uint64_t>(m_number);
    // An RK number keeps the upper 30 bits of a double, above two flag bits. The mask covers the
    // lower word and those two bits, so the flags are 0 here: 1.0 gives 0x3FF00000.
    if ((bits & kBitsThatRkDrops) == 0) return static_cast<uint32_t>(bits >> 32);
    const int32_t shifted = ToInt(m_number) << 2;
    // Shifting back shows whether the number is whole and fits into 30 bits with its sign. 1234567
    // has too many bits for the first form; shifted it is 4938268, and 4938270 with the flag.
    if ((shifted >> 2) == m_number) return static_cast<uint32_t>(shifted) | kIsInteger;
    return std::nullopt;
}

void xlsOperandMatrix::resize(int32_t rows, int32_t columns) {
    xlsOperandMatrix resized(rows, columns);
    // Elements keep their row and column; those outside the new size are dropped. The old matrix
    // is replaced only after the loop, which still needs its size.
    for (int32_t row = 0; row < std::min(rows, m_rows); ++row)
        for (int32_t column = 0; column < std::min(columns, m_columns); ++column)
            resized.element(row, column) = std::move(element(row, column));
    *this = std::move(resized);
}

}  // namespace kx::sheet
