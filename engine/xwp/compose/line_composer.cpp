/*
 * Composes one line: it looks for a depth at which text fits beside the obstacles, fills the line,
 * and then stores the positions and heights in it. The steps of compose() depend on their order,
 * as each works with the members that the earlier ones set, such as m_text, m_top, m_segments and
 * m_count. The text decides the line's height, and the height decides which obstacles are in the
 * way, so filling and measuring are repeated until they agree. Only then are characters moved from
 * or to the lines behind, until the line holds exactly m_count of them.
 */
#include "engine/xwp/compose/line_composer.h"

#include <algorithm>

#include "engine/xwp/compose/auto_links.h"
#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/line_edit.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/line_metrics.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table_parts.h"

namespace kx {

namespace {

// Each line break moves the rest of the text. A whole file in one line is therefore divided into parts of
// this size first.
constexpr int32_t kChunkSize = 512;

// The search begins at `from` itself. takeCharacters passes the last character placed, so a line
// end there also keeps the rest out of the next line.
bool HoldsLineEnd(const CLine& line, int32_t from) {
    return std::any_of(line.m_Chars.begin() + from, line.m_Chars.end(), [](const CTextChar& cell) {
        return (cell.code == kParagraphMark || cell.code == kLineBreak) && IsLineEndChar(cell);
    });
}

void CutIntoChunks(CWpDocument& document, CLine& line) {
    // Parts are cut from the end, so each cut moves only kChunkSize characters. A line of 3000
    // shrinks to 2488, 1976, 1464 and then 952, where the loop stops. Lines below 2048 stay whole.
    if (line.getCharCount() < 4 * kChunkSize) return;
    while (line.getCharCount() > 2 * kChunkSize) splitLine(document, line, line.getCharCount() - kChunkSize);
    line.m_Chars = CTextCharArray(line.m_Chars);  // frees the memory for the whole text
}

}  // namespace

bool joinParagraph(CLine& line) {
    const CLine* previous = getPrevNonEmpty(line);
    const bool starts = !previous || IsLineBreakChar(*previous->getLastChar()) || line.m_pSection ||
                        previous->m_nNoteId != line.m_nNoteId;
    // Compared before the members are overwritten below, or a change could no longer be seen.
    const bool changes =
        starts != line.m_bParaStart || (!starts && line.m_nParaAttr != previous->m_nParaAttr);
    line.m_bParaStart = starts;
    if (!starts) {
        line.m_nParaAttr = previous->m_nParaAttr;
        line.m_nStyleId = previous->m_nStyleId;
        line.m_nBulletId = previous->m_nBulletId;
        line.m_nLevel = previous->m_nLevel;
    }
    return changes;
}

// `top` is only where the search begins. Obstacles may push the line further down, and finishLine
// uses the resulting m_top.
void CLineComposer::compose(CLine& line, int32_t top, std::span<const CWrapRect> obstacles) {
    prepareLine(line);
    m_top = top;
    placeVertically(obstacles);
    alignLine();
    takeCharacters();
    finishLine();
}

// The order matters: joinParagraph may replace the line's paragraph attribute, so m_para is looked
// up after it, and m_text is reset once the long line has been cut.
void CLineComposer::prepareLine(CLine& line) {
    CutIntoChunks(m_document, line);
    joinParagraph(line);
    m_line = &line;
    m_frame = line.getFrame();
    m_para = &m_document.m_ParaAttrPool.get(line.m_nParaAttr);
    m_extent = getLineIndentAndWidth(m_document, *m_frame, line);
    m_frameLength = FrameAxes(*m_frame).length;
    // These are only ever raised while room is sought. A line that was pushed below an obstacle
    // thus still counts as dependent on its place in scanLineContent.
    m_isObstructed = m_hasStopBeyond = false;
    m_text.reset(line);
}

// ---- Finding room

void CLineComposer::placeVertically(std::span<const CWrapRect> obstacles) {
    int32_t bandHeight = 1;
    // After a failed try, the line moves to the nearest bottom edge among the obstacles in the
    // band. With edges at 300 and 500 it tries 300 first, where there may already be room beside
    // the other one.
    while (!fillBand(obstacles, bandHeight)) {
        const VxRect band{m_extent.start, m_top, m_extent.start + m_extent.width, m_top + bandHeight};
        m_top = kEndless;
        for (const CWrapRect& obstacle : obstacles) {
            if (Obstructs(obstacle, band)) m_top = std::min(m_top, obstacle.rect.bottom);
        }
        // There is no place below an obstacle that reaches down to kEndless. Without obstacles,
        // the next try asks for at least one character instead of whole words.
        if (m_top >= kEndless) obstacles = {};
        // The height belonged to the text tried at the old place, so the new place is measured
        // afresh.
        bandHeight = 1;
    }
}

// The characters in the line determine its height, and this the obstacles in its way. False when not even a
// word fits.
bool CLineComposer::fillBand(std::span<const CWrapRect> obstacles, int32_t& bandHeight) {
    // The first pass always fills, since no count equals -1. A band of height 1 may meet nothing,
    // but the text makes it taller and it meets one obstacle; the line is filled again in the
    // remaining segments. If the third pass also counts one, that filling stands.
    for (int32_t inTheWayBefore = -1;;) {
        const VxRect band{m_extent.start, m_top, m_extent.start + m_extent.width, m_top + bandHeight};
        const auto inTheWay = static_cast<int32_t>(
            std::ranges::count_if(obstacles, [&](const CWrapRect& at) { return Obstructs(at, band); }));
        if (inTheWay == inTheWayBefore) return true;
        inTheWayBefore = inTheWay;
        m_isObstructed |= inTheWay > 0;

        SubtractObstacles(band, obstacles, m_segments);
        if (m_para->rightToLeft) std::ranges::reverse(m_segments);
        // Beside an obstacle a line may stay empty and move down, so words are not torn apart
        // there. With nothing in the way it has to take a character, or composing would not get
        // on.
        fillLine(inTheWay > 0 ? Fit::wholeWords : Fit::atLeastOneChar);
        if (m_count == 0) return false;
        recomputeHeights();
        // The band never shrinks during the search. Otherwise a lower second filling could lose
        // the obstacle again, and the two results would alternate.
        bandHeight = std::max(bandHeight, m_hasTable ? kTableBandHeight : BandHeight(m_ascent));
    }
}

// White space has the height of the text before it, so it only counts at the start of the line.
void CLineComposer::recomputeHeights() {
    const bool mayGrow = m_para->lineRule != LineRule::exact;
    int32_t floating = 0, lowered = 0, shown = 0;
    bool startsWithFrame = false;
    m_ascent = 0;
    for (int32_t i = 0; i < m_count; ++i) {
        const MeasuredChar& at = m_text[i];
        // A line end behind nothing but a single frame counts with its own height, although it is
        // blank.
        const bool followsFrame = shown == 1 && startsWithFrame && at.isLineEnd() && !m_hasTable;
        const bool isMark = !at.isText && !at.frame;  // of a bookmark or a field
        if (!isMark && shown++ == 0) startsWithFrame = at.frame != nullptr;
        const bool isBlank = at.isText && at.cell.code <= ' ' && !at.isGenerated;
        if (m_document.m_bSlideText && IsListLabelChar(at.cell)) continue;
        const bool isRaised = at.isText ? !isBlank : at.isInlineFrame() && !at.isInlineTable();
        // The offset is read as a signed number. Text of height 240 raised by 60 needs an ascent
        // of 300; lowered by 60 it keeps 240 and adds 60 to `lowered`. Exact line spacing ignores
        // both.
        const int32_t raise = mayGrow && isRaised ? static_cast<int16_t>(at.attr->verticalOffset) : 0;
        if (!isBlank || followsFrame || (m_ascent == 0 && !m_hasTable))
            m_ascent = std::max(m_ascent, at.height + std::max(raise, 0));
        lowered = std::max(lowered, -raise);
        if (at.frame && !at.isInlineFrame() && at.frame->m_bParaRelative) {
            floating = std::max(floating, Bounded(at.frame->getHeight()));
        }
    }
    if (takesNoRoom(m_document, *m_line)) m_ascent = 0;
    m_ascent = std::max(m_ascent, 1) + getRoomForFonts();
    // A floating frame bound to the paragraph makes the line reach down to the frame's end: 900
    // high with an ascent of 240 gives a descent of 660.
    m_descent = m_para->lineRule == LineRule::exact ? 0 : std::max(floating - m_ascent, lowered);
    if (m_document.m_bSlideText) includeSpacing();
}

// Readers set the line spacing by the font of the paragraph's largest text. But in word processors a line of
// several fonts has room for the ascenders of one and the descenders of another.
int32_t CLineComposer::getRoomForFonts() {
    const ImportedSpacing& inFile = m_para->importedSpacing;
    // Applies only while the paragraph still has the spacing that was imported; after a change of
    // rule or value no room is added.
    const bool isAsInFile = m_document.m_bCompatLayout && inFile.present &&
                            inFile.lineRule == m_para->lineRule && inFile.lineValue == m_para->lineValue;
    if (!isAsInFile || m_para->lineRule != LineRule::percent || m_frame->m_bVerticalText) return 0;
    CharMetrics::Reach line;
    const CCharAttr* last = nullptr;
    int32_t size = 0;
    for (int32_t i = 0; i < m_count; ++i) {
        const MeasuredChar& at = m_text[i];
        // The reach belongs to the attribute, not the character, so a run with one attribute is
        // measured once.
        if (!at.isText || at.attr == last || at.cell.code <= ' ' || at.isLabel()) continue;
        if ((at.attr->effects & kScript) || UsesEastAsianFont(at.cell.code)) continue;
        last = at.attr;
        const CharMetrics::Reach reach = m_metrics.getReach(*at.attr);
        line.above = std::max(line.above, reach.above);
        line.below = std::max(line.below, reach.below);
        size = std::max<int32_t>(size, at.attr->size2);
    }
    constexpr double kSingle = 240;
    const bool isMultiple = inFile.rule == 0 && inFile.value > 0;
    // The room is divided by the spacing factor. With a lineValue of 200 and a file value of 480
    // the factor is 1; a reach of 300 and a largest size of 240 then give 60.
    const double single = m_para->lineValue / 100 * (isMultiple ? kSingle / inFile.value : 1);
    return std::max(ToInt((line.above + line.below) / std::max(single, 0.1)) - size, 0);
}

// The lines of a slide have their spacing within their boxes.
void CLineComposer::includeSpacing() {
    const double value = m_para->lineValue;
    const double wanted = m_para->lineRule == LineRule::percent ? m_ascent * value / 100 + 0.5
                          : m_para->lineRule == LineRule::add   ? m_ascent + value
                          : m_para->lineRule == LineRule::exact ? value
                                                                : std::max(value, 1.0 * m_ascent);
    const int32_t height = std::max(Bounded(ToInt(wanted)), 1);
    // The descent is computed first because it needs the ascent of the text. Afterwards both add
    // up to `height`.
    m_descent = SlideLineDescent(m_ascent, height);
    m_ascent = height - m_descent;
}

// ---- Writing the line

void CLineComposer::takeCharacters() {
    CLine& line = *m_line;
    // What did not fit goes to the front of the next line if that continues this one and is short;
    // otherwise it becomes a line of its own.
    if (m_count < line.getCharCount()) {
        CLine* next = HoldsLineEnd(line, m_count - 1) ? nullptr : line.getNextLine();
        const bool takesRest = next && ContinuesLine(*next, line) && next->getCharCount() < kChunkSize;
        splitLine(m_document, line, m_count, takesRest ? next : nullptr);
    }
    // The text was measured beyond this line's end. With 80 placed and 50 here, a next line of 10
    // is used up and 20 come from the one after it, so the next line is looked up in each round.
    while (m_count > line.getCharCount()) {
        CLine& next = *line.getNextLine();
        moveLeadingChars(m_document, next, std::min(m_count - line.getCharCount(), next.getCharCount()),
                         line);
        removeEmptyLine(next);
    }
}

void CLineComposer::finishLine() {
    CLine& line = *m_line;
    line.m_nBaseline = BoundedDepth(int64_t{m_top} + m_ascent);
    line.m_nAscent = m_ascent;
    line.m_nDescent = m_descent;
    line.m_bParaEnd = m_text[m_count - 1].is(kParagraphMark);

    // One entry more than there are characters: the last is the end of the text. fillBand succeeds
    // only with at least one character, so the first and last can be read.
    std::vector<int32_t> positions(m_count + 1);
    int32_t end = m_text[0].x;
    for (int32_t i = 0; i < m_count; ++i) {
        const MeasuredChar& at = m_text[i];
        positions[i] = at.x;
        // In a right-to-left line the last character is not the rightmost. With characters of
        // width 100 at 200, 100 and 0 the end is 300, not 100.
        end = m_isRightToLeft ? std::max(end, at.x + at.width) : at.x + at.width;
    }
    positions[m_count] = end;
    line.m_Positions = positions;
    line.m_bPositionsValid = true;
    line.m_bNeedsLayout = false;

    scanLineContent();
    storeDrawing();
    detectLinks(line);
}

void CLineComposer::scanLineContent() {
    LineContent holds;
    bool dependsOnPlace = m_isObstructed || m_hasStopBeyond || mayTakeNoRoom(m_document, *m_line);
    for (int32_t i = 0; i < m_count; ++i) {
        const MeasuredChar& at = m_text[i];
        const CharKind kind = at.cell.getKind();
        holds.charStyles |= at.isText && at.attr->styleId != 0;
        dependsOnPlace |= at.isGenerated;
        if (kind == CharKind::text) continue;

        const uint8_t note = kind == CharKind::note ? at.cell.getSubKind() : 0;
        holds.footnoteRefs |= note == kFootnoteRef;
        holds.footnoteNumbers |= note == kFootnoteNumber;
        holds.endnoteRefs |= note == kEndnoteRef;
        holds.endnoteNumbers |= note == kEndnoteNumber;
        holds.bookmarks |= kind == CharKind::bookmark;
        holds.fields |= kind == CharKind::field;
        holds.anchors |= kind == CharKind::anchor;
        dependsOnPlace |= note != 0 && m_document.m_FootnoteSettings.restart;
        if (at.frame) {
            // Set after the characters have moved, so that frames taken over from a following line
            // point to this line and their new index.
            at.frame->m_pAnchorLine = m_line;
            at.frame->m_nAnchorIndex = i;
        }
        if (at.isInlineTable()) {
            holds.table = true;
            holds.continuesTable = GetPrevTablePart(*at.frame->getTable()) != nullptr;
            holds.tableContinuesNext = GetNextTablePart(*at.frame->getTable()) != nullptr;
        }
    }
    holds.rightToLeft = m_isRightToLeft;
    m_line->m_Holds = holds;
    // The frame's length is noted only if the result depends on nothing else noticed here.
    // Obstacles, generated text, anchors or restarting note numbers leave 0.
    m_line->m_nComposedFor = dependsOnPlace || holds.anchors ? 0 : m_frameLength;
}

void CLineComposer::storeDrawing() {
    bool isSubstituted = false;
    for (int32_t i = 0; i < m_count && !isSubstituted; ++i)
        isSubstituted = m_text[i].shown != m_text[i].cell.code;
    const bool isDivided = m_segments.size() > 1;
    // Most of this is needed only for divided lines or replaced characters; others have no
    // drawing. Each list that is filled has one entry per character.
    m_line->m_pDrawing = isSubstituted || isDivided ? std::make_unique<LineDrawing>() : nullptr;
    for (int32_t i = 0; m_line->m_pDrawing && i < m_count; ++i) {
        if (isDivided) m_line->m_pDrawing->segments.push_back(m_text[i].segment);
        if (isSubstituted) m_line->m_pDrawing->displayCodes += static_cast<char16_t>(m_text[i].shown);
    }
}

}  // namespace kx
