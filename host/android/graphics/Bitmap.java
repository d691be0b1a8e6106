package android.graphics;

import java.nio.ByteBuffer;
import java.nio.ByteOrder;

/** Pixels that Java and the engine share. The engine's side of it is platform/android_bitmap.cpp. */
public final class Bitmap {
    public static final int RGB_565 = 4;

    public final int width, height, format;
    /** Bytes from one row to the next; rows begin at multiples of four, as on the phone. */
    public final int stride;
    private ByteBuffer pixels;

    public Bitmap(int width, int height, int format) {
        this.width = width;
        this.height = height;
        this.format = format;
        stride = (width * (format == RGB_565 ? 2 : 4) + 3) / 4 * 4;
        pixels = ByteBuffer.allocateDirect(stride * height).order(ByteOrder.nativeOrder());
    }

    /** The pixel as 0xRRGGBB. */
    public int getPixel(int x, int y) { return toRgb(pixels.getShort(y * stride + x * 2)); }

    public void getRow(int y, short[] row) { pixels.asShortBuffer().get(y * stride / 2, row); }

    public static int toRgb(short pixel) {
        int red = pixel >> 11 & 31, green = pixel >> 5 & 63, blue = pixel & 31;
        return red * 255 / 31 << 16 | green * 255 / 63 << 8 | blue * 255 / 31;
    }

    public void copyPixel(int x, int y, Bitmap from, int fromX, int fromY) {
        pixels.putShort(y * stride + x * 2, from.pixels.getShort(fromY * from.stride + fromX * 2));
    }

    public void recycle() {
        pixels = null;
    }
}
