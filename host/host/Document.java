package host;

import android.graphics.Bitmap;
import android.graphics.Rect;
import java.io.BufferedReader;
import java.io.Console;
import java.io.IOException;
import java.io.InputStreamReader;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Locale;

/** One file, opened, shown and saved through the natives as the app would. */
class Document extends Phone {
    private static final int FIRST_PAGE = 0, NEXT_PAGE = 3, ONE_PAGE_AT_A_TIME = 0;
    private static final int ENDLESS_PAGE = 1_000_000;  // twips; a text file is one page of this height at least
    private static final int UNDO = 1, DUPLICATE_SLIDE = 0;
    private static final int SAVED = 1, SAVED_IN_PART = 16;
    private static final int DAMAGED_PRESENTATION = -2, UNKNOWN_KIND = -3, CANNOT_OPEN = -4, PASSWORD_NEEDED = -5;
    private static final int CANNOT_CREATE = -16, CANNOT_WRITE = -17, WRONG_PASSWORD = -22;

    private final Path file;
    private final Console console = System.console();
    private Integer saveResult;
    private Bitmap thumbnail;

    Document(Path file) throws IOException { this.file = file; }

    /** Reads the whole file. */
    void load() throws Refusal {
        open(file);
        waitUntilLoaded();
        if (loadError == PASSWORD_NEEDED) {
            String password = askForPassword();
            if (password != null) open(file, password);
            waitUntilLoaded();
        }
        if (loadError != 0) throw new Refusal(whyNotOpened());
        if (!drawn) throw new Refusal("The engine showed nothing of " + file + ".");
    }

    private void waitUntilLoaded() { workUntil(() -> loadError != 0 || (allPagesLoaded && drawn)); }

    private String askForPassword() {
        if (console != null) {
            char[] password = console.readPassword("Password for %s: ", file);
            return password == null ? null : new String(password);
        }
        try {
            return new BufferedReader(new InputStreamReader(System.in, StandardCharsets.UTF_8)).readLine();
        } catch (IOException e) {
            return null;
        }
    }

    private String whyNotOpened() {
        String reason = Inspector.lastReason();
        return switch (loadError) {
            case OUT_OF_MEMORY -> "There is not enough memory to open " + file + ".";
            case UNKNOWN_KIND -> "The engine does not know this kind of file: " + file + ".";
            case CANNOT_OPEN, DAMAGED_PRESENTATION -> Inspector.wasUnsupported() ? "The engine does not read " + file + ": " + reason + "."
                    : file + " is damaged" + (reason.isEmpty() ? "." : ": " + reason + ".");
            case PASSWORD_NEEDED -> file + " is protected with a password.";
            case WRONG_PASSWORD -> "This is not the password of " + file + ".";
            default -> "The engine cannot read " + file + " (error " + loadError + ").";
        };
    }

    /** Writes the first pages as PNG; answers how many. */
    int writePages(Path folder, int most) throws Refusal {
        int wanted = Math.min(most, pageCount), written = 0;
        if (file.toString().toLowerCase(Locale.ROOT).endsWith(".pdf")) IChangeDisplay(ONE_PAGE_AT_A_TIME);
        boolean asksForPages = hasTextPages();
        if (!asksForPages) settle();
        if (IGetCurrentSheetIndex() > 0) {  // a workbook opens where it was left
            IMovePage(FIRST_PAGE, 0);
            settle();
        }
        while (written == 0 || written < wanted) {
            Bitmap picture = asksForPages ? pictureOf(written + 1) : written == 0 || turnPage() ? screen : null;
            if (picture == null) break;
            Png.write(picture, folder.resolve(String.format("page-%04d.png", ++written)));
        }
        if (written < wanted) throw new Refusal("Only " + written + " of " + pageCount + " pages could be shown.");
        return written;
    }

    /** The editor scrolls from one such page into the next, so no screen shows one alone. */
    private boolean hasTextPages() {
        Rect page = new Rect();
        return ITavloGetPageSize(page) != 0 && page.bottom < ENDLESS_PAGE;
    }

    private Bitmap pictureOf(int page) {
        thumbnail = null;
        IGetPageThumbnail(page, HEIGHT, HEIGHT, 0);
        workUntil(() -> thumbnail != null);
        return thumbnail;
    }

    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        return thumbnail = width > 0 && height > 0 ? Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565) : null;
    }

    /** The first picture of a page may be a thumbnail that stands in for it, so the engine works until it rests. */
    private boolean turnPage() {
        drawn = false;
        IMovePage(NEXT_PAGE, 0);
        settle();
        return drawn;
    }

    void saveAs(Path target) throws Refusal {
        editAndUndo();
        ISaveDocument(target.toAbsolutePath().toString());
        workUntil(() -> saveResult != null);
        if (saveResult != null && saveResult == SAVED_IN_PART) {
            System.err.println(target.getFileName() + " lacks what could not be read, or has no room in its format.");
            return;
        }
        if (saveResult != null && saveResult == SAVED && Files.isRegularFile(target)) return;
        throw new Refusal(switch (saveResult == null ? 0 : saveResult) {
            case OUT_OF_MEMORY -> "There is not enough memory to save " + file + ".";
            case CANNOT_CREATE, CANNOT_WRITE -> target + " cannot be written.";
            default -> "The engine cannot save " + file + " as " + target.getFileName() + ".";
        });
    }

    /** Some writers only copy a file that nobody has changed. */
    private void editAndUndo() {
        IInsertString(" ", 1, 0, 1);
        if (!IDocumentModified()) ISlideAddMove(DUPLICATE_SLIDE, 1, 0);  // a presentation opens without a caret
        if (IDocumentModified()) IRedoUndo(UNDO);
    }

    @Override
    public void OnSaveDoc(int result) { saveResult = result; }

    @Override
    public void OnProgress(int kind, int percent) {
        if (console != null) System.err.print("\r" + percent + " %" + (percent < 100 ? "" : "\n"));
    }
}
