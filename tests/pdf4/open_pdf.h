// A PDF in memory with its viewer, without the engine loop.
#pragma once

#include "engine/pdf4/view/pdf_document.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx::pdf {

struct OpenPdf {
    explicit OpenPdf(std::string file, PixelSize screen = {400, 600})
        : bytes(std::move(file)), document(PdfFile::openMemory(BytesOf(bytes)), screen, 96) {}

    std::string bytes;
    PdfDocument document;
    PdfView& view = document.view();
    PdfPageRenderer& renderer = document.renderer();

    // The middle of the first place where a page has this text, on the screen.
    VxPoint pointOf(int32_t page, const std::string& text) {
        const auto textPage = view.screen().textOf(page);
        const PdfTextRange range = searchPageText(textPage->getText(), {DecodeUtf8(text)}).at(0).range;
        return view.pageRectToScreen(page, textPage->rectsForRange(range, view.textSpace()).at(0).box)
            .centre();
    }
};

inline std::string PdfOf(const std::vector<TestPage>& pages) {
    PdfBuilder file;
    for (const TestPage& page : pages) file.addPage(page);
    return file.bytes();
}

// The share of pixels in which a channel of two RGB 565 pictures differs by more than `tolerance`.
inline double ShareOfDifferentPixels(const PixelBlock& a, const PixelBlock& b, int tolerance) {
    if (a.size() != b.size()) return 1;
    int64_t different = 0;
    for (int32_t y = 0; y < a.height; ++y) {
        for (int32_t x = 0; x < a.width; ++x) {
            const PaletteColor p = FullRgb565ToBgr(a.row16(y)[x]), q = FullRgb565ToBgr(b.row16(y)[x]);
            different += std::max({std::abs(p.red - q.red), std::abs(p.green - q.green),
                                   std::abs(p.blue - q.blue)}) > tolerance;
        }
    }
    return double(different) / (double(a.width) * a.height);
}

}  // namespace kx::pdf
