// Draws sample pictures for the app's format dialogs. The pixels are valid until the next call; null if there
// is no open document or no memory.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_text.h"

namespace kx {

struct PictureResult;

// Draws a sample text in this font, on its highlight colour.
PictureResult DrawFontPreview(const FontEvent& font);

struct BorderSample {
    // Flags.
    static constexpr uint32_t kFilled = 0x100;
    static constexpr uint32_t kHasLineStyle = 0x400;  // else the lines are plain
    static constexpr uint32_t kHasLines = 0x800;
    // Lines.
    static constexpr uint32_t kLeft = 1, kTop = 2, kRight = 4, kBottom = 8, kInnerVertical = 16,
                              kInnerHorizontal = 32;
    static constexpr int32_t kThick = 2;

    int32_t width = 0;
    int32_t height = 0;
    uint32_t flags = 0;
    uint32_t fillColor = 0;
    uint32_t lines = 0;
    int32_t lineWidth = 0;
    int32_t lineStyle = 0;  // a number of the app's list, 3 to 15
};
// Draws four cells with these borders, and guide lines where there is no border.
PictureResult DrawBorderPreview(const BorderSample& sample);

}  // namespace kx
