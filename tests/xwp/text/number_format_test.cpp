// Numbers as text, on list labels, pages and notes.

#include "engine/xwp/text/number_format.h"

#include <gtest/gtest.h>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/paint/raster_painter.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/page_number.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Checks numbers as text, from the bare conversion to the drawn page. A table of cases feeds
// FormatNumber, page numbers are worked out from section records, and notes add the start number,
// prefix and suffix of their settings. For placement, a page number is painted into a small bitmap
// and found again by its pixels, so those checks need no knowledge of fonts or exact positions.
TEST(NumberFormats, GiveTheirText) {
    using enum NumberFormat;
    struct Case {
        int32_t number;
        NumberFormat format;
        std::u16string_view text;
    };
    // The edges matter most. Some formats start over when their signs run out: 27 in upperLetter
    // is A again, and 16 in circled is the sign for 1. The plural letter formats repeat the letter
    // instead: 54 is two rounds of 26 and 2 more, so b three times. Roman numbers stop at 3999,
    // and zero stays a digit there but gives no letter.
    const Case cases[] = {
        {-7, decimal, u"-7"},
        {1999, upperRoman, u"MCMXCIX"},
        {4000, upperRoman, u"MMMCMXCIX"},
        {0, upperRoman, u"0"},
        {48, lowerRoman, u"xlviii"},
        {26, upperLetter, u"Z"},
        {27, upperLetter, u"A"},
        {0, upperLetter, u""},
        {26, upperLetters, u"Z"},
        {27, upperLetters, u"AA"},
        {54, lowerLetters, u"bbb"},
        {0, lowerLetters, u""},
        {14, hangulSyllable, u"\uD558"},
        {15, hangulSyllable, u"\uAC00"},
        {19, lastDigit, u"9"},
        {20, lastDigit, u"0"},
        {16, circled, u"\u2460"},
        {3, hangulConsonant, u"\u3137"},
        {3, heavenlyStem, u"丙"},
        {29, lowerCyrillic, u"а"},
        {10, ideograph, u"十"},
        {21, ideograph, u"二十一"},
        {1010, ideograph, u"一千零一十"},
        {12, wideDigits, u"１２"},
        {5, inDashes, u"- 5 -"},
        {22, ordinal, u"22nd"},
        {112, ordinal, u"112th"},
        {1342, cardinalWords, u"One thousand three hundred forty-two"},
        {20, ordinalWords, u"Twentieth"},
        {112, ordinalWords, u"One hundred twelfth"},
        {3, none, u""},
        {3, static_cast<NumberFormat>(9), u""},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(FormatNumber(c.number, c.format), c.text) << c.number << " " << int(c.format);
    }
}

TEST(PageNumbers, CountFromTheFirstPageOfEachSection) {
    CPageNumberTable table;
    EXPECT_EQ(table.getPageNumber(0), 0);
    EXPECT_EQ(table.getPageNumber(7), 7);
    *table.getRecord(0) = {.firstPage = 1, .pageCount = 2};
    table.addRecord({.firstPage = 3, .pageCount = 4, .firstNumber = 10});
    table.addRecord({.firstPage = 7, .pageCount = 2, .firstNumber = 0});
    EXPECT_EQ(table.getPageNumber(2), 2);
    // Page 5 is the third page of the section that starts on page 3 with number 10: 10 + 5 - 3 =
    // 12.
    EXPECT_EQ(table.getPageNumber(5), 12);
    // A first number of 0 turns numbering off for the section; it doesn't count up from 0, or page
    // 8 would be 1.
    EXPECT_EQ(table.getPageNumber(8), 0);
    // No record reaches page 9, so it falls back to its own position.
    EXPECT_EQ(table.getPageNumber(9), 9);

    EXPECT_EQ(FormatPageNumberText({.dashed = true}, 7), "- 7 -");
    EXPECT_EQ(FormatPageNumberText({.dashed = true}, 0), "");
}

// The middle of what is drawn on a page, in percent of its size.
VxPoint FindInk(const CPage& page) {
    constexpr int32_t kWidth = 200;
    constexpr int32_t kHeight = 280;
    EngineBitmap bitmap;
    bitmap.create(kWidth, kHeight);
    bitmap.fill(0xFFFFFF);
    RasterPainter painter;
    painter.attachBitmap(&bitmap);
    // Page sizes are in 1/1440 inch. A page 14400 wide would give 20 dpi, which makes its width
    // fill the 200 pixels.
    const int32_t dpi = kWidth * 1440 / page.m_Size.width;
    DrawPageNumber(page, {painter, {dpi, dpi, 100, {}, {}}});
    VxRect ink;
    for (int32_t y = 0; y < kHeight; ++y) {
        for (int32_t x = 0; x < kWidth; ++x) {
            // White has all bits set in a 16-bit pixel too, so whatever differs was drawn.
            if (bitmap.pixels()->row16(y)[x] != 0xFFFF)
                ink.isEmpty() ? ink.set(x, y, x, y) : ink.unite({x, y, x, y});
        }
    }
    // No percentage can be negative, so -1 stands clearly for an empty page.
    if (ink.isEmpty()) return {-1, -1};
    return {ink.center().x * 100 / kWidth, ink.center().y * 100 / kHeight};
}

TEST(PageNumbers, StandBesideTheText) {
    TextDocument document;
    document.addPage();
    const CPage& page = *document.m_Pages.getPage(1);
    PageNumberRecord& record = *document.m_PageNumbering->getRecord(0);
    EXPECT_EQ(FindInk(page).x, -1);  // nobody has asked for them
    // The record is changed in place, so each later drawing sees the new settings without another
    // call.
    record.pageCount = 1;
    const VxPoint centre = FindInk(page);
    EXPECT_NEAR(centre.x, 50, 2);
    EXPECT_GT(centre.y, 80);
    record.vertical = PageNumberRecord::Vertical::aboveText;
    record.horizontal = PageNumberRecord::Horizontal::inside;
    const VxPoint inside = FindInk(page);
    // On page 1 the inside is the left edge.
    EXPECT_LT(inside.x, 30);
    EXPECT_LT(inside.y, 20);
    record.firstNumber = 0;
    EXPECT_EQ(FindInk(page), VxPoint(-1, -1));
}

TEST(NoteNumbers, CountFromTheSettingsOfTheirKind) {
    TextDocument document;
    document.m_FootnoteSettings = {.startNumber = 5, .prefix = "(", .suffix = ")"};
    document.m_EndnoteSettings.numberFormat = static_cast<uint8_t>(NumberFormat::circled);
    // The second note counts from 5, so it is 5 + 2 - 1 = 6.
    EXPECT_EQ(formatNoteNumber(document, 2, kFootnoteRef), "(6)");
    EXPECT_EQ(formatNoteNumber(document, 2, kEndnoteNumber), u"\u2461)");
}

}  // namespace
}  // namespace kx
