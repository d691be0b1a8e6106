/*
 * Answers what text and properties a DOC file has at a character position. The constructor reads
 * the tables, after which the lookups leave the object unchanged. Each lookup goes from a position
 * to its piece, from there to an offset in the stream, and with that to the property pages.
 * Properties are then built in layers, with the style first, then the modifiers of the run or
 * paragraph, and those of the piece last, so that later layers win.
 */
#include "engine/office/doc/reader/doc_file.h"

#include <algorithm>
#include <utility>

#include "engine/common/task/task.h"

namespace kx::doc {

namespace {

// Reads a 16-bit size and that many bytes. Empty if the stream is too short.
HeapBlock ReadSizedBlock(CStream& stream, size_t offset) {
    // A size larger than what is left is cut: 50 with 20 bytes left gives 20 bytes. An offset too
    // close to the end gives an empty block, which changes no properties.
    uint16_t size = 0;
    if (offset + sizeof size > stream.getSize()) return {};
    stream.seek(offset);
    stream >> size;
    return stream.readBlock(std::min<size_t>(size, stream.left()));
}

// A save copies the table, so that nothing is lost with one that cannot be read.
std::vector<TableString> ReadChangeAuthors(ByteReader bytes) try {
    return ReadStringTable(bytes);
} catch (const DamagedData&) {
    NoteCaughtError("DOC authors of changes");
    return {};
}

// The range runs from 12 to 14 and so takes in the paragraph mark, 13, between the two breaks.
bool isParagraphEnd(char16_t code) {
    return code == chCell || (code >= chPageBreak && code <= chColumnBreak);
}

}  // namespace

// The style sheet is read with the lists, so `lists` must stay declared before `styles`. The field
// tables are read in the body because rangeOf needs the pieces.
DocFile::DocFile(std::shared_ptr<CStream> file)
    : DocReader(std::move(file)),
      dop(readDop(bytesWithin(Structure::Dop))),
      lists(readDispensable(
          [&] { return ListTables::read(bytesFrom(Structure::PlfLst), bytesOf(Structure::PlfLfo)); })),
      styles(readDispensable([&] { return StyleSheet(bytesOf(Structure::Stshf), lists); })),
      m_pieces(bytesOf(Structure::Clx), *wordDocument),
      m_chpxPages(PropertyKind::character, bytesOf(Structure::PlcfBteChpx), *wordDocument),
      m_papxPages(PropertyKind::paragraph, bytesOf(Structure::PlcfBtePapx), *wordDocument) {
    if (bytesOf(Structure::PlcfBteChpx).atEnd() || bytesOf(Structure::PlcfBtePapx).atEnd())
        throw DamagedData("the text has no properties");
    readSections();
    changeAuthors = ReadChangeAuthors(bytesWithin(Structure::SttbfRMark));
    for (const auto& [part, plex] : kFieldPlexes) ReadFieldPlex(bytesWithin(plex), rangeOf(part), fields);
    YieldToNextTask();
}

void DocFile::readSections() {
    constexpr size_t kSedSize = 12;
    const Plex plex(bytesWithin(Structure::PlcfSed), kSedSize);
    for (size_t index = 0; index < plex.count(); ++index) {
        // A plex has one position more than entries, and the position after an entry is where its
        // section ends.
        SectionEntry& section = sections.emplace_back(SectionEntry{plex.position(index + 1)});
        applySectionGrpprl(section.sep,
                           ReadSizedBlock(*wordDocument, plex.entry(index).partAt(2, 4).u32()).span());
    }
    if (sections.empty()) sections.emplace_back();
    // The last section is stretched over all the remaining text, so that each position falls into
    // some section, even if the table is short or missing.
    sections.back().end = UINT32_MAX;
}

// Both ends are limited: in a text of 100 characters, 90 to 120 becomes 90 to 100, and 110 to 120
// becomes empty.
CpRange DocFile::rangeOf(TextPart part) const {
    const auto length = static_cast<Cp>(m_pieces.text().size());
    const CpRange range = fib.rangeOf(part);
    return {std::min(range.start, length), std::min(range.end, length)};
}

std::u16string_view DocFile::textOf(CpRange range) const {
    if (range.isEmpty() || range.start >= m_pieces.text().size()) return {};
    return std::u16string_view(m_pieces.text()).substr(range.start, range.end - range.start);
}

// Modifiers in the stream "Data" lead no further.
Papx DocFile::findPapxRun(Cp mark) const {
    const Piece& piece = m_pieces.pieceAt(mark);
    // The stored properties begin with the 16-bit style index, followed by the modifiers. If even
    // the index is missing, the paragraph gets style 0.
    ByteReader bytes(m_papxPages.find(piece.offsetOf(mark)).properties);
    Papx papx{.istd = bytes.left() < sizeof(uint16_t) ? uint16_t{0} : bytes.u16(),
              .own = bytes.bytes(bytes.left()),
              .ofPiece = piece.modifiers};
    const auto follow = [&](Sprm sprm) {
        if (sprm.code == sprmPIstd) papx.istd = sprm.operand.u16();
        if (sprm.code == sprmPHugePapx) papx.huge = ReadSizedBlock(*data, sprm.operand.u32());
        if (sprm.code == sprmPTableProps) papx.tableProps = ReadSizedBlock(*data, sprm.operand.u32());
    };
    ForEachSprm(papx.own, follow);
    // The piece comes second, so that a style or block it names replaces that of the paragraph.
    ForEachSprm(papx.ofPiece, follow);
    return papx;
}

ParagraphRun DocFile::findParagraph(CpRange range) const {
    const std::u16string_view text = textOf(range);
    const auto mark = std::ranges::find_if(text, isParagraphEnd);
    ParagraphRun paragraph{range, 0};
    if (mark != text.end())
        paragraph = {{range.start, range.start + static_cast<Cp>(mark - text.begin()) + 1}, *mark};
    // The properties of a paragraph are stored with its mark, so they are looked up at its last
    // character and not at its first.
    const Papx papx = findPapxRun(paragraph.range.end - 1);
    paragraph.pap = styles.get(papx.istd).pap;
    // Set again, because the line before replaced the whole Pap with that of the style.
    paragraph.pap.istd = papx.istd;
    for (Grpprl grpprl : {papx.own, Grpprl(papx.huge.span()), Grpprl(papx.tableProps.span()), papx.ofPiece})
        lists.applyListLevelPapx(paragraph.pap, grpprl);
    return paragraph;
}

// A row may have two sets of properties: a complete one for Word 97, and for later versions one without those
// of its table style.
Tap DocFile::buildTap(const ParagraphRun& rowEnd) const {
    Tap tap;
    const auto apply = [&](Grpprl grpprl) {
        ForEachSprm(grpprl, [&](const Sprm& sprm) { decodeTableSprm(tap, sprm); });
    };
    const Papx papx = findPapxRun(rowEnd.range.end - 1);
    apply(papx.own);
    apply(papx.huge.span());
    // The second set is a fallback: it is used only if the first one defined no cells.
    if (tap.cells.empty()) apply(papx.tableProps.span());
    apply(papx.ofPiece);
    // Done after all modifiers, since each of them may still change the alignment or direction.
    // The flag is cleared so that the alignment is not mirrored twice.
    if (std::exchange(tap.isJcPhysical, false)) tap.jc = tap.mirroredJc();
    return tap;
}

CharacterModifiers DocFile::findCharacterModifiers(Cp cp) const {
    const Piece& piece = m_pieces.pieceAt(cp);
    const uint64_t fc = piece.offsetOf(cp);
    const PropertyRun run = m_chpxPages.find(fc);
    // Turns the bytes left in the run into characters, rounding up: 5 bytes at 2 per character
    // give 3. A run that does not reach past this character counts as 1, so that a caller going
    // from run to run moves on.
    const uint64_t length =
        run.fcEnd > fc ? (run.fcEnd - fc + piece.characterSize - 1) / piece.characterSize : 1;
    return {static_cast<Cp>(std::min<uint64_t>(cp + length, piece.range.end)), run.properties,
            piece.modifiers};
}

// Some programs give alike paragraphs one run. A break may also stand within a paragraph.
std::optional<Papx> DocFile::findParagraphEnd(Cp cp) const {
    const char16_t code = m_pieces.text()[cp];
    if (code != chParagraph && code != chCell && code != chPageBreak) return {};
    const Piece& piece = m_pieces.pieceAt(cp);
    const uint64_t fc = piece.offsetOf(cp), fcEnd = m_papxPages.find(fc).fcEnd;
    // A paragraph or cell mark counts even in the middle of a run, as long as there is one. A page
    // break has to be the last character of its run, otherwise it stands within a paragraph.
    const bool endsRun = fcEnd <= fc + piece.characterSize, isInRun = fcEnd != UINT32_MAX;
    return endsRun || (isInRun && code != chPageBreak) ? std::optional(findPapxRun(cp)) : std::nullopt;
}

CharacterRun DocFile::findChpxRun(Cp cp, uint16_t istd) const {
    const CharacterModifiers modifiers = findCharacterModifiers(cp);
    CharacterRun found{modifiers.end, styles.get(istd).chp};
    styles.applyCharacterModifiers(found.chp, modifiers.own);
    styles.applyCharacterModifiers(found.chp, modifiers.ofPiece);
    found.chp.hidesChanges = !dop.fRMView;
    // Comes after hidesChanges is set and all modifiers are applied, so that isDropped sees the
    // final state. Text that is hidden anyway stays hidden.
    found.chp.fVanish |= found.chp.isDropped();
    return found;
}

std::vector<uint32_t> DocFile::objectNumbers() const {
    std::vector<uint32_t> numbers;
    for (const CompoundDirEntry& entry : storage.entries()) {
        uint32_t number = 0;
        // Takes what follows the first character as digits without checking them. A name of
        // another form gives some meaningless number, but is then rejected because the name built
        // from that number differs.
        for (const char16_t digit :
             std::u16string_view(entry.name).substr(std::min<size_t>(1, entry.name.size())))
            number = number * 10 + (digit - u'0');
        if (entry.name == ObjectStorageName(number) && findObject(number)) numbers.push_back(number);
    }
    return numbers;
}

std::optional<size_t> DocFile::findObject(uint32_t number) const {
    const std::vector<CompoundDirEntry>& entries = storage.entries();
    const std::u16string name = ObjectStorageName(number);
    // Starts at 1 because entry 0 is the root. The parent must come before its entry, which also
    // keeps the index `pool` within the list.
    for (size_t i = 1; i < entries.size(); ++i) {
        const size_t pool = entries[i].storage;
        if (pool < i && entries[i].name == name && entries[pool].name == kObjectPool) return i;
    }
    return {};
}

}  // namespace kx::doc
