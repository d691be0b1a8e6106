package com.zephalind.kxengine;

/**
 * The numbers and records of KxNative. The numbers come first, in a class for each subject. They are followed by
 * the records: the app makes one and passes it, and the native fills it, or reads it. A record within another is
 * there from the start. Colours are 0xFFRRGGBB, and 0 is none. Positions and sizes are pixels of the screen unless
 * a comment names another unit.
 */
public final class KX {
    private KX() {}

    // ---- What has happened

    /**
     * Why something failed: OnLoadFail, OnPageMove, OnSaveDoc and others. Any other number below 0 is a failure
     * too.
     */
    public static final class Failure {
        public static final int OUT_OF_MEMORY = -1, DAMAGED_PRESENTATION = -2,
                /** The name's ending is of no kind that can be opened or written, or a note is damaged. */
                UNKNOWN_KIND = -3,
                /**
                 * There is no such file, it is damaged, or protected in a way that the engine does not know: then a
                 * DOCX, XLSX or PPTX file begins with the bytes D0 CF 11 E0.
                 */
                CANNOT_OPEN = -4,
                /** IOpenEx opens it. */
                PASSWORD_NEEDED = -5,
                /** The folder takes no file, or the disk is full. The old file is as it was. */
                CANNOT_CREATE_FILE = -16,
                /** The disk is full, or something in the way. The old file is as it was. */
                CANNOT_WRITE_FILE = -17, WRONG_PASSWORD = -22,
                /** The pages to export do not exist. */
                NO_SUCH_PAGE = -23,
                /** A page could not be added to the PDF. */
                PAGE_NOT_ADDED = -24,
                /** The file holds more than was read of it (see PageMoved), and stays as it is: save as another one. */
                READ_IN_PART = -25,
                /** Files that are not open have to wait for IFinalize. */
                ENGINE_RUNS = -256;
    }

    /** OnPageMove, beside those of Failure. */
    public static final class PageMoved {
        public static final int DONE = 1,
                /**
                 * The memory does not suffice for all of the document, or its file is damaged. It can be edited, but
                 * may have to be saved as another file: see Failure.READ_IN_PART. Told once, as soon as it is known.
                 */
                OPENED_IN_PART = 16, READ_IN_PART = 32;
    }

    /** OnSaveDoc and OnPreSaveDoc, beside those of Failure. */
    public static final class Saved {
        public static final int DONE = 1,
                /** The file is written, but has no place for all: the document still counts as modified. */
                IN_PART = 16,
                /** Something else ended the save, such as ICancel. The old file is as it was. */
                ENDED = 48;
    }

    /** OnSearchMode: how a search goes on. */
    public static final class Search {
        public static final int FOUND = 1, NOT_FOUND = 2,
                /** Not found in a workbook or a document that is only shown, or not possible there. */
                NOTHING = 0, BEGUN = 3,
                /** There are no further matches. The next search starts again. */
                NO_MORE = 16,
                /** It was ended on its way. */
                ENDED = 17,
                /** The page that is being searched now. */
                ON_PAGE = 32, REPLACED_ALL = 49,
                REPLACED_ONE = 51;
        /** The direction, and what ISetReplace replaces; 0 is neither. */
        public static final int BACKWARD = 1, REPLACE_ONE = 1, REPLACE_ALL = 2;
    }

    /** The options of ISheetFindReplace, which can be added. */
    public static final class SheetSearch {
        public static final int MATCH_CASE = 2, WHOLE_CELL = 4, BACKWARD = 8, REPLACE_ALL = 16, REPLACE_ONE = 32;
    }

    /** OnProgressStart and OnProgress. */
    public static final class Progress {
        public static final int LOADING = 0, SAVING = 1, PRINTING = 2, SEARCHING = 3;
    }

    /** OnNotify. */
    public static final class Notice {
        public static final int LAYOUT_CHANGED = -256,
                /** What was asked for last is not possible there. */
                REFUSED = -257, RECALCULATED = -258;
        /** The text was scrolled to its edge. */
        public static final int LEFT_EDGE = 3, RIGHT_EDGE = 4, TOP_EDGE = 5, BOTTOM_EDGE = 6;
    }

    /** OnSheetEdit, OnSheetSort and other answers of workbooks that tell a result. */
    public static final class SheetResult {
        public static final int NOTHING_DONE = 0, DONE = 1, REFUSED = -1, NO_SUCH_SHEET = -2,
                /** Sheets are still being read: ask again after OnTotalLoadComplete. */
                STILL_READING = -3,
                LAST_SHEET = -4, PROTECTED = -5, MERGED_CELLS = -6,
                /** What is being typed has a fault, and stays open. */
                ENTRY_STAYS_OPEN = -20;
    }

    // ---- Documents and pages

    /** What IGetEditorMode tells of a document that is no text, note or presentation in its editor. */
    public static final class Kind {
        public static final int PAGES = 0, TEXT = 1, SHEET = 2, SLIDES = 3;
    }

    /** CONFIG_INFO.nDocExtType: by the ending of the file's name. Templates count as documents. */
    public static final class FileKind {
        public static final int UNKNOWN = 0, PPT = 1, DOC = 2, XLS = 5, PDF = 6, HTM = 7, HTML = 8, MHT = 9, MHTML = 10,
                SMS = 11, TXT = 12, DOCX = 18, PPTX = 19, XLSX = 20, FIRST_PICTURE = 21, LAST_PICTURE = 31, NOTE = 39;
    }

    /** IMovePage. */
    public static final class Page {
        public static final int FIRST = 0, PREVIOUS = 1, END_OF_PREVIOUS = 2, NEXT = 3, START_OF_NEXT = 4, LAST = 5,
                /** The page with the number that is passed. */
                NUMBER = 6;
    }

    /** ISetViewMode. */
    public static final class View {
        public static final int FIT_WIDTH = 1, FIT_HEIGHT = 2, ACTUAL_SIZE = 3, FIT_PAGE = 4,
                /** On or off: one page as a single picture. */
                PAGE_PICTURE = 5,
                /** On or off: the text in lines as wide as the screen. */
                FIT_TEXT = 6;
    }

    /** IScroll, and how far the first four go: a number of pixels, or one of the last two. */
    public static final class Scroll {
        public static final int UP = 0, DOWN = 1, LEFT = 2, RIGHT = 3, TO_START = 4, TO_END = 5, BY = 6;
        public static final int FAR = -1, SCREEN = -2;
    }

    /** The parts of a pinch or a drag, for ISetZoom, IZoomInOut and IScroll. */
    public static final class Gesture {
        public static final int SINGLE = 0, STEP = 1, END = 2;
    }

    /** IThumbnail. */
    public static final class Thumbnails {
        public static final int END = 0, IN_BACKGROUND = 1, TWO_PAGES = 2, AROUND_CURRENT_PAGE = 3, FROM_PAGE = 4;
    }

    /** The options of ISetPrint, ISetPrintEx and IPreSetPrintEx: one of the first three, and the others added. */
    public static final class Print {
        public static final int JPEG_FILES = 0, BITMAPS = 1, PNG_FILES = 2,
                /** Wide pages go across an upright paper. */
                TURN_WIDE_PAGES = 0x100;
        /** The paper: A4 in so many dots per inch. 0 takes the screen's. */
        public static final int DPI_72 = 1, DPI_100 = 2, DPI_150 = 3, DPI_200 = 4, DPI_300 = 5, DPI_600 = 6;
    }

    /** ISetPaperInfo: the values that it is to set, which can be added, and then those of PAPER and MARGINS. */
    public static final class Paper {
        public static final int SETS_PAPER = 1, SETS_MARGINS = 2, SETS_ORIENTATION = 4, SETS_COLUMNS = 8;
        public static final int A3 = 0, A4 = 1, A5 = 2, LETTER = 3, OTHER = 4;
        public static final int NORMAL_MARGINS = 0, NARROW_MARGINS = 1, WIDE_MARGINS = 2, OWN_MARGINS = 3;
    }

    // ---- Fingers, keys and the clipboard

    /** IHIDAction. */
    public static final class Touch {
        public static final int DOWN = 0, MOVE = 1, UP = 2,
                /** Selects a word, or begins to write into a cell. In a PDF it is the long press. */
                DOUBLE_TAP = 3,
                /** While the finger is still down. */
                LONG_PRESS = 4,
                /** Another app has taken the finger. */
                CANCEL = 5;
    }

    /** Keys of ICharInsert, and those that are held during IHIDAction. */
    public static final class Key {
        public static final int BACKSPACE = 8, TAB = 9, SHIFT = 16, CONTROL = 17;
    }

    /** ICharInsert. */
    public static final class Type {
        public static final int INSERT = 0,
                /** Replaces the syllable that an input method is composing. */
                OVERWRITE = 1, DELETE = 2;
    }

    /** ICaretMove. */
    public static final class Caret {
        public static final int UP = 0, DOWN = 1, LEFT = 2, RIGHT = 3, HOME = 4, END = 5, PAGE_UP = 6, PAGE_DOWN = 7;
    }

    /** ICaretMark: what the keys of ICaretMove do from now on. */
    public static final class Mark {
        public static final int EXTEND_TEXT = 0, MOVE_IN_TABLE = 1, LEAVE_CELLS = 2, SELECT_CELLS = 3, END = 4;
        /** Which cells SELECT_CELLS selects. */
        public static final int TABLE = 0, ROWS = 1, COLUMNS = 2, CELL = 3, BLOCK = 4;
    }

    /** IRedoUndo. */
    public static final class Undo {
        public static final int REDO = 0, UNDO = 1, REDO_ALL = 2, UNDO_ALL = 3;
    }

    /** IEditDocument: the action, and what the text that it pastes is. */
    public static final class Clipboard {
        public static final int CUT = 0, COPY = 1, PASTE = 2,
                /** In workbooks: the values and formulas without their formats. */
                PASTE_CONTENTS = 3;
        public static final int PLAIN_TEXT = 0, HTML = 1,
                /** What OnEditCopyCut has told. */
                OWN = 2,
                /** In workbooks: the path of a picture. */
                PICTURE_FILE = 2;
        /** OnEditCopyCut. */
        public static final int TEXT = 1, PICTURE = 2;
    }

    /** IGetEditStauts and XWP_OP_INFO.nStatusOP: bits. */
    public static final class Status {
        public static final int CAN_REDO = 0x1, CAN_UNDO = 0x2, IDLE = 0x4, MODIFIED = 0x10, IN_TABLE = 0x20,
                CAN_PASTE_CELLS = 0x200, CELLS_SELECTED = 0x800, EDITS_TEXT = 0x8000,
                /** ISetFormCopyPaste has a format to paste. */
                HAS_COPIED_FORMAT = 0x10000, SEVERAL_OBJECTS = 0x20000, AT_MEMO = 0x40000;
    }

    // ---- Characters and paragraphs

    /**
     * ISetFontAttribute: its mask has a SETS_ bit for each thing that it is to change, and its flags tell whether
     * that is on then. Bold: mask SETS_BOLD, flags BOLD. No longer bold: mask SETS_BOLD, flags 0.
     */
    public static final class Font {
        public static final int SUPERSCRIPT = 0x1, SUBSCRIPT = 0x2, IMPRINT = 0x4, EMBOSS = 0x8, OUTLINE = 0x20,
                STRIKE_THROUGH = 0x80, UNDERLINE = 0x100, ITALIC = 0x200, BOLD = 0x400;
        public static final int SETS_FONT = 0x3, SETS_SIZE = 0x4, SETS_BOLD = 0x20, SETS_ITALIC = 0x40,
                SETS_UNDERLINE = 0x80, SETS_STRIKE_THROUGH = 0x100, SETS_OUTLINE = 0x200, SETS_SUBSCRIPT = 0x1000,
                SETS_SUPERSCRIPT = 0x2000, SETS_TEXT_COLOR = 0x4000, SETS_HIGHLIGHT = 0x8000, SETS_EMBOSS = 0x10000,
                SETS_IMPRINT = 0x20000;
    }

    /** IParagraphAlign and ISetParaAttribute. TOP to BOTTOM place the text in its frame or cell. */
    public static final class Align {
        public static final int LEFT = 0, RIGHT = 1, CENTRE = 2, JUSTIFIED = 3, TOP = 4, MIDDLE = 5, BOTTOM = 6;
    }

    /** The mask of ISetParaAttributeMask, and the rules for the space between lines. */
    public static final class Paragraph {
        public static final int SETS_ALIGNMENT = 0x1, SETS_LINE_SPACING = 0x8, SETS_SPACE_BEFORE = 0x10,
                SETS_FIRST_LINE = 0x20, SETS_LEFT_MARGIN = 0x40, SETS_RIGHT_MARGIN = 0x80,
                SETS_VERTICAL_ALIGNMENT = 0x200, SETS_SPACE_AFTER = 0x1000, SETS_DIRECTION = 0x100000,
                SETS_TEXT_FLOW = 0x200000;
        public static final int POINTS_MORE = 0, PERCENT = 1, EXACT = 2, AT_LEAST = 3;
        /** IBulletNumbering: ends the list. */
        public static final int NO_LIST = -1;
    }

    /** IBookmarkEditor, and ISetMemoView for the memos of a text. */
    public static final class Place {
        public static final int ADD_BOOKMARK = 0, GO_TO_BOOKMARK = 1, DELETE_BOOKMARK = 2;
        public static final int SHOW_MEMOS = 0, CURRENT_MEMO = 1, NEXT_MEMO = 2;
    }

    // ---- Tables in texts

    /** ICellInsertDelete: where new cells go, and what is deleted. ICellEqualWidthHeight: what becomes equal. */
    public static final class Table {
        public static final int LEFT = 0, RIGHT = 1, ABOVE = 2, BELOW = 3;
        public static final int ROWS = 0, COLUMNS = 1;
        public static final int EQUAL_ROWS = 1, EQUAL_COLUMNS = 2, EQUAL_BOTH = 3;
    }

    /** IGetXWPCellStatusInfo: bits for where the caret is, and what is possible there. */
    public static final class TableStatus {
        public static final int CARET_IN_CELL = 0x20, DELETE_COLUMNS = 0x40, DELETE_ROWS = 0x80, MERGE = 0x100,
                CELLS_SELECTED = 0x800, INSERT = 0x1000, EQUAL_COLUMNS = 0x2000, EQUAL_ROWS = 0x4000;
    }

    /** ISetCellProperty and ISetBorder: the lines, and what is to be set. They can be added. */
    public static final class Border {
        public static final int LEFT = 0x1, TOP = 0x2, RIGHT = 0x4, BOTTOM = 0x8, INNER_VERTICAL = 0x10,
                INNER_HORIZONTAL = 0x20, DOWN_DIAGONAL = 0x40, UP_DIAGONAL = 0x80;
        public static final int SETS_FILL = 0x100, SETS_COLOR = 0x200, SETS_STYLE = 0x400,
                /** ISetBorder: only the lines that are named. Else it changes all. */
                NAMES_LINES = 0x800;
    }

    /** How a line or border looks, and the arrows at its ends. */
    public static final class Line {
        public static final int NONE = 0, THIN = 1, WIDE = 2, DASHED = 3, DOTTED = 4, DASH_DOT = 9, DASH_DOT_DOT = 11,
                /** In answers: several lines that differ. */
                MIXED = 14, SOLID = 15;
        /** ISetLineShape. */
        public static final int ARROW_AT_START = 1, ARROW_AT_END = 2, ARROWS_AT_BOTH = 3;
        /** ISetObjectAttribute: that at the start, and 16 times that at the end. */
        public static final int TRIANGLE = 1, STEALTH = 2, DIAMOND = 4, OVAL = 8;
    }

    // ---- Objects and pictures

    /** What is selected, or under a finger. */
    public static final class ObjectType {
        public static final int NONE = 0, CELLS = 2, TABLE = 4, PICTURE = 5,
                /** What the pen has drawn. */
                SHAPE = 6,
                /** Also all shapes that can be written in: XWP_GRAP_ATTR_INFO.nShapeType tells which. */
                TEXT_BOX = 7, CHART = 8, LINE = 9, GROUP = 10,
                /** The place for a picture, without one. */
                EMPTY_PICTURE = 13;
    }

    /** IInsertShape: the usual ones. Its comment tells where the others are. */
    public static final class Shape {
        public static final int LINE = 101, ARROW = 102, DOUBLE_ARROW = 103, RECTANGLE = 201, DIAMOND = 204,
                ROUNDED_RECTANGLE = 205, ELLIPSE = 206, TRIANGLE = 207, HEART = 221, RIGHT_ARROW = 301,
                LEFT_ARROW = 302, UP_ARROW = 303, DOWN_ARROW = 304, STAR = 504, SPEECH_BUBBLE = 601;
    }

    /** The mask of ISetObjectAttribute. */
    public static final class Look {
        public static final int SETS_FILL = 0x1, NO_FILL = 0x2, SETS_LINE_COLOR = 0x10, SETS_LINE_WIDTH = 0x20,
                SETS_DASH = 0x40, SETS_SIZE = 0x100, SETS_START_ARROW = 0x800, SETS_END_ARROW = 0x1000,
                SETS_TRANSPARENCY = 0x8000;
        /** ISetColors. */
        public static final int FILL = 1, LINES = 2;
    }

    /** The mask of ISetImageEffect. */
    public static final class Effect {
        public static final int SETS_TRANSPARENCY = 0x1, SETS_BRIGHTNESS = 0x2, SETS_CONTRAST = 0x4, SETS_MIRROR = 0x40,
                SETS_FLIP = 0x80;
    }

    /** ISetTextWrapType: how the text goes around an object. */
    public static final class Wrap {
        public static final int BEFORE_TEXT = 0, IN_LINE = 1, TOP_AND_BOTTOM = 2, SQUARE = 3, BEHIND_TEXT = 4;
    }

    /** ISetObjPos, ISetFrameGroup and ISetMultiObjectAlign. */
    public static final class Arrange {
        public static final int FORWARD = 1, BACKWARD = 2, TO_FRONT = 3, TO_BACK = 4;
        public static final int GROUP = 1, UNGROUP = 2;
        public static final int LEFT = 1, CENTRE = 2, RIGHT = 3, TOP = 4, MIDDLE = 5, BOTTOM = 6, SPREAD_ACROSS = 7,
                SPREAD_DOWN = 8;
    }

    /** Where IImageInsert puts its picture. */
    public static final class Picture {
        public static final int NEW_OBJECT = 0, PAGE_BACKGROUND = 1, PAGE_FOREGROUND = 2,
                /** In place of the one that is selected. */
                SELECTED_OBJECT = 3;
    }

    /** ISetPenMode. */
    public static final class Pen {
        public static final int OFF = 0, DRAW = 1, SELECT_STROKES = 2, SELECT_TEXT = 3;
    }

    /**
     * The elements of the array that OnObjectPoints passes. Sizes and positions are pixels but for the last row.
     *
     * <p>Selected text has two handles, which the app draws: one above its start, on LEFT and TOP, and one below its
     * end, on RIGHT and BOTTOM. The finger takes them there, 30 pixels to each side and up to 70 away from the text.
     * The text then follows at 45 pixels from the finger, which would hide it; in a PDF at the distance that it had.
     *
     * <p>A selected object is resized by its corners and the middles of its sides, and turned by a handle 55 pixels
     * above it. The finger may be 26 pixels off. All these numbers are for up to 240 dots per inch, and grow with more.
     */
    public static final class Points {
        public static final int
                /** 1 when an object is selected. */
                HAS_OBJECT = 0,
                /** The object's box; of selected text the top of its start, and the bottom of its end. */
                LEFT = 1, TOP = 2, RIGHT = 3, BOTTOM = 4, ROTATION = 5,
                /** One of ObjectType, 3 for text; in a workbook 1 for cells, 11 for rows and 12 for columns. */
                TYPE = 8,
                /** While it is dragged: 1 moved, 2 resized, 3 turned, and where it would be then. */
                DRAG = 9, DRAG_LEFT = 11, DRAG_TOP = 12, DRAG_RIGHT = 13, DRAG_BOTTOM = 14, DRAG_ROTATION = 15,
                OBJECT_ID = 16, CAN_TURN = 19, CAN_RESIZE = 38,
                /** The handles of cells for the app to draw: two at most, three elements each (x, y, kind). */
                HANDLE_COUNT = 26, FIRST_HANDLE = 27,
                /** Millimetres. */
                WIDTH = 6, HEIGHT = 7;
    }

    // ---- Notes

    /** What the app uses an object of a note for: the types of ISetObjectType that the engine treats specially. */
    public static final class NoteObject {
        public static final int VIDEO = 7, CLIP_ART = 8, SIGNATURE = 20,
                /** It stays at its level when it is selected. */
                FIXED_ORDER = 24,
                /** It has no handles at its sides. */
                CORNER_HANDLES = 25, START_TIME = 26, END_TIME = 27;
    }

    /** ITavloSearchObject and IPreSearchObject. */
    public static final class ObjectSearch {
        public static final int TAG = 0, FAVORITE = 1, TYPE = 2, NAME = 3, CLIP_ART = 4;
    }

    /** The pictures that lists of notes show. IGetTVKImageEx takes several, added. */
    public static final class NoteImage {
        public static final int COVER = 1, CAPTURE = 2, THUMBNAIL = 4;
    }

    // ---- Slides

    /** ISlideAddMove, and what is on a new slide. */
    public static final class Slide {
        public static final int DUPLICATE = 0, INSERT = 1, DELETE = 2, DOWN = 3, UP = 4,
                /** The current slide, to the place that is passed. */
                MOVE_TO = 5;
        public static final int BLANK = 1, TITLE_SLIDE = 2, TITLE = 3, TITLE_AND_TEXT = 4, TWO_TEXTS = 5, TEXT = 6,
                TEXT_AND_PICTURE = 7, TITLE_AND_PICTURE = 8;
    }

    // ---- Workbooks

    /** ISheetEdit and OnSheetEdit. */
    public static final class Sheet {
        public static final int INSERT = 0, DELETE = 2, RENAME = 3, MOVE = 4;
    }

    /** ISheetInsertCell: what makes room, or closes the gap. ISheetClear: what goes. */
    public static final class Cells {
        public static final int SIDEWAYS = 0, DOWNWARDS = 1, WHOLE_ROWS = 2, WHOLE_COLUMNS = 3;
        public static final int CLEAR_FORMATS = 0, CLEAR_CONTENTS = 1, CLEAR_ALL = 2;
        /** IGetCellType; 0 when all selected ones are empty. */
        public static final int ONE_VALUE = 256, SEVERAL_VALUES = 512;
    }

    /** ISheetInputField: how the app's field ends an entry, and where the selection goes then. */
    public static final class Entry {
        public static final int ENTER = 0, CANCEL = 1, DOWN = 2, UP = 3, RIGHT = 4, LEFT = 5;
    }

    /** ISheetFunction. */
    public static final class Function {
        public static final int SUM = 0, MAX = 1, MIN = 2, AVERAGE = 3, COUNT = 4;
    }

    /** ISheetFormat. */
    public static final class Number {
        public static final int UNCHANGED = -1, GENERAL = 0, NUMBER = 1, CURRENCY = 2, DATE = 3, TIME = 4, PERCENT = 5,
                FRACTION = 6, SCIENTIFIC = 7, TEXT = 8;
        public static final int NO_CURRENCY = 0, WON = 1, DOLLAR = 2, POUND = 3, EURO = 4, YEN = 5, YUAN = 6;
        /** Amounts below 0. */
        public static final int RED_IN_PARENTHESES = 0, IN_PARENTHESES = 1, RED = 2, MINUS = 3, RED_MINUS = 4;
    }

    /** ISheetSetAlignment, and what IGetFormatInfo tells; 0 leaves the alignment as it is. */
    public static final class CellAlign {
        public static final int LEFT = 265, CENTRE = 266, RIGHT = 267, JUSTIFIED = 268;
        public static final int TOP = 269, MIDDLE = 270, BOTTOM = 271;
    }

    /** The charts of workbooks, texts and slides. */
    public static final class Chart {
        public static final int COLUMN = 0, BAR = 1, PIE = 2, LINE = 3, SCATTER = 4, AREA = 5, DOUGHNUT = 6, RADAR = 7,
                SURFACE = 8, BUBBLE = 9, STOCK = 10;
        public static final int SERIES_IN_ROWS = 0, SERIES_IN_COLUMNS = 1;
        public static final int NO_LEGEND = 0, LEGEND_LEFT = 1, LEGEND_TOP = 2, LEGEND_RIGHT = 3, LEGEND_BOTTOM = 4,
                LEGEND_IN_CORNER = 5;
        /** IChartAxesInfo: what an axis shows, added. */
        public static final int AXIS_LINE = 1, AXIS_LABELS = 2, AXIS_TITLE = 4;
        /** ISetXwpChart: what it changes, added; 0 inserts a new chart. */
        public static final int CHANGES_TYPE = 0x0C1, CHANGES_TITLE = 0x004, CHANGES_X_TITLE = 0x008,
                CHANGES_Y_TITLE = 0x010, CHANGES_LEGEND = 0x020, CHANGES_DATA = 0x200;
    }

    /** IChartDataLabelInfo: where the values stand. */
    public static final class ChartLabels {
        public static final int NONE = 0, OUTSIDE_END = 1, INSIDE_END = 2, CENTRE = 3, INSIDE_BASE = 4, ABOVE = 5,
                BELOW = 6, LEFT = 7, RIGHT = 8, BEST_FIT = 9, USUAL = 10;
        /** nFlag: the places that the chart has. For stacks CENTRE, INSIDE_END and INSIDE_BASE. */
        public static final int OF_STACKS = 15,
                /** Those, and OUTSIDE_END. */
                OF_COLUMNS = 31,
                /** CENTRE, INSIDE_END, OUTSIDE_END and BEST_FIT. */
                OF_PIES = 55,
                /** CENTRE, LEFT, RIGHT, ABOVE and BELOW. */
                OF_POINTS = 963,
                /** Only the usual one. */
                OF_OTHERS = 1025;
    }

    // ---- Records

    /** Cells, counted from 0, and where they are on the screen. -1 when there are none. */
    public static class RANGE {
        public int nRow1, nCol1, nRow2, nCol2, nLeft, nTop, nRight, nBottom;
    }

    /**
     * A named place in a document. The path is that of the file that keeps such places, empty for the usual one.
     */
    public static class BOOK_CLIP {
        public String szClipName, szFilePath;
    }

    /** A document that was closed, with the name that the app has given to the place where it was left. */
    public static class BOOKMARK_LABEL {
        public String szLabel, szFilePath;
    }

    /**
     * The view. Zooms are percent. bBGLoad: pages are still being loaded. nReflowState: 1 while the text is laid
     * out for the screen, 2 when it always is. nDocExtType: one of FileKind.
     */
    public static class CONFIG_INFO {
        public static class SCROLLINFO {
            public boolean possibleScrollLeft, possibleScrollUp, possibleScrollRight,
                    possibleScrollDown, possibleScrollPrevPage, possibleScrollNextPage;
        }

        public int nCurPage, nTotalPages, bBGLoad, nZoomRatio, nRotateAngle, nMinZoom, nMaxZoom,
                nReflowState, nZoomLevel, bContinuousMode, nFitToWidthZoomValue,
                nFitToHeightZoomValue, nDocExtType, nOnlyOnePage;
        public SCROLLINFO scrollInfo = new SCROLLINFO();
    }

    /**
     * The settings of the viewer. Fill one with IGetProperties, change what you want, and pass it to
     * ISetProperties. Until bDrawDirtyBitmap is 1, PDFs and pictures do not follow a pinch. These are only stored:
     * nBookmarkType, nFrameBufferSwap, bVariableScale, bFixedWidth, nThumbnailPercent, bDualDisplay,
     * nGrayLevelForImage, the nDef fields, the margins from nStLeftMgn on, dwPageMapColor, dwPageMapViewColor, and
     * what concerns comics.
     */
    public static class PROPERTIES {
        public static class PAGEMAPPROPERTIES {
            public int bExternalPagemap, bBluringPagemap, nPagemapWidth, nPagemapHeight;
        }

        public int byPageEdgeWidth, byPageEdgePosition, bPageOutline, dwBgColor, dwEdgeColor,
                dwOutlineColor, dwPageMapColor, dwPageMapViewColor, nUseBookmark, nBookmarkType,
                nScrollType, nFrameBufferSwap, bMakeThumbnailImage, nMakeThumbnailPages,
                bVariableScale, bFixedWidth, nThumbnailPercent, nSearchMarkingMode, bDrawDirtyBitmap,
                bDualDisplay, nZoomPhase, nGrayLevelForImage, nDefLineSpace, nDefAlignment,
                nDefCharSpace, nMaxBookclipValue, nPageMargin, nSeperateModeAtComics,
                bUseOriginImageAtComics, nDirectionAtComics, dwSearchMarkSelectColor, nStLeftMgn,
                nStTopMgn, nStRightMgn, nStBottomMgn, nEndLeftMgn, nEndTopMgn, nEndRightMgn,
                nEndBottomMgn;
        public PAGEMAPPROPERTIES pagemapProperties = new PAGEMAPPROPERTIES();
    }

    /** How far the page is scrolled, and its size at the present zoom. The map is always 0. */
    public static class SCREEN_INFO {
        public int nX, nY, nWidth, nHeight, nMapX, nMapY, nMapWidth, nMapHeight;
    }

    /** A note that is not open: whether it is locked, and has tags, favorite pages or recordings. */
    public static class TAVLO_PROPERTY {
        public boolean bLock, bTag, bFavorite, bRecord;
        public int nCoverIndex, nTemplateInfo, nTotalPages;
    }

    /** The pages that one text goes on over. */
    public static class TAVLO_TAGGUIPAGELINKRANGE {
        public int nPageStart, nPageEnd;
    }

    /** The zoom in percent, and where the corner of the pages is on the screen. */
    public static class TAVLO_SET_ZOOM_EVENT {
        public int nZoom, nXOrgPos, nYOrgPos;
    }

    /** An object under the finger: one of ObjectType, and its id or -1. */
    public static class TAVLO_OBJECT_TYPE_ID {
        public int Objtype, ObjID;
    }

    /** The picture of an object: the bytes of its file, its size in its own pixels, and the bits of each. */
    public static class TAVLO_RAW_IMAGE_INFO {
        public int nRawImageSize, nWidth, nHeight, nBits;
    }

    /** What the app has stored with an object under a name: a text, a number or a rectangle. */
    public static class TAVLO_VALUEDATA {
        public String stringValue;
        public int intValue, rcLeft, rcTop, rcRight, rcBottom;
    }

    /** The name of such a value. nObjectID is 1 when there is one. */
    public static class TAVLO_NAMEDATA {
        public int nObjectID;
        public String strName;
    }

    /** Paragraph and character, from 0. bCorrectValue is 0 while there is no caret. */
    public static class CARET_POS {
        public int bCorrectValue, nParaPos, nColPos;
    }

    /**
     * Where to draw the caret. bCaret: 0 hidden, 1 a caret, 2 text is selected, 5 out of sight, 7 an object is
     * selected. bOnlyCaretMove: the last request changed nothing else.
     */
    public static class CARET_INFO {
        public int nType, nX, nY, nWidth, nHeight, bCaret, bOnlyCaretMove;
    }

    /**
     * The size in points; nFontAtt: the flags of Font. nMaskFontAtt: SETS_FONT, SETS_SIZE, SETS_TEXT_COLOR and
     * SETS_HIGHLIGHT where the whole selection has the same. nType, nWidth and nHeight are always 0.
     */
    public static class FONT_INFO {
        public int nType;
        public String szFontName;
        public int nFSize, nFontAtt, nMaskFontAtt, nFColor, nBColor, nWidth, nHeight;
    }

    /** nBulletMode: 0 bullets, 1 numbers, -1 no list. nBulletType: 1 to 5 as in IBulletNumbering, 0 another. */
    public static class BULLET_TYPE {
        public int nBulletMode, nBulletType;
    }

    /**
     * What ISetParaAttributeMask sets. nVAlignType and nHAlignType: of Align. Distances are points. nLineSpace: of
     * Paragraph.
     */
    public static class SET_PARAATT_INFO {
        public int nVAlignType, nHAlignType, nLeftMarginValue, nRightMarginValue, FirstLineType,
                FirstLineValue, nLineSpace, nLineSpaceValue, ParaTopValue, ParaBottomValue,
                nLineHeight, nParaDirection, nTextFlow;
    }

    /** bUse: it is a link. bReDraw: the text is selected, and no link yet. */
    public static class HYPERLINK_INFO {
        public String szHyperText, szHyperLink;
        public int bUse, bReDraw;
    }

    /** The size of the whole document, and how far it is scrolled. bGaroScroll: it is wider than the screen. */
    public static class SCROLLINFO_EDITOR {
        public int nWidth, nHeight, nCurPosX, nCurPosY, bGaroScroll;
    }

    /** What has changed since the last time; all 0 for the whole screen. */
    public static class INVALID_DRAW_INFO {
        public int nLeft, nRight, nTop, nBottom, bInvalidFlag;
    }

    /** As ISetPaperInfo takes it. Margins are millimetres. */
    public static class PAPER_INFO {
        public int a_OrientationType, a_SizeType, a_MarginType, a_Column, a_Left, a_Top, a_Right,
                a_Bottom;
    }

    /**
     * The selected object, or what a new one will look like. Thickness is twips (a twentieth of a point),
     * nBorderStyle one of Line, eObjectType one of ObjectType, nShapeType the number that IInsertShape takes.
     * nWidth, nHeight and nRate are always 0.
     */
    public static class XWP_GRAP_ATTR_INFO {
        public int nFillColor, nFillTransparency, nFillStyle, nGradient, nBorderColor,
                nBorderTransparency, nBorderThickness, nBorderStyle, nArrowType, nWidth, nHeight,
                nRate, eObjectType, nBright, nContrast, bFlip, bMirror, nShadowStyle, nShapeStyle,
                nShapeType;
    }

    /**
     * What the edit menu can offer. nCaretMode: 1 a caret, 2 text is selected, 7 objects are selected or can be
     * pasted, 0 or -1 neither. nStatusOP: bits of Status; -7 for a document that can only be viewed.
     */
    public static class XWP_OP_INFO {
        public int nCaretMode, bCutCopy, bPaste, nStatusOP, bSelectedLargeData, nObjectType,
                bHasNativeClipboardData;
    }

    /** Into how many the cell can be split. */
    public static class XWP_SPLITCELL_MAXNUM {
        public int nRow, nCol;
    }

    /** The selected cells; -1 where they differ. The colours are 0xBBGGRR here. */
    public static class CELL_PROPERTY {
        public int a_CellColor, a_BorderColor, a_CellBorderType, a_BorderLineWidthType,
                a_BorderLineStyle;
    }

    /** The borders of the selected cells, as ISetBorder takes them. */
    public static class GUI_BORDER_EVENT {
        public int nType, nStyleID, nBorderMask, nBorderStyle, nBorderLeftColor, nBorderTopColor,
                nBorderRightColor, nBorderBottomColor, nBorderVerticalColor, nBorderHorizontalColor,
                nCellColor;
    }

    /** A chart of a slide. serialData has the values series by series. */
    public static class XWP_CHART {
        public int nChartType;
        public String[] serialData, strSerialName, strItemName;
        public int nItemCnt, nSerialCnt, nSeriesIn;
        public String szTitle, szXAxis, szYAxis;
        public int nLegend, nDimension, nBarType, nStyleID;
    }

    /**
     * bFreeze: rows or columns stay in place. bPageBreak: it has page breaks of its own. bArabic: from right to
     * left.
     */
    public static class SHEET_INFO {
        public String szSheetName;
        public int bProtectSheet, bFreeze, bPageBreak, bArabic;
    }

    /**
     * The headings, the active cell, the selected cells, and what the text of the active cell covers. Sizes are
     * points, 0 where they differ, and 65535 without a selection.
     */
    public static class SHEET_CELL_INFO {
        public RANGE tRowHeader = new RANGE();
        public RANGE tColumnHeader = new RANGE();
        public RANGE tActiveRange = new RANGE();
        public RANGE tSelectedRange = new RANGE();
        public RANGE tEditTextRange = new RANGE();
        public int wRowHeight, wColWidth;
    }

    /**
     * What is common to the selected cells. wFormat to wFraction: as in ISheetFormat. dwFontMask: the SETS_ bits
     * of Font that are alike in all. dwBorderStyle: as ISetBorder takes it.
     */
    public static class SHEET_FORMAT_INFO {
        public int wFormat, wDecimalPlaces, bSeparate, wCurrency, wNegative, wDate, wTime, wFraction,
                wHorizontalAlignment, wVerticalAlignment;
        public String szFontName;
        public int nFontSize, dwFontColor, bBold, bItalic, bUnderLine, bStrikeout, dwFontMask,
                dwBorderStyle, dwBorderLeftColor, dwBorderTopColor, dwBorderRightColor,
                dwBorderBottomColor, dwBorderVerticalColor, dwBorderHorizontalColor, dwFillColor,
                dwCellType;
        public boolean bWrap;
    }

    /** The selected chart of a workbook, as ISheetInsertChart takes it. nResult is 0 when none is selected. */
    public static class GUI_SHEET_CHART_EVENT {
        public int nType, nChart;
        public RANGE tRange = new RANGE();
        public int nSeriesIn;
        public String szTitle, szXAxis, szYAxis;
        public int nLegend, nDimension;
        public boolean bStacked, bPercent, bCluster;
        public int nResult;
    }

    /** As IChartAxesInfo takes them. */
    public static class GUI_SHEET_CHART_AXESINFO_EVENT {
        public int nType, nChart;
        public char[] bExistAxes, bAxesInfo;
    }

    /**
     * Title, legend, labels of the first axis, titles of the first and the second axis, data labels. Sizes are
     * points.
     */
    public static class CHART_FONTDATA {
        public String[] fNames;
        public int[] fSizes;
    }

    /** As IChartTitleInfo takes them. */
    public static class GUI_SHEET_CHART_TITLEINFO_EVENT {
        public int nType, nChart, nChartStyle;
        public boolean bShowTitle, bShowBorder;
    }

    /** nLabelPos and nFlag are of ChartLabels. nType and nChart are not those of Chart. */
    public static class GUI_SHEET_CHART_DATALABELINFO_EVENT {
        public int nType, nChart, nFlag, nLabelPos;
    }

    /**
     * An entry of a PDF's table of contents. item: for IGotoPDFBookmark, and for the entries below it.
     * BookmarkType: 3 for a web address, which is szURL then. font_style: 1 italic, 2 bold. color: red, green and
     * blue from 0 to 1.
     */
    public static class PDF_BOOKMARK_LIST_ITEM {
        public long item;
        public int nTitleLen;
        public String szTitle;
        public boolean HasKids;
        public int BookmarkType, nURLLen;
        public String szURL;
        public float[] color;
        public int font_style;
    }
}
