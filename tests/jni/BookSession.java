import android.graphics.Bitmap;
import host.Phone;
import host.Png;
import java.io.IOException;
import java.nio.file.Path;
import java.util.Arrays;

/** Looks through a workbook as a user would, through the natives alone, and keeps the pictures that it gets. */
public class BookSession extends Phone {
    private static final int SCROLL_BY = 6, FIRST_PAGE = 0, NEXT_PAGE = 3;
    private static final int A4_AT_100_DPI = 2, AS_PIXELS = 1;
    private static final int NAME_SIZE_AND_BOLD = 0x26, BOLD = 0x400, WHITE = 0xFFFFFFFF;

    private Bitmap picture;
    private int pictureCount;
    private String nameBox;
    private boolean previewRuns;

    private BookSession() throws IOException {}

    /** Takes the folder of the engine's library, the file, its password, and a word that is in it. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (BookSession phone = new BookSession()) {
            phone.unlock(Path.of(arguments[1]), arguments[2]);
            phone.move();
            phone.search(arguments[3]);
            phone.askForPictures();
            phone.preview(arguments[1]);
        }
    }

    private void unlock(Path file, String password) {
        open(file);
        settle();
        for (String attempt : new String[] {"wrong", password}) {
            if (loadError == 0) break;
            System.out.println("refused " + loadError);
            open(file, attempt);
            settle();
        }
        System.out.println("sheets " + Arrays.toString(IGetSheetNameList()));
    }

    private void move() {
        int[] atStart = step("open", () -> {});
        step("scroll", () -> IScroll(SCROLL_BY, 0, 100, 300, 0));
        step("zoom", () -> ISetZoom(0, 150, 0, 0, 0, 0, 0, 0, 0, 0, 0));
        step("fling", () -> IFlick(0, 2000));
        int[] before = step("unzoom", () -> ISetZoom(0, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0));
        step("next", () -> IMovePage(NEXT_PAGE, 0));
        System.out.println("keeps its place " + Arrays.equals(before, step("first", () -> IMovePage(FIRST_PAGE, 0))));
        int[] back = step("back", () -> IScroll(SCROLL_BY, 0, -30000, -30000, 0));
        System.out.println("as at the start " + Arrays.equals(atStart, back));
    }

    private void search(String word) {
        step("search", () -> ISheetFindReplace(word, "", 0));
        System.out.println("found in " + nameBox);
    }

    private void askForPictures() {
        step("print", () -> ISetPrint(A4_AT_100_DPI, 1, 1, "", AS_PIXELS));
        step("font", () -> ISetFontPreview("Courier New", 20, NAME_SIZE_AND_BOLD, BOLD, 0, WHITE, 300, 80, 100));
    }

    private void preview(String file) {
        IFinalize();
        ISetPreview(300, 400, 0, file, 1, 0);
        while (previewRuns) ISetPreviewTimerCB();
    }

    /** Answers the pixels on the screen. */
    private int[] step(String name, Runnable action) {
        int[] before = pixelsOf(screen);
        action.run();
        settle();
        int[] after = pixelsOf(screen);
        if (!Arrays.equals(before, after)) keep(name + " changes the screen", screen);
        return after;
    }

    private static int[] pixelsOf(Bitmap bitmap) {
        int width = bitmap.getWidth(), height = bitmap.getHeight();
        int[] pixels = new int[width * height];
        bitmap.getPixels(pixels, 0, width, 0, 0, width, height);
        return pixels;
    }

    private void keep(String what, Bitmap bitmap) {
        boolean isBlank = Arrays.stream(pixelsOf(bitmap)).distinct().count() < 2;
        System.out.println(what + (isBlank ? ": blank" : ""));
        try {
            Png.write(bitmap, Path.of(String.format("%02d.png", ++pictureCount)));
        } catch (Exception error) {
            throw new IllegalStateException(error);
        }
    }

    private Bitmap newPicture(int width, int height) { return picture = Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565); }

    // ---- What the engine tells and asks

    @Override
    public String OnGetResStringID(int id) { return "Sample"; }
    @Override
    public void OnSetNameBoxText(String text) { nameBox = text; }
    @Override
    public Bitmap OnGetPrintBitmap(int width, int height) { return newPicture(width, height); }
    @Override
    public void OnDrawPrintBitmap(int page) { keep("printed " + page, picture); }
    @Override
    public void OnPreviewTimerStart() { previewRuns = true; }
    @Override
    public void OnPreviewTimerStop() { previewRuns = false; }
    @Override
    public Bitmap OnGetPreviewBitmap(int width, int height) { return newPicture(width, height); }
    @Override
    public void OnDrawPreviewBitmap() { keep("thumbnail", picture); }
    @Override
    public Bitmap OnGetFontPreviewBitmap(int number, int width, int height) { return newPicture(width, height); }
    @Override
    public void OnDrawFontPreviewBitmap(int number) { keep("font preview", picture); }
}
