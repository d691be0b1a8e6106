/*
 * Lays out small documents, has AddPageText turn a page into items, and checks their texts, order
 * and links. Each test builds its FlowDocument first, lays it out, and then passes a MemoPage that
 * receives the items and a MemoObject whose strings hold the link targets. OrderOf() writes the
 * items as one line of words, so that a test can compare the whole reading order at once.
 */
#include "engine/viewer/text_document/page_text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

// The texts, pictures and parts of the page, with marks around what stays together.
std::u16string OrderOf(const MemoPage& page) {
    std::u16string order;
    for (const auto& item : page.m_Items) {
        EXPECT_TRUE(item->m_bIsOverlay);
        // Texts are cut to six characters, so the 500 letters of one table cell further down come
        // out as xxxxxx.
        if (const auto* text = item->as<MemoTextBlock>()) order += text->getText().substr(0, 6) + u' ';
        if (const auto* mark = item->as<MemoTypedBox>())
            order += mark->m_nType == MemoTypedBox::kBlockStart ? u"( " : u") ";
        if (item->as<MemoPagePart>()) order += u"part ";
        if (item->as<MemoShape>()) order += u"picture ";
    }
    return order;
}

TEST(PageText, ALinkGoesOnBehindACommentThatEndsWithinIt) {
    FlowDocument document;
    CLine& line = document.add(u"0123456789");
    const auto add = [&](LinkType type) -> const CField& {
        return document.m_FieldList->addField(std::make_unique<CHyperlink>(type, RefString(), "x"));
    };
    const CField &link = add(LinkType::web), &comment = add(LinkType::memo);
    const auto mark = [&](const CField& field, FieldSubKind end, int32_t index) {
        document.insertMark(line, index, field.m_nId, CharKind::field, FieldMarkSubKind(field, end));
    };
    // The marks go in from the back to the front, as each one shifts the characters behind it. The
    // comment then covers the digits 0 to 4 and the link 2 to 7, so they overlap and neither holds
    // the other.
    mark(link, kFieldEnd, 8);
    mark(comment, kFieldEnd, 5);
    mark(link, kFieldStart, 2);
    mark(comment, kFieldStart, 0);
    document.layOut();

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    std::u16string linked;
    // The page holds a single line of text, so each item is taken for a text block. The digits 0
    // and 1 belong to the comment alone and must come without a link, though the comment is a
    // CHyperlink too.
    for (const auto& item : shown.m_Items)
        for (const MemoParagraph& part : item->as<MemoTextBlock>()->m_Paragraphs)
            if (part.m_nLink >= 0) linked += part.m_Text;
    EXPECT_EQ(linked, u"234567");
}

TEST(PageText, WhatIsSeenAsCapitalsIsReadAsCapitals) {
    FlowDocument document;
    CLine& line = document.add(u"été 1");
    CCharAttr capitals = document.m_CharAttrPool.m_Default;
    // The stored letters stay small; just the attributes of the first three change. The text must
    // still be read with capitals, for é as well as for t.
    capitals.allCaps = true;
    for (int32_t index = 0; index < 3; ++index)
        line.getChar(index)->attrIndex = document.m_CharAttrPool.findOrAdd(capitals);
    document.layOut();
    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    EXPECT_EQ(shown.m_Items.at(0)->as<MemoTextBlock>()->getText(), u"ÉTÉ 1");
}

TEST(PageText, ALineBreakIsASpaceForSearchesAndBeginsALine) {
    FlowDocument document;
    // The break takes the place of the hyphen at index 3. Both lines stay in one block, as two
    // paragraphs, so its text can be matched across the break.
    document.add(u"one-two").getChar(3)->code = kLineBreak;
    document.layOut();
    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    const auto* text = shown.m_Items.at(0)->as<MemoTextBlock>();
    EXPECT_EQ(text->getText(), u"one two");
    ASSERT_EQ(text->m_Paragraphs.size(), 2u);
    EXPECT_TRUE(text->m_Paragraphs[1].m_bBeginsLine);
}

TEST(PageText, TheLinksOfShapesLeadElsewhereOrToAPlaceWithin) {
    FlowDocument document;
    CLine& line = document.add(u"text");
    for (const LinkType type : {LinkType::bookmark, LinkType::web}) {
        CFrame& shape = document.addFloating(line, 0, {100, 200, 600, 800}, WrapMode::none);
        CHyperlink& link = static_cast<CHyperlink&>(
            document.m_FieldList->addField(std::make_unique<CHyperlink>(type, RefString(), "target")));
        // The link names its shape by this id, and the shape is flagged as having a link; the test
        // sets both ends itself.
        link.m_nAnchorId = shape.getId();
        shape.m_bHasHyperlink = true;
    }
    document.layOut();

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    std::vector<std::u16string> targets;
    for (const auto& item : shown.m_Items) {
        const auto* area = item->as<MemoShape>();
        if (!area) continue;
        // The frame was given by its edges, the item has a size: 100 to 600 across becomes a width
        // of 500, and 200 to 800 down a height of 600.
        EXPECT_EQ(area->m_Rect,
                  (MemoRect{FlowDocument::kMargin + 100, FlowDocument::kMargin + 200, 500, 600}));
        targets.emplace_back(pages.m_Strings[static_cast<size_t>(area->m_nLink)].m_Text.view());
    }
    // A bookmark gets a # in front of its target, while a web target stays as it is. The order of
    // the two shapes does not matter here.
    EXPECT_THAT(targets, testing::UnorderedElementsAre(u"#target", u"target"));
}

TEST(PageText, DrawingsStayWholeWithTheirTexts) {
    FlowDocument document(60, 100);
    CLine& line = document.add(u"first");
    CFrame& labelled = document.addFloating(line, 1, {0, 500, 3000, 900}, WrapMode::none, FrameType::group);
    CFrame& plain = document.addFloating(line, 1, {0, 1000, 3000, 1900}, WrapMode::none, FrameType::group);
    CFrame& label = *labelled.getChildren()->append(document.makeFrame(FrameType::textBox, 2000, 300));
    // Of the two groups just this one gets a text, so its drawing and label stand between marks,
    // while the plain group is read as a lone part.
    document.add(u"label", &label);
    for (CFrame* group : {&labelled, &plain})
        group->getChildren()->append(document.makeFrame(FrameType::rectangle, 2000, 300));
    document.add(u"second");
    document.layOut();
    // Downwards the boxes reach from 2000 to 2500, 2400 to 2900 and 5000 to 5500. The first two
    // overlap by 100 and become one part, which leaves two parts behind "second" and not three.
    // They are added after layOut(), so the page and the rectangle are set by hand.
    for (const int32_t top : {0, 400, 3000}) {  // the first two touch
        CFrame& stroke = *document.m_Frames.append(document.makeFrame(FrameType::polygon));
        stroke.m_pPage = &document.page(1);
        stroke.m_rcFrame = {0, 2000 + top, 500, 2500 + top};
    }

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    EXPECT_EQ(OrderOf(shown), u"first part ( part label ) second part part ");

    FlowDocument onlyDrawn;
    // The empty line gives no text item, so the shape is all that is read.
    onlyDrawn.addFloating(onlyDrawn.add(u""), 0, {0, 0, 500, 500}, WrapMode::none);
    onlyDrawn.layOut();
    MemoPage drawn;
    AddPageText(onlyDrawn, onlyDrawn.page(1), pages, drawn);
    EXPECT_EQ(OrderOf(drawn), u"part ");
}

TEST(PageText, SlidesAreReadFromTheTop) {
    FlowDocument slides(60, 100);
    slides.m_bSlides = true;
    const struct {
        const char16_t* text;
        VxPoint place;
    } boxes[] = {{u"right", {5000, 3010}}, {u"left", {1000, 3020}}, {u"title", {2000, 500}}};
    // The right box begins 10 higher than the left one, yet both count as one row and are read
    // from left to right. The title is added last but comes first, as it stands 2500 higher.
    for (const auto& [text, place] : boxes) {
        CFrame& box = *slides.m_Frames.append(slides.makeFrame(FrameType::textBox));
        box.m_rcFrame = {place.x, place.y, place.x + 3000, place.y + 1000};
        box.setPage(slides, &slides.page(1), kAllParts);
        slides.add(text, &box);
    }
    slides.layOut();

    MemoObject pages;
    MemoPage shown;
    AddPageText(slides, slides.page(1), pages, shown);
    EXPECT_EQ(OrderOf(shown), u"title left right ");
}

TEST(PageText, TablesStayWholeAndLoosePicturesComeWhereTheyStand) {
    FlowDocument document(60, 100);
    document.add(u"first");
    document.addTable({{u"a", u"b"}, {u"c", u"d"}}, 1200);
    document.add(u"second");
    // The cells of this table come without marks or a part of their own, unlike those of the first
    // table.
    document.addTable({{u"only", std::u16string(500, u'x')}}, 3600);  // arranges the page
    document.layOut();
    static constexpr uint8_t kEncoded[] = {1, 2, 3};
    for (const FrameType type :
         {FrameType::rectangle, FrameType::textBox}) {  // a picture, and a shape's fill
        auto picture = std::make_unique<CPictureFrame>();
        picture->m_nType = type;
        picture->createContent();
        picture->setImage(document.m_ImagePool->addImage(SharedBytes::borrowed(kEncoded)));
        // The pictures begin 300 below the margin and are read between the first table and
        // "second", although they are the last frames added.
        picture->m_rcFrame = {3000, FlowDocument::kMargin + 300, 4000, 4000};
        picture->m_pPage = &document.page(1);
        document.m_Frames.append(std::move(picture));
    }

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    EXPECT_EQ(OrderOf(shown), u"first ( part a b c d ) picture picture second only xxxxxx ");
    // The table is the only part on this page, so the first one found is its drawing.
    const auto part = std::ranges::find_if(
        shown.m_Items, [](const auto& item) { return item->template as<MemoPagePart>() != nullptr; });
    EXPECT_LT((*part)->m_Rect.x, FlowDocument::kMargin) << "its outer lines are cut off";
}

// As while a file is being opened: the next pages are not laid out yet.
TEST(PageText, APageHasNothingOfWhatItsTableHasForTheNextOnes) {
    FlowDocument document(20, 5);
    // Nine lines, a to i, share a single cell. Where page 1 ends is left open: a and b must be on
    // it, and i must not.
    CTable& table = document.addTable({{u"a"}}, 2000);
    for (const char16_t letter : std::u16string_view(u"bcdefghi"))
        document.add({&letter, 1}, table.getFirstCell()->getFrame());
    reflowFrom(document, document.column().getFirstLine(), nullptr, {.page = 1});

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    const std::u16string order = OrderOf(shown);
    EXPECT_NE(order.find(u"a b"), order.npos);
    EXPECT_EQ(order.find(u'i'), order.npos);
}

}  // namespace
}  // namespace kx
