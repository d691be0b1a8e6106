#include "engine/ppt/read/persist_directory.h"

#include <algorithm>
#include <utility>

#include "engine/office/crypto/decrypted_stream.h"
#include "engine/office/crypto/decryption_context.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/storage/compound_writer.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

constexpr size_t kHeaderSize = 8;
// In a protected presentation each record has a key of its own, by its id.
constexpr size_t kCipherBlock = size_t{1} << 32;
constexpr char16_t kDocumentStream[] = u"PowerPoint Document",
                   kEncryptedSummaryStream[] = u"EncryptedSummary";

[[noreturn]] void RefuseAsProtected() {
    GetDecryptionContext().notify();
    throw EngineError(kErrorPasswordNeeded, "the presentation is protected");
}

struct CurrentUser {
    uint32_t editOffset = 0;
    bool isProtected = false;
};

// [MS-PPT] 2.3.2
CurrentUser ReadCurrentUserAtom(const CompoundFile& file) {
    constexpr uint32_t kSize = 20, kPlain = 0xE391C05F, kEncrypted = 0xF3D1C4DF;
    constexpr uint16_t kLongestName = 255;
    const std::unique_ptr<CStream> stream = file.openStream(u"Current User");
    if (!stream) throw DamagedData("a presentation without its current edit");
    art::ReadStreamRecordHeader(*stream);
    uint32_t size = 0, headerToken = 0, offset = 0;
    uint16_t nameLength = 0;
    *stream >> size >> headerToken >> offset >> nameLength;
    const bool isProtected = headerToken == kEncrypted;
    if (size != kSize || (headerToken != kPlain && !isProtected) || nameLength > kLongestName)
        throw DamagedData("no presentation of a known version");
    return {offset, isProtected};
}

PersistObject ReadObject(CStream& stream) {
    const art::RecordHeader header = art::ReadStreamRecordHeader(stream);
    return {header, stream.readBlock(std::min<size_t>(header.length, stream.left()))};
}

uint32_t WordAt(const PersistObject& object, size_t offset) {
    return object.body().partAt(offset, sizeof(uint32_t)).u32();
}

}  // namespace

bool HoldsPresentation(const CompoundFile& file) {
    return file.openStream(kDocumentStream) || file.openStream(kEncryptedSummaryStream);
}

PersistDirectory::PersistDirectory(const CompoundFile& file) : m_stream(file.openStream(kDocumentStream)) {
    const bool hasProtectedSummary = file.openStream(kEncryptedSummaryStream) != nullptr;
    if (!m_stream && hasProtectedSummary) RefuseAsProtected();
    if (!m_stream) throw DamagedData("no presentation");
    const CurrentUser user = ReadCurrentUserAtom(file);
    readUserEdits(user.editOffset);
    if ((user.isProtected || hasProtectedSummary) && !m_cipher) RefuseAsProtected();
}

// By the CryptSession10Container, which is plain itself.
void PersistDirectory::unlock(uint32_t sessionId) {
    const auto session = m_offsets.find(sessionId);
    if (session == m_offsets.end()) RefuseAsProtected();
    const PersistObject header = readAt(session->second);
    Rc4Codec cipher = Rc4Codec::withSystemKeys(kCipherBlock, header.body());
    try {
        m_password = GetDecryptionContext().unlock(cipher);
    } catch (const EngineError& error) {
        if (error.code() == kErrorPasswordNeeded) GetDecryptionContext().notify();
        throw;
    }
    m_cipher = std::move(cipher);
    m_offsets.erase(session);
}

std::shared_ptr<CStream> PersistDirectory::openAt(uint32_t persistId, uint32_t offset) const {
    if (offset >= m_stream->getSize()) throw DamagedData("a record beyond the presentation");
    auto rest = std::make_unique<StreamRange>(m_stream, offset, m_stream->getSize() - offset);
    if (!m_cipher) return rest;
    const size_t size = rest->getSize();
    return std::make_shared<DecryptedStream>(
        std::move(rest), size,
        [cipher = *m_cipher, start = persistId * kCipherBlock](
            size_t position, std::span<uint8_t> piece) mutable { cipher.decode(start + position, piece); });
}

// Every field of a picture's record is enciphered by itself, always with the same key.
std::shared_ptr<CStream> PersistDirectory::openPictures(const CompoundFile& file) const {
    std::shared_ptr<CStream> pictures = file.openStream(u"Pictures");
    if (!pictures || !m_cipher) return pictures;
    constexpr size_t kDigestSize = 16, kMetafileHeaderSize = 34, kTagSize = 1;
    constexpr uint16_t kFirstMetafile = 0xF01A, kLastMetafile = 0xF01C;

    HeapBlock bytes = pictures->readRest();
    Rc4Codec cipher = *m_cipher;
    std::span<uint8_t> left = bytes.span();
    while (left.size() > kHeaderSize) {
        std::span<uint8_t> record = left;
        const auto decipher = [&](size_t size) {
            const std::span<uint8_t> field = record.first(std::min(size, record.size()));
            cipher.decode(0, field);
            record = record.subspan(field.size());
            return ByteReader(field);
        };
        ByteReader start = decipher(kHeaderSize);
        const art::RecordHeader header = art::ReadRecordHeader(start);
        record = record.first(std::min<size_t>(header.length, record.size()));
        left = left.subspan(kHeaderSize + record.size());
        decipher(kDigestSize);
        if (header.instance & 1) decipher(kDigestSize);  // a second one
        const bool isMetafile = header.type >= kFirstMetafile && header.type <= kLastMetafile;
        decipher(isMetafile ? kMetafileHeaderSize : kTagSize);
        decipher(record.size());
    }
    return std::make_shared<CMemStream>(std::move(bytes));
}

// [MS-OFFCRYPTO] 2.3.5.4. The list of the streams is behind them.
std::optional<CompoundFile> PersistDirectory::openSummary(const CompoundFile& file) const try {
    constexpr size_t kHeadSize = 8, kFlagsSize = 5;
    const std::unique_ptr<CStream> stream = file.openStream(kEncryptedSummaryStream);
    if (!stream || !m_cipher) return std::nullopt;
    Rc4Codec cipher = *m_cipher;
    const auto decipher = [&](size_t block, size_t start, size_t size) {
        stream->seek(start);
        HeapBlock piece = stream->readBlock(size);
        cipher.decode(block * kCipherBlock, piece.span());
        return piece;
    };
    const HeapBlock head = decipher(0, 0, kHeadSize);
    ByteReader place(head.span());
    const size_t listAt = place.u32(), listSize = place.u32();
    const HeapBlock list = decipher(0, listAt, listSize);
    ByteReader entries(list.span());
    CompoundFileWriter summary;
    for (uint32_t left = entries.u32(); left > 0; --left) {
        const size_t start = entries.u32(), size = entries.u32(), block = entries.u16(),
                     nameLength = entries.u8();
        entries.skip(kFlagsSize);
        const std::u16string name = ReadUnits(entries.part(nameLength * sizeof(char16_t)));
        entries.skip(sizeof(char16_t));  // its zero
        summary.addStream(name, std::make_shared<CMemStream>(decipher(block, start, size)));
    }
    auto plain = std::make_shared<CMemStream>();
    summary.write(*plain);
    return CompoundFile(plain);
} catch (const EngineError&) {
    NoteCaughtError("properties of a protected presentation");
    return std::nullopt;
}

PersistObject PersistDirectory::readAt(uint32_t offset) const {
    if (offset >= m_stream->getSize()) throw DamagedData("a record beyond the presentation");
    m_stream->seek(offset);
    return ReadObject(*m_stream);
}

// 0 for none.
uint32_t PersistDirectory::findEditBefore(uint32_t end) const {
    uint32_t edit = 0;
    for (size_t at = 0; at + kHeaderSize <= end;) {
        m_stream->seek(at);
        const art::RecordHeader header = art::ReadStreamRecordHeader(*m_stream);
        if (header.type == RT_UserEditAtom) edit = static_cast<uint32_t>(at);
        at += kHeaderSize + header.length;
    }
    return edit;
}

// [MS-PPT] 2.3.4 and 2.3.5. From the newest edit to the oldest, since the first entry of an object counts.
void PersistDirectory::listObjectsOf(const PersistObject& edit) {
    constexpr size_t kDirectoryAt = 12;
    constexpr int kIdBits = 20;
    const PersistObject directory = readAt(WordAt(edit, kDirectoryAt));
    for (ByteReader entries = directory.body(); entries.left() >= sizeof(uint32_t);) {
        const uint32_t word = entries.u32(), first = word & ((1u << kIdBits) - 1);
        for (uint32_t i = 0; i < word >> kIdBits && entries.left() >= sizeof(uint32_t); ++i)
            m_offsets.try_emplace(first + i, entries.u32());
    }
}

// [MS-PPT] 2.3.3
void PersistDirectory::readUserEdits(uint32_t newest) {
    constexpr size_t kDocumentAt = 16, kPlainEditSize = 28;
    if (newest == 0) return;
    const PersistObject edit = readAt(newest);
    m_documentId = WordAt(edit, kDocumentAt);
    listObjectsOf(edit);
    readEditsBefore(newest, edit);
    const bool namesCipher = edit.type == RT_UserEditAtom && edit.length == kPlainEditSize + sizeof(uint32_t);
    const uint32_t sessionId = namesCipher ? WordAt(edit, kPlainEditSize) : 0;
    if (sessionId != 0) unlock(sessionId);
}

// The file opens without those that are damaged, but lacks what only they list.
void PersistDirectory::readEditsBefore(uint32_t offset, const PersistObject& newest) {
    constexpr size_t kEditBeforeAt = 8;
    bool hasSearched = false;
    for (uint32_t next = WordAt(newest, kEditBeforeAt); next != 0;) {
        const PersistObject edit = next < offset ? readAt(next) : PersistObject();
        if (edit.type != RT_UserEditAtom) {
            // Some edits name themselves as the one before. The search takes long, so it is done only once.
            next = std::exchange(hasSearched, true) ? 0 : findEditBefore(offset);
            continue;
        }
        offset = next;
        try {
            next = WordAt(edit, kEditBeforeAt);
            listObjectsOf(edit);
        } catch (const DamagedData&) {
            NoteCaughtError("older edit");
        }
    }
}

PersistObject PersistDirectory::read(uint32_t persistId) const {
    const auto found = m_offsets.find(persistId);
    if (found == m_offsets.end()) throw DamagedData("a record that the presentation does not list");
    return ReadObject(*openAt(persistId, found->second));
}

std::shared_ptr<CStream> PersistDirectory::open(uint32_t persistId) const {
    const auto found = m_offsets.find(persistId);
    if (found == m_offsets.end() || found->second + kHeaderSize > m_stream->getSize()) return nullptr;
    const std::shared_ptr<CStream> record = openAt(persistId, found->second);
    const size_t length = art::ReadStreamRecordHeader(*record).length;
    if (length > record->left()) return nullptr;
    return std::make_shared<StreamRange>(record, 0, kHeaderSize + length);
}

}  // namespace kx::ppt
