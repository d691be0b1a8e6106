/*
 * Builds a small page in memory, paints it to a bitmap and measures how far pictures differ.
 * addText() and addRun() fill the page that the view holds and enter their fonts in its document.
 * paint() draws through that same view, so a test sets the zoom or scroll before it calls it.
 */
#include "tests/viewer/painted_page.h"

#include <cstdlib>

#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/viewer/draw/page_paint.h"

namespace kx {

namespace {

constexpr int32_t kInch = 1440;

std::shared_ptr<MemoPage> MakePage() {
    auto page = std::make_shared<MemoPage>();
    page->m_Header.m_nExtentX = 2 * kInch;
    page->m_Header.m_nExtentY = kInch;
    return page;
}

}  // namespace

// The new page is stored in the view, and the reference is bound to that same object. This needs
// view declared before page, and the view has to keep this page as long as the reference is used.
PaintedPage::PaintedPage() : page(*(view.page = MakePage())) {
    view.document = std::make_shared<MemoObject>();
    view.zoom = 100;
}

MemoTextBlock& PaintedPage::addText(int32_t x, int32_t y, int32_t size, std::u16string text, int32_t width) {
    auto& block = page.addItem<MemoTextBlock>();
    block.m_Rect = {x, y, width, size};
    addRun(block, {.m_nSize = static_cast<int16_t>(size)}, std::move(text));
    return block;
}

void PaintedPage::addRun(MemoTextBlock& block, const MemoFontRecord& font, std::u16string text) {
    MemoFontRecord named = font;
    // Replaces whatever face the caller names, so all runs share one.
    named.m_FaceName = u"Liberation Sans";
    block.addParagraph(std::move(text), view.document->internFont(named));
}

EngineBitmap PaintedPage::paint(int32_t width, int32_t height) const {
    EngineBitmap bitmap;
    bitmap.create(width, height);
    bitmap.fill(0xFFFFFF);
    PaintPageContent(view, bitmap);
    return bitmap;
}

EngineBitmap PaintedPage::paintAll() const {
    return paint(TwipsToPixels(page.m_Header.m_nExtentX, view.dpi, view.zoom),
                 TwipsToPixels(page.m_Header.m_nExtentY, view.dpi, view.zoom));
}

int32_t Difference(uint16_t a, uint16_t b) {
    // Brings each part to the scale of 8 bits. White against black gives 248, 252 and 248, so 252
    // is the most that can come out.
    const auto parts = [](uint16_t color) {
        return std::array{(color >> 11) * 8, (color >> 5 & 63) * 4, (color & 31) * 8};
    };
    int32_t most = 0;
    for (size_t i = 0; i < 3; ++i) most = std::max(most, std::abs(parts(a)[i] - parts(b)[i]));
    return most;
}

int32_t LargestDifference(const EngineBitmap& part, const EngineBitmap& whole, VxPoint place) {
    int32_t most = 0;
    for (int32_t y = 0; y < part.height(); ++y) {
        // The part has to lie wholly within the other picture from this place on.
        const uint16_t* row = whole.pixels()->row16(place.y + y) + place.x;
        for (int32_t x = 0; x < part.width(); ++x)
            most = std::max(most, Difference(part.pixels()->row16(y)[x], row[x]));
    }
    return most;
}

void ExpectLooksLike(const EngineBitmap& painted, const std::string& name, double tolerance) {
    constexpr int32_t kVisible = 64;

    // Saved before the reference is loaded, so the picture is kept even when there is no reference
    // to compare with.
    if (const char* folder = std::getenv("KX_KEEP_PICTURES"))
        painted.saveToFile(folder + ("/" + name + ".png"), kFormatPng);
    EngineBitmap reference;
    ASSERT_TRUE(reference.loadFile(KX_TEST_DATA "/viewer/" + name + ".png", {}));
    ASSERT_EQ(painted.getSize(), reference.getSize());
    int32_t different = 0;
    for (int32_t y = 0; y < painted.height(); ++y) {
        for (int32_t x = 0; x < painted.width(); ++x) {
            // A difference of just 64 does not count: 8 steps of red make 64 and pass, 9 steps
            // make 72.
            different +=
                Difference(painted.pixels()->row16(y)[x], reference.pixels()->row16(y)[x]) > kVisible;
        }
    }
    EXPECT_LE(different * 100.0 / (painted.width() * painted.height()), tolerance);
}

}  // namespace kx
