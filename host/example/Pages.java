package example;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import host.Phone;
import java.awt.Color;
import java.awt.GradientPaint;
import java.awt.Graphics2D;
import java.awt.Polygon;
import java.awt.RenderingHints;
import java.awt.image.BufferedImage;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Base64;
import javax.imageio.ImageIO;

/**
 * Writes a note, a letter, a workbook and a slide through the natives, as a user would, and puts their pages side by
 * side: the picture in README.md. Run it after "./run host":
 * <pre>java -cp build/host_classes example.Pages build FOLDER</pre>
 */
public final class Pages extends Phone {
    private static final int ENGLISH = 0, WIDE = 620, HIGH = 486;
    private static final int GREEN = 0xFF2E6B34, OLIVE = 0xFF6B8E23, BROWN = 0xFF8A5A2B, ORANGE = 0xFFE08A00, VIOLET = 0xFF7A4FB0;

    private final Path folder;
    private Bitmap thumbnail;
    private String field = "";
    private int[] points = new int[40];

    private Pages(Path folder) throws IOException { this.folder = folder.toAbsolutePath(); }

    /** Takes the folder of the engine's library, and the one for the documents and the picture. */
    public static void main(String[] arguments) throws IOException {
        System.load(Path.of(arguments[0], "libkxengine.so").toAbsolutePath().toString());
        Files.createDirectories(Path.of(arguments[1]));
        try (Pages pages = new Pages(Path.of(arguments[1]))) {
            BufferedImage[] tall = {pages.note(), pages.letter()}, wide = {pages.workbook(), pages.slide()};
            ImageIO.write(sideBySide(tall, wide), "png", pages.folder.resolve("pages.png").toFile());
        }
    }

    // ---- The documents

    private BufferedImage note() {
        create("plan.tvk", WIDTH, HEIGHT, 0);
        tap(200, 200);
        paste("<h1 style='color:#2E6B34;font-size:40pt'>Plot 12</h1><ul><li>peas along the fence</li>"
                + "<li>potatoes <b>where the beans were</b></li><li style='color:#C05A00'>a corner for the bees</li></ul>");
        ISetPenMode(KX.Pen.DRAW);
        bed(130, 560, 340, 240);
        for (int y = 610; y < 800; y += 48) draw(GREEN, 30, 40, t -> 160 + 280 * t, wave(y));
        bed(130, 850, 340, 210);
        for (int y = 900; y < 1050; y += 55) draw(OLIVE, 30, 40, t -> 160 + 280 * t, wave(y));
        bed(520, 560, 160, 500);
        for (int i = 0; i < 5; ++i) flower(i % 2 == 0 ? ORANGE : VIOLET, i % 2 == 0 ? 575 : 630, 620 + 95 * i);
        ISetPenMode(KX.Pen.OFF);
        return savedPage("plan.tvk");
    }

    private BufferedImage letter() throws IOException {
        ImageIO.write(hills(), "png", folder.resolve("hills.png").toFile());
        String picture = Base64.getEncoder().encodeToString(Files.readAllBytes(folder.resolve("hills.png")));
        create("letter.docx", WIDTH, HEIGHT, 0);
        tap(200, 120);
        paste("<h1 style='color:#2E6B34;font-size:36pt'>Spring on plot 12</h1><p>Dear neighbours,</p>"
                + "<p>the beds are dug and the seeds are here. Whoever has an hour on <b>Saturday</b> is welcome; there"
                + " will be <i>soup</i>.</p><p align=center><img src='data:image/png;base64," + picture + "' width=560></p>"
                + "<table border=1 width='100%' style='border-collapse:collapse;font:20pt Carlito'>"
                + "<tr bgcolor=#DDEBD3><th>Crop<th>Sow<th>Harvest<tr><td>Peas<td>March<td>June"
                + "<tr><td>Potatoes<td>April<td>August<tr><td>Kale<td>May<td>November</table><p>Bring gloves, and a cup for the soup. If it rains we meet in the shed, and draw next year's plan.</p>"
                + "<p>See you there!</p>");
        return savedPage("letter.docx");
    }

    private BufferedImage workbook() {
        create("harvest.xlsx", WIDE, HIGH, 0);
        ISetLocale(ENGLISH);
        String[][] rows = {{"Kilograms", "Plot 11", "Plot 12", "Plot 13"}, {"Peas", "14", "21", "17"},
                {"Potatoes", "43", "38", "52"}, {"Kale", "12", "25", "19"},
                {"Total", "=SUM(B2:B4)", "=SUM(C2:C4)", "=SUM(D2:D4)"}};
        for (int row = 0; row < rows.length; ++row) type(row, rows[row]);
        for (int row : new int[] {0, 4}) {
            select(row, 0, row, 3);
            ISetFontAttribute("", 0, KX.Font.SETS_BOLD, KX.Font.BOLD, 0, 0, 0, 0);
            ISheetSetColor(0xFFDDEBD3);
        }
        KX.RANGE range = new KX.RANGE();
        range.nRow2 = range.nCol2 = 3;
        ISheetInsertChart(KX.Chart.COLUMN, range, KX.Chart.SERIES_IN_COLUMNS, "Harvest", "", "", KX.Chart.LEGEND_RIGHT, 0,
                false, false, true);
        settle();
        dragObject(40, 140 - points[2]);
        drag(points[3], points[4], -30, -40);
        tapCell(0, 5);
        return savedScreen("harvest.xlsx");
    }

    private BufferedImage slide() {
        create("talk.pptx", WIDE, HIGH, KX.Slide.TITLE_AND_TEXT);
        typeAt(WIDE / 2, 90, "What a plot gives");
        typeAt(WIDE / 2, 260, "84 kg of vegetables\nsoup for forty\na home for the bees");
        IImageInsert(folder + "/hills.png", null, 0, 0, false, 0, 0, 0, false, "", 0, false, 0, 0);
        settle();
        dragObject(8 - points[1], 296 - points[2]);
        drag(points[3], points[4], WIDE - 11 - points[3], (WIDE - 11 - points[3]) * 170 / 600);
        tap(WIDE - 8, 4);
        return savedScreen("talk.pptx");
    }

    // ---- The user's hands

    private void create(String name, int width, int height, int slide) {
        INewDocument(folder.resolve(name).toString(), width, height, 0, slide, 0, 0, folder + "/", folder + "/");
        settle();
    }

    private void touch(int kind, int x, int y, int modifier) {
        IHIDAction(kind, x, y, modifier);
        settle();
    }

    private void tap(int x, int y) {
        touch(KX.Touch.DOWN, x, y, 0);
        touch(KX.Touch.UP, x, y, 0);
    }

    private void drag(int x, int y, int byX, int byY) {
        touch(KX.Touch.DOWN, x, y, 0);
        touch(KX.Touch.MOVE, x + byX / 2, y + byY / 2, 0);
        touch(KX.Touch.MOVE, x + byX, y + byY, 0);
        touch(KX.Touch.UP, x + byX, y + byY, 0);
    }

    private void dragObject(int byX, int byY) {
        drag((points[1] + points[3]) / 2, (points[2] + points[4]) / 2, byX, byY);
    }

    private void paste(String html) {
        IEditDocument(KX.Clipboard.PASTE, KX.Clipboard.HTML, "<div style='font:20pt Carlito'>" + html + "</div>");
        settle();
    }

    private void typeAt(int x, int y, String text) {
        tap(x, y);
        touch(KX.Touch.DOUBLE_TAP, x, y, 0);
        IInsertString(text, 1, 0, text.length());
        settle();
    }

    private void tapCell(int row, int column) { touchCell(row, column, 0); }

    private void touchCell(int row, int column, int modifier) {
        KX.SHEET_CELL_INFO info = new KX.SHEET_CELL_INFO();
        IGetCellInfo(info);
        int x = info.tRowHeader.nRight + column * 72 + 30, y = info.tColumnHeader.nBottom + row * 20 + 10;
        touch(KX.Touch.DOWN, x, y, modifier);
        touch(KX.Touch.UP, x, y, modifier);
    }

    private void select(int firstRow, int firstColumn, int lastRow, int lastColumn) {
        tapCell(firstRow, firstColumn);
        touchCell(lastRow, lastColumn, KX.Key.SHIFT);
    }

    private void type(int row, String[] texts) {
        tapCell(row, 0);
        for (String text : texts) {
            ISheetFocus();
            field = text;
            ICharInput();
            ISheetInputField(KX.Entry.RIGHT);
        }
    }

    // ---- The pen

    private interface Curve { double at(double share); }

    private void draw(int color, int size, int steps, Curve x, Curve y) {
        ISetPenColor(color);
        ISetPenSize(size);
        for (int i = 0; i <= steps; ++i) {
            double share = i / (double) steps;
            IHIDAction(i == 0 ? KX.Touch.DOWN : KX.Touch.MOVE, (int) x.at(share), (int) y.at(share), 0);
        }
        touch(KX.Touch.UP, (int) x.at(1), (int) y.at(1), 0);
    }

    private static Curve wave(int y) { return t -> y + 7 * Math.sin(36 * t); }

    /** Four sides, not quite straight. */
    private void bed(int left, int top, int width, int height) {
        Curve ramp = t -> Math.max(0, Math.min(4 * t, 1)), tremble = t -> 4 * Math.sin(12 * t + left) + 2 * Math.sin(44 * t);
        draw(BROWN, 50, 100, t -> left + width * (ramp.at(t) - ramp.at(t - 0.5)) + tremble.at(t),
                t -> top + height * (ramp.at(t - 0.25) - ramp.at(t - 0.75)) + tremble.at(t));
    }

    private void flower(int color, int x, int y) {
        Curve radius = t -> 6 + 28 * Math.abs(Math.cos(5 * Math.PI * t));
        draw(color, 40, 60, t -> x + radius.at(t) * Math.cos(2 * Math.PI * t),
                t -> y + radius.at(t) * Math.sin(2 * Math.PI * t));
    }

    // ---- Pictures

    private static BufferedImage hills() {
        BufferedImage picture = new BufferedImage(600, 170, BufferedImage.TYPE_INT_RGB);
        Graphics2D painter = painterOf(picture);
        painter.setPaint(new GradientPaint(0, 0, new Color(0x8EC5E8), 0, 130, new Color(0xFCEBC8)));
        painter.fillRect(0, 0, 600, 170);
        painter.setPaint(new Color(0xFFD34E));
        painter.fillOval(430, 20, 60, 60);
        int[] greens = {0x9CC38A, 0x6FA662, 0x3F7D43};
        for (int hill = 0; hill < greens.length; ++hill) {
            Polygon outline = new Polygon(new int[] {600, 0}, new int[] {170, 170}, 2);
            for (int x = 0; x <= 600; x += 5)
                outline.addPoint(x, (int) (85 + 27 * hill - 20 * Math.sin(x / (90.0 + 25 * hill) + 2 * hill)));
            painter.setPaint(new Color(greens[hill]));
            painter.fill(outline);
        }
        return picture;
    }

    private BufferedImage savedPage(String name) {
        save(name);
        IGetPageThumbnail(1, HEIGHT, HEIGHT, 0);
        settle();
        return toImage(thumbnail);
    }

    private BufferedImage savedScreen(String name) {
        save(name);
        return toImage(screen);
    }

    private void save(String name) {
        ISaveDocument(folder.resolve(name).toString());
        settle();
    }

    private static BufferedImage toImage(Bitmap bitmap) {
        BufferedImage image = new BufferedImage(bitmap.getWidth(), bitmap.getHeight(), BufferedImage.TYPE_INT_RGB);
        for (int y = 0; y < bitmap.getHeight(); ++y) {
            for (int x = 0; x < bitmap.getWidth(); ++x) image.setRGB(x, y, bitmap.getPixel(x, y));
        }
        return image;
    }

    /** The tall ones at half their size, then the wide ones below each other. */
    private static BufferedImage sideBySide(BufferedImage[] tall, BufferedImage[] wide) {
        final int gap = 12, height = tall[0].getHeight() / 2, width = tall[0].getWidth() / 2;
        final int low = (height - gap) / 2, broad = low * WIDE / HIGH;
        BufferedImage all = new BufferedImage(2 * width + broad + 4 * gap, height + 2 * gap, BufferedImage.TYPE_INT_RGB);
        Graphics2D painter = painterOf(all);
        painter.setPaint(new Color(0xD8D8D4));
        painter.fillRect(0, 0, all.getWidth(), all.getHeight());
        for (int i = 0; i < 2; ++i) {
            painter.drawImage(tall[i], gap + i * (width + gap), gap, width, height, null);
            painter.drawImage(wide[i], 3 * gap + 2 * width, gap + i * (low + gap), broad, low, null);
        }
        return all;
    }

    private static Graphics2D painterOf(BufferedImage image) {
        Graphics2D painter = image.createGraphics();
        painter.setRenderingHint(RenderingHints.KEY_ANTIALIASING, RenderingHints.VALUE_ANTIALIAS_ON);
        painter.setRenderingHint(RenderingHints.KEY_INTERPOLATION, RenderingHints.VALUE_INTERPOLATION_BILINEAR);
        return painter;
    }

    // ---- What the engine tells and asks

    @Override
    public Bitmap OnTavloGetPageThumbnail(int page, int width, int height) {
        return thumbnail = Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
    }
    @Override
    public String OnGetFormulaFieldText() { return field; }
    @Override
    public int[] OnGetFormulaFieldSelection() { return new int[] {field.length(), field.length()}; }
    @Override
    public void OnObjectPoints(int[] points) { this.points = points.clone(); }
}
