/*
 * Finds records by type among the direct children of a container. Readers are passed by value, so
 * a search does not move the caller's position.
 */
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

std::vector<art::Record> RecordsOf(ByteReader container, uint16_t type) {
    std::vector<art::Record> records;
    while (const auto record = art::NextRecord(container)) {
        if (record->type == type) records.push_back(*record);
    }
    return records;
}

std::optional<ByteReader> FindRecord(ByteReader container, uint16_t type, std::optional<uint16_t> instance) {
    while (const auto record = art::NextRecord(container)) {
        // Without a wanted instance, the record's own is compared with itself, so each one
        // matches.
        if (record->type == type && instance.value_or(record->instance) == record->instance)
            return record->body;
    }
    return {};
}

ByteReader FindExtension(ByteReader container, std::u16string_view tag) {
    for (const art::Record& record : RecordsOf(BodyOf(container, RT_ProgTags), RT_ProgBinaryTag)) {
        // The first tag with this name decides, even if it has no data.
        if (ReadUnits(BodyOf(record.body, RT_CString)) == tag)
            return BodyOf(record.body, RT_BinaryTagDataBlob);
    }
    return {};
}

std::u16string ReadUnits(ByteReader bytes) {
    // An odd last byte is left out: 7 bytes give 3 units.
    std::u16string text(bytes.left() / sizeof(char16_t), u'\0');
    for (char16_t& unit : text) unit = bytes.u16();
    return text;
}

bool HoldsLaterRecords(ByteReader tag) { return ReadUnits(BodyOf(tag, RT_CString)).starts_with(u"___PPT"); }

}  // namespace kx::ppt
