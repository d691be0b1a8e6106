// Small records of the model that belong to no larger one: hit regions, and the settings of headers, footers
// and notes. Lengths are twips.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"

namespace kx {

// The places where a drawing object or picture takes a touch.
class CHitRegion {
public:
    void addRect(const VxRect& rect) { m_Rects.push_back(rect); }
    // Right and bottom edges lie outside.
    bool contains(int32_t x, int32_t y) const;

private:
    std::vector<VxRect> m_Rects;
};

// Where a page's header or footer is.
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
