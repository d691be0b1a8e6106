package host;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KxCodeConversion;
import com.zephalind.kxengine.KxImageUtil;
import com.zephalind.kxengine.KxNative;
import java.io.File;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.Comparator;
import java.util.List;
import java.util.Objects;
import java.util.function.BooleanSupplier;
import java.util.stream.Stream;

/**
 * The app's side of the engine, without a screen: it keeps what the engine tells it, and lets the engine work while
 * the engine wants its timer. Everything happens on one thread.
 */
public class Phone extends KxNative implements AutoCloseable {
    public static final int WIDTH = 800, HEIGHT = 1200;
    private static final int HEAP_MIB = 256, DPI = 96;
    private static final int MOST_TICKS = 1_000_000;  // a tick of real work takes about 20 ms
    private static final Comparator<String> BY_RANK =
            Comparator.comparing((String path) -> !path.contains("LiberationSans")).thenComparing(path -> path);
    private static final List<String> FONTS = List.of("/usr/share/fonts/truetype/liberation2",
            "/usr/share/fonts/truetype/crosextra", "/usr/share/fonts/truetype/droid",
            "/usr/share/fonts-droid-fallback/truetype", "/usr/share/fonts/truetype/dejavu",
            "/usr/share/fonts/truetype/tlwg");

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
        IOpen(file.toAbsolutePath().toString(), WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, own, own, 0, 0, 0, null,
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
    public void OnPageMove(int page, int pageCount, int status) {
        this.page = page;
        this.pageCount = pageCount;
    }

    // ---- What the engine asks

    /**
     * The fonts that the run script installs, so that pages look the same everywhere. The first shows what has no font
     * of its own.
     */
    @Override
    public String[] GetFontFileList() {
        return FONTS.stream().map(folder -> new File(folder).listFiles())
                .filter(Objects::nonNull).flatMap(Arrays::stream).map(File::getPath)
                .filter(path -> path.endsWith(".ttf")).sorted(BY_RANK).toArray(String[]::new);
    }

    @Override
    public Bitmap GetBitmap(int width, int height) {
        screen = new Bitmap(width, height, Bitmap.RGB_565);
        return screen;
    }

    @Override
    public void OnDrawBitmap(int event, int option, int editorMode) { drawn = true; }
}
