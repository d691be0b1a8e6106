// A value of the spreadsheet: the content of a cell, the result of a formula, the argument of a function.
//
// An operand has 16 bytes and is cheap to copy, because texts are shared. Errors are values like any other,
// never exceptions. Reading an operand as a type that it does not have gives 0 or the empty text; the
// conversions that look at texts are in value_text.h.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

// In the order in which values of different types compare.
enum class ValueType : uint8_t { Empty, Number, Text, Boolean, Error };

// The numbers are those of ERROR.TYPE.
enum class CellError : uint8_t {
    Null = 1,
    DivZero,
    Value,
    Ref,
    Name,
    Num,
    NA,
    Formula,  // a formula that could not be read; files get #N/A
};

// "#DIV/0!"; "#ERROR!" for a code that has no name.
std::u16string_view ErrorText(CellError error);
// The error whose text starts `text`, in any case.
std::optional<CellError> parseErrorText(std::u16string_view text);
// [MS-XLS] 2.5.10 BErr. Errors without a counterpart become #N/A.
uint8_t biffErrorCode(CellError error);
CellError ErrorFromBiff(uint8_t code);

class xlsOperand {
public:
    xlsOperand() : m_number(0) {}
    xlsOperand(double number) : m_number(number), m_type(ValueType::Number) {}
    xlsOperand(int32_t number) : xlsOperand(static_cast<double>(number)) {}
    xlsOperand(bool flag) : m_number(flag), m_type(ValueType::Boolean) {}
    xlsOperand(CellError error) : m_number(static_cast<int>(error)), m_type(ValueType::Error) {}
    xlsOperand(RefString text) : m_text(std::move(text)), m_type(ValueType::Text) {}
    xlsOperand(const void*) = delete;  // a literal would become a boolean

    xlsOperand(const xlsOperand& other) noexcept { take(other); }
    xlsOperand(xlsOperand&& other) noexcept { take(std::move(other)); }
    xlsOperand& operator=(xlsOperand other) noexcept {
        release();
        take(std::move(other));
        return *this;
    }
    ~xlsOperand() { release(); }

    ValueType getType() const { return m_type; }
    bool isEmpty() const { return m_type == ValueType::Empty; }
    bool isNumber() const { return m_type == ValueType::Number; }
    bool isText() const { return m_type == ValueType::Text; }
    bool isBoolean() const { return m_type == ValueType::Boolean; }
    bool isError() const { return m_type == ValueType::Error; }
    bool isNA() const { return isError() && getErrorCode() == CellError::NA; }

    // The number; 1 or 0 for a boolean, the code of an error.
    double getValue() const { return isText() ? 0 : m_number; }
    const RefString& getText() const { return isText() ? m_text : noText(); }
    // Must only be called for an error.
    CellError getErrorCode() const { return static_cast<CellError>(static_cast<int>(getValue())); }
    // A number or boolean other than 0, or exactly the text "TRUE".
    bool isTrue() const;

    void setEmpty() { *this = xlsOperand(); }
    void setNumber(double number) { *this = number; }
    void setInteger(int32_t number) { *this = number; }
    void setBoolean(bool flag) { *this = flag; }
    void setText(RefString text) { *this = std::move(text); }
    void setError(CellError error) { *this = error; }
    void setBiffError(uint8_t code) { *this = ErrorFromBiff(code); }
    uint8_t getBiffErrorCode() const { return biffErrorCode(getErrorCode()); }

    // -1, 0 or 1. Numbers compare within the tolerance of xlsCompareDoubles, texts by the locale's collation,
    // different types by ValueType. An empty value is 0 beside a number, "" beside a text and FALSE beside a
    // boolean, unless `emptyLast` puts it after everything, as sorting wants.
    int compareValues(const xlsOperand& other, bool emptyLast, bool ignoreCase) const;
    int compare(const xlsOperand& other) const { return compareValues(other, false, true); }
    // The same type and exactly the same number or units.
    bool valueEquals(const xlsOperand& other) const;
    friend bool operator==(const xlsOperand& a, const xlsOperand& b) { return a.valueEquals(b); }

    // The number as [MS-XLS] 2.5.217 RkNumber; nothing when it has no exact representation.
    std::optional<uint32_t> toRK() const;

private:
    static const RefString& noText();

    template <typename Other>
    void take(Other&& other) {
        m_type = other.m_type;
        if (isText())
            std::construct_at(&m_text, std::forward<Other>(other).m_text);
        else
            m_number = other.m_number;
    }
    void release() {
        if (isText()) std::destroy_at(&m_text);
    }

    union {
        double m_number;
        RefString m_text;
    };
    ValueType m_type = ValueType::Empty;
};

// An array value: a constant in braces, the values of an area, the result of an array function.
class xlsOperandMatrix {
public:
    xlsOperandMatrix() = default;
    xlsOperandMatrix(int32_t rows, int32_t columns, const xlsOperand& fill = {})
        : m_rows(rows), m_columns(columns), m_values(static_cast<size_t>(rows) * columns, fill) {}

    int32_t getRows() const { return m_rows; }
    int32_t getColumns() const { return m_columns; }
    // Elements keep their row and column; new ones are empty.
    void resize(int32_t rows, int32_t columns);

    xlsOperand& element(int32_t row, int32_t column) { return m_values[indexOf(row, column)]; }
    const xlsOperand& element(int32_t row, int32_t column) const { return m_values[indexOf(row, column)]; }
    // Row by row.
    std::span<xlsOperand> values() { return m_values; }
    std::span<const xlsOperand> values() const { return m_values; }

    bool operator==(const xlsOperandMatrix&) const = default;

private:
    size_t indexOf(int32_t row, int32_t column) const {
        return static_cast<size_t>(row) * m_columns + column;
    }

    int32_t m_rows = 0;
    int32_t m_columns = 0;
    std::vector<xlsOperand> m_values;
};

using MatrixPtr = std::shared_ptr<const xlsOperandMatrix>;

}  // namespace kx::sheet
