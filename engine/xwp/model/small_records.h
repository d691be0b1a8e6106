// Small records of the model that belong to no larger one: arrow heads, hit regions, and the settings of
// headers, footers and notes. Lengths are twips.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/ref_string.h"

namespace kx {

// The arrow heads of a line.
enum class ArrowType : uint8_t { none = 0, triangle = 1, open = 2, stealth = 3, diamond = 4, oval = 5 };
struct ArrowHeads {
    ArrowType startType = ArrowType::none;
    ArrowType endType = ArrowType::none;
    // 1 to 9: narrow to wide, within each short to long; 0 when none was given.
    uint8_t startSize = 0;
    uint8_t endSize = 0;

    friend bool operator==(const ArrowHeads&, const ArrowHeads&) = default;
};
// How far the start arrow reaches beyond the line; 0 without a size.
int32_t ArrowExtent(const ArrowHeads& arrows);

// The places where a drawing object or picture takes a touch.
class CHitRegion {
public:
    void addRect(const VxRect& rect) { m_Rects.push_back(rect); }
    // Right and bottom edges lie outside.
    bool contains(int32_t x, int32_t y) const;

private:
    std::vector<VxRect> m_Rects;
};

// Where a page's header or footer stands.
struct CHeaderFooterSettings {
    int32_t m_nDistance = 850;  // of its frame from the page's edge
    int32_t m_nTextGap = 57;    // to the body text
    bool m_bSeparator = false;  // a line between them
    int32_t m_nSeparatorLength = 2835;
    int32_t m_nSeparatorGap = 57;

    // 10 mm less than the page's margin on that side.
    void setFromMargin(int32_t margin);
    friend bool operator==(const CHeaderFooterSettings&, const CHeaderFooterSettings&) = default;
};

// How footnotes are numbered and set off from the text, or endnotes: a document has one of each.
struct CNoteSettings {
    int32_t noteCount = 0;
    uint8_t numberFormat = 0;  // as FormatNumber takes it
    bool raised = false;       // the number before the note's own text
    bool restart = false;      // the numbers start again on every page
    int32_t startNumber = 1;
    RefString prefix;
    RefString suffix = ")";

    int32_t gapAbove = 57;  // between text and separator
    int32_t gapBelow = 57;  // between separator and notes
    bool hasSeparator = true;
    int32_t separatorLength = 2835;

    void reset() { *this = {}; }
};

}  // namespace kx
