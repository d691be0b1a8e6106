/*
 * Compares the order in which text frames are visited with a list that is built along with a
 * random document. Each frame that gets a line is noted as it is made; the floating ones are then
 * sorted by page, and the walk forward, the walk backward and the search from a given page must
 * agree with the list.
 */
#include "engine/xwp/frame/frame_order.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// Columns come first, then what floats, page by page, wherever it is in the document's list.
TEST(FrameOrder, IsTheSameInBothDirections) {
    for (int seed = 0; seed < 50; ++seed) {
        std::mt19937 random(seed);
        TextDocument document;
        std::vector<CFrame*> order;
        for (int page = 1; page <= 5; ++page) {
            CFrame& column = document.addPage();
            // A column without text is not a stop on the way, and neither is an empty box below.
            if (random() % 2) continue;
            TextDocument::addLine(column, u"column\n");
            order.push_back(&column);
        }
        const auto columnCount = static_cast<std::ptrdiff_t>(order.size());
        for (int i = 0; i < 12; ++i) {
            auto frame = std::make_unique<CFrame>(random() % 4 ? FrameType::textBox : FrameType::group);
            frame->createContent();
            frame->setPage(document, document.m_Pages.getPage(1 + static_cast<int32_t>(random() % 5)),
                           kAllParts);
            CFrame* outer = document.m_Frames.append(std::move(frame));
            for (int members = outer->getChildren() ? 3 : 1; members > 0; --members) {
                CFrame* box = outer;
                if (CFrameList* list = outer->getChildren()) {
                    box = list->append(std::make_unique<CFrame>(FrameType::textBox));
                    box->createContent();
                    // The group got its page before it had members, so each member is given the
                    // same page by hand.
                    box->m_pPage = outer->m_pPage;
                }
                if (random() % 3 == 0) continue;
                TextDocument::addLine(*box, u"box\n");
                order.push_back(box);
            }
        }
        auto pageOf = [](const CFrame* frame) { return frame->m_pPage->m_nPageNumber; };
        // A stable sort keeps boxes of one page in the order of the document's list. The columns
        // in front of them were made page by page and need no sorting.
        std::stable_sort(order.begin() + columnCount, order.end(),
                         [&](const CFrame* a, const CFrame* b) { return pageOf(a) < pageOf(b); });

        std::vector<CFrame*> forward, backward;
        CFrame* first = getFirstTextFrame(document);
        for (CFrame* at = first; at; at = getNextTextFrame(*at)) forward.push_back(at);
        ASSERT_EQ(forward, order) << seed;
        for (CFrame* at = order.back(); at; at = getPrevTextFrame(*at)) backward.push_back(at);
        std::reverse(backward.begin(), backward.end());
        ASSERT_EQ(backward, order) << seed;
        // Page 6 does not exist and must give null. For the others a column on a later page comes
        // before a box on the page asked for.
        for (int32_t page = 1; page <= 6; ++page) {
            auto from =
                std::find_if(order.begin(), order.end(), [&](auto* at) { return pageOf(at) >= page; });
            ASSERT_EQ(getFirstTextFrame(document, page), from == order.end() ? nullptr : *from) << seed;
        }
    }
}

}  // namespace
}  // namespace kx
