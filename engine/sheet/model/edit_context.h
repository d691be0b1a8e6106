// One copy from a sheet to another. Between workbooks, what is named by an index or a pointer must be found
// or made in the target; within one, everything here gives back what it gets.
#pragma once

#include <unordered_map>

#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/style/color.h"

namespace kx::sheet {

class xlsSheet;
class xlsWorkbook;

class xlsEditContext {
public:
    xlsEditContext(const xlsSheet& source, xlsSheet& target) : m_source(source), m_target(target) {}

    // The target becomes the source's twin: a chart then shows the target's own cells.
    bool copiesWholeSheet = false;

    const xlsSheet& source() const { return m_source; }
    xlsSheet& target() const { return m_target; }
    bool isOtherSheet() const { return &m_source != &m_target; }
    bool needsMapping() const;

    XFIndex mapXF(XFIndex xf);
    uint16_t mapFont(uint16_t font);
    ColorValue mapColor(ColorValue color);
    // The cell as it is to be at `to`. A formula that means nothing in the other workbook leaves its
    // value.
    xlsCell copyCell(const xlsCell& cell, CellPosition from, CellPosition to);

private:
    FormulaPtr mapFormula(const FormulaPtr& formula, CellPosition from);

    const xlsSheet& m_source;
    xlsSheet& m_target;
    std::unordered_map<XFIndex, XFIndex> m_formats;
};

}  // namespace kx::sheet
