/*
 * Checks the bridge between engine and Java in both directions. Results go into a channel such as
 * BEventProcess, and the test reads which listener calls came out, with their arguments. Other
 * tests let the engine ask Java for texts, scroll values and scaling, or copy pixels into a Java
 * bitmap. The request handler and the registered listener outlast a single call, so tests that
 * change them must leave nothing behind that disturbs the next.
 */
#include <gmock/gmock.h>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/filter_menu.h"
#include "engine/common/platform_java.h"
#include "engine/jni/events/post.h"
#include "engine/jni/java_bitmap.h"
#include "tests/function_task.h"
#include "tests/jni/app_test.h"

namespace kx {
namespace {

class BridgeTest : public AppTest {
protected:
    // Takes away the handler a test may have set, before the base destructor leaves the Java
    // frame.
    ~BridgeTest() override { SetRequestHandler(nullptr); }
};

// Builds a result whose event is fixed at 50, so cases differ only in code, data and value.
// Without data, the record carries an empty AnyRecord.
ResultRecord Result(int code, AnyRecord data = {}, int32_t value = 0) {
    return {.event = 50, .code = ResultCodeOf(code), .value = value, .data = std::move(data)};
}

TEST_F(BridgeTest, AnswersBecomeListenerCalls) {
    VxFilterMenus menus;
    // Makes menus[1] the open one. Its two items differ in every flag, so the expected lists
    // [false, true] and [true, false] would show a swap of the two flag arrays.
    menus.focused = 1;
    menus[1].add("사과", VxFilterMenuItem::kWithCheckMark).checked = true;
    menus[1].add("🍐", VxFilterMenuItem::kPlain).fixed = true;
    VxFilterMenus closed;
    std::vector<VxFormulaRangeInfo> ranges(1);
    SelectionReport selection;
    // Only these few fields are set, so their places in the long flat array show how the report is
    // laid out; the caret frame kind comes last.
    selection.kind = 3;
    selection.handles[1] = {10, 20, 3};
    selection.caretFrameKind = 2;
    const Annotation note = {.page = 4, .index = 1, .kind = 5, .left = 0.5f, .text = "ملاحظة"};

    // The same code can lead to different calls: 9 gives OnTimerStart, OnPreTimerStart or others
    // depending on the channel, and 261 reports its value 48 without data but the status when
    // there is a SheetActionResult. Some failures are translated: for 773, status -1 becomes -4
    // when the first value is 2 but stays -1 when it is 3. The value 0x20005 is split into its
    // upper and lower 16 bits, 2 and 5.
    const struct {
        ResultRecord result;
        // Several calls are joined by a line break; an empty string means that the listener must
        // hear nothing.
        const char* call;
        Dispatcher channel = BEventProcess;
    } cases[] = {
        {Result(5, LoadResult{.error = -22}), "OnLoadFail(-22)"},
        {Result(7, PageMoveResult{.status = 1, .page = 2, .pageCount = 3}), "OnPageMove(2, 3, 1)"},
        {Result(3, ProgressResult{.kind = 1, .value = 9, .percent = 40}), "OnProgress(1, 40)"},
        {Result(9), "OnTimerStart()"},
        {Result(9), "OnPreTimerStart()", BEventProcessExtended},
        {Result(9), "OnPreviewTimerStart()", BPreviewEventProcess},
        {Result(9), "OnTVKImageTimerStart()", BTVKImageEventProcess},
        {Result(16, PrintResult{.kind = 2, .page = 12}), "OnPrintedCount(12)"},
        {Result(16, PrintResult{.kind = 1, .page = 1, .width = 5, .height = 6}, 1),
         "OnGetPrintBitmap(5, 6)\nOnPrintMode(0, null)"},
        {Result(16), "OnPrintMode(0, null)"},
        {Result(21, HyperlinkResult{.found = 1, .target = "https://예.kr/🗒"}),
         "OnPDFHyperLink(https://예.kr/🗒)"},
        {Result(26), "OnTextToSpeachString(null)"},
        {Result(52), "OnPreOpen(1)", BEventProcessExtended},
        {Result(261, {}, 48), "OnSaveDoc(48)"},
        {Result(261, SheetActionResult{.status = 1}, 48), "OnSaveDoc(1)"},
        {Result(262), ""},
        {Result(262, UndoResult{{1, 2, 3}}), "OnUndoOrRedo(1, 2, 3)"},
        {Result(262, SheetActionResult{.status = 7}), "OnUndoOrRedo(0, 0, 0)"},
        {Result(278, SheetActionResult{.status = -1}), "OnNotify(-257)"},
        {Result(279, ClipboardResult{2, 1, "/a.html", "글"}), "OnEditCopyCut(2, 1, 글, /a.html)"},
        {Result(280, ClipboardResult{2, 1, "/a.html", "글"}), ""},
        {Result(280, SheetActionResult{.status = -1}), "OnNotify(-257)"},
        {Result(292, selection),
         "OnObjectPoints([0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, "
         "0, 0, 0, 10, 20, 3, 0, 0, 0, 0, 0, 0, 2])"},
        {Result(512, SheetActionResult{.status = 0}), "OnNewDoc(0)"},
        {Result(512), "OnNewDoc(1)"},
        {Result(564), ""},
        {Result(773, SheetActionResult{.status = -1, .values = {2}}), "OnSheetEdit(2, -4)"},
        {Result(773, SheetActionResult{.status = -1, .values = {3}}), "OnSheetEdit(3, -1)"},
        {Result(778, SheetActionResult{.status = 0}), "OnNotify(-257)"},
        {Result(779, SheetActionResult{.status = 1}), ""},
        {Result(787, SheetActionResult{.status = -3}), "OnSheetSort(-6)"},
        {Result(788, SheetActionResult{.status = 0}), ""},
        {Result(799, FormulaRangesResult{&ranges}), ""},
        {Result(801, FilterMenusResult{&menus}),
         "OnSheetAutoFilterMenu(1, [사과, 🍐], [false, true], [true, false], 2)"},
        {Result(801, FilterMenusResult{&closed}), ""},
        {Result(802, FilterMenusResult{&menus}),
         "OnSheetAutoFilterIndexCellRect([-1, -1, -1, -1, -1, -1, -1, -1], 2)"},
        {Result(1032, SlideResult{.width = 9, .height = 8, .slide = 4, .title = u"제목"}),
         "OnPptGetSlidesBitmap(0, 4, 9, 8, 제목)"},
        {Result(1286, ObjectSearchResult{4, {1, 2}, {3, 4}, {}}),
         "OnTavloObjectTypeSearch(4, [1, 2], [3, 4])"},
        {Result(1286, ObjectSearchResult{5, {1}, {3}, {}}), ""},
        {Result(1537, AnnotationsResult{}), ""},
        {Result(1538, AnnotationResult{2, note}),
         "OnUpdateAnnotation(2, 4, 1, 5, ملاحظة, 0.5, 0.0, 0.0, 0.0)"},
        {Result(1, {}, 0x20005), "OnExitTVKImageMode(2, 5)", BTVKImageEventProcess},
    };
    // heard() empties the record after each case, so no call leaks into the next. The order
    // matters for 801 and 802, which share menus.
    for (const auto& c : cases) {
        c.channel(c.result);
        EXPECT_EQ(heard(), c.call) << "result " << static_cast<int>(c.result.code);
    }
    // Menus and ranges travel as pointers, and the bridge writes back through them: the focus goes
    // from 1 to -1, and the range gets its handle although no call was recorded for it.
    EXPECT_EQ(menus.focused, -1);
    EXPECT_EQ(ranges[0].handle, VxRect(0, 1, 2, 3));
}

// The app's bitmap may have another size than it was asked for, and rows with gaps.
TEST_F(BridgeTest, PicturesFillWhatTheyShareWithTheBitmap) {
    std::vector<uint16_t> pixels(7 * 5);
    // Gives every pixel its own value, 0x1000 to 0x1022. None is 0, so a copied pixel can't be
    // mistaken for an untouched one.
    for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = static_cast<uint16_t>(0x1000 + i);
    const PictureResult picture = {.pixels = pixels.data(), .width = 7, .height = 5, .number = 3};
    const auto preview = [&] {
        BTVKImageEventProcess(Result(8, picture));
        return heard();
    };
    EXPECT_EQ(preview(), "OnTavloGetTVKImageBitmap(7, 5)");  // no bitmap given

    // Gives bitmaps of 7 x 5, 5 x 7 and 10 x 2: the same size, narrower but taller, and wider but
    // shorter.
    for (int less : {0, 2, -3}) {
        const auto bitmap = newBitmap(7 - less, 5 + less);
        ASSERT_TRUE(CopyIntoBitmap(bitmap, picture.pixels, 7, 5));
        LockedBitmap locked(m_env, bitmap.object);
        for (int y = 0; y < 5 + less; ++y) {
            for (int x = 0; x < 7 - less; ++x) {
                // Inside both sizes the pixel must match, outside the picture it must stay 0. In
                // the 5 x 7 bitmap, x 4 in row 1 is pixels[11], while rows 5 and 6 are 0.
                EXPECT_EQ(locked.row(y)[x], x < 7 && y < 5 ? pixels[y * 7 + x] : 0) << x << ", " << y;
            }
        }
    }
}

TEST_F(BridgeTest, WhatAListenerThrowsReachesTheCallerOfTheNative) {
    // Arms the listener to throw this exception from OnTimerStart.
    m_env->SetObjectField(
        m_app,
        m_env->GetFieldID(m_env->GetObjectClass(m_app), "thrownByTimerStart", "Ljava/lang/RuntimeException;"),
        newObject("java/lang/IllegalStateException"));
    // Sends a second result while the exception of the first is still on its way; both calls must
    // be heard, and the exception must still reach the caller of IReDraw.
    SetRequestHandler([](const GuiEventRecord&, Dispatcher channel) -> int32_t {
        channel(Result(9));
        channel(Result(10));
        return kRequestTaken;
    });
    call("IReDraw");
    jthrowable thrown = m_env->ExceptionOccurred();
    // Cleared before the assertions, because JNI forbids most calls, such as FindClass and those
    // in heard(), while an exception is pending.
    m_env->ExceptionClear();
    ASSERT_TRUE(thrown);
    EXPECT_TRUE(m_env->IsInstanceOf(thrown, m_env->FindClass("java/lang/IllegalStateException")));
    EXPECT_EQ(heard(), "OnTimerStart()\nOnTimerStop()");
}

TEST_F(BridgeTest, AnIncompleteListenerIsReportedToJava) {
    // A plain Object has none of the listener's methods, so registering fails and leaves a Java
    // exception pending, which must be cleared before going on.
    EXPECT_FALSE(registerResultCallBack(m_env, newObject("java/lang/Object")));
    EXPECT_TRUE(m_env->ExceptionCheck());
    m_env->ExceptionClear();
    // After the failed registration, a result must pass without reaching the Recorder.
    BEventProcess(Result(4));
    EXPECT_EQ(heard(), "");
}

TEST_F(BridgeTest, JobsAskTheAppOnItsOwnStack) {
    std::optional<ResourceText> text;
    SheetScrollInfo scroll;
    // The lambda writes to locals by reference, and they are read right afterwards, so the task
    // has to be finished when RunAsTask returns.
    RunAsTask([&] {
        text = LoadResString(7);
        scroll = BOnGetSheetScrollIInfo();
    });
    ASSERT_TRUE(text);
    // The text mixes Hangul, Arabic and a character that needs two UTF-16 units, so a conversion
    // that loses any of them fails.
    EXPECT_EQ(text->text, u"메모 مرحبا 🗒");
    EXPECT_TRUE(text->isHint);
    EXPECT_EQ(scroll.values[3], 4);
}

TEST_F(BridgeTest, ScalesThroughTheApp) {
    std::vector<uint16_t> source(8 * 4), target(5 * 5, 0xFFFF);
    // Each source row holds its own number, so the target shows which row was read.
    for (int y = 0; y < 4; ++y) std::fill_n(source.begin() + y * 8, 8, static_cast<uint16_t>(y));
    // Doubled, with the left and lower part outside.
    ASSERT_TRUE(AndroidScaler({target.data(), 5, 5}, {-2, 1, 6, 8}, {source.data(), 8, 4}, {1, 0, 3, 4}));
    // Rectangles are x, y, width, height. The 3 x 4 part becomes 6 x 8 at (-2, 1), so columns 0 to
    // 3 are written from row 1 on, two target rows for each source row. Row 0 and column 4 keep
    // 0xFFFF.
    EXPECT_THAT(target, testing::ElementsAre(0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF, 0xFFFF,  //
                                             0, 0, 0, 0, 0xFFFF,                      //
                                             0, 0, 0, 0, 0xFFFF,                      //
                                             1, 1, 1, 1, 0xFFFF,                      //
                                             1, 1, 1, 1, 0xFFFF));
    // Refused because the target starts at x 5, just past the 5 columns, and nothing would be
    // visible.
    EXPECT_FALSE(AndroidScaler({target.data(), 5, 5}, {5, 0, 4, 4}, {source.data(), 8, 4}, {0, 0, 4, 4}));
    // Refused because the source part reaches x 10 in a picture 8 wide; unlike the target, the
    // source isn't clipped here.
    EXPECT_FALSE(AndroidScaler({target.data(), 5, 5}, {0, 0, 4, 4}, {source.data(), 8, 4}, {6, 0, 4, 4}));
}

}  // namespace
}  // namespace kx
