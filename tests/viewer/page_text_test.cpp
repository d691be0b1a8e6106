#include "engine/viewer/text_document/page_text.h"

#include <gtest/gtest.h>

#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "tests/xwp/flow_document.h"

namespace kx {
namespace {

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
    mark(link, kFieldEnd, 8);
    mark(comment, kFieldEnd, 5);
    mark(link, kFieldStart, 2);
    mark(comment, kFieldStart, 0);
    document.layOut();

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    std::u16string linked;
    for (const auto& item : shown.m_Items)
        for (const MemoParagraph& part : item->as<MemoTextBlock>()->m_Paragraphs)
            if (part.m_nLink >= 0) linked += part.m_Text;
    EXPECT_EQ(linked, u"234567");
}

TEST(PageText, TheAppGetsTheLinksOfShapesButNotThoseWithinTheDocument) {
    FlowDocument document;
    CLine& line = document.add(u"text");
    for (const LinkType type : {LinkType::bookmark, LinkType::web}) {
        CFrame& shape = document.addFloating(line, 0, {100, 200, 600, 800}, WrapMode::none);
        CHyperlink& link = static_cast<CHyperlink&>(
            document.m_FieldList->addField(std::make_unique<CHyperlink>(type, RefString(), "target")));
        link.m_nAnchorId = shape.getId();
        shape.m_bHasHyperlink = true;
    }
    document.layOut();

    MemoObject pages;
    MemoPage shown;
    AddPageText(document, document.page(1), pages, shown);
    int32_t areas = 0;
    for (const auto& item : shown.m_Items) {
        const auto* area = item->as<MemoShape>();
        if (!area) continue;
        ++areas;
        EXPECT_EQ(area->m_Rect,
                  (MemoRect{FlowDocument::kMargin + 100, FlowDocument::kMargin + 200, 500, 600}));
        EXPECT_EQ(pages.m_Strings[static_cast<size_t>(area->m_nLink)].m_Text, u"target");
    }
    EXPECT_EQ(areas, 1);
}

}  // namespace
}  // namespace kx
