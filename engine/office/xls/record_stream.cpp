/*
 * Cuts a workbook stream into records and hands out their fields, texts and raw bytes. nextRecord
 * takes header and data from a buffered window of the stream, copies the data into m_record,
 * decrypts it there if xlsPasswordOpen has set a decryptor, and points m_data at it. Field readers
 * consume m_data; when it runs out, hasMore loads the following Continue record, so that callers
 * see one unbroken run of data. Spans and readers handed out point into shared buffers and last
 * only until the next record is loaded.
 */
#include "engine/office/xls/record_stream.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "engine/common/text/code_page.h"
#include "engine/office/crypto/workbook_decryptor.h"
#include "engine/office/storage/compound_format.h"

namespace kx::xls {

namespace {

constexpr size_t kHeaderSize = 4;
constexpr size_t kWindowSize = 128 * 1024;

enum StringFlag : uint8_t { kWideCharacters = 1, kHasPhonetics = 4, kHasRuns = 8 };

}  // namespace

// Bit 1 selects a signed 30-bit integer above the two flag bits, otherwise these are the top bits
// of a double. Bit 0 divides by 100: 0xC0E7 is 12345 * 4 + 3, which gives 123.45.
double DecodeRk(uint32_t rk) {
    bool isInteger = Bit(rk, 1);
    double value =
        isInteger ? static_cast<int32_t>(rk) >> 2 : std::bit_cast<double>(uint64_t{rk & ~3u} << 32);
    return Bit(rk, 0) ? value / 100 : value;
}

BiffRecordStream::BiffRecordStream(std::shared_ptr<CStream> stream, BiffVersion version)
    : m_stream(std::move(stream)), m_version(version) {}

BiffRecordStream::~BiffRecordStream() = default;

// The text ends at the first zero byte, or at the end of the bytes if there is none.
std::u16string BiffRecordStream::decodeBytes(std::span<const uint8_t> bytes) const {
    std::string text(bytes.begin(), std::ranges::find(bytes, 0));
    return MultiByteToWide(m_codePage, text);
}

std::u16string BiffRecordStream::xlsPasswordOpen() {
    auto decryptor = std::make_unique<WorkbookDecryptor>(m_data, isBiff8());
    const std::u16string password = GetDecryptionContext().unlock(*decryptor);
    // Stored only after unlock has returned, so an exception leaves the records undecrypted as
    // before.
    m_decryptor = std::move(decryptor);
    return password;
}

// Returns fewer bytes at the end of the stream.
std::span<const uint8_t> BiffRecordStream::streamBytes(size_t position, size_t count) {
    // A request that only partly overlaps the window reloads it from `position`. The window is
    // larger than the longest record, whose 16-bit length is at most 65535. Reloading invalidates
    // spans returned earlier.
    if (position < m_windowStart || position + count > m_windowStart + m_window.size()) {
        if (position >= m_stream->getSize()) return {};
        m_stream->seek(m_windowStart = position);
        m_window.resize(std::min(kWindowSize, m_stream->left()));
        m_window.resize(m_stream->read(m_window.data(), m_window.size()));
    }
    std::span<const uint8_t> rest = std::span(m_window).subspan(position - m_windowStart);
    return rest.first(std::min(count, rest.size()));
}

void BiffRecordStream::seek(size_t position) {
    m_next = position;
    m_data = {};
}

bool BiffRecordStream::nextRecord() {
    ByteReader header(streamBytes(m_next, kHeaderSize));
    if (header.size() < kHeaderSize) return false;
    uint16_t id = header.u16();
    size_t length = header.u16();
    size_t start = m_next + kHeaderSize;
    std::span<const uint8_t> data = streamBytes(start, length);
    // Up to here nothing has changed, so after a failure the current record and m_next are still
    // valid.
    if (data.size() < length) return false;

    m_record.assign(data.begin(), data.end());
    // hasMore puts back the id of the record being continued, so `before` names that record even
    // after several Continue records. The zeros are looked for in the stored bytes, before
    // decryption changes them.
    const Record before = std::exchange(m_id, static_cast<Record>(id));
    const Record kind = m_id == Record::Continue ? before : m_id;
    // Other records, with drawings, pictures or a printer's settings, may well have as many zeros. Old files
    // have single records of the kind 0.
    m_hasLostRecords |= (m_id == Record::None && before == Record::None && length == 0) ||
                        (kind == Record::Sst && std::ranges::search_n(m_record, compound::kSectorSize, 0));
    if (m_decryptor) m_decryptor->decryptRecord(id, start, m_record);
    m_data = ByteReader(m_record);
    m_next = start + length;
    return true;
}

bool BiffRecordStream::nextRecordIf(Record wanted) {
    ByteReader header(streamBytes(m_next, kHeaderSize));
    return header.size() == kHeaderSize && static_cast<Record>(header.u16()) == wanted && nextRecord();
}

bool BiffRecordStream::skipSubstream() {
    // The BOF already read counts as depth 1. A nested BOF, EOF, EOF gives 2, 1, 0.
    for (size_t depth = 1; depth > 0;) {
        if (!nextRecord()) return false;
        depth += (m_id == Record::Bof) - (m_id == Record::Eof);
    }
    return true;
}

bool BiffRecordStream::hasMore() {
    // Loading a Continue record sets m_id, so the original id is restored. The loop also passes
    // over empty Continue records.
    Record id = m_id;
    while (m_data.atEnd() && nextRecordIf(Record::Continue)) m_id = id;
    return !m_data.atEnd();
}

void BiffRecordStream::continueRecord() {
    if (!hasMore()) throw DamagedData("record ends early");
}

std::span<const uint8_t> BiffRecordStream::takeSome(size_t count) {
    continueRecord();
    return m_data.bytes(std::min(count, m_data.left()));
}

ByteReader BiffRecordStream::fieldAcrossRecords(size_t size) {
    // Collects up to 8 bytes, such as three from this record and one from the next for a 32-bit
    // field. The next joined field overwrites them.
    for (size_t i = 0; i < size; ++i) m_joinedField[i] = takeSome(1)[0];
    return ByteReader(m_joinedField, size);
}

void BiffRecordStream::skip(size_t count) {
    while (count > 0) count -= takeSome(count).size();
}

std::vector<uint8_t> BiffRecordStream::readBytes(size_t count) {
    // Grows only by bytes that exist, so an excessive count ends in DamagedData without being
    // allocated first.
    std::vector<uint8_t> bytes;
    while (bytes.size() < count) {
        std::span<const uint8_t> part = takeSome(count - bytes.size());
        bytes.insert(bytes.end(), part.begin(), part.end());
    }
    return bytes;
}

std::vector<uint8_t> BiffRecordStream::readRest() {
    std::vector<uint8_t> bytes;
    while (hasMore()) {
        std::span<const uint8_t> part = m_data.bytes(m_data.left());
        bytes.insert(bytes.end(), part.begin(), part.end());
    }
    return bytes;
}

RichText BiffRecordStream::readUnicodeString(size_t count) {
    if (!isBiff8()) return {RefString(decodeBytes(readBytes(count)))};
    // Some writers end a record after the count of an empty text, without its options.
    if (count == 0 && m_data.atEnd() && m_id != Record::Sst) return {};
    uint8_t flags = readByte();
    size_t runCount = flags & kHasRuns ? readUInt16() : 0;
    size_t phoneticsSize = flags & kHasPhonetics ? readUInt32() : 0;

    m_characters.clear();
    while (m_characters.size() < count) {
        size_t width = flags & kWideCharacters ? 2 : 1;
        // Only whole characters are taken: with 10 wide ones wanted and 7 bytes left, 3 are read
        // and the odd byte is dropped.
        size_t here = std::min(count - m_characters.size(), m_data.left() / width);
        std::span<const uint8_t> bytes = m_data.bytes(here * width);
        for (size_t i = 0; i < bytes.size(); i += width)
            m_characters += width == 1 ? bytes[i] : bytes[i] | bytes[i + 1] << 8;
        // Must precede the flag below, since a text that ends with its record has no further flag.
        if (m_characters.size() == count) break;
        // Each continuation begins with a flag for the width of its characters.
        m_data.skip(m_data.left());
        flags = readByte();
    }
    RichText result{RefString(m_characters), readRuns(runCount)};
    skip(phoneticsSize);
    return result;
}

sheet::RichRuns BiffRecordStream::readRuns(size_t count) {
    std::vector<sheet::RichRun> runs;
    for (size_t i = 0; i < count; ++i) {
        sheet::RichRun run{readUInt16(), readUInt16()};
        // Every run is read to keep the position, but only ascending starts within the text are
        // kept: for 5 characters, 0, 3, 3, 5 becomes 0, 3.
        if (run.start < m_characters.size() && (runs.empty() || run.start > runs.back().start))
            runs.push_back(run);
    }
    return runs.empty() ? nullptr : std::make_shared<const std::vector<sheet::RichRun>>(std::move(runs));
}

}  // namespace kx::xls
