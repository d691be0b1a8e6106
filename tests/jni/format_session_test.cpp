/*
 * Has a Java process type, format and inspect text through the natives, and compares its whole
 * output with one transcript. Most of it is about a document that the program makes itself; the
 * memo steps need the file that is built here first. The transcript holds positions in pixels, so
 * a change in layout or in font widths alters it as well as a change in behaviour.
 */
#include "tests/docx/docx_document.h"
#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(FormatSessionTest, TextIsFormattedAndItsStateReadThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    // Makes a paragraph whose text lies between the start and the end of a comment range, followed
    // by a run that refers to the comment. The three share one id, which also has to occur in the
    // comments part.
    const auto withMemo = [](const std::string& id, const std::string& text) {
        // This ends the element too, so each use below opens a tag and lets the mark close it: for
        // id 0 the first is <w:commentRangeStart w:id='0'/>.
        const std::string mark = " w:id='" + id + "'/>";
        return P("<w:commentRangeStart" + mark + R(text) + "<w:commentRangeEnd" + mark +
                 "<w:r><w:commentReference" + mark + "</w:r>");
    };
    // The name is not passed to the program, so it must stay the one that the program opens.
    WriteTestFile(
        folder / "memos.docx",
        *BuildDocx({{"document", withMemo("0", "one") + withMemo("1", "two")},
                    {"comments", "<w:comment w:id='0'>" + P("first") + "</w:comment><w:comment w:id='1'>" +
                                     P("second") + "</w:comment>"}}));

    // The marked text reaches from 122 to 256 across, and 256 is also the nX of the caret that was
    // reported after the last typed character. The memo texts first and second come from the
    // comments part, while the word read aloud, one, comes from the body.
    EXPECT_EQ(RunJavaProgram(folder, "FormatSession"), R"(new: seen OnNewDoc(1)
editor 1, status 4
character: seen OnIMEInsertMode()
composed: seen
composing: seen OnIMEInsertMode()
erased: seen
caret: bCorrectValue=1 nColPos=24
caret: nX=256 nY=123 nWidth=2 nHeight=16 bCaret=1
changed: nLeft=96 nRight=705 nTop=98 nBottom=1122 bInvalidFlag=1
around it: sty하|

at a start: 1
caret: 0 1, modified: true
editor: nCaretMode=1 nStatusOP=33814
marked: One line. And the lasty하 1[122, 124, 256, 141, 0, 0, 0, 0]
italic: seen
undone: seen OnUndoOrRedo(0, 0, 0)
italic: 1
font: szFontName='Times New Roman' nFSize=10 nFontAtt=512 nMaskFontAtt=16413 nFColor=ff000000 nBColor=ffffffff
style: seen
style: 1
format pasted: seen
fonts: 5[Times New Roman, Arial, Tahoma, Courier New, Verdana] true true
centred: seen
plain: seen
margins: seen
paragraph: nVAlignType=4 nLeftMarginValue=72 nLineSpace=2 nLineSpaceValue=15 ParaTopValue=24 nLineHeight=200 nTextFlow=1
more: seen
less: seen
list: nBulletMode=1 nBulletType=2
link: seen
link: szHyperText='a link' szHyperLink='http://example.org' bUse=1
a bookmark can be set: 1
bookmark: OnBookMarkEditorMode()
1 here[here]
styled:
its style: 1
italic: 1
paragraph: nVAlignType=4 nHAlignType=2 FirstLineType=1 FirstLineValue=-20 nLineSpace=1 nLineSpaceValue=130 nLineHeight=200 nTextFlow=1
list: nBulletMode=1 nBulletType=2
link: szHyperText='a link' szHyperLink='mailto:someone@example.com' bUse=1
paper: seen
columns: 2 true
paper: a_OrientationType=1 a_SizeType=1 a_Column=2 a_Left=30 a_Top=20 a_Right=30 a_Bottom=15
margins: seen
web: seen OnNotify(-256)
web: 1
print: seen OnNotify(-256)
view: seen OnEditOrViewMode(0, 0)
modified: true
edit: seen OnEditOrViewMode(1, 1)
aloud: seen OnTextToSpeachString(one)
memos: seen
memos: 1
memo: seen OnWordMemoViewMode(first, 1048576, 0, 0, 0, 0)
memo: seen OnWordMemoViewMode(second, 524288, 0, 0, 0, 0)
kept aside: OnSaveDoc(1)
last page: 2
last page: 1
own fonts: true true
own fonts: true false
without memory: -1
)");
}

}  // namespace
}  // namespace kx
