// [MS-XLS] 2.4.140 HLink and 2.4.141 HLinkTooltip, with the Hyperlink Object of [MS-OSHARED] 2.3.7.1.
#include "engine/common/text/wide_text.h"
#include "engine/office/xls_writer/save_state.h"

namespace kx::xls {

using namespace sheet;

namespace {

// PutTarget returns the bits for the moniker it wrote and HyperlinkObjectOf adds kHasLocation, so
// the flags match the parts in the stream.
enum LinkFlag : uint32_t {
    kHasMoniker = 0x001,
    kIsAbsolute = 0x002,
    kHasLocation = 0x008,
    kMonikerIsString = 0x100
};

constexpr uint8_t kHyperlinkClass[] = {0xD0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                       0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
constexpr uint8_t kUrlMonikerClass[] = {0xE0, 0xC9, 0xEA, 0x79, 0xF9, 0xBA, 0xCE, 0x11,
                                        0x8C, 0x82, 0x00, 0xAA, 0x00, 0x4B, 0xA9, 0x0B};
constexpr uint8_t kFileMonikerClass[] = {0x03, 0x03, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00,
                                         0xC0, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x46};

// The count is in UTF-16 units and includes the closing zero: "ab" is written as 3, two units and
// 0.
void PutString(ByteWriter& out, const RefString& text) {
    out.u32(text.length() + 1).utf16(text.view()).u16(0);
}

// The path in ASCII as far as possible, and again in UTF-16.
void PutFileMoniker(ByteWriter& out, std::u16string_view path) {
    constexpr uint16_t kNoServer = 0xFFFF, kVersion = 0xDEAD, kUnicodeKey = 3;
    out.bytes(kFileMonikerClass).u16(0).u32(path.size() + 1);
    // One byte for each UTF-16 unit keeps the bytes in step with the count above, so a surrogate
    // pair becomes two question marks.
    for (char16_t unit : path) out.u8(unit < 0x80 ? unit : '?');
    const size_t size = path.size() * sizeof(char16_t);
    // The first size also covers the 4 bytes of the second size and the 2 of the key: a path of 4
    // units takes 8 bytes, so 14 and then 8 are written.
    out.u8(0).u16(kNoServer).u16(kVersion).zeros(20).u32(size + 6).u32(size).u16(kUnicodeKey).utf16(path);
}

// Returns the flags for the parts that were written.
uint32_t PutTarget(ByteWriter& out, const xlsHyperlink& link) {
    if (link.address.isEmpty()) return 0;
    if (link.kind == xlsHyperlink::kNetworkPath) {
        PutString(out, link.address);
        return kHasMoniker | kMonikerIsString;
    }
    if (link.kind == xlsHyperlink::kFilePath) {
        PutFileMoniker(out, link.address.view());
        return kHasMoniker;
    }
    // Unlike in PutString, the length is in bytes: 10 units and the closing zero give 22.
    out.bytes(kUrlMonikerClass)
        .u32((link.address.length() + 1) * sizeof(char16_t))
        .utf16(link.address.view())
        .u16(0);
    return kHasMoniker | kIsAbsolute;
}

}  // namespace

// The flags precede the parts in the stream but are known only once these are written, so the
// parts go to a buffer of their own first.
ByteWriter HyperlinkObjectOf(const xlsHyperlink& link) {
    constexpr uint32_t kStreamVersion = 2;
    ByteWriter target;
    uint32_t flags = PutTarget(target, link);
    if (!link.location.isEmpty()) {
        flags |= kHasLocation;
        PutString(target, link.location);
    }
    ByteWriter object;
    return object.bytes(kHyperlinkClass).u32(kStreamVersion).u32(flags).bytes(target.data());
}

void WriteHyperlink(BiffRecordWriter& records, const xlsHyperlink& link) {
    if (link.range.firstCol > kLastBiffColumn) return;
    records.beginRecord(Record::HLink).range(link.range).bytes(HyperlinkObjectOf(link).data());

    if (link.tooltip.isEmpty()) return;
    // The body of this record begins by repeating its record number.
    records.beginRecord(Record::HLinkTooltip).u16(AtBit(0, Record::HLinkTooltip)).range(link.range);
    records.bytes(ByteWriter().utf16(WStrCut(link.tooltip.view(), UINT8_MAX)).u16(0).data());
}

}  // namespace kx::xls
