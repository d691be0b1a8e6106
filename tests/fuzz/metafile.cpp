// Any bytes as a metafile: played into pixels, and onto a part of a page.
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/metafile/metafile_decoder.h"
#include "engine/paint/raster_painter.h"
#include "tests/fuzz/fuzz_run.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return kx::FuzzRun([&] {
        // The calls below share this one stream, and nothing here rewinds it between them.
        kx::CMemStream stream(std::span(data, size));
        kx::GetMetafileInfo(stream);
        kx::EngineBitmap page, unused;
        page.create(90, 70);
        kx::RasterPainter painter;
        painter.attachBitmap(&page);
        // The rectangle begins 20 pixels to the left of the 90 by 70 page, so a part of the
        // picture falls outside and has to be clipped.
        const kx::DecodeRequest request{.painter = &painter, .rect = {-20, 10, 100, 60}};
        const kx::ImageAttributes attributes{.crop = {.left = 0.1, .bottom = 0.2}};
        kx::DrawMetafileFromStream(stream, request, attributes, unused);
        if (size < 2000) kx::DecodeMetafile(stream, {});
    });
}
