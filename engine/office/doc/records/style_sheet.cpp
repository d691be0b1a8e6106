/*
 * Reads the style sheet of a document and resolves what each style inherits, and collects new
 * styles and writes them as a whole sheet or merged into an existing one. A StyleSheet first
 * parses the records in slot order, then applies the modifiers of each chain of bases to the
 * defaults. WrittenStyles hands out slots in add, and the writers then go through these by number.
 * When styles join a file's sheet, follow must come before the first add, since it tells which
 * slots are occupied.
 */
#include "engine/office/doc/records/style_sheet.h"

#include <algorithm>

#include "engine/office/common/office_styles.h"
#include "engine/office/doc/records/plex.h"

namespace kx::doc {

namespace {

constexpr size_t kStshifSize = 18, kStdfBaseSize = 10, kStandardFontsAt = 12;
// Limits the work for a long chain; the bases furthest from the style are then left out.
constexpr size_t kLongestChain = 32;

constexpr uint16_t kUserStyle = 0xFFE, kPlainCharacters = 65;

// The number of a built-in style, or kUserStyle for a name that is not one of them.
uint16_t StyleNumberOf(std::u16string_view name) {
    const OfficeStyle* builtIn = FindOfficeStyle(name);
    return builtIn ? builtIn->sti : kUserStyle;
}

// LPUpxPapx and similar records: each begins at an even offset.
Grpprl ReadUpx(ByteReader& bytes) {
    if (bytes.position() % 2 != 0) bytes.skip(1);
    return bytes.bytes(bytes.u16());
}

void parseStd(ByteReader bytes, size_t baseSize, StyleEntry& style) {
    constexpr uint16_t kNumberBits = 0xFFF;
    const uint16_t sti = bytes.u16() & kNumberBits;
    const uint16_t kindAndBase = bytes.u16();
    style.kind = static_cast<StyleEntry::Kind>(kindAndBase & 0xF);
    // The low 4 bits are the kind and the other 12 the base: 0x00A2 is a character style based on
    // slot 10.
    style.istdBase = kindAndBase >> 4;
    style.istdNext = bytes.u16() >> 4;
    // The base part may be longer than the fields read above, so the name is found by the size
    // that the header gives.
    bytes.seek(baseSize);
    // Built-in styles have their English names in all other formats, and are recognised by these when saved.
    style.name = ReadXst(bytes);
    if (const OfficeStyle* builtIn = FindOfficeStyle(sti)) style.name = builtIn->name;
    // The name is followed by a terminating zero that is not part of its length.
    bytes.skip(sizeof(char16_t));
    if (style.kind == StyleEntry::paragraph) {
        // The paragraph part starts with the style's own index, which is no modifier and is cut
        // off. The minimum keeps subspan within a part shorter than two bytes.
        const Grpprl withIndex = ReadUpx(bytes);
        style.papx = withIndex.subspan(std::min(sizeof(uint16_t), withIndex.size()));
    }
    if (style.kind == StyleEntry::paragraph || style.kind == StyleEntry::character)
        style.chpx = ReadUpx(bytes);
}

void applyStyleChpx(Chp& chp, Grpprl grpprl) {
    ForEachSprm(grpprl, [&](const Sprm& sprm) { decodeCharSprm(chp, sprm); });
}

}  // namespace

StyleSheet::StyleSheet(ByteReader bytes, const ListTables& lists) {
    // Without any bytes there are no entries, and get returns the defaults for every index.
    if (bytes.atEnd()) return;
    ByteReader head = bytes.part(bytes.u16());
    // The limit keeps istdNil outside the vector, so that a style without a base ends its chain in
    // chainOf.
    const size_t count = std::min<size_t>(head.u16(), StyleEntry::istdNil), baseSize = head.u16();
    // The fonts go into m_defaults before the first entry is made, because each entry starts as a
    // copy of it.
    if (head.size() >= kStshifSize) {
        head.seek(kStandardFontsAt);
        m_defaults.chp.ftcAscii = head.u16();
        m_defaults.chp.ftcFE = head.u16();
    }
    // An empty slot gets an entry too; otherwise the positions in the vector would no longer match
    // the indices that styles and text refer to.
    while (m_entries.size() < count && bytes.left() >= sizeof(uint16_t)) {
        const size_t size = bytes.u16();
        const ByteReader record = bytes.part(std::min(size, bytes.left()));
        StyleEntry& style = m_entries.emplace_back(m_defaults);
        try {
            if (!record.atEnd()) parseStd(record, baseSize, style);
        } catch (const DamagedData&) {
            // The entry stays with the fields set so far, and the next record is still found, as
            // its start depends only on the stored size.
            NoteCaughtError("DOC style");
        }
    }
    // [MS-DOC] 2.9.260: a style inherits nothing from one of another kind.
    for (StyleEntry& style : m_entries)
        if (get(style.istdBase).kind != style.kind) style.istdBase = StyleEntry::istdNil;
    // This needs a pass of its own, since a base may have a higher index than the style built on
    // it. Each chain is replayed from the modifiers, so it doesn't matter which style is finished
    // first.
    for (size_t istd = 0; istd < m_entries.size(); ++istd) {
        StyleEntry& style = m_entries[istd];
        // Bases come first, so a nearer style overrides a further one.
        for (const StyleEntry* link : chainOf(istd)) {
            lists.applyListLevelPapx(style.pap, link->papx);
            applyStyleChpx(style.chp, link->chpx);
        }
    }
}

// Returns the styles from the first base to the style itself. A cycle is cut where it closes.
std::vector<const StyleEntry*> StyleSheet::chainOf(size_t istd) const {
    std::vector<const StyleEntry*> chain;
    for (; istd < m_entries.size() && chain.size() < kLongestChain; istd = m_entries[istd].istdBase) {
        // If 3 is based on 5 and 5 on 3, chainOf(3) stops on meeting 3 again and returns 5, 3.
        if (std::ranges::find(chain, &m_entries[istd]) != chain.end()) break;
        chain.insert(chain.begin(), &m_entries[istd]);
    }
    return chain;
}

void StyleSheet::applyCharacterModifiers(Chp& chp, Grpprl grpprl) const {
    // The modifier is taken by value because reading its operand moves the reader.
    ForEachSprm(grpprl, [&](Sprm sprm) {
        if (sprm.code != sprmCIstd) return decodeCharSprm(chp, sprm);
        const uint16_t istd = sprm.operand.u16();
        // An index that is no character style is stored as 0, and the kind check below keeps its
        // modifiers out. Modifiers later in the list override those of the style.
        chp.istd = get(istd).kind == StyleEntry::character ? istd : 0;
        for (const StyleEntry* link : chainOf(istd))
            if (link->kind == StyleEntry::character) applyStyleChpx(chp, link->chpx);
    });
}

// ---- Writing

namespace {

// The first slots are reserved for built-in styles, and must exist: 1 to 9 are the headings.
constexpr uint16_t kFixedSlots = 15, kLastHeading = 9, kSlotOfPlainCharacters = 10;

// Writes one slot with its size in front. The content after the base part is built first in a
// buffer, because its size comes earlier in the record. `baseSize` must be the one in the header
// of the sheet, as a reader finds the name by it.
void WriteStyle(ByteWriter& out, const WriterStyle& style, uint16_t istd, size_t baseSize = kStdfBaseSize) {
    constexpr uint16_t fHasUpe = 0x4000;
    const uint16_t sti = StyleNumberOf(style.name);
    const bool isParagraph = style.kind == StyleEntry::paragraph, isHeading = sti >= 1 && sti <= kLastHeading;
    const uint16_t upxCount = isParagraph ? 2 : 1;
    // A paragraph style already holds all its differences from the defaults, so it has no base.
    // Other character styles build on the plain one in slot 10.
    const uint16_t base =
        isParagraph || sti == kPlainCharacters ? StyleEntry::istdNil : kSlotOfPlainCharacters;
    ByteWriter rest;
    WriteXst(rest, style.name).u16(0);
    PropertyBuffer papx;
    papx.append(style.papx.data());
    // The outline level counts from 0, so heading 1 gets level 0. It is added after the style's
    // own modifiers.
    if (isHeading) papx.add(sprmPOutLvl, sti - 1);
    // The size includes the two bytes of the index that parseStd cuts off.
    if (isParagraph) rest.u16(sizeof(uint16_t) + papx.size()).u16(istd).bytes(papx.data());
    // Each format begins at an even offset.
    rest.zeros(rest.size() % 2).u16(style.chpx.size()).bytes(style.chpx.data()).zeros(rest.size() % 2);
    const size_t size = baseSize + rest.size();
    out.u16(size).u16(fHasUpe | sti).u16(base << 4 | style.kind);
    // Without a next style the style names itself. These five 16-bit fields make up the 10 bytes
    // of kStdfBaseSize; a longer base part is filled with zeros.
    out.u16(style.istdNext.value_or(istd) << 4 | upxCount)
        .u16(size)
        .u16(0)
        .zeros(baseSize - kStdfBaseSize)
        .bytes(rest.data());
}

}  // namespace

void WrittenStyles::follow(size_t countInFile, const std::set<uint16_t>& empty) {
    m_countInFile = countInFile;
    m_empty = empty;
}

uint16_t WrittenStyles::add(WriterStyle style) {
    // try_emplace keeps the style that is already there, so a second "Normal" changes nothing.
    if (style.name == kNormal) return m_styles.try_emplace(0, std::move(style)), 0;
    const uint16_t sti = StyleNumberOf(style.name);
    if (sti == kPlainCharacters)
        return m_styles.try_emplace(kSlotOfPlainCharacters, std::move(style)).first->first;
    uint16_t istd = sti;
    // A slot is taken by an added style or by one in the file; those listed in m_empty are still
    // free.
    const bool isTaken = m_styles.contains(istd) || (istd < m_countInFile && !m_empty.contains(istd));
    if (sti == 0 || sti > kLastHeading || isTaken) {
        // Other styles go behind both the file's slots and the last added one, never below 15:
        // after "Normal" alone, the first gets 15 and the second 16.
        const size_t first = std::max<size_t>(m_countInFile, kFixedSlots);
        istd = static_cast<uint16_t>(
            m_styles.empty() ? first : std::max<size_t>(m_styles.rbegin()->first + 1, first));
    }
    // 0xFFF means no style, so it can't be given out as an index.
    if (istd >= StyleEntry::istdNil) return 0;
    m_styles.emplace(istd, std::move(style));
    return istd;
}

const WriterStyle* WrittenStyles::find(uint16_t istd) const {
    const auto found = m_styles.find(istd);
    return found == m_styles.end() ? nullptr : &found->second;
}

void WrittenStyles::writeStyleSheet(ByteWriter& out) const {
    constexpr uint16_t stiMaxWhenSaved = 91, nVerBuiltInNamesWhenSaved = 2, fStdStylenamesWritten = 1,
                       kEnglish = 0x409, kKorean = 0x412;
    // The reserved slots are counted even when nothing fills them.
    const uint16_t count =
        m_styles.empty() ? kFixedSlots : std::max<uint16_t>(m_styles.rbegin()->first + 1, kFixedSlots);
    out.u16(kStshifSize).u16(count).u16(kStdfBaseSize).u16(fStdStylenamesWritten);
    out.u16(stiMaxWhenSaved).u16(kFixedSlots).u16(nVerBuiltInNamesWhenSaved).u16(0).u16(0).u16(0);

    WriterStyle normal{std::u16string(kNormal)};
    if (const auto given = m_styles.find(0); given != m_styles.end()) normal = given->second;
    PropertyBuffer look;  // in which the style's own languages win
    // The languages come before the modifiers of the style, as later ones override earlier ones.
    look.add(sprmCRgLid0_80, kEnglish).add(sprmCRgLid1_80, kKorean).append(normal.chpx.data());
    normal.chpx = look;
    WriteStyle(out, normal, 0);
    for (uint16_t istd = 1; istd < count; ++istd) {
        const auto style = m_styles.find(istd);
        // A size of 0 marks an empty slot and keeps the following indices in place.
        if (style == m_styles.end())
            out.u16(0);
        else
            WriteStyle(out, style->second, istd);
    }
}

// Copies the records of the file unchanged and puts added styles into its empty slots or behind
// its last one. At least one style must have been added, since the last key of the map is read;
// isEmpty tells.
void WrittenStyles::writeAfter(ByteReader inFile, ByteWriter& out) const {
    ByteReader head = inFile.part(inFile.u16());
    // The header is copied with the file's base size, so the new records must be laid out with
    // that size too.
    const size_t count = std::max<size_t>(head.partAt(0, 2).u16(), m_styles.rbegin()->first + 1),
                 baseSize = std::max<size_t>(head.partAt(2, 2).u16(), kStdfBaseSize);
    head.skip(sizeof(uint16_t));
    out.u16(head.size()).u16(count).bytes(head.bytes(head.left()));
    for (uint16_t istd = 0; istd < count; ++istd) {
        // Behind the file's last record the size counts as 0, so those slots can take added
        // styles.
        const size_t size = inFile.left() >= sizeof(uint16_t) ? inFile.u16() : 0;
        const Grpprl own = inFile.bytes(std::min(size, inFile.left()));
        if (const auto added = m_styles.find(istd); own.empty() && added != m_styles.end())
            WriteStyle(out, added->second, istd, baseSize);
        else
            out.u16(own.size()).bytes(own);
    }
}

}  // namespace kx::doc
