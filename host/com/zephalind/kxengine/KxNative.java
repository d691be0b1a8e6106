package com.zephalind.kxengine;

import android.graphics.Bitmap;
import android.graphics.Rect;

/**
 * The engine as the app sees it: natives to drive it, and the methods by which it answers. The engine calls
 * them within a native, or while the app calls ITimer. What a subclass does not override is only noted.
 *
 * <p>Into an app go the library, libkxengine.so, the shared libraries that it names ("readelf -d": zlib, libpng,
 * libjpeg, libtiff, expat, FreeType, libcrypto, Poppler and the C++ runtime), and the classes of this package. They keep
 * their package, as the library finds them by it. The phone has the other classes of host/ itself, and libjnigraphics in
 * place of platform/android_bitmap.cpp. tools/aarch64.cmake shows how to build for a phone's processor. Answers come only
 * where android.graphics.Canvas has its int field mNativeCanvas.
 */
public class KxNative {
    /** Told of every answer that no subclass took. */
    protected void note(String method, Object... values) {}

    // ---- Answers

    public String[] GetFontFileList() { note("GetFontFileList"); return null; }
    public void OnInitComplete(int result) { note("OnInitComplete", result); }
    public void OnFinalizeComplete() { note("OnFinalizeComplete"); }
    public void OnLoadComplete() { note("OnLoadComplete"); }
    public void OnLoadFail(int error) { note("OnLoadFail", error); }
    public void OnTotalLoadComplete() { note("OnTotalLoadComplete"); }
    public void OnCloseDoc() { note("OnCloseDoc"); }
    public void OnPageMove(int page, int pageCount, int status) {
        note("OnPageMove", page, pageCount, status);
    }
    public void OnProgressStart(int kind) { note("OnProgressStart", kind); }
    public void OnProgress(int kind, int percent) { note("OnProgress", kind, percent); }
    public void OnTerminate() { note("OnTerminate"); }
    public void OnSearchMode(int mode, int page, int pageCount, int replaced) {
        note("OnSearchMode", mode, page, pageCount, replaced);
    }
    public void OnTimerStart() { note("OnTimerStart"); }
    public void OnTimerStop() { note("OnTimerStop"); }
    public void OnPrintMode(int page, String path) { note("OnPrintMode", page, path); }
    public void OnPrintedCount(int count) { note("OnPrintedCount", count); }
    public void OnTextToSpeachString(String text) { note("OnTextToSpeachString", text); }
    public Bitmap GetThumbnailBitmap(int page, int width, int height) {
        note("GetThumbnailBitmap", page, width, height);
        return null;
    }
    public void OnDrawThumbnailBitmap(int page, int mode) { note("OnDrawThumbnailBitmap", page, mode); }
    public Bitmap GetBitmap(int width, int height) { note("GetBitmap", width, height); return null; }
    public void OnDrawBitmap(int event, int option, int editorMode) {
        note("OnDrawBitmap", event, option, editorMode);
    }
    public String OnGetResStringID(int id) { note("OnGetResStringID", id); return null; }
    public boolean OnIsHintTextID(int id) { note("OnIsHintTextID", id); return false; }
    public void OnNotify(int code) { note("OnNotify", code); }
    public void OnSaveDoc(int result) { note("OnSaveDoc", result); }
    public void OnBookMarkEditorMode() { note("OnBookMarkEditorMode"); }
    public void OnEditOrViewMode(int edit, int editorMode) { note("OnEditOrViewMode", edit, editorMode); }
    public void OnNewDoc(int result) { note("OnNewDoc", result); }
    public void OnObjectPoints(int[] points) { note("OnObjectPoints", points); }
    public void OnHidAction(int action) { note("OnHidAction", action); }
    public void OnInsertTableMode(int mode) { note("OnInsertTableMode", mode); }
    public void OnIMEInsertMode() { note("OnIMEInsertMode"); }
    public void OnUndoOrRedo(int value1, int value2, int value3) {
        note("OnUndoOrRedo", value1, value2, value3);
    }
    public void OnEditCopyCut(int documentKind, int kind, String text, String data) {
        note("OnEditCopyCut", documentKind, kind, text, data);
    }
    public void OnSheetFunction(int value1, int value2, int value3) {
        note("OnSheetFunction", value1, value2, value3);
    }
    public void OnSheetEdit(int action, int result) { note("OnSheetEdit", action, result); }
    public void OnSheetProtection(int result) { note("OnSheetProtection", result); }
    public void OnSheetSort(int result) { note("OnSheetSort", result); }
    public void OnSheetFocus() { note("OnSheetFocus"); }
    public void OnSheetInputField(int result, int action) { note("OnSheetInputField", result, action); }
    public void OnSheetChart(int result) { note("OnSheetChart", result); }
    public void OnSetNameBoxText(String text) { note("OnSetNameBoxText", text); }
    public String OnGetFormulaFieldText() { note("OnGetFormulaFieldText"); return null; }
    public void OnSetFormulaFieldText(String text) { note("OnSetFormulaFieldText", text); }
    public int[] OnGetFormulaFieldSelection() { note("OnGetFormulaFieldSelection"); return null; }
    public void OnSetFormulaFieldSelection(int start, int end) {
        note("OnSetFormulaFieldSelection", start, end);
    }
    public int[] OnGetSheetScrollIInfo() { note("OnGetSheetScrollIInfo"); return null; }
    public void OnSetSheetScrollIInfo(int value1, int value2, int value3, int value4, int value5) {
        note("OnSetSheetScrollIInfo", value1, value2, value3, value4, value5);
    }
    public void OnSheetAutoFilterMenu(int menu, String[] items, boolean[] fixed, boolean[] checked, int count)
            {
        note("OnSheetAutoFilterMenu", menu, items, fixed, checked, count);
    }
    public void OnSheetAutoFilterIndexCellRect(int[] cells, int count) {
        note("OnSheetAutoFilterIndexCellRect", cells, count);
    }
    public Bitmap OnPptGetSlidenoteBitmap(int width, int height) {
        note("OnPptGetSlidenoteBitmap", width, height);
        return null;
    }
    public void OnPptOnDrawSlidenote(int slide) { note("OnPptOnDrawSlidenote", slide); }
    public void OnPptSlideexInsert() { note("OnPptSlideexInsert"); }
    public void OnPptSlideMovePrev() { note("OnPptSlideMovePrev"); }
    public void OnPptSlideMoveNext() { note("OnPptSlideMoveNext"); }
    public void OnPptSlideDelete() { note("OnPptSlideDelete"); }
    public Bitmap OnPptGetSlidesBitmap(int hasPixels, int slide, int width, int height, String title) {
        note("OnPptGetSlidesBitmap", hasPixels, slide, width, height, title);
        return null;
    }
    public void OnPptDrawSlidesBitmap(int slide) { note("OnPptDrawSlidesBitmap", slide); }
    public void OnWordCellInsertMode() { note("OnWordCellInsertMode"); }
    public void OnWordCellDeleteMode() { note("OnWordCellDeleteMode"); }
    public void OnWordCellSplitMode(int mode) { note("OnWordCellSplitMode", mode); }
    public void OnWordOneSelectCellMode() { note("OnWordOneSelectCellMode"); }
    public void OnWordMultiSelectCellMode() { note("OnWordMultiSelectCellMode"); }
    public void OnWordMemoViewMode(String text, int direction, int value1, int value2, int value3, int value4)
            {
        note("OnWordMemoViewMode", text, direction, value1, value2, value3, value4);
    }
    public void OnPreviewInitComplete(int result) { note("OnPreviewInitComplete", result); }
    public Bitmap OnGetPreviewBitmap(int width, int height) {
        note("OnGetPreviewBitmap", width, height);
        return null;
    }
    public void OnDrawPreviewBitmap() { note("OnDrawPreviewBitmap"); }
    public void OnPreviewTimerStart() { note("OnPreviewTimerStart"); }
    public void OnPreviewTimerStop() { note("OnPreviewTimerStop"); }
    public void OnExitPreviewMode(int result) { note("OnExitPreviewMode", result); }
    public void OnSetAnnotation(int list, int page, int index, int kind, float left, float top, float right,
            float bottom, String text) {
        note("OnSetAnnotation", list, page, index, kind, left, top, right, bottom, text);
    }
    public void OnUpdateAnnotation(int command, int page, int index, int kind, String text, float left, float
            top, float right, float bottom) {
        note("OnUpdateAnnotation", command, page, index, kind, text, left, top, right, bottom);
    }
    public void OnPDFHyperLink(String link) { note("OnPDFHyperLink", link); }
    public Bitmap OnGetFontPreviewBitmap(int number, int width, int height) {
        note("OnGetFontPreviewBitmap", number, width, height);
        return null;
    }
    public void OnDrawFontPreviewBitmap(int number) { note("OnDrawFontPreviewBitmap", number); }
    public void OnTavloObjectSearch(int mode, int[] pages) { note("OnTavloObjectSearch", mode, pages); }
    public void OnTavloObjectTypeSearch(int mode, int[] pages, int[] objects) {
        note("OnTavloObjectTypeSearch", mode, pages, objects);
    }
    public void OnTavloObjectNameSearch(int[] pages, int[] objects, int[] indexes) {
        note("OnTavloObjectNameSearch", pages, objects, indexes);
    }
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        note("OnTavloGetPageThumbnail", page, width, height);
        return null;
    }
    public void OnTavloDrawPageThumbnail(int page, int mode) { note("OnTavloDrawPageThumbnail", page, mode); }
    public void OnTavloOverFrame(int left, int top, int right, int bottom) {
        note("OnTavloOverFrame", left, top, right, bottom);
    }
    public void OnTavloReleaseOverFrame(int left, int top, int right, int bottom) {
        note("OnTavloReleaseOverFrame", left, top, right, bottom);
    }
    public void OnTavloReplaceText(int result) { note("OnTavloReplaceText", result); }
    public void OnTavloPageChange() { note("OnTavloPageChange"); }
    public void OnTavloInsertImage() { note("OnTavloInsertImage"); }
    public void OnTavloSetZoomResult(int result) { note("OnTavloSetZoomResult", result); }
    public void OnTavloImportPDF(int kind, int current, int total, int value) {
        note("OnTavloImportPDF", kind, current, total, value);
    }
    public void OnTavloSetGroupObject(int result) { note("OnTavloSetGroupObject", result); }
    public void OnTavloShowDrawingImage(int value) { note("OnTavloShowDrawingImage", value); }
    public void OnTavloMovePrevPageByFlick() { note("OnTavloMovePrevPageByFlick"); }
    public void OnTavloMoveNextPageByFlick() { note("OnTavloMoveNextPageByFlick"); }
    public void OnTavloInsertSignature(int result) { note("OnTavloInsertSignature", result); }
    public void OnTavloDeleteSignature(int result) { note("OnTavloDeleteSignature", result); }
    public void OnTavloContactTextBoxEdited() { note("OnTavloContactTextBoxEdited"); }
    public void OnTavloInsertRecognizedStr(int result) { note("OnTavloInsertRecognizedStr", result); }
    public Bitmap OnTavloGetAnimationImage(int number, int width, int height) {
        note("OnTavloGetAnimationImage", number, width, height);
        return null;
    }
    public void OnTavloDrawAnimationImage(int number) { note("OnTavloDrawAnimationImage", number); }
    public void OnTVKImageInitComplete(int result) { note("OnTVKImageInitComplete", result); }
    public Bitmap OnTavloGetTVKImageBitmap(int width, int height) {
        note("OnTavloGetTVKImageBitmap", width, height);
        return null;
    }
    public void OnDrawTVKImageBitmap(int image, int value) { note("OnDrawTVKImageBitmap", image, value); }
    public void OnTVKImageTimerStart() { note("OnTVKImageTimerStart"); }
    public void OnTVKImageTimerStop() { note("OnTVKImageTimerStop"); }
    public void OnExitTVKImageMode(int operation, int images) {
        note("OnExitTVKImageMode", operation, images);
    }
    public Bitmap OnGetPrintBitmap(int width, int height) {
        note("OnGetPrintBitmap", width, height);
        return null;
    }
    public void OnDrawPrintBitmap(int page) { note("OnDrawPrintBitmap", page); }
    public void OnPreOpen(int result) { note("OnPreOpen", result); }
    public void OnPreClose(int result) { note("OnPreClose", result); }
    public void OnPreTimerStart() { note("OnPreTimerStart"); }
    public void OnPreTimerStop() { note("OnPreTimerStop"); }
    public Bitmap OnPreGetThumbnail(int width, int height) {
        note("OnPreGetThumbnail", width, height);
        return null;
    }
    public void OnPreDrawThumbnail(int page) { note("OnPreDrawThumbnail", page); }
    public void OnPreSaveDoc(int result) { note("OnPreSaveDoc", result); }
    public void OnPreOpenPageMove(int page, int pageCount, int status) {
        note("OnPreOpenPageMove", page, pageCount, status);
    }
    public void OnPrePrintMode(int page, String path) { note("OnPrePrintMode", page, path); }
    public void OnPrePrintedCount(int count) { note("OnPrePrintedCount", count); }
    public void OnPreSearchMode(int mode, int page, int pageCount, int replaced) {
        note("OnPreSearchMode", mode, page, pageCount, replaced);
    }
    public void OnPreObjectSearch(int mode, int[] pages) { note("OnPreObjectSearch", mode, pages); }
    public void OnPreObjectTypeSearch(int mode, int[] pages, int[] objects) {
        note("OnPreObjectTypeSearch", mode, pages, objects);
    }
    public void OnPreObjectNameSearch(int[] pages, int[] objects, int[] indexes) {
        note("OnPreObjectNameSearch", pages, objects, indexes);
    }
    public String[] GetCustomFontPaths() { note("GetCustomFontPaths"); return null; }
    public byte[] GetCustomFontData(String path) { note("GetCustomFontData", path); return null; }
    public String GetBGImgPath(int index) { note("GetBGImgPath", index); return null; }
    public boolean IsForegroundDrawing() { note("IsForegroundDrawing"); return false; }
    public void OnTavloExternalUndo() { note("OnTavloExternalUndo"); }
    public void OnTavloExternalRedo() { note("OnTavloExternalRedo"); }
    public void OnTavloDeleteExternalUndo() { note("OnTavloDeleteExternalUndo"); }
    public void OnTavloClearRedo() { note("OnTavloClearRedo"); }
    public void OnTavloReSetUndo() { note("OnTavloReSetUndo"); }
    public void OnCaretInPos(int result) { note("OnCaretInPos", result); }

    // ---- Requests

    public native void IBeginNative(KxCodeConversion codeConversion, KxImageUtil imageUtil);
    public native void ISetHeapSize(int megabytes);
    public native void ISetLocale(int locale);
    public native void IInitSystemFont();
    public native void IClearSystemFont();
    public native void IInitialize(int screenWidth, int screenHeight, int value1, int value2, int scrollType,
            int bookmarkType, int useBookmark, int unused, int frameBufferSwap, int dpi);
    public native void IFinalize();
    public native void IOpen(String path, int screenWidth, int screenHeight, int flags, int backgroundColor,
            int textColor, int view1, int view2, int view3, int view4, int view5, int locale, int landscape,
            String tempFolder, String bookmarkFolder, int modifyOnOpen, int documentValue,
            int coverImageIndex, String coverImagePath, String secondPath, String startPageName);
    public native void IOpenEx(String path, String password);
    public native void IClose();
    public native void IThreadSuspend(int suspend);
    public native void IReDraw();
    public native void IRotatePage(int direction, int angle);
    public native void IRotateFrame(int angle);
    public native void IGetMultiSelectPointInfo(int index, int[] points);
    public native void ISetZoom(int type, int zoom, int left, int top, int right, int bottom, int phase,
            int animate, int hasFocus, int focusX, int focusY);
    public native void IMovePage(int direction, int page);
    public native void IZoomInOut(int in, int phase);
    public native void IFlick(int velocityX, int velocityY);
    public native void IScroll(int direction, int step, int dx, int dy, int phase);
    public native void ISetViewMode(int mode);
    public native void IChangeScreen(int landscape, int width, int height, int angle, int viewMode);
    public native void IChangeDisplay(int layoutMode);
    public native void IPivotScreen(int landscape, int width, int height);
    public native void ISetPageMap(int action, int external, int y, int x, int width, int height);
    public native void IThumbnail(int kind, int count, int width, int height, int page);
    public native void IGetPageThumbnail(int page, int width, int height, int option);
    public native void IGetPageThumbnailIdle(int page, int width, int height, int option);
    public native void IBookMarkOnOff(int on);
    public native void ISaveBookMark();
    public native void IApplyBookMark();
    public native void IRemoveBookMark(String path);
    public native void IRemoveAllBookMark();
    public native void IHyperLink(int option, int x, int y);
    public native void IHyperLinkEnd();
    public native void ISearchStart(String text, int wholeWord, int matchCase, int backward, int keepZoom);
    public native void ISearchStop();
    public native void IFindWordStart(int x, int y);
    public native void IFindWordNext(int subMode);
    public native void IFindWordNextByPos(int x, int y);
    public native void IFindWordStop();
    public native void ICancel();
    public native void ITimer();
    public native void ISetPreview(int width, int height, int unused1, String path, int page, int unused2);
    public native void ISetPreviewTimerCB();
    public native void IPreviewThreadSuspend(int suspend);
    public native void IExitPreview();
    public native void IGetConfig(KX.CONFIG_INFO record);
    public native void IGetProperties(KX.PROPERTIES record);
    public native void ISetProperties(KX.PROPERTIES record);
    public native void IGetScreenPos(KX.SCREEN_INFO record);
    public native void IGetBookmarkLabel(int index, KX.BOOKMARK_LABEL label);
    public native void ISetBookmarkLabel(KX.BOOKMARK_LABEL label, int storesPlace);
    public native void IChangeViewMode(int mode, int value1, int value2, int flag);
    public native void INewDocument(String path, int screenWidth, int screenHeight, int flags,
            int slideOption, int locale, int landscape, String tempFolder, String bookmarkFolder);
    public native void ISaveDocument(String path);
    public native void ISaveDocumentTemp(String path);
    public native void IEditDocument(int action, int format, String text);
    public native void IHIDAction(int kind, int x, int y, int modifier);
    public native void ICharInsert(int action, int key, int count);
    public native void ISetFontAttribute(String font, int size, int mask, int flags, int textColor,
            int highlightColor, int width, int height);
    public native void ISetFontPreview(String font, int size, int mask, int flags, int textColor,
            int highlightColor, int width, int height, int zoom);
    public native void ISetObjectAttribute(int mask, int fillColor, int fillValue, int lineColor,
            int lineWidth, int dash, int width, int height, int arrows, int rate, int transparency);
    public native void ICreateTable(int rows, int columns, int color, int style);
    public native void ISetTableStyleNum(int style);
    public native void IRedoUndo(int action);
    public native void ICaretMove(int key, int modifiers);
    public native void ICaretShow(int show);
    public native void IGetCaretPos(KX.CARET_POS record);
    public native void ICaretMark(int mode, int value);
    public native void IBulletNumbering(int numbered, int preset, int level);
    public native void IImageInsert(String path, Bitmap bitmap, int width, int height, boolean replace,
            int target, int objectType, int page, boolean masterPage, String videoPath, int backgroundIndex,
            boolean atPoint, int x, int y);
    public native void IRawImageInsert(byte[] file, int width, int height, int target, int objectType,
            int page, boolean masterPage, String videoPath);
    public native void ISignatureImageInsert(String path, Bitmap bitmap, int width, int height,
            boolean replace, int target, int objectId);
    public native void ISignatureImageDelete(int id);
    public native boolean ICheckSignatureImage(int id);
    public native void IInsertString(String text, int committed, int cursor, int length);
    public native void IParagraphAlign(int alignment);
    public native void ISetModeStatus(int viewOnly);
    public native void IEditPageRedrawBitmap();
    public native void ICellInsertDelete(int deletes, int side);
    public native void ICellMergeSeparate(int splits, int rows, int columns);
    public native void ICellEqualWidthHeight(int sides);
    public native void IIndentation(int less);
    public native void IBookmarkEditor(int action, String name);
    public native void IHyperlinkEditor(String text, String address);
    public native void IPopupOffset(int value1, int value2, int value3, int value4, int value5);
    public native void ISetParaAttribute(int verticalAlignment, int horizontalAlignment, int leftMargin,
            int rightMargin, int firstLineType, int firstLine, int lineSpacingRule, int spacing,
            int spaceBefore, int spaceAfter);
    public native void ISetParaAttributeMask(int mask, int verticalAlignment, int horizontalAlignment,
            int leftMargin, int rightMargin, int firstLineType, int firstLine, int lineSpacingRule,
            int spacing, int spaceBefore, int spaceAfter, int direction, int textFlow);
    public native void ISetReplace(String text, int wholeWord, int matchCase, int backward,
            String replacement, int replace);
    public native void ISetWebMode();
    public native void ISetPrintMode();
    public native void ISelectAll();
    public native void ISetLineSpace(int exact);
    public native void ISetLineShape(int style, int arrows, int width, int color);
    public native void ISetTemplateShape(int shape, int color);
    public native void ISetBorder(int mask, int styles, int left, int top, int right, int bottom,
            int vertical, int horizontal, int firstDiagonal, int secondDiagonal, int fillColor);
    public native void ISetColors(int kind, int first, int second);
    public native void ISlideAddMove(int action, int slide, int layout);
    public native void IInsertTextBox(int x, int y);
    public native void ISetScreenMode(int singlePage);
    public native void IInsertShape(int shape);
    public native void IInsertShapeEx(int shape, int x, int y, int style);
    public native void IInsertShapeStyle(int shape, int style);
    public native int IGetShapeStyleNum();
    public native void ISetShapeStyleNum(int style);
    public native void ISlideShow(int width, int height, int slide);
    public native void ISlideNote(int width, int height, int slide);
    public native void ISlideNoteInput(int slide, String text, int length);
    public native void ISlideObjStart(int width, int height, int slide);
    public native void ISetImageEffect(int mask, int brightness, int contrast, int transparency, int mirror,
            int flip);
    public native void ISetShadowStyle(int style);
    public native void ISetShapeStyle(int style);
    public native void ISetCellProperty(int mask, int style, int width, int lineColor, int fillColor);
    public native void ISlideObjStartEx(int width, int height, int slide);
    public native void ISlideObjInsert(int width, int height, int slide);
    public native void ISetObjTextEdit();
    public native void ISetObjDelete();
    public native void ISetObjResize(int width, int height);
    public native void ISetObjPos(int order);
    public native void IGetCaretInfo(KX.CARET_INFO record);
    public native void IGetFontAttInfo(KX.FONT_INFO record);
    public native void IGetXWPOpInfo(KX.XWP_OP_INFO record);
    public native void IGetXWPSplitCellMaxNum(KX.XWP_SPLITCELL_MAXNUM record);
    public native void IGetXWPGrapAttrInfo(KX.XWP_GRAP_ATTR_INFO record);
    public native void IGetInvalidRect(KX.INVALID_DRAW_INFO record);
    public native boolean IDocumentModified();
    public native int IGetEditorMode();
    public native boolean ICanCellDelete();
    public native boolean IGetHyperLinkInfo(KX.HYPERLINK_INFO link);
    public native boolean IGetParaAttInfo(KX.SET_PARAATT_INFO paragraph);
    public native void IGetScrollInfo_Editor(KX.SCROLLINFO_EDITOR record);
    public native long IGetEditStauts();
    public native void IGetBulletType(KX.BULLET_TYPE record);
    public native void IGetCellProperty(KX.CELL_PROPERTY record);
    public native String IGetSlideNoteString(int slide);
    public native String[] IGetBookmarkInfo();
    public native int IGetBookmarkCount_Editor();
    public native String IGetBookmarkInfo_Editor(int index);
    public native String IGetSeparateMarkString_Editor();
    public native String IGetMarkString();
    public native int IGetUseFontCount();
    public native String[] IGetUseFontNames();
    public native int IGetSystemFontCount();
    public native String[] IGetSystemFontNames();
    public native void IGetBorderProperty(KX.GUI_BORDER_EVENT record);
    public native int ISetBookClip(KX.BOOK_CLIP clip);
    public native void IGetBookClipName(int index, KX.BOOK_CLIP record);
    public native int IGetBookClipCount(KX.BOOK_CLIP clip);
    public native void IApplyBookClip(KX.BOOK_CLIP clip);
    public native void IDeleteBookClip(KX.BOOK_CLIP clip);
    public native int IIsStartOfSentence_Editor();
    public native void ISetColumn(int columns, int option);
    public native int IGetColumn();
    public native void ISetPaperInfo(int mask, int paper, int marginSet, int orientation, int columns,
            int left, int top, int right, int bottom);
    public native void IGetPaperInfo(KX.PAPER_INFO record);
    public native void ISetCompBackColor(int unused1, int unused2, int unused3, int unused4, long unused5,
            long unused6, int unused7, int unused8, int unused9);
    public native boolean IGetHyperLinkInfoEx(int x, int y, KX.HYPERLINK_INFO link);
    public native void ISetPrint(int paperSize, int firstPage, int lastPage, String outputFolder,
            int options);
    public native void ISetPrintEx(int paperSize, int firstPage, int lastPage, String unused1, int options,
            int margin, String unused2, String outputFolder, int width, int height, int mode);
    public native String IGetCaretBeforeString(int count);
    public native String IGetCaretAfterString(int count);
    public native String IGetTouchString(int x, int y);
    public native void IGetTextToSpeachString(boolean on);
    public native int IGetXWPCellStatusInfo();
    public native boolean IIsComplexColumn();
    public native void ISetPenMode(int mode);
    public native void ISetPenColor(int color);
    public native void ISetPenSize(int size);
    public native int IIsPenDataForSlideShow();
    public native void IDeletePenDataForSlideShow();
    public native void IGetMasterSlideImage(int width, int height);
    public native void ISetTextWrapType(int wrap);
    public native int IGetTextWrapType();
    public native void ISetMemoView(int kind, int index, int option);
    public native int IIsItalicAttr();
    public native void ISetFormCopyPaste(int pastes);
    public native int IIsShowMemoSetting();
    public native void ISetFontStyle(int style);
    public native void INoMarginView();
    public native void ISetMultiObjectAlign(int alignment);
    public native int IGetFontStyle();
    public native void ISetMultiSelect(int on);
    public native void ISetCroppingMode(int crop, int option);
    public native void ISetFrameGroup(int mode);
    public native int IsWebMode();
    public native int IGetTextMarkRectInfo(short[] values, int capacity);
    public native int IGetCellMarkRectInfo(short[] values, int capacity);
    public native int IGetPDFBookmarkCount(long parent);
    public native void IGetPDFBookmarkList(long parent, int index, KX.PDF_BOOKMARK_LIST_ITEM item);
    public native void IGotoPDFBookmark(long item);
    public native void IAnnotationShow(boolean show);
    public native void IGotoAnnotation(int command, int kind, int page, int index, float left, float top,
            float right, float bottom);
    public native void IGetCurCommentPos(Rect place);
    public native int ICanInsertBookmark();
    public native void ISetXwpChart(int changes, int type, String[] data, String[] seriesNames,
            String[] itemNames, int itemCount, int seriesCount, int seriesIn, String title, String xAxisTitle,
            String yAxisTitle, int legend, int dimension, int barType, int style);
    public native boolean IGetXwpChart(KX.XWP_CHART chart);
    public native void ISetChartStyle(int style);
    public native int IGetXWPChartStyle();
    public native int IGetCellType();
    public native void ISheetBorder(KX.SHEET_FORMAT_INFO format);
    public native int IGetSheetCount();
    public native int IGetCurrentSheetIndex();
    public native String[] IGetSheetNameList();
    public native int ICanExtendSortRange();
    public native int IGetSortRange(KX.RANGE range, int extend);
    public native void ISetSortRange(KX.RANGE range);
    public native void IGetCellInfo(KX.SHEET_CELL_INFO record);
    public native void IGetFormatInfo(KX.SHEET_FORMAT_INFO record);
    public native void IGetSheetInfo(KX.SHEET_INFO info, int index);
    public native void IGetChartInfo(KX.GUI_SHEET_CHART_EVENT record);
    public native void ISheetSetColor(int color);
    public native void ISheetSetAlignment(int horizontal, int vertical);
    public native void ISheetFormat(int category, int decimalPlaces, int separator, int currency,
            int negative, int date, int time, int fraction);
    public native void ISheetFunction(int function);
    public native void ISheetRecalculate();
    public native void ISheetEdit(int action, String name, int position, int target, int destination,
            int copies);
    public native void ISheetFixFrame();
    public native void ISheetPageBreak();
    public native void ISheetProtection();
    public native void ISheetInsertCell(int insert, int shift);
    public native void ISheetInsertRows(int insert, int count, int option);
    public native void ISheetInsertColumns(int insert, int count, int option);
    public native void ISheetClear(int what);
    public native void ISheetShowHideRowCol(int columns, int value, int fit);
    public native void ISheetSetRowColSize(int columns, int value, int fit);
    public native void ISheetSort(int ascending, int firstKey, int secondKey, int thirdKey);
    public native void ISheetFocus();
    public native void ISheetInputField(int action);
    public native void ISheetMerge();
    public native void ISheetInsertChart(int type, KX.RANGE range, int seriesIn, String title,
            String xAxisTitle, String yAxisTitle, int legend, int dimension, boolean stacked, boolean percent,
            boolean clustered);
    public native void ISheetFindReplace(String text, String replacement, int options);
    public native void ISheetFilter();
    public native void ISheetFilterCommand(int menu, int fixedItem, String text);
    public native boolean ISheetFilterIsRunning();
    public native void ISheetWrap();
    public native void IChartTitleInfo(int chart, int style, boolean showTitle, boolean showBorder);
    public native void IChartAxesInfo(int chart, char[] exists, char[] info);
    public native void IChartFontInfo(String font, int size);
    public native void IChartDataLabelInfo(int chart, int flags, int position);
    public native void ICharInput();
    public native void IGetChartTitleInfo(KX.GUI_SHEET_CHART_TITLEINFO_EVENT record);
    public native void IGetChartAxesInfo(KX.GUI_SHEET_CHART_AXESINFO_EVENT record);
    public native void IGetChartFontData(KX.CHART_FONTDATA record);
    public native void IGetChartDataLabelInfo(KX.GUI_SHEET_CHART_DATALABELINFO_EVENT record);
    public native String IGetCommentText();
    public native String IGetPrevCommentText();
    public native String IGetNextCommentText();
    public native int IGetTavloObjType();
    public native void ISetTavloObjType(int type);
    public native void ISetObjectNameString(String name);
    public native void ISetObjectValueString(String name, String text);
    public native void ISetObjectValueInt(String name, int number);
    public native void ISetObjectValueRect(String name, int left, int top, int right, int bottom);
    public native void IDeleteObjectName(String name);
    public native int IGetObjectDataOfID(int page, int id, String name, KX.TAVLO_VALUEDATA value);
    public native int ISetObjectDataString(int page, int id, String name, String text);
    public native int ISetObjectDataInt(int page, int id, String name, int number);
    public native int ISetObjectDataRect(int page, int id, String name, int left, int top, int right,
            int bottom);
    public native int IGetSelectedDataCount();
    public native boolean IGetObjectNameString(int index, KX.TAVLO_NAMEDATA record);
    public native boolean IGetObjectValueData(String name, KX.TAVLO_VALUEDATA value);
    public native void ISetDocTemplateInfo(int templateId);
    public native int IGetDocTemplateInfo();
    public native String IGetCoverImage();
    public native boolean IGetConnectKalendro();
    public native void ISetConnectKalendro(boolean isLinked);
    public native int IGetPageTagStringCount(int page);
    public native String IGetPageTagString(int index, int page);
    public native void ISetPageTagString(String tag, int page);
    public native void IDeletePageTagString(int index);
    public native boolean IGetTavloFavorite();
    public native void ISetTavloFavorite(boolean isFavorite, int page);
    public native boolean IIsFavoritePage(int page);
    public native String IGetRecordDataPath(int page, int index);
    public native void ISetRecordDataPath(String path, int page);
    public native int IDeleteRecordDataPathString(int page, int index);
    public native int IGetRecordDataPathStringCount(int page);
    public native String IGetDrawingHistoryPath(int page);
    public native void ISetDrawingHistoryPath(String path, int page);
    public native void IGetForegroundDrawingImage();
    public native void ISetForegroundDrawingImage();
    public native String IGetPageTextData(int page);
    public native int IGetVideoTotalCnt();
    public native int IGetVideoCnt(int page);
    public native String IGetVideoPath(int page, int index);
    public native void IGetVideoRect(int page, int index, Rect place);
    public native boolean IGetPageLinkRange(int page, KX.TAVLO_TAGGUIPAGELINKRANGE range);
    public native void ISetObjectType(int id, int type);
    public native byte[] IGetForegroundImage(int page);
    public native void ITavloPageMove(int target, int first, int last);
    public native void ITavloPageDuplicate(int target, int page);
    public native void ITavloPageDelete(int first, int last);
    public native void ITavloPageInsert(int after);
    public native void ITavloPageInsertExt(int after);
    public native void ITavloClearAllObject();
    public native void ITavloFavoriteSearch();
    public native void ITavloTagSearch(String tag);
    public native void ITavloClipArtSearch(String name);
    public native void ITavloSearchObject(String text, int type, int mode);
    public native void ITavloSetObjectText(int id, String text);
    public native void ITavloReplaceObjectText(String text);
    public native String ITavloGetObjectText();
    public native int ITavloGetObjectID();
    public native String ITavloGetObjectTextOfID(int id, boolean option);
    public native byte[] ITavloGetObjectImageOfID(int id, KX.TAVLO_RAW_IMAGE_INFO info);
    public native void ITavloGetObjectSizeOfID(int id, Rect bounds);
    public native int IGetObjectTypeOfPt(int x, int y);
    public native void IGetObjectTypeOfPtExt(int x, int y, KX.TAVLO_OBJECT_TYPE_ID object);
    public native String IGetClipArtFileName();
    public native void ITavloSetZoomPos(int zoom, int x, int y);
    public native void ITavloGetZoomPos(KX.TAVLO_SET_ZOOM_EVENT record);
    public native int ITavloGetBgIndex();
    public native void ITavloSetBgIndex(int index);
    public native void ITavloGetPageImageData(Bitmap bitmap, int width, int height);
    public native void ITavloImportPDF(int width, int height, String path, String notePath, String coverPath,
            int coverIndex, int templateId, String tempFolder);
    public native void ITavloExportPDF(String path, int count, int[] pages);
    public native void ITavloSetGroupObject(int key, int count, int[] types, String[] texts);
    public native void ITavloShowDrawingImage(boolean show);
    public native void ITavloSetPageName(int page, String name);
    public native String ITavloGetPageNameByNumber(int page);
    public native int ITavloGetPageNumberByName(String name);
    public native void ITavloSetToolbarMode(int mode);
    public native int ITavloGetToolbarMode();
    public native int ITavloCheckMemory();
    public native void ITavloSetCoverInfo(int index, String path);
    public native void ITavloInsertRecognizedStr(String text);
    public native int ITavloGetAnimationImage(int page, int width, int height);
    public native int ITavloGetPageSize(Rect bounds);
    public native int ITavloGetCaretStatus();
    public native int ITavloIsSelectedFrame();
    public native int ITavloShowPrevCaret();
    public native void ITavloSetDrawZoomMode(int on);
    public native void ITavloSetUndoContinueFlag(int on);
    public native void IDisableTavloObjectResize(int disable);
    public native void IDisableTavloObjectRotate(int disable);
    public native void IClearUndoState();
    public native void IShowGrid(int show, int size);
    public native void IGetOrigin(Rect pairs);
    public native void ISetTavloRevision(String text);
    public native String IGetTavloRevision();
    public native int IGetTavloRevisionCount();
    public native void IReleaseObject();
    public native void ISetHideTextBoxBoundary(boolean hide);
    public native void ITavloGetPageSizeAndPadding(Rect pairs);
    public native void IAddExternalUndoObject();
    public native void IClearExternalUndoObject();
    public native void IClearRedoStack();
    public native void IClearUndoRedoStack();
    public native void ISetCaretInPos(int x, int y);
    public native void IPreNew(String path, int screenWidth, int screenHeight, int locale, int landscape,
            String tempFolder, int documentValue, int coverImageIndex, String coverImagePath,
            String savePath);
    public native void IPreOpen(String path, int screenWidth, int screenHeight, int locale, int landscape,
            String tempFolder);
    public native void IPreClose();
    public native void IPreTimer();
    public native void IPreThreadSuspend(int suspend);
    public native void IPreSetMasterImage(String path, int page);
    public native String IPreGetContentText(int page);
    public native int IPreGetTotalPageCount();
    public native void IPreGetThumbnail(int page, int width, int height, int option);
    public native void IPreGetThumbnailIdle(int page, int width, int height, int option);
    public native void IPreSetPrintEx(int page, int options, String outputFolder, int width, int height);
    public native void IPreSave(String path);
    public native void IPreOpenMovePage(int direction, int page);
    public native int IPreGetVideoTotalCnt();
    public native int IPreGetVideoCnt(int page);
    public native String IPreGetVideoPath(int page, int index);
    public native String IPreGetRecordDataPath(int page, int index);
    public native boolean IPreIsFavoritePage(int page);
    public native void IPreSetPageName(int page, String name);
    public native String IPreGetPageNameByNumber(int page);
    public native int IPreGetPageNumberByName(String name);
    public native void IPreSearchStart(String text, int wholeWord, int matchCase, int backward, int keepZoom);
    public native void IPreSearchStop();
    public native void IPreSearchObject(String text, int type, int mode);
    public native void IPreExportPDF(String path, int count, int[] pages);
    public native void IPreOpenEx(String path, String password);
    public native int ISetTVKImageEx(int image, String path, String picturePath, int number);
    public native int IGetTVKImageEx(int images, String path);
    public native void ISetTVKImageTimerCB();
    public native void ITVKThreadSuspend(int suspend);
    public native int IGetTVKProperty(String path, KX.TAVLO_PROPERTY record);
    public native int ISetTVKLock(String path, String password, String newPassword);
    public native int ISetTVKUnlock(String path, String password);
    public native int ICheckTVKLock(String path, String password);
}
