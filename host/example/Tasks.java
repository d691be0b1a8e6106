package example;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import com.zephalind.kxengine.KxCodeConversion;
import com.zephalind.kxengine.KxImageUtil;
import com.zephalind.kxengine.KxNative;
import java.nio.file.Path;
import java.text.Bidi;
import java.util.HashSet;
import java.util.List;
import java.util.Set;

/** Six everyday tasks of an app. Where a user would tap, they go by search and by the arrow keys. */
public class Tasks extends KxNative {
    private static final String FONT = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    private static final int WIDTH = 800, HEIGHT = 1200, DPI = 96, ENGLISH = 0;
    private static final int HEADING = 1, PLAIN = 0, BULLETS = 0;

    private final Bitmap screen = Bitmap.createBitmap(WIDTH, HEIGHT, Bitmap.Config.RGB_565);
    private final String folder, password;
    private boolean busy;
    private int error;
    private String field, copied;

    private Tasks(Path folder, String password) {
        this.folder = folder.toAbsolutePath() + "/";
        this.password = password;
        IBeginNative(new KxCodeConversion(), new KxImageUtil());
        IInitialize(WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, DPI);
    }

    /** Takes the folder of the engine's library, the one with the documents, and the password of one of them. */
    public static void main(String[] arguments) {
        System.load(Path.of(arguments[0], "libkxengine.so").toAbsolutePath().toString());
        Tasks app = new Tasks(Path.of(arguments[1]), arguments[2]);
        app.correctLetter();
        app.writeNote();
        app.changeCell();
        app.readPdf();
        app.meetBadFiles();
        app.writeByKeyboard();
        app.IFinalize();
    }

    // ---- The tasks

    private void correctLetter() {
        open("letter.docx");
        ISearchStart("neighbours", 1, 1, 0, 0);
        settle();  // the word is selected now
        ISetFontAttribute("", 0, KX.Font.SETS_BOLD, KX.Font.BOLD, 0, 0, 0, 0);
        ISetReplace("neighbours", 1, 1, 0, "friends", KX.Search.REPLACE_ONE);
        settle();
        save("corrected.docx");
    }

    private void writeNote() {
        INewDocument(folder + "note.tvk", WIDTH, HEIGHT, 0, 0, ENGLISH, 0, folder, folder);
        settle();
        ISetFontStyle(HEADING);
        type("Plot 12\n");
        ISetFontStyle(PLAIN);
        IBulletNumbering(BULLETS, 1, 0);
        type("peas\nbeans\n");
        IBulletNumbering(BULLETS, KX.Paragraph.NO_LIST, 0);
        ICreateTable(2, 2, 0, 2);
        for (String text : new String[] {"Crop", "Sow", "Peas", "March"}) {
            type(text);
            ICaretMove(KX.Caret.RIGHT, 0);  // into the next cell
        }
        IImageInsert(folder + "hills.png", null, 0, 0, false, 0, 0, 0, false, "", 0, true, WIDTH / 2, 700);
        save("note.tvk");
    }

    private void changeCell() {
        open("harvest.xlsx");
        goTo(1, 1);
        ISheetFocus();
        field = "100";
        ICharInput();
        ISheetInputField(KX.Entry.ENTER);
        goTo(4, 1);
        IEditDocument(KX.Clipboard.COPY, 0, null);
        System.out.println("the total is " + copied.strip());
        save("harvest.xlsx");
    }

    private void readPdf() {
        open("book.pdf");
        touch(70, 190, KX.Touch.DOWN, KX.Touch.DOUBLE_TAP, KX.Touch.UP);  // selects a word
        short[] word = new short[4];
        IGetTextMarkRectInfo(word, word.length);
        touch(word[2], word[3], KX.Touch.DOWN);  // takes the selection by its end
        touch(WIDTH - 1, HEIGHT - 1, KX.Touch.MOVE, KX.Touch.UP);
        IEditDocument(KX.Clipboard.COPY, 0, null);
        System.out.println(copied);
    }

    private void meetBadFiles() {
        open("damaged.docx");
        open("protected.docx");
        if (error != KX.Failure.PASSWORD_NEEDED) return;
        error = 0;
        IOpenEx(folder + "protected.docx", password);
        settle();
        System.out.println(error == 0 ? "opened with its password" : "another password");
    }

    private void writeByKeyboard() {
        INewDocument(folder + "diary.docx", WIDTH, HEIGHT, 0, 0, ENGLISH, 0, folder, folder);
        settle();
        Keyboard keyboard = new Keyboard();
        for (String heard : new String[] {"Sunday", "Sunday\nThe peace", "Sunday\nThe peas are up"})
            keyboard.setComposingText(heard);
        keyboard.finishComposingText();
        for (String typed : new String[] {" a", " an", " adn"}) keyboard.setComposingText(typed);
        keyboard.commitText(" and ");  // which is what the keyboard makes of it
        keyboard.commitText("baens too");
        correct(keyboard, "baens", "beans");
        ICaretMove(KX.Caret.END, 0);
        keyboard.commitText(" wilt");
        IRedoUndo(KX.Undo.UNDO);
        keyboard.commitText("!!");
        keyboard.deleteSurroundingText(1, 0);
        keyboard.commitText("\nשלומ ");
        correct(keyboard, "שלומ", "שלום");
        System.out.println(keyboard.getTextBeforeCursor(100));
        save("diary.docx");
    }

    private static void correct(Keyboard keyboard, String wrong, String right) {
        int word = keyboard.getTextBeforeCursor(100).indexOf(wrong);
        keyboard.setComposingRegion(word, word + wrong.length());
        keyboard.commitText(right);
    }

    /**
     * What the system's keyboard asks of a text. The methods are those of Android's InputConnection, so there this
     * class extends BaseInputConnection. Places count all the text before them: the app tells that of the caret by
     * updateSelection.
     */
    private class Keyboard {
        private static final int MOST_UNREAD = 1000;  // letters on the way that are struck out or hidden

        private String composed = "";
        private int start, end;  // the word that the next text is for; none if they are equal

        void setComposingText(String text) {
            takeUpWord();
            IInsertString(composed = text, 0, 0, 0);
        }
        void finishComposingText() {
            start = end;
            composed = "";
            IInsertString("", 1, 0, 0);
        }
        /** An empty text deletes what is composed or selected; as a committed one it would only end composing. */
        void commitText(String text) {
            takeUpWord();
            composed = "";
            IInsertString(text, text.isEmpty() ? 0 : 1, 0, 0);
        }
        /** Only names a word that is already there: the caret stays where it is. */
        void setComposingRegion(int start, int end) {
            finishComposingText();
            this.start = start;
            this.end = end;
        }
        /** The arrow keys go as the caret is seen: in Hebrew Left goes on in the text. */
        private void takeUpWord() {
            if (start == end) return;
            settle();  // once the phone was turned, the caret moves only when the text is laid out
            int place = caret();
            String word = start < place ? getTextBeforeCursor(place - start) : getTextAfterCursor(end - place);
            boolean goesRight = word == null || !Bidi.requiresBidi(word.toCharArray(), 0, word.length());
            KX.CARET_POS from = new KX.CARET_POS(), to = new KX.CARET_POS();
            for (int left = Math.abs(end - place) + MOST_UNREAD; left > 0 && place != end; --left) {
                int away = Math.abs(end - place);
                IGetCaretPos(from);
                ICaretMove(place < end == goesRight ? KX.Caret.RIGHT : KX.Caret.LEFT, 0);
                place = caret();  // the same behind a letter that is struck out
                IGetCaretPos(to);
                boolean stays = to.nParaPos == from.nParaPos && to.nColPos == from.nColPos;
                if (stays || Math.abs(end - place) > away) goesRight = !goesRight;  // Hebrew in an English line
            }
            if (place == end) {
                composed = getTextBeforeCursor(end - start);
                IInsertString("", 0, end - start, 0);
            }
            start = end;
        }
        /** What is composed stays: the letters before it go by composing them with it. */
        void deleteSurroundingText(int before, int after) {
            takeUpWord();
            for (int left = after; left > 0; --left) ICharInsert(KX.Type.DELETE, 0, 1);
            if (composed.isEmpty()) {
                ICharInsert(KX.Type.DELETE, KX.Key.BACKSPACE, before);
                return;
            }
            String word = composed;
            finishComposingText();
            IInsertString("", 0, before + word.length(), 0);
            setComposingText(word);
        }
        String getTextBeforeCursor(int length) { return IGetCaretBeforeString(length); }
        String getTextAfterCursor(int length) { return IGetCaretAfterString(length); }
        String getSelectedText() { return IGetMarkString(); }
        int caret() {
            String before = getTextBeforeCursor(Integer.MAX_VALUE);
            if (before == null) {  // a save takes long
                settle();
                before = getTextBeforeCursor(Integer.MAX_VALUE);
            }
            return before == null ? 0 : before.length();
        }
    }

    // ---- What they share

    private void open(String name) {
        error = 0;
        IOpen(folder + name, WIDTH, HEIGHT, 0, 0, 0, 0, 0, 0, 0, 0, ENGLISH, 0, folder, folder, 0, 0, 0, null, null, null);
        settle();
    }

    private void save(String name) {
        ISaveDocument(folder + name);
        settle();
    }

    private void settle() { while (busy) ITimer(); }

    private void type(String text) { IInsertString(text, 1, 0, 0); }

    private void touch(int x, int y, int... actions) {
        for (int action : actions) IHIDAction(action, x, y, 0);
    }

    /** Both count from 0. Merged cells are one, which has several rows or columns. The keys pass hidden ones. */
    private void goTo(int row, int column) {
        Set<List<Integer>> passed = new HashSet<>();
        for (KX.SHEET_CELL_INFO sheet = new KX.SHEET_CELL_INFO();;) {
            IGetCellInfo(sheet);
            KX.RANGE cell = sheet.tActiveRange;
            if (!passed.add(List.of(cell.nRow1, cell.nCol1))) return;  // there and back
            if (cell.nRow1 > row) ICaretMove(KX.Caret.UP, 0);
            else if (cell.nRow2 < row) ICaretMove(KX.Caret.DOWN, 0);
            else if (cell.nCol1 > column) ICaretMove(KX.Caret.LEFT, 0);
            else if (cell.nCol2 < column) ICaretMove(KX.Caret.RIGHT, 0);
            else return;
        }
    }

    // ---- What the engine tells and asks

    @Override public String[] GetFontFileList() { return new String[] {FONT}; }
    @Override public Bitmap GetBitmap(int width, int height) { return screen; }
    @Override public void OnTimerStart() { busy = true; }
    @Override public void OnTimerStop() { busy = false; }
    @Override public void OnLoadFail(int error) { System.out.println("not opened: " + (this.error = error)); }
    @Override public void OnSaveDoc(int result) { System.out.println("saved: " + result); }
    @Override public String OnGetFormulaFieldText() { return field; }
    @Override public int[] OnGetFormulaFieldSelection() { return new int[] {field.length(), field.length()}; }
    @Override public void OnEditCopyCut(int documentKind, int kind, String text, String data) { copied = text; }
}
