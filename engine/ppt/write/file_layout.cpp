/*
 * Lays out a binary presentation as a compound file. PptBinaryWriter holds the top-level records
 * by persist id, taken from the source or set by the caller, and assembleCompoundFile turns them
 * into streams. The records go into the document stream first, then the directory with their
 * offsets, then the edit, whose own offset goes into the current user stream, so the order of
 * these steps is fixed. Records and pictures are joined as streams, and with a password they pass
 * through a cipher on the way. What the source has besides is copied last.
 */
#include "engine/ppt/write/file_layout.h"

#include <algorithm>
#include <set>

#include "engine/office/storage/compound_writer.h"
#include "engine/office/storage/edited_summary.h"
#include "engine/office/storage/property_set.h"
#include "engine/ppt/read/source_file.h"
#include "engine/ppt/write/unused_pictures.h"

namespace kx::ppt {

// Several streams, read one after the other as one.
class JoinedStream final : public CStream {
public:
    void append(std::shared_ptr<CStream> part) {
        const size_t start = std::exchange(m_size, m_size + part->getSize());
        // An empty part is dropped, since the next one would have the same start and so the same
        // key.
        if (m_size > start) m_parts[start] = std::move(part);
    }

    size_t read(void* buffer, size_t count) override {
        size_t done = 0;
        while (done < count && m_position < m_size) {
            // The part with the position is the last one that starts at or before it. With parts
            // of 10 and 5 bytes the keys are 0 and 10, so position 12 gives the second part at its
            // offset 2. There is always such a part, because the first starts at 0 and the
            // position is below m_size.
            const auto& [start, part] = *--m_parts.upper_bound(m_position);
            // The part is positioned anew for each piece, so it does not matter where earlier
            // reads have left it.
            part->seek(m_position - start);
            const size_t piece = std::min(count - done, part->left());
            part->readExactly(static_cast<uint8_t*>(buffer) + done, piece);
            done += piece;
            m_position += piece;
        }
        return done;
    }
    void seek(size_t position) override { m_position = std::min(position, m_size); }
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }

private:
    std::map<size_t, std::shared_ptr<CStream>> m_parts;  // by their start
    size_t m_size = 0;
    size_t m_position = 0;
};

namespace {

constexpr std::u16string_view kDocumentStream = u"PowerPoint Document", kUserStream = u"Current User",
                              kPictureStream = u"Pictures";

constexpr std::u16string_view kSummaryStreams[] = {u"\5SummaryInformation", u"\5DocumentSummaryInformation"};
constexpr std::u16string_view kProtectedSummaryStream = u"EncryptedSummary";

std::shared_ptr<CMemStream> StreamOf(std::span<const uint8_t> bytes) {
    auto stream = std::make_shared<CMemStream>(bytes.size());
    WriteBytes(*stream, bytes);
    // Writing leaves the position at the end, and a reader would find nothing there.
    stream->seek(0);
    return stream;
}

// [MS-PPT] 2.3.4. Consecutive ids share an entry.
void writePersistDirectory(CStream& out, const std::map<uint32_t, uint32_t>& offsets) {
    // An entry starts with a word that has the first id in its lower 20 bits and the number of ids
    // in the upper 12, hence the longest run of 0xFFF.
    constexpr uint32_t kLongestRun = 0xFFF, kIdBits = 20;
    art::WriteRecord(out, RT_PersistDirectoryAtom, 0, 0, [&] {
        for (auto first = offsets.begin(); first != offsets.end();) {
            uint32_t count = 0;
            while (count < kLongestRun && offsets.contains(first->first + count)) ++count;
            // The last id of the run has to fit in 20 bits too, so 0xFFFFF is the highest one that
            // can be written.
            if (first->first + count > 1u << kIdBits)
                throw EngineError(kErrorCannotWriteFile, "too many records");
            // Ids 1, 2, 3 and 5 give 0x00300001 with three offsets, then 0x00100005 with one.
            out << (count << kIdBits | first->first);
            // This also moves the outer loop on to the next run, which is why that loop has no
            // step of its own.
            for (; count > 0; --count) out << first++->second;
        }
    });
}

uint32_t TokenOf(const PresentationCipher* cipher) { return cipher ? 0xF3D1C4DF : 0xE391C05F; }

// [MS-PPT] 2.3.2
Bytes writeCurrentUser(uint32_t editOffset, const PresentationCipher* cipher) {
    // The size counts the fixed fields from itself up to the version: 4 + 4 + 4 + 2 + 2 + 4 = 20
    // bytes. The name and what follows it are not included.
    constexpr uint32_t kSize = 20, kRelease = 8, kMajorVersion = 3;
    constexpr uint16_t kFileVersion = 0x03F4;
    constexpr std::string_view kName = "Author";
    return Capture([&](CStream& out) {
        art::WriteRecord(out, RT_CurrentUserAtom, 0, 0, [&] {
            out << kSize << TokenOf(cipher) << editOffset << static_cast<uint16_t>(kName.size())
                << kFileVersion << kMajorVersion;
            out.write(kName.data(), kName.size());
            out << kRelease;
            // The name follows a second time, now with 16 bits for each letter.
            for (const char letter : kName) out << static_cast<uint16_t>(letter);
        });
    });
}

Bytes SourceUser(const CompoundFile& source, uint32_t editOffset, const PresentationCipher* cipher) {
    // The token comes after the record header of 8 bytes and the size field of 4. The edit offset
    // is right behind it, so both are overwritten in one go and the user's name and version stay
    // as they were.
    constexpr size_t kTokenAt = 12;
    return Capture([&](CStream& out) {
        WriteBytes(out, source.openStream(kUserStream)->readRest().span());
        out.seek(kTokenAt);
        out << TokenOf(cipher) << editOffset;
    });
}

// Except signatures, which are no longer valid, a copy of the presentation for an older version, and what is
// enciphered. `names` has those that the new file has already.
void CopyOtherStreams(const CompoundFile& source, std::set<std::pair<size_t, std::u16string>>& names,
                      CompoundFileWriter& file) {
    constexpr std::u16string_view kLeftOut[] = {
        kDocumentStream,   kUserStream,         kPictureStream,         u"_signatures",
        u"_xmlsignatures", u"PP97_DUALSTORAGE", kProtectedSummaryStream};
    // From the index of a storage in the source to its index in the new file. A storage that is
    // left out gets no entry here, so its contents are left out with it. This relies on a storage
    // being listed before what it contains.
    std::map<size_t, size_t> storages{{CompoundDirEntry::kRoot, CompoundDirEntry::kRoot}};
    // Entry 0 is the root, which is in the map from the start.
    for (size_t index = 1; index < source.entries().size(); ++index) {
        const CompoundDirEntry& own = source.entries()[index];
        const auto storage = storages.find(own.storage);
        const auto isNamed = [&](std::u16string_view name) { return IsSameEntryName(name, own.name); };
        // The name is claimed last, so that an entry left out for another reason does not take it.
        // A name that is already there wins over the one in this source.
        if (storage == storages.end() || std::ranges::any_of(kLeftOut, isNamed) ||
            !names.emplace(own.storage, own.name).second)
            continue;
        CompoundDirEntry entry = own;
        entry.storage = storage->second;
        if (own.kind == CompoundDirEntry::Kind::stream)
            file.addEntry(entry, openForEdited(source, own));
        else
            storages[index] = file.addEntry(entry);
    }
}

}  // namespace

PptBinaryWriter::PptBinaryWriter(const PptSourceFile* source) : m_source(source) {
    if (!source) return;
    m_documentId = source->directory.documentId();
    for (const auto& [id, offset] : source->directory.offsets()) {
        // Set even if the record cannot be opened, so that its id is not given to another one. The
        // ids have to come in ascending order, as nextPersistId counts on from the last.
        m_lastId = id;
        if (auto record = source->directory.open(id)) m_objects[id] = std::move(record);
    }
    for (const auto* pages : {&source->masters, &source->slides, &source->notes})
        for (const SlidePersistEntry& page : *pages) m_namedIds.insert(page.persistId);
    for (const auto& [id, storage] : source->externals.storages()) m_namedIds.insert(storage);
}

// So that no new object is taken for one that is missing.
uint32_t PptBinaryWriter::nextPersistId() const {
    // If the last id is 7 and the lists of the source name 8, the result is 9. Nothing is reserved
    // here: until newPersistId stores the id, another call returns the same.
    uint32_t id = m_lastId + 1;
    while (m_namedIds.contains(id)) ++id;
    return id;
}

void PptBinaryWriter::set(uint32_t persistId, const Bytes& record) {
    m_objects[persistId] = StreamOf(record);
}

References PptBinaryWriter::findReferences() const {
    References found;
    for (const auto& [id, record] : m_objects) {
        // The streams are shared and keep their position, so they are rewound before the header,
        // before the whole record and again for whoever reads them next.
        record->seek(0);
        const bool hasOthers =
            art::ReadStreamRecordHeader(*record).version == art::RecordHeader::kContainerVersion;
        record->seek(0);
        // Atoms are skipped, as they hold no further records. The document is left to the caller,
        // which has to leave out its old slide lists.
        if (hasOthers && id != m_documentId) found.add(ByteReader(record->readRest().span()));
        record->seek(0);
    }
    return found;
}

// The edit and its directory stay plain, as does what tells of the cipher.
uint32_t PptBinaryWriter::writeDocument(JoinedStream& out, uint32_t firstSlideId,
                                        const PresentationCipher* cipher) const {
    constexpr uint32_t kVersion = 0x03002073, kSlideView = 1;
    constexpr uint16_t kSession = 0x2F14;
    std::map<uint32_t, uint32_t> offsets;
    const auto add = [&](uint32_t id, const std::shared_ptr<CStream>& record) {
        // The offset is the size of the stream before the record is appended.
        offsets[id] = static_cast<uint32_t>(out.getSize());
        out.append(record);
    };
    const auto addObject = [&](uint32_t id, const std::shared_ptr<CStream>& record) {
        // The cipher gets the persist id along with the record, so a record has to be enciphered
        // under the id that the directory lists for it.
        if (!offsets.contains(id)) add(id, cipher ? cipher->openRecord(id, record) : record);
    };
    // The document goes first. The loop meets it again, but then its id already has an offset and
    // it is skipped. Throws if there is no document record.
    addObject(m_documentId, m_objects.at(m_documentId));
    for (const auto& [id, record] : m_objects) addObject(id, record);
    // The first free id, which the session record gets if there is a cipher. The edit gets the
    // number after it in either case: if the last id is 9, the session is 10 and the edit says 11.
    const uint32_t sessionId = nextPersistId();
    if (cipher)
        add(sessionId, StreamOf(Capture([&](CStream& session) {
                art::WriteContainer(session, kSession, 0,
                                    [&] { WriteBytes(session, cipher->session().data()); });
            })));

    const auto directoryOffset = static_cast<uint32_t>(out.getSize());
    out.append(StreamOf(Capture([&](CStream& directory) { writePersistDirectory(directory, offsets); })));
    const auto editOffset = static_cast<uint32_t>(out.getSize());
    out.append(StreamOf(Capture([&](CStream& edit) {
        art::WriteRecord(edit, RT_UserEditAtom, 0, 0, [&] {
            // The zero stands for the offset of an earlier edit, which this file does not have.
            edit << firstSlideId << kVersion << uint32_t{0} << directoryOffset << m_documentId
                 << sessionId + 1 << kSlideView;
            // Makes the atom 32 bytes long instead of 28.
            if (cipher) edit << sessionId;
        });
    })));
    return editOffset;
}

std::shared_ptr<CStream> PptBinaryWriter::joinPictures(const DocumentTables& tables,
                                                       const PresentationCipher* cipher) const {
    // A stream below this size goes into the mini stream. 3000 bytes of pictures are followed by
    // 1096 zeros, while an empty stream stays empty and is then not written at all.
    constexpr size_t kSmallest = 4096;
    auto pictures = std::make_shared<JoinedStream>();
    // Without references it is not known which pictures are in use, so those of the source all
    // stay.
    if (m_source && m_source->pictures)
        pictures->append(tables.references
                             ? withoutUnusedPictures(m_source->pictures, m_source->drawingGroup.blips,
                                                     tables.references->pictures)
                             : m_source->pictures);
    pictures->append(tables.newPictures);
    // Some readers do not find the stream in the mini stream of the compound file.
    if (const size_t size = pictures->getSize(); size > 0 && size < kSmallest)
        pictures->append(StreamOf(Bytes(kSmallest - size)));
    if (!cipher) return pictures;

    // The cipher has to know where the picture records start. Those of the source keep their
    // offsets, and the entries in the tables count from the end of the source's pictures: with
    // 1000 bytes of these, a foDelay of 200 means 1200.
    std::set<size_t> starts;
    if (m_source) starts = m_source->pictureRecords();
    for (const art::CBlipEntry& blip : tables.blips.entries())
        starts.insert(tables.sourcePicturesSize + blip.foDelay);
    // Only with a cipher are the pictures read into memory as a whole; otherwise the joined stream
    // is read when the file is written.
    HeapBlock bytes = pictures->readRest();
    cipher->encipherPictures(bytes.span(), starts);
    return std::make_shared<CMemStream>(std::move(bytes));
}

// The streams with the properties, and no other.
CompoundFile PptBinaryWriter::summaryToProtect() const {
    CompoundFileWriter summary;
    if (m_source) {
        const CompoundFile& source = m_source->summary();
        for (const CompoundDirEntry& entry : source.entries()) {
            const auto isHere = [&](std::u16string_view name) { return IsSameEntryName(name, entry.name); };
            if (entry.storage == CompoundDirEntry::kRoot && std::ranges::any_of(kSummaryStreams, isHere))
                summary.addStream(entry.name, openForEdited(source, entry));
        }
    } else {
        AddSummaryStreams(properties, summary);
    }
    // The cipher takes a compound file to read from, so the new one is written to memory and
    // opened again.
    auto bytes = std::make_shared<CMemStream>();
    summary.write(*bytes);
    return CompoundFile(bytes);
}

void PptBinaryWriter::assembleCompoundFile(const std::string& path, const DocumentTables& tables,
                                           uint32_t firstSlideId) const {
    constexpr uint8_t kClassId[] = {0x10, 0x8D, 0x81, 0x64, 0x9B, 0x4F, 0xCF, 0x11,
                                    0x86, 0xEA, 0x00, 0xAA, 0x00, 0xB9, 0x29, 0xE8};
    std::optional<PresentationCipher> protection;
    if (!password.empty()) protection.emplace(password);
    // Null means that everything is written plain; the methods called below test for that.
    const PresentationCipher* cipher = protection ? &*protection : nullptr;
    auto document = std::make_shared<JoinedStream>();
    // Comes before the other streams because the current user stream needs the offset of the edit.
    const uint32_t editOffset = writeDocument(*document, firstSlideId, cipher);

    CompoundFileWriter file;
    file.setRootClassId(kClassId);
    if (const auto pictures = joinPictures(tables, cipher); pictures->getSize() > 0)
        file.addStream(kPictureStream, pictures);
    file.addStream(kUserStream, StreamOf(m_source ? SourceUser(m_source->file, editOffset, cipher)
                                                  : writeCurrentUser(editOffset, cipher)));
    file.addStream(kDocumentStream, document);
    // Collects the names that are taken, so the order of the copies below decides which stream is
    // kept.
    std::set<std::pair<size_t, std::u16string>> names;
    if (cipher) {
        file.addStream(kProtectedSummaryStream, cipher->encipherSummary(summaryToProtect()));
        // The real properties are in the enciphered summary; in the open there is just a property
        // set without any properties.
        ByteWriter withoutProperties;
        PropertySetBuilder::write({PropertySetBuilder(FMTID_DocSummaryInformation)}, withoutProperties);
        file.addStream(kSummaryStreams[1], StreamOf(withoutProperties.data()));
        // Both names are taken although one stream is written, since otherwise the plain
        // properties of the source would be copied below.
        for (const std::u16string_view name : kSummaryStreams) names.emplace(CompoundDirEntry::kRoot, name);
    } else if (m_source && m_source->protectedSummary) {
        // The deciphered properties go first, so that streams of the same names in the source file
        // itself do not replace them.
        CopyOtherStreams(*m_source->protectedSummary, names, file);
    }
    if (m_source)
        CopyOtherStreams(m_source->file, names, file);
    else if (!cipher)
        AddSummaryStreams(properties, file);
    file.commit(path);
}

}  // namespace kx::ppt
