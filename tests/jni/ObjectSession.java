import com.zephalind.kxengine.KX;
import java.io.IOException;
import java.nio.file.Files;
import java.nio.file.Path;
import java.util.Arrays;

/** Works on the shapes, pictures and tables of a text as a user would, and reads what the app's dialogs show of them. */
public class ObjectSession extends TouchSession {
    private static final int FRAME = 0, RECTANGLE = 3, ELLIPSE = 7, TO_BACK = 4, BEFORE_TEXT = 3, BEHIND_TEXT = 4, MIRROR = 0x40;
    private static final int FILL = 1, LINE_WIDTH = 0x20, START_ARROW = 0x800, OVAL_ARROW = 8, BRIGHTNESS = 2, ALIGN_LEFT = 1, CAN_ROTATE = 19;
    private static final int SELECT_CELLS = 3, WHOLE_TABLE = 0, ONE_CELL = 3, LEAVE_CELLS = 2, BELOW = 3;
    private static final int INSERT = 0, DELETE = 1, SPLIT = 1, NEITHER = 0, ROWS = 1, COLUMNS = 2, BOTH = 3, UNDO = 1;
    private static final int ALL_LINES = 0xF, SHADING = 0x100, COLORS = 0x200, STYLES = 0x400, NAMED_LINES = 0x800;

    private final Probe probe = new Probe();
    private int rectangleX, rectangleY;

    private ObjectSession() throws IOException {}

    /** Takes the folder of the engine's library. The working folder has photo.jpg. */
    public static void main(String[] arguments) throws Exception {
        System.load(Path.of(arguments[0], "libkxengine.so").toString());
        try (ObjectSession session = new ObjectSession()) {
            session.draw();
            session.arrange();
            session.retouch();
            session.formatTable();
            session.evenOutTable();
        }
    }

    private void draw() throws Exception {
        create("objects.docx", 0);
        step("line", () -> ISetLineShape(1, 2, 40, 0xFF0000FF));
        ISetObjectAttribute(START_ARROW, 0, 0, 0, 0, 0, 0, 0, OVAL_ARROW, 0, 0);
        System.out.println("look of the line: " + describeLook());
        step("rectangle", () -> IInsertShape(RECTANGLE));
        step("filled", () -> ISetObjectAttribute(FILL | LINE_WIDTH | START_ARROW, 0xFF00FF00, 0, 0, 60, 0, 0, 0, OVAL_ARROW, 0, 0));
        step("style", () -> ISetShapeStyle(8));
        step("other style", () -> ISetShapeStyleNum(15));
        step("shadow", () -> ISetShadowStyle(2));
        step("size", () -> ISetObjResize(60, 30));
        ISetTextWrapType(BEHIND_TEXT);
        System.out.println("wrap: " + IGetTextWrapType());
        System.out.println("look: " + describeLook());
        ISetTextWrapType(BEFORE_TEXT);
        settle();
        int x = rectangleX = centerX(), y = rectangleY = centerY();
        ISetObjTextEdit();
        type("inside");
        IReleaseObject();
        settle();
        System.out.println("caret: " + ITavloGetCaretStatus());
        tap(x - 110, y);
        System.out.println("text in the shape: " + ITavloGetObjectText());
        step("turned", () -> IRotateFrame(30));
        step("deleted", this::ISetObjDelete);
        for (int i = 0; i < 2; ++i) IRedoUndo(UNDO);
        step("shape at a point", () -> IInsertShapeEx(ELLIPSE, 150, 600, 3));
    }

    private String describeLook() throws Exception {
        KX.XWP_GRAP_ATTR_INFO look = new KX.XWP_GRAP_ATTR_INFO();
        IGetXWPGrapAttrInfo(look);
        return probe.describe(look);
    }

    private void arrange() {
        step("template", () -> ISetTemplateShape(ELLIPSE, 0xFFFF8800));
        int x = centerX(), y = centerY();
        step("dragged onto the rectangle", () -> {
            touch(DOWN, x, y);
            touch(MOVE, rectangleX, y);
            touch(MOVE, rectangleX + 110, rectangleY);
            touch(UP, rectangleX + 110, rectangleY);
        });
        step("order", () -> ISetObjPos(TO_BACK));
        ISetMultiSelect(1);
        tap(rectangleX - 60, rectangleY);
        step("aligned", () -> ISetMultiObjectAlign(ALIGN_LEFT));
        int[] second = new int[12];
        IGetMultiSelectPointInfo(1, second);
        System.out.println("second of them: " + Arrays.toString(second));
        ISetFrameGroup(1);
        System.out.println("selected once they are a group: " + ITavloIsSelectedFrame());
        ISetMultiSelect(0);
    }

    private void retouch() throws IOException {
        byte[] photo = Files.readAllBytes(Path.of("photo.jpg"));
        step("picture", () -> IRawImageInsert(photo, 0, 0, FRAME, 0, 0, false, ""));
        step("brighter", () -> ISetImageEffect(BRIGHTNESS | MIRROR, 40, 0, 0, 1, 0));
        System.out.print("can be turned: " + points[CAN_ROTATE]);
        ISetCroppingMode(1, 0);
        settle();
        System.out.println(", while it is cropped: " + points[CAN_ROTATE]);
    }

    private void formatTable() throws Exception {
        create("table.docx", 0);
        step("table", () -> ICreateTable(3, 3, 0, 2));
        step("row added", () -> ICellInsertDelete(INSERT, BELOW));
        step("row deleted", () -> ICellInsertDelete(DELETE, 0));
        tap(150, 125);
        step("split", () -> ICellMergeSeparate(SPLIT, 1, 3));
        step("cell", () -> ICaretMark(SELECT_CELLS, ONE_CELL));
        step("out of the cells", () -> ICaretMark(LEAVE_CELLS, 0));
        step("cells", () -> ICaretMark(SELECT_CELLS, WHOLE_TABLE));
        short[] places = new short[4];
        System.out.println(IGetCellMarkRectInfo(places, 4) + " cells, the first at " + Arrays.toString(places));
        step("equal", () -> ICellEqualWidthHeight(BOTH));
        step("table style", () -> ISetTableStyleNum(5));
        step("cell lines", () -> ISetCellProperty(ALL_LINES | SHADING | STYLES | COLORS, 1, 40, 0xFFFF0000, 0xFFFFFF00));
        step("borders", () -> ISetBorder(NAMED_LINES | ALL_LINES | STYLES | COLORS, 0x22220000, 0xFF00FF00, 0xFF00FF00,
                0xFF00FF00, 0xFF00FF00, 0, 0, 0, 0, 0));
        step("colors", () -> ISetColors(FILL, 0xFF00FFFF, 0));
        KX.CELL_PROPERTY cell = new KX.CELL_PROPERTY();
        IGetCellProperty(cell);
        KX.GUI_BORDER_EVENT border = new KX.GUI_BORDER_EVENT();
        IGetBorderProperty(border);
        KX.XWP_SPLITCELL_MAXNUM most = new KX.XWP_SPLITCELL_MAXNUM();
        IGetXWPSplitCellMaxNum(most);
        System.out.println("cell: " + probe.describe(cell) + "\nborder: " + probe.describe(border) + "\nsplit into: "
                + probe.describe(most));
        System.out.println("can be deleted: " + ICanCellDelete() + ", status " + IGetXWPCellStatusInfo());
    }

    private void evenOutTable() {
        create("uneven.docx", 0);
        ICreateTable(2, 2, 0, 0);
        ICellMergeSeparate(SPLIT, 1, 2);
        type("a tall\ncell");
        ICaretMark(SELECT_CELLS, WHOLE_TABLE);
        for (int sides : new int[] {NEITHER, ROWS, COLUMNS}) {
            ICellEqualWidthHeight(sides);
            settle();
            short[] places = new short[20];
            IGetCellMarkRectInfo(places, places.length);
            System.out.println("cells: " + Arrays.toString(places));
        }
    }
}
