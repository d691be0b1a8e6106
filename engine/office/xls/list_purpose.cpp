/*
 * Walks the fields of an Obj record, each with a kind and a size, until it finds the list data,
 * and returns the byte there that tells its purpose.
 */
#include "engine/office/xls/list_purpose.h"

#include "engine/common/stream/byte_reader.h"

namespace kx::xls {

ListPurpose ListPurposeOf(std::span<const uint8_t> record) {
    constexpr uint16_t kFtLbsData = 0x13;
    constexpr size_t kHead = 4, kBeforePurpose = 5;
    for (ByteReader fields(record); fields.left() >= kHead;) {
        const uint16_t kind = fields.u16();
        const size_t size = fields.u16();
        if (kind != kFtLbsData) {
            if (size > fields.left()) break;
            fields.skip(size);
            continue;
        }
        // Its size field is not a size. The list's cells come first.
        if (fields.left() < sizeof(uint16_t)) break;
        const size_t cells = fields.u16();
        // One byte must remain after the skip: with 8 for the cells, at least 14.
        if (fields.left() <= cells + kBeforePurpose) break;
        fields.skip(cells + kBeforePurpose);
        return static_cast<ListPurpose>(fields.u8());
    }
    return ListPurpose::control;
}

}  // namespace kx::xls
