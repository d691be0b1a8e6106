// Fields and bookmarks: the lists, and their marks in the text.

#include <gtest/gtest.h>

#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/range.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Checks that a field's id ties its entry in the list to the marks in the lines. The list tests
// cover which id a new field gets and how a frame's link is copied. The mark tests insert a field,
// whose start and end marks are cells of the line around its display text, and read those cells
// back. The bookmark test does the same with marks set through a range, and edits the text before
// it looks for them.
TEST(FieldList, GivesTheLowestFreeId) {
    CFieldList fields;
    for (int id = 1; id <= 3; ++id) EXPECT_EQ(fields.addField(createField(kPlainField)).m_nId, id);
    EXPECT_EQ(fields.findById(2)->m_strName, "FIELD");
    EXPECT_TRUE(fields.removeById(2));
    EXPECT_FALSE(fields.removeById(2));
    EXPECT_EQ(fields.addField(createField(kHyperlinkField)).m_nId, 2);
    // append keeps the id a field brings, even one beyond 16 bits. addField then fills the lowest
    // gap, so with 1 to 3 taken it gives 4 and not 70001.
    auto read = createField(kPlainField);
    read->m_nId = 70000;
    EXPECT_EQ(fields.append(std::move(read)).m_nId, 70000);
    EXPECT_EQ(fields.addField(createField(kPlainField)).m_nId, 4);
    EXPECT_EQ(fields.getMaxId(), 70000);
    EXPECT_TRUE(fields.hasKindZeroHyperlink());
}

TEST(FieldList, CopiesTheHyperlinkOfAFrame) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"text\n");
    CFrame& source = document.addAnchored(line, 0);
    CFrame& copy = document.addAnchored(line, 1);
    CFieldList& fields = *document.m_FieldList;
    auto link = std::make_unique<CHyperlink>(LinkType::web, "shown", "example.org", "_blank");
    CField& first = fields.addFrameHyperlink(std::move(link), source);
    fields.copyFrameHyperlink(source.getId(), copy);
    EXPECT_EQ(source.getHyperlinkId(), first.m_nId);
    // The copy has to get a field of its own: sharing the id of the source would make this lookup
    // return the first link again.
    const auto* second = dynamic_cast<const CHyperlink*>(fields.findById(copy.getHyperlinkId()));
    ASSERT_TRUE(second && second != &first);
    EXPECT_EQ(second->m_strTarget, "example.org");
    EXPECT_EQ(second->m_strTargetFrame, "_blank");
}

TEST(FieldMarks, StandAroundWhatTheFieldShows) {
    struct Case {
        std::unique_ptr<CField> field;
        std::vector<int> subKinds;  // of the start, the text, and the end
    };
    Case cases[3];
    // The high digit is common to the three cells of a field, while the low bits tell start (1),
    // end (2) and text (4); the value field's text carries 8 as well.
    cases[0] = {std::make_unique<CHyperlink>(LinkType::web, RefString(u"\u97D3"), ""), {0xC1, 0xC4, 0xC2}};
    cases[1] = {std::make_unique<CHyperlink>(LinkType::memo, "m", ""), {0xE1, 0xE4, 0xE2}};
    cases[2] = {createField(kValueFieldType), {0x51, 0x5C, 0x52}};
    cases[2].field->m_strDisplay = "v";
    for (Case& c : cases) {
        TextDocument document;
        CLine& line = TextDocument::addLine(document.addPage(), u"ab\n");
        const CField* field = addFieldAtLocation(document, std::move(c.field), {&line, 1});
        ASSERT_TRUE(field);
        // Three cells were there, and the field adds a start mark, one shown character and an end
        // mark: a, start, shown, end, b, line feed.
        ASSERT_EQ(line.getCharCount(), 6);
        for (int32_t i = 0; i < 3; ++i) {
            EXPECT_EQ(line.getChar(i + 1)->getKind(), CharKind::field);
            EXPECT_EQ(line.getChar(i + 1)->getSubKind(), c.subKinds[i]);
        }
        // Both marks hold the id as their code, which is how a place in the text leads back to the
        // list.
        EXPECT_EQ(line.getChar(1)->code, field->m_nId);
        EXPECT_EQ(line.getChar(3)->code, field->m_nId);
        EXPECT_EQ(CRange({&line, 0}, {&line, 6}).getText(),
                  u"a" + std::u16string(field->m_strDisplay.view()) + u"b\n");
    }
}

// A reader knows the text of a link only when the link ends.
TEST(FieldMarks, MakeALinkOfWhatWasReadSinceItBegan) {
    TextDocument document;
    CFrame& column = document.addPage();
    CLine& first = TextDocument::addLine(column, u"see A\u00A0B\n");
    CLocation place(&first, 4);
    auto* link = static_cast<CHyperlink*>(
        addFieldAtPosition(document, std::make_unique<CHyperlink>(LinkType::web, "", "example.org"), place));
    ASSERT_TRUE(link);
    // The place moves past the start mark, from 4 to 5, so it stands where the linked text begins.
    EXPECT_EQ(place.index, 5);
    CLine& second = TextDocument::addLine(column, u"and more");
    place.set(&second, 3);
    ASSERT_TRUE(CloseHyperlinkAt(document, *link, place));
    // The no-break space and the line feed between the two lines both become plain spaces in the
    // display text.
    EXPECT_EQ(link->m_strDisplay, "A B and");
    EXPECT_TRUE(first.getChar(5)->getSubKind() & kFieldText);
    // The line feed inside the link stays an ordinary text cell, so the paragraph still ends
    // there.
    EXPECT_EQ(first.getLastChar()->getKind(), CharKind::text);
    EXPECT_EQ(second.getChar(4)->getKind(), CharKind::text);

    // Without a beginning it stays text.
    CHyperlink stray;
    stray.m_nId = 99;
    EXPECT_FALSE(CloseHyperlinkAt(document, stray, place));
    // Eight characters and the end mark of the first link make 9; the failed call has added
    // nothing.
    EXPECT_EQ(second.getCharCount(), 9);
}

TEST(FieldMarks, LeadFromAPlaceToTheInnermostField) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"\n");
    addFieldAtLocation(document, std::make_unique<CHyperlink>(LinkType::web, "outer", ""), {&line, 0});
    // The cells are now start, o, u, start, i, n, end, t, e, r, end, line feed. Index 5 is thus
    // within the inner link, 2 only within the outer one, and 0 before both.
    addFieldAtLocation(document, std::make_unique<CHyperlink>(LinkType::web, "in", ""), {&line, 3});
    auto fieldAround = [&](int32_t index, bool withMarks) {
        CRange range({&line, index});
        return range.selectEnclosingField(withMarks) ? range.getText(u'|') : u"none";
    };
    EXPECT_EQ(fieldAround(5, false), u"in");
    EXPECT_EQ(fieldAround(5, true), u"|in|");
    EXPECT_EQ(fieldAround(2, false), u"ou|in|ter");
    EXPECT_EQ(fieldAround(0, false), u"none");
}

TEST(Bookmarks, AreFoundByTheirMarksThroughEdits) {
    TextDocument document;
    CLine& first = TextDocument::addLine(document.addPage(), u"one two\n");
    CLine& second = TextDocument::addLine(document.addPage(), u"three four\n");
    CBookmarkList& bookmarks = *document.m_BookmarkList;
    const int32_t id = bookmarks.create("Chapter").m_nId;
    const int32_t empty = bookmarks.create("Here").m_nId;
    ASSERT_TRUE(insertMarkers(document, id, {{&first, 4}, {&second, 5}}));
    ASSERT_TRUE(insertMarkers(document, empty, CRange({&first, 0})));
    // The new cell pushes the marks in this line one place on, so the ranges must be found from
    // the marks and not from the indexes given above.
    insertCharAt(document, first, 0, {0, 'x'}, Undo::unrecorded);

    CRange text;
    ASSERT_TRUE(findMarkers(document, id, text));
    EXPECT_EQ(text.getText(), u"two\nthree");
    ASSERT_TRUE(findMarkers(document, empty, text));
    EXPECT_EQ(text.getState(), CRange::State::empty);
    EXPECT_EQ(bookmarks.findByName("chapter"), nullptr);

    EXPECT_TRUE(removeMarkers(document, id));
    EXPECT_TRUE(removeMarkers(document, empty));
    EXPECT_FALSE(removeMarkers(document, id));
    // This text holds the code of each cell, so a mark left behind would show up here.
    EXPECT_EQ(document.text(), u"xone two\nthree four\n");
}

}  // namespace
}  // namespace kx
