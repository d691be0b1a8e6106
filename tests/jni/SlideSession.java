import android.graphics.Bitmap;
import java.io.IOException;
import java.nio.file.Path;
import java.util.HashSet;
import java.util.Set;

/** Makes, edits and plays presentations as a user would, through the natives alone, and prints what comes of it. */
public class SlideSession extends TouchSession {
    private static final int DUPLICATE = 0, INSERT = 1, DELETE = 2, MOVE_DOWN = 3, MOVE_UP = 4;
    private static final int TITLE_SLIDE = 2, TITLE_AND_BODY = 4, STAR = 504;
    private static final int UNDO = 1, REDO_ALL = 2, UNDO_ALL = 3, PEN = 1, NO_PEN = 0;

    private final StringBuilder titles = new StringBuilder();
    private Set<Integer> frames;  // of a transition

    private SlideSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has the files that are opened here. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (SlideSession session = new SlideSession()) {
            session.makeTalk();
            session.lookAtSlides();
            session.play();
            session.openProtected();
        }
    }

    private void makeTalk() {
        INewDocument(FOLDER + "new.pptx", WIDTH, HEIGHT, 0, TITLE_SLIDE, 0, 0, FOLDER, FOLDER);
        look("empty");
        typeAt(400, 545, "Talk");
        ISlideAddMove(INSERT, 1, TITLE_AND_BODY);
        look("inserted");
        typeAt(400, 680, "Second");
        IInsertShapeStyle(STAR, 8);
        look("shape");
        int x = centerX(), y = centerY();
        touch(DOWN, x, y);
        touch(MOVE, x + 100, y);
        touch(MOVE, x + 200, y);
        touch(UP, x + 200, y);
        System.out.println("shape moved by: " + Math.round((centerX() - x) / 10.0) * 10);
        command("duplicate", DUPLICATE, 1);
        command("move", MOVE_UP, 3);
        command("delete", DELETE, 1);
        IRedoUndo(UNDO);
        System.out.println("undo: " + thumbnails());
        IRedoUndo(UNDO_ALL);
        System.out.println("all undone: " + thumbnails());
        IRedoUndo(REDO_ALL);
        ISlideNoteInput(2, "say\nthis", 8);
        ISaveDocument(FOLDER + "talk.pptx");
        settle();
        reopen("talk.pptx");
        System.out.println("reopened: " + thumbnails() + IGetSlideNoteString(2).replace("\r\n", "|"));
    }

    private void lookAtSlides() {
        step("one", () -> ISlideObjStartEx(160, 120, 2));
        step("master", () -> IGetMasterSlideImage(160, 120));
        step("note", () -> ISlideNote(160, 120, 2));
        step("inserted", () -> ISlideObjInsert(160, 120, 1));
        step("down", () -> ISlideAddMove(MOVE_DOWN, 1, 0));
        step("up", () -> ISlideAddMove(MOVE_UP, 2, 0));
        step("deleted", () -> ISlideAddMove(DELETE, 1, 0));
        ITavloClearAllObject();
        ISearchStart("Click to edit", 0, 0, 0, 1);
        settle();
        System.out.println("cleared: [" + IGetMarkString() + "]");
        ISearchStop();
    }

    private void play() {
        reopen("show.ppt");
        int before = look("editor");
        IPivotScreen(1, HEIGHT, WIDTH);
        look("wide");
        IPivotScreen(0, WIDTH, HEIGHT);
        System.out.println("upright again: " + (look("upright") == before));
        ISlideShow(WIDTH, HEIGHT, 1);
        Set<Integer> builds = new HashSet<>(Set.of(look("show")));
        for (int i = 0; i < 2; ++i) {
            IFlick(500, 0);
            builds.add(look("build"));
        }
        System.out.println("builds: " + builds.size());
        for (int i = 0; i < 3; ++i) {
            frames = new HashSet<>();
            IFlick(500, 0);
            settle();
            System.out.println("transition has frames: " + (frames.size() > 3));
        }
        frames = null;

        int clean = look("last");
        ISetPenMode(PEN);
        ISetPenColor(0xFF008000);
        ISetPenSize(100);
        touch(DOWN, 200, 500);
        touch(MOVE, 400, 700);
        touch(UP, 600, 500);
        System.out.println("pen: " + IIsPenDataForSlideShow() + " " + (look("pen") != clean));
        IDeletePenDataForSlideShow();
        ISetPenMode(NO_PEN);
        IEditPageRedrawBitmap();
        System.out.println("pen is gone: " + (look("wiped") == clean));
        for (int i = 0; i < 5; ++i) {
            IFlick(-500, 0);
            settle();
        }
        ISlideShow(WIDTH, HEIGHT, 1);
        System.out.println("editor is back: " + (look("editor") == before));
    }

    private void openProtected() {
        for (String name : new String[] {"protected.ppt", "damaged.ppt", "protected.pptx"}) {
            reopen(name);
            System.out.println(name + ": " + loadError);
        }
        open(Path.of("protected.pptx"), "S\u00e9same");
        settle();
        System.out.println("with its password: " + loadError + " " + pageCount);
        reopen("reserved.pptx");
        command("read-only", DUPLICATE, 1);
    }

    // ---- The user's hands and eyes

    private void typeAt(int x, int y, String text) {
        for (int kind : new int[] {DOWN, UP, DOUBLE_TAP}) touch(kind, x, y);
        IInsertString(text, 1, 0, text.length());
        look("typed");
    }

    private void command(String name, int action, int slide) {
        ISlideAddMove(action, slide, 0);
        System.out.println(name + ": " + thumbnails());
    }

    private String thumbnails() {
        settle();
        titles.setLength(0);
        ISlideObjStart(160, 120, 0);
        settle();
        return titles.toString();
    }

    @Override
    public void OnDrawBitmap(int event, int option, int editorMode) {
        if (frames != null) frames.add(hashOf(screen));
    }

    @Override
    public Bitmap OnPptGetSlidesBitmap(int hasPixels, int slide, int width, int height, String title) {
        titles.append('[').append(title == null ? "" : title.strip()).append(']');
        return Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
    }

    @Override
    public Bitmap OnPptGetSlidenoteBitmap(int width, int height) { return newPicture(width, height); }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved: " + result); }
}
