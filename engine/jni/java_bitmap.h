// Pictures on their way into bitmaps of the app, which must be RGB 565, and out of them.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_objects.h"
#include "engine/jni/java_value.h"

namespace kx {

using JavaBitmap = JavaObject<"android/graphics/Bitmap">;

// The pixels of a Java bitmap, locked while this lives.
class LockedBitmap {
public:
    LockedBitmap(JNIEnv* env, jobject bitmap);
    ~LockedBitmap();
    LockedBitmap(const LockedBitmap&) = delete;
    LockedBitmap& operator=(const LockedBitmap&) = delete;

    // False for no bitmap, for another format, and when it cannot be locked.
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

// Copies what both have in common. The rows of `pixels` have no gaps; null leaves the bitmap as it is.
bool CopyIntoBitmap(JavaBitmap bitmap, const uint16_t* pixels, int32_t width, int32_t height);

// A request's copy of a bitmap of any format that the engine knows: its format, size and pixels. Nothing for
// another format, and when it cannot be locked.
std::optional<ImageEvent> CopyOutOfBitmap(JavaBitmap bitmap);

// ---- Scaling by the app's image utility

// False, with Java's exception pending, when it lacks a method.
bool registerImgUtilCallBack(JNIEnv* env, jobject imageUtil);

// Pixels with `stride` of them from one row to the next.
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
// Scales a part of one picture into a part of another. What lies outside of either is left out, and the
// other's part cut in proportion. False when nothing was written.
bool AndroidScaler(PixelArea target, PixelRect into, PixelArea source, PixelRect from);

}  // namespace kx
