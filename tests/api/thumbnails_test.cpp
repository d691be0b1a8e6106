// Small pictures of pages, as the app asks for them.

#include <gtest/gtest.h>

#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Sends thumbnail requests to the engine and checks which page pictures come back, in what order
// and in what form. The fixture writes and opens a small document and then starts to listen:
// thumbnail results pile up in one list, and the joint preview of two pages is kept apart from
// them. A test sends an event, ticks the engine until it is idle and then reads what was gathered.
// The list keeps growing from one request to the next, so tests that ask repeatedly clear it in
// between.
constexpr int kPages = 5;

class ThumbnailsTest : public EngineTest {
protected:
    ThumbnailsTest() {
        SetDocumentDriver(nullptr);
        start();
        // Has to be set before the ticks below, in which the background pictures are made. While
        // it is false, requests are refused as well.
        Globals().properties.makeThumbnails = true;
        open(writePages().c_str());
        tickUntilIdle();
        // Set only after the engine has come to rest, so that nothing reported while the document
        // was opened gets into the list.
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::thumbnail) pages.push_back(result.data.as<PictureResult>());
            if (result.code == ResultCode::drawn && result.value == 2)
                preview = result.data.as<PictureResult>();
        };
    }

    // Red on the left, and on page n white from n tenths of its width on.
    std::string writePages() {
        MemoObject document;
        document.m_Header.m_nPageCount = kPages;
        for (int32_t number = 1; number <= kPages; ++number) {
            MemoPage& page = document.addPage();
            page.m_Header.m_nExtentX = 6000;
            page.m_Header.m_nExtentY = 12000;
            auto& box = page.addItem<MemoStyledBox>();
            // Page 4 is red up to 600 * 4 = 2400 of 6000 units, which is pixel 40 in a picture 100
            // pixels wide.
            box.m_Rect = {0, 0, 600 * number, page.m_Header.m_nExtentY};
            // Red is the lowest byte of this colour, but the topmost five bits of the 16-bit
            // pixels that the tests read.
            box.m_nStyle = document.internLineStyle({.m_nFillColor = 0x0000FF});
        }
        document.saveToFile(folder / "pages.xmv");
        return folder / "pages.xmv";
    }

    TestFolder folder;
    std::vector<PictureResult> pages;
    PictureResult preview;
};

// No request is sent here: the pictures must already be there from the ticks in the constructor.
TEST_F(ThumbnailsTest, TheyAreMadeInTheBackground) {
    for (int32_t page = 1; page <= kPages; ++page) {
        EXPECT_TRUE(GetEngineContext()->pages.find(page)->thumbnail) << page;
    }
}

TEST_F(ThumbnailsTest, TheAppGetsThemAsFiles) {
    EXPECT_EQ(send(EventCode::thumbnails, ThumbnailEvent{.kind = ThumbnailKind::intoFiles,
                                                         .count = 1,
                                                         .width = 100,
                                                         .height = 200,
                                                         .page = 4,
                                                         .format = ThumbnailFormat::png,
                                                         .folder = folder.path()}),
              kRequestTaken);
    tickUntilIdle();
    ASSERT_EQ(pages.size(), 1u);
    EXPECT_EQ(pages[0].number, 4);
    EXPECT_EQ(pages[0].file, folder / "thumb_img004.png");
    EngineBitmap picture;
    ASSERT_TRUE(picture.loadFile(pages[0].file, {}));
    ASSERT_EQ(picture.getSize(), (PixelSize{100, 200}));
    // Row 100 is halfway down the 200 rows. The red of page 4 ends at column 40, so column 35 must
    // be red and column 50 white. A pixel has red in bits 11 to 15 and blue in bits 0 to 4, each
    // up to 31; the limits leave room for scaling and rounding.
    const auto* middle = picture.pixels()->row16(100);
    EXPECT_GT(middle[35] >> 11, 28);
    EXPECT_LT(middle[35] & 31, 8);
    EXPECT_GT(middle[50] & 31, 28);
    // A request for files is done once they are delivered, so it no longer stands in the status.
    EXPECT_EQ(Status().thumbnails.kind, ThumbnailKind::none);
}

TEST_F(ThumbnailsTest, TheAppGetsThoseAroundTheCurrentPage) {
    const auto pagesAround = [this](int32_t current, int32_t count) {
        send(EventCode::goToPage, NumberEvent{current});
        tickUntilIdle();
        // Drops what the page change itself may have delivered, so that only answers to the next
        // request are counted.
        pages.clear();
        send(EventCode::thumbnails,
             ThumbnailEvent{
                 .kind = ThumbnailKind::aroundCurrentPage, .count = count, .width = 100, .height = 200});
        tickUntilIdle();
        std::vector<int32_t> numbers;
        // A picture of the wrong width is entered as page 0, which makes the comparison of the
        // numbers fail too.
        for (const PictureResult& page : pages) numbers.push_back(page.width == 100 ? page.number : 0);
        send(EventCode::thumbnails, ThumbnailEvent{});
        tickUntilIdle();
        return numbers;
    };
    // The expected numbers start half the count, rounded down, before the current page, but not
    // before page 1, and stop at the last page. For page 2 and count 5 that is 2 - 2 = 0, raised
    // to 1, hence 1 to 5; for page 5 and count 3 it is 4, and page 6 does not exist.
    EXPECT_EQ(pagesAround(2, 5), (std::vector<int32_t>{1, 2, 3, 4, 5}));
    EXPECT_EQ(pagesAround(4, 2), (std::vector<int32_t>{3, 4}));
    EXPECT_EQ(pagesAround(5, 3), (std::vector<int32_t>{4, 5}));
}

TEST_F(ThumbnailsTest, TheAppGetsOthersWhenTheEngineIsIdle) {
    const auto pagesOf = [this](const ThumbnailEvent& request) {
        pages.clear();
        send(EventCode::thumbnails, request);
        tickUntilIdle();
        std::vector<int32_t> numbers;
        for (const PictureResult& page : pages) numbers.push_back(page.number);
        return numbers;
    };
    EXPECT_EQ(pagesOf({.kind = ThumbnailKind::fromPage, .count = 3, .width = 100, .height = 200, .page = 2}),
              (std::vector<int32_t>{2, 3, 4}));
    EXPECT_EQ(pagesOf({.kind = ThumbnailKind::inBackground, .count = 3, .width = 100, .height = 200}),
              (std::vector<int32_t>{1, 2, 3}));
}

TEST_F(ThumbnailsTest, TheAppMayAskForOthersAtAnyTime) {
    const auto askFor = [this](int32_t count) {
        send(EventCode::thumbnails,
             ThumbnailEvent{
                 .kind = ThumbnailKind::aroundCurrentPage, .count = count, .width = 100, .height = 200});
    };
    const auto numbers = [this] {
        std::vector<int32_t> numbers;
        for (const PictureResult& page : pages) numbers.push_back(page.number);
        return numbers;
    };
    // Each round lets the engine get one tick further into its work before the request arrives,
    // from no tick at all up to nine. The page alternates between 2 and 3, so a picture left over
    // from the round before would show up as a wrong number.
    for (int ticks = 0; ticks < 10; ++ticks) {
        send(EventCode::thumbnails, ThumbnailEvent{});
        send(EventCode::goToPage, NumberEvent{ticks % 2 + 2});
        for (int i = 0; i < ticks; ++i) tick();
        pages.clear();
        askFor(1);
        tickUntilIdle();
        EXPECT_EQ(numbers(), std::vector<int32_t>{ticks % 2 + 2}) << ticks;
    }
    pages.clear();
    // Keeps a copy of the fixture's listener and calls it first, so the size already includes the
    // picture just delivered. The second request therefore goes out from within the first result,
    // and only once, as the list then grows past 1.
    listener = [this, askFor, hear = listener](const ResultRecord& result) {
        hear(result);
        if (result.code == ResultCode::thumbnail && pages.size() == 1) askFor(3);
    };
    askFor(1);
    tickUntilIdle();
    // The last round left page 3 current. The first request gives 3, and the one made while it was
    // being delivered gives 2, 3 and 4.
    EXPECT_EQ(numbers(), (std::vector<int32_t>{3, 2, 3, 4}));
}

// As a zoom or a search does in a PDF.
TEST_F(ThumbnailsTest, ThoseThatWereInterruptedAreMadeAfterwards) {
    std::vector<int32_t> numbers;
    listener = [&numbers](const ResultRecord& result) {
        if (result.code != ResultCode::thumbnail) return;
        numbers.push_back(result.data.as<PictureResult>().number);
        // Cancels the page task from within the second result. The count passes 2 just once, so
        // the repeated run is left alone.
        if (numbers.size() == 2) AbortTaskSlot(TaskSlot::pageTask, kJobCancelled);
    };
    send(EventCode::thumbnails,
         ThumbnailEvent{
             .kind = ThumbnailKind::aroundCurrentPage, .count = kPages, .width = 100, .height = 200});
    tickUntilIdle();
    // The interrupted request starts over from its first page instead of going on at page 3, so 1
    // and 2 are reported twice.
    EXPECT_EQ(numbers, (std::vector<int32_t>{1, 2, 1, 2, 3, 4, 5}));
}

TEST_F(ThumbnailsTest, TwoPagesAreShownAboveEachOther) {
    EXPECT_EQ(send(EventCode::thumbnails, ThumbnailEvent{.kind = ThumbnailKind::twoPages, .count = 2}),
              kRequestTaken);
    tickUntilIdle();
    // These must hold before the pixels are read below, as the index of a pixel is its row times
    // the width plus its column.
    ASSERT_EQ(preview.width, 480);
    ASSERT_EQ(preview.height, 800);
    const VxRect upper = GetEngineContext()->pages.find(1)->previewRect;
    const VxRect lower = GetEngineContext()->pages.find(2)->previewRect;
    // Both sides keep the 1:2 shape of the page, 6000 by 12000. Two heights of 390 take 780 of the
    // 800 rows, which leaves 20 for the gaps.
    EXPECT_EQ(upper.right - upper.left, 195);
    EXPECT_EQ(upper.bottom - upper.top, 390);
    EXPECT_GT(lower.top, upper.bottom);
    // Each has a black frame.
    for (const VxPoint corner : {VxPoint(upper.left, upper.top), VxPoint(lower.right - 1, lower.bottom - 1)})
        EXPECT_EQ(preview.pixels[corner.y * preview.width + corner.x], 0);
}

TEST_F(ThumbnailsTest, ThoseOfOneDocumentDoNotHideTheNext) {
    send(EventCode::thumbnails,
         ThumbnailEvent{
             .kind = ThumbnailKind::aroundCurrentPage, .count = 3, .width = 100, .height = 200, .page = 1});
    tickUntilIdle();
    // With a page given, the request yields a single picture, although the count is 3 and pages 2
    // and 3 exist.
    EXPECT_EQ(pages.size(), 1u);
    bool isShown = false;
    // Gathers with |= so that results after the drawing cannot reset the flag.
    listener = [&](const ResultRecord& result) { isShown |= result.code == ResultCode::drawn; };
    send(EventCode::newDocument,
         NewDocumentEvent{.path = folder / "new.docx", .screenWidth = 480, .screenHeight = 800});
    tickUntilIdle();
    EXPECT_TRUE(isShown);
}

TEST_F(ThumbnailsTest, RequestsAreRefusedUntilTheAppWantsThumbnails) {
    Globals().properties.makeThumbnails = false;
    EXPECT_EQ(send(EventCode::thumbnails, ThumbnailEvent{.kind = ThumbnailKind::twoPages}), kRequestRefused);
}

}  // namespace
}  // namespace kx
