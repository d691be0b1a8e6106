package com.zephalind.kxengine;

import android.graphics.Bitmap;
import android.graphics.Rect;

/**
 * The engine as an app sees it. The app extends this class: it calls the natives, and overrides those of the other
 * methods whose answers it wants; what it does not override is only noted. Everything happens on one thread. The
 * engine answers within a native, or later while the app calls ITimer.
 *
 * <p>A process has one engine, with one document. So its object belongs to the app's Application and not to an
 * Activity: the IFinalize of one that ends would close the document of the next.
 *
 * <p>A native without a result does nothing when it cannot do what it is asked for, as without a document or in
 * one of another kind, and no answer comes. One with a result then returns 0, false or null, unless its comment
 * says otherwise. The numbers have names in KX. host/example/Tasks.java shows some everyday tasks.
 *
 * <p>Documents that are only shown are those of a kind without an editor, and all after ISetModeStatus(1), but not
 * PDF.
 *
 * <p>The app loads the library first, with System.loadLibrary("kxengine"). On phones both come in kxengine.aar, which
 * "./run android" makes for arm64-v8a. Where another library of the app brings libc++_shared.so too, its build file
 * needs android.packaging.jniLibs.pickFirsts.add("lib/arm64-v8a/libc++_shared.so"). What the engine keeps from the app
 * is in the system's log there, if the app has called android.system.Os.setenv("KX_LOG", "1", true) before.
 */
public class KxNative {
    /** Told of every answer that no subclass took. */
    protected void note(String method, Object... values) {}

    // ---- Start and end
    // Once for the app: the fonts, the memory and the screen. Then the engine works whenever the app calls ITimer.

    /** Comes first. From now on the engine calls the methods of this object. Both arguments are new objects. */
    public native void IBeginNative(KxCodeConversion codeConversion, KxImageUtil imageUtil);
    /**
     * The memory that documents may take. Until it is called, that is 60 for each million pixels of the screen, and
     * at least 60. Comes before IInitialize.
     */
    public native void ISetHeapSize(int megabytes);
    /** What is free of the memory of ISetHeapSize, in bytes; -1 when it is short, 0 without a document. */
    public native int ITavloCheckMemory();
    /**
     * The app's language, by which old files without a declared encoding are read: 1 Korean, 2 Cyrillic letters, 3
     * central Europe, 5 western Europe, 10 Greek, 24 Turkish, 26 Arabic, 27 Hebrew, 28 simplified and 29
     * traditional Chinese, 44 Japanese, 46 the Baltic, 49 Vietnamese; 0 for none of them. IOpen and INewDocument
     * set it anew.
     */
    public native void ISetLocale(int locale);
    /**
     * Asks for GetCustomFontPaths and GetCustomFontData. Comes before the first document; fonts in files need no
     * such call.
     */
    public native void IInitSystemFont();
    /** Forgets the fonts of IInitSystemFont, from the next IInitialize on. */
    public native void IClearSystemFont();
    /**
     * Starts the engine: answers OnInitComplete. scrollType: 1 and 2 go on at the other side when one scrolls
     * beyond an edge, 4 turns the page. remembersPlaces: 1 reopens documents where they were left. dpi: 0 is 96.
     */
    public native void IInitialize(int screenWidth, int screenHeight, int unused1, int unused2, int scrollType,
            int unused3, int remembersPlaces, int unused4, int unused5, int dpi);
    /**
     * 1 started; 0 refused, because it runs already, has less than a megabyte, or a screen of less than ten
     * pixels.
     */
    public void OnInitComplete(int result) { note("OnInitComplete", result); }
    /** Ends the engine, and closes the document without saving it: OnCloseDoc, OnFinalizeComplete. */
    public native void IFinalize();
    /** The engine has ended. IInitialize starts it again. */
    public void OnFinalizeComplete() { note("OnFinalizeComplete"); }
    /**
     * The font files for texts, at most 30, such as Roboto-Regular.ttf, NotoSansCJK-Regular.ttc and
     * NotoColorEmoji.ttf of /system/fonts; null takes all that are there. The first one stands in for fonts that are
     * missing, and letters that none of them has come from /system/fonts.
     */
    public String[] GetFontFileList() { note("GetFontFileList"); return null; }
    /** Fonts that are in no files: any names, at most 60, for GetCustomFontData. */
    public String[] GetCustomFontPaths() { note("GetCustomFontPaths"); return null; }
    /** The bytes of the font with this name. */
    public byte[] GetCustomFontData(String path) { note("GetCustomFontData", path); return null; }
    /**
     * Lets the engine work, for some milliseconds at most. From OnTimerStart to OnTimerStop the app calls it with
     * each frame of the screen, as what moves there goes on with each call. While a document is opened, saved or
     * printed it may call it without a pause.
     */
    public native void ITimer();
    /** There is work to do: call ITimer from now on. */
    public void OnTimerStart() { note("OnTimerStart"); }
    /** All is done: ITimer is not needed until the next OnTimerStart. */
    public void OnTimerStop() { note("OnTimerStop"); }
    /**
     * 1 holds all work, as when the app goes to the background, where the system may end it; 0 goes on. What the app
     * wanted to have saved is written before this returns. Then requests are refused, but for ISaveDocument and
     * ISaveDocumentTemp, which write at once, and for the text with which a keyboard ends the word that it composes.
     */
    public native void IThreadSuspend(int suspend);
    /**
     * Ends the search, save, print or loading that runs. What ISetReplace has replaced by then stays, as one step to
     * undo.
     */
    public native void ICancel();
    /** Something begins that may take long: one of KX.Progress. */
    public void OnProgressStart(int kind) { note("OnProgressStart", kind); }
    /** How far the work is. kind: one of KX.Progress. */
    public void OnProgress(int kind, int percent) { note("OnProgress", kind, percent); }
    /**
     * The memory has run out, and the document is closed. It had no changes: one with unsaved changes stays open,
     * and only the request fails.
     */
    public void OnTerminate() { note("OnTerminate"); }
    /** Tells what has no answer of its own: one of KX.Notice. */
    public void OnNotify(int code) { note("OnNotify", code); }
    /**
     * The app's text in its language for an empty field; null for the engine's own English one. On slides and in
     * notes: 1 title, 2 subtitle, 3 text of a slide, 4 member, 5 place, 6 address, 7 date, 8 time, 9 signature, 10
     * card, 11 ingredients, 12 start and 13 end time, 0 and 20 any other text. For a whole note: 14 travel, 15
     * diary, 16 recipe, 17 notes, 18 meeting, 19 other contents.
     */
    public String OnGetResStringID(int id) { note("OnGetResStringID", id); return null; }
    /** Whether the text of OnGetResStringID is only a hint (true), or is written into the field. */
    public boolean OnIsHintTextID(int id) { note("OnIsHintTextID", id); return false; }

    // ---- Open, create, save, close
    // One document is open at a time. Opening another closes it without saving, so ask IDocumentModified first.

    /**
     * Opens a file by the ending of its name. Answers OnLoadComplete or OnLoadFail, later OnTotalLoadComplete.
     *
     * <p>flags: 0, or 0x40 to show plain text in the two colours where KX.View.FIT_TEXT lays it out. locale: as in
     * ISetLocale. tempFolder: where the engine keeps its own files while it works; placesFolder: where
     * IBookMarkOnOff keeps the places. countsAsModified: 1 when there is something to save from the start. The
     * last three may be null: coverImagePath as in ITavloSetCoverInfo; newPath, if the file is a template and the
     * document is to have this name; startPageName, the page of a note that is shown first.
     */
    public native void IOpen(String path, int screenWidth, int screenHeight, int flags, int backgroundColor,
            int textColor, int unused1, int unused2, int unused3, int unused4, int unused5, int locale,
            int landscape, String tempFolder, String placesFolder, int countsAsModified, int unused6, int unused7,
            String coverImagePath, String newPath, String startPageName);
    /**
     * Opens a file with its password, after IOpen has failed with KX.Failure.PASSWORD_NEEDED. The other settings
     * are those of that IOpen.
     */
    public native void IOpenEx(String path, String password);
    /** The first page can be seen. */
    public void OnLoadComplete() { note("OnLoadComplete"); }
    /**
     * Nothing is open now, and nothing is drawn: the bitmap keeps its picture. error: one of KX.Failure. A damaged
     * note gives UNKNOWN_KIND, a presentation DAMAGED_PRESENTATION or CANNOT_OPEN, other damaged files CANNOT_OPEN.
     */
    public void OnLoadFail(int error) { note("OnLoadFail", error); }
    /** All pages are read. Searching and saving do not have to wait for it. */
    public void OnTotalLoadComplete() { note("OnTotalLoadComplete"); }
    /**
     * A new document of the kind that the ending names: tvk, docx, doc, txt, xlsx, xls, pptx or ppt. Answers
     * OnNewDoc, or OnLoadFail when the memory does not suffice; for any other ending nothing happens, without an
     * answer. No file is written before ISaveDocument, and no caret is shown before a tap or ICaretShow. slideLayout:
     * of KX.Slide, 0 for TITLE_SLIDE. flags: 0. The others are those of IOpen.
     */
    public native void INewDocument(String path, int screenWidth, int screenHeight, int flags, int slideLayout,
            int locale, int landscape, String tempFolder, String placesFolder);
    /** The new document is open. result: 1. */
    public void OnNewDoc(int result) { note("OnNewDoc", result); }
    /**
     * Saves under this name, in the kind that its ending names, and answers OnSaveDoc. Texts and notes: tvk, docx,
     * doc, txt, mht. Presentations: pptx, ppt, txt, mht. Workbooks: xlsx, xls; any other ending gets one of these
     * added. All: pdf, as pictures. Without a document there is no answer. What is being written is in the file as it
     * is by then, and goes on being written.
     */
    public native void ISaveDocument(String path);
    /**
     * For what an app saves by itself, as against a dead battery: saves a copy under this name, and answers OnSaveDoc.
     * The document keeps its own name and still counts as modified. It waits for a search or a print, and is written
     * also when the document is closed at once. Open it with countsAsModified.
     */
    public native void ISaveDocumentTemp(String path);
    /**
     * KX.Saved.DONE; IN_PART when text, tables, pictures, sound, attachments, the numbers of charts, addresses of
     * links, tracked changes, the choices of drop-down lists or the names and tags of pages have no place in that
     * kind of file, the file of a sound was gone before any save, or the old file is damaged; one of KX.Failure, and
     * the old file is as it was; or 0 for PDF and pictures, which cannot be saved.
     */
    public void OnSaveDoc(int result) { note("OnSaveDoc", result); }
    /** Whether there is anything to save. Ask before IThreadSuspend(1): until it ends, this is false. */
    public native boolean IDocumentModified();
    /** Closes the document without saving it: OnCloseDoc. */
    public native void IClose();
    /** Nothing is open now. */
    public void OnCloseDoc() { note("OnCloseDoc"); }
    /**
     * 1 texts, notes and presentations that can be written in, 0 when they are only shown; for others one of
     * KX.Kind (2 for workbooks).
     */
    public native int IGetEditorMode();
    /** 1 only shows the document, 0 lets the user write again. Answers OnEditOrViewMode. */
    public native void ISetModeStatus(int viewOnly);
    /**
     * mode: 1 only shows the document and 0 lets the user write again, as ISetModeStatus does; 2 lays the text out
     * again for the screen.
     */
    public native void IChangeViewMode(int mode, int unused1, int unused2, int unused3);
    /** edit: 1 or 0. editorMode: as IGetEditorMode. */
    public void OnEditOrViewMode(int edit, int editorMode) { note("OnEditOrViewMode", edit, editorMode); }

    // ---- The screen
    // The engine draws into the app's bitmap. Whenever the app has called something that changes the view,
    // OnDrawBitmap follows.

    /**
     * A bitmap of this size to draw into. The same one may be returned each time. It must have the format RGB_565:
     * one of any other stays as it is.
     */
    public Bitmap GetBitmap(int width, int height) { note("GetBitmap", width, height); return null; }
    /**
     * The bitmap is drawn: show it. event: what has led to it; 65535 for IPivotScreen. option: 0 while there is no
     * page. editorMode: as IGetEditorMode.
     */
    public void OnDrawBitmap(int event, int option, int editorMode) {
        note("OnDrawBitmap", event, option, editorMode);
    }
    /** Draws the view again. */
    public native void IReDraw();
    /** Draws a text that is being written again. */
    public native void IEditPageRedrawBitmap();
    /** What has changed since the last call, for apps that copy only that. All 0: the whole screen. */
    public native void IGetInvalidRect(KX.INVALID_DRAW_INFO record);
    /**
     * The window has another size, such as above a keyboard. angle: 0; 90, 180 or 270 turn the view by so much
     * more, in workbooks too. viewMode: 0.
     */
    public native void IChangeScreen(int landscape, int width, int height, int angle, int viewMode);
    /** The device was turned: draws at once, within the call. */
    public native void IPivotScreen(int landscape, int width, int height);
    /** Page, zoom, and what is possible: see KX.CONFIG_INFO. Also before a document is open. */
    public native void IGetConfig(KX.CONFIG_INFO record);
    /** The settings of the viewer. */
    public native void IGetProperties(KX.PROPERTIES record);
    /**
     * Changes the settings of the viewer, for what is drawn next. Fill the record with IGetProperties first; a
     * colour of 0 stands for the usual one.
     */
    public native void ISetProperties(KX.PROPERTIES record);
    /** Only stored: the engine draws no small map of the page. */
    public native void ISetPageMap(int action, int external, int y, int x, int width, int height);

    // ---- Pages, zoom and scrolling
    // What a finger or a button does with the view. At an end or an edge nothing happens, without an answer.

    /**
     * Goes to another page; in a workbook to another sheet. direction: one of KX.Page. page: for KX.Page.NUMBER,
     * from 1. Answers OnPageMove.
     */
    public native void IMovePage(int direction, int page);
    /**
     * Another page is shown, or their number has changed. status: one of KX.PageMoved; of KX.Failure when the page
     * could not be read or drawn whole, or when the last change ran out of memory and was taken back.
     */
    public void OnPageMove(int page, int pageCount, int status) { note("OnPageMove", page, pageCount, status); }
    /**
     * Zooms. type 0: to this percentage; 1: so that the rectangle fills the screen. phase: one of KX.Gesture. STEP
     * while two fingers move; PDFs and pictures follow them only with KX.PROPERTIES.bDrawDirtyBitmap. END when
     * they are lifted: the zoom of the last step stays, and the percentage does not count. hasFocus: 1 keeps the
     * point that follows in its place.
     */
    public native void ISetZoom(int type, int zoom, int left, int top, int right, int bottom, int phase,
            int animate, int hasFocus, int focusX, int focusY);
    /** Zooms by a step. in: 1 larger, 0 smaller. phase: one of KX.Gesture; SINGLE for a tap on a button. */
    public native void IZoomInOut(int in, int phase);
    /** Fits the page, or changes how it is shown: one of KX.View. */
    public native void ISetViewMode(int mode);
    /**
     * Scrolls the view. direction: one of KX.Scroll. step: pixels for UP to RIGHT, 0 for the usual 40, or
     * KX.Scroll.FAR or SCREEN. dx, dy: for BY. phase: one of KX.Gesture. In workbooks UP to RIGHT move the active
     * cell.
     */
    public native void IScroll(int direction, int step, int dx, int dy, int phase);
    /**
     * The finger has left the screen: the view glides on. Above 0 it goes to the right and towards the end, which
     * is against the finger. The speed is in pixels, for a PDF in a second, for others in a step. A text or slide
     * that can be written in has 60 steps a second, each a little shorter; a page that is only shown and a workbook
     * have ten. 500 is the most. Where pages are shown singly, one across turns the page above 100.
     */
    public native void IFlick(int velocityX, int velocityY);
    /**
     * Turns the page, not the device. direction: 0 to the angle (0, 90, 180, 270), 1 right, 2 left. Not in
     * workbooks.
     */
    public native void IRotatePage(int direction, int angle);
    /** How far the page is scrolled in a document that is only shown. */
    public native void IGetScreenPos(KX.SCREEN_INFO record);
    /** For scroll bars: how far a document that is being written in, or a PDF, is scrolled. */
    public native void IGetScrollInfo_Editor(KX.SCROLLINFO_EDITOR record);
    /** 1 shows the pages below each other, others one at a time. For PDF and documents that are only shown. */
    public native void IChangeDisplay(int layoutMode);
    /** For a text that is being written: 1 shows one page at a time, 0 the pages below each other. */
    public native void ISetScreenMode(int singlePage);
    /** Lays a text out as one long page, as wide as the screen: OnNotify. Not for notes and slides. */
    public native void ISetWebMode();
    /** Back to pages after ISetWebMode: OnNotify. */
    public native void ISetPrintMode();
    /** 1 after ISetWebMode. */
    public native int IsWebMode();
    /** On or off: fits the text to the width of the screen, without the margins of the page. */
    public native void INoMarginView();

    // ---- Small pictures of pages
    // For page lists, but not of workbooks. The engine asks for a bitmap for each, and tells when it is drawn.

    /**
     * Draws a page into a bitmap of at most this size: OnTavloGetPageThumbnail, then OnTavloDrawPageThumbnail. The
     * longer side of a PDF's page gets its size, so the other one can be more. option comes back with it.
     * Documents that are only shown have IThumbnail instead.
     */
    public native void IGetPageThumbnail(int page, int width, int height, int option);
    /** As IGetPageThumbnail, but only when there is nothing else to do. */
    public native void IGetPageThumbnailIdle(int page, int width, int height, int option);
    /** A bitmap for IGetPageThumbnail, of this size and the format RGB_565. */
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        note("OnTavloGetPageThumbnail", page, width, height);
        return null;
    }
    /** The page of IGetPageThumbnail is in the bitmap. option: as it was passed. */
    public void OnTavloDrawPageThumbnail(int page, int option) { note("OnTavloDrawPageThumbnail", page, option); }
    /**
     * Pictures of several pages while there is nothing else to do. kind: one of KX.Thumbnails; page: the first one
     * for FROM_PAGE. Answers GetThumbnailBitmap and OnDrawThumbnailBitmap for each.
     */
    public native void IThumbnail(int kind, int count, int width, int height, int page);
    /** A bitmap for IThumbnail, of this size and the format RGB_565. */
    public Bitmap GetThumbnailBitmap(int page, int width, int height) {
        note("GetThumbnailBitmap", page, width, height);
        return null;
    }
    /** The page of IThumbnail is in the bitmap. kind: as it was passed. */
    public void OnDrawThumbnailBitmap(int page, int kind) { note("OnDrawThumbnailBitmap", page, kind); }
    /**
     * Draws a page as it would fill a screen of this size, for an effect when pages are turned:
     * OnTavloGetAnimationImage. Returns 1; -1 or -2 when it fails.
     */
    public native int ITavloGetAnimationImage(int page, int width, int height);
    /** A bitmap for ITavloGetAnimationImage, of this size and the format RGB_565. */
    public Bitmap OnTavloGetAnimationImage(int page, int width, int height) {
        note("OnTavloGetAnimationImage", page, width, height);
        return null;
    }
    /** The page of ITavloGetAnimationImage is in the bitmap. */
    public void OnTavloDrawAnimationImage(int page) { note("OnTavloDrawAnimationImage", page); }
    /**
     * Draws the current page of a text or note into the bitmap at full size, without its foreground. The bitmap
     * has this size and the format RGB_565.
     */
    public native void ITavloGetPageImageData(Bitmap bitmap, int width, int height);

    // ---- Fingers
    // The app passes on what the finger does; the engine finds out what is meant.

    /**
     * Passes on a finger. kind: one of KX.Touch. key: KX.Key.SHIFT while it is held, else 0. A tap is DOWN and UP,
     * a drag has MOVE between them. A tap sets the caret or selects an object or a cell; a tap on a handle without
     * a move is one on what lies there. Selected text is extended by its two handles: see KX.Points. Answers
     * OnHidAction and OnObjectPoints.
     */
    public native void IHIDAction(int kind, int x, int y, int key);
    /** The touch is done: its kind again. */
    public void OnHidAction(int kind) { note("OnHidAction", kind); }
    /** What is selected and where, for the app to draw handles: see KX.Points. Comes with each drawing. */
    public void OnObjectPoints(int[] points) { note("OnObjectPoints", points); }
    /**
     * When several objects are selected: the first 12 elements without KX.Points.HAS_OBJECT, so each is one place
     * earlier. index: from 0.
     */
    public native void IGetMultiSelectPointInfo(int index, int[] points);
    /**
     * The word under the finger in a document that is only shown, or in a cell; else the selected text. null for
     * none.
     */
    public native String IGetTouchString(int x, int y);

    // ---- Writing
    // In texts, notes, slides and text boxes. Cells are written with ISheetFocus and ISheetInputField.

    /**
     * Writes what a keyboard or an input method gives. Selected text is replaced. Without a caret, the text goes
     * to where it was last, or to the start of the page, but on a slide nowhere. "\n" begins a new paragraph. Web
     * and mail addresses and numbers of five digits and more show as links: IGetHyperLinkInfo tells them. Answers
     * OnIMEInsertMode, or OnNotify with KX.Notice.REFUSED in a document that may only be read.
     *
     * <p>committed: 1 for good, 0 while the next call may still replace it. kept: how many characters of what it
     * replaces stay, at their start; where there is nothing to replace, the next call also replaces so many
     * characters before the caret, with an empty text only these. An empty text that is committed only ends
     * composing: what is composed or selected stays. One that is not deletes it. The keyboard in
     * host/example/Tasks.java shows all of this.
     */
    public native void IInsertString(String text, int committed, int kept, int unused);
    /** The text of IInsertString is there. */
    public void OnIMEInsertMode() { note("OnIMEInsertMode"); }
    /**
     * Passes on a key. action: one of KX.Type. DELETE with KX.Key.BACKSPACE deletes `count` characters before the
     * caret, as a Java text counts them, with 0 as character the next one; both delete what is selected. INSERT
     * with KX.Key.TAB goes on to the next cell of a table.
     */
    public native void ICharInsert(int action, int character, int count);
    /**
     * Writes a recognised text at the caret, or into a new text box if there is none: OnTavloInsertRecognizedStr.
     */
    public native void ITavloInsertRecognizedStr(String text);
    /** 1 the recognised text is written, 0 not. */
    public void OnTavloInsertRecognizedStr(int result) { note("OnTavloInsertRecognizedStr", result); }
    /**
     * Moves the caret, in workbooks the active cell. key: one of KX.Caret. extending: 1 selects what is passed
     * over.
     */
    public native void ICaretMove(int key, int extending);
    /** 1 sets the caret at the start of the page, 0 takes it away. */
    public native void ICaretShow(int show);
    /** Sets the caret to the end of the text at this place: OnCaretInPos. */
    public native void ISetCaretInPos(int x, int y);
    /** 1 the caret is there; 0 there is no text. */
    public void OnCaretInPos(int result) { note("OnCaretInPos", result); }
    /**
     * What ICaretMove does from now on: one of KX.Mark. SELECT_CELLS selects at once what `cells` names, TABLE to
     * BLOCK, and answers OnWordMultiSelectCellMode; LEAVE_CELLS answers OnWordOneSelectCellMode.
     */
    public native void ICaretMark(int mode, int cells);
    /** No cells are selected any more. */
    public void OnWordOneSelectCellMode() { note("OnWordOneSelectCellMode"); }
    /** Cells are selected. */
    public void OnWordMultiSelectCellMode() { note("OnWordMultiSelectCellMode"); }
    /** The whole text, that of the cell with the caret, the sheet, or all objects of a slide. Not in PDF. */
    public native void ISelectAll();
    /** Where to draw the caret. */
    public native void IGetCaretInfo(KX.CARET_INFO record);
    /**
     * Paragraph and character at the caret. The label of an item and the ends of links count, too, so this is no place
     * for a keyboard: that is the length of all the text before the caret, as IGetCaretBeforeString gives it.
     */
    public native void IGetCaretPos(KX.CARET_POS record);
    /**
     * So many characters before the caret; null without one. The number of a note and a picture in the line are one
     * each, U+FFFC. What is written during a save comes into the text after it, and the view is only turned then. So
     * after either of them this and IGetCaretPos finish the save; where that takes some seconds, they know nothing
     * until OnSaveDoc. Without a save, what is written right after IPivotScreen comes into the text with the next
     * calls of ITimer, and they know it only then.
     */
    public native String IGetCaretBeforeString(int count);
    /** So many characters behind the caret, as with IGetCaretBeforeString. */
    public native String IGetCaretAfterString(int count);
    /** 1 when the next letter should be a capital. */
    public native int IIsStartOfSentence_Editor();
    /** 1 while a caret is shown in a text or note. */
    public native int ITavloGetCaretStatus();
    /** Brings the caret back to where it was last: 1; 0 if it was nowhere. */
    public native int ITavloShowPrevCaret();
    /** The selected text, with that of tables in it. Empty without a selection. */
    public native String IGetMarkString();
    /** The selected text up to the first picture or table in it. */
    public native String IGetSeparateMarkString_Editor();
    /**
     * The boxes of the selected text, in a PDF also of what a search has found: left, top, right, bottom for each,
     * into the array; capacity: its length. Returns their number. 0 for other documents that are only shown.
     */
    public native int IGetTextMarkRectInfo(short[] values, int capacity);
    /** Ends writing: nothing is selected then. */
    public native void IReleaseObject();

    // ---- Undo, the clipboard, and what is possible now
    // For the buttons that are always there.

    /** Takes the last change back, or makes it again: one of KX.Undo. Answers OnUndoOrRedo. */
    public native void IRedoUndo(int action);
    /** IRedoUndo is done, or there was nothing to do. What can be undone now tells IGetEditStauts. */
    public void OnUndoOrRedo(int unused1, int unused2, int unused3) {
        note("OnUndoOrRedo", unused1, unused2, unused3);
    }
    /**
     * Cuts, copies or pastes. action: one of KX.Clipboard. To paste what another app has copied, pass its text,
     * and PLAIN_TEXT or HTML as format; null pastes what was copied here. HTML brings only pictures that stand in
     * it ("data:image/png..."), or were copied here. CUT and COPY answer OnEditCopyCut: so an app also reads what
     * a cell shows, and the words of a PDF.
     */
    public native void IEditDocument(int action, int format, String text);
    /**
     * What was copied, for the system's clipboard. kind: KX.Clipboard.TEXT or PICTURE, 0 for cells. text: the
     * words, or the path of the picture. file: an HTML file of the same. Of a locked note or a protected document
     * there are no files, and both are the words.
     */
    public void OnEditCopyCut(int documentKind, int kind, String text, String file) {
        note("OnEditCopyCut", documentKind, kind, text, file);
    }
    /** Bits of KX.Status: what can be undone, and whether there is something to save. */
    public native long IGetEditStauts();
    /** What the edit menu can offer now: cut, copy, paste and the bits of KX.Status. */
    public native void IGetXWPOpInfo(KX.XWP_OP_INFO record);
    /** Between 1 and 0 all changes become one step to undo. */
    public native void ITavloSetUndoContinueFlag(int on);
    /** Nothing can be undone or redone any more. */
    public native void IClearUndoRedoStack();
    /** Nothing can be undone or redone any more, and OnTavloReSetUndo comes with the next drawing. */
    public native void IClearUndoState();
    /** Nothing can be redone any more. */
    public native void IClearRedoStack();
    /** Nothing can be undone any more. */
    public void OnTavloReSetUndo() { note("OnTavloReSetUndo"); }
    /** Nothing can be redone any more. */
    public void OnTavloClearRedo() { note("OnTavloClearRedo"); }
    /** The app has changed something of its own, such as a recording: a step of the history stands for it. */
    public native void IAddExternalUndoObject();
    /** The user has undone the step of IAddExternalUndoObject: the app undoes its own change. */
    public void OnTavloExternalUndo() { note("OnTavloExternalUndo"); }
    /** The user has redone the step of IAddExternalUndoObject: the app redoes its own change. */
    public void OnTavloExternalRedo() { note("OnTavloExternalRedo"); }
    /** The step of IAddExternalUndoObject is too old for the history: the app can forget its own change. */
    public void OnTavloDeleteExternalUndo() { note("OnTavloDeleteExternalUndo"); }
    /** Drops all steps of IAddExternalUndoObject, without an answer. */
    public native void IClearExternalUndoObject();

    // ---- Characters and fonts
    // For the selected text, cells or objects; without a selection, for what is written next.

    /**
     * Formats characters. mask: the SETS_ bits of KX.Font for what changes. flags: what is on then. To make text
     * bold: ("", 0, SETS_BOLD, BOLD, 0, 0, 0, 0). size: points. A highlightColor of 0 removes it.
     */
    public native void ISetFontAttribute(String font, int size, int mask, int flags, int textColor,
            int highlightColor, int unused1, int unused2);
    /** The font at the caret or of the selection. */
    public native void IGetFontAttInfo(KX.FONT_INFO record);
    /** 1 when what is written next is italic. */
    public native int IIsItalicAttr();
    /** Draws some words in that font, for a dialog: OnGetFontPreviewBitmap. zoom: percent, 0 for the usual one. */
    public native void ISetFontPreview(String font, int size, int mask, int flags, int textColor,
            int highlightColor, int width, int height, int zoom);
    /** A bitmap for ISetFontPreview, of this size and the format RGB_565. */
    public Bitmap OnGetFontPreviewBitmap(int unused, int width, int height) {
        note("OnGetFontPreviewBitmap", unused, width, height);
        return null;
    }
    /** The words of ISetFontPreview are in the bitmap. */
    public void OnDrawFontPreviewBitmap(int unused) { note("OnDrawFontPreviewBitmap", unused); }
    /**
     * The style of the paragraphs: 0 the usual one, 1 to 6 headings. Behind a heading goes on plain text, in notes
     * another heading.
     */
    public native void ISetFontStyle(int style);
    /** The style of the paragraph, as ISetFontStyle takes it; -1 for any other. */
    public native int IGetFontStyle();
    /** 0 copies the format of the selected text, 1 gives it to what is selected now. */
    public native void ISetFormCopyPaste(int pastes);
    /** The number of fonts of the app and of the engine itself. 0 without a document. */
    public native int IGetSystemFontCount();
    /** The names of the fonts of the app and of the engine itself. */
    public native String[] IGetSystemFontNames();
    /** The number of fonts that the engine offers for any document. */
    public native int IGetUseFontCount();
    /** The names of the fonts that the engine offers for any document. */
    public native String[] IGetUseFontNames();

    // ---- Paragraphs and lists
    // For the paragraph at the caret, or all that are selected.

    /** Aligns the paragraphs, or the contents of cells: one of KX.Align. */
    public native void IParagraphAlign(int alignment);
    /**
     * Formats paragraphs. mask: what changes, the SETS_ bits of KX.Paragraph. Alignments: of KX.Align. Distances:
     * points; firstLine below 0 hangs. lineSpacingRule: of KX.Paragraph; spacing: percent or points. rightToLeft:
     * 1 or 0. textFlow: the text of the frame runs 1 across, 4 down or 5 up, or letter below letter 6 from the
     * right or 7 from the left; East Asian letters are on their side with 2, and upright with 3.
     */
    public native void ISetParaAttributeMask(int mask, int verticalAlignment, int horizontalAlignment,
            int leftMargin, int rightMargin, int unused, int firstLine, int lineSpacingRule, int spacing,
            int spaceBefore, int spaceAfter, int rightToLeft, int textFlow);
    /** As ISetParaAttributeMask, but sets all of these at once. */
    public native void ISetParaAttribute(int verticalAlignment, int horizontalAlignment, int leftMargin,
            int rightMargin, int unused, int firstLine, int lineSpacingRule, int spacing, int spaceBefore,
            int spaceAfter);
    /** What the paragraph has. Always true. */
    public native boolean IGetParaAttInfo(KX.SET_PARAATT_INFO paragraph);
    /** How high lines are: 1 exactly their height, 0 in percent of their text. */
    public native void ISetLineSpace(int exact);
    /**
     * Makes the paragraphs a list. numbered: 1 numbers, 0 bullets. preset: 1 to 5 for 1, 1 in a circle, A, a and
     * I, or for discs, squares, diamonds, ticks and arrows; KX.Paragraph.NO_LIST ends the list, if `numbered` tells
     * which kind it has. restarts: 1 begins at 1 again.
     */
    public native void IBulletNumbering(int numbered, int preset, int restarts);
    /** The list at the caret. */
    public native void IGetBulletType(KX.BULLET_TYPE record);
    /** Moves the items of a list: 0 one level deeper, 1 back. */
    public native void IIndentation(int less);

    // ---- Paper
    // For the pages of texts and notes; in a note only for the current page.

    /**
     * Sets the paper, its margins, whether it is wide, and the columns. mask: what changes, the SETS_ bits of
     * KX.Paper. paper and marginSet: of KX.Paper. orientation: 1 wide. The margins, in millimetres, count for
     * OWN_MARGINS.
     */
    public native void ISetPaperInfo(int mask, int paper, int marginSet, int orientation, int columns, int left,
            int top, int right, int bottom);
    /** The paper, margins and columns of the current page. All 0 for other documents. */
    public native void IGetPaperInfo(KX.PAPER_INFO record);
    /** The number of columns of a note. */
    public native void ISetColumn(int columns, int unused);
    /** The number of columns. */
    public native int IGetColumn();
    /** Whether some pages have columns, or a format of their own. */
    public native boolean IIsComplexColumn();

    // ---- Tables
    // In texts, notes and slides. All act on the cell with the caret, or on those that are selected.

    /**
     * Inserts a table at the caret, which is in its first cell then; it replaces nothing. style: as in
     * ISetTableStyleNum, 0 the usual one. Answers OnInsertTableMode.
     */
    public native void ICreateTable(int rows, int columns, int unused, int style);
    /** 0 the table is inserted, 2 it is not possible there. */
    public void OnInsertTableMode(int mode) { note("OnInsertTableMode", mode); }
    /**
     * Gives the whole table another look: 1 black lines, 2 to 6 a blue heading; 3 and 6 with coloured rows, 5 and
     * 6 with a first column.
     */
    public native void ISetTableStyleNum(int style);
    /**
     * Inserts or deletes as many rows or columns as are selected. deletes 0: inserts them at a side, LEFT to BELOW
     * of KX.Table, with the caret in their first cell: OnWordCellInsertMode. 1: deletes ROWS or COLUMNS:
     * OnWordCellDeleteMode.
     */
    public native void ICellInsertDelete(int deletes, int side);
    /** Rows or columns were inserted. */
    public void OnWordCellInsertMode() { note("OnWordCellInsertMode"); }
    /** Rows or columns were deleted. */
    public void OnWordCellDeleteMode() { note("OnWordCellDeleteMode"); }
    /** Whether the selected rows or columns can be deleted. */
    public native boolean ICanCellDelete();
    /** 0 merges the selected cells, 1 splits each into so many rows and columns. */
    public native void ICellMergeSeparate(int splits, int rows, int columns);
    /** Into how many rows and columns ICellMergeSeparate can split a cell. */
    public native void IGetXWPSplitCellMaxNum(KX.XWP_SPLITCELL_MAXNUM record);
    /** Makes rows, columns or both equal: EQUAL_ROWS, EQUAL_COLUMNS or EQUAL_BOTH of KX.Table. */
    public native void ICellEqualWidthHeight(int sides);
    /** Bits of KX.TableStatus: what is possible here. 0 outside of tables. */
    public native int IGetXWPCellStatusInfo();
    /**
     * The boxes of the selected cells: left, top, right, bottom for each, into the array; capacity: its length.
     * Returns their number.
     */
    public native int IGetCellMarkRectInfo(short[] values, int capacity);
    /**
     * Sets the lines and the background of the selected cells. mask: the lines and the SETS_ bits of KX.Border.
     * style: of KX.Line. width: twentieths of a point. Also in workbooks, where only lines change.
     */
    public native void ISetCellProperty(int mask, int style, int width, int lineColor, int fillColor);
    /** The colour and lines of the selected cells, as ISetCellProperty takes them. */
    public native void IGetCellProperty(KX.CELL_PROPERTY record);
    /**
     * Sets each line of the selected cells by itself. mask: the lines and the SETS_ bits of KX.Border. styles: of
     * KX.Line, four bits for each of the eight lines, the last one in the lowest. Then a colour for each. In
     * workbooks there are only the first six.
     */
    public native void ISetBorder(int mask, int styles, int left, int top, int right, int bottom, int vertical,
            int horizontal, int firstDiagonal, int secondDiagonal, int fillColor);
    /** Each line of the selected cells by itself, as ISetBorder takes them. Also in workbooks. */
    public native void IGetBorderProperty(KX.GUI_BORDER_EVENT record);
    /** Colours the selected cells or objects. kind: FILL or LINES of KX.Look. A color of 0 removes it. */
    public native void ISetColors(int kind, int color, int unused);

    // ---- Objects
    // Shapes, text boxes, pictures, charts and whole tables. A tap selects one; those after the first group act on
    // what is selected.

    /**
     * Inserts a shape in the middle of the view: one of KX.Shape. 101 to 103: a line with none, one or two arrows;
     * 201 to 225 basic shapes, 301 to 328 arrows, 401 to 410 flow charts, 501 to 513 stars, 601 to 603 callouts.
     * 13 begins to draw with the pen.
     */
    public native void IInsertShape(int shape);
    /** As IInsertShape, with one of the looks of ISetShapeStyle. */
    public native void IInsertShapeStyle(int shape, int style);
    /** As IInsertShape, with its upper left corner at this point and one of the looks of ISetShapeStyle. */
    public native void IInsertShapeEx(int shape, int x, int y, int style);
    /** As IInsertShape, in this colour; 0 for the usual one. */
    public native void ISetTemplateShape(int shape, int color);
    /**
     * Inserts a line. style: of KX.Line. arrows: 0, or ARROW_AT_START to ARROWS_AT_BOTH. width: twentieths of a
     * point, 0 the usual one.
     */
    public native void ISetLineShape(int style, int arrows, int width, int color);
    /**
     * Inserts a text box with its upper left corner at this point; 0, 0 for the middle of the view. It is as large as
     * its text, up to the edge of its page.
     */
    public native void IInsertTextBox(int x, int y);
    /** Sets the caret into the selected object. */
    public native void ISetObjTextEdit();
    /** Deletes what is selected. */
    public native void ISetObjDelete();
    /** Gives the selected object this size, in millimetres; -1 keeps a side. */
    public native void ISetObjResize(int width, int height);
    /** Turns the selected object to this angle, 0 to 359. */
    public native void IRotateFrame(int angle);
    /** Puts the selected object above or below others: FORWARD to TO_BACK of KX.Arrange. */
    public native void ISetObjPos(int order);
    /** 1: each tap adds an object to those that are selected. 0: only one is selected. */
    public native void ISetMultiSelect(int on);
    /**
     * Aligns the selected objects: LEFT to SPREAD_DOWN of KX.Arrange. One object is aligned to the page, several
     * to the first.
     */
    public native void ISetMultiObjectAlign(int alignment);
    /** Makes the selected objects a group, or no longer: GROUP or UNGROUP of KX.Arrange. */
    public native void ISetFrameGroup(int mode);
    /**
     * Changes the look of the selected object. mask: what changes, of KX.Look. lineWidth: twentieths of a point, 0
     * for no line. dash and arrows: of KX.Line. width and height: millimetres. transparency: percent.
     */
    public native void ISetObjectAttribute(int mask, int fillColor, int unused1, int lineColor, int lineWidth,
            int dash, int width, int height, int arrows, int unused2, int transparency);
    /** Gives the selected shape one of 18 looks: 1 to 6 green, 7 to 12 blue, 13 to 18 orange. */
    public native void ISetShapeStyle(int style);
    /** Does what ISetShapeStyle does. */
    public native void ISetShapeStyleNum(int style);
    /**
     * Where the shadow of the selected object falls: 0 none, 1 left, 2 right, 3 up, 4 down, 5 right down, 6 left
     * down, 7 right up, 8 left up.
     */
    public native void ISetShadowStyle(int style);
    /** The look of the selected object. */
    public native void IGetXWPGrapAttrInfo(KX.XWP_GRAP_ATTR_INFO record);
    /** How the text goes around the selected object: one of KX.Wrap. */
    public native void ISetTextWrapType(int wrap);
    /**
     * How the text goes around the selected object: one of KX.Wrap. -1 unless one object is selected, and 0 in
     * presentations.
     */
    public native int IGetTextWrapType();
    /** 1 offers no handle to turn objects, as while the app crops a picture. */
    public native void ISetCroppingMode(int on, int unused);

    // ---- Pictures
    // From files, or from the app's bitmaps.

    /**
     * Inserts a file, or the bitmap if path is null, above the text: its centre is at x, y with atPoint, else in
     * the middle of the view. Answers OnTavloInsertImage, or OnNotify with REFUSED.
     *
     * <p>To put it between two paragraphs, set the caret into an empty one, insert it, and call ISetTextWrapType
     * with KX.Wrap.IN_LINE: what is typed then comes behind it.
     *
     * <p>width and height count for a bitmap only: a file has its own size, or that of the page. replace: in place
     * of the selected one. target: of KX.Picture. For a background or foreground, page is its page, masterPage
     * means all pages that have none of their own, and backgroundIndex is for ITavloGetBgIndex. objectType: 0, or
     * of KX.NoteObject; videoPath: the file for VIDEO.
     */
    public native void IImageInsert(String path, Bitmap bitmap, int width, int height, boolean replace, int target,
            int objectType, int page, boolean masterPage, String videoPath, int backgroundIndex, boolean atPoint,
            int x, int y);
    /** As IImageInsert, for the bytes of a picture file. */
    public native void IRawImageInsert(byte[] file, int unused1, int unused2, int target, int objectType, int page,
            boolean masterPage, String videoPath);
    /** The picture is there. */
    public void OnTavloInsertImage() { note("OnTavloInsertImage"); }
    /**
     * Changes the selected picture. mask: what changes, of KX.Effect. Brightness and contrast: -100 to 100.
     * transparency: percent. mirror: 1 swaps left and right, flip top and bottom.
     */
    public native void ISetImageEffect(int mask, int brightness, int contrast, int transparency, int mirror,
            int flip);
    /**
     * A signature: as IImageInsert; objectId: the text box that it goes into, which has the type SIGNATURE of
     * KX.NoteObject; 0 for a picture like others. Answers OnTavloInsertSignature.
     */
    public native void ISignatureImageInsert(String path, Bitmap bitmap, int width, int height, boolean replace,
            int target, int objectId);
    /** Above 0 the signature is there, -1 not. */
    public void OnTavloInsertSignature(int result) { note("OnTavloInsertSignature", result); }
    /** Empties the text box with this id: OnTavloDeleteSignature. */
    public native void ISignatureImageDelete(int id);
    /** Above 0 the signature is gone, -1 not. */
    public void OnTavloDeleteSignature(int result) { note("OnTavloDeleteSignature", result); }
    /** Whether the text box with this id has a signature. */
    public native boolean ICheckSignatureImage(int id);

    // ---- The pen
    // In notes, texts and slides. While it draws, IHIDAction draws.

    /** What the finger does: one of KX.Pen. */
    public native void ISetPenMode(int mode);
    /** The colour of the next strokes. */
    public native void ISetPenColor(int color);
    /** The width of the next strokes in twentieths of a point. */
    public native void ISetPenSize(int size);

    // ---- Charts in texts and slides
    // Those of workbooks are below.

    /**
     * Inserts a chart in the middle of the view, or changes the selected one. changes: 0 inserts; else what
     * changes, of KX.Chart. type and legend: of KX.Chart. data: the values series by series, itemCount for each.
     * dimension: 1 for depth. barType: 0 side by side, 1 stacked, 2 as percentages. style: its colours, 1 to 48, 0
     * the usual ones.
     */
    public native void ISetXwpChart(int changes, int type, String[] data, String[] seriesNames, String[] itemNames,
            int itemCount, int seriesCount, int seriesIn, String title, String xAxisTitle, String yAxisTitle,
            int legend, int dimension, int barType, int style);
    /** The selected chart of a slide. Always true; empty without one. */
    public native boolean IGetXwpChart(KX.XWP_CHART chart);
    /** Other colours for the selected chart: 1 to 48. */
    public native void ISetChartStyle(int style);
    /** The colours of the selected chart, 1 to 48; -1 without a chart. */
    public native int IGetXWPChartStyle();

    // ---- Find, replace, links and bookmarks
    // In every kind of document, unless it says otherwise.

    /**
     * Goes to the next place with this text, and selects it, but in a PDF only marks it; the same call again to the
     * one after it. A search goes round once: at its end it answers KX.Search.NO_MORE, and the next call begins again.
     * The end is that of the text; in workbooks, PDFs and documents that are only shown it is where the search began.
     * A note has none. direction: KX.Search.BACKWARD, or 0. Answers OnSearchMode several times.
     */
    public native void ISearchStart(String text, int wholeWord, int matchCase, int direction, int keepZoom);
    /**
     * How a search goes on. result: one of KX.Search: first BEGUN, in some documents ON_PAGE for each page that is
     * searched, at last how it ended. replaced: how many, for REPLACED_ALL.
     */
    public void OnSearchMode(int result, int page, int pageCount, int replaced) {
        note("OnSearchMode", result, page, pageCount, replaced);
    }
    /** Ends the search, and takes its marks away. The last answer may come once more. */
    public native void ISearchStop();
    /**
     * Replaces a text. replace: KX.Search.REPLACE_ONE replaces what a search has selected, and searches on: it
     * answers REPLACED_ONE, or NO_MORE at the end, and like a search if nothing was selected. REPLACE_ALL answers
     * REPLACED_ALL with their number: 0 during a print, and OnNotify tells that it is refused.
     */
    public native void ISetReplace(String text, int wholeWord, int matchCase, int direction, String replacement,
            int replace);
    /**
     * Makes the selected text a link, or inserts one with these words at the caret. Where only a part of a link is
     * selected, its whole text changes the whole link, and the selected words those alone. An empty text with any
     * address removes the link there. OnNotify tells where none is possible, such as in a comment. Addresses and
     * long numbers show as links by themselves: see IInsertString.
     */
    public native void IHyperlinkEditor(String text, String address);
    /**
     * The link at the caret: bUse tells whether there is one. false in other documents than texts and slides. One
     * that leads to a place in the document is not told: IHyperLink follows it.
     */
    public native boolean IGetHyperLinkInfo(KX.HYPERLINK_INFO link);
    /**
     * In a document that is only shown, the link under the finger; the first call marks it and returns false.
     * false also for one that leads into the device, such as to a file, a script or a phone code. In a text that
     * is being written it does what IGetHyperLinkInfo does.
     */
    public native boolean IGetHyperLinkInfoEx(int x, int y, KX.HYPERLINK_INFO link);
    /**
     * The user has tapped a link of a document that is only shown, one page at a time. The first tap marks it, the
     * second goes to its place or answers OnPDFHyperLink. Where the pages are below each other, IGetHyperLinkInfoEx
     * tells the link.
     */
    public native void IHyperLink(int unused, int x, int y);
    /** Takes the mark of the link away. */
    public native void IHyperLinkEnd();
    /**
     * A link of a PDF was tapped (IHIDAction; it comes half a second later, during ITimer), or IHyperLink has
     * found one that leads elsewhere: the app opens this address. Links into the device (javascript:, file:,
     * intent: and the like) and codes for the phone are never told.
     */
    public void OnPDFHyperLink(String link) { note("OnPDFHyperLink", link); }
    /**
     * Adds, finds or deletes a bookmark in a text. action: of KX.Place; name: that of the bookmark. Answers
     * OnBookMarkEditorMode when it is done.
     */
    public native void IBookmarkEditor(int action, String name);
    /** IBookmarkEditor is done. */
    public void OnBookMarkEditorMode() { note("OnBookMarkEditorMode"); }
    /** 1 when the caret is where a bookmark can be. */
    public native int ICanInsertBookmark();
    /** The number of bookmarks in a text. */
    public native int IGetBookmarkCount_Editor();
    /** The name of a bookmark in a text, from 0; empty if there is none. */
    public native String IGetBookmarkInfo_Editor(int index);
    /** The names of all bookmarks in a text, or null. */
    public native String[] IGetBookmarkInfo();
    /**
     * Memos in a text. action: of KX.Place: SHOW_MEMOS with 1 or 0 as index; NEXT_MEMO goes to one and answers
     * OnWordMemoViewMode.
     */
    public native void ISetMemoView(int action, int index, int backward);
    /** The memo that is shown. neighbours: 0x80000 when there is one before it, 0x100000 for one after it. */
    public void OnWordMemoViewMode(String text, int neighbours, int unused1, int unused2, int unused3,
            int unused4) {
        note("OnWordMemoViewMode", text, neighbours, unused1, unused2, unused3, unused4);
    }
    /** 1 while memos are shown, 0 not; -1 in other documents. */
    public native int IIsShowMemoSetting();

    // ---- Reading aloud
    // The engine gives the text, piece by piece, and marks it.

    /**
     * Asks for the text to say. true: the first piece, from the caret or the page; false: the next one. Answers
     * OnTextToSpeachString.
     */
    public native void IGetTextToSpeachString(boolean on);
    /** The text to say; empty or null at the end. */
    public void OnTextToSpeachString(String text) { note("OnTextToSpeachString", text); }
    /** Selects the word under the finger, in documents that are only shown. */
    public native void IFindWordStart(int x, int y);
    /** Does what IFindWordStart does. */
    public native void IFindWordNextByPos(int x, int y);
    /**
     * Marks a word: 1 the next one, 0 the one before, 3 the first one of the page. It goes on from the word of
     * IFindWordStart.
     */
    public native void IFindWordNext(int subMode);
    /** Takes the mark of IFindWordStart and IFindWordNext away. */
    public native void IFindWordStop();

    // ---- Places in documents
    // Where one left off, and places with names. Also for documents that are only read.

    /** 1: each document opens where it was left. */
    public native void IBookMarkOnOff(int on);
    /** Stores the present place in the document. */
    public native void ISaveBookMark();
    /** Goes to the place that was stored for this document. */
    public native void IApplyBookMark();
    /** Forgets the stored place of this file. */
    public native void IRemoveBookMark(String path);
    /** Forgets the stored places of all files. */
    public native void IRemoveAllBookMark();
    /**
     * Gives the stored place of a file a name. storesPlace: 1 stores the present one first. An empty path is the
     * open document.
     */
    public native void ISetBookmarkLabel(KX.BOOKMARK_LABEL label, int storesPlace);
    /** The documents with a stored place, from 0; empty texts behind the last. */
    public native void IGetBookmarkLabel(int index, KX.BOOKMARK_LABEL label);
    /**
     * Stores the present place under a name: 0 stored, 1 not possible, 2 the name exists, 3 this place has one.
     */
    public native int ISetBookClip(KX.BOOK_CLIP clip);
    /** The number of named places in this document. */
    public native int IGetBookClipCount(KX.BOOK_CLIP clip);
    /** One of the named places in this document, from 0. */
    public native void IGetBookClipName(int index, KX.BOOK_CLIP record);
    /** Goes to a named place. */
    public native void IApplyBookClip(KX.BOOK_CLIP clip);
    /** Forgets a named place. */
    public native void IDeleteBookClip(KX.BOOK_CLIP clip);

    // ---- Print
    // Pages as pictures, for the printer.

    /**
     * Makes a picture of each page. paperSize: of KX.Print. lastPage: 0 the last. outputFolder: where the files
     * go; the next print uses their names again. options: of KX.Print. Answers OnPrintMode for each page.
     */
    public native void ISetPrint(int paperSize, int firstPage, int lastPage, String outputFolder, int options);
    /**
     * As ISetPrint. margin: the paper in percent of the page, 101 to 150; 0 for none. width and height: pixels
     * instead of the paper's size, or 0.
     */
    public native void ISetPrintEx(int paperSize, int firstPage, int lastPage, String unused1, int options,
            int margin, String unused2, String outputFolder, int width, int height, int unused3);
    /** A page is in this file. At the end once more, with null. */
    public void OnPrintMode(int page, String path) { note("OnPrintMode", page, path); }
    /** For KX.Print.BITMAPS: a bitmap of this size and the format RGB_565. */
    public Bitmap OnGetPrintBitmap(int width, int height) { note("OnGetPrintBitmap", width, height); return null; }
    /**
     * The page is in the bitmap of OnGetPrintBitmap. OnPrintMode(0, null) follows each page, and comes once more
     * at the end.
     */
    public void OnDrawPrintBitmap(int page) { note("OnDrawPrintBitmap", page); }
    /**
     * Printing has failed or was ended at this page, or it takes so long to draw that something is missing on it; 0
     * without a document.
     */
    public void OnPrintedCount(int page) { note("OnPrintedCount", page); }
    /**
     * Saves these pages as a PDF file, as pictures of at most 300 dots per inch: OnSaveDoc, IN_PART as for
     * printing. count 0: all.
     */
    public native void ITavloExportPDF(String path, int count, int[] pages);

    // ---- Notes: pages
    // Numbers of pages are from 1. 0 is the current one only where a comment says so.

    /** Inserts a page behind this one, with the fields of the note's template. 0: behind the current one. */
    public native void ITavloPageInsert(int after);
    /** Inserts an empty page behind this one: OnTavloPageChange. 0: behind the current one. */
    public native void ITavloPageInsertExt(int after);
    /** Deletes the pages from first to last. If these are all, an empty one takes their place. */
    public native void ITavloPageDelete(int first, int last);
    /** Copies a page to the place `target`. Answers OnTavloMovePrevPageByFlick, though no finger did anything. */
    public native void ITavloPageDuplicate(int target, int page);
    /** Moves the pages from first to last behind the page `target`. */
    public native void ITavloPageMove(int target, int first, int last);
    /** Replaces the current page by a new one. */
    public native void ITavloClearAllObject();
    /**
     * Typing has gone on to another page, or ITavloPageInsertExt has inserted one: the app's page list is out of
     * date.
     */
    public void OnTavloPageChange() { note("OnTavloPageChange"); }
    /** A flick has led to the page before, or ITavloPageDuplicate has copied one. */
    public void OnTavloMovePrevPageByFlick() { note("OnTavloMovePrevPageByFlick"); }
    /** A flick has led to the next page. */
    public void OnTavloMoveNextPageByFlick() { note("OnTavloMoveNextPageByFlick"); }
    /** Gives a page a name. 0: the current one. */
    public native void ITavloSetPageName(int page, String name);
    /** The name of a page, or null. */
    public native String ITavloGetPageNameByNumber(int page);
    /** The number of the page with this name; 0 if there is none. */
    public native int ITavloGetPageNumberByName(String name);
    /** The text of a page, or null. 0: the current one. */
    public native String IGetPageTextData(int page);
    /** The pages that the text of this one goes on over; false when it is only this one. */
    public native boolean IGetPageLinkRange(int page, KX.TAVLO_TAGGUIPAGELINKRANGE range);
    /** The app's number for the background of the current page; -1 without one. */
    public native int ITavloGetBgIndex();
    /** Stores the app's number for the background of the current page. The picture comes with IImageInsert. */
    public native void ITavloSetBgIndex(int index);
    /** The picture file for the app's number of a background. */
    public String GetBGImgPath(int index) { note("GetBGImgPath", index); return null; }
    /** Right and bottom: the size of the first page in twentieths of a point. Returns 1, or 0 without a text. */
    public native int ITavloGetPageSize(Rect bounds);
    /**
     * Left and top: the size of the current page in pixels at 100 percent; right and bottom: the space around it.
     */
    public native void ITavloGetPageSizeAndPadding(Rect pairs);
    /** Where the corner of the page is on an upright screen (left, top), and on a wide one (right, bottom). */
    public native void IGetOrigin(Rect pairs);
    /** The zoom in percent, and where the corner of the pages is to be on the screen: OnTavloSetZoomResult. */
    public native void ITavloSetZoomPos(int zoom, int x, int y);
    /** The zoom in percent, and where the corner of the pages is on the screen. */
    public native void ITavloGetZoomPos(KX.TAVLO_SET_ZOOM_EVENT record);
    /** 1: ITavloSetZoomPos is done. */
    public void OnTavloSetZoomResult(int result) { note("OnTavloSetZoomResult", result); }
    /** true: a text box without lines shows no blue outline while it is written in. */
    public native void ISetHideTextBoxBoundary(boolean hide);
    /**
     * show: 1 lets objects snap to a grid of `size` millimetres (1 to 15), others not. It answers like the files
     * that are not shown: call IPreTimer from OnPreTimerStart on.
     */
    public native void IShowGrid(int show, int size);

    // ---- Notes: favourites, tags, recordings and drawings
    // What the app keeps with the pages. The engine stores it in the note's file.

    /** Marks a page as a favourite, or no longer. */
    public native void ISetTavloFavorite(boolean isFavorite, int page);
    /** Whether the current page is a favourite. */
    public native boolean IGetTavloFavorite();
    /** Whether this page is a favourite. */
    public native boolean IIsFavoritePage(int page);
    /** Adds a tag to a page. */
    public native void ISetPageTagString(String tag, int page);
    /** The number of tags of a page. */
    public native int IGetPageTagStringCount(int page);
    /** One of the tags of a page, from 0, or null. */
    public native String IGetPageTagString(int index, int page);
    /** Removes one of the tags of the current page, from 0. */
    public native void IDeletePageTagString(int index);
    /** Adds the file of a sound to a page. An empty path removes the last one. */
    public native void ISetRecordDataPath(String path, int page);
    /** The number of sounds of a page. */
    public native int IGetRecordDataPathStringCount(int page);
    /**
     * The file of one of the sounds of a page, from 0, or null. In a note that was opened again it is an entry of
     * its file, which is a zip.
     */
    public native String IGetRecordDataPath(int page, int index);
    /** Removes one of the sounds of a page: 1, or 0 if there is none. */
    public native int IDeleteRecordDataPathString(int page, int index);
    /** Stores the file with the app's own strokes for a page. */
    public native void ISetDrawingHistoryPath(String path, int page);
    /** The file with the app's own strokes for a page, or null. As IGetRecordDataPath. */
    public native String IGetDrawingHistoryPath(int page);
    /** The picture over the page, as the bytes of its file, or null. IImageInsert sets it. */
    public native byte[] IGetForegroundImage(int page);
    /** Shows the picture over the page, or hides it while the app draws: OnTavloShowDrawingImage. */
    public native void ITavloShowDrawingImage(boolean show);
    /** 1: the picture over the page is shown or hidden now. */
    public void OnTavloShowDrawingImage(int result) { note("OnTavloShowDrawingImage", result); }
    /** Whether the app has strokes of its own on the page: then the page does not count as empty. */
    public boolean IsForegroundDrawing() { note("IsForegroundDrawing"); return false; }
    /** The number of videos in a note; -1 in other documents. */
    public native int IGetVideoTotalCnt();
    /** The number of videos on a page; -1 if there is no such page. */
    public native int IGetVideoCnt(int page);
    /** The file of one of the videos on a page, from 0. */
    public native String IGetVideoPath(int page, int index);
    /** Where one of the videos on a page is on the screen. */
    public native void IGetVideoRect(int page, int index, Rect place);
    /** Stores the app's number for the template of the note. */
    public native void ISetDocTemplateInfo(int templateId);
    /** The number that ISetDocTemplateInfo has stored. */
    public native int IGetDocTemplateInfo();
    /** A number that the app stores with the note. */
    public native void ITavloSetToolbarMode(int mode);
    /** The number that ITavloSetToolbarMode has stored; -1 without a note. */
    public native int ITavloGetToolbarMode();
    /** Stores whether the note belongs to the app's calendar. */
    public native void ISetConnectKalendro(boolean isLinked);
    /** Whether the note belongs to the app's calendar. */
    public native boolean IGetConnectKalendro();
    /** Stores a text for the version of the note. */
    public native void ISetTavloRevision(String text);
    /** The text that ISetTavloRevision has stored, or null. */
    public native String IGetTavloRevision();
    /** 1 when the note has a text for its version, 0 not; a file can have more. */
    public native int IGetTavloRevisionCount();
    /** The picture for the cover. It is written when the note is saved. */
    public native void ITavloSetCoverInfo(int unused, String path);

    // ---- Notes: objects
    // Each has an id that stays, and a type that the app gives it (of KX.NoteObject).

    /** One of KX.ObjectType under the finger. */
    public native int IGetObjectTypeOfPt(int x, int y);
    /** One of KX.ObjectType for the object under the finger, and its id. */
    public native void IGetObjectTypeOfPtExt(int x, int y, KX.TAVLO_OBJECT_TYPE_ID object);
    /** The id of the selected object, or -1. */
    public native int ITavloGetObjectID();
    /** The number of selected objects. */
    public native int ITavloIsSelectedFrame();
    /** Right and bottom: the size of an object in pixels. */
    public native void ITavloGetObjectSizeOfID(int id, Rect bounds);
    /** The text of the selected object, or null. */
    public native String ITavloGetObjectText();
    /** The text of any object, or null. withListLabels: with the numbers and bullets of lists. */
    public native String ITavloGetObjectTextOfID(int id, boolean withListLabels);
    /** Replaces the text of an object. Nothing is selected then. */
    public native void ITavloSetObjectText(int id, String text);
    /** Replaces the text of the selected object. Without one nothing happens. */
    public native void ITavloReplaceObjectText(String text);
    /** The picture of an object, as the bytes of its file, or null. */
    public native byte[] ITavloGetObjectImageOfID(int id, KX.TAVLO_RAW_IMAGE_INFO info);
    /** The file name of the selected clip art, or null. */
    public native String IGetClipArtFileName();
    /**
     * Writes into the fields of the current page that belong together: `key` is the number that the note's
     * template gives them, and each type gets the text in the same place. At most 5. Answers
     * OnTavloSetGroupObject.
     */
    public native void ITavloSetGroupObject(int key, int count, int[] types, String[] texts);
    /** 1: ITavloSetGroupObject is done. */
    public void OnTavloSetGroupObject(int result) { note("OnTavloSetGroupObject", result); }
    /** Gives an object a type. */
    public native void ISetObjectType(int id, int type);
    /** Gives a type to the object that is selected or written in. All that follow without an id mean that one. */
    public native void ISetTavloObjType(int type);
    /** The type of the object that is selected or written in, or 0. */
    public native int IGetTavloObjType();
    /** Objects of this type offer no handles for their size. */
    public native void IDisableTavloObjectResize(int disable);
    /** Objects of this type offer no handle to turn them. */
    public native void IDisableTavloObjectRotate(int disable);
    /** Stores a text with the selected object, under a name. */
    public native void ISetObjectValueString(String name, String text);
    /** Stores a number with the selected object, under a name. */
    public native void ISetObjectValueInt(String name, int number);
    /** Stores a rectangle with the selected object, under a name. */
    public native void ISetObjectValueRect(String name, int left, int top, int right, int bottom);
    /** Stores a name without a value with the selected object. */
    public native void ISetObjectNameString(String name);
    /** What is stored with the selected object under this name, or false. */
    public native boolean IGetObjectValueData(String name, KX.TAVLO_VALUEDATA value);
    /** How many names the selected object has. */
    public native int IGetSelectedDataCount();
    /** One of the names of the selected object, from 0, or false. */
    public native boolean IGetObjectNameString(int index, KX.TAVLO_NAMEDATA record);
    /** Removes a name and its value from the selected object. */
    public native void IDeleteObjectName(String name);
    /**
     * Stores a text with any object, under a name: 1, or 0 if there is no such object. page: 0 is the current one.
     */
    public native int ISetObjectDataString(int page, int id, String name, String text);
    /** Stores a number with any object, as ISetObjectDataString. */
    public native int ISetObjectDataInt(int page, int id, String name, int number);
    /** Stores a rectangle with any object, as ISetObjectDataString. */
    public native int ISetObjectDataRect(int page, int id, String name, int left, int top, int right, int bottom);
    /** What is stored with any object under this name: 1, or 0 if there is nothing. page: 0 is the current one. */
    public native int IGetObjectDataOfID(int page, int id, String name, KX.TAVLO_VALUEDATA value);
    /**
     * Finds pages or objects. mode: one of KX.ObjectSearch. type: for TYPE. text: a tag or a name. Answers
     * OnTavloObjectSearch, OnTavloObjectTypeSearch or OnTavloObjectNameSearch.
     */
    public native void ITavloSearchObject(String text, int type, int mode);
    /** The pages that a search for a TAG or FAVORITE has found. */
    public void OnTavloObjectSearch(int mode, int[] pages) { note("OnTavloObjectSearch", mode, pages); }
    /** The pages and the ids of the objects that a search for a TYPE or CLIP_ART has found. */
    public void OnTavloObjectTypeSearch(int mode, int[] pages, int[] objects) {
        note("OnTavloObjectTypeSearch", mode, pages, objects);
    }
    /**
     * The pages and the ids of the objects that a search for a NAME has found, with the index of the name in each.
     */
    public void OnTavloObjectNameSearch(int[] pages, int[] objects, int[] indexes) {
        note("OnTavloObjectNameSearch", pages, objects, indexes);
    }
    /** Finds the pages with this tag: OnTavloObjectSearch. */
    public native void ITavloTagSearch(String tag);
    /** Finds the pages that are favourites: OnTavloObjectSearch. */
    public native void ITavloFavoriteSearch();
    /** Finds the clip art with this file name, as IGetClipArtFileName tells it: OnTavloObjectTypeSearch. */
    public native void ITavloClipArtSearch(String name);

    // ---- Workbooks: cells
    // A tap selects a cell, and ICaretMove goes on from there. What the user types is in a field of the app, which
    // the engine reads and fills. The field shows a formula; its value comes with IEditDocument (COPY).

    /** Begins to write into the active cell: OnSheetFocus, and the field gets its text. */
    public native void ISheetFocus();
    /** The app shows its field and the keyboard. */
    public void OnSheetFocus() { note("OnSheetFocus"); }
    /** The text of the field has changed: the engine reads it, and marks the cells that a formula names. */
    public native void ICharInput();
    /** Ends the entry in the app's field: one of KX.Entry. Answers OnSheetInputField. */
    public native void ISheetInputField(int action);
    /**
     * How ISheetInputField has ended. result: of KX.SheetResult. With ENTRY_STAYS_OPEN the formula has a fault,
     * and the user goes on writing. action: as it was passed.
     */
    public void OnSheetInputField(int result, int action) { note("OnSheetInputField", result, action); }
    /** The text of the app's field. */
    public String OnGetFormulaFieldText() { note("OnGetFormulaFieldText"); return null; }
    /** The app's field is to show this text. */
    public void OnSetFormulaFieldText(String text) { note("OnSetFormulaFieldText", text); }
    /** Start and end of what is selected in the app's field; both the same for a caret. */
    public int[] OnGetFormulaFieldSelection() { note("OnGetFormulaFieldSelection"); return null; }
    /** The app's field is to select this. */
    public void OnSetFormulaFieldSelection(int start, int end) { note("OnSetFormulaFieldSelection", start, end); }
    /** The name of what is selected, such as B3, for a label beside the field. */
    public void OnSetNameBoxText(String text) { note("OnSetNameBoxText", text); }
    /** Which cells are selected, and where they are on the screen. */
    public native void IGetCellInfo(KX.SHEET_CELL_INFO record);
    /** Whether the selected cells have values: of KX.Cells; -1 without a selection. */
    public native int IGetCellType();
    /**
     * Enters a function: one of KX.Function. One cell gets a formula to be confirmed, several get their totals
     * beside them: OnSheetFunction.
     */
    public native void ISheetFunction(int function);
    /** The totals of ISheetFunction are there. */
    public void OnSheetFunction(int unused1, int unused2, int unused3) {
        note("OnSheetFunction", unused1, unused2, unused3);
    }
    /** Computes all formulas again: OnNotify. */
    public native void ISheetRecalculate();
    /** Clears the selected cells: CLEAR_FORMATS to CLEAR_ALL of KX.Cells. */
    public native void ISheetClear(int what);
    /**
     * Inserts or deletes cells. inserts: 1, or 0 to delete the selected ones. shift: SIDEWAYS to WHOLE_COLUMNS of
     * KX.Cells. If cells would be lost: OnNotify with KX.Notice.REFUSED.
     */
    public native void ISheetInsertCell(int inserts, int shift);
    /** Inserts as many rows as are selected, and count - 1 more. inserts: 0 deletes them. */
    public native void ISheetInsertRows(int inserts, int count, int unused);
    /** Inserts as many columns as are selected, and count - 1 more. inserts: 0 deletes them. */
    public native void ISheetInsertColumns(int inserts, int count, int unused);
    /** Shows or hides what is selected. columns: 1, or 0 for rows. shows: 1 or 0. */
    public native void ISheetShowHideRowCol(int columns, int shows, int unused);
    /**
     * The height of the selected rows (columns: 0), or the width of the columns (1). fits: 1 makes room for their
     * contents instead.
     */
    public native void ISheetSetRowColSize(int columns, int points, int fits);
    /** Merges the selected cells and keeps the first value, or takes them apart. */
    public native void ISheetMerge();
    /**
     * Sorts the range of IGetSortRange: OnSheetSort. sortsRows: 1 gives the rows another order, 0 the columns. A
     * key is the number of the column (or row) to sort by, from 1 in that range; below 0 for descending order, 0
     * for none.
     */
    public native void ISheetSort(int sortsRows, int firstKey, int secondKey, int thirdKey);
    /** How ISheetSort has ended: one of KX.SheetResult. */
    public void OnSheetSort(int result) { note("OnSheetSort", result); }
    /**
     * What would be sorted: the selected cells or, with extend, the table around them. 0 if there is nothing.
     * Comes before ISheetSort.
     */
    public native int IGetSortRange(KX.RANGE range, int extend);
    /** The range for ISheetSort, in place of that of IGetSortRange. */
    public native void ISetSortRange(KX.RANGE range);
    /** 1 when several cells are selected and the table goes on beyond them: ask the user which is meant. */
    public native int ICanExtendSortRange();
    /** Filter buttons for the table at the active cell, or none any more: ask ISheetFilterIsRunning. */
    public native void ISheetFilter();
    /** Whether the sheet has filter buttons. */
    public native boolean ISheetFilterIsRunning();
    /**
     * Where the buttons are: left, top, right, bottom for each, -1 out of sight. Comes with each drawing while the
     * sheet has some.
     */
    public void OnSheetAutoFilterIndexCellRect(int[] cells, int count) {
        note("OnSheetAutoFilterIndexCellRect", cells, count);
    }
    /** The user has tapped a button: its menu, from 0. fixed: entries such as "all"; the others are values. */
    public void OnSheetAutoFilterMenu(int menu, String[] items, boolean[] fixed, boolean[] checked, int count) {
        note("OnSheetAutoFilterMenu", menu, items, fixed, checked, count);
    }
    /** The user has chosen an entry: its menu, whether it is a fixed one (1), and its text. */
    public native void ISheetFilterCommand(int menu, int fixedItem, String text);
    /** The comment of the active cell, or null. */
    public native String IGetCommentText();
    /** Goes to the next comment, behind the last one to the first; null if there is none. */
    public native String IGetNextCommentText();
    /** Goes to the comment before, from the first one to the last; null if there is none. */
    public native String IGetPrevCommentText();
    /** Where the cell with the comment is on the screen; all 0 if it is out of sight. */
    public native void IGetCurCommentPos(Rect place);
    /**
     * Finds or replaces a text in a workbook. options: of KX.SheetSearch. Answers OnSearchMode. ISearchStart and
     * ISetReplace do the same. Typing into a cell ends a search.
     */
    public native void ISheetFindReplace(String text, String replacement, int options);

    // ---- Workbooks: formats
    // For the selected cells; ISetFontAttribute, ISetCellProperty and IParagraphAlign as well.

    /**
     * How the numbers of the selected cells show. category, currency and negative: of KX.Number; UNCHANGED does
     * nothing. separator: 1 for 1,000. date: 0 to 8 for 2026-12-31, 12-31-2026, 12-31, 31-Dec-26, 31-Dec, Dec-26,
     * December-26, December 31, 2026 and 31 December 2026. time: 0 to 3 for 13:05, 13:05:09, 1:05 PM and 1:05:09
     * PM. fraction: 0 to 2 for one to three digits, 3 to 8 for halves, quarters, eighths, sixteenths, tenths and
     * hundredths.
     */
    public native void ISheetFormat(int category, int decimalPlaces, int separator, int currency, int negative,
            int date, int time, int fraction);
    /** What the formats of the selected cells have in common. */
    public native void IGetFormatInfo(KX.SHEET_FORMAT_INFO record);
    /** Where the contents of the selected cells stand: of KX.CellAlign. */
    public native void ISheetSetAlignment(int horizontal, int vertical);
    /** The background of the selected cells; 0 removes it. */
    public native void ISheetSetColor(int color);
    /** The lines of the selected cells: dwBorderStyle and the colours of the record. */
    public native void ISheetBorder(KX.SHEET_FORMAT_INFO format);
    /** On or off: long texts go on in a new line of their cell. */
    public native void ISheetWrap();

    // ---- Workbooks: sheets
    // Sheets are counted from 0, and from 1 in IMovePage, which shows one.

    /**
     * Inserts, deletes, renames or moves sheets. action: one of KX.Sheet. INSERT: before `sheet`, with this name
     * or an own one; copies: 1 for a copy of the sheet that is shown. MOVE: `count` sheets to the place
     * `destination`. Answers OnSheetEdit.
     */
    public native void ISheetEdit(int action, String name, int sheet, int count, int destination, int copies);
    /** How ISheetEdit, or undoing it, has ended. action: one of KX.Sheet. result: of KX.SheetResult. */
    public void OnSheetEdit(int action, int result) { note("OnSheetEdit", action, result); }
    /** The number of sheets. */
    public native int IGetSheetCount();
    /** The names of the sheets. */
    public native String[] IGetSheetNameList();
    /** The sheet that is shown, from 0; -1 without a workbook. */
    public native int IGetCurrentSheetIndex();
    /** The name of a sheet, from 0, and whether it is protected: see KX.SHEET_INFO. */
    public native void IGetSheetInfo(KX.SHEET_INFO info, int index);
    /** Protects the sheet, or no longer: OnSheetProtection. One with a password stays protected. */
    public native void ISheetProtection();
    /** How ISheetProtection has ended: one of KX.SheetResult. */
    public void OnSheetProtection(int result) { note("OnSheetProtection", result); }
    /** The rows above and the columns left of the active cell stay in place, or no longer. */
    public native void ISheetFixFrame();
    /** Begins a new printed page at the active cell, or no longer. */
    public native void ISheetPageBreak();

    // ---- Workbooks: charts
    // A tap selects one. All changes answer OnSheetChart.

    /**
     * Inserts a chart of these cells in the middle of the view, or changes the selected one. type and legend: of
     * KX.Chart. range: one cell takes the selected ones. seriesIn: SERIES_IN_ROWS or SERIES_IN_COLUMNS. dimension:
     * 1 for depth; clustered: then side by side, and not one behind the other.
     */
    public native void ISheetInsertChart(int type, KX.RANGE range, int seriesIn, String title, String xAxisTitle,
            String yAxisTitle, int legend, int dimension, boolean stacked, boolean percent, boolean clustered);
    /** How a change of a chart has ended: one of KX.SheetResult. */
    public void OnSheetChart(int result) { note("OnSheetChart", result); }
    /** The selected chart of a workbook, as ISheetInsertChart takes it. */
    public native void IGetChartInfo(KX.GUI_SHEET_CHART_EVENT record);
    /**
     * The title of the selected chart. style: 1 to 48, the chart's colours. showBorder: around the title. One that
     * is hidden loses its text.
     */
    public native void IChartTitleInfo(int unused, int style, boolean showTitle, boolean showBorder);
    /** The title of the selected chart, as IChartTitleInfo takes it. */
    public native void IGetChartTitleInfo(KX.GUI_SHEET_CHART_TITLEINFO_EVENT record);
    /**
     * The five axes of the selected chart: the level one, the upright one, that in depth, and a second level and
     * upright one. exists: 1 to change it. info: AXIS_LINE to AXIS_TITLE of KX.Chart, added.
     */
    public native void IChartAxesInfo(int unused, char[] exists, char[] info);
    /** The axes of the selected chart, as IChartAxesInfo takes them. */
    public native void IGetChartAxesInfo(KX.GUI_SHEET_CHART_AXESINFO_EVENT record);
    /**
     * Where the values of the selected chart stand: of KX.ChartLabels. A position that the chart does not have
     * becomes one that it has.
     */
    public native void IChartDataLabelInfo(int unused1, int unused2, int position);
    /** Where the values of the selected chart stand, and where they can. */
    public native void IGetChartDataLabelInfo(KX.GUI_SHEET_CHART_DATALABELINFO_EVENT record);
    /** The font of all texts of the selected chart. An empty font or a size of 0 keeps it. size: points. */
    public native void IChartFontInfo(String font, int size);
    /** The fonts of the texts of the selected chart. */
    public native void IGetChartFontData(KX.CHART_FONTDATA record);

    // ---- Slides
    // Slides are pages: IMovePage goes to one, from 1. Where a slide can be 0, it is the current one.

    /**
     * Adds, deletes or moves a slide. action: one of KX.Slide. INSERT: behind `slide`, with a layout from BLANK
     * on. DELETE answers OnPptSlideDelete, UP OnPptSlideMovePrev, DOWN OnPptSlideMoveNext.
     */
    public native void ISlideAddMove(int action, int slide, int layout);
    /** The slide is gone. */
    public void OnPptSlideDelete() { note("OnPptSlideDelete"); }
    /** The slide is one place further up. */
    public void OnPptSlideMovePrev() { note("OnPptSlideMovePrev"); }
    /** The slide is one place further down. */
    public void OnPptSlideMoveNext() { note("OnPptSlideMoveNext"); }
    /** Pictures of all slides for a list, each in a box of this size: OnPptGetSlidesBitmap for each. */
    public native void ISlideObjStart(int width, int height, int unused);
    /** A picture of one slide, in a box of this size: OnPptGetSlidesBitmap. */
    public native void ISlideObjStartEx(int width, int height, int slide);
    /** A picture of the current slide, in a box of this size: OnPptGetSlidesBitmap. */
    public native void IGetMasterSlideImage(int width, int height);
    /** Inserts an empty slide behind this one. */
    public native void ISlideObjInsert(int width, int height, int slide);
    /**
     * A bitmap of this size and the format RGB_565 for the slide. isDrawn 0: it gets no picture yet, as it is far
     * from the current one; ask with ISlideObjStartEx.
     */
    public Bitmap OnPptGetSlidesBitmap(int isDrawn, int slide, int width, int height, String title) {
        note("OnPptGetSlidesBitmap", isDrawn, slide, width, height, title);
        return null;
    }
    /** The picture of the slide is in the bitmap of OnPptGetSlidesBitmap. */
    public void OnPptDrawSlidesBitmap(int slide) { note("OnPptDrawSlidesBitmap", slide); }
    /** A larger picture of a slide, beside its notes: OnPptGetSlidenoteBitmap. */
    public native void ISlideNote(int width, int height, int slide);
    /** A bitmap for ISlideNote, of this size and the format RGB_565. */
    public Bitmap OnPptGetSlidenoteBitmap(int width, int height) {
        note("OnPptGetSlidenoteBitmap", width, height);
        return null;
    }
    /** The slide of ISlideNote is in the bitmap. */
    public void OnPptOnDrawSlidenote(int slide) { note("OnPptOnDrawSlidenote", slide); }
    /** Writes the speaker's notes of a slide: the first `length` characters of the text. */
    public native void ISlideNoteInput(int slide, String text, int length);
    /** The speaker's notes of a slide, or null. */
    public native String IGetSlideNoteString(int slide);
    /**
     * Begins a slide show at this slide, on a screen of this size; again: ends it. Also for presentations that are
     * only shown. IFlick(1, 0) shows the next step: an object that appears, or the next slide. IFlick(-1, 0) goes
     * back. IMovePage goes to another slide and passes over the steps.
     */
    public native void ISlideShow(int width, int height, int slide);
    /** 1 when there are strokes that the pen has drawn in a slide show. */
    public native int IIsPenDataForSlideShow();
    /**
     * Takes away what the pen has drawn in a slide show; else it stays on the slides. In a presentation that is
     * only shown, this comes before the show ends.
     */
    public native void IDeletePenDataForSlideShow();

    // ---- PDF
    // A PDF cannot be written in: IHIDAction scrolls, selects and follows links, IEditDocument copies.
    // KX.Touch.DOUBLE_TAP selects a word. To select more, drag the lower right corner of its box
    // (IGetTextMarkRectInfo). No native gives the text of a whole page.

    /** The number of entries below this one in the table of contents; 0 for the first level. */
    public native int IGetPDFBookmarkCount(long parent);
    /** One of the entries below `parent` in the table of contents, from 0. */
    public native void IGetPDFBookmarkList(long parent, int index, KX.PDF_BOOKMARK_LIST_ITEM item);
    /** Goes to the place of an entry in the table of contents: its `item`. */
    public native void IGotoPDFBookmark(long item);
    /** Shows notes and highlights, or hides them. */
    public native void IAnnotationShow(boolean show);
    /**
     * Goes to an annotation that the engine has told. command: 1 also answers the one before it, 2 the next one:
     * OnUpdateAnnotation; 0 none. 3 only takes the mark away.
     */
    public native void IGotoAnnotation(int command, int unused, int page, int index, float left, float top,
            float right, float bottom);
    /**
     * The user has tapped an annotation: list 1 is it, 0 the one before, 2 the next. kind: 5 a note, 6 a
     * highlight.
     */
    public void OnSetAnnotation(int list, int page, int index, int kind, float left, float top, float right,
            float bottom, String text) {
        note("OnSetAnnotation", list, page, index, kind, left, top, right, bottom, text);
    }
    /** The neighbour that IGotoAnnotation can go to next; page 0 for none. */
    public void OnUpdateAnnotation(int command, int page, int index, int kind, String text, float left, float top,
            float right, float bottom) {
        note("OnUpdateAnnotation", command, page, index, kind, text, left, top, right, bottom);
    }

    // ---- Files that are not open: notes
    // Before IInitialize or after IFinalize; else they return KX.Failure.ENGINE_RUNS or 0.

    /** 1 the note is locked with this password, 0 it is not locked; else one of KX.Failure. */
    public native int ICheckTVKLock(String path, String password);
    /** Locks a note, or changes its password: 1. password: the present one, empty without a lock. */
    public native int ISetTVKLock(String path, String password, String newPassword);
    /** Takes the lock of a note away: 1. */
    public native int ISetTVKUnlock(String path, String password);
    /**
     * Tags, pages and others: 1. KX.Failure.PASSWORD_NEEDED, and only bLock, for a locked note and for whatever
     * cannot be read as a note.
     */
    public native int IGetTVKProperty(String path, KX.TAVLO_PROPERTY record);
    /**
     * Reads pictures of a note: of KX.NoteImage, added. Returns 1, and answers OnTavloGetTVKImageBitmap for each.
     */
    public native int IGetTVKImageEx(int images, String path);
    /**
     * Replaces a picture of a note by a file. number: that of the cover or of the page. Returns 1, and answers
     * OnExitTVKImageMode.
     */
    public native int ISetTVKImageEx(int image, String path, String picturePath, int number);
    /** The ITimer of IGetTVKImageEx and ISetTVKImageEx. */
    public native void ISetTVKImageTimerCB();
    /** 1 holds the work of IGetTVKImageEx and ISetTVKImageEx, 0 goes on. */
    public native void ITVKThreadSuspend(int suspend);
    /** 1: IGetTVKImageEx or ISetTVKImageEx has begun. */
    public void OnTVKImageInitComplete(int result) { note("OnTVKImageInitComplete", result); }
    /** Call ISetTVKImageTimerCB from now on. */
    public void OnTVKImageTimerStart() { note("OnTVKImageTimerStart"); }
    /** ISetTVKImageTimerCB is not needed any more. */
    public void OnTVKImageTimerStop() { note("OnTVKImageTimerStop"); }
    /** A bitmap for IGetTVKImageEx, of this size and the format RGB_565. */
    public Bitmap OnTavloGetTVKImageBitmap(int width, int height) {
        note("OnTavloGetTVKImageBitmap", width, height);
        return null;
    }
    /** A picture of IGetTVKImageEx is in the bitmap. kind: of KX.NoteImage. number: of the cover or the page. */
    public void OnDrawTVKImageBitmap(int number, int kind) { note("OnDrawTVKImageBitmap", number, kind); }
    /**
     * The end of IGetTVKImageEx or ISetTVKImageEx. operation: 1 replaced, 2 read, 0 failed. images: of
     * KX.NoteImage.
     */
    public void OnExitTVKImageMode(int operation, int images) { note("OnExitTVKImageMode", operation, images); }

    // ---- Files that are not open: a picture of a page, and notes from PDF
    // Also only while the app's own engine does not run.

    /**
     * Draws a page of any file: OnPreviewInitComplete, OnGetPreviewBitmap, OnDrawPreviewBitmap, OnExitPreviewMode.
     * If there is no such page, it is the one with which the document opens.
     */
    public native void ISetPreview(int width, int height, int unused1, String path, int page, int unused2);
    /** Makes a note with a picture of each page of a PDF: OnTavloImportPDF. width and height: any above 0. */
    public native void ITavloImportPDF(int width, int height, String path, String notePath, String coverPath,
            int unused1, int unused2, String tempFolder);
    /**
     * How far ITavloImportPDF is. step: 0 a page, 1 its small picture, 2 the end. result: below 0, or 0 at the
     * end, when it has failed.
     */
    public void OnTavloImportPDF(int step, int page, int pageCount, int result) {
        note("OnTavloImportPDF", step, page, pageCount, result);
    }
    /** The ITimer of ISetPreview and ITavloImportPDF. */
    public native void ISetPreviewTimerCB();
    /** 1 holds the work of ISetPreview and ITavloImportPDF, 0 goes on. */
    public native void IPreviewThreadSuspend(int suspend);
    /** Gives up the work of ISetPreview or ITavloImportPDF. */
    public native void IExitPreview();
    /** 1: ISetPreview or ITavloImportPDF has begun. */
    public void OnPreviewInitComplete(int result) { note("OnPreviewInitComplete", result); }
    /** Call ISetPreviewTimerCB from now on. */
    public void OnPreviewTimerStart() { note("OnPreviewTimerStart"); }
    /** ISetPreviewTimerCB is not needed any more. */
    public void OnPreviewTimerStop() { note("OnPreviewTimerStop"); }
    /** A bitmap for ISetPreview, of this size and the format RGB_565. */
    public Bitmap OnGetPreviewBitmap(int width, int height) {
        note("OnGetPreviewBitmap", width, height);
        return null;
    }
    /** The page of ISetPreview is in the bitmap. */
    public void OnDrawPreviewBitmap() { note("OnDrawPreviewBitmap"); }
    /** 1: the end of ISetPreview or ITavloImportPDF. Before it, one of KX.Failure if there is no picture. */
    public void OnExitPreviewMode(int result) { note("OnExitPreviewMode", result); }

    // ---- Files that are not shown
    // Opens a document to search, print or change it without a view. The app's own engine must not run meanwhile:
    // IFinalize first. Else those that change something do nothing.

    /** Opens a file: OnPreOpen. While the app has a document open it is refused with CANNOT_OPEN. */
    public native void IPreOpen(String path, int screenWidth, int screenHeight, int locale, int landscape,
            String tempFolder);
    /** Opens a file with its password, after IPreOpen has failed with KX.Failure.PASSWORD_NEEDED. */
    public native void IPreOpenEx(String path, String password);
    /** A new note from a template: path is the template, savePath the name of the note. */
    public native void IPreNew(String path, int screenWidth, int screenHeight, int locale, int landscape,
            String tempFolder, int unused1, int unused2, String coverImagePath, String savePath);
    /** 1 the file of IPreOpen is open; else one of KX.Failure. */
    public void OnPreOpen(int result) { note("OnPreOpen", result); }
    /** The ITimer of the document that IPreOpen has opened. */
    public native void IPreTimer();
    /** 1 holds the work on the document of IPreOpen, 0 goes on. */
    public native void IPreThreadSuspend(int suspend);
    /** Call IPreTimer from now on. */
    public void OnPreTimerStart() { note("OnPreTimerStart"); }
    /** IPreTimer is not needed any more. */
    public void OnPreTimerStop() { note("OnPreTimerStop"); }
    /** Closes the document of IPreOpen without saving: OnPreClose. A document that the app shows stays open. */
    public native void IPreClose();
    /** The document of IPreOpen is closed. Always 1. */
    public void OnPreClose(int result) { note("OnPreClose", result); }
    /** As ISaveDocument: OnPreSaveDoc. */
    public native void IPreSave(String path);
    /** As OnSaveDoc. */
    public void OnPreSaveDoc(int result) { note("OnPreSaveDoc", result); }
    /** As ITavloExportPDF: OnPreSaveDoc. */
    public native void IPreExportPDF(String path, int count, int[] pages);
    /** Makes a picture of a page. options: of KX.Print. Answers OnPrePrintMode. */
    public native void IPreSetPrintEx(int page, int options, String outputFolder, int width, int height);
    /** As OnPrintMode. */
    public void OnPrePrintMode(int page, String path) { note("OnPrePrintMode", page, path); }
    /** As OnPrintedCount. */
    public void OnPrePrintedCount(int page) { note("OnPrePrintedCount", page); }
    /** The number of pages of the document that IPreOpen has opened. */
    public native int IPreGetTotalPageCount();
    /** As IMovePage: OnPreOpenPageMove. */
    public native void IPreOpenMovePage(int direction, int page);
    /** As OnPageMove. */
    public void OnPreOpenPageMove(int page, int pageCount, int status) {
        note("OnPreOpenPageMove", page, pageCount, status);
    }
    /** A small picture of a page: OnPreGetThumbnail, OnPreDrawThumbnail. */
    public native void IPreGetThumbnail(int page, int width, int height, int unused);
    /** As IPreGetThumbnail, but only when there is nothing else to do. */
    public native void IPreGetThumbnailIdle(int page, int width, int height, int unused);
    /** A bitmap for IPreGetThumbnail, of this size and the format RGB_565. */
    public Bitmap OnPreGetThumbnail(int width, int height) {
        note("OnPreGetThumbnail", width, height);
        return null;
    }
    /** The page of IPreGetThumbnail is in the bitmap. */
    public void OnPreDrawThumbnail(int page) { note("OnPreDrawThumbnail", page); }
    /** As ISearchStart: OnPreSearchMode. */
    public native void IPreSearchStart(String text, int wholeWord, int matchCase, int direction, int keepZoom);
    /** Ends the search of IPreSearchStart. */
    public native void IPreSearchStop();
    /** As OnSearchMode. */
    public void OnPreSearchMode(int result, int page, int pageCount, int replaced) {
        note("OnPreSearchMode", result, page, pageCount, replaced);
    }
    /** As ITavloSearchObject: OnPreObjectSearch, OnPreObjectTypeSearch or OnPreObjectNameSearch. */
    public native void IPreSearchObject(String text, int type, int mode);
    /** As OnTavloObjectSearch. */
    public void OnPreObjectSearch(int mode, int[] pages) { note("OnPreObjectSearch", mode, pages); }
    /** As OnTavloObjectTypeSearch. */
    public void OnPreObjectTypeSearch(int mode, int[] pages, int[] objects) {
        note("OnPreObjectTypeSearch", mode, pages, objects);
    }
    /** As OnTavloObjectNameSearch. */
    public void OnPreObjectNameSearch(int[] pages, int[] objects, int[] indexes) {
        note("OnPreObjectNameSearch", pages, objects, indexes);
    }
    /** The text of a page of a note, or null. */
    public native String IPreGetContentText(int page);
    /** As ITavloSetPageName. */
    public native void IPreSetPageName(int page, String name);
    /** As ITavloGetPageNameByNumber. */
    public native String IPreGetPageNameByNumber(int page);
    /** As ITavloGetPageNumberByName. */
    public native int IPreGetPageNumberByName(String name);
    /** As IIsFavoritePage. */
    public native boolean IPreIsFavoritePage(int page);
    /** As IGetRecordDataPath. */
    public native String IPreGetRecordDataPath(int page, int index);
    /** As IGetVideoTotalCnt. */
    public native int IPreGetVideoTotalCnt();
    /** As IGetVideoCnt. */
    public native int IPreGetVideoCnt(int page);
    /** As IGetVideoPath, but null if there is none. */
    public native String IPreGetVideoPath(int page, int index);
    /** Sets the picture behind all pages of a note. */
    public native void IPreSetMasterImage(String path, int unused);

    // ---- Without effect
    // The engine registers these, because apps declare them, but they do nothing, or are never called.

    /** Does nothing. */
    public native void ISetCompBackColor(int unused1, int unused2, int unused3, int unused4, long unused5,
            long unused6, int unused7, int unused8, int unused9);
    /** Always 0. IGetXWPGrapAttrInfo tells the style. */
    public native int IGetShapeStyleNum();
    /** Always null. IGetTVKImageEx reads the cover. */
    public native String IGetCoverImage();
    /** Does nothing. IImageInsert sets the picture. */
    public native void ISetForegroundDrawingImage();
    /** Does nothing. IGetForegroundImage returns it. */
    public native void IGetForegroundDrawingImage();
    /** Does nothing: pages are drawn at every zoom. */
    public native void ITavloSetDrawZoomMode(int on);
    /** Does nothing. */
    public native void IPopupOffset(int unused1, int unused2, int unused3, int unused4, int unused5);
    /** Never called. */
    public void OnWordCellSplitMode(int unused) { note("OnWordCellSplitMode", unused); }
    /** Never called. */
    public void OnTavloReplaceText(int unused) { note("OnTavloReplaceText", unused); }
    /** Never called. */
    public void OnTavloOverFrame(int unused1, int unused2, int unused3, int unused4) {
        note("OnTavloOverFrame", unused1, unused2, unused3, unused4);
    }
    /** Never called. */
    public void OnTavloReleaseOverFrame(int unused1, int unused2, int unused3, int unused4) {
        note("OnTavloReleaseOverFrame", unused1, unused2, unused3, unused4);
    }
    /** Never called. */
    public void OnTavloContactTextBoxEdited() { note("OnTavloContactTextBoxEdited"); }
    /** Never called. */
    public void OnPptSlideexInsert() { note("OnPptSlideexInsert"); }
    /** Never called. */
    public int[] OnGetSheetScrollIInfo() { note("OnGetSheetScrollIInfo"); return null; }
    /** Never called. */
    public void OnSetSheetScrollIInfo(int unused1, int unused2, int unused3, int unused4, int unused5) {
        note("OnSetSheetScrollIInfo", unused1, unused2, unused3, unused4, unused5);
    }
}
