import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.io.UncheckedIOException;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;
import java.util.List;

/** Formats a text as a user would, and reads from the engine what the app's toolbars and dialogs show of it. */
public class FormatSession extends TouchSession {
    private static final int INSERT = 0, COMPOSE = 1, ERASE = 2, BACKWARD = 8;
    private static final int LEFT = 2, HOME = 4, END = 5, EXTEND = 0, UNDO = 1;
    private static final int CENTRE = 2, MORE = 0, LESS = 1, EXACT = 1, ITALIC_MASK = 0x40, ITALIC = 0x200;
    private static final int LEFT_MARGIN = 0x40, SPACE_BEFORE = 0x10, LANDSCAPE = 4, COLUMNS = 8;
    private static final int ADD = 0, SHOW_MEMOS = 0, STEP_TO_MEMO = 2, VIEW = 1, EDIT = 0, TO_PAGE = 6;

    private static final String FONT_FILE = FOLDER + "own.ttf";

    private final Probe probe = new Probe();
    private boolean hasDrawing;

    private FormatSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has memos.docx, a text with two comments. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (FormatSession session = new FormatSession()) {
            session.write();
            session.formatText();
            session.formatParagraphs();
            session.mark();
            session.formatNewText();
            session.setUpPages();
            session.changeView();
            session.readMemos();
            session.drawOnLastPage();
            session.bringFonts();
            session.runOutOfMemory();
        }
    }

    private void write() throws Exception {
        step("new", () -> create("new.docx", 0));
        System.out.println("editor " + IGetEditorMode() + ", status " + IGetEditStauts());
        type("One line. And the last");
        step("character", () -> ICharInsert(INSERT, 'y', 1));
        ICharInsert(INSERT, '\u314e', 1);
        step("composed", () -> ICharInsert(COMPOSE, '\ud558', 1));
        step("composing", () -> IInsertString("\u314e", 0, 0, 1));
        step("erased", () -> ICharInsert(ERASE, BACKWARD, 1));
        print("caret", new KX.CARET_POS());
        print("caret", new KX.CARET_INFO());
        print("changed", new KX.INVALID_DRAW_INFO());
        System.out.println("around it: " + IGetCaretBeforeString(4) + "|" + IGetCaretAfterString(4));
        ICaretMove(HOME, 0);
        System.out.println("at a start: " + IIsStartOfSentence_Editor());
        ICaretShow(0);
        System.out.print("caret: " + ITavloGetCaretStatus());
        ICaretShow(1);
        System.out.println(" " + ITavloGetCaretStatus() + ", modified: " + IDocumentModified());
        print("editor", new KX.XWP_OP_INFO());
        ICaretMark(EXTEND, 0);
        ICaretMove(END, 0);
        settle();
        short[] places = new short[8];
        System.out.println("marked: " + IGetSeparateMarkString_Editor() + " " + IGetTextMarkRectInfo(places, 8)
                + Arrays.toString(places));
    }

    private void formatText() throws Exception {
        step("italic", () -> ISetFontAttribute("", 0, ITALIC_MASK, ITALIC, 0, 0, 0, 0));
        step("undone", () -> IRedoUndo(UNDO));
        ISetFontAttribute("", 0, ITALIC_MASK, ITALIC, 0, 0, 0, 0);
        System.out.println("italic: " + IIsItalicAttr());
        print("font", new KX.FONT_INFO());
        ISetFormCopyPaste(0);
        step("style", () -> ISetFontStyle(1));
        System.out.println("style: " + IGetFontStyle());
        step("format pasted", () -> ISetFormCopyPaste(1));
        System.out.println("fonts: " + IGetUseFontCount() + Arrays.toString(IGetUseFontNames()) + " "
                + List.of(IGetSystemFontNames()).contains("Carlito") + " " + (IGetSystemFontCount() > 10));
    }

    private void formatParagraphs() throws Exception {
        step("centred", () -> IParagraphAlign(CENTRE));
        step("plain", () -> ISetParaAttribute(0, 0, 36, 0, 0, 0, 1, 150, 0, 0));
        step("margins", () -> ISetParaAttributeMask(LEFT_MARGIN | SPACE_BEFORE, 0, 0, 72, 0, 0, 0, 0, 0, 24, 0, 0, 0));
        ISetLineSpace(EXACT);
        print("paragraph", new KX.SET_PARAATT_INFO());
        IBulletNumbering(1, 2, 0);
        step("more", () -> IIndentation(MORE));
        step("less", () -> IIndentation(LESS));
        print("list", new KX.BULLET_TYPE());
        IBulletNumbering(0, 0, 0);
    }

    private void mark() throws Exception {
        ICaretMove(END, 0);
        type("\n");
        step("link", () -> IHyperlinkEditor("a link", "http://example.org"));
        ICaretMove(LEFT, 0);
        settle();
        print("link", new KX.HYPERLINK_INFO());
        System.out.println("a bookmark can be set: " + ICanInsertBookmark());
        step("bookmark", () -> IBookmarkEditor(ADD, "here"));
        System.out.println(IGetBookmarkCount_Editor() + " " + IGetBookmarkInfo_Editor(0) + Arrays.toString(IGetBookmarkInfo()));
    }

    /** What is chosen before there is a caret is for the text that is typed then. */
    private void formatNewText() throws Exception {
        create("styled.docx", 0);
        step("styled", () -> ISetFontStyle(1));
        type("heading");
        ISaveDocument(FOLDER + "styled.docx");
        settle();
        reopen("styled.docx");
        ICaretShow(1);
        System.out.println("its style: " + IGetFontStyle());

        create("list.docx", 0);
        IParagraphAlign(CENTRE);
        IBulletNumbering(1, 2, 0);
        ISetFontAttribute("", 0, ITALIC_MASK, ITALIC, 0, 0, 0, 0);
        type("item");
        System.out.println("italic: " + IIsItalicAttr());
        print("paragraph", new KX.SET_PARAATT_INFO());
        print("list", new KX.BULLET_TYPE());
        IHyperlinkEditor("a link", "someone@example.com");
        print("link", new KX.HYPERLINK_INFO());
    }

    private void setUpPages() throws Exception {
        step("paper", () -> ISetPaperInfo(LANDSCAPE | COLUMNS, 0, 0, 1, 2, 0, 0, 0, 0));
        System.out.println("columns: " + IGetColumn() + " " + IIsComplexColumn());
        print("paper", new KX.PAPER_INFO());
        step("margins", this::INoMarginView);
    }

    private void changeView() {
        step("web", this::ISetWebMode);
        System.out.println("web: " + IsWebMode());
        step("print", this::ISetPrintMode);
        step("view", () -> ISetModeStatus(VIEW));
        System.out.println("modified: " + IDocumentModified());
        step("edit", () -> ISetModeStatus(EDIT));
    }

    private void readMemos() {
        reopen("memos.docx");
        ICaretShow(1);
        step("aloud", () -> IGetTextToSpeachString(true));
        step("memos", () -> ISetMemoView(SHOW_MEMOS, 1, 0));
        System.out.println("memos: " + IIsShowMemoSetting());
        for (int i = 0; i < 2; ++i) step("memo", () -> ISetMemoView(STEP_TO_MEMO, 0, 0));
        step("kept aside", () -> ISaveDocumentTemp(FOLDER + "aside.docx"));
    }

    /** What lies on a page in the app's own layer is not the engine's to delete. */
    private void drawOnLastPage() {
        create("pages.docx", 0);
        for (boolean drawn : new boolean[] {true, false}) {
            hasDrawing = drawn;
            type("\n".repeat(60));
            ISelectAll();
            type("short");
            IMovePage(TO_PAGE, 1);
            settle();
            page = 1;
            IMovePage(TO_PAGE, 2);
            settle();
            System.out.println("last page: " + page);
        }
    }

    /** The app has fonts in files of its own, and some that it only holds in memory. */
    private void bringFonts() throws Exception {
        Files.write(Path.of(FONT_FILE), fontNamed("Folder"));
        for (boolean held : new boolean[] {true, false}) {
            settle();
            IFinalize();
            settle();
            if (held) IInitSystemFont();
            else IClearSystemFont();
            IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);
            create("fonts.docx", 0);
            List<String> names = List.of(IGetSystemFontNames());
            System.out.println("own fonts: " + names.contains("Folder Sans") + " " + names.contains("Memory Sans"));
        }
    }

    private void runOutOfMemory() {
        IFinalize();
        ISetHeapSize(1);
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);
        create("long.docx", 0);
        type("word ".repeat(200_000));
        System.out.println("without memory: " + loadError);
    }

    /** DejaVu Sans by another name, of six letters too. */
    private static byte[] fontNamed(String name) throws IOException {
        Path font = Path.of("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf");
        String bytes = new String(Files.readAllBytes(font), StandardCharsets.ISO_8859_1);
        return bytes.replace(wide("DejaVu"), wide(name)).getBytes(StandardCharsets.ISO_8859_1);
    }

    private static String wide(String text) {
        return new String(text.getBytes(StandardCharsets.UTF_16BE), StandardCharsets.ISO_8859_1);
    }

    @Override
    public boolean IsForegroundDrawing() { return hasDrawing; }
    @Override
    public String[] GetFontFileList() {
        String[] files = super.GetFontFileList();
        files[files.length - 1] = FONT_FILE;
        return files;
    }
    @Override
    public String[] GetCustomFontPaths() { return new String[] {"Memory"}; }
    @Override
    public byte[] GetCustomFontData(String path) {
        try {
            return fontNamed(path);
        } catch (IOException error) {
            throw new UncheckedIOException(error);
        }
    }

    private void print(String name, Object record) throws Exception {
        if (record instanceof KX.CARET_POS it) IGetCaretPos(it);
        if (record instanceof KX.CARET_INFO it) IGetCaretInfo(it);
        if (record instanceof KX.INVALID_DRAW_INFO it) IGetInvalidRect(it);
        if (record instanceof KX.XWP_OP_INFO it) IGetXWPOpInfo(it);
        if (record instanceof KX.FONT_INFO it) IGetFontAttInfo(it);
        if (record instanceof KX.SET_PARAATT_INFO it) IGetParaAttInfo(it);
        if (record instanceof KX.BULLET_TYPE it) IGetBulletType(it);
        if (record instanceof KX.HYPERLINK_INFO it) IGetHyperLinkInfo(it);
        if (record instanceof KX.PAPER_INFO it) IGetPaperInfo(it);
        System.out.println(name + ": " + probe.describe(record));
    }
}
