import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import host.Phone;
import host.Png;
import java.io.IOException;
import java.nio.file.Path;
import java.util.Arrays;

/**
 * Makes a workbook as a user would, through the natives alone, and prints what the app learns of it. With -Dpictures=true
 * it leaves a picture of each step beside the file.
 */
public class SheetSession extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2, LONG_PRESS = 4, SHIFT = 16;
    private static final int ENTER = 0, CANCEL = 1, ENTER_RIGHT = 4;
    private static final int CUT = 0, COPY = 1, PASTE = 2, REDO = 0, UNDO = 1;
    private static final int ROWS = 0, COLUMNS = 1, INSERT = 1, DELETE = 0;
    private static final int ADD_SHEET = 0, RENAME_SHEET = 3, MOVE_SHEET = 4, FIRST_PAGE = 0;
    private static final int HOME = 4, PAGE_UP = 6;
    private static final int BOLD_MASK = 0x20, BOLD = 0x400, CURRENCY = 2;
    private static final int MATCH_CASE = 2, WHOLE_CELL = 4, REPLACE_ALL = 16, AREA = 1;

    private String field = "", nameBox = "", clipboard;
    private int[] caret = {0, 0}, filterCells;
    private int steps, firstWidth = 72, hiddenRow = Integer.MAX_VALUE;

    protected SheetSession() throws IOException {}

    /** Takes the folder of the engine's library and the file to make. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (SheetSession phone = new SheetSession()) {
            phone.make(Path.of(arguments[1]).toAbsolutePath());
        }
    }

    protected void make(Path file) {
        String folder = file.getParent() + "/";
        step("new", () -> INewDocument(file.toString(), WIDTH, HEIGHT, 0, 0, 0, 0, folder, folder));
        typeTable();
        calculate();
        format();
        rearrange();
        annotate();
        keepInView();
        editSheets();
        step("save", () -> ISaveDocument(file.toString()));
        System.out.println("modified " + IDocumentModified());
    }

    private void typeTable() {
        step("type", () -> {
            typeRow(0, "Fruit", "Day", "Count", "Price", "Sum");
            typeRow(1, "Pears", "2024-03-01", "4", "1.5");
            typeRow(2, "Apples", "", "10", "0.25");
            typeRow(3, "Plums", "", "3", "2");
            typeRow(4, "Apples", "", "6", "0.5");
        });
    }

    private void calculate() {
        step("point", () -> {
            tap(1, 4);
            ISheetFocus();
            type("=");
            tap(1, 2);
            type(field + "*");
            tap(1, 3);
        });
        ISheetInputField(ENTER);
        step("fill", () -> {
            touch(middleOf(1, 4), 0, DOWN, LONG_PRESS, UP);
            dragHandleTo(4, 4);
            touch(middleOf(1, 1), 0, DOWN, LONG_PRESS, UP);
            dragHandleTo(4, 1);
            tap(4, 1);
        });
        step("sum", () -> {
            tap(6, 4);
            ISheetFunction(0);
        });
        ISheetInputField(ENTER);
        printWordAt(6, 4);
        step("refused", () -> {
            ISheetFocus();
            type("=1+*");
            ISheetInputField(ENTER);
        });
        step("cancel", () -> ISheetInputField(CANCEL));
    }

    private void format() {
        step("format", () -> {
            select(0, 0, 0, 4);
            ISetFontAttribute("", 0, BOLD_MASK, BOLD, 0, 0, 0, 0);
            ISheetSetColor(0xFFFFE699);
            select(1, 3, 6, 4);
            ISheetFormat(CURRENCY, 2, 1, 1, 0, 0, 0, 0);
            typeRow(6, "Total of all fruit");
            select(6, 0, 6, 3);
            ISheetMerge();
        });
        step("lines", () -> {
            tap(2, 0);
            ISheetInsertRows(INSERT, 2, 0);
            ISheetInsertRows(DELETE, 2, 0);
            ISheetSetRowColSize(COLUMNS, 75, 0);
            firstWidth = 100;
            tap(5, 0);
            ISheetShowHideRowCol(ROWS, 0, 0);
            hiddenRow = 5;
            tap(1, 0);
            ISheetFixFrame();
        });
    }

    private void rearrange() {
        step("sort", () -> {
            KX.RANGE range = new KX.RANGE();
            IGetSortRange(range, 0);
            range.nRow1 = 1;
            ISetSortRange(range);
            ISheetSort(1, -3, 0, 0);
        });
        step("filter", () -> {
            ISheetFilter();
            touch(new int[] {filterCells[2] - 4, filterCells[1] + 4}, 0, DOWN, UP);
            ISheetFilterCommand(0, 0, "Plums");
        });
        ISheetFilterCommand(0, 1, "All");
        step("find", () -> ISheetFindReplace("plum", "", 0));
        step("match case", () -> ISheetFindReplace("PLUM", "", MATCH_CASE));
        step("whole cell", () -> ISheetFindReplace("PLUMS", "", WHOLE_CELL));
        step("replace", () -> ISheetFindReplace("Apples", "Figs", REPLACE_ALL));
        step("copy", () -> {
            select(0, 0, 2, 4);
            IEditDocument(COPY, 0, null);
            tap(9, 0);
            IEditDocument(PASTE, 0, clipboard);
        });
        step("cut", () -> {
            select(10, 2, 11, 2);
            IEditDocument(CUT, 0, null);
            tap(10, 6);
            IEditDocument(PASTE, 0, clipboard);
            tap(10, 4);
        });
        step("undo", () -> {
            IRedoUndo(UNDO);
            IRedoUndo(UNDO);
        });
        step("redo", () -> {
            IRedoUndo(REDO);
            IRedoUndo(REDO);
        });
    }

    private void annotate() {
        step("long", () -> {
            typeRow(13, "A text that runs over some of its neighbours");
            tap(13, 0);
        });
        System.out.println("covers columns to " + cellInfo().tEditTextRange.nCol2);
        step("picture", () -> {
            tap(15, 1);
            Bitmap pixels = Bitmap.createBitmap(60, 40, Bitmap.Config.RGB_565);
            for (int i = 0; i < 60 * 40; ++i) pixels.setPixel(i % 60, i / 60, screen.getPixel(i % 60, i / 60));
            IImageInsert(null, pixels, 120, 80, false, 0, 0, 0, false, null, 0, false, 0, 0);
        });
        System.out.println("cell type " + IGetCellType());
        ISetFontPreview("Arial", 12, 0, 0, 0, 0, 100, 40, 100);
    }

    private void keepInView() {
        step("keyboard", () -> {
            tap(40, 1);
            ISheetFocus();
            type("far");
            IChangeScreen(0, WIDTH, HEIGHT / 3, 0, 0);
        });
        printWhetherSeen(HEIGHT / 3);
        step("zoom", () -> ISetZoom(0, 200, 0, 0, 0, 0, 0, 0, 0, 0, 0));
        printWhetherSeen(HEIGHT / 3);
        step("back", () -> {
            ISheetInputField(CANCEL);
            ISetZoom(0, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0);
            IChangeScreen(0, WIDTH, HEIGHT, 0, 0);
            settle();
            goHome();
        });
        step("area", () -> {
            int[] corner = middleOf(20, 3);
            ISetZoom(AREA, 0, corner[0], corner[1], corner[0] + 400, corner[1] + 600, 0, 0, 0, 0, 0);
            settle();
            KX.SHEET_CELL_INFO info = cellInfo();
            int frozenRow = 40;
            touch(new int[] {info.tRowHeader.nRight + 10, info.tColumnHeader.nBottom + frozenRow + 10}, 0, DOWN, UP);
        });
        step("whole", () -> {
            ISetZoom(0, 100, 0, 0, 0, 0, 0, 0, 0, 0, 0);
            goHome();
        });
    }

    private void goHome() {
        ICaretMove(HOME, 0);
        ICaretMove(PAGE_UP, 0);
    }

    private void editSheets() {
        step("sheets", () -> {
            ISheetEdit(RENAME_SHEET, "Fruit list", 0, 0, 0, 0);
            ISheetEdit(ADD_SHEET, "Summary", 3, 0, 0, 0);
            settle();
            ISheetFocus();
            type("=2*");
            IMovePage(FIRST_PAGE, 0);
            settle();
            tap(6, 4);
            ISheetInputField(ENTER);
            ISheetEdit(MOVE_SHEET, "", 3, 1, 1, 0);
        });
        System.out.println(Arrays.toString(IGetSheetNameList()) + " " + IGetCurrentSheetIndex());
        step("protect", () -> {
            ISheetProtection();
            type("1");
            ISheetInputField(ENTER);
        });
        printWordAt(0, 0);
    }

    protected void step(String name, Runnable action) {
        action.run();
        settle();
        System.out.println((name + ": [" + nameBox + "] " + field).strip());
        try {
            if (Boolean.getBoolean("pictures")) Png.write(screen, Path.of(String.format("%02d-%s.png", ++steps, name)));
        } catch (Exception failure) {
            throw new IllegalStateException(failure);
        }
    }

    private KX.SHEET_CELL_INFO cellInfo() {
        KX.SHEET_CELL_INFO info = new KX.SHEET_CELL_INFO();
        IGetCellInfo(info);
        return info;
    }

    private void printWhetherSeen(int height) {
        KX.SHEET_CELL_INFO info = cellInfo();
        KX.RANGE cell = info.tActiveRange;
        System.out.println("seen " + (cell.nTop >= info.tColumnHeader.nBottom && cell.nBottom <= height));
    }

    private void type(String text) {
        field = text;
        caret = new int[] {text.length(), text.length()};
        ICharInput();
    }

    private void typeRow(int row, String... texts) {
        tap(row, 0);
        for (String text : texts) {
            ISheetFocus();
            type(text);
            ISheetInputField(ENTER_RIGHT);
        }
    }

    /** Near enough: the column of dates grows by less than half of one. */
    private int[] middleOf(int row, int column) {
        KX.SHEET_CELL_INFO info = cellInfo();
        int x = info.tRowHeader.nRight + (column == 0 ? 30 : firstWidth + (column - 1) * 72 + 44);
        return new int[] {x, info.tColumnHeader.nBottom + (row - (row > hiddenRow ? 1 : 0)) * 20 + 10};
    }

    private void touch(int[] point, int modifier, int... kinds) {
        for (int kind : kinds) IHIDAction(kind, point[0], point[1], modifier);
    }

    private void tap(int row, int column) { touch(middleOf(row, column), 0, DOWN, UP); }

    private void select(int firstRow, int firstColumn, int lastRow, int lastColumn) {
        tap(firstRow, firstColumn);
        touch(middleOf(lastRow, lastColumn), SHIFT, DOWN, UP);
    }

    private void dragHandleTo(int row, int column) {
        KX.SHEET_CELL_INFO info = cellInfo();
        touch(new int[] {info.tSelectedRange.nRight - 1, info.tSelectedRange.nBottom - 1}, 0, DOWN);
        touch(middleOf(row, column), 0, MOVE, UP);
    }

    private void printWordAt(int row, int column) {
        int[] point = middleOf(row, column);
        System.out.println("shows " + IGetTouchString(point[0], point[1]));
    }

    // ---- What the engine tells and asks

    @Override
    public void OnSetFormulaFieldText(String text) { field = text; }
    @Override
    public String OnGetFormulaFieldText() { return field; }
    @Override
    public void OnSetFormulaFieldSelection(int start, int end) { caret = new int[] {start, end}; }
    @Override
    public int[] OnGetFormulaFieldSelection() { return caret; }
    @Override
    public void OnSetNameBoxText(String text) { nameBox = text; }
    @Override
    public void OnEditCopyCut(int documentKind, int kind, String text, String data) { clipboard = text; }
    @Override
    public void OnSheetAutoFilterIndexCellRect(int[] cells, int count) { filterCells = cells; }

    @Override
    public void OnSheetAutoFilterMenu(int menu, String[] items, boolean[] fixed, boolean[] checked, int count) {
        System.out.println("menu " + Arrays.toString(items));
    }
    @Override
    public void OnSheetInputField(int result, int action) {
        if (result != 1) System.out.println("field " + result);
    }
    @Override
    public void OnSearchMode(int mode, int page, int pageCount, int replaced) {
        System.out.println("search " + mode + " " + replaced);
    }
    @Override
    public Bitmap OnGetFontPreviewBitmap(int number, int width, int height) {
        return Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
    }
    @Override
    public void OnDrawFontPreviewBitmap(int number) { System.out.println("font preview"); }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved " + result); }
}
