import android.graphics.Bitmap;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;

/** Works on a note beside the app's own view, through the channel that never shows a document. */
public class PreloadSession extends TouchSession {
    private static final int TO_PAGE = 6, VIDEO = 7, BY_TAG = 0, BY_TYPE = 2, BY_NAME = 3, AS_FILE = 0, THUMBNAIL = 4;

    private Bitmap picture;
    private boolean channelRuns;

    private PreloadSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has photo.jpg. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (PreloadSession session = new PreloadSession()) {
            session.makeNote();
            session.read();
            session.change();
            session.unlock();
            session.drawPictures();
        }
    }

    private void makeNote() {
        create("book.tvk", 0);
        type("one apple");
        IImageInsert(FOLDER + "photo.jpg", null, 0, 0, false, 0, VIDEO, 0, false, "/films/cat.mp4", -1, true, 200, 500);
        settle();
        ISetObjectValueString("place", "home");
        ISetRecordDataPath(FOLDER + "photo.jpg", 1);
        ITavloPageInsert(1);
        settle();
        type("two apples");
        // The app's own view has the engine, and text that is not saved.
        work("refused", () -> IPreOpen(FOLDER + "photo.jpg", WIDTH, HEIGHT, 1, 0, FOLDER));
        work("refused too", () -> IPreSave(FOLDER + "other.tvk"));
        System.out.println("written: " + Files.exists(Path.of("other.tvk")));
        work("nothing to close", this::IPreClose);
        ISaveDocument(FOLDER + "book.tvk");
        settle();
        create("table.xlsx", 0);
        ISaveDocument(FOLDER + "table.xlsx");
        settle();
        step("close", this::IClose);
        step("end", this::IFinalize);
    }

    private void read() {
        work("open", () -> IPreOpen(FOLDER + "book.tvk", WIDTH, HEIGHT, 1, 0, FOLDER));
        System.out.println(IPreGetTotalPageCount() + " pages, " + IPreGetVideoTotalCnt() + " video, " + IPreGetVideoCnt(1)
                + " on page 1, recording " + (IPreGetRecordDataPath(1, 0) != null));
        work("page", () -> IPreOpenMovePage(TO_PAGE, 2));
        System.out.println("text: " + IPreGetContentText(2).strip());
        work("search", () -> IPreSearchStart("apple", 0, 0, 0, 0));
        work("stop", this::IPreSearchStop);
        for (int mode : new int[] {BY_TAG, BY_TYPE, BY_NAME})
            work("objects", () -> IPreSearchObject(mode == BY_NAME ? "place" : "", VIDEO, mode));
        work("thumbnail", () -> IPreGetThumbnail(1, 100, 150, 0));
        work("idle thumbnail", () -> IPreGetThumbnailIdle(1, 100, 150, 0));
        work("suspended", () -> IPreThreadSuspend(1));
        work("resumed", () -> IPreThreadSuspend(0));
    }

    private void change() {
        IPreSetPageName(2, "second");
        System.out.println("named: " + IPreGetPageNameByNumber(2) + " " + IPreGetPageNumberByName("second"));
        work("picture", () -> IPreGetThumbnail(1, 100, 150, 0));
        int before = hashOf(picture);
        IPreSetMasterImage(FOLDER + "photo.jpg", 1);
        work("picture", () -> IPreGetThumbnail(1, 100, 150, 0));
        System.out.println("has a background: " + (hashOf(picture) != before));
        work("print", () -> IPreSetPrintEx(1, AS_FILE, FOLDER, 200, 300));
        work("export", () -> IPreExportPDF(FOLDER + "page.pdf", 1, new int[] {2}));
        work("save", () -> IPreSave(FOLDER + "copy.tvk"));
        work("close", this::IPreClose);
        System.out.println("made: " + Files.exists(Path.of("page.pdf")) + " " + Files.exists(Path.of("copy.tvk")));
    }

    private void unlock() {
        ISetTVKLock(FOLDER + "copy.tvk", "", "secret");
        work("locked", () -> IPreOpen(FOLDER + "copy.tvk", WIDTH, HEIGHT, 1, 0, FOLDER));
        work("print nothing", () -> IPreSetPrintEx(1, AS_FILE, FOLDER, 200, 300));
        work("unlocked", () -> IPreOpenEx(FOLDER + "copy.tvk", "secret"));
        work("close", this::IPreClose);
        work("workbook", () -> IPreOpen(FOLDER + "table.xlsx", WIDTH, HEIGHT, 1, 0, FOLDER));
        work("save", () -> IPreSave(FOLDER + "copy.xlsx"));
        work("save nowhere", () -> IPreSave("/nowhere/copy.xlsx"));
        work("close", this::IPreClose);
        work("PDF", () -> IPreOpen(FOLDER + "page.pdf", WIDTH, HEIGHT, 1, 0, FOLDER));
        work("close", this::IPreClose);
        work("new", () -> IPreNew(FOLDER + "book.tvk", WIDTH, HEIGHT, 1, 0, FOLDER, 3, 4, FOLDER + "photo.jpg",
                FOLDER + "new.tvk"));
        work("close", this::IPreClose);
    }

    /** These two channels draw pictures of closed files. */
    private void drawPictures() {
        step("preview", () -> {
            ISetPreview(100, 150, 0, FOLDER + "book.tvk", 1, 0);
            IPreviewThreadSuspend(1);
            IPreviewThreadSuspend(0);
            while (channelRuns) ISetPreviewTimerCB();
        });
        for (String name : new String[] {"table.xlsx", "photo.jpg"}) {
            ISetPreview(100, 150, 0, FOLDER + name, 1, 0);
            while (channelRuns) ISetPreviewTimerCB();
            System.out.println(name + ": " + picture.getWidth() + " x " + picture.getHeight());
        }
        step("preview given up", () -> {
            ISetPreview(100, 150, 0, FOLDER + "book.tvk", 1, 0);
            IExitPreview();
            while (channelRuns) ISetPreviewTimerCB();
        });
        ISetHeapSize(4);
        step("preview without room", () -> {
            ISetPreview(1440, 2560, 0, FOLDER + "book.tvk", 1, 0);
            while (channelRuns) ISetPreviewTimerCB();
        });
        ISetHeapSize(60);
        step("images", () -> {
            IGetTVKImageEx(THUMBNAIL, FOLDER + "book.tvk");
            ITVKThreadSuspend(1);
            ITVKThreadSuspend(0);
            while (channelRuns) ISetTVKImageTimerCB();
        });
    }

    private void work(String name, Runnable action) {
        step(name, () -> {
            action.run();
            while (channelRuns) IPreTimer();
        });
    }

    private void run(String method, boolean isRunning) {
        note(method);
        channelRuns = isRunning;
    }

    @Override
    public void OnPreTimerStart() { run("OnPreTimerStart", true); }
    @Override
    public void OnPreTimerStop() { run("OnPreTimerStop", false); }
    @Override
    public void OnPreviewTimerStart() { run("OnPreviewTimerStart", true); }
    @Override
    public void OnPreviewTimerStop() { run("OnPreviewTimerStop", false); }
    @Override
    public void OnTVKImageTimerStart() { run("OnTVKImageTimerStart", true); }
    @Override
    public void OnTVKImageTimerStop() { run("OnTVKImageTimerStop", false); }

    private Bitmap keepPicture(int width, int height) { return picture = newPicture(width, height); }

    @Override
    public Bitmap OnPreGetThumbnail(int width, int height) { return keepPicture(width, height); }
    @Override
    public Bitmap OnGetPreviewBitmap(int width, int height) {
        IPreviewThreadSuspend(0);  // the preview goes on
        return keepPicture(width, height);
    }
    @Override
    public Bitmap OnTavloGetTVKImageBitmap(int width, int height) { return keepPicture(width, height); }
}
