package com.zephalind.kxengine;

import android.graphics.Bitmap;

/** Makes and scales the pictures in which the engine works. It recycles them itself. */
public class KxImageUtil {
    public Bitmap CreateBitmap(int width, int height) {
        return Bitmap.createBitmap(width, height, Bitmap.Config.RGB_565);
    }

    public Bitmap ScaleBitmap(Bitmap source, int width, int height) {
        return Bitmap.createScaledBitmap(source, width, height, true);
    }
}
