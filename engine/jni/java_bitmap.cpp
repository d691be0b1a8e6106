#include "engine/jni/java_bitmap.h"

#include <algorithm>

#include "engine/jni/listener.h"
#include "platform/android_bitmap.h"

namespace kx {

LockedBitmap::LockedBitmap(JNIEnv* env, jobject bitmap) : m_env(env), m_bitmap(bitmap) {
    AndroidBitmapInfo info = {};
    void* pixels = nullptr;
    if (!bitmap || AndroidBitmap_getInfo(env, bitmap, &info) != ANDROID_BITMAP_RESULT_SUCCESS) return;
    if (info.format != ANDROID_BITMAP_FORMAT_RGB_565) return;
    if (AndroidBitmap_lockPixels(env, bitmap, &pixels) != ANDROID_BITMAP_RESULT_SUCCESS) return;
    m_pixels = static_cast<uint8_t*>(pixels);
    m_width = static_cast<int32_t>(info.width);
    m_height = static_cast<int32_t>(info.height);
    m_stride = info.stride;
}

LockedBitmap::~LockedBitmap() {
    if (m_pixels) AndroidBitmap_unlockPixels(m_env, m_bitmap);
}

bool CopyIntoBitmap(JavaBitmap bitmap, const uint16_t* pixels, int32_t width, int32_t height) {
    LockedBitmap target(getJNIEnv(), bitmap.object);
    if (!target) return false;
    const int32_t columns = std::min(width, target.width());
    for (int32_t y = 0; pixels && columns > 0 && y < std::min(height, target.height()); ++y) {
        std::copy_n(pixels + static_cast<ptrdiff_t>(y) * width, columns, target.row(y));
    }
    return true;
}

std::optional<ImageEvent> CopyOutOfBitmap(JavaBitmap bitmap) {
    struct Format {
        int32_t android;
        ImageDataFormat format;
        size_t pixelBytes;
    };
    static constexpr Format kFormats[] = {
        {ANDROID_BITMAP_FORMAT_NONE, ImageDataFormat::none, 0},
        {ANDROID_BITMAP_FORMAT_RGBA_8888, ImageDataFormat::rgba8888, 4},
        {ANDROID_BITMAP_FORMAT_RGB_565, ImageDataFormat::rgb565, 2},
        {ANDROID_BITMAP_FORMAT_RGBA_4444, ImageDataFormat::rgba4444, 2},
        {ANDROID_BITMAP_FORMAT_A_8, ImageDataFormat::alpha8, 1},
    };
    JNIEnv* env = getJNIEnv();
    AndroidBitmapInfo info = {};
    if (AndroidBitmap_getInfo(env, bitmap.object, &info) != ANDROID_BITMAP_RESULT_SUCCESS) return {};
    const Format* format = std::ranges::find(kFormats, info.format, &Format::android);
    if (format == std::end(kFormats)) return {};

    const size_t rowBytes = info.width * format->pixelBytes;
    ImageEvent image{.data = std::vector<uint8_t>(rowBytes * info.height),
                     .format = format->format,
                     .pixelWidth = static_cast<int32_t>(info.width),
                     .pixelHeight = static_cast<int32_t>(info.height)};
    void* pixels = nullptr;
    if (AndroidBitmap_lockPixels(env, bitmap.object, &pixels) != ANDROID_BITMAP_RESULT_SUCCESS) return {};
    for (size_t y = 0; y < info.height; ++y) {
        std::copy_n(static_cast<const uint8_t*>(pixels) + y * info.stride, rowBytes,
                    image.data.begin() + y * rowBytes);
    }
    AndroidBitmap_unlockPixels(env, bitmap.object);
    return image;
}

// ---- Scaling

namespace {

struct ImageUtility {
    jobject object = nullptr;  // a global reference
    jmethodID createBitmap = nullptr;
    jmethodID scaleBitmap = nullptr;
    jmethodID recycle = nullptr;
} utility;

// Recycles a bitmap on destruction, because Java would free its pixels much later.
struct OwnBitmap {
    JNIEnv* env;
    jobject object;
    ~OwnBitmap() {
        if (!object) return;
        env->CallVoidMethod(object, utility.recycle);
        NativeScope::keepException(env);
    }
};

// Clips a range of the target to 0..limit, and reduces the source range in proportion.
void Cut(int32_t& into, int32_t& intoSize, int32_t limit, int32_t& from, int32_t& fromSize) {
    if (intoSize <= 0) return;
    const int64_t start = std::clamp(into, 0, limit),
                  end = std::clamp<int64_t>(int64_t{into} + intoSize, start, limit);
    const int64_t before = start - into, kept = end - start;
    from += static_cast<int32_t>(fromSize * before / intoSize);
    fromSize = static_cast<int32_t>(fromSize * kept / intoSize);
    into = static_cast<int32_t>(start);
    intoSize = static_cast<int32_t>(kept);
}

bool IsWithin(const PixelRect& part, const PixelArea& area) {
    return part.x >= 0 && part.y >= 0 && part.width > 0 && part.height > 0 &&
           int64_t{part.x} + part.width <= area.stride && int64_t{part.y} + part.height <= area.height;
}

uint16_t* PixelAt(const PixelArea& area, int32_t x, int32_t y) {
    return area.pixels + static_cast<ptrdiff_t>(y) * area.stride + x;
}

}  // namespace

bool registerImgUtilCallBack(JNIEnv* env, jobject imageUtil) {
    if (utility.object) env->DeleteGlobalRef(utility.object);
    utility = {};
    if (!imageUtil) return false;
    JavaFrame frame(env);
    jclass type = env->GetObjectClass(imageUtil);
    ImageUtility found;
    found.createBitmap = env->GetMethodID(type, "CreateBitmap", "(II)Landroid/graphics/Bitmap;");
    if (!found.createBitmap) return false;
    found.scaleBitmap =
        env->GetMethodID(type, "ScaleBitmap", "(Landroid/graphics/Bitmap;II)Landroid/graphics/Bitmap;");
    if (!found.scaleBitmap) return false;
    jclass bitmap = env->FindClass("android/graphics/Bitmap");
    found.recycle = bitmap ? env->GetMethodID(bitmap, "recycle", "()V") : nullptr;
    if (!found.recycle) return false;
    found.object = env->NewGlobalRef(imageUtil);
    utility = found;
    return true;
}

bool AndroidScaler(PixelArea target, PixelRect into, PixelArea source, PixelRect from) {
    Cut(into.x, into.width, target.stride, from.x, from.width);
    Cut(into.y, into.height, target.height, from.y, from.height);
    if (!utility.object || !IsWithin(into, target) || !IsWithin(from, source)) return false;

    JNIEnv* env = getJNIEnv();
    JavaFrame frame(env);
    OwnBitmap part{env, env->CallObjectMethod(utility.object, utility.createBitmap, from.width, from.height)};
    if (NativeScope::keepException(env)) return false;
    {
        LockedBitmap pixels(env, part.object);
        if (!pixels || pixels.width() < from.width || pixels.height() < from.height) return false;
        for (int32_t y = 0; y < from.height; ++y) {
            std::copy_n(PixelAt(source, from.x, from.y + y), from.width, pixels.row(y));
        }
    }
    OwnBitmap scaled{env, env->CallObjectMethod(utility.object, utility.scaleBitmap, part.object, into.width,
                                                into.height)};
    if (NativeScope::keepException(env)) return false;
    LockedBitmap pixels(env, scaled.object);
    if (!pixels || pixels.width() < into.width || pixels.height() < into.height) return false;
    for (int32_t y = 0; y < into.height; ++y) {
        std::copy_n(pixels.row(y), into.width, PixelAt(target, into.x, into.y + y));
    }
    return true;
}

}  // namespace kx
