// The final positions of the characters in a filled line: the paragraph's alignment, and the visual order of
// mixed directions.
#include <algorithm>
#include <numeric>

#include "engine/common/text/bidi_levels.h"
#include "engine/common/text/scripts.h"
#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/line_composer.h"
#include "engine/xwp/frame/frame.h"

namespace kx {

void CLineComposer::alignLine() {
    m_isRightToLeft = m_para->rightToLeft;
    for (int32_t i = 0; m_text.hasRightToLeft() && i < m_count; ++i) {
        m_isRightToLeft |= m_text[i].isText && IsHebrewOrArabic(m_text[i].cell.code);
    }
    if (m_isRightToLeft) resolveLevels();
    if (!m_isRightToLeft && m_para->align == ParaAlign::left) return;
    for (const Run& run : m_runs) alignRun(run, &run == &m_runs.back());
}

// ---- Alignment

void CLineComposer::alignRun(const Run& run, bool isLast) {
    int32_t contentEnd = run.to;
    while (contentEnd > run.from && isHanging(contentEnd - 1)) --contentEnd;
    int64_t content = 0, trailing = 0;
    for (int32_t i = run.from; i < run.to; ++i) (i < contentEnd ? content : trailing) += m_text[i].width;
    const int32_t slack = Bounded(run.segment.width() - content);

    ParaAlign align = m_para->align;
    if (m_para->rightToLeft && align >= ParaAlign::justify) align = ParaAlign::right;
    const bool endsText = isLast && (m_text[run.to - 1].isLineEnd() || !m_text.has(run.to));
    if (align > ParaAlign::justify || (align == ParaAlign::justify && !endsText)) {
        justify(run, contentEnd, slack, align != ParaAlign::distribute);
    }
    // The spaces at the end of a right-to-left line are on its left.
    const int32_t overhang = m_para->rightToLeft ? Bounded(trailing) : 0;
    placeRun(run, run.segment.start + getAlignmentShift(run, align, slack) - overhang);

    for (int32_t i = contentEnd; i < run.to && align != ParaAlign::left && slack >= 0; ++i) {
        m_text[i].x = std::min(m_text[i].x, run.segment.end);
    }
}

int32_t CLineComposer::getAlignmentShift(const Run& run, ParaAlign align, int32_t slack) {
    const int32_t shift = align == ParaAlign::right ? slack : align == ParaAlign::center ? slack / 2 : 0;
    if (shift >= 0 || m_frame->m_Fit.noWrap) return shift;
    // Text that is too long extends beyond the end of its line.
    if (m_para->rightToLeft && align == ParaAlign::right && !m_hasTable) return shift;
    // A picture alone in its line reaches into the indents.
    if (align == ParaAlign::center && isPictureAlone(run) && !m_hasTable && m_segments.size() == 1)
        return std::min(std::max(shift, FrameAxes(*m_frame).insetStart - run.segment.start), 0);
    // A table that is wider than the text reaches into the margins, but not off the page.
    const int32_t toPageEdge = -Bounded(m_frame->m_rcFrame.left) - run.segment.start;
    return m_hasTable && m_frame->m_nType == FrameType::body ? std::min(std::max(shift, toPageEdge), 0) : 0;
}

// There may be marks without width beside it, and spaces behind it.
bool CLineComposer::isPictureAlone(const Run& run) {
    int pictures = 0;
    for (int32_t i = run.from; i < run.to; ++i) {
        if (m_text[i].width == 0 || isHanging(i)) continue;
        if (!m_text[i].isInlineFrame()) return false;
        ++pictures;
    }
    return pictures == 1;
}

// Distributes the slack over the gaps, the remainder to the first ones. Text before a tab does not move.
void CLineComposer::justify(const Run& run, int32_t contentEnd, int32_t slack, bool atSpaces) {
    int32_t from = contentEnd;
    while (from > run.from && !m_text[from - 1].is('\t')) --from;
    auto isGap = [&](int32_t i) {
        const MeasuredChar& at = m_text[i];
        if (at.width == 0 || at.isLabel()) return false;
        return atSpaces ? at.is(' ') : !m_text[i + 1].joinsPrevious;
    };
    int32_t gaps = 0;
    for (int32_t i = from; i < contentEnd - 1; ++i) gaps += isGap(i);
    if (gaps == 0 || slack <= 0) return;
    for (int32_t i = from, gap = 0; i < contentEnd - 1; ++i) {
        if (isGap(i)) m_text[i].width += slack / gaps + (gap++ < slack % gaps ? 1 : 0);
    }
}

// ---- Directions

void CLineComposer::resolveLevels() {
    std::vector<BidiCharacter> line(m_count);
    int32_t labelEnd = 0;
    for (int32_t i = 0; i < m_count; ++i) {
        const MeasuredChar& at = m_text[i];
        if (!at.isText) continue;
        line[i] = BidiCharacter(at.cell.code);
        if (at.isGenerated) line[i].type = BidiType::number;
        if (at.isLabel())
            labelEnd = i + 1;
        else
            line[i].prefersRight = at.attr->rightToLeft;
    }
    // The label of a list item stands before its text, whatever the directions in that.
    const auto text = line.begin() + labelEnd;
    std::vector<uint8_t> levels = ResolveBidiLevels({line.begin(), text}, m_para->rightToLeft);
    const std::vector<uint8_t> behind = ResolveBidiLevels({text, line.end()}, m_para->rightToLeft);
    levels.insert(levels.end(), behind.begin(), behind.end());

    // The spaces at the end of each segment are behind its text, as those at the end of the line.
    bool isTrailing = true;
    for (int32_t i = m_count - 1; i >= 0; --i) {
        MeasuredChar& at = m_text[i];
        const bool endsSegment = i + 1 < m_count && at.segment != m_text[i + 1].segment;
        isTrailing = at.is('\t') || ((isTrailing || endsSegment) && isHanging(i));
        at.level = isTrailing ? m_para->rightToLeft : levels[i];
        if (at.level == 1 && at.isText && !at.isGenerated) at.shown = MirrorChar(at.shown);
    }
}

void CLineComposer::placeRun(const Run& run, int32_t x) {
    m_order.resize(run.to - run.from);
    std::iota(m_order.begin(), m_order.end(), run.from);
    if (m_isRightToLeft) OrderVisually(m_order, [this](int32_t index) { return m_text[index].level; });
    for (int32_t index : m_order) {
        m_text[index].x = x;
        x = Bounded(int64_t{x} + m_text[index].width);
    }
}

}  // namespace kx
