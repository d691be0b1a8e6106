// An operand, operator or function of a compiled formula. Tokens are plain values in reverse Polish order.
// The parser and the file readers create them with xlsFormulaBuilder; the interpreter, the printer and the
// file writers process them in order.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/model/table.h"

namespace kx::sheet {

class xlsDefinedName;
struct xlsExternName;
struct xlsExternSheet;
struct xlsFunctionDef;

// The kinds of token, numbered as in [MS-XLS] 2.5.198.25 Ptg (in the reference class, where there are
// classes).
enum class Ptg : uint8_t {
    Add = 0x03,
    Subtract,
    Multiply,
    Divide,
    Power,
    Concat,
    Less,
    LessEqual,
    Equal,
    GreaterEqual,
    Greater,
    Unequal,
    Intersect,
    Union,
    Range,
    UnaryPlus,
    UnaryMinus,
    Percent,
    MissingArg = 0x16,
    String = 0x17,  // constant()
    Attr = 0x19,    // jump()
    Error = 0x1C,   // constant()
    Bool = 0x1D,    // constant()
    Number = 0x1F,  // constant()
    Array = 0x20,   // array()
    Func = 0x21,    // call()
    FuncVar = 0x22,
    Name = 0x23,  // name()
    Ref = 0x24,   // reference()
    Area = 0x25,
    NameX = 0x39,  // name()
    Ref3d = 0x3A,  // reference()
    Area3d = 0x3B,
};

// How the operator or function uses this operand: as a reference, as the single value in the row or column of
// the formula's cell, or as an array. The numbers are the class bits of a ptg byte.
enum class OperandClass : uint8_t { None = 0, Reference = 0x20, Value = 0x40, Array = 0x60 };

// A corner of a reference. A relative part is stored as the distance from the formula's cell, so that copies
// of the formula need no change. Positions beyond the end of the sheet wrap around.
struct RefCorner {
    int32_t row = 0;
    int16_t column = 0;
    bool rowRelative = false;
    bool columnRelative = false;

    // The corner that refers to (row, column) in a formula at the base cell.
    static constexpr RefCorner at(int32_t row, int32_t column, bool rowRelative, bool columnRelative,
                                  int32_t baseRow, int32_t baseColumn) {
        return {(row - (rowRelative ? baseRow : 0)) & kLastRow,
                static_cast<int16_t>((column - (columnRelative ? baseColumn : 0)) & kLastColumn), rowRelative,
                columnRelative};
    }
    constexpr int32_t rowFrom(int32_t baseRow) const {
        return rowRelative ? (row + baseRow) & kLastRow : row;
    }
    constexpr int32_t columnFrom(int32_t baseColumn) const {
        return columnRelative ? (column + baseColumn) & kLastColumn : column;
    }
    bool operator==(const RefCorner&) const = default;
};

struct TokenReference {
    RefCorner first;
    RefCorner last;                               // of a single cell, the same
    const xlsExternSheet* externSheet = nullptr;  // null: the formula's own sheet
    // How many rows further down an area ends in the grid of XLSX, if it ends below ours. `last` is then in
    // our last row.
    int32_t rowsBelow = 0;
    // If the formula names a table, what of it. The corners have the cells of today.
    TablePart table = {};

    // The referenced cells for a formula at the base cell, with sorted corners.
    xlsCellRange rangeFrom(int32_t baseRow, int32_t baseColumn) const;
    bool operator==(const TokenReference&) const = default;
};

struct TokenName {
    xlsDefinedName* definedName = nullptr;        // of the formula's own workbook, else null
    const xlsExternSheet* externSheet = nullptr;  // of Ptg::NameX only
    const xlsExternName* externName = nullptr;    // a name in another workbook, or an add-in function
    bool operator==(const TokenName&) const = default;
};

// A call of kUserFunction has the name token as its first argument.
struct TokenCall {
    const xlsFunctionDef* function = nullptr;
    int32_t argumentCount = 0;
    bool operator==(const TokenCall&) const = default;
};

// IF and CHOOSE evaluate one branch only. Distances count tokens from the jump itself.
//   condition If(->b) a Skip b Skip IF          condition If(->IF) a Skip IF
//   index Choose(->a, ->b) a Skip b Skip CHOOSE
struct TokenJump {
    enum class Kind : uint8_t { Skip, If, Choose };
    Kind kind = Kind::Skip;
    int32_t toCall = 0;             // to the IF or CHOOSE token
    std::vector<int32_t> branches;  // If: the false branch, when there is one; Choose: each choice
    bool operator==(const TokenJump&) const = default;
};

struct xlsFormulaToken {
    Ptg ptg = Ptg::MissingArg;
    OperandClass operandClass = OperandClass::None;  // files have it from Ptg::Array on
    uint8_t parenCount = 0;                          // pairs around the expression that this token ends
    std::variant<std::monostate, xlsOperand, MatrixPtr, TokenReference, TokenName, TokenCall, TokenJump> data;

    const xlsOperand& constant() const { return std::get<xlsOperand>(data); }
    const MatrixPtr& array() const { return std::get<MatrixPtr>(data); }
    const TokenJump& jump() const { return std::get<TokenJump>(data); }
    // Null for a token of another kind.
    const TokenReference* reference() const { return std::get_if<TokenReference>(&data); }
    const TokenName* name() const { return std::get_if<TokenName>(&data); }
    const TokenCall* call() const { return std::get_if<TokenCall>(&data); }

    // How many expressions before it the token consumes; a jump is no expression and consumes none.
    size_t operandCount() const;
    bool isSame(const xlsFormulaToken& other) const;
};

}  // namespace kx::sheet
