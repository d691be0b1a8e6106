// Android's interface to the pixels of a Java bitmap: the system's on a phone, and ours on a desktop.
#pragma once

#ifdef __ANDROID__
#include <android/bitmap.h>
#else

#include <jni.h>

#include <cstdint>

extern "C" {

enum { ANDROID_BITMAP_RESULT_SUCCESS = 0, ANDROID_BITMAP_RESULT_BAD_PARAMETER = -1 };

enum AndroidBitmapFormat {
    ANDROID_BITMAP_FORMAT_NONE = 0,
    ANDROID_BITMAP_FORMAT_RGBA_8888 = 1,
    ANDROID_BITMAP_FORMAT_RGB_565 = 4,
    ANDROID_BITMAP_FORMAT_RGBA_4444 = 7,
    ANDROID_BITMAP_FORMAT_A_8 = 8,
};

struct AndroidBitmapInfo {
    uint32_t width;
    uint32_t height;
    uint32_t stride;  // bytes from one row to the next
    int32_t format;
    uint32_t flags;
};

int AndroidBitmap_getInfo(JNIEnv* env, jobject bitmap, AndroidBitmapInfo* info);
// The address of the pixels is valid until they are unlocked.
int AndroidBitmap_lockPixels(JNIEnv* env, jobject bitmap, void** pixels);
int AndroidBitmap_unlockPixels(JNIEnv* env, jobject bitmap);
}

#endif
