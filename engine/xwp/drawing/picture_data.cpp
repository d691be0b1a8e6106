/*
 * Hands out the encoded bytes of pictures, reading them when needed, and turns picture files into
 * pictures. Reads go through getEncodedData, which first makes room by dropping the bytes of
 * pictures at the front of a list shared by all pictures, then puts its own picture at the end.
 * Format, size and comparison rest on it, so each of them may cause a read. Importing a file tries
 * a copy of the screen's size, then an upright one at full size, then a smaller upright one.
 */
#include "engine/xwp/drawing/picture_data.h"

#include <algorithm>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/common/screen.h"
#include "engine/image/bitmap/picture_file.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/photo_turn.h"

namespace kx {

namespace {

// Those with bytes that can be read again, the last read one at the end.
std::vector<CPictureData*> recentlyRead;

// The list must not be empty; both callers test that in their loops. The picture comes back into
// the list when its bytes are next asked for.
void ForgetLongestUnread() {
    recentlyRead.front()->bitmap.resetSource(true);
    recentlyRead.erase(recentlyRead.begin());
}

void MakeRoomForBytes() {
    while (!recentlyRead.empty() && EngineHeapIsShort()) ForgetLongestUnread();
}

}  // namespace

CPictureData::CPictureData(StoredBytes encoded, ImageFormat knownFormat) : m_format(knownFormat) {
    bitmap.setSourceStream(PictureOf(std::move(encoded)));
}

// The list holds plain pointers, so a picture must leave it before it is gone.
CPictureData::~CPictureData() { std::erase(recentlyRead, this); }

SharedBytes CPictureData::getEncodedData() {
    // Room is made just before a read. It must come first, since the bytes about to be read are
    // what needs the room.
    if (!bitmap.hasSourceData()) MakeRoomForBytes();
    SharedBytes bytes = bitmap.getSourceData();
    // Bytes without a source picture cannot be read again, so they stay out of the list and are
    // not dropped for room.
    if (!bytes || !bitmap.getSourcePicture()) return bytes;
    // Erasing first keeps one entry for a picture and moves it to the end, the place of the last
    // one dropped.
    std::erase(recentlyRead, this);
    recentlyRead.push_back(this);
    return bytes;
}

ImageSource CPictureData::getEncodedSource() {
    // The initializers run in the order written, so the bytes are fetched before the attributes of
    // the source are looked up.
    return {.data = getEncodedData(),
            .transparentColor = bitmap.source().transparentColor,
            .standsUpright = bitmap.source().standsUpright};
}

ImageFormat CPictureData::getFormat() {
    // A format that stays unknown is not remembered as a result: the next call detects again.
    if (m_format == kFormatUnknown) {
        const SharedBytes encoded = getEncodedData();
        m_format = DetectImageFormat(encoded.span(), encoded.size());
    }
    return m_format;
}

bool CPictureData::getImageInfo(ImageInfo& info) { return GetImageInfo(getEncodedData().span(), info); }

bool CPictureData::isSameImage(CPictureData& other) {
    const SharedBytes mine = getEncodedData(), theirs = other.getEncodedData();
    // Two pictures without bytes do not count as the same.
    return mine && std::ranges::equal(mine.span(), theirs.span());
}

// ---- Files

static SharedBytes Encoded(const EngineBitmap& picture, bool asPng) {
    // JPEG cannot hold transparency, so a picture with a mask becomes PNG whatever was asked for.
    return SharedBytes(picture.encodeToBuffer(asPng || picture.mask() ? kFormatPng : kFormatJpeg));
}

SharedBytes TurnPhotoUpright(const SharedBytes& encoded, ImageInfo& info) {
    if (info.turn == PictureTurn()) return encoded;
    while (!recentlyRead.empty()) ForgetLongestUnread();  // this takes all the memory that there is
    // Turning the JPEG itself comes first; decoding and encoding again is the fallback.
    SharedBytes turned = TurnJpeg(encoded, info);
    if (!turned) {
        EngineBitmap picture;
        // When decoding fails for another reason than memory, the bytes are returned as they came
        // and `info` keeps its turn. Lack of memory gives an empty result, on which
        // LoadPictureFile tries a smaller size.
        if (picture.decodeMemory(encoded.span(), {.standsUpright = true}))
            turned = Encoded(picture, info.type != kFormatJpeg);
        else if (picture.status() != kBitmapNoMemory)
            return encoded;
    }
    // Changed only on success, because TurnSmaller still needs the turn of the stored bytes after
    // a failure.
    if (turned) info.turnUpright();
    return turned;
}

// Empty when the picture is small enough as it is, or cannot be made smaller.
static SharedBytes ShrinkToScreen(const SharedBytes& encoded, ImageInfo info) {
    const int32_t longSide = std::max(GetScreenWidth(), GetScreenHeight());
    const int32_t shortSide = std::min(GetScreenWidth(), GetScreenHeight());
    info.turnUpright();
    // The product is taken in 64 bits, as large sides would overflow 32. On a screen of 1920 by
    // 1080, a picture of 4000 by 3000 passes both tests and becomes 1920 by 1440; one 3000 wide is
    // left alone.
    const bool isLarge = int64_t{info.width} * info.height > int64_t{longSide} * shortSide;
    if (!isLarge || shortSide < 1 || info.width < 2 * longSide || IsMetafile(ImageFormat{info.type}))
        return {};

    const PixelSize size{longSide, std::max(MulDivRound(info.height, longSide, info.width), 1)};
    EngineBitmap picture;
    if (!picture.decodeMemory(encoded.span(),
                              {.width = size.width, .height = size.height, .standsUpright = true}))
        return {};
    const std::unique_ptr<EngineBitmap> fitted = picture.clone(size.width, size.height);
    if (!fitted) return {};
    return Encoded(*fitted, info.type == kFormatPng);
}

// As many pixels as there is room for, if they are enough for the screen's width.
static SharedBytes TurnSmaller(const SharedBytes& encoded, ImageInfo info) {
    info.turnUpright();
    const int32_t longSide = std::max(info.width, info.height);
    const int32_t enough = std::min(GetScreenWidth(), GetScreenHeight());
    // The longer side gets the shorter side of the screen: 4000 by 3000 with 1080 gives 1080 by
    // 810.
    const PixelSize least{MulDivRound(info.width, enough, longSide),
                          MulDivRound(info.height, enough, longSide)};
    // The larger chance comes first. A size that fails to decode, comes out too small or cannot be
    // encoded leads on to the next.
    for (const PixelSize size : {ComputeDecodeSize(info, encoded.size(), true), least}) {
        EngineBitmap picture;
        if (!picture.decodeMemory(encoded.span(),
                                  {.width = size.width, .height = size.height, .standsUpright = true}) ||
            std::max(picture.width(), picture.height()) < enough)
            continue;
        if (SharedBytes turned = Encoded(picture, info.type != kFormatJpeg)) return turned;
    }
    return {};
}

std::unique_ptr<CPictureData> LoadPictureFile(const std::string& path) {
    // Tested before reading, so that a file with another extension is not loaded at all.
    if (ImageFormatFromExtension(path) == kFormatUnknown) return nullptr;
    const SharedBytes encoded = ReadPictureFile(path);
    ImageInfo info;
    if (!GetImageInfo(encoded.span(), info)) return nullptr;
    // `info` is passed by value here, so it still describes the stored bytes when the next steps
    // use it.
    SharedBytes kept = ShrinkToScreen(encoded, info);
    if (!kept) kept = TurnPhotoUpright(encoded, info);
    if (!kept) kept = TurnSmaller(encoded, info);
    return kept ? std::make_unique<CPictureData>(std::move(kept)) : nullptr;
}

}  // namespace kx
