/*
 * Contains the parts of the record format that need no templates: text of a fixed length, the step
 * from one tagged record to the next, and the completion of a record whose length is known after
 * its contents are written.
 */
#include "engine/viewer/memo/memo_fields.h"

#include <algorithm>

#include "engine/common/errors.h"

namespace kx {

namespace {

constexpr size_t kMaxRecordLength = 0xFFFFFF;

}  // namespace

void MemoFields::throwTooLong() { throw EngineError(kErrorCannotWriteFile, "too much for a record"); }

void MemoFields::units(std::u16string& text, size_t count) {
    if (isReading()) {
        ByteReader stored = m_source.part(count * 2);
        text.resize(count);
        for (char16_t& unit : text) unit = stored.u16();
    } else {
        for (size_t i = 0; i < count; ++i) *m_target << (i < text.size() ? text[i] : char16_t{0});
    }
}

void MemoFields::padded(std::u16string& text, size_t count) {
    units(text, count);
    // Without a zero, find returns npos and the minimum keeps the whole text. "ab" in a field of 4
    // units is stored with two zeros and read back as "ab".
    if (isReading()) text.resize(std::min(text.find(u'\0'), text.size()));
}

MemoRecord NextMemoRecord(ByteReader& records) {
    const uint32_t word = records.u32();
    return {static_cast<uint8_t>(word >> 24), records.part(word & kMaxRecordLength)};
}

void FinishMemoRecord(CStream& target, size_t start, uint8_t tag, size_t surplus) {
    const size_t end = target.tell();
    const size_t length = end - start - sizeof(uint32_t) + surplus;
    if (length > kMaxRecordLength) throw EngineError(kErrorCannotWriteFile, "too much for a record");
    target.seek(start);
    target.writeTagged(tag, static_cast<uint32_t>(length));
    // Back to the end, so that the next record does not overwrite this one.
    target.seek(end);
}

}  // namespace kx
