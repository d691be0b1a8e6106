// The format of many cells at once. When it is applied, the fields with a value are set and the others stay
// as they are in each cell. When it is collected from cells, it has the values that they all share.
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

    // For a side without a line of its own, the line of the adjacent cell counts.
    static xlsFormatChange collect(const xlsSheet& sheet, std::span<const xlsCellRange> ranges);
    // Returns false when it changes nothing in a font.
    bool applyToFont(xlsFont& font) const;
    // Where an outer side is set, the adjacent cells lose their lines on that edge.
    void applyToRange(xlsSheet& sheet, const xlsCellRange& range) const;
};

}  // namespace kx::sheet
