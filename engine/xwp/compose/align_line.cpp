// Where the characters of a filled line are in the end: the paragraph's alignment, and the order in which
// text of mixed directions is seen.
#include <algorithm>
#include <numeric>

#include "engine/common/text/characters.h"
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
    if (shift >= 0 || m_frame->m_bNoWrap) return shift;
    // Text that is too long goes on beyond the end of its line.
    if (m_para->rightToLeft && align == ParaAlign::right && !m_hasTable) return shift;
    // A table that is wider than the text reaches into the margins, but not off the page.
    const int32_t toPageEdge = -Bounded(m_frame->m_rcFrame.left) - run.segment.start;
    return m_hasTable && m_frame->m_nType == FrameType::body ? std::min(std::max(shift, toPageEdge), 0) : 0;
}

// Shares the slack out; the first gaps take what is left over. Text before a tab stays at its stop.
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

// ---- Directions: the implicit rules of the Unicode bidirectional algorithm (UAX #9), for one line

namespace {

enum class Direction : uint8_t { neutral, left, right, number };

bool IsDigit(int32_t code) { return IsAsciiDigit(code) || (code >= 0x0660 && code <= 0x066D); }

Direction DirectionOf(const MeasuredChar& at) {
    constexpr int32_t kLeftToRightMark = 0x200E, kRightToLeftMark = 0x200F;
    const int32_t code = at.cell.code;
    if (!at.isText) return Direction::neutral;
    if (at.isGenerated || IsDigit(code)) return Direction::number;
    if (IsHebrewOrArabic(code) || IsHebrewOrArabicForm(code) || code == kRightToLeftMark)
        return Direction::right;
    if (code == kLeftToRightMark || (code >= ' ' && !IsNeutralPunct(code))) return Direction::left;
    return at.attr->rightToLeft ? Direction::right : Direction::neutral;
}

// Signs of money and the like go with a number that they touch, but not in Arabic.
void JoinNumberTerminators(MeasuredText& text, std::vector<Direction>& directions) {
    const auto count = static_cast<int32_t>(directions.size());
    std::vector<bool> joins(count);
    bool isArabic = false;
    for (int32_t i = 0; i < count; ++i) {
        const int32_t code = text[i].cell.code;
        if (directions[i] == Direction::left || ScriptClass(code) == Script::hebrew) isArabic = false;
        if (ScriptClass(code) == Script::arabic) isArabic = true;
        joins[i] = !isArabic && text[i].isText && IsNumberTerminator(code);
    }
    for (int32_t i = 1; i < count; ++i) {
        if (joins[i] && directions[i - 1] == Direction::number) directions[i] = Direction::number;
    }
    for (int32_t i = count - 2; i >= 0; --i) {
        if (joins[i] && directions[i + 1] == Direction::number) directions[i] = Direction::number;
    }
}

// Marks go with their letter, separators with the digits around them, and numbers with left-to-right text.
std::vector<Direction> ResolveWeak(MeasuredText& text, int32_t count, Direction base) {
    std::vector<Direction> directions(count);
    for (int32_t i = 0; i < count; ++i) {
        const MeasuredChar& at = text[i];
        directions[i] = DirectionOf(at);
        const bool followsDigit = i > 0 && DirectionOf(text[i - 1]) == Direction::number;
        const bool precedesDigit = i + 1 < count && DirectionOf(text[i + 1]) == Direction::number;
        if (followsDigit && at.isText && IsNumberSeparator(at.cell.code) && (precedesDigit || at.is('%'))) {
            directions[i] = Direction::number;
        }
        if (at.joinsPrevious && i > 0) directions[i] = directions[i - 1];
    }
    JoinNumberTerminators(text, directions);

    Direction strong = base;
    for (Direction& direction : directions) {
        if (direction == Direction::left || direction == Direction::right) strong = direction;
        if (direction == Direction::number && strong == Direction::left) direction = strong;
    }
    return directions;
}

// Between text of one direction, neutral characters take that, elsewhere the paragraph's.
void ResolveNeutral(std::vector<Direction>& directions, Direction base) {
    auto sideOf = [](Direction at) { return at == Direction::number ? Direction::right : at; };
    for (auto from = directions.begin(); from != directions.end();) {
        auto to = std::find_if(from, directions.end(), [](Direction at) { return at != Direction::neutral; });
        const Direction before = from == directions.begin() ? base : sideOf(from[-1]);
        const Direction after = to == directions.end() ? base : sideOf(*to);
        std::fill(from, to, before == after ? before : base);
        from = std::find(to, directions.end(), Direction::neutral);
    }
}

}  // namespace

void CLineComposer::resolveLevels() {
    const uint8_t baseLevel = m_para->rightToLeft ? 1 : 0;
    const Direction base = m_para->rightToLeft ? Direction::right : Direction::left;
    std::vector<Direction> directions = ResolveWeak(m_text, m_count, base);
    ResolveNeutral(directions, base);

    bool isTrailing = true;
    for (int32_t i = m_count - 1; i >= 0; --i) {
        MeasuredChar& at = m_text[i];
        isTrailing = at.is('\t') || (isTrailing && isHanging(i));
        const Direction direction = isTrailing ? base : directions[i];
        at.level = direction == base ? baseLevel : direction == Direction::right ? 1 : 2;
        if (at.level == 1 && at.isText && !at.isGenerated) at.shown = MirrorBracket(at.shown);
    }
}

void CLineComposer::placeRun(const Run& run, int32_t x) {
    m_order.resize(run.to - run.from);
    std::iota(m_order.begin(), m_order.end(), run.from);
    for (int level = m_isRightToLeft ? 2 : 0; level > 0; --level) {
        auto isReversed = [&](int32_t index) { return m_text[index].level >= level; };
        for (auto from = m_order.begin();
             (from = std::find_if(from, m_order.end(), isReversed)) != m_order.end();) {
            const auto to = std::find_if_not(from, m_order.end(), isReversed);
            std::reverse(from, to);
            from = to;
        }
    }
    for (int32_t index : m_order) {
        m_text[index].x = x;
        x = Bounded(int64_t{x} + m_text[index].width);
    }
}

}  // namespace kx
