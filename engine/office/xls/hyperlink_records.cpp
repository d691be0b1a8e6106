// [MS-XLS] 2.4.140 HLink and 2.4.141 HLinkTooltip, with the Hyperlink Object of [MS-OSHARED] 2.3.7.1.
#include "engine/office/xls/sheet_settings.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The parts that these bits announce follow one another in the order in which ReadHyperlinkObject
// tests for them.
enum LinkFlag : uint32_t {
    kHasMoniker = 0x001,
    kHasLocation = 0x008,
    kHasDisplayName = 0x010,
    kHasFrameName = 0x080,
    kMonikerIsString = 0x100,
};
// The first fields of the class ids.
constexpr uint32_t kFileMoniker = 0x00000303;
constexpr uint32_t kUrlMoniker = 0x79EAC9E0;
constexpr size_t kClassIdSize = 16;

// Up to the first zero.
RefString WideText(ByteReader data) {
    std::u16string text;
    while (data.left() >= sizeof(char16_t)) text += data.u16();
    // Going through c_str ends the text at the first zero. A single byte left over at the end is
    // ignored.
    return RefString(std::u16string_view(text.c_str()));
}

// This length counts characters, whereas those inside the monikers count bytes.
RefString ReadHyperlinkString(ByteReader& data) { return WideText(data.part(data.u32() * sizeof(char16_t))); }

// The path in the code page, and usually also in UTF-16.
RefString ReadFileMoniker(ByteReader& data, const BiffRecordStream& records) {
    constexpr size_t kFixedFields = 24;
    RefString parents;
    // Steps to parent folders are stored as a number: 2 levels and the path a.xls give
    // ..\..\a.xls.
    for (uint16_t levels = data.u16(); levels > 0; --levels) parents += "..\\";
    RefString path(records.decodeBytes(data.bytes(data.u32())));
    data.skip(kFixedFields);
    // Zero means that no UTF-16 path follows. Otherwise the second size, that of the text alone,
    // is the one to use.
    if (data.u32() != 0) {
        size_t size = data.u32();
        data.skip(sizeof(uint16_t));
        path = WideText(data.part(size));
    }
    return parents + path;
}

// Returns false for an unknown moniker, whose length cannot be determined.
bool ReadMoniker(ByteReader& data, const BiffRecordStream& records, xlsHyperlink& link) {
    // Consumes the whole class id but compares its first four bytes alone.
    uint32_t kind = data.part(kClassIdSize).u32();
    if (kind == kFileMoniker) {
        link.kind = xlsHyperlink::kFilePath;
        link.address = ReadFileMoniker(data, records);
    } else if (kind == kUrlMoniker) {
        link.address = WideText(data.part(data.u32()));
        link.kind = link.address.toLower().startsWith("mailto:") ? xlsHyperlink::kMailAddress
                                                                 : xlsHyperlink::kWebAddress;
    }
    return link.kind != xlsHyperlink::kUnknown;
}

}  // namespace

xlsHyperlink ReadHyperlinkObject(ByteReader data, const BiffRecordStream& records) {
    xlsHyperlink link;
    data.skip(kClassIdSize + sizeof(uint32_t));
    uint32_t flags = data.u32();
    // Neither text is kept, but both must be read to reach the fields behind them.
    if (flags & kHasDisplayName) ReadHyperlinkString(data);
    if (flags & kHasFrameName) ReadHyperlinkString(data);
    if (flags & kMonikerIsString) {
        link.kind = xlsHyperlink::kNetworkPath;
        link.address = ReadHyperlinkString(data);
    } else if ((flags & kHasMoniker) && !ReadMoniker(data, records, link)) {
        // The location that may follow is given up, and the link keeps its unknown kind.
        return link;
    }
    if (flags & kHasLocation) {
        link.location = ReadHyperlinkString(data);
        // Next to an address the location is an addition, and the kind set above stays.
        if (link.kind == xlsHyperlink::kUnknown) link.kind = xlsHyperlink::kLocationOnly;
    }
    return link;
}

bool ReadHyperlinkRecord(BiffRecordStream& records, xlsSheet& sheet) {
    if (records.id() == Record::HLink) {
        const xlsCellRange range = ReadRange(records);
        xlsHyperlink link = ReadHyperlinkObject(ByteReader(records.readRest()), records);
        // Set afterwards, because ReadHyperlinkObject returns a new link, although the range comes
        // first in the record.
        link.range = range;
        if (!link.range.isInvalid()) sheet.hyperlinks.push_back(std::move(link));
        return true;
    }
    if (records.id() != Record::HLinkTooltip) return false;
    records.skip(sizeof(uint16_t));
    // The tooltip finds its link by the cells, so it is lost unless the HLink record came before
    // it.
    if (xlsHyperlink* link = sheet.findHyperlink(ReadRange(records)))
        link->tooltip = WideText(ByteReader(records.readRest()));
    return true;
}

}  // namespace kx::xls
