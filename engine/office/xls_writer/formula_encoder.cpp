/*
 * Encodes a compiled formula as the postfix token bytes of an xls record. Each token takes its
 * encoded operands from a stack, joins them with its own bytes and pushes the result, until one
 * expression is left. The values of array constants gather in a separate buffer, in the order of
 * their tokens, while names and sheets become numbers obtained from the link writer. Anything that
 * the format can't hold clears a shared flag or exceeds the size limit, and the caller then gets
 * no formula at all.
 */
#include "engine/office/xls_writer/formula_encoder.h"

#include <cmath>

#include "engine/office/xls/ptg_codes.h"
#include "engine/office/xls_writer/link_writer.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/model/sheet.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The room that a record has for a formula, in addition to the other fields of a name.
constexpr size_t kLongestFormula = kLongestRecord - 540;
// The size of what PutAttr writes: code, kind and a 16-bit value. The jumps in putBranches are
// computed from it, and from the size of a call with its argument count.
constexpr size_t kAttrSize = 4;
constexpr size_t kCallSize = 4;
// Includes the name that precedes the arguments of a later function, which leaves 29 for the
// arguments themselves.
constexpr int32_t kMostArguments = 30;

uint8_t CodeOf(Ptg ptg) { return static_cast<uint8_t>(ptg); }
// Expects the code in its reference class. The subtraction removes that class before the wanted
// one is put in, so a code of another class would come out wrong.
uint8_t InClass(uint8_t ptg, OperandClass wanted) {
    return (ptg - kReferenceClass) | static_cast<uint8_t>(wanted);
}

ByteWriter& PutAttr(ByteWriter& out, AttrFlag kind, size_t value) {
    return out.u8(CodeOf(Ptg::Attr)).u8(kind).u16(value);
}

// Uses a stack of encoded operands, like the evaluation, so that the sizes of branches are known when a jump
// is written.
class FormulaEncoder {
public:
    // Keeps references to the place and its cell, which must outlive the encoder.
    FormulaEncoder(const FormulaPlace& place, LinkWriter& links)
        : m_place(place), m_cell(place.cell), m_links(links) {}

    // Can be called once per encoder, as the result is moved out. The formula must leave an
    // expression on the stack.
    std::optional<EncodedFormula> encode(const xlsCompiledFormula& formula) {
        for (const xlsFormulaToken& token : formula.tokens()) {
            // Jumps and the volatile mark are made anew from the encoded sizes and from the
            // formula itself.
            if (token.ptg == Ptg::Attr) continue;
            const size_t count = token.operandCount();
            // The span points into the stack, so the operands are combined before they are
            // removed.
            Expression expression = combine(token, std::span(m_stack).last(count));
            m_stack.resize(m_stack.size() - count);
            m_stack.push_back(std::move(expression));
            if (!m_fits || m_stack.back().bytes.size() > kLongestFormula) return std::nullopt;
        }
        // The volatile mark must precede all other tokens.
        if (formula.isVolatile()) PutAttr(m_result.tokens, kAttrVolatile, 0);
        m_result.tokens.bytes(enclosed(m_stack.back()).data());
        // The mark, the enclosing token and the arrays were not part of the check in the loop, so
        // the total is checked again.
        if (m_result.tokens.size() + m_result.arrays.size() > kLongestFormula) return std::nullopt;
        return std::move(m_result);
    }

private:
    struct Expression {
        ByteWriter bytes;
        // For an operand that ends in a union, an intersection or a range, which must be preceded by a
        // special token.
        OperandClass referenceClass = OperandClass::None;
    };

    // The special token takes three bytes, the code and the length of what follows. An expression
    // without a reference class is copied as it is.
    static ByteWriter enclosed(const Expression& expression) {
        ByteWriter out;
        if (expression.referenceClass != OperandClass::None)
            out.u8(InClass(kPtgMemFunc, expression.referenceClass)).u16(expression.bytes.size());
        return out.bytes(expression.bytes.data());
    }

    Expression combine(const xlsFormulaToken& token, std::span<Expression> operands) {
        Expression result;
        // Operands of a reference operator stay bare, so a chain such as a union of ranges gets
        // one special token around the whole. Any other token encloses its operands here, and the
        // outermost expression is enclosed in encode.
        if (IsReferenceOperator(token.ptg))
            result.referenceClass = token.operandClass;
        else
            for (Expression& operand : operands) operand = {enclosed(operand)};

        const int32_t function = token.call() ? token.call()->function->number : -1;
        if (function == kFunctionIf || function == kFunctionChoose)
            putBranches(result.bytes, function == kFunctionIf, operands);
        else
            putOperands(result.bytes, token, operands);
        putToken(result.bytes, token);
        for (int pair = 0; pair < token.parenCount; ++pair) result.bytes.u8(kPtgParen);
        return result;
    }

    // A later function is written as a call of a user function, whose first operand is the
    // function's name. putToken counts that extra operand.
    void putOperands(ByteWriter& out, const xlsFormulaToken& token, std::span<const Expression> operands) {
        if (token.call() && token.call()->function->isLater()) {
            xlsStringBuffer name;
            appendAscii(name, token.call()->function->name);
            putName(out, {.definedName = m_links.nameOfFunction(name)}, OperandClass::Reference);
        }
        for (const Expression& operand : operands) out.bytes(operand.bytes.data());
    }

    // Each branch ends in a jump to the last byte of the call.
    static void putBranches(ByteWriter& out, bool isIf, std::span<const Expression> operands) {
        // For IF with branches of 10 and 6 bytes, the first jump is 10 + 4 = 14, past the first
        // branch and its own jump. The sizes with jumps add up to 24. After the first branch 10
        // remain, so its jump is 10 + 4 - 1 = 13; after the second it is 3. Needs a condition and,
        // for IF, at least one branch.
        const std::span<const Expression> branches = operands.subspan(1);
        out.bytes(operands.front().bytes.data());
        PutAttr(out, isIf ? kAttrIf : kAttrChoose,
                isIf ? branches.front().bytes.size() + kAttrSize : branches.size());

        // CHOOSE has a table with one offset for each branch and one for the call, counted from
        // the start of the table. The same two branches give a table of 6 bytes with 6, 20 and 30.
        const size_t tableSize = (branches.size() + 1) * sizeof(uint16_t);
        size_t rest = 0;
        for (const Expression& branch : branches) {
            if (!isIf) out.u16(tableSize + rest);
            rest += branch.bytes.size() + kAttrSize;
        }
        if (!isIf) out.u16(tableSize + rest);
        for (const Expression& branch : branches) {
            // From here `rest` counts down to what is left between this branch's jump and the
            // call.
            rest -= branch.bytes.size() + kAttrSize;
            PutAttr(out.bytes(branch.bytes.data()), kAttrGoto, rest + kCallSize - 1);
        }
    }

    void putToken(ByteWriter& out, const xlsFormulaToken& token) {
        if (token.reference()) return putReference(out, token);
        if (const TokenName* name = token.name()) return putName(out, *name, token.operandClass);
        if (const TokenCall* call = token.call()) {
            const bool isLater = call->function->isLater();
            const int32_t count = call->argumentCount + isLater;
            // Only clears the flag; encode discards the bytes after this token.
            m_fits &= count <= kMostArguments;
            const Ptg ptg = isLater ? Ptg::FuncVar : token.ptg;
            out.u8(InClass(CodeOf(ptg), token.operandClass));
            // Functions with a fixed number of arguments have no count byte.
            if (ptg == Ptg::FuncVar) out.u8(count);
            out.u16(isLater ? int16_t{kUserFunction} : call->function->number);
        } else if (token.ptg == Ptg::Array) {
            // The token has only a placeholder. Nothing in it points to the values, so they must
            // be added in the order of the tokens.
            out.u8(InClass(CodeOf(token.ptg), token.operandClass)).zeros(7);
            putArrayConstant(*token.array());
        } else if (token.ptg <= Ptg::MissingArg) {
            out.u8(CodeOf(token.ptg));
        } else {
            putConstant(out, token.ptg, token.constant());
        }
    }

    static void putConstant(ByteWriter& out, Ptg ptg, const xlsOperand& value) {
        const double number = value.getValue();
        // A whole number from 0 to 65535 takes three bytes instead of nine. Others, such as -1,
        // 2.5 or 70000, are written as doubles.
        if (value.isNumber() && number >= 0 && number <= UINT16_MAX && number == std::trunc(number)) {
            out.u8(kPtgInt).u16(static_cast<uint16_t>(number));
            return;
        }
        // Written as a reference, since functions with reference arguments accept this error only in that
        // form.
        if (value.isError() && value.getBiffErrorCode() == biffErrorCode(CellError::Ref)) {
            out.u8(kPtgRefErr).u32(0);
            return;
        }
        // A text has its length in one byte and a flag for two-byte characters before it.
        out.u8(CodeOf(ptg));
        if (value.isNumber())
            out.f64(number);
        else if (value.isText())
            out.u8(value.getText().length()).u8(1).utf16(value.getText().view());
        else
            out.u8(value.isError() ? value.getBiffErrorCode() : value.isTrue());
    }

    void putArrayConstant(const xlsOperandMatrix& array) {
        m_fits &= array.getColumns() <= kLastBiffColumn + 1;
        // Both sizes are stored less one, so that 256 columns fit a byte. An array must have at
        // least one row and column.
        m_result.arrays.u8(array.getColumns() - 1).u16(array.getRows() - 1);
        for (const xlsOperand& value : array.values()) PutSerializedValue(m_result.arrays, value);
    }

    // A formula says only the names of the workbook and of its own sheet alone, and a chart none.
    bool isNameOfElsewhere(const xlsDefinedName& name) const {
        // Sheets count from 1 here and 0 means the workbook. In a formula on the sheet with index
        // 0, a name of sheet 2 is elsewhere, since 2 differs from 0 + 1.
        const int32_t sheet = name.getSheet();
        return m_place.isChart || (m_place.sheet && sheet != 0 && sheet != m_place.sheet->index() + 1);
    }

    void putName(ByteWriter& out, const TokenName& name, OperandClass wanted) {
        // Comes first, so that no number is requested for a name whose sheet is gone.
        if (name.definedName && name.definedName->getSheet() == xlsDefinedName::kDeletedSheet)
            return putConstant(out, Ptg::Error, CellError::Ref);
        if (name.definedName && isNameOfElsewhere(*name.definedName)) {
            out.u8(InClass(CodeOf(Ptg::NameX), wanted)).u16(m_links.indexOfWorkbook());
            out.u32(m_links.numberOf(*name.definedName));
            return;
        }
        if (name.definedName) {
            out.u8(InClass(CodeOf(Ptg::Name), wanted)).u32(m_links.numberOf(*name.definedName));
            return;
        }
        // What remains is a name in another book, so both external parts must be set.
        out.u8(InClass(CodeOf(Ptg::NameX), wanted)).u16(m_links.indexOf(*name.externSheet));
        out.u32(m_links.numberOf(*name.externSheet->book, *name.externName));
    }

    // In a cell, relative parts are written as positions; in a name, as distances.
    void putReference(ByteWriter& out, const xlsFormulaToken& token) {
        const TokenReference& reference = *token.reference();
        const bool isArea = token.ptg == Ptg::Area || token.ptg == Ptg::Area3d;
        // Without a cell, a reference on the formula's own sheet needs the codes for distances.
        // One with a sheet keeps its code in either case.
        const uint8_t ptg = m_cell || reference.externSheet ? CodeOf(token.ptg)
                            : isArea                        ? uint8_t{kPtgAreaN}
                                                            : uint8_t{kPtgRefN};
        out.u8(InClass(ptg, token.operandClass));
        if (reference.externSheet) out.u16(m_links.indexOf(*reference.externSheet));

        const CellPosition base = m_cell.value_or(CellPosition());
        const xlsCellRange range = reference.rangeFrom(base.row, base.col);
        // A range that runs to the last column of the sheet, such as a whole row, is narrowed to
        // the last column of the format instead of being refused.
        const bool isToTheEnd = range.firstCol < kLastBiffColumn && range.lastCol == kLastColumn;
        const auto column = [&](const RefCorner& corner) {
            const int32_t index = corner.columnFrom(base.col);
            // In a name, a relative column near the right end of the sheet stands for a distance
            // to the left that wrapped around; the mask below keeps its low bits. Other columns
            // beyond the format's last one make the formula fail.
            const bool goesLeft = !m_cell && corner.columnRelative && index >= kLastColumn - kLastBiffColumn;
            m_fits &= index <= kLastBiffColumn || (isToTheEnd && index == kLastColumn) || goesLeft;
            return (index & kLastBiffColumn) | (corner.rowRelative ? kRowRelative : 0) |
                   (corner.columnRelative ? kColumnRelative : 0);
        };
        // The format wants both rows before both columns, and the relative flags of a corner are
        // in its column field.
        out.u16(reference.first.rowFrom(base.row));
        if (isArea) out.u16(reference.last.rowFrom(base.row));
        out.u16(column(reference.first));
        if (isArea) out.u16(column(reference.last));
    }

    const FormulaPlace& m_place;
    const std::optional<CellPosition>& m_cell;
    LinkWriter& m_links;
    std::vector<Expression> m_stack;
    EncodedFormula m_result;
    // Never set again once cleared, so the writing methods need no error result of their own.
    bool m_fits = true;
};

}  // namespace

std::optional<EncodedFormula> encodeFormula(const xlsCompiledFormula& formula, const FormulaPlace& place,
                                            LinkWriter& links) {
    return FormulaEncoder(place, links).encode(formula);
}

}  // namespace kx::xls
