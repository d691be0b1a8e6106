/*
 * Writes the document container, either the content of a new one or a copy of an existing one. For
 * a copy, DocumentRewriter goes through the source records in order and asks replace about each:
 * true means that the record was written anew or is dropped, false that it is copied unchanged.
 * SlideLists brings the new lists, size and slide places, and DocumentTables the ids, fonts and
 * pictures in use. Both must be complete by then, because their counts and last ids are written
 * out here.
 */
#include "engine/ppt/write/document_container.h"

#include "engine/image/font/sign_fonts.h"
#include "engine/ppt/model/show_link.h"
#include "engine/ppt/read/source_file.h"
#include "engine/ppt/write/default_masters.h"
#include "engine/ppt/write/text_records.h"
#include "engine/ppt/write/view_info.h"

namespace kx::ppt {

namespace {

// The values are written as record instances, so their order is part of the format.
enum SlideListInstance : uint16_t { kSlideList, kMasterList, kNotesList };

// [MS-PPT] 2.13.26, by CPageSize::paperCode
uint16_t SlideSizeType(const CPageSize& size) {
    enum : uint16_t { SS_LetterPaper = 1, SS_A4Paper, SS_35mm, SS_Overhead, SS_Banner, SS_Custom };
    constexpr uint8_t kLetter = 1, kOwnSize = 11, kOtherPapers[] = {2, 3, 5, 6, 8};
    // In twips, compared exactly and in this orientation: 16228 by 10819 is SS_35mm, but 10819 by
    // 16228 is SS_Custom.
    constexpr std::pair<VxPoint, uint16_t> kKnownSizes[] = {
        {{16228, 10819}, SS_35mm}, {{14425, 10819}, SS_Overhead}, {{11540, 1443}, SS_Banner}};
    if (size.paperCode == kLetter) return SS_LetterPaper;
    // The listed codes have no type of their own here. A code that is in neither list, such as 4,
    // counts as A4.
    if (size.paperCode != kOwnSize)
        return std::ranges::count(kOtherPapers, size.paperCode) ? SS_Custom : SS_A4Paper;
    for (const auto& [known, type] : kKnownSizes) {
        if (known == VxPoint(size.width, size.height)) return type;
    }
    return SS_Custom;
}

// Serves a single write(), since the two members at the end record how far the copy has come. It
// keeps references to the stream, lists and tables, which must outlive it.
class DocumentRewriter {
public:
    DocumentRewriter(CStream& out, ByteReader source, const SlideLists& lists, const DocumentTables& tables)
        : m_out(out), m_source(source), m_lists(lists), m_tables(tables) {}

    void write();

private:
    bool replace(const art::Record& record);
    void writeList(SlideListInstance instance, const Bytes& list);
    void writeSlideLists();
    void rewriteDocumentAtom(const art::Record& atom);
    bool rewriteNamedShows(const art::Record& shows);
    std::u16string locationOf(const ShowLink& link) const;
    void writeHyperlink(uint32_t id, const std::u16string& address);
    bool replaceExternalObject(const art::Record& entry);
    void writeExternalObjects();
    bool rewriteSounds(const art::Record& collection);
    bool rewriteEnvironment(const art::Record& environment);
    bool rewriteDrawingGroup(const art::Record& group);
    void writeFileIds(art::Record ids);
    void copyBlipStore(ByteReader store);

    CStream& m_out;
    ByteReader m_source;
    const SlideLists& m_lists;
    const DocumentTables& m_tables;
    bool m_hasSlideLists = false;
    // Counts the slide lists met so far, for sources where only the order tells which one holds
    // the masters.
    size_t m_listsSeen = 0;
};

void DocumentRewriter::writeList(SlideListInstance instance, const Bytes& list) {
    // An empty list gets no container at all.
    if (!list.empty())
        art::WriteContainer(m_out, RT_SlideListWithText, instance, [&] { WriteBytes(m_out, list); });
}

void DocumentRewriter::writeSlideLists() {
    // Called from several places, as the source may lack a slide list or an end atom; the first
    // call writes and the later ones do nothing.
    if (std::exchange(m_hasSlideLists, true)) return;
    writeList(kSlideList, m_lists.slides);
    writeList(kNotesList, m_lists.notes);
}

// Empty for a slide that is gone.
std::u16string DocumentRewriter::locationOf(const ShowLink& link) const {
    constexpr const char16_t* kJumps[] = {u"",     u"NEXT",       u"PREV",   u"FIRST",
                                          u"LAST", u"LASTVIEWED", u"ENDSHOW"};
    // kJumps is indexed by the value of Jump, so both must keep the same order. A jump to the next
    // slide gives "1,-1,NEXT".
    if (link.jump != ShowLink::Jump::slide)
        return u"1,-1," + std::u16string(kJumps[static_cast<size_t>(link.jump)]);
    const auto place = m_lists.places.find(link.slide);
    return place != m_lists.places.end() ? place->second : u"";
}

// [MS-PPT] 2.10.16
void DocumentRewriter::writeHyperlink(uint32_t id, const std::u16string& address) {
    constexpr uint16_t kFriendlyName = 0, kTarget = 1, kLocation = 3;
    art::WriteContainer(m_out, RT_ExternalHyperlink, 0, [&] {
        WriteAtom(m_out, RT_ExternalHyperlinkAtom, 0, id);
        const std::optional<ShowLink> inShow = ShowLink::parse(address);
        // A link within the show has just a location, which may be empty; any other address is
        // written as both name and target.
        if (inShow) return WriteUnits(m_out, RT_CString, kLocation, locationOf(*inShow));
        WriteUnits(m_out, RT_CString, kFriendlyName, address);
        WriteUnits(m_out, RT_CString, kTarget, address);
    });
}

// One that is kept has its target written anew if only the summary has it, or if it is the title of a slide
// that is gone.
bool DocumentRewriter::replaceExternalObject(const art::Record& entry) {
    const std::optional<uint32_t> id = idOfExternalObject(entry);
    // The list atom is dropped because writeExternalObjects has already written a new one. Other
    // records without an id are copied.
    if (!id) return entry.type == RT_ExternalObjectListAtom;
    // Returning true with nothing written drops the object.
    if (!m_tables.isReferred(&References::objects, *id)) return true;
    const auto link = m_tables.externals->hyperlinks().find(*id);
    if (entry.type != RT_ExternalHyperlink || link == m_tables.externals->hyperlinks().end()) return false;
    const std::optional<ShowLink> inShow = ShowLink::parse(link->second);
    // A link to a slide counts as gone when the slide has no entry in the places. It is then
    // rewritten with an empty location instead of keeping the old one.
    const bool isGone = inShow && inShow->jump == ShowLink::Jump::slide && locationOf(*inShow).empty();
    if (!isGone && !m_tables.externals->isNamedInSummary(*id)) return false;
    writeHyperlink(*id, link->second);
    return true;
}

// [MS-PPT] 2.10.1
void DocumentRewriter::writeExternalObjects() {
    const std::optional<ByteReader> list = FindRecord(m_source, RT_ExternalObjectList);
    if (!list && m_tables.newHyperlinks.empty()) return;
    art::WriteContainer(m_out, RT_ExternalObjectList, 0, [&] {
        WriteAtom(m_out, RT_ExternalObjectListAtom, 0, m_tables.lastObjectId);
        // Without a list in the source there is nothing to copy, but the container is still begun
        // for the new links.
        CopyRecords(m_out, list.value_or(ByteReader()),
                    [&](const art::Record& entry) { return replaceExternalObject(entry); });
        for (const auto& [target, id] : m_tables.newHyperlinks) {
            if (m_tables.isReferred(&References::objects, id)) writeHyperlink(id, target);
        }
    });
}

// [MS-PPT] 2.4.16
bool DocumentRewriter::rewriteSounds(const art::Record& collection) {
    return RewriteContainer(m_out, collection, [&](const art::Record& sound) {
        const std::optional<uint32_t> id = sound.type == RT_Sound ? idOfSound(sound) : std::nullopt;
        // Drops a sound only if it has an id that nothing refers to. Other records of the
        // collection, and sounds without an id, are kept.
        return id && !m_tables.isReferred(&References::sounds, *id);
    });
}

// [MS-PPT] 2.9.10
bool DocumentRewriter::rewriteEnvironment(const art::Record& environment) {
    constexpr size_t kNameUnits = 32;
    constexpr uint8_t kSymbolSet = 2, kTrueType = 4;
    return RewriteContainer(m_out, environment, [&](const art::Record& fonts) {
        if (fonts.type != RT_FontCollection) return false;
        WriteLike(m_out, fonts, [&] {
            // The fonts of the source stay first and in place, because text names a font by its
            // index. The new ones continue the numbering from sourceFonts.
            WriteBytes(m_out, fonts.body);
            for (size_t index = m_tables.sourceFonts; index < m_tables.fonts.size(); ++index) {
                const FontEntityRecord& font = m_tables.fonts[index];
                std::u16string name = font.faceName;
                const uint8_t charSet = SignsOfFont(FindFontId(name)).empty() ? font.charSet : kSymbolSet;
                // Cuts or zero-pads the name to 32 units. It thus takes 64 bytes whatever its
                // length, and the four bytes after it keep their fixed offsets.
                name.resize(kNameUnits);
                art::WriteRecord(m_out, RT_FontEntityAtom, 0, static_cast<uint16_t>(index), [&] {
                    for (const char16_t unit : name) m_out << static_cast<uint16_t>(unit);
                    m_out << charSet << uint8_t{0} << kTrueType << font.pitchAndFamily;
                });
            }
        });
        return true;
    });
}

// [MS-ODRAW] 2.2.48
void DocumentRewriter::writeFileIds(art::Record ids) {
    constexpr size_t kFixedSize = 16;
    if (m_tables.newShapes == 0 || ids.body.left() < kFixedSize) return CopyRecord(m_out, ids);
    // Skips the old id limit and cluster count, which are written from the tables. Only the totals
    // of shapes and drawings are built on the old values.
    ids.body.skip(2 * sizeof(uint32_t));
    const uint32_t shapes = ids.body.u32() + m_tables.newShapes,
                   drawings = ids.body.u32() + m_tables.newDrawings();
    WriteLike(m_out, ids, [&] {
        // The first field is one above the last id in use, and the cluster count is stored one too
        // high by definition: three clusters are written as 4.
        m_out << m_tables.lastShapeId + 1 << static_cast<uint32_t>(m_tables.clusters.size() + 1) << shapes
              << drawings;
        // The old cluster entries aren't copied, so the tables must hold those of the source as
        // well as the new ones.
        for (const auto& cluster : m_tables.clusters) m_out << cluster.drawing << cluster.shapeCount;
    });
}

// Other programs remove a picture when its reference count becomes 0, so the count must include copied
// slides.
void DocumentRewriter::copyBlipStore(ByteReader store) {
    constexpr size_t kReferencesAt = 24;
    const size_t count = m_tables.sourceBlips + m_tables.blips.entries().size();
    if (count == 0) return;
    art::WriteContainer(m_out, art::kBStoreContainer, static_cast<uint16_t>(count), [&] {
        CopyRecords(m_out, store, [&, index = 0u](const art::Record& entry) mutable {
            if (entry.type != art::kFBSE) return false;
            // Shapes name a picture by its place in the store, counted from 1. An unused entry
            // therefore stays with a count of 0, as removing it would shift the later ones. The
            // index advances before the size check, so that a short entry is counted too.
            const bool isUsed = m_tables.isReferred(&References::pictures, ++index);
            if (entry.body.size() < kReferencesAt + sizeof(uint32_t)) return false;
            const uint32_t references = entry.body.partAt(kReferencesAt, sizeof(uint32_t)).u32();
            // An upper bound, not an exact count: 2 references with mostCopies of 3 become 6.
            return CopyWithWord(m_out, entry, kReferencesAt, isUsed ? references * m_lists.mostCopies : 0);
        });
        for (art::CBlipEntry entry : m_tables.blips.entries()) {
            // The new pictures follow those of the source in the picture stream, so their offsets
            // move by its size. The entry is a copy, which leaves the tables unchanged.
            entry.foDelay += m_tables.sourcePicturesSize;
            entry.write(m_out);
        }
    });
}

bool DocumentRewriter::rewriteDrawingGroup(const art::Record& group) {
    return RewriteContainer(m_out, group, [&](const art::Record& container) {
        return container.type == art::kDggContainer &&
               RewriteContainer(m_out, container, [&](const art::Record& record) {
                   // The store is written straight after this atom and its own record is dropped
                   // below. That way new pictures get a store even if the source had none.
                   if (record.type == art::kFDGG) {
                       writeFileIds(record);
                       copyBlipStore(BodyOf(container.body, art::kBStoreContainer));
                   }
                   return record.type == art::kFDGG || record.type == art::kBStoreContainer;
               });
    });
}

// [MS-PPT] 2.4.2
void DocumentRewriter::rewriteDocumentAtom(const art::Record& atom) {
    constexpr size_t kNotesMasterAt = 24, kSizeTypeAt = 34;
    // Patches a copy of the body, so fields not named here, and anything after them, keep their
    // bytes. An atom too short to hold the size type is copied without changes.
    CMemStream fields;
    WriteBytes(fields, atom.body);
    if (atom.body.left() > kSizeTypeAt && m_lists.newNotesMaster != 0) {
        fields.seek(kNotesMasterAt);
        fields << m_lists.newNotesMaster;
    }
    if (const std::optional<CPageSize>& size = m_lists.newSize; size && atom.body.left() > kSizeTypeAt) {
        fields.seek(0);
        fields << TwipsToMasterUnits(size->width) << TwipsToMasterUnits(size->height);
        fields.seek(kSizeTypeAt);
        fields << SlideSizeType(*size);
    }
    WriteLike(m_out, atom, [&] { WriteBytes(m_out, fields.getBuffer()); });
}

// [MS-PPT] 2.6.2: without deleted slides.
bool DocumentRewriter::rewriteNamedShows(const art::Record& shows) {
    return RewriteContainer(m_out, shows, [&](const art::Record& show) {
        return RewriteContainer(m_out, show, [&](art::Record slides) {
            if (slides.type != RT_NamedShowSlidesAtom) return false;
            WriteLike(m_out, slides, [&] {
                // The remaining ids keep their order. A show that loses all its slides stays, with
                // an empty list.
                while (slides.body.left() >= sizeof(uint32_t)) {
                    if (const uint32_t id = slides.body.u32(); m_lists.slideIds.contains(id)) m_out << id;
                }
            });
            return true;
        });
    });
}

bool DocumentRewriter::replace(const art::Record& record) {
    switch (record.type) {
        case RT_DocumentAtom:
            rewriteDocumentAtom(record);
            // Written here rather than where the source has its list, so that a source without one
            // can still receive new links. The old list is dropped in the next case.
            writeExternalObjects();
            return true;
        case RT_ExternalObjectList:
            return true;
        case RT_SoundCollection:
            return rewriteSounds(record);
        case RT_NamedShows:
            return rewriteNamedShows(record);
        case RT_List: {
            // True when only slides are rewritten and the document gets its first notes; the view
            // settings are then copied with the notes pane shown.
            const bool hasFirstNotes = !m_lists.masters && !m_lists.notes.empty() &&
                                       !FindRecord(m_source, RT_SlideListWithText, kNotesList);
            return hasFirstNotes && CopyWithNotesPaneShown(m_out, record);
        }
        case RT_Environment:
            return rewriteEnvironment(record);
        case RT_DrawingGroup:
            return rewriteDrawingGroup(record);
        case RT_SlideListWithText: {
            const bool isFirst = m_listsSeen++ == 0;
            const bool goesByOrder = SlideListsGoByOrder(m_source);
            // The instance is trusted only if the lists don't go by order; otherwise the first
            // list is the masters, whatever its instance.
            const bool isMasters = goesByOrder ? isFirst : record.instance == kMasterList;
            ByteReader own = record.body;
            const std::span<const uint8_t> bytes = own.bytes(own.left());
            // The list of notes may stand too early for the slides.
            if (isMasters)
                writeList(kMasterList, m_lists.masters.value_or(Bytes(bytes.begin(), bytes.end())));
            else if (goesByOrder || record.instance != kNotesList)
                writeSlideLists();
            return true;
        }
        // The last chance to put the slide lists before the end atom, which is then copied because
        // of the false.
        case RT_EndDocumentAtom:
            writeSlideLists();
            return false;
        default:
            return false;
    }
}

void DocumentRewriter::write() {
    art::WriteContainer(m_out, RT_Document, 0, [&] {
        CopyRecords(m_out, m_source, [&](const art::Record& record) { return replace(record); });
        // For a source without an end atom; otherwise the lists are already written and this does
        // nothing.
        writeSlideLists();
    });
}

// [MS-PPT] 2.4.2
void WriteDocumentAtom(CStream& out, const CPageSize& slideSize, int32_t firstSlideNumber) {
    constexpr VxPoint kNotesSize(4320, 5760);
    constexpr uint32_t kShowsComments = 0x01000000;
    const VxPoint size(TwipsToMasterUnits(slideSize.width), TwipsToMasterUnits(slideSize.height));
    // The order fixes the offsets that rewriteDocumentAtom patches: four sizes and the zoom take
    // 24 bytes, so the notes master is at 24 and the size type at 34.
    art::WriteRecord(out, RT_DocumentAtom, 1, 0, [&] {
        out << size.x << size.y << kNotesSize.x << kNotesSize.y;
        // Two separate 32-bit numbers, the ratio 1 to 2, not a shift.
        out << 1 << 2;                      // serverZoom
        out << uint32_t{0} << uint32_t{0};  // the masters of notes and handouts
        // The last word holds four one-byte flags. In little-endian order 0x01000000 sets just the
        // fourth.
        out << static_cast<uint16_t>(firstSlideNumber) << SlideSizeType(slideSize) << kShowsComments;
    });
}

// [MS-PPT] 2.9.1. Fonts are added later.
void WriteEnvironment(CStream& out) {
    constexpr uint16_t kKinsoku = 2, kKinsokuAtom = 3, kFontStyle = 0x80, kSpellingIsClean = 2;
    art::WriteContainer(out, RT_Environment, 0, [&] {
        art::WriteContainer(out, RT_Kinsoku, kKinsoku,
                            [&] { WriteAtom(out, RT_KinsokuAtom, kKinsokuAtom, 0); });
        // Has to exist even while empty, because rewriteEnvironment adds fonts only where it meets
        // this container.
        art::WriteContainer(out, RT_FontCollection, 0, [] {});
        art::WriteRecord(out, RT_TextCharFormatExceptionAtom, 0, 0, [&] {
            WriteCharacterException(out, {.style = {kFontStyle, kFontStyle}, .ansiFont = 1});
        });
        art::WriteRecord(out, RT_TextParagraphFormatExceptionAtom, 0, 0, [&] {
            WriteParagraphException(out << uint16_t{0},
                                    {.alignment = 0, .wrapFlags = kDefaultWrapFlags, .direction = 0});
        });
        art::WriteRecord(out, RT_TextSpecialInfoDefaultAtom, 0, 0,
                         [&] { WriteSpecialInfo(out, Languages::english, kSpellingIsClean); });
        WriteOtherTextStyle(out);
    });
}

void WriteDrawingGroup(CStream& out) {
    // The top byte 0x08 marks the rest as a place in the colour scheme: kFill is 0x08000004, the
    // fifth colour.
    constexpr uint32_t kScheme = 0x08000000, kBackground = kScheme, kText = kScheme + 1,
                       kShadow = kScheme + 2, kFill = kScheme + 4;
    constexpr uint32_t kFillOrLine = 0x100000F7;
    art::CShapePropTable defaults;
    defaults.addProperty(art::Property::fillColor, kFill);
    defaults.addProperty(art::Property::fillBackColor, kBackground);
    defaults.addBlipId(art::Property::fillBlip, 0);
    defaults.addProperty(art::Property::lineColor, kText);
    defaults.addProperty(art::Property::shadowColor, kShadow);
    defaults.set(art::fFilled, true);
    defaults.set(art::fLine, true);
    art::WriteContainer(out, RT_DrawingGroup, 0, [&] {
        art::WriteContainer(out, art::kDggContainer, 0, [&] {
            // Four zero words, the 16 bytes that writeFileIds needs in order to fill in the real
            // numbers later.
            WriteAtom(out, art::kFDGG, 0, 0, 0, 0, 0);
            defaults.serialize(out);
            WriteAtom(out, art::kSplitMenuColors, 4, kFill, kText, kShadow, kFillOrLine);
        });
    });
}

}  // namespace

// Adds one entry of five words to a list that writeList can later wrap in its container. The list
// itself has no header.
void AppendSlidePersistAtom(Bytes& list, uint32_t persistId, uint32_t slideId) {
    constexpr uint32_t fNonOutlineData = 4;
    const Bytes atom = Capture([&](CStream& out) {
        WriteAtom(out, RT_SlidePersistAtom, 0, persistId, fNonOutlineData, 0, slideId, 0);
    });
    list.insert(list.end(), atom.begin(), atom.end());
}

// Returns the records without the RT_Document header, the form that copyDocumentContainer takes as
// its source; write() adds the header.
Bytes EmptyDocument(const CPageSize& slideSize, int32_t firstSlideNumber) {
    return Capture([&](CStream& out) {
        WriteDocumentAtom(out, slideSize, firstSlideNumber);
        WriteEnvironment(out);
        WriteDrawingGroup(out);
        // Holds the place for the masters: replace writes the master list only when it comes upon
        // such a record.
        art::WriteContainer(out, RT_SlideListWithText, kMasterList, [] {});
        WriteViewSettings(out);
        WriteAtom(out, RT_EndDocumentAtom, 0);
    });
}

Bytes copyDocumentContainer(ByteReader source, const SlideLists& lists, const DocumentTables& tables) {
    return Capture([&](CStream& out) { DocumentRewriter(out, source, lists, tables).write(); });
}

}  // namespace kx::ppt
