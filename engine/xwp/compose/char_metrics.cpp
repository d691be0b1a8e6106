/*
 * Computes the room that characters and inline frames take in a line. Widths come from the font as
 * fractions of its size, are multiplied by the size and the width scale of the attribute, and are
 * rounded last. getCharAdvance is the way in for a cell: it separates frames, generated text such
 * as dates and page numbers, hidden text and plain characters, and measureExactly gives the
 * widths. A CharMetrics object keeps the fonts it has set up, so it pays to use one for many
 * characters.
 */
#include "engine/xwp/compose/char_metrics.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/font_heights.h"
#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/char_edit.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/text/date_field.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/page_number.h"

namespace kx {

namespace {

constexpr int32_t kReferenceSize = 200;  // pixels, for every font; the size of the width tables
constexpr int32_t kSmallestSize = 20;
constexpr int32_t kFormFeedWidth = 100000;  // wider than any line

int32_t DrawnSize(const CWpDocument& document, const CCharAttr& attr, int32_t size) {
    // The lower limit applies before the reduction, so superscript can still be smaller than
    // kSmallestSize: a size of 12 becomes 20, and then 10 where the script size is half.
    size = std::max(size, kSmallestSize);
    return attr.effects & kScript ? getScriptSize(document, size) : size;
}

bool HasNoWidth(int32_t code) {
    // The combining marks begin at 0x300, so codes below that are spared the slower tests.
    if (code < 0x300)
        return code == '\t' || code == kParagraphMark || code == kLineBreak || code == kSoftHyphen;
    return IsAttachedMark(code) || IsInvisible(code);
}

// Two Korean fonts have narrow spaces.
int32_t SpacePercentOf(const FontRecord* font) {
    const std::u16string_view name = font ? font->faceName.view() : u"";
    return name == u"서울도시" ? 81 : name == u"-윤명조130" ? 77 : 100;
}

}  // namespace

// A size of 200 gives 133 on slides, 116 in the compatible layout and 100 otherwise.
int32_t getScriptSize(const CWpDocument& document, int32_t size) {
    if (document.m_bSlideText) return size * 2 / 3;
    return document.m_bCompatLayout ? size * 58 / 100 : size / 2;
}

// ---- Generated text

int32_t getDisplayPageNumber(const CPage& page) {
    const CWpDocument* document = page.getDocument();
    // The sources are asked in order of precedence: the plain number while a master is edited,
    // then the numbering of slides, a number set for this page, and the numbering of the document.
    // If that gives nothing above 0, the plain number is used.
    if (!document || document->m_bMasterEditing) return page.m_nPageNumber;
    // If the first slide has the number 5, the third shows 5 + 2 = 7.
    if (const SlideSource* slides = GetSlideSource(*document))
        return WrapAdd(slides->firstSlideNumber, page.m_nPageNumber - 1);
    if (page.m_Flow.shownNumber) return *page.m_Flow.shownNumber;
    const int32_t number = document->m_PageNumbering->getPageNumber(page.m_nPageNumber);
    return number > 0 ? number : page.m_nPageNumber;
}

std::u16string formatPageNumberField(const CWpDocument& document, const CPage* page, int32_t code) {
    // A master stands for many pages, so it has a sign in place of a number.
    if (document.m_bMasterEditing) return u"#";
    int32_t number = page ? getDisplayPageNumber(*page) : 1;
    NumberFormat format =
        page && page->m_pSection ? page->m_pSection->pageNumberFormat : NumberFormat::decimal;
    if (code == kPageLowerRoman) format = NumberFormat::lowerRoman;
    if (code == kPageUpperRoman) format = NumberFormat::upperRoman;
    if (code == kPageCount) number = document.m_PageNumbering->m_nShownCount;
    // Comes last so that it overrules the format of the section. The count of pages is decimal in
    // any section, and numbers below 1 have no Roman form.
    if (code == kPageCount || number < 1) format = NumberFormat::decimal;
    return std::u16string(FormatNumber(number, format).view());
}

std::u16string getGeneratedText(const CWpDocument& document, const CPage* page, const CTextChar& cell) {
    const CCharAttr& attr = document.getCharAttr(cell);
    const uint8_t subKind = cell.getSubKind();
    if (cell.getKind() == CharKind::note && subKind != 0) {
        if (attr.hidden) return {};
        return std::u16string(formatNoteNumber(document, cell.code, subKind, page).view());
    }
    if (cell.getKind() != CharKind::text) return {};
    if (subKind & kDateText) {
        // The attribute may hold a number beyond the last language, which is limited to that one.
        const auto language =
            std::min(static_cast<DateLanguage>(attr.dateLanguage), DateLanguage::koreanWithHanja);
        return std::u16string(FormatCurrentDate(attr.dateFormat, language).view());
    }
    return subKind & kPageNumberText ? formatPageNumberField(document, page, cell.code) : u"";
}

// ---- Widths

int32_t WidthRounder::round(double width) {
    // The rest that rounding leaves is carried to the next width, so that errors do not add up
    // over a line. Three widths of 10.4 give 10, 11 and 10: their sum of 31 is within half a unit
    // of 31.2, where rounding each alone would give 30.
    m_rest += width;
    const double whole = std::floor(m_rest + 0.5);
    m_rest -= whole;
    return Bounded(ToInt(whole));
}

const CTextMeasure& CharMetrics::fontOf(int32_t fontId, uint16_t effects) {
    const FontKey key(fontId, effects & kBold, effects & kItalic);
    // Neighbouring characters mostly share a font, which saves the lookup. m_lastFont points into
    // m_fonts, so that container must not move its entries when others are added.
    if (m_lastFont && key == m_lastKey) return *m_lastFont;
    auto [entry, isNew] = m_fonts.try_emplace(key);
    CTextMeasure& font = entry->second;
    if (isNew) {
        font.setSize(kReferenceSize);
        font.setBold(effects & kBold);
        font.setItalic(effects & kItalic);
        if (const FontRecord* face = m_document.m_FontTable->getFont(fontId))
            font.setFaceName(face->faceName.view(), face->look());
    }
    m_lastKey = key;
    return *(m_lastFont = &font);
}

// Kept for each Latin font as fractions of the size, and multiplied by the size of the attribute
// on return. The descent is measured without bold or italic, and what it leaves of the font's line
// height is the part above the baseline.
CharMetrics::Reach CharMetrics::getReach(const CCharAttr& attr) {
    auto [entry, isNew] = m_reaches.try_emplace(attr.fontIdLatin);
    Reach& reach = entry->second;
    if (isNew) {
        const FontRecord* face = m_document.m_FontTable->getFont(attr.fontIdLatin);
        const int32_t number = FontNameToNumber(face ? face->faceName.view() : u"", kLatinFontClass);
        reach.below = static_cast<double>(fontOf(attr.fontIdLatin, 0).getDescent()) / kReferenceSize;
        reach.above = FontLineHeightPercent(number) / 100 - reach.below;
    }
    return {reach.above * attr.size2, reach.below * attr.size2};
}

double CharMetrics::measureExactly(const CCharAttr& attr, int32_t code) {
    if (HasNoWidth(code)) return 0;
    if (code == '\f') return kFormFeedWidth;
    // East Asian characters take their own font and also their own size, `size` instead of
    // `size2`; the two have to be chosen together.
    const bool isEastAsian = code >= 0x100 && UsesEastAsianFont(code);
    const CTextMeasure& font = fontOf(isEastAsian ? attr.fontIdFar : attr.fontIdLatin, attr.effects);
    const double width = font.getExactWidth(code == kNoBreakSpace ? U' ' : static_cast<char32_t>(code));
    // A character without a width in the font takes half of its size, and a width scale of 0 means
    // 100. At a size of 200 and a scale of 90 that is 0.5 * 200 * 90 / 100 = 90.
    return (width > 0 ? width : 0.5) * DrawnSize(m_document, attr, isEastAsian ? attr.size : attr.size2) *
           (attr.widthScale ? attr.widthScale : 100) / 100;
}

double CharMetrics::measureExactly(const CCharAttr& attr, int32_t code, int32_t before, int32_t after) {
    // The whole width of a pair is counted at its first half; the second has none
    // (IsAttachedMark).
    if (IsHighSurrogate(code)) return measureExactly(attr, JoinSurrogates(code, after));
    auto isHangulOrHan = [](int32_t at) { return IsHangul(at) || IsIdeograph(at); };
    // Beside Hangul or Han a space is half as wide as the East Asian size, not as wide as the
    // Latin font has it. At a size of 200 and a scale of 100 that is 100, or 81 in the font with
    // 81 percent.
    const bool isWideSpace = code == ' ' && !m_document.m_bCompatLayout && !m_document.m_bSlideText &&
                             (isHangulOrHan(before) || isHangulOrHan(after));
    if (!isWideSpace) return measureExactly(attr, code);
    const int32_t width = ScaleByPercent(DrawnSize(m_document, attr, attr.size) / 2, attr.widthScale);
    return ScaleByPercent(width, SpacePercentOf(m_document.m_FontTable->getFont(attr.fontIdFar)));
}

int32_t CharMetrics::measureChar(const CCharAttr& attr, int32_t code) {
    return WidthRounder().round(measureExactly(attr, code));
}

int32_t CharMetrics::measureWideText(const CCharAttr& attr, std::u16string_view text) {
    double width = 0;
    // Summed before rounding, so that the whole text is off by half a unit at most.
    for (size_t i = 0; i < text.size(); ++i) width += measureExactly(attr, CharacterAt(text, i));
    return WidthRounder().round(width);
}

int32_t CharMetrics::getCharAdvance(const CPage* page, const CTextCharArray& cells, int32_t index,
                                    bool vertical) {
    const CTextChar* cell = cells.getAt(index);
    if (!cell) return 0;
    if (const CFrame* frame = cell->getAnchoredFrame(&m_document)) {
        // A frame that is not inline takes no room in the line.
        const VxPoint extent = frame->isInline() ? GetInlineExtent(*frame) : VxPoint();
        return vertical ? extent.y : extent.x;
    }
    // A copy, since the mark of a note may be raised for measuring without a change to the stored
    // attribute.
    CCharAttr attr = m_document.getCharAttr(*cell);
    if (noteMarkRaised(m_document, *cell)) attr.effects |= kSuperscript;
    const std::u16string generated = getGeneratedText(m_document, page, *cell);
    // A cell that is neither text nor a frame and generates nothing measures an empty text here,
    // which gives 0.
    if (!generated.empty() || !IsPlainTextCharacter(*cell)) return measureWideText(attr, generated);
    if (attr.hidden) return 0;
    // The width has to be that of the capital which is drawn, not of the small letter in the cell.
    const int32_t shown =
        ShowsCapitals(attr) ? ToCapitalLetter(static_cast<char16_t>(cell->code)) : cell->code;
    // The rounder is new for each call and carries no rest, so a sum of these advances can differ
    // from widths rounded one after the other by a single rounder.
    return WidthRounder().round(
        measureExactly(attr, shown, cells.getCodeBefore(index), cells.getCodeAfter(index)));
}

VxPoint GetInlineExtent(const CFrame& frame) {
    const CWpDocument* document = frame.getOwnerDocument();
    const FrameExtent extent = document && document->m_bCompatLayout ? FrameExtent::withDistancesAndLine
                                                                     : FrameExtent::withDistances;
    // Negative lengths count as 0, so a frame cannot pull the text behind it back. When it is
    // turned, the box around it counts: 200 by 100 becomes 100 by 200 after a quarter turn.
    VxRect box{0, 0, std::max(Bounded(frame.getWidth(extent)), 0),
               std::max(Bounded(frame.getHeight(extent)), 0)};
    if (const int32_t angle = getAngleInText(frame); angle != 0) box = GetRotatedBounds(box, angle);
    return {box.right - box.left, box.bottom - box.top};
}

int32_t getCharAdvanceAt(const CWpDocument& document, const CLine& line, int32_t index) {
    const bool vertical = line.getFrame() && line.getFrame()->m_bVerticalText;
    return CharMetrics(document).getCharAdvance(line.getPage(), line.m_Chars, index, vertical);
}

int32_t getCharHeight(const CWpDocument& document, const CLine& line, int32_t index) {
    const CTextChar* cell = line.getChar(index);
    if (!cell) return 0;
    if (const CFrame* frame = cell->getAnchoredFrame(&document)) {
        return frame->isInline() ? GetInlineExtent(*frame).y : 0;
    }
    const CCharAttr& attr = document.getCharAttr(*cell);
    // This is the nominal size, not reduced for superscript or subscript. The code alone chooses
    // between the two sizes here, whereas measureExactly also asks whether the character uses the
    // East Asian font.
    return !IsPlainTextCharacter(*cell) ? 0 : cell->code >= 0x100 ? attr.size : attr.size2;
}

}  // namespace kx
