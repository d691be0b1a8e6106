import com.zephalind.kxengine.KX;
import host.Phone;
import java.io.IOException;
import java.nio.file.Path;

/** Edits the drawings of a sheet through the natives alone, and prints where they are seen on the screen. */
public class DrawingSession extends Phone {
    private static final int DOWN = 0, MOVE = 1, UP = 2;
    private static final int CUT = 0, COPY = 1, PASTE = 2, REDO = 0, UNDO = 1, INSERT = 1, DELETE = 0;
    private static final int SHAPE = 0xFF0000, DRAGGED_SHAPE = 0xFF7D7B, PICTURE = 0x00FF00, ROW_HEIGHT = 20;

    private final KX.SHEET_CELL_INFO cells = new KX.SHEET_CELL_INFO();
    private String nameBox = "", clipboard;

    protected DrawingSession() throws IOException {}

    /** Takes the folder of the engine's library, a workbook with a red shape, a green picture, and the files to save. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (DrawingSession phone = new DrawingSession()) {
            phone.step("open", () -> phone.open(Path.of(arguments[1])));
            phone.editShape();
            phone.editPicture(Path.of(arguments[2]).toAbsolutePath());
            phone.followRows();
            for (int index = 3; index < arguments.length; ++index) phone.saveAndReopen(Path.of(arguments[index]));
        }
    }

    private void editShape() {
        step("select", () -> touch(60, 60, DOWN, UP));
        step("dragging", () -> {
            touch(60, 60, DOWN);
            touch(60, 160, MOVE);
        });
        System.out.println("half seen " + boxOf(DRAGGED_SHAPE));
        step("move", () -> touch(60, 160, UP));
        step("resize", () -> drag(100, 180, 140, 200));
        step("paste", () -> {
            IEditDocument(COPY, 0, null);
            touch(10, 310, DOWN, UP);
            IEditDocument(PASTE, 0, clipboard);
        });
        step("delete", this::ISetObjDelete);
        for (int count = 0; count < 4; ++count) step("undo", () -> IRedoUndo(UNDO));
        step("redo", () -> IRedoUndo(REDO));
    }

    private void editPicture(Path picture) {
        step("insert", () -> {
            touch(10, 410, DOWN, UP);
            IImageInsert(picture.toString(), null, 0, 0, false, 0, 0, 0, false, null, 0, false, 0, 0);
        });
        step("move", () -> drag(40, 430, 80, 470));
        step("resize", () -> drag(120, 470, 160, 470));
        step("cut", () -> IEditDocument(CUT, 0, null));
        step("paste", () -> {
            touch(10, 610, DOWN, UP);
            IEditDocument(PASTE, 0, clipboard);
        });
        step("delete", this::ISetObjDelete);
        step("undo", () -> IRedoUndo(UNDO));
    }

    private void followRows() {
        step("rows come", () -> {
            touch(10, 10, DOWN, UP);
            ISheetInsertRows(INSERT, 3, 0);
        });
        step("rows go", () -> ISheetInsertRows(DELETE, 1, 0));
        step("undo", () -> IRedoUndo(UNDO));
    }

    private void saveAndReopen(Path file) {
        ISaveDocument(file.toAbsolutePath().toString());
        settle();
        IClose();
        step(file.toString(), () -> open(file));
    }

    private void step(String name, Runnable action) {
        action.run();
        settle();
        IGetCellInfo(cells);
        System.out.println(name + ": [" + nameBox + "] shape " + boxOf(SHAPE) + " picture " + boxOf(PICTURE));
    }

    /** From the corner of A1. */
    private void touch(int x, int y, int... kinds) {
        for (int kind : kinds) IHIDAction(kind, cells.tRowHeader.nRight + x, cells.tColumnHeader.nBottom + y, 0);
    }

    private void drag(int fromX, int fromY, int toX, int toY) {
        touch(fromX, fromY, DOWN);
        touch(toX, toY, MOVE, UP);
    }

    /** Around the pixels of this colour, to the nearest half row, as the frame of a selection covers some. */
    private String boxOf(int color) {
        int left = WIDTH, top = HEIGHT, right = 0, bottom = 0;
        for (int y = cells.tColumnHeader.nBottom; y < HEIGHT; ++y) {
            for (int x = cells.tRowHeader.nRight; x < WIDTH; ++x) {
                if ((screen.getPixel(x, y) & 0xFFFFFF) != color) continue;
                left = Math.min(left, x);
                top = Math.min(top, y);
                right = Math.max(right, x + 1);
                bottom = Math.max(bottom, y + 1);
            }
        }
        if (right == 0) return "-";
        int x = cells.tRowHeader.nRight, y = cells.tColumnHeader.nBottom;
        return near(left - x) + "," + near(top - y) + ".." + near(right - x) + "," + near(bottom - y);
    }

    private static int near(int pixels) { return Math.round(pixels * 2f / ROW_HEIGHT) * ROW_HEIGHT / 2; }

    // ---- What the engine tells

    @Override
    public void OnSetNameBoxText(String text) { nameBox = text; }
    @Override
    public void OnEditCopyCut(int documentKind, int kind, String text, String data) { clipboard = text; }
    @Override
    public void OnSaveDoc(int result) { System.out.println("saved " + result); }
}
