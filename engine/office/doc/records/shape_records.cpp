/*
 * Reads and writes three fixed-size records: the anchor of a floating shape, the entry of a text
 * box and the header of an inline picture. Each reader takes fields in file order and skips what
 * the structs don't hold; each writer fills those places with constants so that the record keeps
 * its full size.
 */
#include "engine/office/doc/records/shape_records.h"

#include <algorithm>

namespace kx::doc {

namespace {

// Bits 0 and 13 of the flags have no field here: they are ignored when read and written as 0.
constexpr int kBxShift = 1, kByShift = 3, kWrapShift = 5, kSidesShift = 9, kBelowTextShift = 14,
              kAnchorLockShift = 15;
constexpr size_t kGoalAt = 28;  // in a PICF
constexpr int32_t kFullScale = 1000;

}  // namespace

Fspa readFspa(ByteReader bytes) {
    // Braces evaluate their elements from left to right, so the reads follow the order in the
    // file.
    Fspa anchor{bytes.u32(), {bytes.i32(), bytes.i32(), bytes.i32(), bytes.i32()}};
    const uint16_t flags = bytes.u16();
    anchor.bx = flags >> kBxShift & 3;
    anchor.by = flags >> kByShift & 3;
    anchor.wr = flags >> kWrapShift & 0xF;
    anchor.wrk = flags >> kSidesShift & 0xF;
    anchor.fBelowText = flags >> kBelowTextShift & 1;
    anchor.fAnchorLock = flags >> kAnchorLockShift & 1;
    return anchor;
}

void writeFspa(const Fspa& anchor, ByteWriter& out) {
    out.u32(anchor.spid)
        .u32(anchor.box.left)
        .u32(anchor.box.top)
        .u32(anchor.box.right)
        .u32(anchor.box.bottom);
    // The values are not masked, so each must fit its bits: 2 for bx and by, 4 for wr and wrk.
    out.u16(anchor.bx << kBxShift | anchor.by << kByShift | anchor.wr << kWrapShift |
            anchor.wrk << kSidesShift | anchor.fBelowText << kBelowTextShift |
            anchor.fAnchorLock << kAnchorLockShift);
    out.u32(0);
}

uint32_t readTextBoxShape(ByteReader ftxbxs) {
    ftxbxs.skip(8);
    const bool fReusable = ftxbxs.u16() != 0;
    ftxbxs.skip(4);
    return fReusable ? 0 : ftxbxs.u32();
}

void writeTextBoxEntry(uint32_t spid, ByteWriter& out) {
    // The zeros give an unused entry the shape id 0, which readTextBoxShape returns for it.
    if (spid == 0)
        out.u32(UINT32_MAX).zeros(kFtxbxsSize - 4);
    else
        out.u32(1).u32(0).u16(0).u32(UINT32_MAX).u32(spid).u32(0);
}

Picf readPicf(ByteReader bytes) {
    Picf picture{bytes.u32()};
    if (bytes.u16() != Picf::kSize || picture.lcb < Picf::kSize) throw DamagedData("no head of a picture");
    picture.mm = bytes.u16();
    bytes.seek(kGoalAt);
    const VxPoint goal{bytes.i16(), bytes.i16()}, scale{bytes.u16(), bytes.u16()};
    const VxRect crop{bytes.i16(), bytes.i16(), bytes.i16(), bytes.i16()};
    // The scale is in thousandths: a goal of 1440 uncropped at 500 gives 720. The product can pass
    // 32 bits, hence int64_t.
    picture.size = {static_cast<int32_t>(int64_t{goal.x - crop.left - crop.right} * scale.x / kFullScale),
                    static_cast<int32_t>(int64_t{goal.y - crop.top - crop.bottom} * scale.y / kFullScale)};
    return picture;
}

// A size that is too large for 16 bits is written as a smaller picture with a larger scale.
void writePicf(const Picf& picture, ByteWriter& out) {
    // A width of 40000 gives factor 2, so 20000 is stored with scale 2000. The division drops a
    // remainder, so the size read back can be less than the factor smaller.
    const int32_t factor = std::max(picture.size.x, picture.size.y) / INT16_MAX + 1;
    out.u32(picture.lcb).u16(Picf::kSize).u16(picture.mm).zeros(kGoalAt - 8);
    out.u16(picture.size.x / factor)
        .u16(picture.size.y / factor)
        .u16(kFullScale * factor)
        .u16(kFullScale * factor);
    // The cropping is among these zeros, so readPicf subtracts nothing from the goal.
    out.zeros(Picf::kSize - kGoalAt - 8);
}

}  // namespace kx::doc
