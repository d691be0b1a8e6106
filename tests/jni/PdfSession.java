import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import host.Phone;
import java.io.IOException;
import java.nio.file.Path;

/** Reads, prints and writes PDF files as a user would, through the natives alone, and prints what comes of each step. */
public class PdfSession extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2, LONG_PRESS = 3;
    private static final int NEXT_PAGE = 3, FIRST_PAGE = 0, SCROLL_BY = 6, COPY = 1;
    private static final int REFLOW = 0, FIT_PAGE = 4, STEP = 1, END = 2;

    private static final int TO_PAGE = 6, ONE_PAGE_AT_A_TIME = 0, PAPER = 1, PIXELS = 1, DUPLICATE_SLIDE = 0;

    private int searchMode;
    private boolean previewRuns;
    private Bitmap picture;

    private PdfSession() throws IOException {}

    /** Takes the folder of the engine's library and the file. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (PdfSession phone = new PdfSession()) {
            phone.read(Path.of(arguments[1]));
            phone.comeBack(Path.of(arguments[1]));
            phone.print();
            phone.export();
            phone.preview(Path.of(arguments[1]));
        }
    }

    private void read(Path file) {
        step("open", () -> open(file));
        step("turn", () -> IMovePage(NEXT_PAGE, 0));
        step("scroll", () -> IScroll(SCROLL_BY, 0, 0, HEIGHT, 0));
        step("fling", () -> IFlick(0, 2000));
        step("outline", () -> {
            KX.PDF_BOOKMARK_LIST_ITEM item = new KX.PDF_BOOKMARK_LIST_ITEM();
            IGetPDFBookmarkList(0, IGetPDFBookmarkCount(0) - 1, item);
            System.out.println(item.szTitle);
            IGotoPDFBookmark(item.item);
        });
        step("search", () -> ISearchStart("left5", 0, 0, 0, 0));
        step("search back", () -> ISearchStart("left3", 0, 0, 1, 0));
        System.out.println("found " + searchMode);
        step("first", () -> IMovePage(FIRST_PAGE, 0));
        step("link", () -> touch(100, 60, DOWN, UP));
        step("note", () -> touch(420, 1133, DOWN, UP));
        int noted = TouchSession.hashOf(screen);
        step("no annotations", () -> IAnnotationShow(false));
        System.out.println("hidden: " + (noted != TouchSession.hashOf(screen)));
        step("annotations", () -> IAnnotationShow(true));
        step("select", () -> {
            touch(90, 320, DOWN, LONG_PRESS, UP);
            touch(125, 335, DOWN);
            touch(700, 335, MOVE, UP);
            IEditDocument(COPY, 0, null);
        });
        step("thumbnail", () -> IGetPageThumbnail(2, 100, 150, 0));
        step("pinch", () -> {
            ISetZoom(0, 300, 0, 0, 0, 0, STEP, 0, 1, 100, 100);
            ISetZoom(0, 300, 0, 0, 0, 0, END, 0, 1, 100, 100);
        });
        printWidth();
        step("fit", () -> ISetViewMode(FIT_PAGE));
        step("two fingers", () -> {
            ISetZoom(0, 0, 300, 500, 500, 500, STEP, 0, 0, 0, 0);
            ISetZoom(0, 0, 250, 500, 550, 500, STEP, 0, 0, 0, 0);
            ISetZoom(0, 0, 0, 0, 0, 0, END, 0, 0, 0, 0);
        });
        printZoom();
        step("fit", () -> ISetViewMode(FIT_PAGE));
        step("reflow", () -> ISetViewMode(REFLOW));
        printWidth();
        printZoom();
        step("pages", () -> ISetViewMode(REFLOW));
        step("annotation", () -> IGotoAnnotation(2, 5, 2, 0, 0, 0, 0, 0));
        step("one at a time", () -> IChangeDisplay(ONE_PAGE_AT_A_TIME));
        step("fling", () -> IFlick(0, 2000));
    }

    /** The view is left where two pages meet, with the lower one the current page. */
    private void comeBack(Path file) {
        step("open", () -> open(file));
        IBookMarkOnOff(1);
        step("zoom", () -> {
            IMovePage(TO_PAGE, 3);
            ISetZoom(0, 300, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        });
        step("scroll", () -> IScroll(SCROLL_BY, 0, -90, 1000, 0));
        String place = place();
        IClose();
        step("open again", () -> open(file));
        System.out.println("same place: " + place.equals(place()));
        ISaveBookMark();
        step("first", () -> IMovePage(FIRST_PAGE, 0));
        step("bookmark", this::IApplyBookMark);
        System.out.println("same place: " + place.equals(place()));
        for (boolean all : new boolean[] {false, true}) {
            IMovePage(TO_PAGE, 2);
            settle();
            ISaveBookMark();
            IMovePage(FIRST_PAGE, 0);
            settle();
            step("bookmark", this::IApplyBookMark);
            IMovePage(FIRST_PAGE, 0);
            settle();
            if (all) IRemoveAllBookMark();
            else IRemoveBookMark(file.toAbsolutePath().toString());
            step("no bookmark", this::IApplyBookMark);
            step("page 4", () -> IMovePage(TO_PAGE, 4));
        }
    }

    private void print() {
        step("print", () -> ISetPrintEx(PAPER, 2, 2, "", PIXELS, 0, "", "", 0, 0, PIXELS));
        System.out.println("red from " + firstRed(picture) + " on " + picture.getWidth() + " x " + picture.getHeight());
    }

    private void export() {
        String folder = Path.of("").toAbsolutePath() + "/";
        for (String kind : new String[] {"docx", "tvk", "pptx"}) {
            INewDocument(folder + "new." + kind, WIDTH, HEIGHT, 0, 0, 1, 0, folder, folder);
            settle();
            if (kind.equals("pptx")) ISlideAddMove(DUPLICATE_SLIDE, 1, 0);
            else IInsertString("a line\n".repeat(kind.equals("tvk") ? 1 : 70), 1, 0, 0);
            settle();
            if (kind.equals("tvk")) ITavloPageDuplicate(2, 1);
            settle();
            ISaveDocument(folder + kind + ".pdf");
            settle();
        }
        ITavloExportPDF(folder + "chosen.pdf", 1, new int[] {2});
        settle();
    }

    /** The preview has an engine of its own, in place of the app's. */
    private void preview(Path file) {
        IFinalize();
        for (int page : new int[] {1, 6}) {
            ISetPreview(200, 300, 0, file.toAbsolutePath().toString(), page, 0);
            while (previewRuns) ISetPreviewTimerCB();
            System.out.println("preview: red from " + firstRed(picture) + " on " + picture.getWidth() + " x " + picture.getHeight());
        }
    }

    /** To the nearest ten pixels. */
    private static String firstRed(Bitmap bitmap) {
        for (int y = 0; y < bitmap.getHeight(); ++y) {
            for (int x = 0; x < bitmap.getWidth(); ++x) {
                if (bitmap.getPixel(x, y) == 0xFFFF0000) return (x + 5) / 10 * 10 + ", " + (y + 5) / 10 * 10;
            }
        }
        return "nowhere";
    }

    private String place() {
        KX.SCROLLINFO_EDITOR info = new KX.SCROLLINFO_EDITOR();
        IGetScrollInfo_Editor(info);
        return info.nCurPosX + " " + info.nCurPosY + " " + info.nWidth;
    }

    private void printZoom() {
        KX.CONFIG_INFO config = new KX.CONFIG_INFO();
        IGetConfig(config);
        System.out.println("zoom " + config.nZoomRatio + " of " + config.nMinZoom + " to " + config.nMaxZoom);
    }

    private void step(String name, Runnable action) {
        action.run();
        while (timerRuns) ITimer();
        System.out.println(name + ": page " + page);
    }

    private void touch(int x, int y, int... kinds) {
        for (int kind : kinds) IHIDAction(kind, x, y, 0);
    }

    private void printWidth() {
        KX.SCROLLINFO_EDITOR info = new KX.SCROLLINFO_EDITOR();
        IGetScrollInfo_Editor(info);
        System.out.println("width " + info.nWidth);
    }

    @Override
    public void OnSearchMode(int mode, int page, int pageCount, int replaced) { searchMode = mode; }
    @Override
    public void OnSetAnnotation(int list, int page, int index, int kind, float left, float top, float right,
            float bottom, String text) {
        if (page != 0) System.out.println(list + ": " + text + " on page " + page);
    }
    @Override
    public void OnUpdateAnnotation(int command, int page, int index, int kind, String text, float left, float top,
            float right, float bottom) {
        System.out.println("then " + text + " on page " + page);
    }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved: " + result); }
    @Override
    public void OnPreviewTimerStart() { previewRuns = true; }
    @Override
    public void OnPreviewTimerStop() { previewRuns = false; }
    @Override
    public Bitmap OnGetPreviewBitmap(int width, int height) { return OnGetPrintBitmap(width, height); }
    @Override
    public Bitmap OnGetPrintBitmap(int width, int height) { return picture = Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565); }
    @Override
    public void OnPDFHyperLink(String link) { System.out.println(link); }
    @Override
    public void OnEditCopyCut(int documentKind, int kind, String text, String data) { System.out.println(text); }

    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        System.out.println(width + " x " + height);
        return Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
    }
}
