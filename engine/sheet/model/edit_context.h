// The context of copying from one sheet to another. Between workbooks, formats, fonts and colours must be
// found in the target's pools or added there; within one workbook the functions return their arguments.
#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/style/color.h"

namespace kx::sheet {

class xlsDefinedName;
class xlsSheet;
class xlsWorkbook;

class xlsEditContext {
public:
    xlsEditContext(const xlsSheet& source, xlsSheet& target) : m_source(source), m_target(target) {}

    // The whole sheet is copied, so that a copied chart shows the cells of the target.
    bool copiesWholeSheet = false;

    const xlsSheet& source() const { return m_source; }
    xlsSheet& target() const { return m_target; }
    bool isOtherSheet() const { return &m_source != &m_target; }
    bool needsMapping() const;

    XFIndex mapXF(XFIndex xf);
    uint16_t mapFont(uint16_t font);
    ColorValue mapColor(ColorValue color);
    // The copy of a cell for the position `to`. Of a formula that is invalid in the other workbook only the
    // value is copied.
    xlsCell copyCell(const xlsCell& cell, CellPosition from, CellPosition to);

    // Names in the copied formulas that the other workbook has not had. They have no definition there until
    // someone gives them this one.
    struct NewName {
        xlsDefinedName* name;
        RefString definition;  // empty if it would be invalid there
        RefString source;      // the sheet that the copied cells have in the definition

        // For the cells on this sheet, where they have come to lie so many rows and columns further.
        RefString definitionOn(const xlsSheet& sheet, CellPosition shift) const;
    };
    std::vector<NewName> newNames;

private:
    FormulaPtr mapFormula(const FormulaPtr& formula, CellPosition from);
    // Whether the other workbook has all names of the formula, or can get them.
    bool mapNames(std::u16string_view formula);
    bool mapName(const xlsDefinedName& name);

    const xlsSheet& m_source;
    xlsSheet& m_target;
    std::unordered_map<XFIndex, XFIndex> m_formats;
};

}  // namespace kx::sheet
