#include "engine/office/doc/update/file_update.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/task/task.h"
#include "engine/office/doc/records/fonts.h"
#include "engine/office/doc/records/pieces.h"
#include "engine/office/doc/update/carry_changes.h"
#include "engine/office/doc/update/moved_text.h"
#include "engine/office/doc/update/text_changes.h"
#include "engine/office/doc/writer/file_layout.h"
#include "engine/office/doc/writer/stories.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/text/style_list.h"

namespace kx::doc {

namespace {

// The document as the file has it, with the places of its text. It is the current one while it lives.
class FormerDocument {
public:
    explicit FormerDocument(const DocFilter& source) {
        initDocument(m_document, DocumentType::doc);
        auto filter = std::make_unique<DocFilter>(source);
        const FileNumbers& numbers = filter->numbers();
        m_document.m_pDocFilter = std::move(filter);
        while (!m_document.m_pDocFilter->load(m_document, DocumentFilter::kAllPages)) {
        }
        text.emplace(m_document, &numbers);
        collectStories(*text);
    }

private:
    struct UsersDocument {
        CWpDocument* const current = g_pCurrentDocument;
        ~UsersDocument() { g_pCurrentDocument = current; }
    } m_users;
    CWpDocument m_document;

public:
    std::optional<DocWriterState> text;
};

// ---- What lies beside the text

// Which stories of headers and footers there are.
std::vector<bool> HeadersOf(const DocWriterState& state) {
    ByteWriter bytes;
    state.headerTexts.write(bytes, UINT32_MAX);
    const Plex plex(ByteReader(bytes.data()), 0);
    std::vector<bool> haveText;
    for (size_t story = 0; story + 1 < plex.count(); ++story)
        haveText.push_back(plex.position(story + 1) > plex.position(story));
    return haveText;
}

std::vector<std::u16string_view> BookmarksOf(const DocWriterState& state) {
    std::vector<std::u16string_view> names;
    for (const auto& [id, bookmark] : state.bookmarks) names.push_back(bookmark.text);
    return names;
}

// The floating ones, from the back to the front.
std::vector<uint32_t> ShapesOf(const DocWriterState& state) {
    std::vector<uint32_t> shapes;
    for (const CFrame& frame : state.document.m_Frames)
        if (const auto known = state.numbers->objects.find(frame.getId());
            known != state.numbers->objects.end() && !frame.isInline())
            shapes.push_back(known->second);
    return shapes;
}

bool HaveSameStyles(const DocWriterState& former, const DocWriterState& present) {
    const auto styleAt = [](const DocWriterState& state, size_t istd) {
        return state.document.m_StyleList->findById(state.numbers->styles[istd]);
    };
    for (size_t istd = 0; istd < former.numbers->styles.size(); ++istd) {
        const bool isInFile = former.numbers->styles[istd] != CStyle().id;
        if (!isInFile) continue;
        const CStyle *was = styleAt(former, istd), *is = styleAt(present, istd);
        if (!was != !is || (was && !was->sameFormat(*is))) return false;
    }
    return true;
}

bool HaveSameSections(const DocFile& file, const DocWriterState& former, const DocWriterState& present) {
    const size_t count = former.sections.size();
    return count == present.sections.size() &&
           (count == file.sections.size() || std::ranges::equal(former.sections, present.sections, {},
                                                                &SectionRecord::sep, &SectionRecord::sep));
}

// Pages may be set up in another way, but not divided.
bool CanUpdate(const DocFile& file, const DocWriterState& former, const DocWriterState& present) {
    const auto hasMirroredMargins = [](const DocWriterState& state) {
        return state.text.sections.front().format.mirrorsMargins;
    };
    return HaveSameSections(file, former, present) && former.dop == present.dop &&
           hasMirroredMargins(former) == hasMirroredMargins(present) &&
           HeadersOf(former) == HeadersOf(present) && BookmarksOf(former) == BookmarksOf(present) &&
           former.comments.size() == present.comments.size() && ShapesOf(former) == ShapesOf(present) &&
           former.document.m_nBackgroundColor == present.document.m_nBackgroundColor &&
           HaveSameStyles(former, present);
}

// Those of the file but for what the user has deleted.
void KeepObjects(const DocFile& file, const DocWriterState& former, DocWriterState& present) {
    const std::set<uint32_t> known = std::exchange(present.objects, {});
    for (const uint32_t number : file.objectNumbers())
        if (known.contains(number) || !former.objects.contains(number)) present.objects.insert(number);
}

// ---- The streams

// Structures with positions of the text. `start` is the part that these count from.
struct MovedPlex {
    enum class Kind : uint8_t { characters, starts };
    Structure structure;
    TextPart part;
    size_t entrySize;
    Kind kind;
};
constexpr auto kCharacters = MovedPlex::Kind::characters, kStarts = MovedPlex::Kind::starts;
constexpr MovedPlex kMovedPlexes[] = {
    {Structure::PlcffndRef, TextPart::main, 2, kCharacters},
    {Structure::PlcffndTxt, TextPart::footnotes, 0, kStarts},
    {Structure::PlcfandRef, TextPart::main, 30, kCharacters},
    {Structure::PlcfandTxt, TextPart::comments, 0, kStarts},
    {Structure::PlcfHdd, TextPart::headers, 0, kStarts},
    {Structure::PlcfBkf, TextPart::main, 4, kCharacters},
    {Structure::PlcfBkl, TextPart::main, 0, kCharacters},
    {Structure::PlcSpaMom, TextPart::main, Fspa::kSize, kCharacters},
    {Structure::PlcSpaHdr, TextPart::headers, Fspa::kSize, kCharacters},
    {Structure::PlcfAtnBkf, TextPart::main, 4, kCharacters},
    {Structure::PlcfAtnBkl, TextPart::main, 0, kCharacters},
    {Structure::PlcfendRef, TextPart::main, 2, kCharacters},
    {Structure::PlcfendTxt, TextPart::endnotes, 0, kStarts},
    {Structure::PlcftxbxTxt, TextPart::textBoxes, kFtxbxsSize, kStarts},
    {Structure::PlcfHdrtxbxTxt, TextPart::headerTextBoxes, kFtxbxsSize, kStarts},
    {Structure::PlcfTxbxBkd, TextPart::textBoxes, 6, kStarts},
    {Structure::PlcfTxbxHdrBkd, TextPart::headerTextBoxes, 6, kStarts},
};

// What programs make anew when it is missing, such as the marks of their spelling, is left out.
constexpr Structure kCopied[] = {
    Structure::Stshf,        Structure::SttbfBkmk,    Structure::Cmds,
    Structure::PrDrvr,       Structure::PrEnvPort,    Structure::PrEnvLand,
    Structure::Dop,          Structure::SttbfAssoc,   Structure::GrpXstAtnOwners,
    Structure::SttbfAtnBkmk, Structure::Pms,          Structure::FormFldSttbs,
    Structure::SttbfRMark,   Structure::SttbfCaption, Structure::SttbfAutoCaption,
    Structure::StwUser,      Structure::SttbTtmbd,    Structure::SttbFnm,
    Structure::SttbRgtplc,   Structure::AtrdExtra,    Structure::Plrsid,
};

class UpdatedFile : private FileLayout {
public:
    UpdatedFile(const DocFile& file, DocWriterState& state, CStream& wordDocument, CStream& tableStream)
        : FileLayout(wordDocument, tableStream, state.protection), m_file(file), m_state(state) {
        constexpr uint16_t kKeptFlags = Fib::fDot | Fib::fHasPic | Fib::fReadOnlyRecommended |
                                        Fib::fWriteReservation | Fib::fLoadOverride;
        fib.flags |= file.fib.flags & kKeptFlags;
        fib.lid = file.fib.lid;
        fib.lidFE = file.fib.lidFE;
    }

    // `former` is how the document had the sections.
    void writeWith(const std::vector<TextChange>& changes, const std::vector<SectionRecord>& former) {
        writeText(changes);
        for (const Structure structure : kCopied) copy(structure);
        fib[Structure::StshfOrig] = fib[Structure::Stshf];
        for (const MovedPlex& plex : kMovedPlexes) movePlex(plex);
        for (const auto& [part, plex] : kFieldPlexes) moveFields(part, plex);
        writeSections(former);
        writeFonts();
        writeLists();
        writeDrawings();
        if (m_state.drawings.hasPictures()) fib.flags |= Fib::fHasPic;
        finish();
    }

    // What a deleted picture showed does not stay in the file. New data follow.
    void writeData(const std::vector<TextChange>& changes, CStream& data) {
        for (CStream* part : {m_file.data.get(), static_cast<CStream*>(&m_state.data)}) {
            part->seek(0);
            data.copyFrom(*part, part->getSize());
        }
        if (data.getSize() != 0) padTo(data, kShortestStream);
        std::set<uint32_t> gone;
        for (const TextChange& change : changes)
            for (Cp cp = change.range.start; cp < change.range.end; ++cp)
                if (!m_moved.isKept(cp)) addPicture(cp, gone);
        if (gone.empty()) return;
        std::set<uint32_t> shown;
        for (Cp cp = 0; cp < m_file.textOf({0, UINT32_MAX}).size(); ++cp)
            if (m_moved.isKept(cp)) addPicture(cp, shown);
        for (const TextChange& change : changes)
            for (const NewRun& run : change.runs)
                if (const auto fcPic = PicLocationOf(run.chpx)) shown.insert(*fcPic);
        for (const uint32_t fcPic : gone)
            if (!shown.contains(fcPic)) blankPicture(fcPic, data);
    }

private:
    void addPicture(Cp cp, std::set<uint32_t>& pictures) const {
        if (m_file.textOf({cp, cp + 1}) != std::u16string_view(u"\x01")) return;
        if (const auto fcPic = m_file.findChpxRun(cp, 0).chp.fcPic) pictures.insert(*fcPic);
    }

    void blankPicture(uint32_t fcPic, CStream& data) const {
        CStream& source = *m_file.data;
        if (fcPic + Picf::kSize > source.getSize()) return;
        source.seek(fcPic);
        const uint32_t size = readPicf(ByteReader(source.readBlock(Picf::kSize).span())).lcb;
        data.seek(fcPic + Picf::kSize);
        write(data, ByteWriter().zeros(
                        std::min<size_t>(std::max<size_t>(size, Picf::kSize) - Picf::kSize, source.left())));
        data.seek(data.getSize());
    }

    static Grpprl BytesOf(ByteReader reader) { return reader.bytes(reader.left()); }

    void copy(Structure structure) {
        lay(structure, [&](ByteWriter& out) { out.bytes(BytesOf(m_file.bytesWithin(structure))); });
    }

    // ---- Text

    void writeText(const std::vector<TextChange>& changes) {
        padTo(main, Fib::kTextStart);
        Cp copied = 0;
        for (const TextChange& change : changes) {
            copyText({copied, change.range.start});
            const Cp start = m_length;
            for (const NewRun& run : change.runs) addText(run);
            m_moved.addChange(change.range, {start, m_length}, change.isBehind);
            copied = change.range.end;
        }
        copyText({copied, static_cast<Cp>(m_file.textOf({0, UINT32_MAX}).size())});
        for (size_t part = 0; part < kTextPartCount; ++part) {
            const CpRange range = m_file.fib.rangeOf(static_cast<TextPart>(part));
            fib.ccp[part] = m_moved.findStart(range.end) - m_moved.findStart(range.start);
        }
        endText();
        lay(Structure::PlcfBteChpx, [&](ByteWriter& out) { m_characters.write(main, out); });
        lay(Structure::PlcfBtePapx, [&](ByteWriter& out) { m_paragraphs.write(main, out); });
        lay(Structure::Clx, [&](ByteWriter& out) { WritePieceTable(m_length, out); });
    }

    static uint32_t OffsetOf(Cp cp) { return static_cast<uint32_t>(Fib::kTextStart + cp * sizeof(char16_t)); }

    void copyText(CpRange range) {
        if (range.isEmpty()) return;
        m_moved.addKept(range, m_length);
        const std::u16string_view text = m_file.textOf(range);
        for (Cp cp = range.start; cp < range.end;) {
            const CharacterModifiers look = m_file.findCharacterModifiers(cp);
            cp = std::min(look.end, range.end);
            PropertyBuffer chpx;
            chpx.append(look.own).append(ModifiersOfGroup(look.ofPiece, Sprm::Group::character).data());
            // Together they may be too long for a page.
            m_characters.addRun(OffsetOf(m_length + cp - range.start),
                                chpx.size() <= UINT8_MAX ? chpx.data() : look.own);
        }
        for (Cp index = 0; index < text.size(); ++index)
            if (const std::optional<Papx> papx = m_file.findParagraphEnd(range.start + index)) {
                ByteWriter bytes;
                bytes.u16(papx->istd).bytes(papx->own);
                bytes.bytes(ModifiersOfGroup(papx->ofPiece, Sprm::Group::paragraph).data());
                endParagraph(m_length + index + 1, bytes.data());
            }
        write(main, ByteWriter().utf16(text));
        m_length += static_cast<Cp>(text.size());
    }

    void addText(const NewRun& run) {
        if (!run.copied.isEmpty()) return copyText(run.copied);
        const auto length = static_cast<Cp>(run.text.size());
        if (run.origin) m_moved.addKept({*run.origin, *run.origin + length}, m_length);
        if (!run.fld.empty()) m_newFields.emplace_back(m_length, &run.fld);
        write(main, ByteWriter().utf16(run.text));
        m_length += length;
        m_characters.addRun(OffsetOf(m_length), run.chpx);
        if (!run.papx.empty()) endParagraph(m_length, run.papx);
    }

    void endParagraph(Cp end, Grpprl papx) {
        if (papx.size() < FkpWriter::kLongestParagraph) return m_paragraphs.addRun(OffsetOf(end), papx);
        constexpr size_t kIstdSize = 2;
        PropertyBuffer place;
        place.add(sprmPHugePapx,
                  int64_t{m_state.numbers->dataSize} + static_cast<int64_t>(m_state.data.tell()));
        m_state.data << static_cast<uint16_t>(papx.size() - kIstdSize);
        m_state.data.write(papx.data() + kIstdSize, papx.size() - kIstdSize);
        ByteWriter bytes;
        bytes.bytes(papx.first(kIstdSize)).bytes(place.data());
        m_paragraphs.addRun(OffsetOf(end), bytes.data());
    }

    // ---- What names places in it

    // The last positions of a plex may lie behind its part.
    template <typename Move>
    Cp moveWithin(TextPart part, Cp position, Move move) const {
        const CpRange range = m_file.fib.rangeOf(part);
        const Cp length = range.end - range.start;
        if (part != TextPart::main && position >= length)
            return fib.ccp[static_cast<size_t>(part)] + position - length;
        const auto total = static_cast<Cp>(m_file.textOf({0, UINT32_MAX}).size());
        if (range.start + position >= total) return m_length + range.start + position - total - startOf(part);
        return move(range.start + position) - startOf(part);
    }
    Cp startOf(TextPart part) const { return fib.rangeOf(part).start; }

    void movePlex(const MovedPlex& plex) {
        const Plex source(m_file.bytesOf(plex.structure), plex.entrySize);
        const auto move = [&](Cp position) {
            return moveWithin(plex.part, position, [&](Cp cp) {
                return plex.kind == kStarts ? m_moved.findStart(cp) : m_moved.find(cp);
            });
        };
        PlexBuilder moved;
        for (size_t index = 0; index < source.count(); ++index)
            moved.add(move(source.position(index))).bytes(BytesOf(source.entry(index)));
        if (source.count() != 0)
            lay(plex.structure,
                [&](ByteWriter& out) { moved.write(out, move(source.position(source.count()))); });
    }

    void moveFields(TextPart part, Structure structure) {
        const Plex source(m_file.bytesOf(structure), sizeof(uint16_t));
        std::map<Cp, Grpprl> fields;
        const Cp start = m_file.fib.rangeOf(part).start;
        for (size_t index = 0; index < source.count(); ++index)
            if (const Cp cp = start + source.position(index); m_moved.isKept(cp))
                fields[m_moved.find(cp) - startOf(part)] = BytesOf(source.entry(index));
        const CpRange range = fib.rangeOf(part);
        for (const auto& [cp, fld] : m_newFields)
            if (cp >= range.start && cp < range.end) fields[cp - range.start] = *fld;
        PlexBuilder moved;
        for (const auto& [cp, fld] : fields) moved.add(cp).bytes(fld);
        lay(structure, [&](ByteWriter& out) { moved.write(out, range.end - range.start); });
    }

    void writeSections(const std::vector<SectionRecord>& former) {
        constexpr size_t kSedSize = 12;
        const Plex source(m_file.bytesOf(Structure::PlcfSed), kSedSize);
        PlexBuilder moved;
        for (size_t index = 0; index < source.count(); ++index) {
            ByteReader sed = source.entry(index);
            ByteWriter& entry = moved.add(m_moved.findStart(source.position(index)));
            entry.bytes(sed.bytes(sizeof(uint16_t)));
            const bool isKnown = index < former.size();
            entry.u32(copySepx(sed.u32(), isKnown ? former[index].sep : Sep(),
                               isKnown ? m_state.sections[index].sep : Sep()));
            entry.bytes(BytesOf(sed));
        }
        lay(Structure::PlcfSed, [&](ByteWriter& out) { moved.write(out, m_length); });
    }

    uint32_t copySepx(uint32_t fcSepx, const Sep& former, const Sep& present) {
        CStream& source = *m_file.wordDocument;
        HeapBlock inFile;
        if (uint64_t{fcSepx} + sizeof(uint16_t) <= source.getSize()) {
            uint16_t size;
            source.seek(fcSepx);
            source >> size;
            inFile = source.readBlock(size);
        }
        PropertyBuffer was, is, sepx;
        encodeSectionProps(former, was);
        encodeSectionProps(present, is);
        sepx = former == present ? PropertyBuffer().append(inFile.span())
                                 : CarryChanges(inFile.span(), was.data(), is.data());
        const auto place = static_cast<uint32_t>(main.tell());
        write(main, ByteWriter().u16(sepx.size()).bytes(sepx.data()));
        return place;
    }

    void writeFonts() {
        std::vector<FontRecord> fonts;
        for (const int32_t font : m_state.newFonts)
            fonts.push_back(*m_state.document.m_FontTable->getFont(font));
        ByteReader source = m_file.bytesOf(Structure::SttbfFfn);
        ByteWriter added;
        writeFontTable(fonts, added);
        ByteReader rest(added.data());
        const size_t addedCount = rest.u16();
        rest.skip(sizeof(uint16_t));
        lay(Structure::SttbfFfn, [&](ByteWriter& out) {
            out.u16(source.u16() + addedCount).bytes(BytesOf(source)).bytes(BytesOf(rest));
        });
    }

    // New lists follow those of the file, as do their levels and what their overrides say.
    void writeLists() {
        constexpr size_t kCountSize = 2, kOverrideCountSize = 4, kLfoSize = 16;
        const ListTables& added = m_state.lists.tables();
        const size_t count = m_file.lists.definitions.size() + added.definitions.size();
        if (count == 0) return;
        ByteWriter newLists, newOverrides;
        const size_t newSize = added.writeLstf(newLists) - kCountSize,
                     ownSize = m_file.fib[Structure::PlfLst].lcb;
        added.writeLfo(newOverrides);

        size_t size = 0;
        lay(Structure::PlfLst, [&](ByteWriter& out) {
            ByteReader own = m_file.bytesFrom(Structure::PlfLst), more(newLists.data());
            more.skip(kCountSize);
            out.u16(count);
            if (ownSize != 0) {
                own.skip(kCountSize);
                out.bytes(own.bytes(ownSize - kCountSize));
            }
            size = out.bytes(more.bytes(newSize)).size();
            if (ownSize != 0) out.bytes(own.bytes(m_file.lists.sizeInFile - ownSize));
            out.bytes(BytesOf(more));
        });
        fib[Structure::PlfLst].lcb = static_cast<uint32_t>(size);
        lay(Structure::PlfLfo, [&](ByteWriter& out) {
            ByteReader own = m_file.bytesOf(Structure::PlfLfo), more(newOverrides.data());
            more.skip(kOverrideCountSize);
            if (!own.atEnd()) own.skip(kOverrideCountSize);
            const size_t ownCount = m_file.lists.overrides.size();
            out.u32(ownCount + added.overrides.size()).bytes(own.bytes(ownCount * kLfoSize));
            out.bytes(more.bytes(added.overrides.size() * kLfoSize)).bytes(BytesOf(own)).bytes(BytesOf(more));
        });
        if (added.definitions.empty()) copy(Structure::SttbListNames);
    }

    // The pictures of floating shapes lie in the main stream, and each entry of the store says where.
    void writeDrawings() {
        const Grpprl drawings = BytesOf(m_file.bytesOf(Structure::DggInfo));
        std::vector<uint8_t> moved(drawings.begin(), drawings.end());
        ByteReader group(drawings);
        if (const std::optional<art::Record> record = art::NextRecord(group))
            for (ByteReader records = record->body;
                 const std::optional<art::Record> store = art::NextRecord(records);)
                if (store->type == art::kBStoreContainer) moveBlips(store->body, drawings, moved);
        lay(Structure::DggInfo, [&](ByteWriter& out) { out.bytes(moved); });
    }

    void moveBlips(ByteReader store, Grpprl drawings, std::vector<uint8_t>& moved) {
        constexpr size_t kDelayAt = 28;
        while (const std::optional<art::Record> entry = art::NextRecord(store)) {
            if (entry->type != art::kFBSE || entry->body.size() < kDelayAt + sizeof(uint32_t)) continue;
            const uint32_t place = copyBlip(entry->body.partAt(kDelayAt, sizeof(uint32_t)).u32());
            const auto at = entry->body.partAt(kDelayAt, sizeof(uint32_t)).bytes(sizeof(uint32_t)).data() -
                            drawings.data();
            std::ranges::copy(ByteWriter().u32(place).data(), moved.begin() + at);
        }
    }

    uint32_t copyBlip(uint32_t foDelay) {
        CStream& source = *m_file.wordDocument;
        const auto [known, isNew] = m_blips.try_emplace(foDelay, foDelay);
        if (!isNew || foDelay == UINT32_MAX || foDelay + art::RecordHeader::kSize > source.getSize())
            return known->second;
        source.seek(foDelay);
        const art::RecordHeader header = art::ReadStreamRecordHeader(source);
        if (header.type < kFirstBlipRecord || header.type > kLastBlipRecord || header.length > source.left())
            return known->second;
        known->second = static_cast<uint32_t>(main.tell());
        source.seek(foDelay);
        main.copyFrom(source, art::RecordHeader::kSize + header.length);
        return known->second;
    }

    const DocFile& m_file;
    DocWriterState& m_state;
    FkpWriter m_characters{PropertyKind::character, Fib::kTextStart};
    FkpWriter m_paragraphs{PropertyKind::paragraph, Fib::kTextStart};
    Cp m_length = 0;  // of the text so far
    MovedText m_moved;
    std::vector<std::pair<Cp, const std::vector<uint8_t>*>> m_newFields;
    std::map<uint32_t, uint32_t> m_blips;  // where they are now, by where they were
};

}  // namespace

// A file that was cut off has lost the properties of its last paragraph. It is sound again once it is written
// anew.
static bool HasWholeText(const DocFile& file) {
    const size_t length = file.textOf({0, UINT32_MAX}).size();
    return length != 0 && file.findParagraphEnd(static_cast<Cp>(length - 1));
}

bool UpdateFile(const DocFilter& source, DocWriterState& present, CStream& wordDocument, CStream& table,
                CStream& data) {
    const DocFile& file = source.file();
    if (!HasWholeText(file)) return false;
    collectStories(present);
    std::optional<std::vector<TextChange>> changes;
    std::vector<SectionRecord> formerSections;
    {
        const NoYield wholly;  // the app must not meet the other document
        const ScopedValue quiet(GetWpSettings().invalidationSuppressed, true);
        const ScopedValue unrecorded(GetWpSettings().undoSuppressed, true);
        FormerDocument former(source);
        KeepObjects(file, *former.text, present);
        if (!CanUpdate(file, *former.text, present)) return false;
        changes = FindTextChanges(file, *former.text, present);
        formerSections = std::move(former.text->sections);
    }
    if (!changes) return false;
    UpdatedFile updated(file, present, wordDocument, table);
    updated.writeWith(*changes, formerSections);
    updated.writeData(*changes, data);
    return true;
}

}  // namespace kx::doc
