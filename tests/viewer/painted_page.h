// A small page for tests of what is painted: 2 by 1 inch, with whatever the test puts on it.
#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

class PaintedPage : public testing::Test {
protected:
    PaintedPage();

    // At this baseline. Sizes are twips.
    MemoTextBlock& addText(int32_t x, int32_t y, int32_t size, std::u16string text, int32_t width = 0);
    void addRun(MemoTextBlock& block, const MemoFontRecord& font, std::u16string text);

    // What a bitmap of this size shows of it, from view.scroll on.
    EngineBitmap paint(int32_t width, int32_t height) const;
    EngineBitmap paintAll() const;

    PageView view;
    MemoPage& page;
};

// How far two RGB 565 colours are apart in their most different part, 0 to 255.
int32_t Difference(uint16_t a, uint16_t b);
// The same for a picture and the part of another that begins at this place.
int32_t LargestDifference(const EngineBitmap& part, const EngineBitmap& whole, VxPoint place);

// Compares with a picture in tests/data/viewer that somebody has looked at. Letters may differ a little: by
// this share of the pixels, in percent. To look at what is painted, name a folder in KX_KEEP_PICTURES.
void ExpectLooksLike(const EngineBitmap& painted, const std::string& name, double tolerance);

}  // namespace kx
