/*
 * Paints small documents built in memory and judges the result by where each colour landed.
 * Letters, borders, shading and shapes get colours of their own, so the bounds of one colour tell
 * where one element was drawn, and these are compared with layout rectangles or with the bounds of
 * another colour. Positions are in twips and painting is at 144 dpi, so one pixel is 10 twips and
 * tolerances of 10 to 80 mean one to eight pixels. Layout values such as baselines and character
 * rectangles are read after the painting they are compared with. A colour that is nowhere on the
 * page is expected to give bounds at zero, which several tests use to show that something is
 * hidden.
 */
#include <gtest/gtest.h>

#include "engine/paint/raster_painter.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/layout/caret_geometry.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "tests/xwp/painted_document.h"

namespace kx {
namespace {

using Page = PaintedDocument;

// Both sizes are set alike; a test that enlarges a letter has to change the two together, as the
// one with large and small letters does.
CCharAttr Letters(uint16_t effects = 0, uint32_t color = Page::kRed) {
    return {.size = 400, .size2 = 400, .effects = effects, .textColor = color};
}

// Of one paragraph, in twips from the start of its baseline.
VxRect InkOf(std::u16string_view text, const CCharAttr& letters, uint32_t color = Page::kRed) {
    // The page lives only for this call, so results of several calls can be compared without one
    // paragraph pushing another down. Taking off the left margin of 200 and the top margin plus
    // the baseline makes ink above the baseline negative and ink below it positive.
    Page document;
    const CLine& line = document.addParagraph(text, letters);
    VxRect ink = BoundsOfColor(document.paint(), color);
    return ink.offsetBy(-200, -200 - line.m_nBaseline);
}

TEST(TextPainting, LettersStandWhereTheLayoutHasThem) {
    for (ParaAlign align : {ParaAlign::left, ParaAlign::center, ParaAlign::right, ParaAlign::justifyAll}) {
        Page document;
        CParaAttr format;
        format.align = align;
        CLine& line = document.addParagraph(u"HH HH\tHH HH", Letters(), format);
        // Index 6 is the first H after the tab (two letters, a space, two letters, the tab at 5).
        // Its place therefore depends on both the tab and the alignment, and its own colour lets
        // it be measured apart from its neighbours.
        line.getChar(6)->attrIndex = document.m_CharAttrPool.findOrAdd(Letters(0, Page::kBlue));
        const VxRect ink = BoundsOfColor(document.paint(), Page::kBlue);
        const VxRect cell = *getCharRangeRect(document, line, 6, 7);
        EXPECT_NEAR(ink.left, cell.left, 40);
        EXPECT_LE(ink.right, cell.right + 10);
        EXPECT_GE(ink.top, cell.top);
        EXPECT_LE(ink.bottom, cell.bottom);
    }
}

TEST(TextPainting, SmallLettersBesideLargeOnesAreAlignedAsTheParagraphSays) {
    // Gives the ink of the small red letter first and of the large blue one second. The blue one
    // is three times the size, 1200 against 400, and stands first in the line.
    const auto inkWith = [](VertAlign align) {
        Page document;
        CParaAttr format;
        format.vertAlign = align;
        CLine& line = document.addParagraph(u"HH", Letters(), format);
        CCharAttr large = Letters(0, Page::kBlue);
        large.size = large.size2 = 1200;
        line.getChar(0)->attrIndex = document.m_CharAttrPool.findOrAdd(large);
        const EngineBitmap page = document.paint();
        return std::pair(BoundsOfColor(page, Page::kRed), BoundsOfColor(page, Page::kBlue));
    };
    // An H has no part below the baseline, so equal bottoms mean that both letters stand on the
    // same baseline.
    const auto [usual, beside] = inkWith(VertAlign::automatic);
    EXPECT_EQ(usual.bottom, beside.bottom);
    const auto [upper, below] = inkWith(VertAlign::top);
    EXPECT_LT(upper.bottom, below.center().y);
    const auto [middle, around] = inkWith(VertAlign::center);
    EXPECT_NEAR(middle.center().y, around.center().y, 80);
}

// Widths from 25 to 60 twips are 2.5 to 6 pixels, so whole and half pixels both occur, as do odd
// and even pixel counts. A rounding that leaves a gap at a corner would show at some of these
// widths.
TEST(TextPainting, ThickBordersOfCellsMeetAtTheirCorners) {
    for (int32_t width = 25; width <= 60; width += 5) {
        Page document;
        CLine& line = document.addParagraph(u"", Letters());
        // The order matters: loading is finished before the table goes in, and the text is laid
        // out again afterwards, so that the cell's rectangle exists when it is read below.
        finishLoading(document);
        NewTableRequest request{.rows = 3, .columns = 3, .charAttr = line.getChar(0)->attrIndex};
        CTable* table = insertTableAt(document, {&line, 0}, request);
        ASSERT_TRUE(table);
        reflowRange(document, &line);
        // Cell 4 is the middle one of the nine, with neighbours on all four sides, so its borders
        // meet those of other cells.
        CTableCell& cell = *table->getCells()[4];
        const CBorderLine thick{.color = Page::kBlue, .width = width};
        cell.m_Borders = {thick, thick, thick, thick};
        const EngineBitmap page = document.paint();
        const VxRect& rect = cell.getRect();
        // One sample per pixel along the left edge, then along the top edge, both starting in the
        // shared corner. The far ends are left out because right and bottom lie just outside the
        // rectangle.
        for (int32_t y = rect.top; y < rect.bottom; y += 10)
            EXPECT_EQ(PureColorAt(page, {rect.left, y}), Page::kBlue) << width << " at " << y - rect.top;
        for (int32_t x = rect.left; x < rect.right; x += 10)
            EXPECT_EQ(PureColorAt(page, {x, rect.top}), Page::kBlue) << width << " at " << x - rect.left;
    }
}

TEST(TextPainting, ASectionMayHaveLinesBetweenItsColumns) {
    for (bool hasLines : {false, true}) {
        Page document;
        // With a page 4000 wide, margins of 200 and a gap of 400, each column is (4000 - 400 -
        // 400) / 2 = 1600 wide. The gap runs from 1800 to 2200, and its line belongs at 2000.
        CSectionBreak section{.columnCount = 2, .columnGap = 400, .hasColumnLines = hasLines};
        section.pageSize = document.page().m_Size;
        section.marginLeft = section.marginTop = section.marginRight = section.marginBottom = 200;
        document.addParagraph(u"xx", Letters()).m_pSection = std::make_shared<CSectionBreak>(section);
        // The letters are red, so black can come only from the line between the columns. Without
        // one the bounds are at zero, hence the expected left of 0.
        const VxRect line = BoundsOfColor(document.paint(), 0);
        EXPECT_EQ(line.height() > 2000, hasLines);
        EXPECT_NEAR(line.left, hasLines ? 2000 : 0, 20);
    }
}

// The letter x does not reach below the baseline, so an underline makes the red ink taller. The
// character format asks for no underline; a difference of more than one pixel must come from the
// document's setting for links.
TEST(TextPainting, InWordDocumentsTheFormatOfALinkSaysWhetherItIsUnderlined) {
    int32_t heights[2];
    for (bool isWord : {false, true}) {
        Page document;
        document.m_FieldList->m_bUnderlinesLinks = !isWord;
        CLine& line = document.addParagraph(u"xx", Letters());
        for (int32_t i : {0, 1}) line.getChar(i)->setKindAndSubKind(CharKind::field, kFieldText);
        heights[isWord] = BoundsOfColor(document.paint(), Page::kRed).height();
    }
    EXPECT_LT(heights[true], heights[false] - 10);
}

TEST(TextPainting, EffectsMoveAndMarkTheLetters) {
    const VxRect plain = InkOf(u"xx", Letters());
    EXPECT_GT(InkOf(u"xx", Letters(kUnderline)).bottom, plain.bottom + 10);
    EXPECT_LT(InkOf(u"xx", Letters(kSuperscript)).bottom, plain.bottom - 50);
    EXPECT_GT(InkOf(u"xx", Letters(kSubscript)).bottom, plain.bottom + 10);
    // The ink is measured from the start of the line, so a smaller right edge means narrower
    // letters: if plain text ended at 400, the subscript would have to end before 300.
    EXPECT_LT(InkOf(u"xx", Letters(kSubscript)).right, plain.right * 3 / 4);

    // No-break spaces leave no ink of their own, so the only red is the stroke, which must lie
    // within the height of the plain letters.
    const VxRect strike = InkOf(u"\u00A0\u00A0", Letters(kStrikeThrough));
    EXPECT_GT(strike.top, plain.top);
    EXPECT_LT(strike.bottom, plain.bottom);

    CCharAttr marked = Letters();
    marked.shaded = 1;
    marked.backColor = Page::kGreen;
    // The marking must neither move nor cover the letters: their red bounds stay exactly the same,
    // while the green band reaches above, below and at least as far right.
    EXPECT_EQ(InkOf(u"xx", marked), plain);
    const VxRect band = InkOf(u"xx", marked, Page::kGreen);
    EXPECT_TRUE(band.top < plain.top && band.bottom > plain.bottom && band.right >= plain.right);
}

// The rule must be as long as the way to the first stop, even where alignment moves the line. In a
// column 3600 wide, a right-aligned line of 1000 starts at 2600, already past that stop; choosing
// the stop from there would give the one at 3400, for which no leader is set.
TEST(TextPainting, ATabHasTheLeaderOfItsStopWhereverTheLineIsAligned) {
    for (const ParaAlign align : {ParaAlign::left, ParaAlign::center, ParaAlign::right}) {
        Page document;
        CParaAttr format;
        format.align = align;
        format.tabs = {{.tabPos = 1000, .tabLeader = '_'}, {.tabPos = 3400}};
        document.addParagraph(u"\t", Letters(), format);
        const VxRect rule = BoundsOfColor(document.paint(), Page::kRed);
        EXPECT_NEAR(rule.width(), 1000, 30) << static_cast<int>(align);
    }
}

TEST(TextPainting, HebrewRunsFromRightToLeft) {
    CCharAttr letters = Letters(), marked = Letters(0, Page::kBlue);
    letters.rightToLeft = marked.rightToLeft = true;
    CParaAttr format;
    format.rightToLeft = true;
    format.align = ParaAlign::right;
    // These are the first letter and an inner one of the first word, then the first and last
    // letters of the second word; index 4 is the space.
    for (int32_t index : {0, 2, 5, 8}) {
        Page document;
        CLine& line = document.addParagraph(u"שלום עולם", letters, format);
        line.getChar(index)->attrIndex = document.m_CharAttrPool.findOrAdd(marked);
        const EngineBitmap page = document.paint();
        const VxRect ink = BoundsOfColor(page, Page::kBlue);
        const VxRect cell = *getCharRangeRect(document, line, index, index + 1);
        EXPECT_GE(ink.left, cell.left - 20) << index;
        EXPECT_LE(ink.right, cell.right + 20) << index;
        // Only the first letter has a known place: it must end at the right margin, 4000 - 200 =
        // 3800, with the rest of the text to its left.
        if (index > 0) continue;
        EXPECT_LE(BoundsOfColor(page, Page::kRed).right, ink.left + 10);
        EXPECT_NEAR(ink.right, 3800, 60);
    }
}

TEST(TextPainting, ShadedParagraphsAreOneBoxWithinTheirBorder) {
    Page document;
    CParaAttr format;
    format.shadePattern = 0;
    // Both shade colours are green, so the result does not depend on which of them the pattern
    // uses.
    format.shadeColor = format.shadeBackColor = Page::kGreen;
    format.borderSides = kBorderTop | kBorderBottom;
    format.borderColor = Page::kBlue;
    format.spaceAfter = 300;
    document.addParagraph(u"one", Letters(), format);
    document.addParagraph(u"two", Letters(), format);
    const EngineBitmap page = document.paint();
    const VxRect border = BoundsOfColor(page, Page::kBlue), text = BoundsOfColor(page, Page::kRed);
    EXPECT_TRUE(border.top < text.top && border.bottom > text.bottom);
    // The column at 3000 lies to the right of these short words, so no letter is hit. Going down
    // it crosses the 300 twips of space between the paragraphs, which must be shaded too, and a
    // border drawn between them would fail here. The 40 twips left out at each end keep clear of
    // the border lines.
    for (int32_t y = border.top + 40; y < border.bottom - 40; y += 10)
        ASSERT_EQ(PureColorAt(page, {3000, y}), Page::kGreen) << y;
}

TEST(TextPainting, ALineBetweenTheParagraphsOfABoxCrossesNoText) {
    Page document;
    CParaAttr format;
    format.borderSides = kBorderBetweenParagraphs;
    format.borderColor = Page::kBlue;
    format.borderSpaceBottom = 100;
    // The letters g and p reach below the baseline and the H's below are full height, so the line
    // has to fit between the lowest and highest ink of the two paragraphs.
    document.addParagraph(u"gap", Letters(), format);
    document.addParagraph(u"HHH", Letters(0, Page::kGreen), format);
    const EngineBitmap page = document.paint();
    const VxRect line = BoundsOfColor(page, Page::kBlue);
    EXPECT_GT(line.top, BoundsOfColor(page, Page::kRed).bottom);
    EXPECT_LT(line.bottom, BoundsOfColor(page, Page::kGreen).top);
}

TEST(TextPainting, ABorderBelowLeavesTheTextWhereItIs) {
    VxRect text[2];
    for (const bool isBordered : {false, true}) {
        Page document;
        CParaAttr format;
        format.borderSides = isBordered ? kBorderBottom : 0;
        format.borderColor = Page::kBlue;
        // The space is set in both rounds, so the two pages differ only in whether the border is
        // there.
        format.borderSpaceBottom = 400;
        document.addParagraph(u"one", Letters(), format);
        text[isBordered] = BoundsOfColor(document.paint(), Page::kRed);
    }
    EXPECT_EQ(text[true], text[false]);
}

TEST(TextPainting, AThickBorderAtOneSideIsAsLongAsItsParagraph) {
    Page document;
    CParaAttr format;
    format.shadePattern = 0;
    format.shadeColor = format.shadeBackColor = Page::kGreen;
    format.borderSides = kBorderLeft;
    format.borderColor = Page::kBlue;
    // At this width, ends that stuck out by half the line's thickness would be 100 twips off, far
    // more than the 15 allowed.
    format.borderWidth = 200;
    format.borderSpaceLeft = 200;
    document.addParagraph(u"one", Letters(), format);
    const EngineBitmap page = document.paint();
    const VxRect border = BoundsOfColor(page, Page::kBlue), shade = BoundsOfColor(page, Page::kGreen);
    EXPECT_NEAR(border.top, shade.top, 15);
    EXPECT_NEAR(border.bottom, shade.bottom, 15);
}

// Relief may add other colours around the letters, but the red bounds must match those of plain
// text exactly, so the letters keep both their colour and their place.
TEST(TextPainting, ColouredTextInReliefKeepsItsColour) {
    VxRect text[2];
    for (const bool isEmbossed : {false, true}) {
        Page document;
        document.addParagraph(u"III", Letters(isEmbossed ? kEmboss : 0));
        text[isEmbossed] = BoundsOfColor(document.paint(), Page::kRed);
    }
    EXPECT_EQ(text[true], text[false]);
}

TEST(TextPainting, ALinePartsTheEndnotesFromTheText) {
    Page document;
    document.addParagraph(u"gap", Letters());
    document.addParagraph(u"HHH", Letters(0, Page::kBlue)).m_nNoteId = 1;
    const EngineBitmap page = document.paint();
    // Text is red and the note is blue, which leaves black for the separating line alone. It must
    // keep more than a pixel away from both.
    const VxRect line = BoundsOfColor(page, 0);
    EXPECT_GT(line.top, BoundsOfColor(page, Page::kRed).bottom + 10);
    EXPECT_LT(line.bottom, BoundsOfColor(page, Page::kBlue).top - 10);
}

// Paints the page once as a whole and then in strips of 6 pixels, 60 twips, and wants the same
// pixels. Nearly everything here is taller than a strip, so anything wrongly skipped because it
// begins or ends outside, or placed relative to the strip, makes a row differ.
TEST(TextPainting, AStripOfThePageShowsItsPartOfWhatBeginsAndEndsOutsideIt) {
    Page document;
    CParaAttr boxed;
    boxed.shadePattern = 0;
    boxed.shadeColor = boxed.shadeBackColor = Page::kGreen;
    boxed.borderSides = kBorderTop | kBorderBottom | kBorderLeft;
    boxed.borderColor = Page::kBlue;
    boxed.spaceAfter = 100;
    // Paragraphs 0 and 5 are plain and the others boxed, which gives one box of four paragraphs
    // and another of two.
    for (int32_t i = 0; i < 8; ++i)
        document.addParagraph(u"text", {.size = 200, .size2 = 200}, i % 5 ? boxed : CParaAttr());
    for (int32_t top = 1200; top < 2700; top += 300)
        document.addShape(msosptStraightConnector1, {300, top, 3600, top}, Page::kRed);
    // A paragraph is first added to the page's own text and then moved into the box. Unlinking
    // comes before appending, so the line is never in two lists at once.
    const auto addTextBox = [&](const VxRect& place, std::u16string_view text, uint16_t size) -> CFrame& {
        CFrame& box = document.addShape(msosptTextBox, place, Page::kWhite);
        CLine& line = document.addParagraph(text, {.size = size, .size2 = size});
        box.getLineList()->append(line.getOwnerList()->unlink(line));
        return box;
    };
    // Turned by 270 degrees about its centre at y 1600, the box 2200 wide and 400 high covers
    // about 500 to 2700 vertically, well beyond the 1400 to 1800 of its unturned rectangle.
    addTextBox({1505, 1400, 3705, 1800}, u"Some longer text", 200).m_pShapeAttr->m_nRotation = 270;
    addTextBox({200, -1900, 3200, -1800}, u"g", 3000);  // far below its box
    const EngineBitmap whole = document.paint();
    EngineBitmap strip;
    ASSERT_TRUE(strip.create(whole.width(), 6));
    for (int32_t top = 0; top + 6 <= whole.height(); top += 6) {
        // Without this, pixels left from the strip before could hide something that was not
        // painted.
        strip.fill(Page::kWhite);
        renderForView(document.page(), {.dpiX = 144, .dpiY = 144, .zoom = 100, .scroll = {0, top}}, strip);
        for (int32_t y = 0; y < 6; ++y) {
            const uint16_t* row = strip.pixels()->row16(y);
            ASSERT_TRUE(std::equal(row, row + whole.width(), whole.pixels()->row16(top + y))) << top + y;
        }
    }
}

TEST(TextPainting, TheBoxAroundAMemoDoesNotDependOnWhereThePageIsScrolledTo) {
    constexpr int32_t kMemo = 1, kLines = 12;
    Page document({4000, 6000});
    // Makes a mark for the start or end of the memo; both carry the same code, which is also the
    // active field given to the drawing below.
    const auto inMemo = [](int32_t code, uint8_t part) {
        return CTextChar::make(code, 0, CharKind::field, uint8_t{kFieldMark} | kMemoField | part);
    };
    for (int32_t i = 0; i < kLines; ++i) {
        CTextCharArray& cells = document.addParagraph(u"text", {.size = 400, .size2 = 400}).m_Chars;
        // The text is turned into memo text before the marks go in, so the marks keep their own
        // kind and the loop does not run over an array that is growing. Line breaks stay as they
        // are.
        for (CTextChar& cell : cells)
            if (!IsLineBreakChar(cell))
                cell.setKindAndSubKind(CharKind::field, kFieldMark | kMemoField | kFieldText);
        if (i == 0) cells.insertAt(0, inMemo(kMemo, kFieldStart));
        // Index 4 comes after the four letters of the last paragraph and before its line break, so
        // the memo spans all twelve paragraphs.
        if (i == kLines - 1) cells.insertAt(4, inMemo(kMemo, kFieldEnd));
    }
    document.paint();
    // Draws a window of 400 by 50 pixels, 500 twips high, starting at the given pixel row. The
    // text is not given red, so red is taken for the box, and a height above 300 means that its
    // sides run through most of the window.
    const auto rowsWithRed = [&](int32_t top) {
        EngineBitmap part;
        part.create(400, 50);
        part.fill(Page::kWhite);
        RasterPainter painter;
        painter.attachBitmap(&part);
        drawPage(document.page(), {.painter = painter,
                                   .view = {.dpiX = 144, .dpiY = 144, .zoom = 100, .scroll = {0, top}},
                                   .aids = {.guides = true, .memos = true, .activeField = kMemo}});
        return BoundsOfColor(part, Page::kRed).height();
    };
    EXPECT_GT(rowsWithRed(20), 300);
    // Row 400 is 4000 twips down the page, where neither the first nor the last paragraph is in
    // the window.
    EXPECT_GT(rowsWithRed(400), 300) << "the memo began far above";
}

TEST(TextPainting, OnlyTextThatMayOverflowIsSeenInABoxWithoutWidthOrHeight) {
    for (bool mayOverflow : {true, false})
        for (const VxRect& place :
             {VxRect(400, 400, 2400, 400), {400, 400, 400, 900}, {400, 400, 400, 400}}) {
            Page document;
            CFrame& box = document.addShape(msosptTextBox, place, Page::kWhite);
            CLine& line = document.addParagraph(u"H", Letters());
            box.getLineList()->append(line.getOwnerList()->unlink(line));
            box.m_Fit.mayOverflow = mayOverflow;
            EXPECT_EQ(BoundsOfColor(document.paint(), Page::kRed).right > 0, mayOverflow)
                << place.width() << " x " << place.height();
        }
}

TEST(TextPainting, OnSlidesTextHasTheShadowOfABoxThatIsNotSeen) {
    const auto hasGrey = [](const EngineBitmap& page) {
        for (int32_t y = 0; y < page.height(); ++y)
            for (int32_t x = 0; x < page.width(); ++x) {
                // Red and blue have five bits each in these pixels and green has six, so only the
                // first two can be compared exactly. The limits leave out white, black and the
                // dark edges of letters.
                const PaletteColor color = Rgb565ToBgr(page.pixels()->row16(y)[x]);
                if (color.red == color.blue && color.red > 0x80 && color.red < 0xE0) return true;
            }
        return false;
    };
    for (const bool isSlide : {true, false}) {
        Page document;
        document.m_bSlides = isSlide;
        CFrame& box = document.addShape(msosptTextBox, {400, 400, 2400, 1400}, Page::kGreen);
        // With neither fill nor outline the box itself shows nothing, so a grey pixel can come
        // only from a shadow of the text.
        box.m_pShapeAttr->m_Fill.kind = FillKind::none;
        box.m_pShapeAttr->m_Stroke.kind = 0;
        box.m_pShapeAttr->getShapeAttr().offset = {40, 40};
        CLine& line = document.addParagraph(u"H", Letters());
        box.getLineList()->append(line.getOwnerList()->unlink(line));
        EXPECT_EQ(hasGrey(document.paint()), isSlide);
    }
}

TEST(TextPainting, FramesLieBehindTheTextOrBeforeIt) {
    for (bool isBehind : {true, false}) {
        Page document;
        document.addParagraph(u"covered", Letters());
        // The rectangle covers the whole of the text, which begins at 200, so in front it must
        // leave no red pixel at all.
        document.addDrawing(FrameType::rectangle, {100, 100, 3900, 1500}, Page::kGreen).m_bBehindText =
            isBehind;
        EXPECT_EQ(BoundsOfColor(document.paint(), Page::kRed).right > 0, isBehind);
    }
}

}  // namespace
}  // namespace kx
