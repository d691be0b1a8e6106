// The conditional formats, the validation, the tab colour, the place of the totals and the headers of the
// first and of even pages of a sheet that came from an XLS file.
#pragma once

#include <utility>
#include <vector>

#include "engine/office/xls/sheet_rules.h"
#include "engine/ooxml/xlsx_writer/save_state.h"

namespace kx::xlsx::writer {

class XlsRules {
public:
    // Empty for a sheet that did not.
    explicit XlsRules(const sheet::xlsSheet& sheet);

    void writeProperties(XmlElementNode& properties) const;
    // Into an element that has those of the other pages.
    void writeHeaders(XmlElementNode& headers) const;
    // The looks of the formats go to `save.ruleLooks`, and from there into the styles.
    void write(XmlElementNode& worksheet, XlsxWriter& save) const;

private:
    const sheet::xlsSheet& m_sheet;
    const sheet::SourceCells* m_cells = nullptr;
    const sheet::SourceSheet* m_source = nullptr;  // null for a sheet that is new
    xls::SheetRules m_rules;
    // Of other sheets, from which cells have been moved to this one.
    std::vector<std::pair<const sheet::SourceSheet*, xls::SheetRules>> m_others;
};

}  // namespace kx::xlsx::writer
