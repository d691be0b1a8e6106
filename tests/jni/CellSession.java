import android.graphics.Rect;
import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.nio.file.Path;

/** Formats and rearranges the cells of a workbook as a user would, and reads what the app's dialogs show of them. */
public class CellSession extends TouchSession {
    private static final int ROW = 20, COLUMN = 72, SHIFT = 16;
    private static final int CENTRE = 266, MIDDLE = 270, INSERT = 1, DOWNWARDS = 1, FORMATS = 0, CONTENTS = 1;
    private static final int UNDO = 1, ENTER = 0, CANCEL = 1, CURRENCY = 2, ADD_SHEET = 0;
    private static final int KOREAN = 1, ENGLISH = 0;

    private final Probe probe = new Probe();
    private String entry;  // what the user types next

    private CellSession() throws IOException {}

    /** Takes the folder of the engine's library and a workbook. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (CellSession session = new CellSession()) {
            session.reopen(arguments[1]);
            session.describe();
            session.format();
            session.rearrange();
            session.readComments();
            session.command();
        }
    }

    private void describe() throws Exception {
        KX.SHEET_INFO sheet = new KX.SHEET_INFO();
        IGetSheetInfo(sheet, 0);
        System.out.println(IGetSheetCount() + " sheets: " + probe.describe(sheet));
    }

    private void format() throws Exception {
        tapCell(1, 0, 0);
        step("wrapped", this::ISheetWrap);
        select(1, 1, 3, 2);
        step("aligned", () -> ISheetSetAlignment(CENTRE, MIDDLE));
        KX.SHEET_FORMAT_INFO format = new KX.SHEET_FORMAT_INFO();
        format.dwBorderStyle = 0x22222200;
        format.dwBorderLeftColor = format.dwBorderTopColor = format.dwBorderRightColor = format.dwBorderBottomColor
                = 0xFFFF0000;
        step("border", () -> {
            ISheetBorder(format);
            tapCell(1, 1, 0);
        });
        KX.SHEET_FORMAT_INFO found = new KX.SHEET_FORMAT_INFO();
        IGetFormatInfo(found);
        System.out.println(probe.describe(found));
        step("currency", () -> ISheetFormat(CURRENCY, 2, 1, 1, 0, 0, 0, 0));
        step("color", () -> ISheetSetColor(0xFFFFE699));
        step("plain", () -> ISheetClear(FORMATS));
        tapCell(2, 1, 0);
    }

    private void rearrange() {
        step("cleared", () -> ISheetClear(CONTENTS));
        step("cells", () -> ISheetInsertCell(INSERT, DOWNWARDS));
        step("columns", () -> ISheetInsertColumns(INSERT, 1, 0));
        for (int i = 0; i < 3; ++i) IRedoUndo(UNDO);
        step("page break", this::ISheetPageBreak);
        select(1, 1, 3, 1);
        System.out.println("more could be sorted: " + ICanExtendSortRange());
        System.out.println("filter: " + ISheetFilterIsRunning());
        select(1, 1, 1, 1);
        step("filter", this::ISheetFilter);
        System.out.println("filter: " + ISheetFilterIsRunning());
        step("filtered", () -> ISheetFilterCommand(0, 0, "Figs"));
        step("all", () -> ISheetFilterCommand(0, 1, "All"));
        step("calculated", this::ISheetRecalculate);
    }

    private void command() {
        select(1, 1, 4, 1);
        step("sums", () -> ISheetFunction(0));
        IRedoUndo(UNDO);
        tapCell(4, 1, 0);
        step("sum", () -> ISheetFunction(0));
        step("focus", this::ISheetFocus);
        step("entered", () -> ISheetInputField(ENTER));
        ISheetFilter();
        tapCell(1, 1, 0);
        KX.RANGE range = new KX.RANGE();
        IGetSortRange(range, 0);
        range.nRow1 = 1;
        ISetSortRange(range);
        step("frozen", this::ISheetFixFrame);
        step("thawed", this::ISheetFixFrame);
        step("sort", () -> ISheetSort(1, 1, 0, 0));
        System.out.println("today: " + today(6, KOREAN) + " " + today(7, ENGLISH));
        tapCell(0, 0, 0);
        System.out.println("first: " + IGetTouchString(60, 40));
        step("typed", this::ICharInput);
        ISheetInputField(CANCEL);
        KX.RANGE cells = new KX.RANGE();
        cells.nRow2 = 3;
        cells.nCol2 = 1;
        step("chart", () -> ISheetInsertChart(0, cells, 1, "Fruit", "", "", 1, 0, false, false, true));
        step("sheet", () -> ISheetEdit(ADD_SHEET, "More", 1, 0, 0, 0));
        step("protected", this::ISheetProtection);
    }

    /** How a new date is written: its digits as 9. */
    private String today(int row, int locale) {
        ISetLocale(locale);
        tapCell(row, 0, 0);
        ISheetFocus();
        entry = "=TODAY()";
        ICharInput();
        ISheetInputField(ENTER);
        settle();
        entry = null;
        return IGetTouchString(60, 30 + ROW * row + 10).replaceAll("[0-9]", "9");
    }

    private void readComments() {
        tapCell(0, 0, 0);
        System.out.println(IGetNextCommentText() + ", " + IGetNextCommentText() + ", " + IGetPrevCommentText() + ", "
                + IGetCommentText());
        Rect place = new Rect();
        IGetCurCommentPos(place);
        System.out.println(place.left + " " + place.top + " " + place.right + " " + place.bottom);
    }

    private void select(int firstRow, int firstColumn, int lastRow, int lastColumn) {
        tapCell(firstRow, firstColumn, 0);
        tapCell(lastRow, lastColumn, SHIFT);
    }

    private void tapCell(int row, int column, int modifier) {
        settle();
        KX.SHEET_CELL_INFO info = new KX.SHEET_CELL_INFO();
        IGetCellInfo(info);
        int x = info.tRowHeader.nRight + column * COLUMN + 30, y = info.tColumnHeader.nBottom + row * ROW + 10;
        for (int kind : new int[] {DOWN, UP}) IHIDAction(kind, x, y, modifier);
        settle();
    }

    @Override
    public String OnGetFormulaFieldText() {
        String text = super.OnGetFormulaFieldText();
        return entry == null ? text : entry;
    }
}
