/*
 * Turns a page into the number it shows and draws that number above or below the page's text. The
 * lookup goes from the page to the record covering its stretch, and the number counts on from that
 * record's first one. Drawing asks for the number first and reads the record only when there is
 * one, then builds the font, side and box from the record's fields.
 */
#include "engine/xwp/text/page_number.h"

#include <algorithm>

#include "engine/image/font/text_measure.h"
#include "engine/paint/text_box.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/page.h"

namespace kx {

PageNumberRecord* CPageNumberTable::getRecord(int32_t index) {
    return index >= 0 && index < getCount() ? &m_Records[index] : nullptr;
}

// The page is compared by subtraction, so that the sum of a large firstPage and pageCount is never
// formed. A record without pages ends the search even if later ones would match.
const PageNumberRecord* CPageNumberTable::findRecord(int32_t page) const {
    for (const PageNumberRecord& record : m_Records) {
        if (record.firstPage < 1 || record.pageCount == 0) break;
        if (page >= record.firstPage && page - record.firstPage < record.pageCount) return &record;
    }
    return m_Records.empty() ? nullptr : m_Records.data();
}

// A page in no record counts on from the first one: with firstPage 1 and firstNumber 5, page 10
// gives 5 + 9 = 14. Pages before that record's firstPage get 0.
int32_t CPageNumberTable::getPageNumber(int32_t page) const {
    const PageNumberRecord* record = page > 0 ? findRecord(page) : nullptr;
    if (!record || record->firstPage < 1 || page < record->firstPage || record->firstNumber < 1) return 0;
    // Added as doubles, since a large firstNumber plus the offset could overflow 32 bits.
    return ToInt(static_cast<double>(record->firstNumber) + (page - record->firstPage));
}

// Goes by the page's place in the document, not by the number shown. In odd-even mode with
// m_bOddIsRight off, page 2 is a right-hand page and page 3 is not.
bool CPageNumberTable::isOddSide(int32_t page) const {
    const bool isOdd = page % 2 != 0;
    return m_bOddEvenMode ? isOdd == m_bOddIsRight : isOdd;
}

RefString FormatPageNumberText(const PageNumberRecord& record, int32_t number) {
    if (number < 1) return {};
    RefString text = FormatNumber(number, record.format);
    return record.dashed ? "- " + text + " -" : text;
}

// ---- On the page

namespace {

using Horizontal = PageNumberRecord::Horizontal;

TextBoxStyle::Horizontal SideOf(Horizontal place, bool isRightHandPage) {
    switch (place) {
        case Horizontal::center:
            return TextBoxStyle::Horizontal::centre;
        case Horizontal::right:
            return TextBoxStyle::Horizontal::right;
        case Horizontal::outside:
            // Outside and inside become plain right or left, so the recursion is one call deep.
            return SideOf(isRightHandPage ? Horizontal::right : Horizontal::left, isRightHandPage);
        case Horizontal::inside:
            return SideOf(isRightHandPage ? Horizontal::left : Horizontal::right, isRightHandPage);
        default:
            return TextBoxStyle::Horizontal::left;
    }
}

// In pixels, at least kLeast.
int32_t ToView(int32_t twips, const CDrawParams& view) {
    static constexpr int32_t kLeast = 4;
    return std::max(TwipsToPixels(twips, view.dpiY, view.zoom), kLeast);
}

int32_t SizeOf(const PageNumberRecord& record) {
    // A size of zero or less falls back to the default of 200 twips.
    return record.fontSize > 0 ? record.fontSize : PageNumberRecord().fontSize;
}

CTextMeasure FontOf(const PageNumberRecord& record, const CDrawParams& view) {
    CTextMeasure font;
    font.setFont(ToView(SizeOf(record), view), record.effects & kBold, record.effects & kUnderline,
                 record.effects & kStrikeThrough, record.effects & kItalic, kNoShadow, 0,
                 record.effects & kOutline);
    font.setFaceName(record.faceName.view());
    font.setColor(record.textColor);
    return font;
}

// Between the text's left and right margin, above or below it.
VxRect BoxOf(const PageNumberRecord& record, const VxRect& text, const CDrawParams& view) {
    static constexpr int32_t kAroundText = 40;
    const int32_t height = ToView(SizeOf(record) + kAroundText, view);
    const int32_t distance = ToView(record.distance, view);
    VxRect box = view.toView(text);
    // The text's bottom must be read here, before the box's own bottom replaces it.
    box.top = record.vertical == PageNumberRecord::Vertical::belowText ? box.bottom + distance
                                                                       : box.top - distance - height;
    box.bottom = box.top + height;
    return box;
}

}  // namespace

void DrawPageNumber(const CPage& page, const FrameDrawing& drawing) {
    const CWpDocument* document = page.getDocument();
    if (!document || document->m_bContinuousView) return;
    const CPageNumberTable& numbering = *document->m_PageNumbering;
    const int32_t number = numbering.getPageNumber(page.m_nPageNumber);
    if (number == 0) return;
    // Cannot be null here: a number other than 0 means that the same lookup found a record.
    const PageNumberRecord& record = *numbering.findRecord(page.m_nPageNumber);
    if (record.pageCount == 0) return;  // the document shows no page numbers

    CTextMeasure font = FontOf(record, drawing.view);
    TextBoxStyle style;
    style.horizontal = SideOf(record.horizontal, numbering.isOddSide(page.m_nPageNumber));
    style.vertical = TextBoxStyle::Vertical::centre;
    style.lineHeight = font.getLineHeight();
    drawTextBox(drawing.painter, font, BoxOf(record, page.getBodyRect(), drawing.view), style,
                FormatPageNumberText(record, number).view());
}

}  // namespace kx
