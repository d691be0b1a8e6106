import android.graphics.Bitmap;
import android.graphics.Rect;
import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;

/** Works on the pages and objects of an open note as the note app does, and prints what it learns of them. */
public class NotebookSession extends TouchSession {
    private static final int FRAME = 0, PAGE_BACKGROUND = 1, PAGE_FOREGROUND = 2;
    private static final int VIDEO = 7, CLIP_ART = 8, CONTACT_NAME = 12, SIGNATURE = 20;
    private static final int LINE_WIDTH = 0x20, TO_PAGE = 6, UNDO = 1, REDO = 0;
    private static final int CAN_ROTATE = 19, CAN_RESIZE = 38, SINGLE_PAGE = 1, VIEW = 1, MOST_STEPS = 300;

    private String background = "photo.jpg";

    private NotebookSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has photo.jpg and sign.png. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (NotebookSession session = new NotebookSession()) {
            session.createNote();
            session.arrangePages();
            session.describePages();
            session.attachMedia();
            session.describeObjects();
            session.keepValues();
            session.writeIntoObjects();
            session.sign();
            session.draw();
            session.search();
            session.turnPages();
            session.lookAround();
            session.shareUndo();
            session.keepBackground();
            session.describeInViewMode();
        }
    }

    private void createNote() {
        create("book.tvk", 0);
        type("First");
    }

    // ---- Pages

    private void arrangePages() {
        step("inserted", () -> ITavloPageInsert(1));
        type("Second");
        step("plain", () -> ITavloPageInsertExt(2));
        type("Third");
        step("moved", () -> ITavloPageMove(0, 3, 3));
        System.out.println("pages " + texts());
        step("deleted", () -> ITavloPageDelete(2, 2));
        System.out.println("pages " + texts());
        step("cleared", this::ITavloClearAllObject);
        System.out.println("pages " + texts());
        IRedoUndo(UNDO);
        settle();
        System.out.println("pages " + texts());
    }

    private String texts() {
        StringBuilder all = new StringBuilder();
        for (int page = 1; page <= IPreGetTotalPageCount(); ++page) all.append('[').append(IGetPageTextData(page)).append(']');
        return all.toString().replace("\r", "").replace("\n", "");
    }

    private void describePages() {
        ISetPageTagString("home", 1);
        ISetPageTagString("work", 1);
        IDeletePageTagString(0);
        System.out.println(IGetPageTagStringCount(1) + " tag: " + IGetPageTagString(0, 1));
        ISetTavloFavorite(true, 1);
        System.out.println("favourite " + IGetTavloFavorite() + " " + IIsFavoritePage(1));
        ITavloSetPageName(1, "start");
        System.out.println("named " + ITavloGetPageNameByNumber(1));
        step("background", () -> ITavloSetBgIndex(3));
        System.out.println("background " + ITavloGetBgIndex());
        ISetDocTemplateInfo(7);
        ISetConnectKalendro(true);
        ISetTavloRevision("r1");
        System.out.println("template " + IGetDocTemplateInfo() + ", planner " + IGetConnectKalendro() + ", revisions "
                + IGetTavloRevisionCount());
        KX.TAVLO_TAGGUIPAGELINKRANGE range = new KX.TAVLO_TAGGUIPAGELINKRANGE();
        ITavloPageInsert(2);
        settle();
        type("a line\n".repeat(80));
        System.out.println("text runs on: " + IGetPageLinkRange(3, range) + " " + range.nPageStart + " to " + range.nPageEnd);
        IRedoUndo(UNDO);
        IRedoUndo(UNDO);
        IMovePage(TO_PAGE, 1);
        settle();
    }

    private void attachMedia() throws IOException {
        Files.writeString(Path.of("voice.3gp"), "a recording");
        for (int i = 0; i < 2; ++i) ISetRecordDataPath(FOLDER + "voice.3gp", 1);
        IDeleteRecordDataPathString(1, 0);
        System.out.println(IGetRecordDataPathStringCount(1) + " recording");
        ISetDrawingHistoryPath(FOLDER + "sign.png", 1);
        IImageInsert(FOLDER + "sign.png", null, 0, 0, false, PAGE_FOREGROUND, 0, 1, false, "", -1, false, 0, 0);
        step("no overlay", () -> ITavloShowDrawingImage(false));
        System.out.println("drawing " + Path.of(IGetDrawingHistoryPath(1)).getFileName());
    }

    // ---- Objects

    private void insert(String name, int type, int x, int y) {
        IImageInsert(FOLDER + name, null, 0, 0, false, FRAME, type, 0, false, "/films/cat.mp4", -1, true, x, y);
        settle();
    }

    private void describeObjects() throws IOException {
        insert("photo.jpg", VIDEO, 100, 300);
        Rect place = new Rect();
        IGetVideoRect(0, 0, place);
        System.out.println(IGetVideoTotalCnt() + " video, " + IGetVideoCnt(0) + " here: " + IGetVideoPath(0, 0) + " " + text(place));
        insert("sign.png", CLIP_ART, 100, 600);
        System.out.println("clip art " + IGetClipArtFileName());
        int id = ITavloGetObjectID();
        ITavloGetObjectSizeOfID(id, place);
        KX.TAVLO_RAW_IMAGE_INFO info = new KX.TAVLO_RAW_IMAGE_INFO();
        byte[] file = ITavloGetObjectImageOfID(id, info);
        System.out.println("selected " + ITavloIsSelectedFrame() + ": " + text(place) + ", the file itself: "
                + Arrays.equals(file, Files.readAllBytes(Path.of("sign.png"))));
        System.out.println("touched " + IGetObjectTypeOfPt(120, 610));
        ISetObjectType(id, VIDEO);
        System.out.println("type " + IGetTavloObjType());
        ISetObjectType(id, CLIP_ART);
        String before = points[CAN_ROTATE] + " " + points[CAN_RESIZE];
        IDisableTavloObjectRotate(CLIP_ART);
        IDisableTavloObjectResize(CLIP_ART);
        tap(300, 900);
        tap(100, 600);
        System.out.println("can be turned and resized: " + before + ", then " + points[CAN_ROTATE] + " " + points[CAN_RESIZE]);
    }

    private void keepValues() {
        ISetObjectNameString("empty");
        ISetObjectValueInt("count", 12);
        ISetObjectValueRect("place", 1, 2, 3, 4);
        KX.TAVLO_NAMEDATA name = new KX.TAVLO_NAMEDATA();
        System.out.println(IGetSelectedDataCount() + " " + IGetObjectNameString(1, name) + " " + name.strName);
        IDeleteObjectName("empty");
        KX.TAVLO_VALUEDATA value = new KX.TAVLO_VALUEDATA();
        System.out.println(IGetObjectValueData("place", value) + " " + value.rcRight + " " + IGetObjectValueData("empty", value));
        int id = ITavloGetObjectID();
        ISetObjectDataString(page, id, "text", "words");
        ISetObjectDataInt(page, id, "number", 5);
        ISetObjectDataRect(page, id, "frame", 5, 6, 7, 8);
        for (String key : new String[] {"text", "number", "frame"}) {
            IGetObjectDataOfID(page, id, key, value);
            System.out.println(key + " " + value.stringValue + " " + value.intValue + " " + value.rcBottom);
        }
    }

    private void writeIntoObjects() {
        IInsertTextBox(100, 800);
        settle();
        type("Name");
        IReleaseObject();
        settle();
        KX.TAVLO_OBJECT_TYPE_ID box = new KX.TAVLO_OBJECT_TYPE_ID();
        IGetObjectTypeOfPtExt(120, 810, box);
        step("text", () -> ITavloSetObjectText(box.ObjID, "Anna"));
        tap(102, 810);
        System.out.println("selected text " + ITavloGetObjectText());
        step("replaced", () -> ITavloReplaceObjectText("Berta"));
        tap(102, 810);
        ISetObjectAttribute(LINE_WIDTH, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        touch(DOUBLE_TAP, 120, 810);
        step("boundary", () -> {
            ISetHideTextBoxBoundary(true);
            IReDraw();
        });
        ISetObjectType(box.ObjID, CONTACT_NAME);
        step("fields", () -> ITavloSetGroupObject(0, 1, new int[] {CONTACT_NAME}, new String[] {"Carla"}));
        System.out.println("field: " + ITavloGetObjectTextOfID(box.ObjID, false));
        step("caret", () -> ISetCaretInPos(120, 60));
        step("recognized", () -> ITavloInsertRecognizedStr("written"));
        tap(120, 610);
        System.out.println("caret again: " + ITavloShowPrevCaret());
        ISetColumn(2, 0);
        System.out.println("columns " + IGetColumn());
    }

    private void sign() {
        IInsertTextBox(300, 900);
        settle();
        type("Signed");
        ISetTavloObjType(SIGNATURE);
        IReleaseObject();
        settle();
        KX.TAVLO_OBJECT_TYPE_ID box = new KX.TAVLO_OBJECT_TYPE_ID();
        IGetObjectTypeOfPtExt(320, 910, box);
        step("signature", () -> ISignatureImageInsert(FOLDER + "sign.png", null, 0, 0, true, FRAME, box.ObjID));
        step("signature removed", () -> ISignatureImageDelete(box.ObjID));
    }

    private void draw() {
        ISetPenMode(1);
        ISetPenColor(0xFFFF0000);
        ISetPenSize(200);  // twips: 13 pixels
        for (int y : new int[] {300, 360}) {
            touch(DOWN, 500, y);
            for (int x = 520; x <= 700; x += 20) touch(MOVE, x, y);
            // The app is covered, and does not hear that the pen is lifted.
        }
        ISetPenMode(0);
        settle();
        System.out.printf("drawn: %08x %08x, between them %08x%n", screen.getPixel(600, 295), screen.getPixel(600, 365),
                screen.getPixel(600, 330));
    }

    private void turnPages() {
        ISetScreenMode(SINGLE_PAGE);
        step("first", () -> IMovePage(TO_PAGE, 1));
        step("next", () -> IFlick(3000, 0));
        step("back", () -> IFlick(-3000, 0));
        ISetScreenMode(0);
    }

    private void search() {
        step("favourites", this::ITavloFavoriteSearch);
        step("tags", () -> ITavloTagSearch("work"));
        step("clip art", () -> ITavloClipArtSearch("sign.png"));
    }

    private void lookAround() {
        step("zoom", () -> ITavloSetZoomPos(200, -50, -60));
        KX.TAVLO_SET_ZOOM_EVENT zoom = new KX.TAVLO_SET_ZOOM_EVENT();
        ITavloGetZoomPos(zoom);
        System.out.println("zoom: " + zoom.nZoom + " " + zoom.nXOrgPos + " " + zoom.nYOrgPos);
        Rect pairs = new Rect();
        ITavloGetPageSizeAndPadding(pairs);
        System.out.println("page: " + text(pairs));
        ITavloGetPageSize(pairs);
        System.out.println("in twips: " + text(pairs));
        IGetOrigin(pairs);
        System.out.println("origin: " + text(pairs));
        System.out.println("room for an import: " + (ITavloCheckMemory() > 0));
        step("grid", () -> {
            IShowGrid(1, 10);
            IReDraw();
        });
        Bitmap page = newPicture(300, 400);
        int blank = hashOf(page);
        ITavloGetPageImageData(page, 300, 400);
        System.out.println("page image: " + (hashOf(page) != blank));
        step("animation", () -> ITavloGetAnimationImage(1, 200, 300));
    }

    private void shareUndo() {
        IAddExternalUndoObject();
        step("undo", () -> IRedoUndo(UNDO));
        step("redo", () -> IRedoUndo(REDO));
        IAddExternalUndoObject();
        settle();
        IClearExternalUndoObject();
        step("undo", () -> IRedoUndo(UNDO));
        IRedoUndo(REDO);
        settle();
        tap(200, 150);
        ITavloSetUndoContinueFlag(1);
        IParagraphAlign(1);
        IParagraphAlign(2);
        ITavloSetUndoContinueFlag(0);
        IRedoUndo(UNDO);
        KX.SET_PARAATT_INFO paragraph = new KX.SET_PARAATT_INFO();
        IGetParaAttInfo(paragraph);
        System.out.println("both are undone: " + (paragraph.nHAlignType == 0));
        IClearRedoStack();
        System.out.println("status: " + IGetEditStauts());
        IRedoUndo(UNDO);
        step("typed after undo", () -> type("c"));
        IClearUndoState();
        System.out.println("status: " + IGetEditStauts());
        step("typed", () -> type("d"));
        IClearUndoRedoStack();
        System.out.println("status: " + IGetEditStauts());
        IAddExternalUndoObject();
        step("many steps", () -> {
            for (int i = 0; i <= MOST_STEPS; ++i) IParagraphAlign(i % 2);
        });
    }

    /** The app has the picture under its number, so the file needs none, and later shows what the app has then. */
    private void keepBackground() {
        create("background.tvk", 0);
        step("app's background", () -> IImageInsert(FOLDER + "photo.jpg", null, 0, 0, false, PAGE_BACKGROUND, 0, 1,
                false, "", 3, false, 0, 0));
        ISaveDocument(FOLDER + "background.tvk");
        settle();
        background = "sign.png";
        step("shown again", () -> reopen("background.tvk"));
    }

    private void describeInViewMode() {
        create("viewed.tvk", 0);
        ITavloPageInsert(1);
        settle();
        ISetPageTagString("old", 2);
        IMovePage(TO_PAGE, 1);
        settle();
        ISetModeStatus(VIEW);
        IMovePage(TO_PAGE, 2);
        settle();
        IDeletePageTagString(0);
        ITavloSetPageName(0, "last");
        ISetDocTemplateInfo(9);
        ISaveDocument(FOLDER + "viewed.tvk");
        settle();
        reopen("viewed.tvk");
        System.out.println("set in view mode: template " + IGetDocTemplateInfo() + ", page 2 is " + ITavloGetPageNameByNumber(2)
                + " with " + IGetPageTagStringCount(2) + " tags");
    }

    private static String text(Rect r) { return r.left + " " + r.top + " " + r.right + " " + r.bottom; }

    @Override
    public String GetBGImgPath(int index) { return FOLDER + background; }
    @Override
    public Bitmap OnTavloGetAnimationImage(int number, int width, int height) { return newPicture(width, height); }
}
