import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.nio.file.Path;
import java.util.Arrays;

/** Makes and changes charts as a user would, through the natives alone, and prints what the app learns of them. */
public class ChartSession extends TouchSession {
    private static final int REDO = 0, UNDO = 1, ENTER_RIGHT = 4, INSERT = 1, ENGLISH = 0;
    private static final int COLUMN = 0, BAR = 1, PIE = 2, LINE = 3, TYPE_COUNT = 12, IN_COLUMNS = 1;
    private static final int LEGEND_RIGHT = 3, LEGEND_BELOW = 4, OUTSIDE_END = 1, DARK_STYLE = 42;
    private static final int FILL = 1, TRANSPARENCY = 0x8000, SHADOW_RIGHT = 2, CAN_ROTATE = 19, BRIGHT_AND_MIRRORED = 0x42;
    private static final int NEW = 0, KIND = 0x1, TITLE = 0x4, LEGEND = 0x20, DATA = 0x200;
    private static final char LINE_LABELS_TITLE = 7;
    private static final String FOLDER = Path.of("").toAbsolutePath() + "/";

    private String field = "";

    private ChartSession() throws IOException {}

    /** Takes the folder of the engine's library. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (ChartSession session = new ChartSession()) {
            session.onSheet();
            session.onPage("docx", "docx", "doc");
            session.onPage("pptx", "pptx", "ppt");
        }
    }

    private void onSheet() throws Exception {
        create("new.xlsx");
        typeRow(0, "Fruit", "North", "South", "West");
        typeRow(1, "Apples", "43", "24", "20");
        typeRow(2, "Pears", "25", "44", "22");
        typeRow(3, "Plums", "35", "18", "30");
        tapCell(1, 1);
        for (int type = TYPE_COUNT - 1; type >= 0; --type) {
            setSheetChart(type, 1);
            look("sheet-type");
        }
        setSheetChart(COLUMN, 0);
        int plain = look("sheet-plain");
        printSheetChart();

        IChartTitleInfo(0, DARK_STYLE, true, true);
        IChartAxesInfo(0, new char[] {1, 1, 0, 0, 0}, new char[] {LINE_LABELS_TITLE, LINE_LABELS_TITLE, 0, 0, 0});
        IChartDataLabelInfo(0, 0, OUTSIDE_END);
        IChartFontInfo("Times New Roman", 14);
        int dressed = look("sheet-dressed");
        printSheetChart();
        repeat(UNDO, 4);
        tap(WIDTH / 2, HEIGHT / 2);
        System.out.println("undone: " + (look("sheet-undone") == plain));
        repeat(REDO, 4);
        tap(WIDTH / 2, HEIGHT / 2);
        System.out.println("redone: " + (look("sheet-redone") == dressed));

        printFrameChange("moved", () -> drag(centerX(), centerY(), 40, -100));
        printFrameChange("resized", () -> drag(points[3], points[4], -120, 60));
        int[] inChart = {centerX(), centerY()};
        int before = look("sheet-placed");
        typeRow(2, "Pears", "90");
        tapCell(2, 0);
        ISheetInsertRows(INSERT, 1, 0);
        typeRow(2, "Figs", "5", "10", "15");
        tap(inChart[0], inChart[1]);
        System.out.println("follows its cells: " + (look("sheet-followed") != before));
        printSheetChart();
        for (String name : new String[] {"chart.xlsx", "chart.xls"}) {
            reopenAs(name);
            tap(inChart[0], inChart[1]);
            look(name);
            printSheetChart();
        }
    }

    private void onPage(String kind, String... savedKinds) throws Exception {
        create("new." + kind);
        if (kind.equals("pptx")) reopenAs("empty.pptx");  // in files, slides have a rounder size than new ones
        tap(200, 120);
        String[] items = {"Apples", "Pears", "Plums"};
        ISetXwpChart(NEW, COLUMN, new String[] {"43", "25", "35"}, new String[] {"North"}, items, 3, 1, 0, "Sales",
                "Fruit", "Tons", LEGEND_RIGHT, 0, 0, 2);
        look(kind + "-new");
        ISetXwpChart(DATA, COLUMN, new String[] {"43", "25", "35", "24", "44", "18"}, new String[] {"North", "South"},
                items, 3, 2, 0, "", "", "", 0, 0, 0, 2);
        int columns = look(kind + "-data");
        printPageChart();
        for (int type : new int[] {PIE, LINE, BAR}) {
            ISetXwpChart(KIND | TITLE | LEGEND, type, items, items, items, 0, 0, 0, "Harvest", "", "", LEGEND_BELOW, 1, 1, 2);
            look(kind + "-type");
        }
        ISetChartStyle(DARK_STYLE);
        look(kind + "-style");
        printPageChart();
        ISetShadowStyle(SHADOW_RIGHT);
        int shadowed = look(kind + "-shadow");
        ISetObjectAttribute(FILL, 0xFF204080, 0, 0, 0, 0, 0, 0, 0, 0, 0);
        int filled = look(kind + "-filled");
        System.out.println("filled: " + (filled != shadowed) + ", can be turned: " + points[CAN_ROTATE]);
        ISetImageEffect(BRIGHT_AND_MIRRORED, 50, 0, 0, 1, 0);
        System.out.println("takes effects of pictures: " + (look(kind + "-effects") != filled));
        ISetObjectAttribute(TRANSPARENCY, 0, 0, 0, 0, 0, 0, 0, 0, 0, 60);
        System.out.println("translucent: " + (look(kind + "-translucent") != filled));
        repeat(UNDO, 7);
        System.out.println("undone: " + (look(kind + "-undone") == columns));
        repeat(REDO, 7);
        printFrameChange("moved", () -> drag(centerX(), centerY(), 30, 40));
        printFrameChange("resized", () -> drag(points[3], points[4], -90, -60));
        int[] inChart = {centerX(), centerY()};
        int placed = look(kind + "-placed");
        for (String saved : savedKinds) {
            reopenAs("chart." + saved);
            tap(inChart[0], inChart[1]);
            boolean isSame = look("chart." + saved) == placed;
            if (saved.equals(kind)) System.out.println("looks as before: " + isSame);
            printPageChart();
        }
    }

    private void setSheetChart(int type, int dimension) {
        KX.RANGE none = new KX.RANGE();
        none.nRow1 = none.nCol1 = none.nRow2 = none.nCol2 = -1;
        ISheetInsertChart(type, none, IN_COLUMNS, "Sales", "", "", LEGEND_RIGHT, dimension, false, false, true);
    }

    // ---- What the app learns

    private void printSheetChart() {
        KX.GUI_SHEET_CHART_EVENT chart = new KX.GUI_SHEET_CHART_EVENT();
        KX.GUI_SHEET_CHART_TITLEINFO_EVENT title = new KX.GUI_SHEET_CHART_TITLEINFO_EVENT();
        KX.GUI_SHEET_CHART_DATALABELINFO_EVENT labels = new KX.GUI_SHEET_CHART_DATALABELINFO_EVENT();
        KX.CHART_FONTDATA fonts = new KX.CHART_FONTDATA();
        fonts.fNames = new String[6];
        fonts.fSizes = new int[6];
        IGetChartInfo(chart);
        IGetChartTitleInfo(title);
        IGetChartDataLabelInfo(labels);
        IGetChartFontData(fonts);
        KX.GUI_SHEET_CHART_AXESINFO_EVENT axes = new KX.GUI_SHEET_CHART_AXESINFO_EVENT();
        IGetChartAxesInfo(axes);
        System.out.printf("type %d, rows %d-%d, %s/%s, style %d, labels %d, size %d, axis %d%n", chart.nType, chart.tRange.nRow1,
                chart.tRange.nRow2, chart.szTitle, chart.szYAxis, title.nChartStyle, labels.nLabelPos, fonts.fSizes[1],
                (int) axes.bAxesInfo[0]);
    }

    private void printPageChart() {
        KX.XWP_CHART chart = new KX.XWP_CHART();
        if (IGetXWPChartStyle() < 0) {
            System.out.println(points[0] == 0 ? "nothing" : "a picture");
            return;
        }
        IGetXwpChart(chart);  // it answers for slides only
        KX.XWP_GRAP_ATTR_INFO look = new KX.XWP_GRAP_ATTR_INFO();
        IGetXWPGrapAttrInfo(look);
        System.out.println("style " + IGetXWPChartStyle() + ", transparency " + look.nFillTransparency);
        if (chart.nSerialCnt == 0) return;
        System.out.printf("type %d.%d, %s/%s, %s %s%n", chart.nChartType, chart.nBarType, chart.szTitle, chart.szYAxis,
                Arrays.toString(chart.strSerialName), Arrays.toString(chart.serialData));
    }

    /** To ten pixels. */
    private void printFrameChange(String name, Runnable action) {
        int[] before = points.clone();
        action.run();
        StringBuilder line = new StringBuilder(name);
        for (int edge = 1; edge <= 4; ++edge) line.append(" ").append(Math.round((points[edge] - before[edge]) / 10f) * 10);
        System.out.println(line);
    }

    // ---- The user's hands and eyes

    private void create(String name) {
        INewDocument(FOLDER + name, WIDTH, HEIGHT, 0, 0, 0, 0, FOLDER, FOLDER);
        settle();
        ISetLocale(ENGLISH);
    }

    private void reopenAs(String name) {
        ISaveDocument(FOLDER + name);
        settle();
        open(Path.of(name));
        settle();
        ISetLocale(ENGLISH);
        points = new int[points.length];
    }

    private void repeat(int action, int count) {
        for (int i = 0; i < count; ++i) {
            IRedoUndo(action);
            settle();
        }
    }

    private void drag(int x, int y, int byX, int byY) {
        touch(DOWN, x, y);
        touch(MOVE, x + byX / 2, y + byY / 2);
        touch(MOVE, x + byX, y + byY);
        touch(UP, x + byX, y + byY);
    }

    private void tapCell(int row, int column) {
        KX.SHEET_CELL_INFO info = new KX.SHEET_CELL_INFO();
        IGetCellInfo(info);
        tap(info.tRowHeader.nRight + column * 72 + 30, info.tColumnHeader.nBottom + row * 20 + 10);
    }

    private void typeRow(int row, String... texts) {
        tapCell(row, 0);
        for (String text : texts) {
            ISheetFocus();
            field = text;
            ICharInput();
            ISheetInputField(ENTER_RIGHT);
        }
    }

    // ---- What the engine tells and asks

    @Override
    public String OnGetFormulaFieldText() { return field; }
    @Override
    public int[] OnGetFormulaFieldSelection() { return new int[] {field.length(), field.length()}; }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved " + result); }
}
