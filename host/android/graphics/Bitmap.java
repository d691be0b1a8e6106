package android.graphics;

import java.nio.ByteBuffer;
import java.nio.ByteOrder;

/** What the engine, its host and apps use of Android's class. The engine's side of it is platform/android_bitmap.cpp. */
public final class Bitmap {
    public enum Config {
        ALPHA_8(8, 1), RGB_565(4, 2), ARGB_4444(7, 2), ARGB_8888(1, 4), RGBA_F16(9, 8);

        private final int format, pixelBytes;  // of the system's library
        Config(int format, int pixelBytes) {
            this.format = format;
            this.pixelBytes = pixelBytes;
        }
    }

    private final int width, height, format;
    /** Bytes from one row to the next; rows begin at multiples of four. */
    private final int stride;
    private ByteBuffer pixels;

    private Bitmap(int width, int height, Config config) {
        this.width = width;
        this.height = height;
        format = config.format;
        stride = (width * config.pixelBytes + 3) / 4 * 4;
        pixels = ByteBuffer.allocateDirect(stride * height).order(ByteOrder.nativeOrder());
    }

    public static Bitmap createBitmap(int width, int height, Config config) {
        if (width <= 0 || height <= 0) throw new IllegalArgumentException("width and height must be > 0");
        return new Bitmap(width, height, config);
    }

    /** Here without a filter, and in RGB_565. */
    public static Bitmap createScaledBitmap(Bitmap source, int width, int height, boolean filter) {
        Bitmap scaled = createBitmap(width, height, Config.RGB_565);
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width; x++) {
                scaled.setPixel(x, y, source.getPixel(x * source.width / width, y * source.height / height));
            }
        }
        return scaled;
    }

    public int getWidth() { return width; }
    public int getHeight() { return height; }

    /** As 0xAARRGGBB. This and the next two know RGB_565 alone. */
    public int getPixel(int x, int y) {
        int pixel = pixels.getShort(y * stride + x * 2);
        int red = pixel >> 11 & 31, green = pixel >> 5 & 63, blue = pixel & 31;
        return 0xFF << 24 | red * 255 / 31 << 16 | green * 255 / 63 << 8 | blue * 255 / 31;
    }

    public void setPixel(int x, int y, int colour) {
        int red = colour >> 16 & 255, green = colour >> 8 & 255, blue = colour & 255;
        pixels.putShort(y * stride + x * 2, (short) (red >> 3 << 11 | green >> 2 << 5 | blue >> 3));
    }

    public void getPixels(int[] colours, int offset, int stride, int x, int y, int width, int height) {
        for (int row = 0; row < height; row++) {
            for (int column = 0; column < width; column++) {
                colours[offset + row * stride + column] = getPixel(x + column, y + row);
            }
        }
    }

    public void recycle() { pixels = null; }
}
