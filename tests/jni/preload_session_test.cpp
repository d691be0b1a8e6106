#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(PreloadSessionTest, ClosedNotesAreReadChangedAndDrawnThroughTheirOwnChannels) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");

    EXPECT_EQ(RunJavaProgram(folder, "PreloadSession"), R"(refused: OnPreOpen(-4)
refused too:
written: false
nothing to close: OnPreClose(1)
close: OnCloseDoc()
end: OnCloseDoc() OnFinalizeComplete()
open: OnPreTimerStart() OnPreOpenPageMove(1, 1, 1)(1, 2, 1) OnPreOpen(1) OnPreTimerStop()
2 pages, 1 video, 1 on page 1, recording true
page: OnPreTimerStart() OnPreOpenPageMove(2, 2, 1) OnPreTimerStop()
text: two apples
search: OnPreTimerStart() OnPreSearchMode(3, 0, 0, 0)(1, 2, 2, 0) OnPreTimerStop()
stop: OnPreSearchMode(1, 2, 2, 0) OnPreTimerStart() OnPreTimerStop()
objects: OnPreTimerStart() OnPreObjectSearch(0, []) OnPreTimerStop()
objects: OnPreTimerStart() OnPreObjectTypeSearch(2, [1], [4]) OnPreTimerStop()
objects: OnPreTimerStart() OnPreObjectNameSearch([1], [4], [0]) OnPreTimerStop()
thumbnail: OnPreTimerStart() OnPreDrawThumbnail(1) OnPreTimerStop()
idle thumbnail: OnPreTimerStart() OnPreDrawThumbnail(1) OnPreTimerStop()
suspended: OnPreTimerStop()
resumed: OnPreTimerStart() OnPreTimerStop()
named: second 2
picture: OnPreTimerStart() OnPreDrawThumbnail(1) OnPreTimerStop()
picture: OnPreDrawThumbnail(1) OnPreTimerStop()
has a background: true
print: OnPreTimerStart() OnPrePrintMode(1, printimg_0001.jpg)(0, null) OnPreTimerStop()
export: OnPreTimerStart() OnPreSaveDoc(1) OnPreTimerStop()
save: OnPreTimerStart() OnPreSaveDoc(1) OnPreTimerStop()
close: OnPreTimerStop() OnPreClose(1)
made: true true
locked: OnPreTimerStart() OnPreOpen(-5) OnPreTimerStop()
print nothing: OnPrePrintedCount(0)
unlocked: OnPreTimerStart() OnPreOpenPageMove(1, 1, 1)(1, 2, 1) OnPreOpen(1) OnPreTimerStop()
close: OnPreTimerStop() OnPreClose(1)
workbook: OnPreTimerStart() OnSetFormulaFieldText() OnSetFormulaFieldSelection(0, 0) OnSetNameBoxText(A1) OnPreOpenPageMove(1, 3, 1)(1, 3, 1) OnPreOpen(1) OnPreTimerStop()
save: OnPreTimerStart() OnPreSaveDoc(1) OnPreTimerStop()
save nowhere: OnPreTimerStart() OnPreSaveDoc(-16) OnPreTimerStop()
close: OnPreTimerStop() OnPreClose(1)
PDF: OnPreTimerStart() OnPreOpenPageMove(1, 1, 1) OnPreOpen(1) OnPreTimerStop()
close: OnPreTimerStop() OnPreClose(1)
new: OnPreTimerStart() OnPreOpenPageMove(1, 1, 1)(1, 2, 1) OnPreOpen(1) OnPreTimerStop()
close: OnPreTimerStop() OnPreClose(1)
preview: OnPreviewInitComplete(1) OnPreviewTimerStart()() OnPreviewTimerStop()() OnDrawPreviewBitmap() OnExitPreviewMode(1)
table.xlsx: 100 x 150
photo.jpg: 100 x 150
preview given up: OnPreviewInitComplete(1) OnPreviewTimerStart() OnPreviewTimerStop()
preview without room: OnPreviewInitComplete(1) OnPreviewTimerStart() OnExitPreviewMode(-1)(1) OnPreviewTimerStop()
images: OnTVKImageInitComplete(1) OnTVKImageTimerStart()() OnTVKImageTimerStop()() OnDrawTVKImageBitmap(1, 4)(2, 4) OnExitTVKImageMode(2, 4)
)");
}

}  // namespace
}  // namespace kx
