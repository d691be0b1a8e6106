// Writes a PDF file of images: each page shows one over its whole box, an indexed one if it has few colours,
// else a JPEG image.
//
//     PdfImageWriter writer(path, box, pageCount);
//     for (...) writer.addPage(number, box, bitmap);
//     writer.finish();
//
// The file is written to a temporary one, which replaces the target in `finish`. A writer that is destroyed
// before that leaves the target unchanged. Every failure is thrown as an EngineError.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/file.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {
class EngineBitmap;
}

namespace kx::pdf {

// In points, from the lower left corner to the upper right one.
struct PageBox {
    int32_t x0 = 0;
    int32_t y0 = 0;
    int32_t x1 = 0;
    int32_t y1 = 0;
};

struct JpegImage {
    enum class ColourSpace : uint8_t { rgb, grey };

    int32_t width = 0;
    int32_t height = 0;
    ColourSpace colourSpace = ColourSpace::rgb;
    std::span<const uint8_t> bytes;
};

class PdfImageWriter {
public:
    // `pageCount` is the highest page number that may be added.
    PdfImageWriter(const std::string& path, const PageBox& box, int32_t pageCount);

    // Pages count from 1 and may come in any order; a page that is added again replaces the first one. The
    // image has been written when this returns.
    void addPage(int32_t number, const PageBox& box, const JpegImage& image);
    // Packing the pixels of a large screen takes a while, in which other tasks run.
    void addPage(int32_t number, const PageBox& box, const EngineBitmap& picture);

    // The document consists of the pages that were added; throws if there are none.
    void finish();

private:
    using ObjectNumber = size_t;

    // The entries tell how the bytes are packed, and their colours.
    void addImage(int32_t number, const PageBox& box, PixelSize size, std::string_view entries,
                  std::span<const uint8_t> bytes);
    ObjectNumber pageObject(size_t index) const;
    ObjectNumber newObject();
    void write(std::string_view text);
    void writeObject(ObjectNumber number, std::string_view value);
    ObjectNumber writeStream(std::string_view entries, std::span<const uint8_t> data);
    void writeCrossReferences();

    FileReplacement m_output;
    PageBox m_box;
    std::vector<std::string> m_pages;  // their dictionaries; empty until added
    std::vector<uint64_t> m_offsets;   // by object number; 0 for an object that is not in the file
    int32_t m_imageCount = 0;
};

}  // namespace kx::pdf
