// The six preset styles of tables: lines, shading and text format of the whole table, its first row, its
// bands and its first column.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/image/bitmap/pixel_color.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/table/table_build.h"

namespace kx {

struct CTableStylePart {
    TableLines lines;
    uint32_t fill = kNoColor;
    CCharFormat text;  // of its mask only kMaskTextColor, kMaskPlain and kMaskBold count
};

struct CTableStyle {
    int32_t id = 1;
    std::string_view name;
    CTableStylePart whole;
    std::optional<CTableStylePart> headerRow;
    std::optional<CTableStylePart> oddBands;
    std::optional<CTableStylePart> evenBands;
    std::optional<CTableStylePart> firstColumn;
};

// The rows that a style sets apart. Of the styles of presentations nothing else is known. These have the ids
// from kFirst on.
struct StyledRows {
    bool isBanded = false;
    bool hasHeader = false;
    bool hasTotal = false;

    bool hasAny() const { return isBanded || hasHeader || hasTotal; }
    int32_t toStyleId() const { return kFirst + isBanded + 2 * hasHeader + 4 * hasTotal; }
    static StyledRows fromStyleId(int32_t id);

private:
    static constexpr int32_t kFirst = 256;
};

// What files call the style of a table, and the way back; 0 for any other. Something may follow in brackets.
std::string getTableStyleName(int32_t id);
int32_t findTableStyleByName(std::u16string_view name);

// With the ids 1 to 6.
std::span<const CTableStyle> GetTableStyles();
const CTableStyle* FindTableStyle(int32_t id);

// Formats all parts of a table. The caller must record it for undo and lay the table out afterwards
// (relayoutTable). False for an unknown id and for a table without rows.
bool applyTableStyle(CWpDocument& document, CTable& table, int32_t styleId);
// The styles, and tables without one, are made for white paper. On a slide, lines and text have the colour of
// its theme instead of black, except for the text of shaded cells.
void suitTableToSlide(CWpDocument& document, CTable& table);

}  // namespace kx
