/*
 * Builds a map from persist id to offset out of the chain of user edits in the document stream,
 * then serves records by id. The constructor takes the newest edit from the current user's stream,
 * follows the edits back and unlocks the cipher last. From then on read and open reach records
 * through openAt, which deciphers them if there is a cipher, while readAt moves the shared stream
 * and returns the bytes as they stand in the file.
 */
#include "engine/ppt/read/persist_directory.h"

#include <algorithm>
#include <utility>

#include "engine/office/crypto/decryption_context.h"
#include "engine/office/storage/compound_file.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

constexpr size_t kHeaderSize = 8;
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
    // A record that claims more than the stream has left gets a shorter block: with a length of
    // 100 and 40 bytes left, bytes holds 40 while length still says 100.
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
    // Either sign of protection must have led to a cipher by now; otherwise enciphered records
    // would be read as plain ones.
    if ((user.isProtected || hasProtectedSummary) && !m_cipher) RefuseAsProtected();
}

// By the CryptSession10Container, which is plain itself.
void PersistDirectory::unlock(uint32_t sessionId) {
    const auto session = m_offsets.find(sessionId);
    if (session == m_offsets.end()) RefuseAsProtected();
    const PersistObject header = readAt(session->second);
    try {
        m_cipher.emplace(header.body());
    } catch (const EngineError& error) {
        if (error.code() == kErrorPasswordNeeded) GetDecryptionContext().notify();
        throw;
    }
    // The session record is not enciphered, so it must not stay in the list, where read would
    // decipher it.
    m_offsets.erase(session);
}

std::shared_ptr<CStream> PersistDirectory::openAt(uint32_t persistId, uint32_t offset) const {
    if (offset >= m_stream->getSize()) throw DamagedData("a record beyond the presentation");
    // The range starts at the header and runs to the end of the stream, since the record's length
    // is known only once its header is deciphered.
    auto rest = std::make_shared<StreamRange>(m_stream, offset, m_stream->getSize() - offset);
    return m_cipher ? m_cipher->openRecord(persistId, std::move(rest)) : rest;
}

PersistObject PersistDirectory::readAt(uint32_t offset) const {
    if (offset >= m_stream->getSize()) throw DamagedData("a record beyond the presentation");
    m_stream->seek(offset);
    return ReadObject(*m_stream);
}

// 0 for none.
uint32_t PersistDirectory::findEditBefore(uint32_t end) const {
    uint32_t edit = 0;
    // Goes from header to header and keeps the last edit before end. With a record of length 92 at
    // 0 and an edit of length 28 at 100, an end of 136 gives 100.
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
        // The low 20 bits are the first id and the upper 12 the count: 0x00300005 is followed by
        // the offsets of objects 5, 6 and 7.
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
    // The id of the session record is an extra word after the plain edit, so only a length of 32
    // has it.
    const bool namesCipher = edit.type == RT_UserEditAtom && edit.length == kPlainEditSize + sizeof(uint32_t);
    const uint32_t sessionId = namesCipher ? WordAt(edit, kPlainEditSize) : 0;
    // Must come after the edits are listed, because the session record is itself found by its id
    // in m_offsets.
    if (sessionId != 0) unlock(sessionId);
}

// The file opens without those that are damaged, but lacks what only they list.
void PersistDirectory::readEditsBefore(uint32_t offset, const PersistObject& newest) {
    constexpr size_t kEditBeforeAt = 8;
    bool hasSearched = false;
    for (uint32_t next = WordAt(newest, kEditBeforeAt); next != 0;) {
        // Only a smaller offset is followed, so the walk keeps moving towards the start of the
        // stream and ends.
        const PersistObject edit = next < offset ? readAt(next) : PersistObject();
        if (edit.type != RT_UserEditAtom) {
            // Some edits name themselves as the one before. The search takes long, so it is done only once.
            next = std::exchange(hasSearched, true) ? 0 : findEditBefore(offset);
            continue;
        }
        offset = next;
        try {
            // Read before the directory, so that a damaged directory costs only its own entries.
            // If this word itself cannot be read, next still equals offset, and the next round
            // turns to the search.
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
    // Unlike read, which shortens such a record, this gives none.
    if (length > record->left()) return nullptr;
    return std::make_shared<StreamRange>(record, 0, kHeaderSize + length);
}

}  // namespace kx::ppt
