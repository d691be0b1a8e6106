// Frames and their anchors, through any run of edits.

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <random>

#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/create_frames.h"
#include "tests/xwp/text_document.h"

namespace kx {
namespace {

// The frame joins the document without an anchor: its m_pAnchorLine stays null until a test calls
// attachAnchorAt. The document owns it, so the returned reference is good only while the frame
// remains in m_Frames.
CFrame& AddInline(TextDocument& document, CPage& page) {
    auto frame = std::make_unique<CFrame>(FrameType::rectangle);
    frame->setId(document.newFrameId());
    frame->m_nInlineMode = 1;
    frame->setPage(document, &page, kAllParts);
    return *document.m_Frames.append(std::move(frame));
}

// Every anchor in the text names a frame, which knows where that is; and no other frame believes to hang.
void ExpectBound(const TextDocument& document) {
    // Collects one entry per anchor character, duplicates included, so that the second loop can
    // catch two anchors naming the same frame as well as a frame whose line no longer holds its
    // anchor.
    std::vector<const CFrame*> hanging;
    for (const CLine* line = document.firstLine(); line; line = line->getNextLine()) {
        for (int32_t i = 0; i < line->getCharCount(); ++i) {
            if (line->getChar(i)->getKind() != CharKind::anchor) continue;
            const CFrame* frame = line->getChar(i)->getAnchoredFrame(&document);
            ASSERT_NE(frame, nullptr);
            ASSERT_EQ(frame->m_pAnchorLine, line);
            ASSERT_EQ(frame->m_nAnchorIndex, i);
            hanging.push_back(frame);
        }
    }
    for (const CFrame& frame : document.m_Frames) {
        ASSERT_EQ(std::count(hanging.begin(), hanging.end(), &frame), frame.m_pAnchorLine ? 1 : 0);
    }
}

TEST(Anchors, PointAtTheirOwnFramesAfterAnyEdits) {
    for (int seed = 0; seed < 20; ++seed) {
        // Seeding with the loop counter makes each run repeatable, so the seed and step in the
        // failure message are enough to replay it.
        std::mt19937 random(seed);
        // Yields 0 to n - 1; n must be positive, as zero would divide by zero.
        auto below = [&](int n) { return static_cast<int>(random() % n); };
        TextDocument document;
        std::vector<CLine*> lines;
        for (int i = 0; i < 6; ++i)
            lines.push_back(&TextDocument::addLine(document.addPage(), u"some text\n"));
        std::vector<CFrame*> frames;
        for (int i = 0; i < 30; ++i) frames.push_back(&AddInline(document, *document.m_Pages.getPage(1)));

        for (int step = 0; step < 1000; ++step) {
            CLine& line = *lines[below(6)];
            // The + 1 lets the index fall behind the last character: a fresh line of 10 characters
            // gives 0 to 10.
            const int32_t index = below(line.getCharCount() + 1);
            // A reference to the slot, not a copy of the pointer, because case 5 has to store the
            // replacement frame there.
            CFrame*& frame = frames[below(30)];
            switch (below(6)) {
                case 0:
                case 1:
                    // The frame may already hang in this line or another, so this also covers
                    // moving an anchor.
                    ASSERT_TRUE(attachAnchorAt(*frame, &line, index));
                    ASSERT_EQ(frame->m_pAnchorLine, &line);
                    break;
                case 2:
                    // Also drawn for frames that hang nowhere, for which the line must simply stay
                    // null.
                    detachAnchor(document, *frame);
                    ASSERT_EQ(frame->m_pAnchorLine, nullptr);
                    break;
                case 3:
                    insertCharAt(document, line, index, {0, 'x'}, Undo::unrecorded);
                    break;
                case 4:
                    // The limit keeps lines from running empty: the shortest one cut has 6
                    // characters and keeps at least 4. The range may take anchors with it or reach
                    // past the end.
                    if (line.getCharCount() > 5) deleteChars(document, line, index, 2, Undo::unrecorded);
                    break;
                case 5: {
                    // As undoing a change of the frame does.
                    std::unique_ptr<CFrame> other = frame->clone();
                    // With or without a new id, the anchor in the text must lead to the
                    // replacement.
                    if (below(2)) other->setId(document.newFrameId());
                    // Taken before the move, which leaves other empty.
                    CFrame* next = other.get();
                    // The returned pointer owns the old frame and destroys it when this statement
                    // ends, so the slot has to be updated before anything reads it again.
                    ASSERT_EQ(frame->replaceWith(document, std::move(other)).get(), frame);
                    frame = next;
                    break;
                }
            }
            ExpectBound(document);
            // A fatal assertion inside ExpectBound only returns from that helper, so the loop has
            // to ask for the failure itself.
            if (HasFatalFailure()) FAIL() << "seed " << seed << ", step " << step;
        }
    }
}

TEST(Anchors, KeepThePlaceInAShorterLine) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"ab\n");
    CFrame& frame = AddInline(document, *document.m_Pages.getPage(1));
    ASSERT_TRUE(attachAnchorAt(frame, &line, 0));
    // The line holds the anchor, a, b and the line end, so 4 is its end. Taking the anchor out
    // first leaves 3 characters, and the index has to drop to 3 with them.
    ASSERT_TRUE(attachAnchorAt(frame, &line, 4)) << "the end, where the anchor was still counted";
    EXPECT_EQ(frame.m_nAnchorIndex, 3);
    EXPECT_EQ(line.getCharCount(), 4);
    // A refused call must leave the existing anchor as it was.
    EXPECT_FALSE(attachAnchorAt(frame, nullptr, 0));
    EXPECT_EQ(frame.m_pAnchorLine, &line);
}

TEST(Anchors, HoldWhenAGroupIsReplacedByItsCopy) {
    TextDocument document;
    CPage& page = *document.addPage().m_pPage;
    CFrame& group = *document.m_Frames.append(std::make_unique<CFrame>(FrameType::group));
    group.createContent();
    CFrame& box = *group.getChildren()->append(createTextFrame(document, page, {0, 0, 1000, 1000}));
    CFrame& picture = AddInline(document, page);
    ASSERT_TRUE(attachAnchorAt(picture, box.getFirstLine(), 0));

    std::unique_ptr<CFrame> copy = group.clone();
    // Fetched while copy still owns the group. After the replacement, group and box refer to
    // destroyed frames and must not be used.
    const CFrame& boxCopy = *copy->getChildren()->getFirst();
    group.replaceWith(document, std::move(copy));  // the old group is gone at once
    EXPECT_EQ(picture.m_pAnchorLine, boxCopy.getFirstLine());
}

TEST(Anchors, ComeOutOfTextWithoutAPage) {
    TextDocument document;
    CPage& first = *document.addPage().m_pPage;
    CPage& second = *document.addPage().m_pPage;
    CFrame& group = *document.m_Frames.append(std::make_unique<CFrame>(FrameType::group));
    group.createContent();
    // The group stands on the first page while its child box is on the second, so removing the
    // second page leaves the box alive without a page.
    group.setPage(document, &first, kAllParts);
    CFrame& box = *group.getChildren()->append(createTextFrame(document, second, {0, 0, 1000, 1000}));
    CFrame& picture = AddInline(document, second);
    ASSERT_TRUE(attachAnchorAt(picture, box.getFirstLine(), 0));

    document.m_Pages.removePages(2, 1);
    EXPECT_EQ(box.m_pPage, nullptr);
    EXPECT_EQ(picture.m_pPage, nullptr);
    // Neither the frame nor the box around its anchor has a page now, so detaching must manage
    // without one.
    detachAnchor(document, picture);
    EXPECT_EQ(picture.m_pAnchorLine, nullptr);
    EXPECT_EQ(box.getPlainText(), u"\r\n");
}

TEST(Anchors, GoWithAllCharactersBehindAPlace) {
    TextDocument document;
    CLine& line = TextDocument::addLine(document.addPage(), u"abc\n");
    const CFrame& frame = document.addAnchored(line, 2);
    // The line is a, b, anchor, c and line end. Adding this count to index 1 would overflow
    // int32_t, so it has to be limited to the 4 characters that remain.
    ASSERT_TRUE(deleteChars(document, line, 1, std::numeric_limits<int32_t>::max(), Undo::unrecorded));
    EXPECT_EQ(line.getCharCount(), 1);
    EXPECT_EQ(frame.m_pAnchorLine, nullptr);
}

// ---- Copies

TEST(CopiedFrames, BringWhatHangsInThem) {
    TextDocument document;
    CFrame& column = document.addPage();
    CPage& page = *column.m_pPage;
    CFrame& group = *document.m_Frames.append(std::make_unique<CFrame>(FrameType::group));
    group.setId(document.newFrameId());
    group.createContent();
    CFrame& box = *group.getChildren()->append(createTextFrame(document, page, {0, 0, 1000, 1000}));
    CFrame& picture = AddInline(document, page);
    ASSERT_TRUE(attachAnchorAt(picture, box.getFirstLine(), 0));

    CFrame& copy = *document.m_Frames.append(copyFrame(document, group));
    CFrame& boxCopy = *copy.getChildren()->getFirst();
    const CFrame* pictureCopy = boxCopy.getFirstLine()->getChar(0)->getAnchoredFrame(&document);
    ASSERT_NE(pictureCopy, nullptr);
    // Three originals and three copies need six different ids. Sorting comes first because
    // std::unique only finds equal neighbours.
    std::vector<int32_t> ids{group.getId(), box.getId(),     picture.getId(),
                             copy.getId(),  boxCopy.getId(), pictureCopy->getId()};
    std::sort(ids.begin(), ids.end());
    EXPECT_EQ(std::unique(ids.begin(), ids.end()), ids.end());
    EXPECT_EQ(picture.m_pAnchorLine, box.getFirstLine());
    EXPECT_EQ(pictureCopy->m_pAnchorLine, boxCopy.getFirstLine());
    EXPECT_EQ(boxCopy.getPlainText(), box.getPlainText());

    // Destroys the box whose line held the picture's anchor; the picture itself stays in the
    // document, unhooked, and the copies keep their own link.
    document.m_Frames.remove(group);
    EXPECT_EQ(picture.m_pAnchorLine, nullptr);
    EXPECT_EQ(pictureCopy->m_pAnchorLine, boxCopy.getFirstLine());
}

TEST(CopiedFrames, SurviveAFrameThatHangsInItself) {
    TextDocument document;
    CFrame& column = document.addPage();
    CFrame& box = *document.m_Frames.append(createTextFrame(document, *column.m_pPage, {0, 0, 1000, 1000}));
    // Makes a cycle: the box hangs in a line that it contains itself. Moving it, asking whether it
    // hangs in body text and copying it must all come to an end.
    ASSERT_TRUE(attachAnchorAt(box, box.getFirstLine(), 0));
    box.moveTo({100, 100, 1100, 1100});
    EXPECT_EQ(box.m_rcFrame, VxRect(100, 100, 1100, 1100));
    EXPECT_FALSE(isAnchoredInBodyText(box));
    // The anchor character reads as a space in plain text, ahead of the line end.
    EXPECT_EQ(copyFrame(document, box)->getPlainText(), u" \r\n");
}

}  // namespace
}  // namespace kx
