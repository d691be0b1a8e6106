// Styles and fonts: the lists, and their part in the text.

#include <gtest/gtest.h>

#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/range.h"
#include "engine/xwp/text/style_list.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Checks the ids that style lists and font tables give out, then how styles reach the text. A
// style carries attributes and a mask of those it sets itself; what the mask leaves open is taken
// from the style named by baseId. Styles are applied by id, so a new one must be added to the
// document's list first.
CStyle Named(const char* name) {
    CStyle style;
    style.name = name;
    return style;
}

TEST(StyleList, FillsTheIdsOfRemovedStyles) {
    CStyleList styles;
    ASSERT_EQ(styles.getCount(), 10);
    EXPECT_EQ(styles.findById(1)->name, "Standard");
    EXPECT_EQ(styles.findByName("HTML Address")->id, 10);
    // The name is taken, and 0 can report that because ids begin at 1.
    EXPECT_EQ(styles.addStyle(Named("Heading2")), 0);

    EXPECT_TRUE(styles.removeById(4));
    CStyle own = Named("Own");
    own.baseId = 4;
    EXPECT_EQ(styles.addStyle(own), 4);
    // The new style gets the freed id 4, the very id it names as its base. The base is cleared, or
    // the style would be based on itself.
    EXPECT_EQ(styles.findById(4)->baseId, 0);
    EXPECT_EQ(styles.addStyle(Named("Next")), 11);
    // Unlike addStyle, append accepts a name that is already there.
    EXPECT_EQ(styles.append(Named("Next")), 12) << "as a file may have it";
}

TEST(StyleList, TakesFromTheBaseWhatTheStyleLeavesOpen) {
    CStyleList styles;
    CStyle base = Named("Base");
    base.charFormat = {{.effects = kItalic, .textColor = 0xFF}, kMaskItalic | kMaskTextColor | kMaskPlain};
    base.paraFormat.attr.leftIndent = 700;
    base.paraFormat.attr.rightIndent = 300;
    CStyle style = Named("Derived");
    style.baseId = styles.addStyle(base);
    style.charFormat = {{.effects = kBold}, kMaskBold};
    // The mask decides, not the value: the left indent of 0 is set here and beats the 700 of the
    // base, while the right indent stays open and becomes 300.
    style.paraFormat = {{}, kMaskLeftIndent};

    const CCharFormat text = styles.resolveCharFormat(style);
    EXPECT_EQ(text.mask, kMaskItalic | kMaskTextColor | kMaskPlain | kMaskBold);
    // Effects combine bit by bit, so bold does not push out the italic of the base.
    EXPECT_EQ(text.attr.effects, kItalic | kBold);
    EXPECT_EQ(text.attr.textColor, 0xFFu);
    const CParaFormat paragraph = styles.resolveParaFormat(style);
    EXPECT_EQ(paragraph.attr.leftIndent, 0);
    EXPECT_EQ(paragraph.attr.rightIndent, 300);
}

TEST(Styles, ChangeWholeParagraphsOrSingleCharacters) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& first = TextDocument::addLine(column, u"A heading that goes on");
    CLine& second = TextDocument::addLine(column, u" here\n");
    CLine& after = TextDocument::addLine(column, u"text\n");
    *first.getChar(0) = CTextChar::make('*', 0, CharKind::text, kListLabel);
    CStyleList& styles = *document.m_StyleList;
    const CStyle& heading = *styles.findByName("Heading6");

    // An empty range is enough for a paragraph style. The first line has no line feed, so its
    // paragraph runs on into the second line, and both change.
    ASSERT_TRUE(applyStyleToRange(document, CRange({&first, 3}), heading.id));
    EXPECT_EQ(first.m_nStyleId, heading.id);
    EXPECT_EQ(second.m_nStyleId, heading.id);
    EXPECT_EQ(after.m_nStyleId, 1);
    EXPECT_EQ(document.getCharAttr(*second.getLastChar()).size, 400);
    EXPECT_EQ(document.getCharAttr(*second.getChar(1)).effects, kBold | kUnderline);
    EXPECT_TRUE(IsListLabelChar(*first.getChar(0)));
    // The label takes the bold of the heading but not its underline.
    EXPECT_EQ(document.getCharAttr(*first.getChar(0)).effects, kBold);

    CStyle strong = Named("Strong");
    strong.styleType = CStyle::Type::character;
    strong.baseId = 0;
    strong.charFormat = {{.effects = kBold}, kMaskBold};
    const int32_t id = styles.addStyle(strong);
    ASSERT_TRUE(applyStyleToRange(document, {{&after, 1}, {&after, 3}}, id));
    // A character style touches only the cells from index 1 up to, not including, 3, and leaves
    // the first letter alone.
    EXPECT_EQ(document.getCharAttr(*after.getChar(0)), CCharAttr());
    EXPECT_EQ(document.getCharAttr(*after.getChar(1)).styleId, id);
    EXPECT_EQ(document.getCharAttr(*after.getChar(2)).effects, kBold);
    EXPECT_FALSE(applyStyleToRange(document, {{&after, 1}, {&after, 3}}, 99));
}

TEST(FontTable, KeepsNamesThatTheDeviceLacks) {
    CFontTable fonts;
    EXPECT_EQ(fonts.getFont(0)->faceName, "Times New Roman");
    // Case is ignored, but the whole name must match: the longer name below gets its own entry.
    EXPECT_EQ(fonts.addFontByName("times new ROMAN"), 0);
    EXPECT_EQ(fonts.addFontByName("Times New Roman Missing"), 1);
    EXPECT_EQ(fonts.getFont(1)->faceName, "Times New Roman Missing");
    // Index 2 is one past the end; set refuses it and does not grow the table.
    EXPECT_FALSE(fonts.set(2, {}));
    EXPECT_EQ(fonts.getFont(2), nullptr);
}

}  // namespace
}  // namespace kx
