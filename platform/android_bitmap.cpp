/*
 * Answers the bitmap calls by reading fields of the Java object through JNI. Locking copies
 * nothing: it hands out the address of the direct buffer in the field "pixels", so writes reach
 * the bitmap at once and unlocking has nothing to write back.
 */
#include "platform/android_bitmap.h"

namespace {

jint Field(JNIEnv* env, jobject bitmap, jclass type, const char* name) {
    return env->GetIntField(bitmap, env->GetFieldID(type, name, "I"));
}

// Null once the bitmap was recycled.
jobject Pixels(JNIEnv* env, jobject bitmap) {
    jclass type = env->GetObjectClass(bitmap);
    jobject pixels = env->GetObjectField(bitmap, env->GetFieldID(type, "pixels", "Ljava/nio/ByteBuffer;"));
    // Local references last until the native method returns, so they are deleted here to keep long
    // loops from piling them up.
    env->DeleteLocalRef(type);
    return pixels;
}

}  // namespace

int AndroidBitmap_getInfo(JNIEnv* env, jobject bitmap, AndroidBitmapInfo* info) {
    if (!bitmap || !info) return ANDROID_BITMAP_RESULT_BAD_PARAMETER;
    jclass type = env->GetObjectClass(bitmap);
    *info = {static_cast<uint32_t>(Field(env, bitmap, type, "width")),
             static_cast<uint32_t>(Field(env, bitmap, type, "height")),
             static_cast<uint32_t>(Field(env, bitmap, type, "stride")), Field(env, bitmap, type, "format"),
             0};
    env->DeleteLocalRef(type);
    return ANDROID_BITMAP_RESULT_SUCCESS;
}

int AndroidBitmap_lockPixels(JNIEnv* env, jobject bitmap, void** pixels) {
    jobject buffer = bitmap && pixels ? Pixels(env, bitmap) : nullptr;
    if (!buffer) return ANDROID_BITMAP_RESULT_BAD_PARAMETER;
    *pixels = env->GetDirectBufferAddress(buffer);
    // This drops just the local reference; the bitmap's field still holds the buffer behind the
    // address.
    env->DeleteLocalRef(buffer);
    // The address is null for a buffer that isn't direct.
    return *pixels ? ANDROID_BITMAP_RESULT_SUCCESS : ANDROID_BITMAP_RESULT_BAD_PARAMETER;
}

int AndroidBitmap_unlockPixels(JNIEnv*, jobject bitmap) {
    return bitmap ? ANDROID_BITMAP_RESULT_SUCCESS : ANDROID_BITMAP_RESULT_BAD_PARAMETER;
}
