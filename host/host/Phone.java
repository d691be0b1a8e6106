package host;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KxCodeConversion;
import com.zephalind.kxengine.KxImageUtil;
import com.zephalind.kxengine.KxNative;
import java.io.File;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Comparator;
import java.util.List;
import java.util.function.BooleanSupplier;
import java.util.stream.Stream;

/**
 * The app's side of the engine, without a screen: it keeps what the engine tells it, and lets the engine work while
 * the engine wants its timer. Everything happens on one thread.
 */
public class Phone extends KxNative implements AutoCloseable {
    public static final int WIDTH = 800, HEIGHT = 1200;
    public static final int OUT_OF_MEMORY = -1;
    protected static final int DPI = 96;
    private static final int ENGLISH = 0;  // the locale of the texts that the engine adds itself
    private static final int HEAP_MIB = 1024;
    private static final int MOST_TICKS = 1_000_000;  // a tick of real work takes about 20 ms

    /**
     * The engine takes 30 font files; the first shows what has no font of its own. These are installed by the run
     * script, so that pages look the same everywhere: the metric twins of Arial, Times New Roman, Courier New, Calibri
     * and Cambria in four styles each, then the other scripts and the symbols.
     */
    private static final String FONT_FOLDER = "/usr/share/";
    private static final String[] FONT_FAMILIES = {"liberation2/LiberationSans", "liberation2/LiberationSerif",
            "liberation2/LiberationMono", "crosextra/Carlito", "crosextra/Caladea"};
    private static final String[] FONT_STYLES = {"Regular", "Bold", "Italic", "BoldItalic"};
    private static final String[] FONT_FILES = {"fonts-droid-fallback/truetype/DroidSansFallback.ttf",
            "fonts/truetype/droid/DroidSansFallbackFull.ttf", "fonts/truetype/dejavu/DejaVuSans.ttf",
            "fonts/truetype/dejavu/DejaVuSans-Bold.ttf", "fonts/truetype/tlwg/Loma.ttf",
            "fonts/opentype/urw-base35/StandardSymbolsPS.otf", "fonts/opentype/urw-base35/D050000L.otf",
            "fonts/opentype/urw-base35/NimbusSansNarrow-Regular.otf", "fonts/opentype/urw-base35/P052-Roman.otf",
            "fonts/opentype/urw-base35/C059-Roman.otf"};

    protected boolean timerRuns;
    protected int initResult;
    protected int loadError;
    protected boolean firstPageLoaded, allPagesLoaded, drawn;
    protected int page, pageCount;
    protected Bitmap screen;

    private final Path folder;

    public Phone() throws IOException {
        IBeginNative(new KxCodeConversion(), new KxImageUtil());
        ISetHeapSize(HEAP_MIB);
        IInitSystemFont();
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);
        if (initResult != 1) throw new IllegalStateException("The engine did not start: " + initResult);
        folder = Files.createTempDirectory("kxhost");
    }

    public void open(Path file) {
        forgetDocument();
        String own = folder + "/";
        IOpen(file.toAbsolutePath().toString(), WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, 0, ENGLISH, 0, own, own, 0, 0, 0, null,
                null, null);
    }

    /** Opens a file that the engine has asked the password for. */
    public void open(Path file, String password) {
        forgetDocument();
        IOpenEx(file.toAbsolutePath().toString(), password);
    }

    private void forgetDocument() {
        firstPageLoaded = allPagesLoaded = drawn = false;
        loadError = page = pageCount = 0;
    }

    /** Lets the engine work until the condition holds. False when it rests before that, or gets nowhere. */
    public boolean workUntil(BooleanSupplier condition) {
        for (int ticks = 0; !condition.getAsBoolean(); ++ticks) {
            if (!timerRuns || ticks == MOST_TICKS) return false;
            ITimer();
        }
        return true;
    }

    /** Lets the engine work until it rests. */
    public void settle() { workUntil(() -> false); }

    /** Ends the engine, and removes everything that it and this object have put into the temporary folder. */
    @Override
    public void close() throws IOException {
        IFinalize();
        try (Stream<Path> files = Files.walk(folder)) {
            files.sorted(Comparator.reverseOrder()).map(Path::toFile).forEach(File::delete);
        }
    }

    // ---- What the engine tells

    @Override
    public void OnInitComplete(int result) { initResult = result; }
    @Override
    public void OnTimerStart() { timerRuns = true; }
    @Override
    public void OnTimerStop() { timerRuns = false; }
    @Override
    public void OnLoadComplete() { firstPageLoaded = true; }
    @Override
    public void OnTotalLoadComplete() { allPagesLoaded = true; }
    @Override
    public void OnLoadFail(int error) { loadError = error; }
    @Override
    public void OnTerminate() { loadError = OUT_OF_MEMORY; }

    @Override
    public void OnPageMove(int page, int pageCount, int status) {
        this.page = page;
        this.pageCount = pageCount;
    }

    // ---- What the engine asks

    @Override
    public String[] GetFontFileList() {
        List<String> files = new ArrayList<>();
        for (String family : FONT_FAMILIES) {
            for (String style : FONT_STYLES) files.add(FONT_FOLDER + "fonts/truetype/" + family + "-" + style + ".ttf");
        }
        for (String file : FONT_FILES) files.add(FONT_FOLDER + file);
        return files.toArray(new String[0]);
    }

    @Override
    public Bitmap GetBitmap(int width, int height) {
        if (screen == null || screen.getWidth() != width || screen.getHeight() != height) {
            screen = Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
        }
        return screen;
    }

    @Override
    public void OnDrawBitmap(int event, int option, int editorMode) { drawn = true; }
}
