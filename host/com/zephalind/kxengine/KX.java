package com.zephalind.kxengine;

/** The records that the natives fill and read. A record within another is there from the start. */
public final class KX {
    private KX() {}

    public static class RANGE {
        public int nRow1, nCol1, nRow2, nCol2, nLeft, nTop, nRight, nBottom;
    }

    public static class BOOK_CLIP {
        public String szClipName, szFilePath;
    }

    public static class BOOKMARK_LABEL {
        public String szLabel, szFilePath;
    }

    public static class CONFIG_INFO {
        public static class SCROLLINFO {
            public boolean possibleScrollLeft, possibleScrollUp, possibleScrollRight,
                    possibleScrollDown, possibleScrollPrevPage, possibleScrollNextPage;
        }

        public int nCurPage, nTotalPages, bBGLoad, nZoomRatio, nRotateAngle, nMinZoom, nMaxZoom,
                nReflowState, nZoomLevel, bContinuousMode, nFitToWidthZoomValue,
                nFitToHeightZoomValue, nDocExtType, nOnlyOnePage;
        public SCROLLINFO scrollInfo = new SCROLLINFO();
    }

    public static class PROPERTIES {
        public static class PAGEMAPPROPERTIES {
            public int bExternalPagemap, bBluringPagemap, nPagemapWidth, nPagemapHeight;
        }

        public int byPageEdgeWidth, byPageEdgePosition, bPageOutline, dwBgColor, dwEdgeColor,
                dwOutlineColor, dwPageMapColor, dwPageMapViewColor, nUseBookmark, nBookmarkType,
                nScrollType, nFrameBufferSwap, bMakeThumbnailImage, nMakeThumbnailPages,
                bVariableScale, bFixedWidth, nThumbnailPercent, nSearchMarkingMode, bDrawDirtyBitmap,
                bDualDisplay, nZoomPhase, nGrayLevelForImage, nDefLineSpace, nDefAlignment,
                nDefCharSpace, nMaxBookclipValue, nPageMargin, nSeperateModeAtComics,
                bUseOriginImageAtComics, nDirectionAtComics, dwSearchMarkSelectColor, nStLeftMgn,
                nStTopMgn, nStRightMgn, nStBottomMgn, nEndLeftMgn, nEndTopMgn, nEndRightMgn,
                nEndBottomMgn;
        public PAGEMAPPROPERTIES pagemapProperties = new PAGEMAPPROPERTIES();
    }

    public static class SCREEN_INFO {
        public int nX, nY, nWidth, nHeight, nMapX, nMapY, nMapWidth, nMapHeight;
    }

    public static class TAVLO_PROPERTY {
        public boolean bLock, bTag, bFavorite, bRecord;
        public int nCoverIndex, nTemplateInfo, nTotalPages;
    }

    public static class TAVLO_TAGGUIPAGELINKRANGE {
        public int nPageStart, nPageEnd;
    }

    public static class TAVLO_SET_ZOOM_EVENT {
        public int nZoom, nXOrgPos, nYOrgPos;
    }

    public static class TAVLO_OBJECT_TYPE_ID {
        public int Objtype, ObjID;
    }

    public static class TAVLO_RAW_IMAGE_INFO {
        public int nRawImageSize, nWidth, nHeight, nBits;
    }

    public static class TAVLO_VALUEDATA {
        public String stringValue;
        public int intValue, rcLeft, rcTop, rcRight, rcBottom;
    }

    public static class TAVLO_NAMEDATA {
        public int nObjectID;
        public String strName;
    }

    public static class CARET_POS {
        public int bCorrectValue, nParaPos, nColPos;
    }

    public static class CARET_INFO {
        public int nType, nX, nY, nWidth, nHeight, bCaret, bOnlyCaretMove;
    }

    public static class FONT_INFO {
        public int nType;
        public String szFontName;
        public int nFSize, nFontAtt, nMaskFontAtt, nFColor, nBColor, nWidth, nHeight;
    }

    public static class BULLET_TYPE {
        public int nBulletMode, nBulletType;
    }

    public static class SET_PARAATT_INFO {
        public int nVAlignType, nHAlignType, nLeftMarginValue, nRightMarginValue, FirstLineType,
                FirstLineValue, nLineSpace, nLineSpaceValue, ParaTopValue, ParaBottomValue,
                nLineHeight, nParaDirection, nTextFlow;
    }

    public static class HYPERLINK_INFO {
        public String szHyperText, szHyperLink;
        public int bUse, bReDraw;
    }

    public static class SCROLLINFO_EDITOR {
        public int nWidth, nHeight, nCurPosX, nCurPosY, bGaroScroll;
    }

    public static class INVALID_DRAW_INFO {
        public int nLeft, nRight, nTop, nBottom, bInvalidFlag;
    }

    public static class PAPER_INFO {
        public int a_OrientationType, a_SizeType, a_MarginType, a_Column, a_Left, a_Top, a_Right,
                a_Bottom;
    }

    public static class XWP_GRAP_ATTR_INFO {
        public int nFillColor, nFillTransparency, nFillStyle, nGradient, nBorderColor,
                nBorderTransparency, nBorderThickness, nBorderStyle, nArrowType, nWidth, nHeight,
                nRate, eObjectType, nBright, nContrast, bFlip, bMirror, nShadowStyle, nShapeStyle,
                nShapeType;
    }

    public static class XWP_OP_INFO {
        public int nCaretMode, bCutCopy, bPaste, nStatusOP, bSelectedLargeData, nObjectType,
                bHasNativeClipboardData;
    }

    public static class XWP_SPLITCELL_MAXNUM {
        public int nRow, nCol;
    }

    public static class CELL_PROPERTY {
        public int a_CellColor, a_BorderColor, a_CellBorderType, a_BorderLineWidthType,
                a_BorderLineStyle;
    }

    public static class GUI_BORDER_EVENT {
        public int nType, nStyleID, nBorderMask, nBorderStyle, nBorderLeftColor, nBorderTopColor,
                nBorderRightColor, nBorderBottomColor, nBorderVerticalColor, nBorderHorizontalColor,
                nCellColor;
    }

    public static class XWP_CHART {
        public int nChartType;
        public String[] serialData, strSerialName, strItemName;
        public int nItemCnt, nSerialCnt, nSeriesIn;
        public String szTitle, szXAxis, szYAxis;
        public int nLegend, nDimension, nBarType, nStyleID;
    }

    public static class SHEET_INFO {
        public String szSheetName;
        public int bProtectSheet, bFreeze, bPageBreak, bArabic;
    }

    public static class SHEET_CELL_INFO {
        public RANGE tRowHeader = new RANGE();
        public RANGE tColumnHeader = new RANGE();
        public RANGE tActiveRange = new RANGE();
        public RANGE tSelectedRange = new RANGE();
        public RANGE tEditTextRange = new RANGE();
        public int wRowHeight, wColWidth;
    }

    public static class SHEET_FORMAT_INFO {
        public int wFormat, wDecimalPlaces, bSeparate, wCurrency, wNegative, wDate, wTime, wFraction,
                wHorizontalAlignment, wVerticalAlignment;
        public String szFontName;
        public int nFontSize, dwFontColor, bBold, bItalic, bUnderLine, bStrikeout, dwFontMask,
                dwBorderStyle, dwBorderLeftColor, dwBorderTopColor, dwBorderRightColor,
                dwBorderBottomColor, dwBorderVerticalColor, dwBorderHorizontalColor, dwFillColor,
                dwCellType;
        public boolean bWrap;
    }

    public static class GUI_SHEET_CHART_EVENT {
        public int nType, nChart;
        public RANGE tRange = new RANGE();
        public int nSeriesIn;
        public String szTitle, szXAxis, szYAxis;
        public int nLegend, nDimension;
        public boolean bStacked, bPercent, bCluster;
        public int nResult;
    }

    public static class GUI_SHEET_CHART_AXESINFO_EVENT {
        public int nType, nChart;
        public char[] bExistAxes, bAxesInfo;
    }

    public static class CHART_FONTDATA {
        public String[] fNames;
        public int[] fSizes;
    }

    public static class GUI_SHEET_CHART_TITLEINFO_EVENT {
        public int nType, nChart, nChartStyle;
        public boolean bShowTitle, bShowBorder;
    }

    public static class GUI_SHEET_CHART_DATALABELINFO_EVENT {
        public int nType, nChart, nFlag, nLabelPos;
    }

    public static class PDF_BOOKMARK_LIST_ITEM {
        public long item;
        public int nTitleLen;
        public String szTitle;
        public boolean HasKids;
        public int BookmarkType, nURLLen;
        public String szURL;
        public float[] color;
        public int font_style;
    }
}
