package com.zephalind.kxengine;

import android.graphics.Bitmap;
import android.graphics.Rect;

/**
 * The engine as the app sees it: natives to drive it, and the methods by which it answers. The engine calls
 * them within a native, or while the app calls ITimer. What a subclass does not override is only noted.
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
    public native void IRotateFrame(int a1);
    public native void IGetMultiSelectPointInfo(int a1, int[] a2);
    public native void ISetZoom(int type, int zoom, int left, int top, int right, int bottom, int phase,
            int animate, int hasFocus, int focusX, int focusY);
    public native void IMovePage(int direction, int page);
    public native void IZoomInOut(int in, int phase);
    public native void IFlick(int velocityX, int velocityY);
    public native void IScroll(int direction, int step, int dx, int dy, int phase);
    public native void ISetViewMode(int a1);
    public native void IChangeScreen(int landscape, int width, int height, int angle, int viewMode);
    public native void IChangeDisplay(int layoutMode);
    public native void IPivotScreen(int a1, int a2, int a3);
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
    public native void ISearchStart(String text, int matchCase, int wholeWord, int backward, int keepZoom);
    public native void ISearchStop();
    public native void IFindWordStart(int x, int y);
    public native void IFindWordNext(int subMode);
    public native void IFindWordNextByPos(int x, int y);
    public native void IFindWordStop();
    public native void ICancel();
    public native void ITimer();
    public native void ISetPreview(int a1, int a2, int a3, String a4, int a5, int a6);
    public native void ISetPreviewTimerCB();
    public native void IPreviewThreadSuspend(int suspend);
    public native void IExitPreview();
    public native void IGetConfig(KX.CONFIG_INFO a1);
    public native void IGetProperties(KX.PROPERTIES a1);
    public native void ISetProperties(KX.PROPERTIES a1);
    public native void IGetScreenPos(KX.SCREEN_INFO a1);
    public native void IGetBookmarkLabel(int a1, KX.BOOKMARK_LABEL a2);
    public native void ISetBookmarkLabel(KX.BOOKMARK_LABEL a1, int a2);
    public native void IChangeViewMode(int mode, int value1, int value2, int flag);
    public native void INewDocument(String path, int screenWidth, int screenHeight, int flags,
            int slideOption, int locale, int landscape, String tempFolder, String bookmarkFolder);
    public native void ISaveDocument(String path);
    public native void ISaveDocumentTemp(String path);
    public native void IEditDocument(int a1, int a2, String a3);
    public native void IHIDAction(int a1, int a2, int a3, int a4);
    public native void ICharInsert(int a1, int a2, int a3);
    public native void ISetFontAttribute(String a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8);
    public native void ISetFontPreview(String a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8,
            int a9);
    public native void ISetObjectAttribute(int a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8,
            int a9, int a10, int a11);
    public native void ICreateTable(int a1, int a2, int a3, int a4);
    public native void ISetTableStyleNum(int a1);
    public native void IRedoUndo(int a1);
    public native void ICaretMove(int a1, int a2);
    public native void ICaretShow(int a1);
    public native void IGetCaretPos(KX.CARET_POS a1);
    public native void ICaretMark(int a1, int a2);
    public native void IBulletNumbering(int a1, int a2, int a3);
    public native void IImageInsert(String a1, Bitmap a2, int a3, int a4, boolean a5, int a6, int a7, int a8,
            boolean a9, String a10, int a11, boolean a12, int a13, int a14);
    public native void IRawImageInsert(byte[] a1, int a2, int a3, int a4, int a5, int a6, boolean a7,
            String a8);
    public native void ISignatureImageInsert(String a1, Bitmap a2, int a3, int a4, boolean a5, int a6,
            int a7);
    public native void ISignatureImageDelete(int a1);
    public native boolean ICheckSignatureImage(int a1);
    public native void IInsertString(String a1, int a2, int a3, int a4);
    public native void IParagraphAlign(int a1);
    public native void ISetModeStatus(int viewOnly);
    public native void IEditPageRedrawBitmap();
    public native void ICellInsertDelete(int a1, int a2);
    public native void ICellMergeSeparate(int a1, int a2, int a3);
    public native void ICellEqualWidthHeight(int a1);
    public native void IIndentation(int a1);
    public native void IBookmarkEditor(int a1, String a2);
    public native void IHyperlinkEditor(String a1, String a2);
    public native void IPopupOffset(int value1, int value2, int value3, int value4, int value5);
    public native void ISetParaAttribute(int a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8,
            int a9, int a10);
    public native void ISetParaAttributeMask(int a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8,
            int a9, int a10, int a11, int a12, int a13);
    public native void ISetReplace(String a1, int a2, int a3, int a4, String a5, int a6);
    public native void ISetWebMode();
    public native void ISetPrintMode();
    public native void ISelectAll();
    public native void ISetLineSpace(int a1);
    public native void ISetLineShape(int a1, int a2, int a3, int a4);
    public native void ISetTemplateShape(int a1, int a2);
    public native void ISetBorder(int a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8, int a9,
            int a10, int a11);
    public native void ISetColors(int a1, int a2, int a3);
    public native void ISlideAddMove(int a1, int a2, int a3);
    public native void IInsertTextBox(int a1, int a2);
    public native void ISetScreenMode(int a1);
    public native void IInsertShape(int a1);
    public native void IInsertShapeEx(int a1, int a2, int a3, int a4);
    public native void IInsertShapeStyle(int a1, int a2);
    public native int IGetShapeStyleNum();
    public native void ISetShapeStyleNum(int a1);
    public native void ISlideShow(int a1, int a2, int a3);
    public native void ISlideNote(int a1, int a2, int a3);
    public native void ISlideNoteInput(int a1, String a2, int a3);
    public native void ISlideObjStart(int a1, int a2, int a3);
    public native void ISetImageEffect(int a1, int a2, int a3, int a4, int a5, int a6);
    public native void ISetShadowStyle(int a1);
    public native void ISetShapeStyle(int a1);
    public native void ISetCellProperty(int a1, int a2, int a3, int a4, int a5);
    public native void ISlideObjStartEx(int a1, int a2, int a3);
    public native void ISlideObjInsert(int a1, int a2, int a3);
    public native void ISetObjTextEdit();
    public native void ISetObjDelete();
    public native void ISetObjResize(int a1, int a2);
    public native void ISetObjPos(int a1);
    public native void IGetCaretInfo(KX.CARET_INFO a1);
    public native void IGetFontAttInfo(KX.FONT_INFO a1);
    public native void IGetXWPOpInfo(KX.XWP_OP_INFO a1);
    public native void IGetXWPSplitCellMaxNum(KX.XWP_SPLITCELL_MAXNUM a1);
    public native void IGetXWPGrapAttrInfo(KX.XWP_GRAP_ATTR_INFO a1);
    public native void IGetInvalidRect(KX.INVALID_DRAW_INFO a1);
    public native boolean IDocumentModified();
    public native int IGetEditorMode();
    public native boolean ICanCellDelete();
    public native boolean IGetHyperLinkInfo(KX.HYPERLINK_INFO a1);
    public native boolean IGetParaAttInfo(KX.SET_PARAATT_INFO a1);
    public native void IGetScrollInfo_Editor(KX.SCROLLINFO_EDITOR a1);
    public native long IGetEditStauts();
    public native void IGetBulletType(KX.BULLET_TYPE a1);
    public native void IGetCellProperty(KX.CELL_PROPERTY a1);
    public native String IGetSlideNoteString(int a1);
    public native String[] IGetBookmarkInfo();
    public native int IGetBookmarkCount_Editor();
    public native String IGetBookmarkInfo_Editor(int a1);
    public native String IGetSeparateMarkString_Editor();
    public native String IGetMarkString();
    public native int IGetUseFontCount();
    public native String[] IGetUseFontNames();
    public native int IGetSystemFontCount();
    public native String[] IGetSystemFontNames();
    public native void IGetBorderProperty(KX.GUI_BORDER_EVENT a1);
    public native int ISetBookClip(KX.BOOK_CLIP a1);
    public native void IGetBookClipName(int a1, KX.BOOK_CLIP a2);
    public native int IGetBookClipCount(KX.BOOK_CLIP a1);
    public native void IApplyBookClip(KX.BOOK_CLIP a1);
    public native void IDeleteBookClip(KX.BOOK_CLIP a1);
    public native int IIsStartOfSentence_Editor();
    public native void ISetColumn(int columns, int option);
    public native int IGetColumn();
    public native void ISetPaperInfo(int orientation, int paper, int marginSet, int columns, int columnOption,
            int left, int top, int right, int bottom);
    public native void IGetPaperInfo(KX.PAPER_INFO a1);
    public native void ISetCompBackColor(int a1, int a2, int a3, int a4, long a5, long a6, int a7, int a8,
            int a9);
    public native boolean IGetHyperLinkInfoEx(int a1, int a2, KX.HYPERLINK_INFO a3);
    public native void ISetPrint(int paperSize, int firstPage, int lastPage, String outputFolder,
            int options);
    public native void ISetPrintEx(int paperSize, int firstPage, int lastPage, String unused1, int options,
            int margin, String unused2, String outputFolder, int width, int height, int mode);
    public native String IGetCaretBeforeString(int a1);
    public native String IGetCaretAfterString(int a1);
    public native String IGetTouchString(int a1, int a2);
    public native void IGetTextToSpeachString(boolean on);
    public native int IGetXWPCellStatusInfo();
    public native boolean IIsComplexColumn();
    public native void ISetPenMode(int a1);
    public native void ISetPenColor(int a1);
    public native void ISetPenSize(int a1);
    public native int IIsPenDataForSlideShow();
    public native void IDeletePenDataForSlideShow();
    public native void IGetMasterSlideImage(int a1, int a2);
    public native void ISetTextWrapType(int a1);
    public native int IGetTextWrapType();
    public native void ISetMemoView(int mode, int value1, int value2);
    public native int IIsItalicAttr();
    public native void ISetFormCopyPaste(int a1);
    public native int IIsShowMemoSetting();
    public native void ISetFontStyle(int a1);
    public native void INoMarginView();
    public native void ISetMultiObjectAlign(int a1);
    public native int IGetFontStyle();
    public native void ISetMultiSelect(int a1);
    public native void ISetCroppingMode(int a1, int a2);
    public native void ISetFrameGroup(int a1);
    public native int IsWebMode();
    public native int IGetTextMarkRectInfo(short[] a1, int a2);
    public native int IGetCellMarkRectInfo(short[] a1, int a2);
    public native int IGetPDFBookmarkCount(long a1);
    public native void IGetPDFBookmarkList(long a1, int a2, KX.PDF_BOOKMARK_LIST_ITEM a3);
    public native void IGotoPDFBookmark(long item);
    public native void IAnnotationShow(boolean show);
    public native void IGotoAnnotation(int command, int kind, int page, int index, float left, float top,
            float right, float bottom);
    public native void IGetCurCommentPos(Rect a1);
    public native int ICanInsertBookmark();
    public native void ISetXwpChart(int a1, int a2, String[] a3, String[] a4, String[] a5, int a6, int a7,
            int a8, String a9, String a10, String a11, int a12, int a13, int a14, int a15);
    public native boolean IGetXwpChart(KX.XWP_CHART a1);
    public native void ISetChartStyle(int a1);
    public native int IGetXWPChartStyle();
    public native int IGetCellType();
    public native void ISheetBorder(KX.SHEET_FORMAT_INFO a1);
    public native int IGetSheetCount();
    public native int IGetCurrentSheetIndex();
    public native String[] IGetSheetNameList();
    public native int ICanExtendSortRange();
    public native int IGetSortRange(KX.RANGE a1, int a2);
    public native void ISetSortRange(KX.RANGE a1);
    public native void IGetCellInfo(KX.SHEET_CELL_INFO a1);
    public native void IGetFormatInfo(KX.SHEET_FORMAT_INFO a1);
    public native void IGetSheetInfo(KX.SHEET_INFO a1, int a2);
    public native void IGetChartInfo(KX.GUI_SHEET_CHART_EVENT a1);
    public native void ISheetSetColor(int a1);
    public native void ISheetSetAlignment(int a1, int a2);
    public native void ISheetFormat(int a1, int a2, int a3, int a4, int a5, int a6, int a7, int a8);
    public native void ISheetFunction(int a1);
    public native void ISheetRecalculate();
    public native void ISheetEdit(int a1, String a2, int a3, int a4, int a5, int a6);
    public native void ISheetFixFrame();
    public native void ISheetPageBreak();
    public native void ISheetProtection();
    public native void ISheetInsertCell(int a1, int a2);
    public native void ISheetInsertRows(int a1, int a2, int a3);
    public native void ISheetInsertColumns(int a1, int a2, int a3);
    public native void ISheetClear(int a1);
    public native void ISheetShowHideRowCol(int a1, int a2, int a3);
    public native void ISheetSetRowColSize(int a1, int a2, int a3);
    public native void ISheetSort(int a1, int a2, int a3, int a4);
    public native void ISheetFocus();
    public native void ISheetInputField(int a1);
    public native void ISheetMerge();
    public native void ISheetInsertChart(int a1, KX.RANGE a2, int a3, String a4, String a5, String a6, int a7,
            int a8, boolean a9, boolean a10, boolean a11);
    public native void ISheetFindReplace(String a1, String a2, int a3);
    public native void ISheetFilter();
    public native void ISheetFilterCommand(int a1, int a2, String a3);
    public native boolean ISheetFilterIsRunning();
    public native void ISheetWrap();
    public native void IChartTitleInfo(int a1, int a2, boolean a3, boolean a4);
    public native void IChartAxesInfo(int a1, char[] a2, char[] a3);
    public native void IChartFontInfo(String a1, int a2);
    public native void IChartDataLabelInfo(int a1, int a2, int a3);
    public native void ICharInput();
    public native void IGetChartTitleInfo(KX.GUI_SHEET_CHART_TITLEINFO_EVENT a1);
    public native void IGetChartAxesInfo(KX.GUI_SHEET_CHART_AXESINFO_EVENT a1);
    public native void IGetChartFontData(KX.CHART_FONTDATA a1);
    public native void IGetChartDataLabelInfo(KX.GUI_SHEET_CHART_DATALABELINFO_EVENT a1);
    public native String IGetCommentText();
    public native String IGetPrevCommentText();
    public native String IGetNextCommentText();
    public native int IGetTavloObjType();
    public native void ISetTavloObjType(int a1);
    public native void ISetObjectNameString(String a1);
    public native void ISetObjectValueString(String a1, String a2);
    public native void ISetObjectValueInt(String a1, int a2);
    public native void ISetObjectValueRect(String a1, int a2, int a3, int a4, int a5);
    public native void IDeleteObjectName(String a1);
    public native int IGetObjectDataOfID(int a1, int a2, String a3, KX.TAVLO_VALUEDATA a4);
    public native int ISetObjectDataString(int a1, int a2, String a3, String a4);
    public native int ISetObjectDataInt(int a1, int a2, String a3, int a4);
    public native int ISetObjectDataRect(int a1, int a2, String a3, int a4, int a5, int a6, int a7);
    public native int IGetSelectedDataCount();
    public native boolean IGetObjectNameString(int a1, KX.TAVLO_NAMEDATA a2);
    public native boolean IGetObjectValueData(String a1, KX.TAVLO_VALUEDATA a2);
    public native void ISetDocTemplateInfo(int a1);
    public native int IGetDocTemplateInfo();
    public native String IGetCoverImage();
    public native boolean IGetConnectKalendro();
    public native void ISetConnectKalendro(boolean a1);
    public native int IGetPageTagStringCount(int a1);
    public native String IGetPageTagString(int a1, int a2);
    public native void ISetPageTagString(String a1, int a2);
    public native void IDeletePageTagString(int a1);
    public native boolean IGetTavloFavorite();
    public native void ISetTavloFavorite(boolean a1, int a2);
    public native boolean IIsFavoritePage(int a1);
    public native String IGetRecordDataPath(int a1, int a2);
    public native void ISetRecordDataPath(String a1, int a2);
    public native int IDeleteRecordDataPathString(int a1, int a2);
    public native int IGetRecordDataPathStringCount(int a1);
    public native String IGetDrawingHistoryPath(int a1);
    public native void ISetDrawingHistoryPath(String a1, int a2);
    public native void IGetForegroundDrawingImage();
    public native void ISetForegroundDrawingImage();
    public native String IGetPageTextData(int a1);
    public native int IGetVideoTotalCnt();
    public native int IGetVideoCnt(int a1);
    public native String IGetVideoPath(int a1, int a2);
    public native void IGetVideoRect(int a1, int a2, Rect a3);
    public native boolean IGetPageLinkRange(int a1, KX.TAVLO_TAGGUIPAGELINKRANGE a2);
    public native void ISetObjectType(int a1, int a2);
    public native byte[] IGetForegroundImage(int a1);
    public native void ITavloPageMove(int a1, int a2, int a3);
    public native void ITavloPageDuplicate(int a1, int a2);
    public native void ITavloPageDelete(int a1, int a2);
    public native void ITavloPageInsert(int a1);
    public native void ITavloPageInsertExt(int a1);
    public native void ITavloClearAllObject();
    public native void ITavloFavoriteSearch();
    public native void ITavloTagSearch(String a1);
    public native void ITavloClipArtSearch(String a1);
    public native void ITavloSearchObject(String a1, int a2, int a3);
    public native void ITavloSetObjectText(int a1, String a2);
    public native void ITavloReplaceObjectText(String a1);
    public native String ITavloGetObjectText();
    public native int ITavloGetObjectID();
    public native String ITavloGetObjectTextOfID(int a1, boolean a2);
    public native byte[] ITavloGetObjectImageOfID(int a1, KX.TAVLO_RAW_IMAGE_INFO a2);
    public native void ITavloGetObjectSizeOfID(int a1, Rect a2);
    public native int IGetObjectTypeOfPt(int a1, int a2);
    public native void IGetObjectTypeOfPtExt(int a1, int a2, KX.TAVLO_OBJECT_TYPE_ID a3);
    public native String IGetClipArtFileName();
    public native void ITavloSetZoomPos(int a1, int a2, int a3);
    public native void ITavloGetZoomPos(KX.TAVLO_SET_ZOOM_EVENT a1);
    public native int ITavloGetBgIndex();
    public native void ITavloSetBgIndex(int a1);
    public native void ITavloGetPageImageData(Bitmap a1, int a2, int a3);
    public native void ITavloImportPDF(int a1, int a2, String a3, String a4, String a5, int a6, int a7,
            String a8);
    public native void ITavloExportPDF(String a1, int a2, int[] a3);
    public native void ITavloSetGroupObject(int a1, int a2, int[] a3, String[] a4);
    public native void ITavloShowDrawingImage(boolean a1);
    public native void ITavloSetPageName(int a1, String a2);
    public native String ITavloGetPageNameByNumber(int a1);
    public native int ITavloGetPageNumberByName(String a1);
    public native void ITavloSetToolbarMode(int a1);
    public native int ITavloGetToolbarMode();
    public native int ITavloCheckMemory();
    public native void ITavloSetCoverInfo(int a1, String a2);
    public native void ITavloInsertRecognizedStr(String a1);
    public native int ITavloGetAnimationImage(int a1, int a2, int a3);
    public native int ITavloGetPageSize(Rect a1);
    public native int ITavloGetCaretStatus();
    public native int ITavloIsSelectedFrame();
    public native int ITavloShowPrevCaret();
    public native void ITavloSetDrawZoomMode(int a1);
    public native void ITavloSetUndoContinueFlag(int a1);
    public native void IDisableTavloObjectResize(int a1);
    public native void IDisableTavloObjectRotate(int a1);
    public native void IClearUndoState();
    public native void IShowGrid(int a1, int a2);
    public native void IGetOrigin(Rect a1);
    public native void ISetTavloRevision(String a1);
    public native String IGetTavloRevision();
    public native int IGetTavloRevisionCount();
    public native void IReleaseObject();
    public native void ISetHideTextBoxBoundary(boolean a1);
    public native void ITavloGetPageSizeAndPadding(Rect a1);
    public native void IAddExternalUndoObject();
    public native void IClearExternalUndoObject();
    public native void IClearRedoStack();
    public native void IClearUndoRedoStack();
    public native void ISetCaretInPos(int a1, int a2);
    public native void IPreNew(String a1, int a2, int a3, int a4, int a5, String a6, int a7, int a8,
            String a9, String a10);
    public native void IPreOpen(String a1, int a2, int a3, int a4, int a5, String a6);
    public native void IPreClose();
    public native void IPreTimer();
    public native void IPreThreadSuspend(int a1);
    public native void IPreSetMasterImage(String a1, int a2);
    public native String IPreGetContentText(int a1);
    public native int IPreGetTotalPageCount();
    public native void IPreGetThumbnail(int a1, int a2, int a3, int a4);
    public native void IPreGetThumbnailIdle(int a1, int a2, int a3, int a4);
    public native void IPreSetPrintEx(int a1, int a2, String a3, int a4, int a5);
    public native void IPreSave(String a1);
    public native void IPreOpenMovePage(int a1, int a2);
    public native int IPreGetVideoTotalCnt();
    public native int IPreGetVideoCnt(int a1);
    public native String IPreGetVideoPath(int a1, int a2);
    public native String IPreGetRecordDataPath(int a1, int a2);
    public native boolean IPreIsFavoritePage(int a1);
    public native void IPreSetPageName(int a1, String a2);
    public native String IPreGetPageNameByNumber(int a1);
    public native int IPreGetPageNumberByName(String a1);
    public native void IPreSearchStart(String a1, int a2, int a3, int a4, int a5);
    public native void IPreSearchStop();
    public native void IPreSearchObject(String a1, int a2, int a3);
    public native void IPreExportPDF(String a1, int a2, int[] a3);
    public native void IPreOpenEx(String a1, String a2);
    public native int ISetTVKImageEx(int a1, String a2, String a3, int a4);
    public native int IGetTVKImageEx(int a1, String a2);
    public native void ISetTVKImageTimerCB();
    public native void ITVKThreadSuspend(int suspend);
    public native int IGetTVKProperty(String a1, KX.TAVLO_PROPERTY a2);
    public native int ISetTVKLock(String a1, String a2, String a3);
    public native int ISetTVKUnlock(String a1, String a2);
    public native int ICheckTVKLock(String a1, String a2);
}
