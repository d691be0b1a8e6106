/*
 * Writes a changed Word binary document by carrying over the file that was read instead of
 * building it anew from the model. Text that stays is copied with its properties, new runs are
 * spliced in at their places, and the tables around it are laid again with positions moved to fit.
 * The text has to be written first, because that fills the map from old to new positions, the
 * lists of new fields, shapes and texts, and the lengths of the parts, on which all moving of
 * positions rests. The data stream comes last, since long paragraph properties are still being put
 * into the state's data while text is written.
 */
#include "engine/office/doc/update/updated_file.h"

#include <algorithm>
#include <numeric>

#include "engine/office/doc/records/document_props.h"
#include "engine/office/doc/records/fonts.h"
#include "engine/office/doc/records/pieces.h"
#include "engine/office/doc/update/carry_changes.h"
#include "engine/office/doc/update/moved_text.h"
#include "engine/office/doc/update/part_runs.h"
#include "engine/office/doc/writer/file_layout.h"
#include "engine/xwp/model/document.h"

namespace kx::doc {

namespace {

// Structures with positions of the text. `start` is the part that these count from.
struct MovedPlex {
    // A position of the kind characters names one character, such as the mark of a note, and goes
    // with it. One of the kind starts is where a story begins, so position 0 stays 0 even when new
    // text stands there.
    enum class Kind : uint8_t { characters, starts };
    Structure structure;
    TextPart part;
    size_t entrySize;
    Kind kind;
    // Indexes of entries to leave out, chosen by a pointer to the member of TextChanges. Null
    // means that the entries all stay, as for the stories of headers.
    std::set<size_t> TextChanges::*gone = nullptr;
};
constexpr auto kCharacters = MovedPlex::Kind::characters, kStarts = MovedPlex::Kind::starts;
// The marks of notes and their texts go by the same index, so both rows of a kind share one set: a
// gone footnote 2 takes entry 2 out of PlcffndRef and of PlcffndTxt.
constexpr MovedPlex kMovedPlexes[] = {
    {Structure::PlcffndRef, TextPart::main, 2, kCharacters, &TextChanges::goneFootnotes},
    {Structure::PlcffndTxt, TextPart::footnotes, 0, kStarts, &TextChanges::goneFootnotes},
    {Structure::PlcfandRef, TextPart::main, 30, kCharacters, &TextChanges::goneComments},
    {Structure::PlcfandTxt, TextPart::comments, 0, kStarts, &TextChanges::goneComments},
    {Structure::PlcfHdd, TextPart::headers, 0, kStarts},
    {Structure::PlcfendRef, TextPart::main, 2, kCharacters, &TextChanges::goneEndnotes},
    {Structure::PlcfendTxt, TextPart::endnotes, 0, kStarts, &TextChanges::goneEndnotes},
};

// Names of stretches of the text: bookmarks, and the ranges of comments.
struct RangeTables {
    // Names and starts are parallel, but ends have an order of their own: the entry of a start
    // holds the index of its end.
    Structure names;
    Structure starts;
    Structure ends;
};
constexpr RangeTables kBookmarks{Structure::SttbfBkmk, Structure::PlcfBkf, Structure::PlcfBkl};
constexpr RangeTables kCommentRanges{Structure::SttbfAtnBkmk, Structure::PlcfAtnBkf, Structure::PlcfAtnBkl};

// The range is already in positions of the new text. `extra` is a view of the file's bytes, and is
// empty for a new bookmark.
struct NamedRange {
    std::u16string name;
    Grpprl extra;  // of the name
    CpRange range;
    uint16_t bkc = 0;  // the columns of a table that it is limited to
};

// The shapes of a part of the text, and their texts.
struct ShapeTables {
    // Positions of the anchors count from anchorPart, those of the texts and breaks from textPart.
    TextPart anchorPart;
    TextPart textPart;
    Structure anchors;
    Structure texts;
    Structure breaks;
};
constexpr ShapeTables kShapeTables[] = {
    {TextPart::main, TextPart::textBoxes, Structure::PlcSpaMom, Structure::PlcftxbxTxt,
     Structure::PlcfTxbxBkd},
    {TextPart::headers, TextPart::headerTextBoxes, Structure::PlcSpaHdr, Structure::PlcfHdrtxbxTxt,
     Structure::PlcfTxbxHdrBkd},
};

// What programs make anew when it is missing, such as the marks of their spelling, is left out.
constexpr Structure kCopied[] = {
    Structure::Cmds,
    Structure::PrDrvr,
    Structure::PrEnvPort,
    Structure::PrEnvLand,
    Structure::SttbfAssoc,
    Structure::GrpXstAtnOwners,
    Structure::Pms,
    Structure::FormFldSttbs,
    Structure::SttbfRMark,
    Structure::SttbfCaption,
    Structure::StwUser,
    Structure::SttbTtmbd,
    Structure::SttbfAutoCaption,
    Structure::SttbFnm,
    Structure::SttbRgtplc,
    Structure::Plrsid,
};

// The reader comes by value, so the caller's own does not advance. What is returned begins behind
// whatever has been read from it so far.
Grpprl BytesOf(ByteReader reader) { return reader.bytes(reader.left()); }

bool AddsTableInCell(const TextChanges& text) {
    return std::ranges::any_of(text.changes, [](const TextChange& change) {
        return std::ranges::any_of(change.runs, [](const NewRun& run) {
            return !run.papx.empty() && HasModifier(run.papx, sprmPFInnerTableCell);
        });
    });
}

// Word 97 had no tables in cells, and does not say how deep a paragraph is. Where others do, readers would
// take it for one that is in no table.
bool LacksDepth(Grpprl papx) {
    // The papx has to have at least the two bytes of its style, which are skipped. A later
    // sprmPFInTable overrides an earlier one, while a depth counts wherever it stands and even if
    // it is 0. So a paragraph with sprmPFInTable 1 and no sprmPItap lacks its depth, and one whose
    // last sprmPFInTable is 0 does not.
    bool isInTable = false, hasDepth = false;
    ForEachSprm(papx.subspan(sizeof(uint16_t)), [&](const Sprm& sprm) {
        if (sprm.code == sprmPFInTable) isInTable = ByteReader(sprm.operand).u8() != 0;
        hasDepth |= sprm.code == sprmPItap;
    });
    return isInTable && !hasDepth;
}

// Good for one run of writeAll and then writeData. It keeps references to the file, the edits and
// the state, which have to outlive it, and it changes the state: styles and data are added there.
class UpdatedFile : private FileLayout {
public:
    UpdatedFile(const DocFile& file, const FileEdits& edits, DocWriterState& state, CStream& wordDocument,
                CStream& tableStream)
        : FileLayout(wordDocument, tableStream, state.protection),
          m_file(file),
          m_edits(edits),
          m_text(edits.text),
          m_addsTableInCell(AddsTableInCell(edits.text)),
          m_state(state) {
        // No other flags are taken from the file. These are added to what FileLayout has set, so
        // the file cannot clear a flag here.
        constexpr uint16_t kKeptFlags = Fib::fDot | Fib::fHasPic | Fib::fReadOnlyRecommended |
                                        Fib::fWriteReservation | Fib::fLoadOverride;
        fib.flags |= file.fib.flags & kKeptFlags;
        fib.lid = file.fib.lid;
        fib.lidFE = file.fib.lidFE;
    }

    void writeAll() {
        writeText();
        writeStyles();
        for (const Structure structure : kCopied) copy(structure);
        lay(Structure::Dop,
            [&](ByteWriter& out) { writeCompleteDop(BytesOf(m_file.bytesWithin(Structure::Dop)), out); });
        // Both entries of the fib point to the same bytes in the table, so this has to come after
        // writeStyles has laid them.
        fib[Structure::StshfOrig] = fib[Structure::Stshf];
        for (const MovedPlex& plex : kMovedPlexes) movePlex(plex);
        for (const auto& [part, plex] : kFieldPlexes) moveFields(part, plex);
        writeBookmarks();
        writeCommentRanges();
        writeSections();
        writeFonts();
        writeLists();
        writeDrawings();
        if (m_state.drawings.hasPictures()) fib.flags |= Fib::fHasPic;
        finish();
    }

    // What a deleted picture showed does not stay in the file. New data follow.
    void writeData(CStream& data) {
        // The file's own data keep their offsets by coming first, so the places of pictures in
        // copied properties stay right. What m_state.data holds moves back by the size of the
        // file's data, which addParagraphRun has counted in.
        for (CStream* part : {m_file.data.get(), static_cast<CStream*>(&m_state.data)}) {
            part->seek(0);
            data.copyFrom(*part, part->getSize());
        }
        // An empty stream stays empty; any other is filled up to kShortestStream.
        if (data.getSize() != 0) padTo(data, kShortestStream);
        // Several characters may show the same picture. Its offset is blanked when a character
        // that showed it has gone and neither the text that stays nor a new run still points to
        // it. A character within a change may itself be kept, when a run has it as its origin or
        // copies it, and does not count as gone.
        std::set<uint32_t> gone;
        for (const TextChange& change : m_text.changes)
            for (Cp cp = change.range.start; cp < change.range.end; ++cp)
                if (!m_moved.isKept(cp)) addPicture(cp, gone);
        if (gone.empty()) return;
        std::set<uint32_t> shown;
        for (Cp cp = 0; cp < textSize(); ++cp)
            if (m_moved.isKept(cp)) addPicture(cp, shown);
        for (const TextChange& change : m_text.changes)
            for (const NewRun& run : change.runs)
                if (const auto fcPic = PicLocationOf(run.chpx)) shown.insert(*fcPic);
        for (const uint32_t fcPic : gone)
            if (!shown.contains(fcPic)) blankPicture(fcPic, data);
    }

private:
    // Relies on textOf to cut the range at the end of the text. This counts all parts and the mark
    // behind them, in characters.
    Cp textSize() const { return static_cast<Cp>(m_file.textOf({0, UINT32_MAX}).size()); }

    // A picture stands in the text as the character 1. On any other character a place of a picture
    // in the properties is passed over.
    void addPicture(Cp cp, std::set<uint32_t>& pictures) const {
        if (m_file.textOf({cp, cp + 1}) != std::u16string_view(u"\x01")) return;
        if (const auto fcPic = m_file.findChpxRun(cp, 0).chp.fcPic) pictures.insert(*fcPic);
    }

    // The header stays, so the block can still be measured, and what follows it becomes zeros.
    // `data` begins with a copy of the file's data, hence fcPic is right in both streams.
    void blankPicture(uint32_t fcPic, CStream& data) const {
        CStream& source = *m_file.data;
        if (fcPic + Picf::kSize > source.getSize()) return;
        source.seek(fcPic);
        // lcb counts the header too: with a header of 68 bytes and lcb 1000, 932 zeros are
        // written. The max below keeps an lcb shorter than the header from wrapping around, and
        // the min stops at the end of the file's data, before the new data that follow them.
        const uint32_t size = readPicf(ByteReader(source.readBlock(Picf::kSize).span())).lcb;
        data.seek(fcPic + Picf::kSize);
        write(data, ByteWriter().zeros(
                        std::min<size_t>(std::max<size_t>(size, Picf::kSize) - Picf::kSize, source.left())));
        data.seek(data.getSize());
    }

    // Bytes are taken as they are, so this suits structures without positions of the text.
    void copy(Structure structure) {
        lay(structure, [&](ByteWriter& out) { out.bytes(BytesOf(m_file.bytesWithin(structure))); });
    }

    void writeStyles() {
        // Without new styles the sheet is copied byte for byte. Otherwise they are written after
        // those of the file, so that the style indexes in copied paragraphs go on meaning the
        // same.
        if (m_state.styles.isEmpty()) return copy(Structure::Stshf);
        m_state.addNextStyles();
        lay(Structure::Stshf,
            [&](ByteWriter& out) { m_state.styles.writeAfter(m_file.bytesOf(Structure::Stshf), out); });
    }

    // ---- Text

    void writeText() {
        padTo(main, Fib::kTextStart);
        // The parts have to be written in the order of TextPart, as the start of each in the new
        // file follows from the lengths of those before it.
        for (size_t part = 0; part < kTextPartCount; ++part) {
            const Cp start = m_length;
            writePart(static_cast<TextPart>(part));
            fib.ccp[part] = m_length - start;
        }
        writeLastMark();
        endText();
        // The pages of properties go into the main stream behind the text, and the tables say
        // where they are. The text is one unbroken stretch of UTF-16, so the piece table needs no
        // more than its length.
        lay(Structure::PlcfBteChpx, [&](ByteWriter& out) { m_characters.write(main, out); });
        lay(Structure::PlcfBtePapx, [&](ByteWriter& out) { m_paragraphs.write(main, out); });
        lay(Structure::Clx, [&](ByteWriter& out) { WritePieceTable(m_length, out); });
    }

    void writePart(TextPart part) {
        const CpRange whole = m_file.rangeOf(part);
        // `copied` is how far the file's text has been dealt with, so changes must be in the order
        // of the file and not overlap. For a part 0 to 100 with a change of 10 to 20 into three
        // characters, 0 to 10 is copied, the three go to 10, and 20 to 100 follows from 13 on.
        Cp copied = whole.start;
        for (const TextChange& change : m_text.changes) {
            if (change.part != part) continue;
            copyText({copied, change.range.start});
            const Cp start = m_length;
            for (const NewRun& run : change.runs) addText(part, run);
            // Can be told only after the runs, when the end of what replaces the range is known.
            m_moved.addChange(change.range, {start, m_length}, change.isBehind);
            copied = change.range.end;
        }
        if (std::ranges::count(m_state.newShapeTexts, part, &NewShapeText::part) == 0)
            return copyText({copied, whole.end});
        // The last paragraph is that of no shape.
        const Cp last = std::max(copied, whole.end - (whole.end > whole.start));
        copyText({copied, last});
        for (const NewShapeText& added : m_state.newShapeTexts)
            if (added.part == part) addShapeText(added);
        // Nothing is left to copy when the part was empty in the file or a change reached its end.
        // The closing paragraph is then made anew, behind the texts of the new shapes.
        if (last == whole.end)
            addMark();
        else
            copyText({last, whole.end});
    }

    // All text ends with one mark more than its parts have, unless there is only the main text.
    void writeLastMark() {
        const Cp end = m_file.rangeOf(TextPart::headerTextBoxes).end;
        const bool hadOthers = end > m_file.rangeOf(TextPart::main).end, hasOthers = m_length > fib.ccp[0];
        // When both files have other parts, the file's own mark is copied. When the first of them
        // has just come, a mark is made, and when the last has gone, the mark goes too.
        if (hasOthers == hadOthers)
            copyText({end, textSize()});
        else if (hasOthers)
            addMark();
    }

    // The new text has two bytes for each character, whatever the file had: character 10 lies 20
    // bytes behind kTextStart.
    static uint32_t OffsetOf(Cp cp) { return static_cast<uint32_t>(Fib::kTextStart + cp * sizeof(char16_t)); }

    // Some programs end cells without a row. The reader makes paragraphs of them (FindEndOfLooseText), and
    // other programs would join their texts. The answer for one cell is that for all up to the end of its
    // row.
    bool isOutsideRows(Cp cellMark) {
        // m_cells is the stretch that the last answer holds for, which spares the cells of a row
        // from being searched again one after another.
        if (cellMark >= m_cells.start && cellMark < m_cells.end) return m_areLoose;
        m_cells = {cellMark, cellMark};
        m_areLoose = true;
        while (m_areLoose && m_cells.end < textSize()) {
            const ParagraphRun paragraph = m_file.findParagraph({m_cells.end, textSize()});
            if (paragraph.pap.tableDepth() == 0) break;
            // The mark of a row at depth 1 settles it: the cells belong to a row. Rows of inner
            // tables are deeper and are passed over. Text outside tables or the end of the text,
            // reached before such a mark, leaves the cells loose.
            m_areLoose = !(paragraph.pap.tableDepth() == 1 && paragraph.pap.fTtp && paragraph.mark == chCell);
            m_cells.end = paragraph.range.end;
        }
        return m_areLoose;
    }

    void copyText(CpRange range) {
        if (range.isEmpty()) return;
        // Must come before m_length moves on, since it is the target of the first character. The
        // same holds for the runs below, which count from the old length.
        m_moved.addKept(range, m_length);
        std::u16string text(m_file.textOf(range));
        // A run is told by its end. For a range from 100 copied to 40, a look that ends at 120
        // ends at 60 in the new text.
        for (Cp cp = range.start; cp < range.end;) {
            const CharacterModifiers look = m_file.findCharacterModifiers(cp);
            cp = std::min(look.end, range.end);
            PropertyBuffer chpx;
            // Modifiers that came with a piece have to go into the run, as the pieces of the file
            // are not written again. They follow the run's own, so they win where both set the
            // same property.
            chpx.append(look.own).append(ModifiersOfGroup(look.ofPiece, Sprm::Group::character).data());
            // Together they may be too long for a page.
            m_characters.addRun(OffsetOf(m_length + cp - range.start),
                                chpx.size() <= UINT8_MAX ? chpx.data() : look.own);
        }
        // findParagraphEnd gives nothing for a character that ends no paragraph. With m_length 40,
        // a mark at index 4 ends its paragraph at 45.
        for (Cp index = 0; index < text.size(); ++index) {
            const Cp cp = range.start + index;
            const bool isLoose = text[index] == chCell && isOutsideRows(cp);
            if (isLoose) text[index] = chParagraph;
            if (const std::optional<Papx> papx = m_file.findParagraphEnd(cp)) {
                // Later modifiers win, so the order matters: those of the piece go over the
                // paragraph's own, and for a loose cell the two zeros at the end take it out of
                // the table, to match the paragraph mark that it has been given.
                ByteWriter bytes;
                bytes.u16(papx->istd).bytes(papx->own);
                bytes.bytes(ModifiersOfGroup(papx->ofPiece, Sprm::Group::paragraph).data());
                if (isLoose) bytes.bytes(PropertyBuffer().add(sprmPFInTable, 0).add(sprmPItap, 0).data());
                endParagraph(m_length + index + 1, bytes.data());
            }
        }
        write(main, ByteWriter().utf16(text));
        m_length += static_cast<Cp>(text.size());
    }

    void addText(TextPart part, const NewRun& run) {
        // Text moved as it is brings its looks and paragraphs from the file, and copyText notes it
        // as kept, so fields and notes in it follow it to the new place.
        if (!run.copied.isEmpty()) return copyText(run.copied);
        const auto length = static_cast<Cp>(run.text.size());
        // Characters that have just got another look still count as kept. Without this, notes,
        // fields and bookmarks on them would be treated as gone.
        if (run.origin) m_moved.addKept({*run.origin, *run.origin + length}, m_length);
        if (!run.fld.empty()) m_newFields.emplace_back(m_length, run.fld);
        if (run.shape != 0) m_newShapes.emplace_back(m_length, run.shape);
        // Lets findPlace go from a place in the document to one in the new file.
        m_newText.push_back({part, {run.present, run.present + length}, m_length});
        write(main, ByteWriter().utf16(run.text));
        m_length += length;
        // addRun wants the end of the run, so the length has to grow first. A papx applies to the
        // paragraph that ends with the last character of the run.
        m_characters.addRun(OffsetOf(m_length), run.chpx);
        if (!run.papx.empty()) endParagraph(m_length, run.papx);
    }

    // The positions in an added text begin at 0 and are all shifted by m_length, which therefore
    // moves on only at the very end.
    void addShapeText(const NewShapeText& added) {
        const PartText& text = added.text;
        for (const PartText::Run& run : text.characterRuns())
            m_characters.addRun(OffsetOf(m_length + run.end), run.properties);
        for (const PartText::Run& run : text.paragraphRuns())
            endParagraph(m_length + run.end, run.properties);
        // The fields are written as a plex and read back, to get each mark with its position.
        ByteWriter fieldBytes;
        text.fields().write(fieldBytes, text.end());
        const Plex fields(ByteReader(fieldBytes.data()), sizeof(uint16_t));
        for (size_t index = 0; index < fields.count(); ++index) {
            const Grpprl fld = BytesOf(fields.entry(index));
            m_newFields.emplace_back(m_length + fields.position(index), std::vector(fld.begin(), fld.end()));
        }
        // A pointer into m_state.newShapeTexts, which must not change until writeTextBoxes is done
        // with it.
        m_newTexts.emplace_back(m_length, &added);
        write(main, ByteWriter().utf16(text.text()));
        m_length += text.end();
    }

    // One paragraph mark with no character properties and with style 0.
    void addMark() {
        write(main, ByteWriter().u16(chParagraph));
        m_characters.addRun(OffsetOf(++m_length), {});
        endParagraph(m_length, ByteWriter().u16(0).data());
    }

    // Copied and new paragraphs both come through here. Once the new text has a table in a cell, a
    // paragraph that is in a table without saying how deep gets depth 1, that of the outer table.
    void endParagraph(Cp end, Grpprl papx) {
        if (!m_addsTableInCell || !LacksDepth(papx)) return addParagraphRun(end, papx);
        ByteWriter deep;
        deep.bytes(papx).bytes(PropertyBuffer().add(sprmPItap, 1).data());
        addParagraphRun(end, deep.data());
    }

    void addParagraphRun(Cp end, Grpprl papx) {
        if (papx.size() < FkpWriter::kLongestParagraph) return m_paragraphs.addRun(OffsetOf(end), papx);
        constexpr size_t kIstdSize = 2;
        // What is too long for a page goes to the data stream, and the page keeps the style and
        // the place of the rest. With 5000 bytes of data in the file and 200 in m_state.data so
        // far, that place is 5200. dataSize has to be the size of what writeData puts in front.
        PropertyBuffer place;
        place.add(sprmPHugePapx,
                  int64_t{m_state.numbers->dataSize} + static_cast<int64_t>(m_state.data.tell()));
        // The count leaves out the style, which stays in the page: a papx of 600 bytes is stored
        // as 598.
        m_state.data << static_cast<uint16_t>(papx.size() - kIstdSize);
        m_state.data.write(papx.data() + kIstdSize, papx.size() - kIstdSize);
        ByteWriter bytes;
        bytes.bytes(papx.first(kIstdSize)).bytes(place.data());
        m_paragraphs.addRun(OffsetOf(end), bytes.data());
    }

    // ---- What names places in it

    Cp startOf(TextPart part) const { return fib.rangeOf(part).start; }

    // The last positions of a plex may lie behind its part.
    template <typename Move>
    Cp moveWithin(TextPart part, Cp position, Move move) const {
        // Takes and returns positions that count from the start of the part, the first in the file
        // and the second in the new text.
        const CpRange range = m_file.fib.rangeOf(part);
        const Cp length = range.end - range.start;
        // What lies at or behind the end keeps its distance from it: in a part that grew from 50
        // to 60 characters, 51 becomes 61.
        if (part != TextPart::main && position >= length)
            return fib.ccp[static_cast<size_t>(part)] + position - length;
        // Behind the whole text there is no character to look up, so the distance to its end is
        // kept here as well.
        if (range.start + position >= textSize())
            return m_length + range.start + position - textSize() - startOf(part);
        return move(range.start + position) - startOf(part);
    }
    Cp moveStart(TextPart part, Cp position) const {
        // The first story begins where its part does, also when new text has been put before its
        // old first character.
        if (position == 0) return 0;
        return moveWithin(part, position, [&](Cp cp) { return m_moved.findStart(cp); });
    }
    Cp moveCharacter(TextPart part, Cp position) const {
        return moveWithin(part, position, [&](Cp cp) { return m_moved.find(cp); });
    }

    void movePlex(const MovedPlex& plex) {
        const Plex source(m_file.bytesOf(plex.structure), plex.entrySize);
        const auto move = [&](Cp position) {
            return plex.kind == kStarts ? moveStart(plex.part, position) : moveCharacter(plex.part, position);
        };
        PlexBuilder moved;
        for (size_t index = 0; index < source.count(); ++index)
            if (!plex.gone || !(m_text.*plex.gone).contains(index))
                moved.add(move(source.position(index))).bytes(BytesOf(source.entry(index)));
        // The plex of the texts can have an entry beyond those of the notes, so its count does not
        // show that all notes have gone; an empty part does.
        const bool hasText = plex.kind == kCharacters || fib.ccp[static_cast<size_t>(plex.part)] != 0;
        if (moved.count() != 0 && hasText)
            lay(plex.structure,
                [&](ByteWriter& out) { moved.write(out, move(source.position(source.count()))); });
    }

    void moveFields(TextPart part, Structure structure) {
        const Plex source(m_file.bytesOf(structure), sizeof(uint16_t));
        // Sorted by position, so marks of the file and new ones fall into one order. A new mark at
        // the position of a kept one replaces it, as when the mark has only changed its look.
        std::map<Cp, Grpprl> fields;
        const Cp start = m_file.fib.rangeOf(part).start;
        for (size_t index = 0; index < source.count(); ++index)
            if (const Cp cp = start + source.position(index); m_moved.isKept(cp))
                fields[m_moved.find(cp) - startOf(part)] = BytesOf(source.entry(index));
        // New fields are listed with positions in the whole text, from which each part picks its
        // own.
        const CpRange range = fib.rangeOf(part);
        for (const auto& [cp, fld] : m_newFields)
            if (cp >= range.start && cp < range.end) fields[cp - range.start] = fld;
        PlexBuilder moved;
        for (const auto& [cp, fld] : fields) moved.add(cp).bytes(fld);
        lay(structure, [&](ByteWriter& out) { moved.write(out, range.end - range.start); });
    }

    // ---- Bookmarks and comments

    std::vector<NamedRange> readRanges(const RangeTables& tables) const {
        constexpr size_t kFbkfSize = 4;
        const std::vector<TableString> names = ReadStringTable(m_file.bytesWithin(tables.names));
        const Plex starts(m_file.bytesWithin(tables.starts), kFbkfSize),
            ends(m_file.bytesWithin(tables.ends), 0);
        std::vector<NamedRange> ranges;
        for (size_t index = 0; index < std::min(starts.count(), names.size()); ++index) {
            ByteReader fbkf = starts.entry(index);
            const uint16_t end = fbkf.u16();
            // A start whose end is not in the table is dropped together with its name.
            if (end >= ends.count()) continue;
            ranges.push_back({names[index].text,
                              BytesOf(names[index].extra),
                              {moveCharacter(TextPart::main, starts.position(index)),
                               moveCharacter(TextPart::main, ends.position(end))},
                              fbkf.u16()});
        }
        return ranges;
    }

    void writeRanges(const RangeTables& tables, std::vector<NamedRange> ranges) {
        // With no ranges left, none of the three tables is written.
        if (ranges.empty()) return;
        std::ranges::stable_sort(ranges, {}, [](const NamedRange& range) { return range.range.start; });
        std::vector<size_t> byEnd(ranges.size()), endIndexes(ranges.size());
        std::iota(byEnd.begin(), byEnd.end(), 0);
        // Ends get an order of their own. For A from 0 to 50 and B from 10 to 20 the ends are 20
        // and 50, so the entry of A names end 1 and that of B end 0. Equal positions keep their
        // former order.
        std::ranges::stable_sort(byEnd, {}, [&](size_t index) { return ranges[index].range.end; });
        PlexBuilder starts, ends;
        for (const size_t index : byEnd) {
            endIndexes[index] = ends.count();
            ends.add(ranges[index].range.end);
        }
        for (size_t index = 0; index < ranges.size(); ++index)
            starts.add(ranges[index].range.start).u16(endIndexes[index]).u16(ranges[index].bkc);
        // The header states one size of extra bytes for all names, taken from the first, so the
        // ranges of one table must agree in it.
        lay(tables.names, [&](ByteWriter& out) {
            WriteStringTableHeader(out, ranges.size(), ranges.front().extra.size());
            for (const NamedRange& range : ranges) WriteXst(out, range.name).bytes(range.extra);
        });
        lay(tables.starts, [&](ByteWriter& out) { starts.write(out, m_length + 2); });
        lay(tables.ends, [&](ByteWriter& out) { ends.write(out, m_length + 2); });
    }

    Cp findPlace(const TextPlace& place) const {
        // In the text of a new shape, place.character counts from the start of that text.
        for (const auto& [start, added] : m_newTexts)
            if (place.newShape != 0 && added->shape == place.newShape) return start + place.character;
        // The file is asked first, since a character that it has may have moved. Behind a
        // character means one position further.
        if (place.inFile && m_moved.isKept(*place.inFile))
            return m_moved.find(*place.inFile) + place.isBehind;
        // For a run that the document has at 30 to 35 and the new file at 80, the place behind
        // character 32 is 83.
        for (const AddedText& added : m_newText)
            if (added.part == place.part && place.character >= added.present.start &&
                place.character < added.present.end)
                return added.target + place.character - added.present.start + place.isBehind;
        // Last resort: the place that m_moved gives for a character that has gone, or the start of
        // the part for a new one that no run holds.
        return place.inFile ? m_moved.find(*place.inFile) : startOf(place.part);
    }

    void writeBookmarks() {
        std::vector<NamedRange> bookmarks = readRanges(kBookmarks);
        // Done before new ones are added, so a name may be in both sets, which gives the bookmark
        // its new range.
        std::erase_if(bookmarks, [&](const NamedRange& bookmark) {
            return m_text.goneBookmarks.contains(bookmark.name);
        });
        for (const NewBookmark& added : m_text.newBookmarks) {
            const Cp start = findPlace(added.start);
            // The end is never put before the start.
            bookmarks.push_back({added.name, {}, {start, std::max(start, findPlace(added.end))}});
        }
        writeRanges(kBookmarks, std::move(bookmarks));
    }

    // An ATRDPre10 has the tag of its range, which that has behind its name.
    void writeCommentRanges() {
        constexpr size_t kAtrdSize = 30, kAtrdTagAt = 26, kAtnbeTagAt = 2, kTagSize = 4, kAtrdExtraSize = 18;
        std::map<uint32_t, size_t> comments;
        const Plex references(m_file.bytesOf(Structure::PlcfandRef), kAtrdSize);
        for (size_t index = 0; index < references.count(); ++index)
            comments[references.entry(index).partAt(kAtrdTagAt, kTagSize).u32()] = index;
        std::vector<NamedRange> ranges = readRanges(kCommentRanges);
        std::erase_if(ranges, [&](NamedRange& range) {
            // The tag takes bytes 2 to 5, so a shorter extra has none. A range without a tag, or
            // with one that no comment has, stays as it is.
            const bool hasTag = range.extra.size() >= kAtnbeTagAt + kTagSize;
            const auto comment =
                hasTag ? comments.find(ByteReader(range.extra).partAt(kAtnbeTagAt, kTagSize).u32())
                       : comments.end();
            if (comment == comments.end()) return false;
            // The new start goes no further than the end, which leaves an empty range at worst.
            if (const auto moved = m_text.movedComments.find(comment->second);
                moved != m_text.movedComments.end())
                range.range.start = std::min(findPlace(moved->second), range.range.end);
            return m_text.goneComments.contains(comment->second);
        });
        writeRanges(kCommentRanges, std::move(ranges));
        lay(Structure::AtrdExtra, [&](ByteWriter& out) {
            ByteReader dates = m_file.bytesWithin(Structure::AtrdExtra);
            // One entry for each comment, in the order of the references. The date is read before
            // the test, so those of gone comments are stepped over and the index stays in step.
            for (size_t index = 0; dates.left() >= kAtrdExtraSize; ++index)
                if (const Grpprl date = dates.bytes(kAtrdExtraSize); !m_text.goneComments.contains(index))
                    out.bytes(date);
        });
    }

    // ---- Sections, fonts and lists

    // It begins behind the mark that ends the one before.
    Cp findSection(Cp start) const {
        // Going by the mark keeps text typed at the start of a section in that section. If the
        // mark at 99 is now at 104, the section begins at 105, before anything new that was put at
        // 100. When the mark has gone, or for the first section, the start itself is looked up.
        return start > 0 && m_moved.isKept(start - 1) ? m_moved.find(start - 1) + 1
                                                      : m_moved.findStart(start);
    }

    void writeSections() {
        const std::vector<SectionRecord>& former = m_edits.formerSections;
        constexpr size_t kSedSize = 12;
        const Plex source(m_file.bytesOf(Structure::PlcfSed), kSedSize);
        PlexBuilder moved;
        for (size_t index = 0; index < source.count(); ++index) {
            ByteReader sed = source.entry(index);
            ByteWriter& entry = moved.add(findSection(source.position(index)));
            // Just the place of the properties is replaced in the entry; the bytes before and
            // behind it are carried over.
            entry.bytes(sed.bytes(sizeof(uint16_t)));
            // m_state.sections must go by the same indexes as the former ones. A section of the
            // file beyond those gets two equal defaults, so its properties are copied unchanged.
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
        // Counted in 64 bits, a place of 0xFFFFFFFF plus 2 stays beyond the stream and does not
        // wrap to 1. Such a section has no properties in the file, and inFile stays empty.
        if (uint64_t{fcSepx} + sizeof(uint16_t) <= source.getSize()) {
            uint16_t size;
            source.seek(fcSepx);
            source >> size;
            inFile = source.readBlock(size);
        }
        PropertyBuffer was, is, sepx;
        encodeSectionProps(former, was);
        encodeSectionProps(present, is);
        // An unchanged section keeps its bytes exactly, also those that Sep does not know.
        // Otherwise the differences between `was` and `is` are carried into them.
        sepx = former == present ? PropertyBuffer().append(inFile.span())
                                 : CarryChanges(inFile.span(), was.data(), is.data());
        // Taken before writing, as this is what the entry of the section has to point to.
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
        // The count and the word behind it are read off, so that `rest` has just the entries to
        // append to the file's table.
        ByteReader rest(added.data());
        const size_t addedCount = rest.u16();
        rest.skip(sizeof(uint16_t));
        // New fonts follow the old ones, so font numbers in copied properties stay right. The
        // count is read first, and the rest of the file's table follows with its own header word:
        // 5 fonts and 2 new ones give 7.
        lay(Structure::SttbfFfn, [&](ByteWriter& out) {
            out.u16(source.u16() + addedCount).bytes(BytesOf(source)).bytes(BytesOf(rest));
        });
    }

    // New lists follow those of the file, as do their levels and what their overrides say.
    void writeLists() {
        constexpr size_t kCountSize = 2, kOverrideCountSize = 4, kLfoSize = 16;
        const ListTables &former = m_file.lists, &added = m_state.lists.tables();
        const size_t count = former.definitions.size() + added.definitions.size();
        if (count == 0) return;
        ByteWriter newLists, newOverrides;
        added.writeLstf(newLists);
        added.writeLfo(newOverrides);

        size_t size = 0;
        // The order is the count, the file's definitions, the new ones, then the file's levels and
        // the new levels. Levels are found by the order of the definitions, so the two must run
        // alike.
        lay(Structure::PlfLst, [&](ByteWriter& out) {
            ByteReader own = m_file.bytesFrom(Structure::PlfLst), more(newLists.data());
            more.skip(kCountSize);
            out.u16(count);
            if (former.sizeInFile != 0) {
                own.skip(kCountSize);
                out.bytes(own.bytes(former.sizeOfPlfLst() - kCountSize));
            }
            size = out.bytes(more.bytes(added.sizeOfPlfLst() - kCountSize)).size();
            if (former.sizeInFile != 0) out.bytes(own.bytes(former.sizeInFile - former.sizeOfPlfLst()));
            out.bytes(BytesOf(more));
        });
        // The size in the fib covers the count and the definitions but not the levels behind them,
        // so it is set again after lay.
        fib[Structure::PlfLst].lcb = static_cast<uint32_t>(size);
        // Built in the same way: 3 overrides of the file and 2 new ones give the count 5, then 48
        // and 32 bytes, then what the overrides say in the same order.
        lay(Structure::PlfLfo, [&](ByteWriter& out) {
            ByteReader own = m_file.bytesOf(Structure::PlfLfo), more(newOverrides.data());
            more.skip(kOverrideCountSize);
            if (!own.atEnd()) own.skip(kOverrideCountSize);
            const size_t ownCount = former.overrides.size();
            out.u32(ownCount + added.overrides.size()).bytes(own.bytes(ownCount * kLfoSize));
            out.bytes(more.bytes(added.overrides.size() * kLfoSize)).bytes(BytesOf(own)).bytes(BytesOf(more));
        });
        // The names go with the definitions one by one, so the file's table fits only while no
        // list is added.
        if (added.definitions.empty()) copy(Structure::SttbListNames);
    }

    // ---- Drawings

    void writeDrawings() {
        DrawingUpdate drawings(m_file, m_state, m_edits.shapes, m_text.goneShapes);
        for (const ShapeTables& tables : kShapeTables) {
            writeAnchors(tables, drawings);
            writeTextBoxes(tables, drawings);
        }
        // The drawings write to both streams at once, so their place in the table is noted by
        // hand. They come after both rounds of the loop, which have told them of the text boxes.
        const auto start = static_cast<uint32_t>(table.tell());
        drawings.write(table, main);
        fib[Structure::DggInfo] = {start, static_cast<uint32_t>(table.tell() - start)};
    }

    void writeAnchors(const ShapeTables& tables, const DrawingUpdate& drawings) {
        const Plex source(m_file.bytesOf(tables.anchors), Fspa::kSize);
        const CpRange range = fib.rangeOf(tables.anchorPart);
        std::map<uint32_t, ByteReader> inFile;
        std::map<Cp, std::pair<uint32_t, ByteReader>> anchors;
        for (size_t index = 0; index < source.count(); ++index) {
            const uint32_t spid = readFspa(source.entry(index)).spid;
            const Cp cp = m_file.fib.rangeOf(tables.anchorPart).start + source.position(index);
            // Noted even when the anchor's character has gone, because the sign of the shape may
            // stand elsewhere as new text and then takes its old anchor along.
            inFile.emplace(spid, source.entry(index));
            if (m_moved.isKept(cp)) anchors[m_moved.find(cp) - range.start] = {spid, source.entry(index)};
        }
        // A shape that the file does not have gets an empty reader here.
        for (const auto& [cp, shape] : m_newShapes)
            if (cp >= range.start && cp < range.end) anchors[cp - range.start] = {shape, inFile[shape]};
        PlexBuilder plex;
        for (const auto& [cp, anchor] : anchors)
            drawings.writeAnchor(anchor.first, anchor.second, plex.add(cp));
        lay(tables.anchors, [&](ByteWriter& out) { plex.write(out, range.end - range.start); });
    }

    // Both plexes end with an entry for the last paragraph. The breaks have the numbers of the texts.
    void writeTextBoxes(const ShapeTables& tables, DrawingUpdate& drawings) {
        constexpr size_t kBreakSize = 6;
        constexpr uint16_t fTextOverflow = 0x800, kNone = UINT16_MAX;
        const Cp length = fib.ccp[static_cast<size_t>(tables.textPart)];
        const Plex texts(m_file.bytesOf(tables.texts), kFtxbxsSize),
            breaks(m_file.bytesOf(tables.breaks), kBreakSize);
        std::vector<DrawingUpdate::TextBox> boxes;
        std::map<uint16_t, uint16_t> numbers;  // by those in the file
        PlexBuilder textPlex, breakPlex;
        for (size_t index = 0; index < texts.count(); ++index) {
            const uint32_t spid = readTextBoxShape(texts.entry(index));
            // The last entry is that of no shape if it says so or has at most one character, such
            // as from 40 to 41. It is left out and made anew below.
            const bool isOfNone = index + 1 == texts.count() &&
                                  (spid == 0 || texts.position(index + 1) <= texts.position(index) + 1);
            if (isOfNone || m_text.goneShapes.contains(spid)) continue;
            // Breaks name texts by index, and the indexes close up: of texts 0, 1 and 2 with 1
            // gone, 2 becomes 1. Breaks of a gone text find no number and are left out.
            numbers[static_cast<uint16_t>(index)] = static_cast<uint16_t>(boxes.size());
            boxes.push_back({spid, index});
            textPlex.add(moveStart(tables.textPart, texts.position(index)))
                .bytes(BytesOf(texts.entry(index)));
        }
        for (size_t index = 0; index + 1 < breaks.count(); ++index) {
            ByteReader entry = breaks.entry(index);
            const auto number = numbers.find(entry.u16());
            if (number == numbers.end()) continue;
            breakPlex.add(moveStart(tables.textPart, breaks.position(index)))
                .u16(number->second)
                .bytes(BytesOf(entry));
        }
        // writePart has put these texts behind those of the file, so the positions go on rising.
        for (const auto& [cp, added] : m_newTexts) {
            if (added->part != tables.textPart) continue;
            const Cp start = cp - startOf(tables.textPart);
            // The number of the text is the size of `boxes` before the box is added to it.
            breakPlex.add(start).u16(boxes.size()).u16(0).u16(fTextOverflow);
            const uint32_t spid = drawings.spidOf(added->shape);
            writeTextBoxEntry(spid, textPlex.add(start));
            boxes.push_back({spid, {}});
        }
        // Comes before the return for an empty part, so the drawings also learn that no text boxes
        // are left.
        drawings.setTextBoxes(tables.anchorPart, boxes);
        if (length == 0) return;
        writeTextBoxEntry(0, textPlex.add(length - 1));
        breakPlex.add(length - 1).u16(kNone).u32(0);
        lay(tables.texts, [&](ByteWriter& out) { textPlex.write(out, length); });
        lay(tables.breaks, [&](ByteWriter& out) { breakPlex.write(out, length); });
    }

    // New text, by where the document has it.
    struct AddedText {
        // `present` counts as the document does, `target` is a position in the whole of the new
        // text.
        TextPart part;
        CpRange present;
        Cp target;
    };

    const DocFile& m_file;
    const FileEdits& m_edits;
    const TextChanges& m_text;
    const bool m_addsTableInCell;
    DocWriterState& m_state;
    // Both writers are told the ends of runs alone, so each run begins where the one before ended.
    // Text has to be added in rising order and without gaps.
    FkpWriter m_characters{PropertyKind::character, Fib::kTextStart};
    FkpWriter m_paragraphs{PropertyKind::paragraph, Fib::kTextStart};
    Cp m_length = 0;  // of the text so far
    CpRange m_cells;  // see isOutsideRows
    bool m_areLoose = false;
    MovedText m_moved;
    std::vector<AddedText> m_newText;
    // Positions in this list and the two below count from the start of the whole new text, not of
    // a part.
    std::vector<std::pair<Cp, std::vector<uint8_t>>> m_newFields;
    std::vector<std::pair<Cp, uint32_t>> m_newShapes;  // their ShapeNumbers
    std::vector<std::pair<Cp, const NewShapeText*>> m_newTexts;
};

}  // namespace

// The file's streams are still read while the new ones are written, so the three given here must
// be others. `present` is changed on the way and should not be written a second time.
void WriteUpdatedFile(const DocFile& file, const FileEdits& edits, DocWriterState& present,
                      CStream& wordDocument, CStream& table, CStream& data) {
    UpdatedFile updated(file, edits, present, wordDocument, table);
    updated.writeAll();
    updated.writeData(data);
}

}  // namespace kx::doc
