#include "engine/jni/records/editor_records.h"

namespace kx {

// ---- The state of the editor

RecordTable TableOf(VxOperationInfo& r) {
    return {"XWP_OP_INFO",
            {
                Int("nCaretMode", r.caretMode),
                Int("bCutCopy", r.canCutAndCopy),
                Int("bPaste", r.canPaste),
                Int("nStatusOP", r.status),
                Int("bSelectedLargeData", r.isLargeSelection),
                Int("nObjectType", r.objectType),
                Int("bHasNativeClipboardData", r.hasOwnClipboardData),
            }};
}

RecordTable TableOf(VxScrollInfo& r) {
    return {"SCROLLINFO_EDITOR",
            {
                Int("nWidth", r.size.x),
                Int("nHeight", r.size.y),
                Int("nCurPosX", r.position.x),
                Int("nCurPosY", r.position.y),
                Int("bGaroScroll", r.isHorizontal),
            }};
}

RecordTable TableOf(VxPaperLayout& r) {
    return {"PAPER_INFO",
            {
                Int("a_OrientationType", r.orientation),
                Int("a_SizeType", r.paper),
                Int("a_MarginType", r.marginSet),
                Int("a_Column", r.columns),
                Int("a_Left", r.margins.left),
                Int("a_Top", r.margins.top),
                Int("a_Right", r.margins.right),
                Int("a_Bottom", r.margins.bottom),
            }};
}

// ---- The caret and its text

RecordTable TableOf(VxCaretInfo& r) {
    return {"CARET_INFO",
            {
                Int("nType", r.type),
                Int("nX", r.position.x),
                Int("nY", r.position.y),
                Int("nWidth", r.size.x),
                Int("nHeight", r.size.y),
                Int("bCaret", r.mode),
                Int("bOnlyCaretMove", r.hasOnlyMoved),
            }};
}

RecordTable TableOf(std::optional<VxCharPosition>& position) {
    const VxCharPosition r = position.value_or(VxCharPosition{});
    return {"CARET_POS",
            {
                Output("bCorrectValue", Flag(position.has_value())),
                Output("nParaPos", r.paragraph),
                Output("nColPos", r.column),
            }};
}

RecordTable TableOf(VxFontInfo& r) {
    return {"FONT_INFO",
            {
                Output("nType", 0),
                Text("szFontName", r.font),
                Int("nFontAtt", r.flags),
                Int("nFSize", r.size),
                Int("nMaskFontAtt", r.mask),
                Color("nFColor", r.textColor),
                Color("nBColor", r.highlightColor),
                Output("nWidth", 0),
                Output("nHeight", 0),
            }};
}

RecordTable TableOf(VxParagraphInfo& r) {
    return {"SET_PARAATT_INFO",
            {
                Int("nVAlignType", r.verticalAlignment),
                Int("nHAlignType", r.horizontalAlignment),
                Int("nLeftMarginValue", r.leftMargin),
                Int("nRightMarginValue", r.rightMargin),
                Int("FirstLineType", r.firstLineType),
                Int("FirstLineValue", r.firstLine),
                Int("nLineSpace", r.lineSpacingRule),
                Int("nLineSpaceValue", r.lineSpacing),
                Int("ParaTopValue", r.spaceBefore),
                Int("ParaBottomValue", r.spaceAfter),
                Int("nLineHeight", r.lineHeight),
                Int("nParaDirection", r.direction),
                Int("nTextFlow", r.textFlow),
            }};
}

RecordTable TableOf(VxBulletInfo& r) {
    return {"BULLET_TYPE", {Int("nBulletMode", r.mode), Int("nBulletType", r.type)}};
}

RecordTable TableOf(VxHyperlinkInfo& r) {
    return {"HYPERLINK_INFO",
            {
                Text("szHyperText", r.text),
                Text("szHyperLink", r.address),
                Int("bUse", r.isLink),
                Int("bReDraw", r.needsRedraw),
            }};
}

// ---- Objects and tables

RecordTable TableOf(VxGraphicAttributes& r) {
    return {"XWP_GRAP_ATTR_INFO",
            {
                Color("nFillColor", r.fillColor),
                Int("nFillTransparency", r.fillTransparency),
                Int("nFillStyle", r.fillStyle),
                Int("nGradient", r.gradient),
                Color("nBorderColor", r.lineColor),
                Int("nBorderTransparency", r.lineTransparency),
                Int("nBorderThickness", r.lineWidth),
                Int("nBorderStyle", r.dash),
                Int("nArrowType", r.arrows),
                // The app gets the size with OnObjectPoints.
                Output("nWidth", 0),
                Output("nHeight", 0),
                Output("nRate", 0),
                Int("eObjectType", r.objectType),
                Int("nBright", r.brightness),
                Int("nContrast", r.contrast),
                Int("bFlip", r.flip),
                Int("bMirror", r.mirror),
                Int("nShadowStyle", r.shadowStyle),
                Int("nShapeStyle", r.shapeStyle),
                Int("nShapeType", r.shapeType),
            }};
}

RecordTable TableOf(VxSplitLimits& r) {
    return {"XWP_SPLITCELL_MAXNUM", {Int("nRow", r.rows), Int("nCol", r.columns)}};
}

// These two colours are not converted to Java's format.
RecordTable TableOf(VxCellProperties& r) {
    return {"CELL_PROPERTY",
            {
                Int("a_CellColor", r.fillColor),
                Int("a_BorderColor", r.lineColor),
                Int("a_CellBorderType", r.edges),
                Int("a_BorderLineWidthType", r.lineWidth),
                Int("a_BorderLineStyle", r.lineStyle),
            }};
}

RecordTable TableOf(VxBorderInfo& r) {
    return {"GUI_BORDER_EVENT",
            {
                Int("nType", r.type),
                Int("nStyleID", r.tableStyle),
                Int("nBorderMask", r.mask),
                Int("nBorderStyle", r.styles),
                Color("nBorderLeftColor", r.edgeColors[0]),
                Color("nBorderTopColor", r.edgeColors[1]),
                Color("nBorderRightColor", r.edgeColors[2]),
                Color("nBorderBottomColor", r.edgeColors[3]),
                Color("nBorderVerticalColor", r.edgeColors[4]),
                Color("nBorderHorizontalColor", r.edgeColors[5]),
                Color("nCellColor", r.fillColor),
            }};
}

RecordTable TableOf(TextChartEvent& r) {
    return {"XWP_CHART",
            {
                Int("nChartType", r.type),
                Output("strItemName", r.itemNames),
                Output("strSerialName", r.seriesNames),
                Output("serialData", r.values),
                Output("nSerialCnt", static_cast<int32_t>(r.seriesNames.size())),
                Output("nItemCnt", static_cast<int32_t>(r.itemNames.size())),
                Int("nSeriesIn", r.seriesIn),
                Text("szTitle", r.title),
                Text("szXAxis", r.xAxisTitle),
                Text("szYAxis", r.yAxisTitle),
                Int("nLegend", r.legend),
                Int("nDimension", r.dimension),
                Int("nBarType", r.barType),
                Int("nStyleID", r.style),
            }};
}

}  // namespace kx
