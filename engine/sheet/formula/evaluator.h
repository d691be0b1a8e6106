// The result of an expression, and the type of the arguments and results of functions: a value, a reference
// or an array.
#pragma once

#include <concepts>
#include <functional>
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
    xlsEvaluator(MatrixPtr matrix) : m_content(std::move(matrix)) {}
    xlsEvaluator(xlsOperandMatrix matrix)
        : m_content(std::make_shared<const xlsOperandMatrix>(std::move(matrix))) {}
    // The name of an add-in function, ahead of its arguments.
    explicit xlsEvaluator(const xlsFunctionDef& function) : m_content(std::cref(function)) {}

    bool isMissing() const { return std::holds_alternative<std::monostate>(m_content); }
    bool isReference() const { return area() || areaList(); }
    // Each is null for another kind.
    const xlsOperand* value() const { return std::get_if<xlsOperand>(&m_content); }
    const SheetArea* area() const { return std::get_if<SheetArea>(&m_content); }
    const AreaList* areaList() const { return std::get_if<AreaList>(&m_content); }
    const xlsOperandMatrix* matrix() const {
        const MatrixPtr* held = std::get_if<MatrixPtr>(&m_content);
        return held ? held->get() : nullptr;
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
    // Of an array only.
    const MatrixPtr& sharedMatrix() const { return std::get<MatrixPtr>(m_content); }

private:
    using FunctionName = std::reference_wrapper<const xlsFunctionDef>;

    std::variant<std::monostate, xlsOperand, SheetArea, AreaList, MatrixPtr, FunctionName> m_content;
};

}  // namespace kx::sheet
