// Each member of a record gets a value of its own, which must show in its own Java field. A field that nobody
// sets would show as 77.

#include "engine/jni/records/editor_records.h"
#include "engine/jni/records/note_records.h"
#include "engine/jni/records/sheet_records.h"
#include "engine/jni/records/view_records.h"
#include "tests/jni/probe.h"

namespace kx {
namespace {

class RecordsTest : public ProbeTest {
protected:
    template <typename T>
    std::string inJava(const T& value) {
        JavaFrame frame(m_env);
        return describe(recordOf(value));
    }
};

TEST_F(RecordsTest, OfTheView) {
    EXPECT_EQ(inJava(VxConfigRecord{2, 3, true, 4, 99, 0x25, 90, true, 5, 6, 99, 7, 8, 9, 10, 11,
                                    FileFormat::docx, false}),
              "nCurPage=2 nTotalPages=3 bBGLoad=1 nZoomRatio=4 nRotateAngle=90 nMinZoom=5 nMaxZoom=6 "
              "nReflowState=7 nZoomLevel=8 bContinuousMode=9 nFitToWidthZoomValue=10 "
              "nFitToHeightZoomValue=11 nDocExtType=18 scrollInfo={possibleScrollLeft=true "
              "possibleScrollRight=true possibleScrollNextPage=true}");
    EXPECT_EQ(inJava(VxScreenPosition{{1, 2}, {3, 4}}), "nX=1 nY=2 nWidth=3 nHeight=4");
    EXPECT_EQ(inJava(InvalidArea{{2, 3, 4, 5}, true}), "nLeft=2 nRight=4 nTop=3 nBottom=5 bInvalidFlag=1");
    EXPECT_EQ(inJava(VxOutlineItem{-2, "장", true, -3, "http:", {0.25f, 0.5f, 1}, 2}),
              "item=-2 nTitleLen=3 szTitle='장' HasKids=true BookmarkType=-3 nURLLen=5 szURL='http:' "
              "color=[0.25, 0.5, 1.0] font_style=2");
    EXPECT_EQ(inJava(VxBookmarkLabel{"a", "b"}), "szLabel='a' szFilePath='b'");

    const BookclipEvent clip = recordOf(BookclipEvent{"책갈피 🔖", "/clips"}).read();
    EXPECT_TRUE(clip.name == "책갈피 🔖" && clip.path == "/clips");
}

TEST_F(RecordsTest, OfTheEditor) {
    EXPECT_EQ(inJava(VxOperationInfo{2, true, false, 0x8403, true, VxObjectType::chart, false}),
              "nCaretMode=2 bCutCopy=1 nStatusOP=33795 bSelectedLargeData=1 nObjectType=8");
    EXPECT_EQ(inJava(VxScrollInfo{{2, 3}, {4, 5}, true}),
              "nWidth=2 nHeight=3 nCurPosX=4 nCurPosY=5 bGaroScroll=1");
    EXPECT_EQ(
        inJava(VxPaperLayout{1, 2, 3, 4, {5, 6, 7, 8}}),
        "a_OrientationType=1 a_SizeType=2 a_MarginType=3 a_Column=4 a_Left=5 a_Top=6 a_Right=7 a_Bottom=8");
    EXPECT_EQ(inJava(VxCaretInfo{2, {3, 4}, {5, 6}, 7, true}),
              "nType=2 nX=3 nY=4 nWidth=5 nHeight=6 bCaret=7 bOnlyCaretMove=1");
    EXPECT_EQ(inJava(std::optional(VxCharPosition{2, 3})), "bCorrectValue=1 nParaPos=2 nColPos=3");
    EXPECT_EQ(inJava(VxFontInfo{"바탕", 12, 2, 3, 0x332211, 0xFFFFFFFF}),
              "szFontName='바탕' nFSize=12 nFontAtt=2 nMaskFontAtt=3 nFColor=ff112233");
    EXPECT_EQ(inJava(VxParagraphInfo{1, 2, 3, 4, 5, -6, 7, 8, 9, 10, 11, 12, 13}),
              "nVAlignType=1 nHAlignType=2 nLeftMarginValue=3 nRightMarginValue=4 FirstLineType=5 "
              "FirstLineValue=-6 nLineSpace=7 nLineSpaceValue=8 ParaTopValue=9 ParaBottomValue=10 "
              "nLineHeight=11 nParaDirection=12 nTextFlow=13");
    EXPECT_EQ(inJava(VxBulletInfo{1, 2}), "nBulletMode=1 nBulletType=2");
    EXPECT_EQ(inJava(VxHyperlinkInfo{true, "a", "tel:1", false}),
              "szHyperText='a' szHyperLink='tel:1' bUse=1");

    EXPECT_EQ(inJava(VxGraphicAttributes{0x10, 2, 3, 4, 0x50, 6, 7, 8, 9, VxObjectType::group, 11, 12, true,
                                         false, 13, 14, 15}),
              "nFillColor=ff100000 nFillTransparency=2 nFillStyle=3 nGradient=4 nBorderColor=ff500000 "
              "nBorderTransparency=6 nBorderThickness=7 nBorderStyle=8 nArrowType=9 eObjectType=10 "
              "nBright=11 nContrast=12 bFlip=1 nShadowStyle=13 nShapeStyle=14 nShapeType=15");
    EXPECT_EQ(inJava(VxSplitLimits{10, 2}), "nRow=10 nCol=2");
    EXPECT_EQ(
        inJava(VxCellProperties{0x332211, 2, 3, 4, 5}),
        "a_CellColor=332211 a_BorderColor=2 a_CellBorderType=3 a_BorderLineWidthType=4 a_BorderLineStyle=5");
    EXPECT_EQ(inJava(VxBorderInfo{1, 2, 3, 4, {1, 2, 3, 4, 5, 6}, 7}),
              "nType=1 nStyleID=2 nBorderMask=3 nBorderStyle=4 nBorderLeftColor=ff010000 "
              "nBorderTopColor=ff020000 nBorderRightColor=ff030000 nBorderBottomColor=ff040000 "
              "nBorderVerticalColor=ff050000 nBorderHorizontalColor=ff060000 nCellColor=ff070000");
    EXPECT_EQ(inJava(TextChartEvent{0, 3, {"s"}, {"i", "j"}, {"1", "2"}, 4, "t", "x", "y", 5, 6, 7, 8}),
              "nChartType=3 serialData=['1', '2'] strSerialName=['s'] strItemName=['i', 'j'] nItemCnt=2 "
              "nSerialCnt=1 nSeriesIn=4 szTitle='t' szXAxis='x' szYAxis='y' nLegend=5 nDimension=6 "
              "nBarType=7 nStyleID=8");
}

TEST_F(RecordsTest, OfNotes) {
    EXPECT_EQ(inJava(VxNoteProperties{true, false, true, false, 2, 3, 4}),
              "bLock=true bFavorite=true nCoverIndex=2 nTemplateInfo=3 nTotalPages=4");
    EXPECT_EQ(inJava(VxNoteProperties{true, true}), "bLock=true bTag=true");
    EXPECT_EQ(inJava(VxPageRange{1, 2}), "nPageStart=1 nPageEnd=2");
    EXPECT_EQ(inJava(ViewPositionEvent{100, {-2, -3}}), "nZoom=100 nXOrgPos=-2 nYOrgPos=-3");
    EXPECT_EQ(inJava(VxObjectAtPoint{VxObjectType::table, 9}), "Objtype=4 ObjID=9");
    EXPECT_EQ(inJava(VxObjectImage{{0, 0}, 3, 4, 24}), "nRawImageSize=2 nWidth=3 nHeight=4 nBits=24");
    EXPECT_EQ(inJava(VxObjectValue{"v", 1, {2, 3, 4, 5}}),
              "stringValue='v' intValue=1 rcLeft=2 rcTop=3 rcRight=4 rcBottom=5");
    EXPECT_EQ(inJava(ObjectName{"n"}), "nObjectID=1 strName='n'");
}

TEST_F(RecordsTest, OfSheets) {
    EXPECT_EQ(inJava(VxSheetInfo{"표", true, false, true, false}),
              "szSheetName='표' bProtectSheet=1 bPageBreak=1");
    EXPECT_EQ(inJava(VxSheetInfo{"", true, true}), "bProtectSheet=1 bFreeze=1");
    EXPECT_EQ(inJava(VxCellInfo{{{1, 2, 3, 4}, {5, 6, 7, 8}}, {{9}}, 65535, 10, {{11}}, {{-1}}, {{12}}}),
              "tRowHeader={nRow1=1 nCol1=2 nRow2=3 nCol2=4 nLeft=5 nTop=6 nRight=7 nBottom=8} "
              "tColumnHeader={nRow1=9} tActiveRange={nRow1=11} tSelectedRange={nRow1=-1} "
              "tEditTextRange={nRow1=12} wRowHeight=65535 wColWidth=10");
    EXPECT_EQ(inJava(VxCellFormatInfo{{-1, 2, true, 3, 4, 5, 6, 7},
                                      {8, 9},
                                      "f",
                                      10,
                                      0x11,
                                      true,
                                      false,
                                      true,
                                      false,
                                      12,
                                      13,
                                      {1, 2, 3, 4, 5, 6},
                                      7,
                                      256,
                                      true}),
              "wFormat=-1 wDecimalPlaces=2 bSeparate=1 wCurrency=3 wNegative=4 wDate=5 wTime=6 wFraction=7 "
              "wHorizontalAlignment=8 wVerticalAlignment=9 szFontName='f' nFontSize=10 dwFontColor=ff110000 "
              "bBold=1 bUnderLine=1 dwFontMask=12 dwBorderStyle=13 dwBorderLeftColor=ff010000 "
              "dwBorderTopColor=ff020000 dwBorderRightColor=ff030000 dwBorderBottomColor=ff040000 "
              "dwBorderVerticalColor=ff050000 dwBorderHorizontalColor=ff060000 dwFillColor=ff070000 "
              "dwCellType=256 bWrap=true");
    EXPECT_EQ(
        inJava(std::optional(InsertChartEvent{2, {3, 4, 5, 6}, 7, "t", "x", "y", 8, 9, true, false, true})),
        "nType=2 nChart=2 tRange={nRow1=3 nCol1=4 nRow2=5 nCol2=6} nSeriesIn=7 szTitle='t' szXAxis='x' "
        "szYAxis='y' nLegend=8 nDimension=9 bStacked=true bCluster=true nResult=1");
    EXPECT_EQ(inJava(ChartTitleEvent{2, 3, true, false}), "nType=2 nChart=2 nChartStyle=3 bShowTitle=true");
    EXPECT_EQ(inJava(ChartAxesEvent{2, {1, 1, 0, 0, 1}, {7, 5, 0, 0, 200}}),
              "nType=2 nChart=2 bExistAxes=[1, 1, 0, 0, 1] bAxesInfo=[7, 5, 0, 0, 200]");
    EXPECT_EQ(inJava(ChartDataLabelEvent{2, 963, -1}), "nType=2 nChart=2 nFlag=963 nLabelPos=-1");
    EXPECT_EQ(inJava(VxChartFonts{{"a", "", std::nullopt, "b"}, {220, 0, 0, 239}}),
              "fNames=['a', '', null, 'b', null, null] fSizes=[11, 0, 0, 11, 0, 0]");
}

}  // namespace
}  // namespace kx
