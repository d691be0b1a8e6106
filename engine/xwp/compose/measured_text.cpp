/*
 * Turns the cells of a paragraph into measured characters, only as far as a caller asks. After
 * `reset`, `measureCharacters` works forward one character at a time, while `read` fetches cells
 * from the line and from those that continue it. Shaping looks ahead, so more characters may be
 * read than measured, and one can already carry a shape that an earlier one gave it. Width
 * rounding, leading spaces and an open pair in vertical text carry over between characters, so
 * they are measured once and in order.
 */
#include "engine/xwp/compose/measured_text.h"

#include <utility>

#include "engine/common/text/characters.h"
#include "engine/common/text/composed_letters.h"
#include "engine/common/text/emoji.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/arabic_forms.h"
#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

bool MeasuredChar::isInlineFrame() const { return frame && frame->isInline(); }
bool MeasuredChar::isInlineTable() const { return isInlineFrame() && frame->getTable(); }

bool ContinuesLine(const CLine& line, const CLine& previous) {
    const CTextChar* last = previous.getLastChar();
    return !(last && IsLineEndChar(*last)) && !line.m_pSection && line.m_nNoteId == previous.m_nNoteId;
}

// ---- Reading

void MeasuredText::reset(const CLine& line, int32_t from) {
    m_frame = line.getFrame();
    m_para = &m_document.m_ParaAttrPool.get(line.m_nParaAttr);
    m_source = &line;
    m_sourceIndex = from;
    m_measured = 0;
    m_chars.clear();
    m_rounder = {};
    m_pairIsOpen = m_hasRightToLeft = false;
    const CLine* previous = line.m_bParaStart || from > 0 ? nullptr : line.getPrevLine();
    // Spaces that begin a wrapped line get no width. This does not apply at the start of a
    // paragraph, behind a soft break or when reading starts inside the line.
    m_inLeadingSpaces = previous && !previous->endsWithSoftBreak();
}

// Appends cells until the index is there or `m_source` becomes null, which happens after a line
// end or when no further line continues the text. Appending can move `m_chars`, so references to
// its elements do not survive a read further ahead.
bool MeasuredText::read(int32_t index) {
    while (index >= std::ssize(m_chars) && m_source) {
        const CTextChar* cell = m_source->getChar(m_sourceIndex++);
        if (!cell) {
            const CLine* next = m_source->getNextLine();
            m_source = next && ContinuesLine(*next, *m_source) ? next : nullptr;
            m_sourceIndex = 0;
            continue;
        }
        const bool looksSame = !m_chars.empty() && m_chars.back().cell.attrIndex == cell->attrIndex;
        const CCharAttr* attr = looksSame ? m_chars.back().attr : &m_document.getCharAttr(*cell);
        MeasuredChar& added = m_chars.emplace_back();
        added.attr = attr;
        added.cell = *cell;
        added.shown = cell->code;
        added.isText = IsPlainTextCharacter(*cell);
        added.isGenerated = IsFieldResultChar(*cell);
        // Hidden text is laid out like a mark.
        if (attr->hidden && added.isText && !added.isGenerated && !added.isLineEnd()) {
            // Without `isText`, `codeAt` gives 0 for it, so the characters beside it are not
            // shaped by its code.
            added.isText = false;
            added.shown = 0;
        }
        if (added.isLineEnd()) m_source = nullptr;
    }
    return index < std::ssize(m_chars);
}

int32_t MeasuredText::codeAt(int32_t index) {
    return index >= 0 && read(index) && m_chars[index].isText ? m_chars[index].cell.code : 0;
}

// ---- Measuring

bool MeasuredText::measureCharacters(int32_t upTo) {
    for (; m_measured <= upTo; ++m_measured) {
        if (!read(m_measured)) return false;
        MeasuredChar& at = m_chars[m_measured];
        m_inLeadingSpaces = m_inLeadingSpaces && at.is(' ');
        if (at.isText && !at.isGenerated) {
            measureTextChar(m_measured);
        } else {
            measureSpecialChar(at);
        }
    }
    return true;
}

// Spacing is a length in twips or a percentage of the advance, which must not include any spacing
// yet. If `letterSpacing` is 0, a space takes the paragraph's `spaceWidth` percentage and other
// characters get nothing.
int32_t MeasuredText::getSpacing(const MeasuredChar& at) const {
    const CCharAttr& attr = *at.attr;
    if (attr.spacingInTwips && attr.letterSpacing != 0) return attr.letterSpacing;
    const int32_t percent = attr.letterSpacing == 0 && at.is(' ') ? m_para->spaceWidth : attr.letterSpacing;
    return percent == 0 ? 0 : Bounded(ToInt(static_cast<double>(at.advance) * percent / 100 + 0.5));
}

void MeasuredText::measureTextChar(int32_t index) {
    const int32_t code = m_chars[index].cell.code;
    const bool needsNeighbours = code == ' ' || IsHighSurrogate(code);
    const int32_t before = needsNeighbours ? codeAt(index - 1) : 0,
                  after = needsNeighbours ? codeAt(index + 1) : 0;
    shape(index);

    // Taken only now, as `codeAt` and `shape` may append to `m_chars` and move its elements.
    MeasuredChar& at = m_chars[index];
    const CCharAttr& attr = *at.attr;
    // Only a paragraph mark or line break can be hidden here, as `read` clears `isText` on other
    // hidden text. It keeps height and advance 0.
    if (attr.hidden) return;
    at.height = code >= 0x100 || code <= ' ' ? attr.size : attr.size2;
    if (at.shown == 0 || m_inLeadingSpaces) return;
    if (ShowsCapitals(attr) && at.shown <= 0xFFFF)
        at.shown = ToCapitalLetter(static_cast<char16_t>(at.shown));
    const double width = needsNeighbours ? m_metrics.measureExactly(attr, code, before, after)
                                         : m_metrics.measureExactly(attr, at.shown);
    if (width == 0) return;
    at.advance = m_rounder.round(width);
    // Turning can swap height and advance, so it comes before the spacing, which may be a
    // percentage of the new advance.
    if (m_frame->m_bVerticalText || m_frame->m_nTextDirection != 0) turnForDirection(index);
    at.advance = std::max(at.advance + getSpacing(at), 0);
}

void MeasuredText::measureSpecialChar(MeasuredChar& mark) {
    if (mark.cell.getKind() == CharKind::anchor) {
        mark.frame = mark.cell.getAnchoredFrame(&m_document);
        if (!mark.isInlineFrame()) return;
        if (m_sizer) m_sizer(*mark.frame);
        const VxPoint extent = GetInlineExtent(*mark.frame);
        mark.advance = m_frame->m_bVerticalText ? extent.y : extent.x;
        mark.height = m_frame->m_bVerticalText ? extent.x : extent.y;
        return;
    }
    const std::u16string text = getGeneratedText(m_document, m_frame->m_pPage, mark.cell);
    if (text.empty()) return;
    CCharAttr attr = *mark.attr;
    if (noteMarkRaised(m_document, mark.cell)) attr.effects |= kSuperscript;
    mark.advance = m_metrics.measureWideText(attr, text);
    mark.advance = std::max(mark.advance + getSpacing(mark), 0);
    mark.height = attr.size2;
}

// ---- Scripts. Where two characters are drawn as one, the second stands for both.

void MeasuredText::shape(int32_t index) {
    const int32_t code = m_chars[index].cell.code, next = codeAt(index + 1);
    if (code >= 0x300) {
        const auto unitAt = [this](std::ptrdiff_t at) { return codeAt(static_cast<int32_t>(at)); };
        if (IsAttachedMark(code) || IsWithinEmoji(index, unitAt)) m_chars[index].joinsPrevious = true;
        if (IsDirectionMark(code)) m_chars[index].shown = 0;
        if (IsHebrewOrArabic(code)) m_hasRightToLeft = true;
        // An alef that its lam has already taken into a ligature has `joinsPrevious` set. Shaping
        // it again would overwrite what the lam has stored there.
        if (ScriptClass(code) == Script::arabic && !m_chars[index].joinsPrevious) shapeArabicChar(index);
    }
    if (!IsLetterPart(next)) return;
    const auto seen = static_cast<char16_t>(m_chars[index].shown);
    // If `e` and a following 0x0301 compose to 0xE9, the `e` is left with nothing to draw and no
    // advance, and the mark carries 0xE9 with its width. Shaping the mark then starts from 0xE9,
    // so a third part can still be added.
    if (char16_t composed = ComposeLetter(seen, static_cast<char16_t>(next))) {
        m_chars[index].shown = 0;
        m_chars[index + 1].shown = composed;
        m_chars[index + 1].joinsPrevious = true;
    }
}

// Vowel signs, and bookmarks and the like without a width.
bool MeasuredText::isWithinWord(int32_t index) {
    if (index < 0 || !read(index)) return false;
    const MeasuredChar& at = m_chars[index];
    if (at.isText) return IsAttachedMark(at.cell.code);
    const CFrame* frame = at.cell.getAnchoredFrame(&m_document);
    return frame ? !frame->isInline() : at.cell.getKind() != CharKind::note;
}

// Moves at least one step. The result may be -1 or past the end, where `codeAt` gives 0, so the
// letter is shaped as having no neighbour there.
int32_t MeasuredText::findArabicNeighbour(int32_t index, int32_t step) {
    do {
        index += step;
    } while (isWithinWord(index));
    return index;
}

void MeasuredText::shapeArabicChar(int32_t index) {
    constexpr char16_t kLam = 0x0644;
    const auto letter = static_cast<char16_t>(codeAt(index));
    const auto previous = static_cast<char16_t>(codeAt(findArabicNeighbour(index, -1)));
    const int32_t behind = findArabicNeighbour(index, 1);
    const auto next = static_cast<char16_t>(codeAt(behind));
    if (char16_t ligature = letter == kLam ? LamAlefLigature(next, ArabicJoinsBoth(previous)) : 0) {
        // With lam at 4 and alef at 5, the ligature is drawn at 5. With a vowel sign at 5 and alef
        // at 6, it is drawn at 4.
        m_chars[index].shown = m_chars[behind].shown = 0;
        m_chars[behind].joinsPrevious = true;
        // The vowel signs of the lam are drawn at the end of the ligature, so this comes before them.
        m_chars[behind == index + 1 ? behind : index].shown = ligature;
    } else {
        m_chars[index].shown = ArabicContextForm(letter, previous, next);
    }
}

// ---- Vertical text, where an upright character advances by its height

void MeasuredText::turnForDirection(int32_t index) {
    MeasuredChar& at = m_chars[index];
    const CCharAttr& attr = *at.attr;
    const int32_t code = at.cell.code;
    const uint8_t direction = m_frame->m_nTextDirection;
    // An advance of 120 and a height of 240 become an advance of 240 and a height of 120. With a
    // script effect the new advance is only 120.
    auto standUpright = [&] {
        at.height = std::exchange(at.advance, attr.effects & kScript ? at.height / 2 : at.height);
    };
    const bool isUpright = IsUprightInMode(direction, code);
    const bool isStacked = direction == kStacked || direction == kStackedFromLeft;
    if (!m_frame->m_bVerticalText || code == '\f') {
        if (isUpright && code != '\f') standUpright();
        return;
    }

    // Two paired characters stand side by side in one row. The first takes the advance and leaves
    // the pair open; the second adds the first one's width to its own height and advances by 0.
    // Reading the flag clears it, so a third one starts a new pair.
    const bool closesPair = std::exchange(m_pairIsOpen, false) && IsPairedInVertical(code, attr);
    if (code == ' ' && isStacked) {
        at.advance = at.height /= 2;
    } else if (attr.noAdvance) {
        at.advance = 0;
    } else if (IsPairedInVertical(code, attr)) {
        standUpright();
        m_pairIsOpen = !closesPair;
        if (!closesPair) return;
        MeasuredChar& first = m_chars[index - 1];
        at.height += first.height;
        at.joinsPrevious = true;
        at.advance = 0;
    } else if (!attr.sideways) {
        if (isUpright && !m_document.m_bCompatLayout) at.shown = VerticalPunctuation(code, codeAt(index - 1));
        if (isStacked || (isUpright && !IsSidewaysInVertical(code, false))) standUpright();
    }
}

}  // namespace kx
