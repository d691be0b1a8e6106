// The result of an expression, and the type of the arguments and results of functions: a value, a reference
// or an array.
#pragma once

#include <algorithm>
#include <concepts>
#include <functional>
#include <memory>
#include <span>
#include <variant>
#include <vector>

#include "engine/sheet/formula/operand.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;
struct xlsFunctionDef;

// A reference to a cell or an area.
struct SheetArea {
    xlsSheet* sheet;
    xlsCellRange range;
    int32_t rowsBelow = 0;  // see TokenReference
};

// A union of areas on one sheet, or one area on each of a run of sheets.
struct AreaList {
    std::vector<SheetArea> areas;
    bool spansSheets = false;
};

class xlsEvaluator {
public:
    // An argument that was left out.
    xlsEvaluator() = default;
    template <std::convertible_to<xlsOperand> Value>
    xlsEvaluator(Value value) : m_content(std::in_place_type<xlsOperand>, std::move(value)) {}
    xlsEvaluator(SheetArea area) : m_content(area) {}
    xlsEvaluator(AreaList list) : m_content(std::move(list)) {}
    xlsEvaluator(MatrixPtr matrix) : m_content(Array{std::move(matrix)}) {}
    // An array with this number of rows may end in equal ones, of which the matrix has only the first.
    xlsEvaluator(xlsOperandMatrix matrix, int32_t rows = 0)
        : m_content(Array{std::make_shared<const xlsOperandMatrix>(std::move(matrix)), rows}) {}
    // The name of an add-in function, ahead of its arguments.
    explicit xlsEvaluator(const xlsFunctionDef& function) : m_content(std::cref(function)) {}
    // The value of a cell where an array is wanted. Functions of many values treat it as one in a reference.
    static xlsEvaluator ofCell(xlsOperand value) {
        xlsEvaluator entry;
        entry.m_content = CellValue{std::move(value)};
        return entry;
    }

    bool isMissing() const { return std::holds_alternative<std::monostate>(m_content); }
    bool isReference() const { return area() || areaList(); }
    // Each is null for another kind.
    const xlsOperand* value() const {
        const CellValue* held = std::get_if<CellValue>(&m_content);
        return held ? &held->value : std::get_if<xlsOperand>(&m_content);
    }
    bool isOfCell() const { return std::holds_alternative<CellValue>(m_content); }
    const SheetArea* area() const { return std::get_if<SheetArea>(&m_content); }
    const AreaList* areaList() const { return std::get_if<AreaList>(&m_content); }
    // Its last row stands for all further ones of the array.
    const xlsOperandMatrix* matrix() const {
        const Array* held = std::get_if<Array>(&m_content);
        return held ? held->matrix.get() : nullptr;
    }
    const xlsFunctionDef* function() const {
        const FunctionName* held = std::get_if<FunctionName>(&m_content);
        return held ? &held->get() : nullptr;
    }

    // The areas of a reference of either kind; none for anything else.
    std::span<const SheetArea> areas() const {
        if (const SheetArea* one = area()) return {one, 1};
        if (const AreaList* list = areaList()) return list->areas;
        return {};
    }
    // The error that this is; `otherwise` when it is something else.
    CellError errorOr(CellError otherwise) const {
        return value() && value()->isError() ? value()->getErrorCode() : otherwise;
    }
    // A single value is like an array of one.
    int32_t arrayRows() const {
        const Array* held = std::get_if<Array>(&m_content);
        return held ? std::max(held->rows, held->matrix->getRows()) : 1;
    }
    int32_t arrayColumns() const { return matrix() ? matrix()->getColumns() : 1; }
    // All rows of an array.
    MatrixPtr completeMatrix() const;
    // The areas that a function has returned for the elements of an array, of which the array has the first
    // values. One without a sheet stands for a value. Empty for any other array.
    std::span<const SheetArea> elementAreas() const {
        const Array* held = std::get_if<Array>(&m_content);
        return held && held->areas ? std::span<const SheetArea>(*held->areas) : std::span<const SheetArea>();
    }
    void setElementAreas(std::vector<SheetArea> areas) {
        std::get<Array>(m_content).areas = std::make_shared<const std::vector<SheetArea>>(std::move(areas));
    }

private:
    using FunctionName = std::reference_wrapper<const xlsFunctionDef>;
    struct CellValue {
        xlsOperand value;
    };
    struct Array {
        MatrixPtr matrix;
        int32_t rows = 0;
        std::shared_ptr<const std::vector<SheetArea>> areas;
    };

    std::variant<std::monostate, xlsOperand, CellValue, SheetArea, AreaList, Array, FunctionName> m_content;
};

}  // namespace kx::sheet
