import android.graphics.Bitmap;
import com.zephalind.kxengine.KxNative;
import java.util.ArrayList;
import java.util.Arrays;
import java.util.List;
import java.util.stream.Collectors;

/** A listener that writes down each call as text, and gives bitmaps as it is told. */
public class Recorder extends KxNative {
    public final List<String> heard = new ArrayList<>();
    public int hasNoBitmap, widthLess;
    public RuntimeException thrownByTimerStart;
    public Bitmap bitmap;

    /** From here, so that the library finds the classes beside this one. */
    public static void load(String library) { System.load(library); }

    @Override
    protected void note(String method, Object... values) {
        heard.add(method + Arrays.stream(values).map(Recorder::text).collect(Collectors.joining(", ", "(", ")")));
    }

    private static String text(Object value) {
        if (value instanceof int[]) return Arrays.toString((int[]) value);
        if (value instanceof boolean[]) return Arrays.toString((boolean[]) value);
        if (value instanceof Object[]) return Arrays.toString((Object[]) value);
        return String.valueOf(value);
    }

    /** What was heard since the last call, line by line. */
    public String take() {
        String text = String.join("\n", heard);
        heard.clear();
        return text;
    }

    @Override
    public void OnTimerStart() {
        super.OnTimerStart();
        if (thrownByTimerStart != null) throw thrownByTimerStart;
    }

    @Override
    public Bitmap GetBitmap(int width, int height) {
        super.GetBitmap(width, height);
        bitmap = hasNoBitmap != 0 ? null : Bitmap.createBitmap(width - widthLess, height, Bitmap.Config.RGB_565);
        return bitmap;
    }

    @Override
    public String OnGetResStringID(int id) { return "메모 مرحبا 🗒"; }
    @Override
    public boolean OnIsHintTextID(int id) { return id == 7; }
    @Override
    public int[] OnGetSheetScrollIInfo() { return new int[] {1, 2, 3, 4}; }
}
