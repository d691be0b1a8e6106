// From the app's request to open a file to the picture of its first page, and on to others: everything goes
// through the exported function, and nothing is left out between it and the file.

#include <gtest/gtest.h>

#include "engine/api/exports/view_queries.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/scoped_value.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/page_preparation.h"
#include "tests/api/engine_fixture.h"
#include "tests/image/plain_tiff.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Opens memo files and pictures from disk and looks at the pixels and answers that reach the app.
// The listener copies each drawn picture into screen, where pixelAt and middle read it after the
// request has come to rest. writePages makes documents whose pages differ in colour, so that one
// pixel tells which page is shown. openAndShow and goTo send a request and tick until the engine
// is idle; a test that sets a listener of its own has to pass results on if it needs the screen.
class FirstPageTest : public EngineTest {
protected:
    FirstPageTest() {
        SetDocumentDriver(nullptr);
        listener = [this](const ResultRecord& result) {
            if (result.code != ResultCode::drawn) return;
            const auto& picture = result.data.as<PictureResult>();
            width = picture.width;
            screen.assign(picture.pixels, picture.pixels + picture.width * picture.height);
        };
        start();
        // Drops what starting has answered, so that a test's first call to answers() begins with
        // its own requests.
        answers();
    }

    // Pages of the screen's size, each all in one colour, but for those that are damaged.
    std::string writePages(const std::vector<uint32_t>& colors, int32_t damagedPage = 0,
                           DocumentType type = DocumentType::none) {
        constexpr std::u16string_view kMark = u"here";
        MemoObject document;
        document.m_Header.m_nPageCount = static_cast<uint16_t>(colors.size());
        document.m_Header.m_nDocKind = type;
        for (uint32_t color : colors) {
            MemoPage& page = document.addPage();
            // There are 15 units to a pixel: 7200 by 12000 units fill the screen of 480 by 800.
            page.m_Header.m_nExtentX = 480 * 15;
            page.m_Header.m_nExtentY = 800 * 15;
            // The page has already been added, so the count is its number from 1 on; a damagedPage
            // of 0 matches none.
            if (static_cast<int32_t>(document.m_Pages.size()) == damagedPage) page.m_Name = RefString(kMark);
            auto& box = page.addItem<MemoStyledBox>();
            box.m_Rect = {0, 0, page.m_Header.m_nExtentX, page.m_Header.m_nExtentY};
            box.m_nStyle = document.internLineStyle({.m_nFillColor = color});
        }
        const std::string path = folder / "pages.xmv";
        document.saveToFile(path);
        if (damagedPage != 0) {
            std::string file = ReadTestFile(path);
            // The text is stored with two bytes to a character. The length of 8 is given because
            // the zeros would otherwise end the literal. Only the damaged page has this name, so
            // the first match is the right one.
            const size_t name = file.find(std::string_view("h\0e\0r\0e\0", 8));
            // The byte becomes 127 where the name has 4 characters, and the page can no longer be
            // read.
            file[name - 2] = '\x7F';  // the length of the page's name
            WriteTestFile(path, file);
        }
        return path;
    }

    void openAndShow(const std::string& path) {
        // Says only that the request was taken. Whether the file opened is told by the answers or
        // by the engine's context.
        EXPECT_EQ(open(path.c_str()), kRequestTaken);
        tickUntilIdle();
    }
    void goTo(EventCode where, int32_t page = 0) {
        EXPECT_EQ(send(where, NumberEvent{page}), kRequestTaken);
        tickUntilIdle();
    }

    // Rows follow one another without gaps: (240, 400) on a width of 480 is element 192240.
    // Without a picture, at() throws and the test fails instead of reading beyond the end.
    uint16_t pixelAt(int32_t x, int32_t y) { return screen.at(static_cast<size_t>(y) * width + x); }
    uint16_t middle() { return pixelAt(240, 400); }

    TestFolder folder;
    std::vector<uint16_t> screen;
    int32_t width = 0;
};

constexpr uint32_t kRed = 0x0000FF;  // 0x00BBGGRR
constexpr uint32_t kGreen = 0x00FF00;
constexpr uint32_t kBlue = 0xFF0000;
// The screen has five bits of red on top, six of green and five of blue, while the document's
// colours have red in the lowest byte.
constexpr uint16_t kRed565 = 0xF800;
constexpr uint16_t kGreen565 = 0x07E0;
constexpr uint16_t kBlue565 = 0x001F;

TEST_F(FirstPageTest, AMemoFileOpensAndIsPagedThrough) {
    openAndShow(writePages({kRed, kGreen, kBlue}));
    EXPECT_EQ(middle(), kRed565);
    const Answers opened = answers();
    // Compares the first six answers only; what follows them, while the engine comes to rest, is
    // left open.
    EXPECT_EQ(Answers(opened.begin(), opened.begin() + 6),
              (Answers{"0:9", "2:2", "2:3", "2:4 1", "2:7 1 1/3", "337:52"}));

    goTo(EventCode::nextPage);
    EXPECT_EQ(middle(), kGreen565);
    goTo(EventCode::lastPage);
    EXPECT_EQ(middle(), kBlue565);
    goTo(EventCode::goToPage, 1);
    EXPECT_EQ(middle(), kRed565);
    EXPECT_EQ(GetEngineContext()->currentPage, 1);
}

TEST_F(FirstPageTest, PagesOfTheWebComeToRestWithoutSmallPictures) {
    Globals().properties.makeThumbnails = true;
    // There is no check of its own for coming to rest: tickUntilIdle has to return with the first
    // page drawn.
    openAndShow(writePages({kRed, kGreen, kBlue}, 0, DocumentType::html));
    EXPECT_EQ(middle(), kRed565);
}

TEST_F(FirstPageTest, APageIsLaidOutForTheScreenAndShownAgain) {
    openAndShow(writePages({kRed, kGreen}));
    for (const EventCode request : {EventCode::refreshMode, EventCode::toggleTextFit}) {
        EXPECT_EQ(send(request), kRequestTaken);
        tickUntilIdle();
        // The order of the two requests matters: the first leaves the text fit on, and the toggle
        // then switches it off again.
        EXPECT_EQ(GetEngineContext()->hasFlag(PageView::kTextFit), request == EventCode::refreshMode);
        EXPECT_EQ(NeedsPagePreparation(*GetEngineContext()), PageNeeds::nothing);
    }
}

TEST_F(FirstPageTest, APageThatCannotBeReadIsEmptyAndTheOthersAreThere) {
    openAndShow(writePages({kRed, kGreen, kBlue}, 2));
    // Empties the list, so that the count below covers only what going to page 2 brings.
    answers();
    goTo(EventCode::goToPage, 2);
    EXPECT_EQ(middle(), 0xFFFF);
    const Answers told = answers();
    EXPECT_EQ(std::count(told.begin(), told.end(), "11:7 -4 2/3"), 1);
    goTo(EventCode::goToPage, 3);
    EXPECT_EQ(middle(), kBlue565);
}

TEST_F(FirstPageTest, APictureShowsWhatCanBeDecodedOrFailsWithTheReason) {
    const auto show = [&](const char* name, const std::string& file) {
        WriteTestFile(folder / name, file);
        int32_t error = 0;
        screen.clear();
        // The new listener takes down the error and passes the result on to the old one, which
        // draw has copied before the exchange. The old one is put back below, because the new one
        // refers to a variable of this call.
        const auto keepsScreen = std::exchange(listener, [&, draw = listener](const ResultRecord& result) {
            if (result.code == ResultCode::loadFailed) error = result.data.as<LoadResult>().error;
            draw(result);
        });
        openAndShow(folder / name);
        listener = keepsScreen;
        return error;
    };
    const std::string grey = PlainTiff(480, 800, 8, '\x80');
    // Six tenths of the file hold about 480 of the 800 rows, so row 200 is there. The grey 0x80
    // becomes 16, 32 and 16 in the screen's bits, which is 0x8410.
    ASSERT_EQ(show("cut.tif", grey.substr(0, grey.size() * 6 / 10)), 0);
    EXPECT_EQ(pixelAt(240, 200), 0x8410);
    EXPECT_EQ(show("header.tif", grey.substr(0, 200)), kErrorCannotOpen);
    EXPECT_EQ(show("depth.tif", PlainTiff(8, 8, 12, 0)), kErrorCannotOpen);

    // A progressive picture is decoded whole, and 8000 by 6000 pixels are too many for this heap.
    std::string photo = ReadTestFile(KX_TEST_DATA "/image/progressive.jpg");
    // Behind the two bytes of the marker come two of length and one of precision, then the height
    // and the width: 0x1770 is 6000 and 0x1F40 is 8000.
    photo.replace(photo.find("\xFF\xC2") + 5, 4, "\x17\x70\x1F\x40");
    EXPECT_EQ(show("photo.jpg", photo), kErrorOutOfMemory);
}

TEST_F(FirstPageTest, APictureFillsTheScreensWidth) {
    {
        EngineBitmap picture;
        ASSERT_TRUE(picture.create(400, 400));
        // On the screen 400 pixels become 480, so the border between red and blue moves from 200
        // to 240; the columns 100 and 380 lie well inside their halves.
        DibFillRect(*picture.pixels(), 0, 0, 200, 400, kRed, 255);
        DibFillRect(*picture.pixels(), 200, 0, 200, 400, kBlue, 255);
        ASSERT_TRUE(picture.saveToFile(folder / "a.png", kFormatPng));
    }
    openAndShow(folder / "a.png");
    // Pictures lose their lowest bits with a pattern.
    EXPECT_EQ(pixelAt(100, 400) & 0xF79E, kRed565 & 0xF79E);
    // The mask leaves out the lowest bit of red and blue and the two lowest of green.
    EXPECT_EQ(pixelAt(380, 400) & 0xF79E, kBlue565 & 0xF79E);
    // The picture is 480 rows high on a screen of 800 and, in the middle, covers rows 160 to 640.
    // Row 100 is background, which has much blue, whereas the red half has none.
    EXPECT_GT(pixelAt(100, 100) & kBlue565, 20);

    // The app asks for its size, for the place of a touch, and for a file of what it sees.
    EXPECT_EQ(VxGetImageInfo().width, 400);
    const std::optional<VxPagePoint> middle = VxGetTouchInfo(VxPoint(240, 400));
    ASSERT_TRUE(middle);
    // A touch turned into a place on the page and back must be the same point; a page that the
    // picture does not have gives nothing.
    EXPECT_EQ(*VxGetTouchInfo(*middle), VxPoint(240, 400));
    EXPECT_FALSE(VxGetTouchInfo(VxPagePoint{.page = 2}));
    ASSERT_TRUE(VxSaveScreenCapture(folder / "screen.jpg"));
    ASSERT_TRUE(VxSaveScreenCaptureEx(folder / "part.png", kFormatPng, {100, 300, 150, 340}));
    EngineBitmap saved;
    ASSERT_TRUE(saved.loadFile(folder / "part.png", {}));
    // The rectangle names its edges, not its size: 150 - 100 by 340 - 300.
    EXPECT_EQ(VxPoint(saved.width(), saved.height()), VxPoint(50, 40));
    EXPECT_FALSE(VxSaveScreenCapture(folder / "none/screen.jpg"));
}

TEST_F(FirstPageTest, ADocumentOpensWhereItWasLeft) {
    impNativeSetBookMarkPath(folder.path());
    Globals().properties.useBookmark = true;
    const std::string path = writePages({kRed, kGreen, kBlue});
    // Once page by page and once as a strip; both times the page, zoom, position and pixels must
    // come back.
    for (const bool inStrip : {false, true}) {
        openAndShow(path);
        send(EventCode::changeDisplay, NumberEvent{inStrip});
        goTo(EventCode::goToPage, 2);
        send(EventCode::setZoom, ZoomEvent{.zoom = 200});
        tickUntilIdle();
        send(EventCode::scrollBy, ScrollEvent{.dx = 30, .dy = -150});
        tickUntilIdle();
        // Pixels and place are copied before closing, since the context they are compared with
        // later is a new one.
        const std::vector<uint16_t> left = screen;
        const VxRect place = GetEngineContext()->layout->findLayoutPageRect(2);
        send(EventCode::close);

        openAndShow(path);
        const EngineContext& context = *GetEngineContext();
        EXPECT_EQ(context.isContinuous(), inStrip);
        EXPECT_EQ(context.currentPage, 2);
        EXPECT_EQ(context.zoom, 200);
        EXPECT_EQ(context.layout->findLayoutPageRect(2), place);
        EXPECT_TRUE(screen == left);
        goTo(EventCode::goToPage, 1);
    }
}

TEST_F(FirstPageTest, ADocumentClosesThoughMemoryHasNoRoomForItsPlace) {
    impNativeSetBookMarkPath(folder.path());
    Globals().properties.useBookmark = true;
    openAndShow(writePages({kRed}));
    answers();
    {
        // The ceiling is lowered to exactly what is in use, which leaves no room for more; the end
        // of the block puts it back.
        const ScopedValue full(g_HeapAccount.ceiling, g_HeapAccount.blocks + g_HeapAccount.objects);
        EXPECT_EQ(send(EventCode::close), kRequestTaken);
    }
    EXPECT_EQ(answers(), (Answers{"0:10", "4:6"}));
    EXPECT_EQ(GetEngineContext(), nullptr);
}

TEST_F(FirstPageTest, AnOpeningThatIsCancelledAtItsEndLeavesNoDocument) {
    const std::string path = writePages({kRed});
    listener = [this](const ResultRecord& result) {
        // The request to cancel is sent from within an answer, while the engine is still at work
        // on the opening.
        if (result.code == ResultCode::progress && result.data.as<ProgressResult>().percent == 100)
            send(EventCode::cancel);
    };
    openAndShow(path);
    EXPECT_EQ(GetEngineContext(), nullptr);
}

TEST_F(FirstPageTest, ADocumentIsShownThoughItsFirstPictureIsCancelled) {
    const auto show = listener;
    for (const ResultCode last : {ResultCode::loadComplete, ResultCode::pageMoved}) {
        const std::string path = writePages({kRed, kGreen});
        // A picture from the round before would otherwise pass for one of this round.
        screen.clear();
        bool isCancelled = false;
        listener = [&](const ResultRecord& result) {
            show(result);
            // The exchange lets the request out once, even if the same result comes again.
            if (result.code == last && !std::exchange(isCancelled, true)) send(EventCode::cancel);
        };
        openAndShow(path);
        EXPECT_TRUE(isCancelled);
        // Must hold before middle() is called, which cannot read an empty screen.
        ASSERT_FALSE(screen.empty());
        EXPECT_EQ(middle(), kRed565);
    }
}

TEST_F(FirstPageTest, FilesThatDoNotOpenSayWhy) {
    WriteTestFile(folder / "a.png", "not a picture");
    WriteTestFile(folder / "a.what", "anything");
    // A damaged picture and a missing file give -4, an ending that is not known gives -3, and each
    // is told exactly once.
    const std::pair<const char*, const char*> cases[] = {
        {"a.png", "2:5 -4"}, {"missing.xmv", "2:5 -4"}, {"a.what", "2:5 -3"}};
    for (const auto& [name, answer] : cases) {
        openAndShow(folder / name);
        const Answers told = answers();
        EXPECT_EQ(std::count(told.begin(), told.end(), answer), 1) << name;
        EXPECT_EQ(GetEngineContext(), nullptr);
    }
}

}  // namespace
}  // namespace kx
