// The styles part (ECMA-376 18.8): number formats, fonts, fills, borders, and the formats of cells.
#pragma once

#include <deque>
#include <set>
#include <vector>

#include "engine/ooxml/xlsx_reader/colors.h"
#include "engine/sheet/style/style_pools.h"

namespace kx::xlsx {

// A child of `font` or of `rPr`, but for the colour.
void ReadFontProperty(std::string_view name, const AttributeReader& attributes, sheet::xlsFont& font);

// What xlsXF::parentStyle is for the first named style of an XLSX file, which the pool has no format for.
constexpr uint16_t kFirstFileStyle = 0x8000;

// For each record of the file, its index in the workbook's pool.
struct StyleIndexes {
    std::vector<sheet::XFIndex> formats;
    std::vector<uint16_t> fonts;
    std::vector<uint16_t> fills;
    std::vector<uint16_t> borders;
};

// Collects the lists as the file has them: its colours can only be resolved at the end, where it may redefine
// the palette.
class XlsxStylesHandler : public ElementHandler {
public:
    explicit XlsxStylesHandler(sheet::StylePools& pools) : m_pools(pools) {}

    void startElement(ElementEvent& event) override;
    // After the part, or without one.
    StyleIndexes fillPools();

private:
    struct PendingColor {
        sheet::ColorValue& field;
        XlsxColor color;
    };

    void readFont(std::string_view name, const AttributeReader& attributes);
    void readFill(std::string_view name, const AttributeReader& attributes);
    void readGradient(const AttributeReader& attributes, sheet::xlsFill& fill);
    void readBorder(std::string_view name, const AttributeReader& attributes);
    void readCellFormat(std::string_view name, const AttributeReader& attributes);
    void readNumberFormat(const AttributeReader& attributes);
    void readIndexedColor(const AttributeReader& attributes);

    sheet::StylePools& m_pools;
    std::deque<sheet::xlsFont> m_fonts;
    std::deque<sheet::xlsFill> m_fills;
    std::deque<sheet::xlsBorder> m_borders;
    std::vector<sheet::xlsXF> m_formats;  // with the file's indexes
    std::set<size_t> m_menuFormats;       // those of the fields of pivot tables, which show a menu
    std::vector<PendingColor> m_colors;
    sheet::BorderLine* m_side = nullptr;
    std::vector<sheet::ColorValue*> m_stopsToCome;  // of the last gradient; the next at the end
    sheet::ColorValue m_nextIndexedColor = 0;
};

}  // namespace kx::xlsx
