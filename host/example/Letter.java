package example;

import android.graphics.Bitmap;
import com.zephalind.kxengine.KX;
import com.zephalind.kxengine.KxCodeConversion;
import com.zephalind.kxengine.KxImageUtil;
import com.zephalind.kxengine.KxNative;
import java.nio.file.Path;

/** The least that an app needs; README.md shows it, and a test holds it to this file. */
public class Letter extends KxNative {
    private static final String FONT = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

    private final Bitmap screen = new Bitmap(800, 1200, Bitmap.RGB_565);
    private boolean busy;

    @Override public String[] GetFontFileList() { return new String[] {FONT}; }
    @Override public Bitmap GetBitmap(int width, int height) { return screen; }
    @Override public void OnDrawBitmap(int event, int option, int editorMode) { show(screen); }
    @Override public void OnTimerStart() { busy = true; }
    @Override public void OnTimerStop() { busy = false; }
    @Override public void OnLoadFail(int error) { tell("not opened: " + error); }
    @Override public void OnSaveDoc(int result) { tell("saved: " + (result == KX.Saved.DONE)); }

    void greet(String file, String temp) {
        IBeginNative(new KxCodeConversion(), new KxImageUtil());
        IInitialize(800, 1200, 0, 0, 0, 0, 0, 0, 0, 96);  // the screen, and its dots per inch
        IOpen(file, 800, 1200, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, temp, temp, 0, 0, 0, null, null, null);
        while (busy) ITimer();
        IInsertString("Dear reader, ", 1, 0, 0);
        ISaveDocument(file);
        while (busy) ITimer();
        IFinalize();
    }

    private static void show(Bitmap picture) { tell("a picture of " + picture.width + "x" + picture.height); }
    private static void tell(String text) { System.out.println(text); }

    /** Takes the folder of the engine's library, the file, and a folder for temporary files. */
    public static void main(String[] arguments) {
        System.load(Path.of(arguments[0], "libkxengine.so").toAbsolutePath().toString());
        new Letter().greet(arguments[1], arguments[2]);
    }
}
