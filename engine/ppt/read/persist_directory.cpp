#include "engine/ppt/read/persist_directory.h"

#include <algorithm>
#include <set>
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

// [MS-PPT] 2.3.2. Returns offsetToCurrentEdit.
uint32_t ReadCurrentUserAtom(const CompoundFile& file) {
    constexpr uint32_t kSize = 20, kPlain = 0xE391C05F, kEncrypted = 0xF3D1C4DF;
    constexpr uint16_t kLongestName = 255;
    const std::unique_ptr<CStream> stream = file.openStream(u"Current User");
    if (!stream) throw DamagedData("a presentation without its current edit");
    art::ReadStreamRecordHeader(*stream);
    uint32_t size = 0, headerToken = 0, offset = 0;
    uint16_t nameLength = 0;
    *stream >> size >> headerToken >> offset >> nameLength;
    if (headerToken == kEncrypted) RefuseAsProtected();
    if (size != kSize || headerToken != kPlain || nameLength > kLongestName)
        throw DamagedData("no presentation of a known version");
    return offset;
}

}  // namespace

bool HoldsPresentation(const CompoundFile& file) {
    return file.openStream(kDocumentStream) || file.openStream(kEncryptedSummaryStream);
}

PersistDirectory::PersistDirectory(const CompoundFile& file) : m_stream(file.openStream(kDocumentStream)) {
    if (file.openStream(kEncryptedSummaryStream)) RefuseAsProtected();
    if (!m_stream) throw DamagedData("no presentation");
    readUserEdits(ReadCurrentUserAtom(file));
}

PersistObject PersistDirectory::readAt(uint32_t offset) const {
    if (offset >= m_stream->getSize()) throw DamagedData("a record beyond the presentation");
    m_stream->seek(offset);
    const art::RecordHeader header = art::ReadStreamRecordHeader(*m_stream);
    return {header, m_stream->readBlock(std::min<size_t>(header.length, m_stream->left()))};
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

// [MS-PPT] 2.3.3 to 2.3.5, from the newest to the oldest.
void PersistDirectory::readUserEdits(uint32_t offset) {
    constexpr size_t kVersionsEnd = 8, kPlainEditSize = 28;
    constexpr int kIdBits = 20;
    std::set<uint32_t> seen;
    bool hasSearched = false;
    while (offset != 0 && seen.insert(offset).second) {
        const PersistObject edit = readAt(offset);
        if (edit.type != RT_UserEditAtom && seen.size() > 1) break;
        ByteReader fields = edit.body();
        fields.skip(kVersionsEnd);
        const uint32_t previous = fields.u32();
        // Some edits refer to themselves as the previous one. The search takes long, so it is done only once.
        offset = previous == offset && !std::exchange(hasSearched, true) ? findEditBefore(offset) : previous;
        const PersistObject directory = readAt(fields.u32());
        if (seen.size() == 1) m_documentId = fields.u32();
        const bool namesCipher =
            edit.type == RT_UserEditAtom && edit.length == kPlainEditSize + sizeof(uint32_t);
        if (namesCipher && edit.body().partAt(kPlainEditSize, sizeof(uint32_t)).u32() != 0)
            RefuseAsProtected();

        for (ByteReader entries = directory.body(); entries.left() >= sizeof(uint32_t);) {
            const uint32_t word = entries.u32(), first = word & ((1u << kIdBits) - 1);
            for (uint32_t i = 0; i < word >> kIdBits && entries.left() >= sizeof(uint32_t); ++i)
                m_offsets.try_emplace(first + i, entries.u32());
        }
    }
}

PersistObject PersistDirectory::read(uint32_t persistId) const {
    const auto found = m_offsets.find(persistId);
    if (found == m_offsets.end()) throw DamagedData("a record that the presentation does not list");
    return readAt(found->second);
}

std::shared_ptr<CStream> PersistDirectory::open(uint32_t persistId) const {
    const auto found = m_offsets.find(persistId);
    if (found == m_offsets.end() || found->second + kHeaderSize > m_stream->getSize()) return nullptr;
    m_stream->seek(found->second);
    const size_t length = art::ReadStreamRecordHeader(*m_stream).length;
    if (length > m_stream->left()) return nullptr;
    return std::make_shared<StreamRange>(m_stream, found->second, kHeaderSize + length);
}

}  // namespace kx::ppt
