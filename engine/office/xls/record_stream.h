// Reads the records of a workbook stream one after the other ([MS-XLS] 2.1.4), and decrypts them if they are
// protected.
//
// Reading fields continues in the Continue records after the current one. Beyond these it throws DamagedData.
// Continue records that have not been read this way are returned as separate records.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/stream.h"
#include "engine/common/text/ref_string.h"
#include "engine/office/xls/record_ids.h"
#include "engine/sheet/model/cells/cell.h"

namespace kx {
class WorkbookDecryptor;
}

namespace kx::xls {

struct RichText {
    RefString text;
    sheet::RichRuns runs;
};

template <typename Enum>
Enum EnumOr(uint32_t code, Enum last, Enum otherwise) {
    return code <= static_cast<uint32_t>(last) ? static_cast<Enum>(code) : otherwise;
}

// [MS-XLS] 2.5.217 RkNumber
double DecodeRk(uint32_t rk);

class BiffRecordStream {
public:
    BiffRecordStream(std::shared_ptr<CStream> stream, BiffVersion version);
    ~BiffRecordStream();

    bool isBiff8() const { return m_version == BiffVersion::biff8; }
    // For the texts of the older version.
    void setCodePage(int codePage) { m_codePage = codePage; }
    std::u16string decodeBytes(std::span<const uint8_t> bytes) const;
    // The current record must be FilePass. Returns and throws like DecryptionContext::unlock.
    std::u16string xlsPasswordOpen();

    // ---- From record to record

    // Sets the position of the next record in the stream.
    void seek(size_t position);
    size_t nextPosition() const { return m_next; }
    // Returns false at the end of the stream, also within a record.
    bool nextRecord();
    // Continues only if the next record is of this kind; returns whether it is.
    bool nextRecordIf(Record wanted);
    // Whether zeros stood in place of some, as in a lost sector. What follows these may be anything.
    bool hasLostRecords() const { return m_hasLostRecords; }
    // Skips from a BOF record to its EOF. Returns false if the stream ends before.
    bool skipSubstream();
    Record id() const { return m_id; }
    // The unread bytes of this record, without Continue records.
    size_t left() const { return m_data.left(); }
    // Whether there is more data, also in a Continue record.
    bool hasMore();

    // ---- Fields

    uint8_t readByte() { return field(1).u8(); }
    uint16_t readUInt16() { return field(2).u16(); }
    // Throws DamagedData if this record ends before.
    uint16_t peekUInt16() const { return ByteReader(m_data).u16(); }
    int16_t readInt16() { return field(2).i16(); }
    uint32_t readUInt32() { return field(4).u32(); }
    int32_t readInt32() { return field(4).i32(); }
    double readDouble() { return field(8).f64(); }
    double readRK() { return DecodeRk(readUInt32()); }
    bool readFlag() { return readUInt16() != 0; }
    void skip(size_t count);
    std::vector<uint8_t> readBytes(size_t count);
    // Reads up to the end of the last Continue record.
    std::vector<uint8_t> readRest();

    // ---- Texts ([MS-XLS] 2.5.293 to 2.5.296), or bytes of the code page in the older version

    RichText readUnicodeString(size_t count);
    // Reads the font runs of the text that was read last.
    sheet::RichRuns readRuns(size_t count);
    RefString readString(size_t count) { return readUnicodeString(count).text; }
    RefString readShortString() { return readString(readByte()); }
    RefString readLongString() { return readString(readUInt16()); }
    // With a 16-bit count, or an 8-bit one in the older version.
    RefString readCountedString() { return isBiff8() ? readLongString() : readShortString(); }

private:
    // A reader for the next bytes.
    ByteReader field(size_t size) {
        return size <= m_data.left() ? m_data.part(size) : fieldAcrossRecords(size);
    }
    ByteReader fieldAcrossRecords(size_t size);
    // Returns at least one and at most `count` of the next bytes.
    std::span<const uint8_t> takeSome(size_t count);
    void continueRecord();
    std::span<const uint8_t> streamBytes(size_t position, size_t count);

    std::shared_ptr<CStream> m_stream;
    BiffVersion m_version;
    int m_codePage = 0;
    std::unique_ptr<WorkbookDecryptor> m_decryptor;

    std::vector<uint8_t> m_window;  // a stretch of the stream
    size_t m_windowStart = 0;
    size_t m_next = 0;  // where the next record begins

    Record m_id = Record::Eof;
    bool m_hasLostRecords = false;
    std::vector<uint8_t> m_record;
    ByteReader m_data;
    uint8_t m_joinedField[8]{};
    std::u16string m_characters;
};

}  // namespace kx::xls
