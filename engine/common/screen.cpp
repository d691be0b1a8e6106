/*
 * Holds the app's screen settings in one global, which the setters write and the getters read.
 * Sizes are stored unchecked, 0 until set; IsScreenSize tells whether they will do.
 */
#include "engine/common/screen.h"

namespace kx {

namespace {

struct {
    int32_t width = 0;
    int32_t height = 0;
    int dpi = 96;
    bool isZoomable = true;
} g_screen;

// Only 0 and 180 count: a 1080 by 1920 screen is 1920 wide at 90.
bool IsUpright(int angle) { return angle == 0 || angle == 180; }

}  // namespace

void SetScreenSize(int32_t width, int32_t height) { g_screen.width = width, g_screen.height = height; }
int32_t GetScreenWidth() { return g_screen.width; }
int32_t GetScreenHeight() { return g_screen.height; }
int32_t GetScreenWidthForAngle(int angle) { return IsUpright(angle) ? g_screen.width : g_screen.height; }
int32_t GetScreenHeightForAngle(int angle) { return IsUpright(angle) ? g_screen.height : g_screen.width; }

void SetScreenZoomable(bool isZoomable) { g_screen.isZoomable = isZoomable; }
bool IsScreenZoomable() { return g_screen.isZoomable; }

void SetScreenDpi(int dpi) {
    if (dpi > 0) g_screen.dpi = dpi;
}
int GetScreenDpi() { return g_screen.dpi; }

}  // namespace kx
