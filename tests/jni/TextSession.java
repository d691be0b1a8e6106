import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Map;
import java.util.stream.Stream;
import java.util.zip.ZipEntry;
import java.util.zip.ZipOutputStream;

/** Edits text documents as a user would, through the natives alone, and prints what comes of it. */
public class TextSession extends TouchSession {
    private static final int REDO_ALL = 2, UNDO_ALL = 3, COPY = 1, PASTE = 2, HTML = 1, REPLACE_ALL = 2;
    private static final int BELOW = 3, STAR = 504;

    private String copiedText, copiedFile;

    private TextSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has photo.jpg. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (TextSession session = new TextSession()) {
            session.writeReport();
            session.editHeader();
            session.searchNote();
            session.exchangeHtml();
        }
    }

    private void writeReport() throws Exception {
        create("new.docx");
        tap(200, 120);
        int empty = look("empty");
        writeText();
        tap(600, 700);
        ICreateTable(3, 3, 0, 2);
        type("cell one");
        ICellInsertDelete(0, BELOW);
        ICellMergeSeparate(0, 0, 0);
        type("merged cell");
        look("table");
        placeObjects();
        ISetReplace("cell", 0, 0, 0, "BOX", REPLACE_ALL);
        tap(600, 134);
        int complete = look("replaced");
        IRedoUndo(UNDO_ALL);
        System.out.println("all undone: " + (look("undone") == empty));
        IRedoUndo(REDO_ALL);
        tap(600, 134);
        System.out.println("all redone: " + (look("redone") == complete));
        reopenAs("report.docx");
        look("reopened");
        find("merged BOX", "editing Hello", "\ud55c\uae00");
    }

    private void writeText() throws Exception {
        type("Hello editing world\n");
        IInsertString("\u314e", 0, 0, 1);
        IInsertString("\ud55c", 0, 0, 1);
        int composing = look("composing");
        IInsertString("\ud55c", 1, 0, 1);
        System.out.println("composition is shown: " + (look("committed") != composing));
        type("\uae00 typed\n");
        IBulletNumbering(1, 0, 0);
        type("first\nsecond\n\n");
        IHyperlinkEditor("a link", "http://example.org");
        type("\n");
        touch(DOUBLE_TAP, 168, 134);
        System.out.println("word: " + IGetMarkString());
        touch(DOWN, 168, 134);
        touch(LONG_PRESS, 168, 134);
        moveTo(168, 134, 100, 134);
        ISetFontAttribute("", 24, 0x4024, 0x400, 0xFFFF0000, 0, 0, 0);
        look("formatted");
    }

    private void placeObjects() throws Exception {
        IInsertShapeStyle(STAR, 8);
        settle();
        drag(centerX(), centerY(), centerX() - 200, centerY());
        drag(points[3], points[4], points[3] + 80, points[4] + 60);
        int starX = centerX(), starY = centerY();
        IImageInsert(FOLDER + "photo.jpg", null, 240, 160, false, 0, 0, 0, false, "", 0, true, 500, 640);
        settle();
        drag(centerX(), points[2] - 55, centerX() + 80, points[2] - 30);
        ISetMultiSelect(1);
        tap(starX, starY);
        ISetFrameGroup(1);
        ISetMultiSelect(0);
        IEditDocument(COPY, 3, null);
        IEditDocument(PASTE, 3, null);
        settle();
        drag(centerX(), centerY(), centerX(), centerY() + 260);
        IRotateFrame(180);
        look("objects");
    }

    private void editHeader() throws Exception {
        writeLetter(Path.of("letter.docx"));
        open(Path.of("letter.docx"));
        settle();
        ISetPrintMode();
        tap(400, 254);
        int before = look("header");
        type(" twice\nand more");
        look("header");
        IRedoUndo(UNDO_ALL);
        System.out.println("header undone: " + (look("header") == before));
        IRedoUndo(REDO_ALL);
        reopenAs("edited.docx");
        look("header");
        tap(400, 254);
        ISelectAll();
        settle();
        System.out.println("header: " + IGetMarkString().strip().replaceAll("\\s+", " "));
    }

    private void searchNote() throws Exception {
        create("new.tvk");
        tap(200, 200);
        type("one cat, two cats\nand a third cat");
        int plain = look("note");
        find("cat", "cat");
        look("hits");
        ISearchStop();
        System.out.println("hits are gone: " + (look("note") == plain));
    }

    private void exchangeHtml() throws Exception {
        create("web.docx");
        tap(200, 120);
        IEditDocument(PASTE, HTML, "<meta charset='utf-8'><p>from a <b style='color:#c00000'>browser</b> &amp; back</p>"
                + "<script>unseen()</script><table border=1><tr><td>left<td>right</table><ul><li>item</ul>");
        look("pasted");
        ISelectAll();
        IEditDocument(COPY, 0, null);
        settle();
        System.out.println("copied: " + copiedText.strip().replaceAll("\\s+", " "));
        String html = Files.readString(Path.of(copiedFile)).toLowerCase();
        System.out.println("as HTML: " + Stream.of("bold", "#c00000", "&amp;", "<td", "<li").allMatch(html::contains));
    }

    // ---- The user's hands and eyes

    private void create(String name) {
        INewDocument(FOLDER + name, WIDTH, HEIGHT, 0, 0, 0, 0, FOLDER, FOLDER);
        settle();
    }

    private void reopenAs(String name) {
        ISaveDocument(FOLDER + name);
        settle();
        open(Path.of(name));
        settle();
        ISetPrintMode();
    }

    private void drag(int fromX, int fromY, int toX, int toY) throws Exception {
        touch(DOWN, fromX, fromY);
        moveTo(fromX, fromY, toX, toY);
    }

    private void moveTo(int fromX, int fromY, int toX, int toY) throws Exception {
        touch(MOVE, (fromX + toX) / 2, (fromY + toY) / 2);
        touch(MOVE, toX, toY);
        look("dragging");
        touch(UP, toX, toY);
    }

    private void find(String... texts) {
        for (String text : texts) {
            ISearchStart(text, 0, 0, 0, 1);
            settle();
            System.out.println("found: " + text.equals(IGetMarkString()));
        }
    }

    /** Two short pages under one header. */
    private static void writeLetter(Path file) throws Exception {
        String schemas = "http://schemas.openxmlformats.org/", kinds = schemas + "officeDocument/2006/relationships";
        String names = " xmlns:w='" + schemas + "wordprocessingml/2006/main' xmlns:r='" + kinds + "'>";
        String relation = "<Relationships xmlns='" + schemas + "package/2006/relationships'>"
                + "<Relationship Id='r1' Type='" + kinds + "/%s' Target='%s'/></Relationships>";
        Map<String, String> parts = Map.of(
                "[Content_Types].xml", "<Types xmlns='" + schemas + "package/2006/content-types'>"
                        + "<Override PartName='/word/document.xml' ContentType='application/"
                        + "vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml'/></Types>",
                "_rels/.rels", relation.formatted("officeDocument", "word/document.xml"),
                "word/_rels/document.xml.rels", relation.formatted("header", "header1.xml"),
                "word/header1.xml", "<w:hdr" + names + "<w:p><w:r><w:t>Head</w:t></w:r></w:p></w:hdr>",
                "word/document.xml", "<w:document" + names + "<w:body><w:p><w:r><w:t>one</w:t><w:br w:type='page'/>"
                        + "<w:t>two</w:t></w:r></w:p><w:sectPr><w:headerReference w:type='default' r:id='r1'/>"
                        + "<w:pgSz w:w='11906' w:h='6000'/><w:pgMar w:top='1440' w:bottom='1440' w:left='1440'"
                        + " w:right='1440' w:header='600' w:footer='600'/></w:sectPr></w:body></w:document>");
        try (ZipOutputStream zip = new ZipOutputStream(Files.newOutputStream(file))) {
            for (var part : parts.entrySet()) {
                zip.putNextEntry(new ZipEntry(part.getKey()));
                zip.write(part.getValue().getBytes());
            }
        }
    }

    @Override
    public void OnEditCopyCut(int documentKind, int kind, String text, String file) {
        copiedText = text;
        copiedFile = file;
    }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved: " + result); }
}
