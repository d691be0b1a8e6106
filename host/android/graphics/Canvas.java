package android.graphics;

/** The engine only looks whether the platform has it. */
public class Canvas {
    public int mNativeCanvas;
}
