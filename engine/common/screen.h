// The size and resolution of the screen, set by the app and used for layout and all conversions from twips to
// pixels.
#pragma once

#include <cstdint>

namespace kx {

// Whether this is a valid screen size. The app may set an invalid one while it is still laying out its own
// view, and with a tiny one a zoomed page would be divided into millions of tiles.
constexpr bool IsScreenSize(int32_t width, int32_t height) {
    constexpr int32_t kLeast = 10, kMost = 16384;
    return width >= kLeast && height >= kLeast && width <= kMost && height <= kMost;
}
void SetScreenSize(int32_t width, int32_t height);
int32_t GetScreenWidth();
int32_t GetScreenHeight();
// The size of the rotated view: at 90 and 270 degrees width and height are swapped.
int32_t GetScreenWidthForAngle(int angle);
int32_t GetScreenHeightForAngle(int angle);

// False for previews of closed notes: they are never zoomed, so pictures can be decoded without spare pixels.
void SetScreenZoomable(bool isZoomable);
bool IsScreenZoomable();

// Dots per inch, 96 unless set; anything below 1 is ignored.
void SetScreenDpi(int dpi);
int GetScreenDpi();

}  // namespace kx
