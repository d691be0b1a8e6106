import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import host.Phone;
import java.io.IOException;
import java.nio.file.Path;

/** Reads a PDF as a user would, through the natives alone, and prints what comes of each step. */
public class PdfSession extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2, LONG_PRESS = 3;
    private static final int NEXT_PAGE = 3, FIRST_PAGE = 0, SCROLL_BY = 6, COPY = 1;
    private static final int REFLOW = 0, FIT_PAGE = 4, STEP = 1, END = 2;

    private int searchMode;

    private PdfSession() throws IOException {}

    /** Takes the folder of the engine's library and the file. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (PdfSession phone = new PdfSession()) {
            phone.read(Path.of(arguments[1]));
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
        step("reflow", () -> ISetViewMode(REFLOW));
        printWidth();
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
    public void OnPDFHyperLink(String link) { System.out.println(link); }
    @Override
    public void OnEditCopyCut(int documentKind, int kind, String text, String data) { System.out.println(text); }

    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        System.out.println(width + " x " + height);
        return new Bitmap(width, height, Bitmap.RGB_565);
    }
}
