/*
 * Reads what the pages of a presentation share: slide lists, fonts, outline numbering, external
 * objects and pictures. The constructor looks these up in the document record once; pages and
 * picture data are read later, on request. Readers kept in slides, environment and m_outlineStyles
 * look into the bytes of container, which must therefore stay in place. The last steps depend on
 * each other: the drawing group says where pictures begin, which deciphering needs, and missing
 * sizes can be read only from the deciphered stream.
 */
#include "engine/ppt/read/source_file.h"

#include <set>

#include "engine/office/storage/compound_stream_picture.h"
#include "engine/ppt/read/ppt_records.h"

namespace kx::ppt {

namespace {

// Splits the list at its SlidePersistAtoms. A text runs from its header to the next header, entry
// or end of the list; texts before the first entry are dropped. For entry A, header, characters,
// header, characters, entry B, A gets two texts and B none.
std::vector<SlidePersistEntry> ReadSlideList(ByteReader list) {
    constexpr size_t kUsedSize = 16;
    std::vector<SlidePersistEntry> entries;
    size_t entryStart = 0;
    std::optional<size_t> textStart;
    // Appends to the last entry, so it must run before a new one is added.
    const auto endText = [&](size_t end) {
        if (textStart && !entries.empty())
            entries.back().outline.push_back(list.partAt(*textStart, end - *textStart));
        textStart.reset();
    };
    for (size_t at = 0; auto record = art::NextRecord(list); at = list.position()) {
        if (record->type == RT_TextHeaderAtom) {
            endText(at);
            textStart = at;
        } else if (record->type == RT_SlidePersistAtom && record->body.left() >= kUsedSize) {
            endText(at);
            const uint32_t persistId = record->body.u32();
            record->body.skip(2 * sizeof(uint32_t));  // flags, cTexts
            entries.push_back({persistId, record->body.u32()});
            entryStart = at;
        }
        // Extended record by record, so the last entry is complete wherever the list ends. An atom
        // too short for an entry counts among the records of the one before.
        if (!entries.empty()) entries.back().records = list.partAt(entryStart, list.position() - entryStart);
    }
    endText(list.size());
    return entries;
}

// Some writers store wrong lengths, but not here. No record has the type 0, which lost sectors of a disk
// leave.
bool AreSound(ByteReader records) {
    while (const auto record = art::NextRecord(records)) {
        // A body with fewer bytes than its length says was cut off by the end of its container.
        if (record->type == 0 || record->length != record->body.left()) return false;
    }
    return records.atEnd();
}

// The OfficeArtFSP of every shape in the container, each of which begins with the shape's id.
void CollectIdentities(ByteReader container, std::vector<ByteReader>& identities, int32_t depth = 0) {
    // Limits the recursion for deeply nested groups. Shapes below the limit are not collected, so
    // readPage() leaves their ids as they are.
    if (depth > kMaxGroupDepth) return;
    while (const auto record = art::NextRecord(container)) {
        if (record->type == art::kSpgrContainer || record->type == art::kSpContainer)
            CollectIdentities(record->body, identities, depth + 1);
        else if (record->type == art::kFSP && record->body.left() >= sizeof(uint32_t))
            identities.push_back(record->body);
    }
}

// Nothing where the properties are plain.
std::optional<CompoundFile> OpenProtectedSummary(const PptSourceFile& source) try {
    const std::unique_ptr<CStream> stream = source.file.openStream(u"EncryptedSummary");
    const std::optional<PresentationCipher>& cipher = source.directory.cipher();
    return stream && cipher ? std::optional(cipher->openSummary(*stream)) : std::nullopt;
} catch (const EngineError&) {
    // The presentation still opens, and summary() falls back to the plain file.
    NoteCaughtError("properties of a protected presentation");
    return std::nullopt;
}

// Deciphers in place in a copy of the whole stream, so the offsets of the blips stay valid. The
// drawing group must have been read before.
std::shared_ptr<CStream> OpenPictures(const PptSourceFile& source) {
    std::shared_ptr<CStream> pictures = source.file.openStream(u"Pictures");
    const std::optional<PresentationCipher>& cipher = source.directory.cipher();
    if (!pictures || !cipher) return pictures;
    HeapBlock bytes = pictures->readRest();
    cipher->decipherPictures(bytes.span(), source.pictureRecords());
    return std::make_shared<CMemStream>(std::move(bytes));
}

}  // namespace

HeaderFooterInfo HeaderFooterInfo::read(ByteReader container) {
    constexpr uint16_t kUserDate = 0, kFooter = 2;
    ByteReader atom = BodyOf(container, RT_HeadersFootersAtom);
    if (atom.left() < 2 * sizeof(uint16_t)) return {};
    // A braced list is evaluated from left to right, so the first number is the date format and
    // the second the flags.
    return {atom.u16(), atom.u16(), ReadUnits(BodyOf(container, RT_CString, kUserDate)),
            ReadUnits(BodyOf(container, RT_CString, kFooter))};
}

// Instances 0, 0, 2 go by order; 1, 0, 2 do not.
bool SlideListsGoByOrder(ByteReader document) {
    const std::vector<art::Record> lists = RecordsOf(document, RT_SlideListWithText);
    return lists.size() > 1 && lists[0].instance == lists[1].instance;
}

// Members are initialised in the order of their declaration, which matters here: directory needs
// file, container needs directory, and OpenProtectedSummary() uses both file and directory of the
// unfinished object.
PptSourceFile::PptSourceFile(const CompoundFile& source)
    : file(source),
      directory(file),
      container(directory.read(directory.documentId())),
      protectedSummary(OpenProtectedSummary(*this)) {
    constexpr uint16_t kSlideFooters = 3;
    const ByteReader document = container.body();
    if (container.type != RT_Document) throw DamagedData("a presentation without its document");
    readDocumentAtom(BodyOf(document, RT_DocumentAtom));
    readDocument();
    environment = BodyOf(document, RT_Environment);
    readFonts();
    readOutlineStyles();
    footers = HeaderFooterInfo::read(BodyOf(document, RT_HeadersFooters, kSlideFooters));
    std::vector<uint32_t> slideIds;
    for (const SlidePersistEntry& slide : slides) slideIds.push_back(slide.slideId);
    externals = ExternalObjects(BodyOf(document, RT_ExternalObjectList), summary(), slideIds);
    drawingGroup.readDggContainer(BodyOf(BodyOf(document, RT_DrawingGroup), art::kDggContainer));
    pictures = OpenPictures(*this);
    if (pictures) addMissingSizes();
}

// Some programs leave them out of their list.
void PptSourceFile::addMissingSizes() {
    for (art::CBlipEntry& blip : drawingGroup.blips) {
        const bool isMissing = blip.size == 0 && blip.embedded.empty();
        // The first comparison keeps the subtraction in the second from wrapping below 0. With a
        // header of 8 bytes and a stream of 100, the last usable offset is 92.
        if (!isMissing || pictures->getSize() < art::RecordHeader::kSize ||
            blip.foDelay > pictures->getSize() - art::RecordHeader::kSize)
            continue;
        pictures->seek(blip.foDelay);
        const size_t length = art::ReadStreamRecordHeader(*pictures).length;
        // The size includes the header: a length of 500 gives 508. It stays 0 if the record would
        // end behind the stream.
        if (length <= pictures->left()) blip.size = static_cast<uint32_t>(art::RecordHeader::kSize + length);
    }
}

// [MS-PPT] 2.4.2
void PptSourceFile::readDocumentAtom(ByteReader atom) {
    constexpr size_t kNotesMasterAt = 24, kFirstNumberAt = 32, kOmitTitlePlaceAt = 37;
    slideSize = {MasterUnitsToTwips(atom.i32()), MasterUnitsToTwips(atom.i32())};
    atom.seek(kNotesMasterAt);
    hasNotesMaster = directory.offsets().contains(atom.u32());
    atom.seek(kFirstNumberAt);
    firstSlideNumber = atom.u16();
    atom.seek(kOmitTitlePlaceAt);
    omitsFootersOnTitles = atom.u8() != 0;
}

void PptSourceFile::readDocument() {
    // The first table is indexed by instance, the second by position in the document. Of several
    // lists with one index the last wins; an index above 2 is ignored.
    std::vector<SlidePersistEntry>* byInstance[] = {&slides, &masters, &notes};
    std::vector<SlidePersistEntry>* byOrder[] = {&masters, &slides, &notes};
    const std::vector<art::Record> lists = RecordsOf(container.body(), RT_SlideListWithText);
    const bool goesByOrder = SlideListsGoByOrder(container.body());
    for (size_t i = 0; i < lists.size(); ++i) {
        const size_t index = goesByOrder ? i : lists[i].instance;
        if (index < std::size(byOrder))
            *(goesByOrder ? byOrder : byInstance)[index] = ReadSlideList(lists[i].body);
    }
    // A slide without an offset in the directory cannot be read. Masters and notes are not
    // filtered.
    std::erase_if(slides, [&](const SlidePersistEntry& slide) {
        return !directory.offsets().contains(slide.persistId);
    });
}

void PptSourceFile::readFonts() {
    constexpr size_t kNameSize = 64;
    // The name takes up to 64 bytes, or 32 UTF-16 units, and c_str() ends it at the first null.
    for (art::Record& font : RecordsOf(BodyOf(environment, RT_FontCollection), RT_FontEntityAtom))
        m_fonts.emplace_back(ReadUnits(font.body.part(std::min(kNameSize, font.body.left()))).c_str());
    // fontName() falls back to the first font, so there must be one.
    if (m_fonts.empty()) m_fonts.push_back(TextRunFormat().faceName);
}

void PptSourceFile::readOutlineStyles() {
    ByteReader styles = BodyOf(FindExtension(BodyOf(container.body(), RT_List)), RT_OutlineTextProps9);
    // The slide id and text index from the last header, under which the style atoms behind it are
    // stored.
    std::pair<uint32_t, size_t> text;
    while (auto record = art::NextRecord(styles)) {
        if (record->type == RT_StyleTextProp9Atom) m_outlineStyles[text] = record->body;
        if (record->type == RT_OutlineTextPropsHeader9Atom && record->body.left() >= sizeof(uint32_t))
            text = {record->body.u32(), record->instance};
    }
}

std::set<size_t> PptSourceFile::pictureRecords() const {
    std::set<size_t> starts;
    for (const art::CBlipEntry& blip : drawingGroup.blips) {
        if (blip.embedded.empty()) starts.insert(blip.foDelay);
    }
    return starts;
}

const std::u16string& PptSourceFile::fontName(size_t index) const {
    return m_fonts[index < m_fonts.size() ? index : 0];
}

ByteReader PptSourceFile::findOutlineStyle9(uint32_t slideId, size_t text) const {
    const auto found = m_outlineStyles.find({slideId, text});
    return found != m_outlineStyles.end() ? found->second : ByteReader();
}

// Checks the top level of the document and of its slide lists, not the records nested deeper.
bool PptSourceFile::isWhole() const {
    return AreSound(container.body()) &&
           std::ranges::all_of(RecordsOf(container.body(), RT_SlideListWithText),
                               [](const art::Record& list) { return AreSound(list.body); });
}

// Writes new ids into the bytes of the page, so later readers of it see them. The first shape with
// an id keeps it, and 0 counts as taken from the start. With ids 5, 0, 5, 7, the second and third
// shapes get 8 and 9.
PersistObject PptSourceFile::readPage(const SlidePersistEntry& entry) const {
    PersistObject page = directory.read(entry.persistId);
    std::vector<ByteReader> identities;
    CollectIdentities(BodyOf(BodyOf(page.body(), RT_Drawing), art::kDgContainer), identities);
    std::set<uint32_t> taken{0};
    std::vector<size_t> unnamed;  // where their ids are
    for (ByteReader& identity : identities) {
        // The reader looks into page.bytes, so the pointer difference is the position of the id.
        // It is taken before u32() moves the reader on.
        const size_t place = identity.bytes(0).data() - page.bytes.data();
        if (!taken.insert(identity.u32()).second) unnamed.push_back(place);
    }
    // If the largest id is 0xFFFFFFFF, ++id wraps to 0, which is taken, and the search goes on
    // from 1.
    for (uint32_t id = *taken.rbegin(); const size_t place : unnamed) {
        while (!taken.insert(++id).second) {
        }
        for (size_t i = 0; i < sizeof id; ++i)
            page.bytes.data()[place + i] = static_cast<uint8_t>(id >> 8 * i);
    }
    return page;
}

StoredBytes PptSourceFile::readBlipData(uint32_t index) const {
    const art::CBlipEntry* blip = drawingGroup.findBlip(index);
    if (!blip || (blip->embedded.empty() && !pictures)) return {};
    // The lambda shares ownership of the stream, so the stream lives as long as the lambda does.
    // Embedded pictures are read at once instead.
    if (blip->embedded.empty())
        return StoredBytes([stream = pictures, offset = blip->foDelay] {
            return SharedBytes(ReadPictureRecord(*stream, offset));
        });
    CMemStream record(blip->embedded);
    return SharedBytes(ReadPictureRecord(record, 0));
}

SharedBytes PptSourceFile::readBulletPicture(uint16_t index) const {
    constexpr size_t kBlipAt = 2;
    // Hides the member of the same name: bullet pictures lie in the document, not in the picture
    // stream.
    const ByteReader pictures = BodyOf(FindExtension(BodyOf(container.body(), RT_List)), RT_BlipCollection9);
    ByteReader entity = BodyOf(pictures, RT_BlipEntity9Atom, index);
    if (entity.left() <= kBlipAt) return {};
    entity.skip(kBlipAt);
    CMemStream record(entity.bytes(entity.left()));
    return SharedBytes(ReadPictureRecord(record, 0));
}

}  // namespace kx::ppt
