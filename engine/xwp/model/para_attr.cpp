/*
 * Works out where a tab leads and how much space a line gets beyond its own height, and changes
 * paragraph attributes by steps or by a mask of fields. The tab functions take the first stop in
 * the list that lies past x, so the list must be in ascending order. Line spacing is passed on as
 * a difference from the line's height, to which the last line of a paragraph may add its border.
 * Slide text gets neither, as its spacing is in the line's box.
 */
#include "engine/xwp/model/para_attr.h"

#include <algorithm>
#include <utility>

#include "engine/common/numbers.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

// ---- Tabs

// How far a tab reaches that finds no room.
static constexpr int32_t kBeyondLine = 10;

// Explicit stops come first, then the start of the text for a negative x, then the indent or the
// default stops. The kind is that of the explicit stop even when the line's right edge is returned
// in its place.
int32_t CParaAttr::nextTabStop(const CWpDocument& document, int32_t x, int32_t right, TabKind& kind,
                               int32_t indentStop) const {
    kind = TabKind::left;
    if (x >= right) return WrapAdd(right, kBeyondLine);
    for (const TabStop& tab : tabs) {
        if (tab.tabPos <= x) continue;
        kind = tab.tabKind;
        if (tab.tabPos <= right) return tab.tabPos;
        if (tab.tabKind != TabKind::right) return right;
        // Only a right tab may lie past the edge. In slides it is drawn back to the right indent;
        // if that is not past x, the edge itself serves.
        const int32_t position =
            document.m_bSlideText ? std::min(tab.tabPos, WrapSub(right, rightIndent)) : tab.tabPos;
        return position > x ? position : right;
    }
    if (x < 0) return std::min(0, right);  // where the text begins
    // Without a default distance the tab has no width; the test also keeps the division below from
    // a zero divisor.
    if (defaultTab <= 0) return x;
    int32_t past = x % defaultTab;
    // With a distance of 720, x = 1500 leads to 2160, and so does 1440, since a tab on a stop goes
    // on to the next. The result is not limited to the right edge.
    const int32_t next = WrapAdd(x - past, past < 0 ? 0 : defaultTab);
    // An indent past x wins over the default stops, be it nearer or farther: from x = 100 with a
    // distance of 720, indents of 500 and 1000 are both taken.
    bool stopsAtIndent = indentStop != 0 && (next < indentStop || (x < indentStop && indentStop < next));
    return stopsAtIndent ? indentStop : next;
}

int32_t CParaAttr::nextExplicitTabStop(int32_t x, int32_t right) const {
    if (x >= right) return WrapAdd(right, kBeyondLine);
    for (const TabStop& tab : tabs) {
        if (tab.tabPos > x) return std::min(tab.tabPos, right);
    }
    // Means that there is no explicit stop past x; default stops are not tried.
    return 0;
}

// Takes the x at which the tab starts, as nextTabStop does; with the end position it would find
// the following stop.
int32_t CParaAttr::getTabLeader(int32_t x) const {
    for (const TabStop& tab : tabs) {
        if (tab.tabPos > x) return tab.tabLeader;
    }
    return 0;
}

// ---- Line spacing

static double SpacingExtra(const CWpDocument& document, const CParaAttr& attr, const CLine& line) {
    const bool exactBox = document.m_bCompatLayout;
    if (line.m_Holds.table) return 0;  // which is as high as its rows
    int32_t height = line.getHeight(document);
    switch (attr.lineRule) {
        case LineRule::add:
            return attr.lineValue;
        case LineRule::percent:
            // A height of 240 at 150 percent gives 120.5; the half is for rounding in the
            // conversion to an integer.
            return height * attr.lineValue / 100 + 0.5 - height;
        case LineRule::exact:
            // May be negative, which moves lines together: 240 for a height of 276 gives -36. The
            // atLeast rule stops at 0.
            return attr.lineValue - (exactBox ? WrapAdd(line.m_nAscent, line.m_nDescent) : height);
        case LineRule::atLeast:
            return std::max(
                attr.lineValue -
                    (exactBox ? std::max(height, WrapAdd(line.m_nAscent, line.m_nDescent)) : height),
                0.0);
    }
    return 0;
}

int32_t CParaAttr::getLineSpacingExtra(const CWpDocument& document, const CLine& line) const {
    if (document.m_bSlideText) return 0;  // there the line's box has it
    return ToInt(SpacingExtra(document, *this, line));
}

int32_t CParaAttr::getSpacingWithBorder(const CWpDocument& document, const CLine& line) const {
    const int32_t extra = getLineSpacingExtra(document, line);
    const bool hasLines = borderSides & (kBorderBottom | kBorderBetweenParagraphs);
    if (document.m_bSlideText || !line.m_bParaEnd || !hasLines) return extra;

    // Paragraphs with the same borders that follow each other are in one box.
    const CLine* next = line.getNextInList();
    // The line after a paragraph's end belongs to the next paragraph. At the end of the list there
    // is none, so the bottom border applies.
    const bool isInBox = next && document.m_ParaAttrPool.get(next->m_nParaAttr).border() == border();
    // Inside a shared box a bottom border alone adds nothing; it is counted once, at the last
    // paragraph.
    if (!(borderSides & (isInBox ? kBorderBetweenParagraphs : kBorderBottom))) return extra;
    const int32_t width = isInBox ? lineBetweenParagraphs().width : borderWidth;
    return WrapAdd(extra, WrapAdd(width, borderSpaceBottom));
}

void CParaAttr::increaseLineSpacing() {
    lineValue = lineRule == LineRule::percent ? std::min(lineValue + 10, 600.0) : lineValue + 20;
}

void CParaAttr::decreaseLineSpacing() {
    double step = lineRule == LineRule::percent ? 10 : 20;
    // The lowest value is one step, so 15 percent goes down to 10 and stays there.
    lineValue = std::max(lineValue - step, step);
}

// ---- Pool and format

size_t HashAttr(const CParaAttr& attr) {
    // Covers only part of the attributes, and of the tabs only the first position. Different
    // attributes can therefore share a hash, and only a comparison can tell them apart.
    auto of = [](auto value) { return static_cast<uint64_t>(value); };
    return MixHash({of(attr.align), of(attr.firstIndent), of(attr.leftIndent), of(attr.rightIndent),
                    of(attr.lineRule), of(ToInt(attr.lineValue * 100)), of(attr.spaceBefore),
                    of(attr.spaceAfter), of(attr.tabs.empty() ? 0 : attr.tabs.front().tabPos),
                    of(attr.borderSides), of(attr.shadeColor)});
}

void CParaFormat::applyMasked(const CParaFormat& source, uint32_t fields) {
    const CParaAttr& from = source.attr;
    if (fields & kMaskAlign) attr.align = from.align;
    if (fields & kMaskSpaceWidth) attr.spaceWidth = from.spaceWidth;
    // Rule and value go together, since 150 is a percentage under one rule and a length under
    // another.
    if (fields & kMaskLineSpacing) {
        attr.lineRule = from.lineRule;
        attr.lineValue = from.lineValue;
    }
    // A length is copied along with its automatic flag, so that neither is left beside the old
    // other one.
    for (const auto& [field, side] :
         {std::pair(kMaskSpaceBefore, kSpaceBefore), {kMaskSpaceAfter, kSpaceAfter}}) {
        if (!(fields & field)) continue;
        attr.*side.length = from.*side.length;
        attr.*side.isAutomatic = from.*side.isAutomatic;
    }
    if (fields & kMaskSpaceBetween) attr.dropsSpaceBetween = from.dropsSpaceBetween;
    if (fields & kMaskFirstIndent) attr.firstIndent = from.firstIndent;
    if (fields & kMaskLeftIndent) attr.leftIndent = from.leftIndent;
    if (fields & kMaskRightIndent) attr.rightIndent = from.rightIndent;
    // Replaces the whole list; stops are not merged.
    if (fields & kMaskTabs) attr.tabs = from.tabs;
    if (fields & kMaskDefaultTab) attr.defaultTab = from.defaultTab;
    if (fields & kMaskVertAlign) attr.vertAlign = from.vertAlign;
    if (fields & kMaskFarWordWrap) attr.farWordWrap = from.farWordWrap;
    if (fields & kMaskLatinWordWrap) attr.latinWordWrap = from.latinWordWrap;
    if (fields & kMaskRightToLeft) attr.rightToLeft = from.rightToLeft;
}

}  // namespace kx
