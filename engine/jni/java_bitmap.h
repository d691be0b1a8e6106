// Copies pixels into bitmaps of the app, which must be RGB 565, and out of them.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_objects.h"
#include "engine/jni/java_value.h"

namespace kx {

using JavaBitmap = JavaObject<"android/graphics/Bitmap">;

// Locks the pixels of a Java bitmap until it is destroyed.
class LockedBitmap {
public:
    LockedBitmap(JNIEnv* env, jobject bitmap);
    ~LockedBitmap();
    LockedBitmap(const LockedBitmap&) = delete;
    LockedBitmap& operator=(const LockedBitmap&) = delete;

    // False if the bitmap is null, has another format, or cannot be locked.
    explicit operator bool() const { return m_pixels != nullptr; }
    int32_t width() const { return m_width; }
    int32_t height() const { return m_height; }
    uint16_t* row(int32_t y) const { return reinterpret_cast<uint16_t*>(m_pixels + y * m_stride); }

private:
    JNIEnv* m_env;
    jobject m_bitmap;
    uint8_t* m_pixels = nullptr;
    int32_t m_width = 0;
    int32_t m_height = 0;
    size_t m_stride = 0;
};

// Copies the area that both have in common. The rows of `pixels` have no padding; if it is null, the bitmap
// is unchanged.
bool CopyIntoBitmap(JavaBitmap bitmap, const uint16_t* pixels, int32_t width, int32_t height);

// Copies the format, size and pixels of a bitmap to a request. No value if the engine does not support the
// format, or if it cannot be locked.
std::optional<ImageEvent> CopyOutOfBitmap(JavaBitmap bitmap);

// ---- Scaling by the app's image utility

// Returns false, with a pending Java exception, if the object lacks a method.
bool registerImgUtilCallBack(JNIEnv* env, jobject imageUtil);

// A pixel buffer; `stride` is the distance between rows in pixels.
struct PixelArea {
    uint16_t* pixels = nullptr;
    int32_t stride = 0;
    int32_t height = 0;
};
struct PixelRect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
};
// Scales a part of one picture into a part of another. Parts outside of either picture are clipped, and the
// other rectangle is reduced in proportion. Returns false if nothing was written.
bool AndroidScaler(PixelArea target, PixelRect into, PixelArea source, PixelRect from);

}  // namespace kx
