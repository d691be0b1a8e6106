package com.zephalind.kxengine;

import android.graphics.Bitmap;

public class KxImageUtil {
    public Bitmap CreateBitmap(int width, int height) {
        return new Bitmap(width, height, Bitmap.RGB_565);
    }

    public Bitmap ScaleBitmap(Bitmap source, int width, int height) {
        Bitmap scaled = new Bitmap(width, height, Bitmap.RGB_565);
        for (int y = 0; y < height; y++) {
            for (int x = 0; x < width; x++) {
                scaled.copyPixel(x, y, source, x * source.width / width, y * source.height / height);
            }
        }
        return scaled;
    }
}
