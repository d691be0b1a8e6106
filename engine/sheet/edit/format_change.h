// The format of many cells at once. As a change, what it has is set and the rest stays as each cell has it;
// collected from cells, it has what they all share.
#pragma once

#include <array>
#include <optional>
#include <span>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/model/cells/cell_range.h"
#include "engine/sheet/style/border.h"
#include "engine/sheet/style/fill.h"
#include "engine/sheet/style/xf.h"

namespace kx::sheet {

class xlsSheet;
struct xlsFont;

struct xlsFormatChange {
    enum Side : uint8_t { kLeft, kTop, kRight, kBottom, kInnerVertical, kInnerHorizontal, kSideCount };

    std::optional<RefString> fontName;
    std::optional<int32_t> fontHeight;  // twips
    std::optional<ColorValue> fontColor;
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<bool> underline;
    std::optional<bool> strikeout;

    std::optional<HorizontalAlign> horizontalAlign;
    std::optional<VerticalAlign> verticalAlign;
    std::optional<bool> wrapText;
    std::optional<xlsFill> fill;
    std::optional<uint16_t> numberFormatIndex;  // of the workbook
    std::array<std::optional<BorderLine>, kSideCount> sides;

    // A side without a line of its own counts with that of the neighbour which it faces.
    static xlsFormatChange collect(const xlsSheet& sheet, std::span<const xlsCellRange> ranges);
    // False when it has nothing for a font.
    bool applyToFont(xlsFont& font) const;
    // The neighbours lose the lines with which they face an outer side that is set.
    void applyToRange(xlsSheet& sheet, const xlsCellRange& range) const;
};

}  // namespace kx::sheet
