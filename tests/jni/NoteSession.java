import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import host.Phone;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.stream.Stream;

/** Writes, saves, covers and locks a note as a user would, through the natives alone, and prints what comes of it. */
public class NoteSession extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2;
    private static final int FRAME = 0, PAGE_BACKGROUND = 1, PAGE_FOREGROUND = 2;
    private static final int VIDEO = 7, SIGNATURE = 20, ELLIPSE = 7, TO_PAGE = 6, BY_NAME = 3, KEEPS_POSITION = 1;
    private static final int COVER = 1, CAPTURE = 2, THUMBNAIL = 4;
    private static final String NOTE = Path.of("diary.tvk").toAbsolutePath().toString();
    private static final String TEMP = Path.of("temp").toAbsolutePath() + "/";
    private static final String PASSWORD = "s\u00e9s\"ame<";

    private Bitmap picture;
    private boolean channelRuns;
    private int signatureBox;

    private NoteSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has photo.jpg, sign.png and book.pdf. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        Files.createDirectory(Path.of(TEMP));
        try (NoteSession phone = new NoteSession()) {
            phone.run();
        }
    }

    private void run() throws IOException {
        stop();
        start();
        write();
        List<Integer> written = pages();
        describe();
        save();
        Files.delete(Path.of("voice.3gp"));
        reopen(() -> openNote(NOTE));
        System.out.println("same pixels: " + written.equals(pages()));
        describe();
        returnToBookclip();

        stop();
        changeImages();
        lock();
        start();
        reopen(() -> openNote(NOTE));
        reopen(() -> open(Path.of(NOTE), "sesame"));
        reopen(() -> open(Path.of(NOTE), PASSWORD));
        System.out.println("same pixels: " + written.equals(pages()));
        ISetPageTagString("locked", 2);
        save();
        stop();
        System.out.println("unlock: " + ISetTVKUnlock(NOTE, "sesame") + " " + ISetTVKUnlock(NOTE, PASSWORD));
        printProperties(NOTE);
        readImages(NOTE, COVER | CAPTURE);
        try (Stream<Path> files = Files.walk(Path.of(TEMP))) {
            System.out.println("left behind: " + files.filter(Files::isRegularFile).map(Path::getFileName).toList());
        }
        preview();
        importPdf();
    }

    // ---- The open note

    private void write() throws IOException {
        step(() -> INewDocument(NOTE, WIDTH, HEIGHT, 0, 0, 1, 0, TEMP, TEMP));
        step(() -> IInsertString("Dear diary,\nto-day \uD55C\uAE00", 1, 0, 0));
        step(() -> ICreateTable(2, 3, 0xFFCC00, 1));
        step(() -> IInsertString("in a cell", 1, 0, 0));
        step(() -> insertImage("photo.jpg", FRAME, 0, 200, 500));
        ISetObjectValueString("place", "at home & <away>");
        step(() -> insertImage("photo.jpg", FRAME, VIDEO, 600, 500));
        step(() -> IInsertShapeEx(ELLIPSE, 0, 0, 3));
        step(() -> IInsertTextBox(100, 300));
        step(() -> IInsertString("Signed:", 1, 0, 0));
        ISetTavloObjType(SIGNATURE);
        step(this::IReleaseObject);
        KX.TAVLO_OBJECT_TYPE_ID box = new KX.TAVLO_OBJECT_TYPE_ID();
        IGetObjectTypeOfPtExt(120, 310, box);
        signatureBox = box.ObjID;
        step(() -> ISignatureImageInsert(file("sign.png"), null, 0, 0, true, FRAME, signatureBox));
        step(() -> {
            ISetPenMode(1);
            IHIDAction(DOWN, 300, 900, 0);
            for (int i = 1; i < 30; ++i) IHIDAction(MOVE, 300 + 10 * i, 900 + i * i % 70, 0);
            IHIDAction(UP, 600, 900, 0);
            ISetPenMode(0);
        });

        step(() -> ITavloPageDuplicate(2, 1));
        step(() -> ITavloPageInsert(2));
        step(() -> insertImage("photo.jpg", PAGE_BACKGROUND, 0, 0, 0));
        step(() -> insertImage("sign.png", PAGE_FOREGROUND, 0, 0, 0));
        ISetPageTagString("home, sweet", 1);
        ISetPageTagString("work", 1);
        ISetTavloFavorite(true, 2);
        ITavloSetPageName(3, "\uB05D");
        Files.writeString(Path.of("voice.3gp"), "a recording");
        ISetRecordDataPath(file("voice.3gp"), 3);
        ISetTavloRevision("r7");
        ITavloSetToolbarMode(2);
        ITavloSetCoverInfo(12, file("photo.jpg"));
    }

    private void insertImage(String name, int target, int type, int x, int y) {
        IImageInsert(file(name), null, 0, 0, false, target, type, 0, false, "/films/cat.mp4", -1, x > 0, x, y);
    }

    private void describe() {
        System.out.println(IPreGetTotalPageCount() + " pages; tags " + IGetPageTagString(0, 1) + "|"
                + IGetPageTagString(1, 1) + "; favourite " + IPreIsFavoritePage(2) + "; named "
                + ITavloGetPageNumberByName("\uB05D") + "; " + IGetTavloRevision() + "; toolbar "
                + ITavloGetToolbarMode());
        System.out.println("recording " + Path.of(IGetRecordDataPath(3, 0)).getFileName() + "; video "
                + IPreGetVideoPath(1, 0) + "; signature " + ICheckSignatureImage(signatureBox) + " "
                + ITavloGetObjectTextOfID(signatureBox, false) + "; overlay " + (IGetForegroundImage(3) != null));
        step(() -> ITavloSearchObject("place", 0, BY_NAME));
    }

    private void returnToBookclip() {
        KX.BOOK_CLIP clip = new KX.BOOK_CLIP();
        clip.szClipName = "the end";
        clip.szFilePath = file("clips.dat");
        step(() -> IMovePage(TO_PAGE, 3));
        System.out.println("bookclip: " + ISetBookClip(clip));
        reopen(() -> openNote(NOTE));
        System.out.println("last position: page " + page);
        step(() -> IMovePage(TO_PAGE, 1));
        step(() -> IApplyBookClip(clip));
        System.out.println(IGetBookClipCount(clip) + " bookclip: page " + page);
    }

    private List<Integer> pages() {
        List<Integer> hashes = new ArrayList<>();
        for (int number = 1; number <= IPreGetTotalPageCount(); ++number) {
            picture = null;
            IGetPageThumbnail(number, 2 * WIDTH, 2 * HEIGHT, 0);  // so that no picture of the screen is used again
            settle();
            hashes.add(hashOfPicture());
        }
        return hashes;
    }

    private int hashOfPicture() {
        int width = picture.getWidth(), height = picture.getHeight();
        int[] pixels = new int[width * height];
        picture.getPixels(pixels, 0, width, 0, 0, width, height);
        return Arrays.hashCode(pixels);
    }

    private void save() { step(() -> ISaveDocument(NOTE)); }

    private void openNote(String path) {
        loadError = 0;
        IOpen(path, WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, TEMP, TEMP, 0, 0, 0, null, null, null);
    }

    private void reopen(Runnable opening) {
        step(this::IClose);
        step(opening);
        System.out.println("open: " + loadError);
    }

    // ---- The closed note

    private void changeImages() {
        printProperties(NOTE);
        readImages(NOTE, COVER | CAPTURE | THUMBNAIL);
        for (int image : new int[] {COVER, CAPTURE, THUMBNAIL}) {
            ISetTVKImageEx(image, NOTE, file("sign.png"), 2);
            while (channelRuns) ISetTVKImageTimerCB();
        }
        readImages(NOTE, COVER | CAPTURE | THUMBNAIL);
    }

    private void lock() {
        System.out.println("lock: " + ISetTVKLock(NOTE, "", "first") + " " + ISetTVKLock(NOTE, "first", PASSWORD)
                + "; check: " + ICheckTVKLock(NOTE, "first") + " " + ICheckTVKLock(NOTE, PASSWORD));
        printProperties(NOTE);
    }

    private void preview() {
        int first = previewOf(1);
        System.out.println("preview: " + (first == previewOf(0)) + ", of another page: " + (first != previewOf(3)));
    }

    private int previewOf(int page) {
        picture = null;
        ISetPreview(100, 150, 0, NOTE, page, 0);
        while (channelRuns) ISetPreviewTimerCB();
        return hashOfPicture();
    }

    private void importPdf() {
        String note = file("book.tvk");
        ITavloImportPDF(WIDTH, HEIGHT, file("book.pdf"), note, file("sign.png"), 5, 9, TEMP);
        while (channelRuns) ISetPreviewTimerCB();
        printProperties(note);
        readImages(note, COVER | THUMBNAIL);
        start();
        reopen(() -> openNote(note));
        System.out.println(pages().stream().distinct().count() + " different pages");
    }

    private void readImages(String note, int images) {
        System.out.print("images:");
        IGetTVKImageEx(images, note);
        while (channelRuns) ISetTVKImageTimerCB();
        System.out.println();
    }

    private void printProperties(String note) {
        KX.TAVLO_PROPERTY it = new KX.TAVLO_PROPERTY();
        System.out.println("properties: " + IGetTVKProperty(note, it) + " "
                + List.of(it.bLock, it.bTag, it.bFavorite, it.bRecord, it.nCoverIndex, it.nTemplateInfo, it.nTotalPages));
    }

    // ---- The engine

    private static String file(String name) { return Path.of(name).toAbsolutePath().toString(); }

    private void step(Runnable action) {
        action.run();
        settle();
    }

    private void stop() {
        step(this::IClose);
        IFinalize();
    }

    private void start() {
        IInitSystemFont();
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, KEEPS_POSITION, 0, 0, 96);
    }

    private Bitmap newPicture(int width, int height) { return picture = Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565); }

    @Override
    public void OnTavloImportPDF(int kind, int current, int total, int value) {
        if (current > 0 && current == total) System.out.println("imported: " + current);
    }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved: " + result); }
    @Override
    public void OnTavloObjectNameSearch(int[] pages, int[] objects, int[] indexes) {
        KX.TAVLO_VALUEDATA value = new KX.TAVLO_VALUEDATA();
        IGetObjectDataOfID(pages[0], objects[0], "place", value);
        System.out.println("place on " + Arrays.toString(pages) + ": " + value.stringValue);
    }
    @Override
    public void OnDrawTVKImageBitmap(int number, int image) {
        System.out.print(" " + image + "/" + number + " " + picture.getWidth() + "x" + picture.getHeight());
    }
    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) { return newPicture(width, height); }
    @Override
    public Bitmap OnTavloGetTVKImageBitmap(int width, int height) { return newPicture(width, height); }
    @Override
    public Bitmap OnGetPreviewBitmap(int width, int height) { return newPicture(width, height); }
    @Override
    public void OnTVKImageTimerStart() { channelRuns = true; }
    @Override
    public void OnTVKImageTimerStop() { channelRuns = false; }
    @Override
    public void OnPreviewTimerStart() { channelRuns = true; }
    @Override
    public void OnPreviewTimerStop() { channelRuns = false; }
}
