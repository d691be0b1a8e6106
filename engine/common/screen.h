// The screen's size and resolution, as the app set them. Layout and every twips-to-pixels conversion ask
// here.
#pragma once

#include <cstdint>

namespace kx {

// Whether a screen can have this size. The app may set an impossible one while it is still laying out its own
// view, and with a tiny one a zoomed page would be cut into millions of tiles.
constexpr bool IsScreenSize(int32_t width, int32_t height) {
    constexpr int32_t kLeast = 10, kMost = 16384;
    return width >= kLeast && height >= kLeast && width <= kMost && height <= kMost;
}
void SetScreenSize(int32_t width, int32_t height);
int32_t GetScreenWidth();
int32_t GetScreenHeight();
// As the user sees it when the view is turned: at 90 and 270 degrees width and height change places.
int32_t GetScreenWidthForAngle(int angle);
int32_t GetScreenHeightForAngle(int angle);

// The screen that previews of closed notes are drawn on is never zoomed, so its pictures need no spare
// pixels.
void SetScreenZoomable(bool isZoomable);
bool IsScreenZoomable();

// Dots per inch, 96 unless set; anything below 1 is ignored.
void SetScreenDpi(int dpi);
int GetScreenDpi();

}  // namespace kx
