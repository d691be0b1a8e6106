import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;

/** Reads slides and pictures as the viewer app does: zooms, turns, searches, follows links, and keeps marks. */
public class ViewSession extends TouchSession {
    private static final int TITLE_SLIDE = 2, VIEW = 1, RIGHT = 1, TO = 0, IN = 1, OUT = 0;
    private static final int AROUND_CURRENT = 3, SHOW_MAP = 0, NEXT = 1, WHOLE_PAGE = 4;
    private static final int WORD_X = 300, LINK_X = 600, LINK_Y = 550;
    private static final int TEXT_X = 150, TEXT_LINK_X = 270, TEXT_Y = 125;

    private final Probe probe = new Probe();
    private Runnable whileDrawing;  // what the app does once, when it is asked for a bitmap

    private ViewSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has letter.txt. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (ViewSession session = new ViewSession()) {
            session.makeTalk();
            session.lookAround();
            session.findWords();
            session.turnScreen();
            session.readText();
            session.askForPictures();
            session.keepMarks();
            session.suspend();
        }
    }

    private void makeTalk() throws Exception {
        KX.PROPERTIES properties = new KX.PROPERTIES();
        IGetProperties(properties);
        properties.dwBgColor = 0xFF336699;
        ISetProperties(properties);
        IGetProperties(properties);
        System.out.println("around the page: " + Integer.toHexString(properties.dwBgColor));
        step("new", () -> create("new.pptx", TITLE_SLIDE));
        for (int kind : new int[] {DOWN, UP, DOUBLE_TAP}) touch(kind, 400, 545);
        type("Talk about words, ");
        IHyperlinkEditor("a link", "http://example.org");
        whileDrawing = () -> IPivotScreen(1, HEIGHT, WIDTH);
        step("turned while it is drawn", this::IReDraw);
        System.out.println("screen: " + screen.getWidth() + " x " + screen.getHeight());
        IPivotScreen(0, WIDTH, HEIGHT);
        ISaveDocument(FOLDER + "talk.pptx");
        settle();
        whileDrawing = () -> {
            IClose();
            open(Path.of("letter.txt"));
        };
        step("closed while it is drawn", this::IReDraw);
        System.out.println("the next one is open: " + allPagesLoaded);
        reopen("talk.pptx");
        System.out.println("loaded: " + firstPageLoaded + " " + allPagesLoaded);
        step("view", () -> IChangeViewMode(VIEW, 0, 0, 0));
    }

    private void lookAround() throws Exception {
        step("closer", () -> IZoomInOut(IN, 0));
        KX.SCREEN_INFO place = new KX.SCREEN_INFO();
        IGetScreenPos(place);
        System.out.println("place: " + probe.describe(place));
        step("farther", () -> IZoomInOut(OUT, 0));
        step("turned", () -> IRotatePage(RIGHT, 0));
        step("turned back", () -> IRotatePage(TO, 0));
        ISetPageMap(SHOW_MAP, 1, 10, 10, 100, 100);
        KX.PROPERTIES properties = new KX.PROPERTIES();
        IGetProperties(properties);
        System.out.println("map beside the page: " + properties.pagemapProperties.bExternalPagemap);
    }

    private void findWords() throws Exception {
        step("word", () -> IFindWordStart(WORD_X, LINK_Y));
        step("next word", () -> IFindWordNext(NEXT));
        step("word after that", () -> IFindWordNextByPos(WORD_X, LINK_Y));
        step("no word", this::IFindWordStop);
        ISetViewMode(WHOLE_PAGE);
        settle();
        KX.HYPERLINK_INFO link = new KX.HYPERLINK_INFO();
        IGetHyperLinkInfoEx(LINK_X, LINK_Y, link);  // the first touch only marks it
        System.out.println(IGetHyperLinkInfoEx(LINK_X, LINK_Y, link) + " " + probe.describe(link));
        IHyperLink(0, LINK_X, LINK_Y);
        step("link", () -> IHyperLink(0, LINK_X, LINK_Y));
        IHyperLink(0, LINK_X, LINK_Y);
        IHyperLinkEnd();
        step("marked anew", () -> IHyperLink(0, LINK_X, LINK_Y));
    }

    /** A text that is only shown has its words and links too. */
    private void readText() throws Exception {
        create("text.docx", 0);
        type("Some words at our shop, ");
        IHyperlinkEditor("a link", "http://example.org");
        step("view", () -> ISetModeStatus(VIEW));
        step("search", () -> ISearchStart("our shop", 0, 0, 0, 0));
        step("search ends", this::ISearchStop);
        System.out.println("touched: " + IGetTouchString(TEXT_X, TEXT_Y));
        IHyperLink(0, TEXT_LINK_X, TEXT_Y);
        step("link", () -> IHyperLink(0, TEXT_LINK_X, TEXT_Y));
    }

    private void turnScreen() {
        step("on its side", () -> IPivotScreen(1, HEIGHT, WIDTH));
        System.out.println("screen: " + screen.getWidth() + " x " + screen.getHeight());
        step("upright", () -> IPivotScreen(0, WIDTH, HEIGHT));
        IPivotScreen(0, 1_000_000, 2);
        System.out.println("screen: " + screen.getWidth() + " x " + screen.getHeight());
    }

    private void askForPictures() throws Exception {
        step("thumbnail", () -> IThumbnail(AROUND_CURRENT, 1, 100, 150, 1));
        IThumbnail(0, 0, 0, 0, 0);
        step("print", () -> ISetPrint(1, 1, 1, FOLDER, 0));
        System.out.println("printed: " + Files.deleteIfExists(Path.of("printimg_0001.jpg")));
        step("cancelled", () -> {
            ISetPrint(1, 1, 1, FOLDER, 0);
            ICancel();
        });
        System.out.println("printed: " + Files.exists(Path.of("printimg_0001.jpg")));
        reopen("letter.txt");
        step("thumbnail", () -> IGetPageThumbnailIdle(1, 100, 150, 0));
    }

    private void keepMarks() {
        KX.BOOKMARK_LABEL label = new KX.BOOKMARK_LABEL();
        label.szLabel = "here";
        label.szFilePath = FOLDER + "letter.txt";
        ISetBookmarkLabel(label, 1);
        KX.BOOKMARK_LABEL kept = new KX.BOOKMARK_LABEL();
        IGetBookmarkLabel(0, kept);
        System.out.println("label: " + kept.szLabel + " " + Path.of(kept.szFilePath).getFileName());
        KX.BOOK_CLIP clip = new KX.BOOK_CLIP();
        clip.szClipName = "clip";
        clip.szFilePath = FOLDER + "clips.dat";
        ISetBookClip(clip);
        clip.szFilePath = FOLDER + "missing/clips.dat";
        System.out.println("clip in a missing folder: " + ISetBookClip(clip));
        clip.szFilePath = FOLDER + "clips.dat";
        clip.szClipName = "";
        IGetBookClipName(0, clip);
        System.out.println("clip: " + clip.szClipName);
        IDeleteBookClip(clip);
        System.out.println("clips: " + IGetBookClipCount(clip));
    }

    private void suspend() {
        IThreadSuspend(1);
        type("unheard");
        IThreadSuspend(0);
        settle();
        System.out.println("typed while suspended: " + IDocumentModified());
        IClose();
        step("print without a document", () -> ISetPrint(1, 1, 1, FOLDER, 0));
    }

    @Override
    public Bitmap GetBitmap(int width, int height) {
        Runnable action = whileDrawing;
        whileDrawing = null;
        if (action != null) action.run();
        return super.GetBitmap(width, height);
    }

    /** What stands in an empty placeholder. */
    @Override
    public String OnGetResStringID(int id) { return "Tap here"; }
    @Override
    public Bitmap GetThumbnailBitmap(int page, int width, int height) { return newPicture(width, height); }
    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) { return newPicture(width, height); }
}
