// Fills a line with as many characters as fit, and finds the line break.
#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/language.h"
#include "engine/common/text/thai_syllables.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/line_composer.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/font_table.h"

namespace kx {

void CLineComposer::fillLine(Fit fit) {
    m_runs.clear();
    m_count = 0;
    m_hasEnded = m_hasTable = false;
    bool isVisible = false;
    for (size_t number = 0; number < m_segments.size() && !m_hasEnded; ++number) {
        const int32_t from = m_count;
        m_count = fillSegment(from, m_segments[number], fit);
        if (m_count > from) m_runs.push_back({from, m_count, m_segments[number]});
        for (int32_t i = from; i < m_count; ++i) {
            m_text[i].segment = static_cast<int32_t>(number);
            isVisible |= m_text[i].advance > 0 || m_text[i].isText;
        }
    }
    if (!isVisible && !m_hasEnded && fit == Fit::wholeWords) m_count = 0;
}

// Returns the index at which the next segment, or the next line, begins.
int32_t CLineComposer::fillSegment(int32_t from, const WrapSegment& segment, Fit fit) {
    const bool wraps = !m_frame->m_Fit.noWrap || m_frame->m_nType == FrameType::body;
    int32_t x = segment.start, limit = wraps ? segment.end : kMaxLength;
    measureTabsIn(segment);
    if (from == 0) x += alignNumber(x, limit);
    int32_t index = from;
    for (; m_text.has(index); ++index) {
        const int32_t width = m_text[index].is('\t') ? placeTab(index, x, limit) : m_text[index].advance;
        MeasuredChar& at = m_text[index];
        at.x = x;
        at.width = at.is('\f') && index == from ? segment.width() : width;
        if (at.isInlineTable()) {
            const bool isAlone = x == segment.start && m_runs.empty();
            // In vertical text its extent along the line is only known after it was placed.
            const bool fits = !m_frame->m_bVerticalText && x + width <= limit;
            if (isAlone && (fit == Fit::atLeastOneChar || fits)) return placeTable(index, x);
            m_hasEnded = !isAlone;
            return index;
        }
        x += at.width;
        if (x > limit && at.width > 0 && !mayOverhang(index, x - limit)) return chooseBreak(from, index, fit);
    }
    m_hasEnded = true;
    return index;
}

// Nothing but the paragraph's end may be in the line of a table.
int32_t CLineComposer::placeTable(int32_t index, int32_t x) {
    m_hasEnded = m_hasTable = true;
    if (!m_text.has(index + 1) || !m_text[index + 1].isLineEnd()) return index + 1;
    m_text[index + 1].x = x + m_text[index].width;
    m_text[index + 1].width = 0;
    return index + 2;
}

// In a box or a cell that was sized for its text, a line does not break because of a rounding error.
bool CLineComposer::mayOverhang(int32_t index, int32_t excess) {
    constexpr int32_t kTolerance = 25, kLastChars = 3;
    const bool isFitted = m_frame->m_nType == FrameType::textBox ||
                          (m_frame->m_nType == FrameType::cell && m_document.m_bCompatLayout);
    if (!isFitted || excess > kTolerance) return false;
    // The line ends before a table, of which there may be any number of parts.
    const int32_t end = index + kLastChars;
    while (index < end && m_text.has(index + 1) && !m_text[index + 1].isInlineTable()) ++index;
    return index < end;
}

// ---- Tabs

// Tab stops are measured from the edge at which the lines begin. A right-to-left line is filled from the
// left, too, and reversed afterwards: its end is at the start of the segment.
void CLineComposer::measureTabsIn(const WrapSegment& segment) {
    const FrameAxes axes(*m_frame);
    const bool isMirrored = m_para->rightToLeft;
    m_tabs.origin =
        isMirrored ? segment.start + segment.end - (axes.length - axes.insetEnd) : axes.insetStart;
    m_tabs.farthest = isMirrored ? segment.start + segment.end : std::max(axes.length, getRoomToPageEdge());
    m_tabs.textStart = isMirrored ? segment.start - m_tabs.origin : m_extent.start - m_tabs.origin;
}

// The text of a page may go on into its margin, but not into a column beside it.
int32_t CLineComposer::getRoomToPageEdge() const {
    const CPage* page = m_frame->m_bVerticalText ? nullptr : m_frame->m_pPage;
    const FrameType type = m_frame->m_nType;
    const auto isBeside = [&](const CFrame& column) {
        return column.m_rcFrame.left > m_frame->m_rcFrame.left &&
               column.m_rcFrame.top < m_frame->m_rcFrame.bottom &&
               m_frame->m_rcFrame.top < column.m_rcFrame.bottom;
    };
    const bool isAlone =
        type == FrameType::header || type == FrameType::footer ||
        (type == FrameType::body && page && std::ranges::none_of(*page->m_pColumns, isBeside));
    return page && isAlone ? Bounded(int64_t{page->m_Size.width} - m_frame->m_rcFrame.left) : 0;
}

// Returns the tab's width. A right tab beyond the paragraph's indent extends the line up to it.
int32_t CLineComposer::placeTab(int32_t index, int32_t x, int32_t& limit) {
    const int32_t startIndent = Bounded(m_para->rightToLeft ? m_para->rightIndent : m_para->leftIndent);
    const bool hangs = m_line->m_bParaStart && m_para->firstIndent < 0;
    const int32_t hangingStop = hangs ? startIndent - Bounded(m_para->firstIndent) : 0;
    const int32_t here = x - m_tabs.origin, end = limit - m_tabs.origin;
    if (m_text[index].isLabel() || (index > 0 && m_text[index - 1].isLabel())) {
        return std::max(Bounded(getLabelTabStop(here, end, hangingStop)) - here, 0);
    }

    TabKind kind = TabKind::left;
    const int32_t stop =
        Bounded(m_para->nextTabStop(m_document, here, end, kind, hangingStop)) + m_tabs.origin;
    // A hanging indent is also a tab stop, even before those of the paragraph.
    if (hangs && here < hangingStop && hangingStop + m_tabs.origin < stop) return hangingStop - here;
    if (kind == TabKind::left) return std::max(stop - x, 0);

    m_hasStopBeyond |= stop > limit;
    limit = std::max(limit, std::min(stop, m_tabs.farthest));
    const int32_t gap = std::max(std::min(stop, limit) - x, 0);
    if (kind != TabKind::center) return gap - fitAfterTab(index, kind, gap);
    const int32_t text = fitAfterTab(index, kind, std::min(2 * gap, limit - x));
    return std::min(gap - text / 2, limit - x - text);
}

int32_t CLineComposer::getLabelTabStop(int32_t x, int32_t limit, int32_t hangingStop) const {
    if (m_document.m_bSlideText) {
        const int32_t indented = m_tabs.textStart + std::max(Bounded(m_para->firstIndent), 0);
        return std::max({x, hangingStop, indented});
    }
    if (!m_document.m_bCompatLayout && hangingStop > x) return hangingStop;
    TabKind kind = TabKind::left;
    const int32_t next = m_para->nextTabStop(m_document, x, limit, kind, hangingStop);
    return hangingStop > x ? std::min(next, hangingStop) : next;
}

// The width of the text that a tab aligns, limited to the available room. A table is on a line of its own.
int32_t CLineComposer::fitAfterTab(int32_t index, TabKind kind, int32_t room) {
    int32_t width = 0;
    while (width < room && m_text.has(++index)) {
        const MeasuredChar& at = m_text[index];
        const bool isAligned = kind == TabKind::decimal && at.is(DecimalSignOf(at.attr->languages.latin));
        if (isAligned || at.is('\t') || at.isInlineTable()) break;
        width += at.advance;
    }
    return std::min(width, std::max(room, 0));
}

// A number in a cell goes to the first stop without a tab, when that is a decimal one. It stays in the cell.
int32_t CLineComposer::alignNumber(int32_t x, int32_t limit) {
    const TabStop stop = m_para->tabs.empty() ? TabStop{} : m_para->tabs.front();
    const bool isAligned = stop.tabPos > 0 && stop.tabKind == TabKind::decimal;
    if (!isAligned || m_frame->m_nType != FrameType::cell || !m_line->m_bParaStart ||
        m_para->align != ParaAlign::left)
        return 0;
    for (int32_t i = 0; m_text.has(i); ++i)
        if (m_text[i].is('\t') || m_text[i].isInlineTable()) return 0;
    const int32_t gap = std::max(Bounded(stop.tabPos) + m_tabs.origin - x, 0);
    const int32_t room = std::max(limit - x, 0);
    return std::min(gap - fitAfterTab(-1, TabKind::decimal, gap),
                    room - fitAfterTab(-1, TabKind::right, room));
}

// ---- Breaks

// The character at `index` is the first that does not fit.
int32_t CLineComposer::chooseBreak(int32_t from, int32_t index, Fit fit) {
    const bool isFirst = m_text[index].x == m_text[from].x;
    if (isFirst) return fit == Fit::atLeastOneChar ? keepOnLine(index) : from;
    if (isHanging(index) || canHangPunctuation(index)) return keepOnLine(index);

    const int32_t allowed = m_document.m_bEastAsianBreaks ? applyLineBreakRules(from, index) : index;
    int32_t place = findWordBreak(from, allowed);
    if (place == from && fit == Fit::wholeWords) return from;
    if (place == from) {
        for (place = allowed; place > from && m_text[place].joinsPrevious;) --place;
    }
    // An emoji that is wider than the line stays whole.
    if (place == from) {
        do ++place;
        while (place <= index && m_text[place].joinsPrevious);
        if (place > index) return keepOnLine(index);
    }
    return breakBeforeMarks(from, place);
}

// Keeps a character on the line although it is beyond the edge, with the spaces and marks after it, which
// need no room.
int32_t CLineComposer::keepOnLine(int32_t index) {
    int32_t end = m_text[index].x + m_text[index].width;
    while (m_text.has(++index) && (m_text[index].joinsPrevious || isHanging(index))) {
        MeasuredChar& at = m_text[index];
        at.x = end;
        at.width = at.joinsPrevious ? at.advance : 0;
        end = Bounded(int64_t{end} + at.width);
    }
    m_hasEnded = !m_text.has(index);
    return index;
}

static bool IsStartMark(const MeasuredChar& at) {
    static_assert(int{kFieldEnd} == kBookmarkEnd);
    const bool isMark = at.cell.getKind() == CharKind::field || at.cell.getKind() == CharKind::bookmark;
    return !at.isText && isMark && !(at.cell.getSubKind() & kFieldEnd);
}

bool CLineComposer::isHanging(int32_t index) {
    while (IsStartMark(m_text[index]) && m_text.has(index + 1)) ++index;
    const MeasuredChar& at = m_text[index];
    if (at.isText) return at.is(' ') || at.isLineEnd();
    return (at.cell.getKind() == CharKind::field && (at.cell.getSubKind() & kFieldEnd)) ||
           (at.cell.getKind() == CharKind::bookmark && (at.cell.getSubKind() & kBookmarkEnd));
}

// Word processors let only the commas and full stops of East Asian text hang.
static bool IsHangingMark(const CWpDocument& document, int32_t code) {
    constexpr int32_t kEastAsianMarks[] = {0x3001, 0x3002, 0xFF0C, 0xFF0E};
    return document.m_bCompatLayout ? std::ranges::count(kEastAsianMarks, code) > 0
                                    : WpDefaults::isHangingChar(code);
}

// A full stop inside a number or an address does not end a word. What hangs is the last on its line, so what
// follows must be able to begin one.
bool CLineComposer::canHangPunctuation(int32_t index) {
    const int32_t code = m_text[index].cell.code;
    if (m_text.has(index + 1) && !isHanging(index + 1)) {
        const MeasuredChar& next = m_text[index + 1];
        const bool isNoteMark = !next.isText && !next.frame && next.advance > 0;
        if (isNoteMark || (next.isText && IsAsciiAlnum(next.cell.code))) return false;
        const bool isRepeated = next.is(code);
        if (next.isText && !isRepeated && m_document.m_bEastAsianBreaks &&
            WpDefaults::isLineStartForbidden(next.cell.code))
            return false;
    }
    return m_document.m_bHangingPunctuation && m_frame->m_nType == FrameType::body && m_text[index].isText &&
           IsHangingMark(m_document, code) && !m_text[index - 1].is(code);
}

int32_t CLineComposer::applyLineBreakRules(int32_t from, int32_t index) {
    int32_t place = index;
    while (place > from && m_text[place].isText && WpDefaults::isLineStartForbidden(m_text[place].cell.code))
        --place;
    while (place > from && m_text[place - 1].isText &&
           WpDefaults::isLineEndForbidden(m_text[place - 1].cell.code))
        --place;
    // Hidden text and marks alone are no line.
    int32_t first = from;
    while (first < place && !m_text[first].isText && m_text[first].advance == 0) ++first;
    return first < place ? place : index;
}

// The last place up to `index` where the line may break; `from` when there is none. The label of a list stays
// with the text behind it. A path only breaks behind a slash when it is too long for any line.
int32_t CLineComposer::findWordBreak(int32_t from, int32_t index) {
    int32_t behindSlash = from;
    for (; index > from && !m_text[index - 1].isLabel(); --index) {
        const MeasuredChar& last = m_text[index - 1];
        const bool isSlash = last.is('/');
        const bool isInPath =
            behindSlash > from && last.isText && !IsBreakSpace(last.cell.code, 0) && !breaksAnywhere(last);
        if (isInPath) continue;
        if (mayBreakBefore(from, index)) return index;
        if (isSlash && IsAsciiLetter(m_text[index].cell.code)) behindSlash = index;
    }
    return behindSlash;
}

bool CLineComposer::mayBreakBefore(int32_t from, int32_t index) {
    auto isInvisible = [](const MeasuredChar& at) { return !at.isText && at.advance == 0; };
    const MeasuredChar& next = m_text[index];
    if (next.joinsPrevious || next.is(' ') || isInvisible(next)) return false;
    int32_t before = index - 1;
    while (before >= from && isInvisible(m_text[before])) --before;
    if (before < from || m_text[before].isLabel()) return false;

    const MeasuredChar& last = m_text[before];
    if (last.isInlineFrame() || next.isInlineFrame() || next.is('\t') || next.is('\f')) return true;
    if (last.is(kSoftHyphen) || last.is(kZeroWidthSpace)) return true;
    if (last.isText && IsBreakSpace(last.cell.code, last.cell.getSubKind())) return true;
    if (!next.isText) return false;  // the mark of a note stays with its word
    if (last.isText && !last.isGenerated && MayBreakBehindSign(last.cell.code, next.cell.code)) return true;
    if (m_document.m_bEastAsianBreaks && (WpDefaults::isLineStartForbidden(next.cell.code) ||
                                          (last.isText && WpDefaults::isLineEndForbidden(last.cell.code))))
        return false;
    if (IsThaiOrLao(next.cell.code) || (last.isText && IsThaiOrLao(last.cell.code)))
        return !last.isText || mayBreakThai(before, index);
    if (IsLowSurrogate(last.cell.code) && before > from)
        return breaksAnywhere(next) || breaksAnywhere(m_text[before - 1]);
    return breaksAnywhere(next) || (last.cell.code >= 0x100 && breaksAnywhere(last));
}

// One of the two characters is Thai or Lao. Measures some text behind them, so references to characters are
// no longer valid.
bool CLineComposer::mayBreakThai(int32_t before, int32_t index) {
    const int32_t last = m_text[before].cell.code, next = m_text[index].cell.code;
    if (!IsThaiOrLao(last) || !IsThaiOrLao(next)) {
        constexpr bool kBreaksKoreanWords = true;
        return MayBreakWithoutSpace(static_cast<char32_t>(last), static_cast<char32_t>(next),
                                    kBreaksKoreanWords);
    }

    constexpr int32_t kNeighbours = kThaiNeighbours;
    std::u16string around;
    size_t place = 0;
    for (int32_t i = std::max(before - kNeighbours, 0); i < index + kNeighbours && m_text.has(i); ++i) {
        if (i == index) place = around.size();
        if (m_text[i].isText) around += static_cast<char16_t>(m_text[i].cell.code);
    }
    return StartsThaiSyllable(around, place);
}

// Whether the script of a character needs no space for a break, as the paragraph sets it.
bool CLineComposer::breaksAnywhere(const MeasuredChar& at) const {
    const int32_t code = at.cell.code;
    if (!at.isText || IsHebrewOrArabic(code)) return false;
    if (IsEmojiHalf(code)) return true;
    const bool isWide = (code >= 0x3000 && code <= 0x303F) || (code >= 0xFF00 && code <= 0xFFEF);
    if (!isWide && !UsesEastAsianFont(code)) return !m_para->latinWordWrap;
    if (!m_para->farWordWrap) return true;
    // The flag is only for Korean, which is written with spaces, unlike Chinese and Japanese.
    const bool isKana = code >= 0x3040 && code <= 0x30FF;
    if (isWide || isKana || ScriptClass(code) == Script::cjk) return true;
    const FontRecord* font = m_document.m_FontTable->getFont(at.attr->fontIdFar);
    return font && font->faceName.view().starts_with(u"ＭＳ");
}

// The start marks of fields and bookmarks stay with the text after them, and the anchors of floating frames
// with an inline one.
int32_t CLineComposer::breakBeforeMarks(int32_t from, int32_t index) {
    const bool isInlineFrame = m_text[index].isInlineFrame();
    auto goesAlong = [&](int32_t at) {
        if (m_text[at].isText || m_text[at].advance > 0) return false;
        return m_text[at].frame ? isInlineFrame : !isHanging(at);
    };
    while (index > from + 1 && goesAlong(index - 1)) --index;
    return index;
}

}  // namespace kx
