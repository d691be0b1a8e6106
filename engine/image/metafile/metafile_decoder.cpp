/*
 * Reads the size of metafiles, turns them into pixels and draws them on a page. Size and bounds
 * come from the header alone. To draw, the data is first taken into memory if possible, the header
 * is read, and Play hands the records to the EMF or WMF player with a painter and a target
 * rectangle. DecodeMetafile plays onto a new block of pixels, while DrawMetafileFromStream plays
 * onto a separate bitmap that is then copied to the page or kept alone. WMF data can also be given
 * a placeable header that states its bounds.
 */
#include "engine/image/metafile/metafile_decoder.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/metafile/emf_player.h"
#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/wmf_player.h"

namespace kx {

namespace {

// Records are read more than once, which is slow in compressed data. A metafile that doesn't fit into memory
// is read from its stream, and a damaged one ends at the damage.
std::shared_ptr<CStream> TakeIntoMemory(CStream& stream) {
    if (dynamic_cast<CMemStream*>(&stream)) return Borrowed(stream);
    try {
        auto copy = std::make_shared<CMemStream>();
        std::vector<uint8_t> piece(16384);
        stream.seek(0);
        // The inner handler keeps what was read before the damage. Other engine errors reach the
        // outer one, which gives up the copy and goes back to the stream.
        try {
            while (const size_t count = stream.read(piece.data(), piece.size()))
                copy->write(piece.data(), count);
        } catch (const DamagedData&) {
        }
        copy->seek(0);
        return copy;
    } catch (const EngineError&) {
        stream.seek(0);
        return Borrowed(stream);
    }
}

void Play(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, RasterPainter& painter,
          const VxRect& target) {
    // Must live as long as the player runs; its size follows the number of pixels drawn on.
    const WorkBudget work(int64_t{painter.width()} * painter.height());
    MetafileCanvas canvas(painter, target, header.size);
    if (header.format == MetafileRecords::Format::emf)
        playEmf(stream, header, canvas);
    else
        playWmf(stream, header, canvas);
}

// Small pictures would lose their details, and large ones get their own proportions.
PixelSize ChooseSize(PixelSize wanted, PixelSize own) {
    constexpr int32_t kSmall = 500;
    if (wanted.width < 1 || wanted.height < 1) wanted = own;
    // For a wanted 800 x 600 and an own size of 400 x 200 the result is 800 x 400: the side that
    // is longer in the original keeps its wanted length. If only one side reaches 500, the size
    // stays as it is.
    if (wanted.width >= kSmall && wanted.height >= kSmall) {
        if (own.width > own.height)
            wanted.height = std::max(1, MulDivRound(wanted.width, own.height, own.width));
        else
            wanted.width = std::max(1, MulDivRound(wanted.height, own.width, own.height));
    } else if (wanted.width < kSmall && wanted.height < kSmall) {
        // Brings the longer side to at least 500 with a whole factor: 100 x 50 gets 499 / 100 + 1
        // = 5 and becomes 500 x 250.
        const int32_t factor = std::max(2, (kSmall - 1) / std::max(wanted.width, wanted.height) + 1);
        wanted = {wanted.width * factor, wanted.height * factor};
    }
    return wanted;
}

// Creates a picture as large as the memory allows, but no smaller than the screen.
PixelBlockPtr CreatePixels(PixelSize size) {
    constexpr int32_t kLongestSide = 1 << 13;
    // 16384 x 4096 is halved to 8192 x 2048. A very thin picture could round down to 0, so each
    // side keeps at least one pixel.
    const double scale = std::min(1.0, double(kLongestSide) / std::max(size.width, size.height));
    size = {std::max(1, ToInt(size.width * scale)), std::max(1, ToInt(size.height * scale))};
    for (;;) {
        if (PixelBlockPtr pixels = DibCreateEngine(size.width, size.height)) return pixels;
        // Looks at the size that has just failed, so one attempt slightly below the size of the
        // screen is still possible.
        if (size.width < GetScreenWidth() && size.height < GetScreenHeight())
            throw EngineError(kErrorOutOfMemory, "no memory for a metafile");
        // Takes a fifth off each side, as from 1000 to 800 to 640, but doesn't go below 10.
        size = {std::max(10, size.width - size.width / 5), std::max(10, size.height - size.height / 5)};
    }
}

// The rectangle of the whole picture, when `rect` shows what the crop leaves of it.
VxRect BeforeCrop(const VxRect& rect, const ImageCrop& crop) {
    auto extend = [](int32_t& from, int32_t& to, double cutFrom, double cutTo) {
        const double left = 1 - (cutFrom + cutTo);
        // The crop leaves nothing, and dividing by it would fail or turn the rectangle around, so
        // this direction stays uncropped.
        if (left <= 0) return;
        const double whole = (double(to) - from) / left;
        // The cuts are fractions of the whole picture. If 100 to 200 is what remains after cutting
        // 0.25 on both sides, the whole is 100 / 0.5 = 200 long and reaches from 50 to 250. The
        // length must be computed before `from` changes.
        from = ToInt(from - cutFrom * whole);
        to = ToInt(from + whole);
    };
    VxRect picture = rect;
    extend(picture.left, picture.right, crop.left, crop.right);
    extend(picture.top, picture.bottom, crop.top, crop.bottom);
    return picture;
}

// Copies what was drawn back to its place on the page, within the painter's clip and paint rectangles.
void CopyToPage(RasterPainter& page, const EngineBitmap& drawn, const VxRect& shown) {
    const DrawingState stateBefore = page.state;
    // The drawn bitmap has the page's own orientation, so it must go back pixel for pixel, neither
    // turned nor flipped.
    page.state.rotation = 0;
    page.state.flip = FlipMode::none;
    auto copy = [&] { page.bitBlt(shown.left, shown.top, drawn, 0, 0, drawn.width(), drawn.height()); };
    const VxRect clip = page.getClipRect();
    bool hasPaintRects = false;
    for (const VxRect& rect : {page.getSecondPaintRect(), page.getFirstPaintRect()}) {
        // A rectangle with 0 at its right or bottom is unused. If both are, the copy is made once
        // under the page's own clip.
        if (rect.right == 0 || rect.bottom == 0) continue;
        hasPaintRects = true;
        page.setClipRect(rect);
        copy();
    }
    if (hasPaintRects)
        page.setClipRect(clip);
    else
        copy();
    page.state = stateBefore;
}

}  // namespace

ImageInfo GetMetafileInfo(CStream& stream) {
    const NoYield noYield;
    stream.seek(0);
    const MetafileHeader header = ReadMetafileHeader(Borrowed(stream));
    ImageInfo info;
    info.type = header.format == MetafileRecords::Format::emf ? kFormatEmf : kFormatWmf;
    info.width = header.size.width;
    info.height = header.size.height;
    // A fixed value, not one read from the metafile.
    info.bitCount = 16;
    return info;
}

MetafileBounds GetMetafileBounds(CStream& stream) {
    const NoYield noYield;
    stream.seek(0);
    const MetafileHeader header = ReadMetafileHeader(Borrowed(stream));
    return {header.bounds, header.frame};
}

// Returns the data unchanged if it has such a header already, if its own header is damaged, or if
// a side of its bounds doesn't fit into 16 bits.
HeapBlock WithPlaceableHeader(HeapBlock wmf) {
    constexpr int32_t kDpi = 96;
    if (IsMetafileWithHeader(wmf.span())) return wmf;
    MetafileHeader own;
    try {
        CMemStream records(wmf.span());
        own = ReadMetafileHeader(Borrowed(records));
    } catch (const DamagedData&) {
        return wmf;
    }
    VxRect bounds = own.bounds;
    // Bounds can be stored the wrong way round, and the width used below must not be negative.
    bounds.normalize();

    ByteWriter header;
    header.u32(kPlaceableKey).u16(0);
    for (const int32_t side : {bounds.left, bounds.top, bounds.right, bounds.bottom}) {
        if (side != static_cast<int16_t>(side)) return wmf;  // the header has no room for it
        header.u16(static_cast<uint16_t>(side));
    }
    // Chosen so that the picture keeps its size at 96 dots per inch: 2000 units shown on 192
    // pixels give 1000 units per inch. The limits keep it above 0 and within its 16 bits.
    const int32_t unitsPerInch = MulDivRound(bounds.right - bounds.left, kDpi, own.size.width);
    header.u16(static_cast<uint16_t>(std::clamp(unitsPerInch, 1, 0xFFFF))).u32(0);
    uint16_t checksum = 0;
    // Covers the ten words written so far, so it must come after all other fields and before the
    // checksum itself.
    for (ByteReader words(header.data()); words.left() > 0;) checksum ^= words.u16();
    header.u16(checksum);

    CMemStream file(header.data().size() + wmf.size());
    file.write(header.data().data(), header.data().size());
    file.write(wmf.data(), wmf.size());
    return file.takeBytes();
}

PixelBlockPtr DecodeMetafile(CStream& stream, PixelSize size) {
    const std::shared_ptr<CStream> data = TakeIntoMemory(stream);
    const MetafileHeader header = ReadMetafileHeader(data);
    PixelBlockPtr pixels = CreatePixels(ChooseSize(size, header.size));
    DibFill(*pixels, kMetafileBackground);
    RasterPainter painter;
    painter.attachPixels(pixels);
    // The target is taken from the pixels, not from the chosen size, since CreatePixels may have
    // made them smaller.
    Play(data, header, painter, {0, 0, pixels->width, pixels->height});
    return pixels;
}

void DrawMetafileFromStream(CStream& stream, const DecodeRequest& request, const ImageAttributes& attributes,
                            EngineBitmap& bitmap) {
    const std::shared_ptr<CStream> data = TakeIntoMemory(stream);
    const MetafileHeader header = ReadMetafileHeader(data);
    RasterPainter& page = *request.painter;
    const VxRect surface(0, 0, page.width(), page.height());
    // On a page only the visible part is drawn, so the bitmap gets no larger than the page. A
    // picture rendered alone needs its whole rectangle.
    const VxRect shown = attributes.renderAlone ? request.rect : Overlap(request.rect, surface);
    if (!HasInside(shown)) return;

    EngineBitmap own;
    // The caller's bitmap is used only on request; otherwise the drawing is dropped at the end.
    EngineBitmap& drawn = request.drawIntoBitmap ? bitmap : own;
    if (!drawn.create(shown.right - shown.left, shown.bottom - shown.top))
        throw EngineError(kErrorOutOfMemory, "no memory for a metafile");
    if (attributes.renderAlone)
        drawn.fill(kMetafileBackground);
    else
        drawn.copyFrom(0, 0, *page.bitmap(), shown.left, shown.top, drawn.width(), drawn.height());

    RasterPainter painter;
    painter.attachBitmap(&drawn);
    // Where the picture begins in the drawn bitmap: with its left side at -20 and the visible part
    // at 0, this is -20.
    painter.state.pageCorner = request.rect.topLeft() -= shown.topLeft();
    VxRect target = BeforeCrop(request.rect, attributes.crop);
    // The target was in page coordinates and is moved into those of the bitmap. It may extend
    // beyond the bitmap where the picture is cropped or cut off.
    target.offset(-shown.left, -shown.top);
    Play(data, header, painter, target);

    if (attributes.renderAlone) {
        // What still has the background color becomes transparent. The page itself is not drawn on
        // in this case.
        drawn.setTransparentColorMask(kMetafileBackground, 0);
    } else {
        CopyToPage(page, drawn, shown);
        // A picture that the edge of the page has cut off is not worth keeping.
        if (shown != request.rect) drawn.releasePixels();
    }
}

}  // namespace kx
