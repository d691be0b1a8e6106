#include "engine/office/doc/records/style_sheet.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/office/doc/records/plex.h"

namespace kx::doc {

namespace {

constexpr size_t kStshifSize = 18, kStdfBaseSize = 10, kStandardFontsAt = 12;
constexpr size_t kLongestChain = 32;

// The numbers that identify built-in styles in all languages ([MS-DOC] 2.9.260).
struct BuiltInStyle {
    std::u16string_view name;
    uint16_t sti;
};
// clang-format off
constexpr BuiltInStyle kBuiltInStyles[] = {
    {u"Normal", 0}, {u"heading 1", 1}, {u"heading 2", 2}, {u"heading 3", 3}, {u"heading 4", 4}, {u"heading 5", 5},
    {u"heading 6", 6}, {u"heading 7", 7}, {u"heading 8", 8}, {u"heading 9", 9}, {u"index 1", 10}, {u"index 2", 11},
    {u"index 3", 12}, {u"index 4", 13}, {u"index 5", 14}, {u"index 6", 15}, {u"index 7", 16}, {u"index 8", 17},
    {u"index 9", 18}, {u"toc 1", 19}, {u"toc 2", 20}, {u"toc 3", 21}, {u"toc 4", 22}, {u"toc 5", 23}, {u"toc 6", 24},
    {u"toc 7", 25}, {u"toc 8", 26}, {u"toc 9", 27}, {u"Normal Indent", 28}, {u"footnote text", 29},
    {u"annotation text", 30}, {u"header", 31}, {u"footer", 32}, {u"index heading", 33}, {u"caption", 34},
    {u"table of figures", 35}, {u"envelope address", 36}, {u"envelope return", 37}, {u"footnote reference", 38},
    {u"annotation reference", 39}, {u"line number", 40}, {u"page number", 41}, {u"endnote reference", 42},
    {u"endnote text", 43}, {u"table of authorities", 44}, {u"macro", 45}, {u"toa heading", 46}, {u"List", 47},
    {u"List Bullet", 48}, {u"List Number", 49}, {u"List 2", 50}, {u"List 3", 51}, {u"List 4", 52}, {u"List 5", 53},
    {u"List Bullet 2", 54}, {u"List Bullet 3", 55}, {u"List Bullet 4", 56}, {u"List Bullet 5", 57},
    {u"List Number 2", 58}, {u"List Number 3", 59}, {u"List Number 4", 60}, {u"List Number 5", 61}, {u"Title", 62},
    {u"Closing", 63}, {u"Signature", 64}, {u"Default Paragraph Font", 65}, {u"Body Text", 66},
    {u"Body Text Indent", 67}, {u"List Continue", 68}, {u"List Continue 2", 69}, {u"List Continue 3", 70},
    {u"List Continue 4", 71}, {u"List Continue 5", 72}, {u"Message Header", 73}, {u"Subtitle", 74},
    {u"Salutation", 75}, {u"Date", 76}, {u"Body Text First Indent", 77}, {u"Body Text First Indent 2", 78},
    {u"Note Heading", 79}, {u"Body Text 2", 80}, {u"Body Text 3", 81}, {u"Body Text Indent 2", 82},
    {u"Body Text Indent 3", 83}, {u"Block Text", 84}, {u"Hyperlink", 85}, {u"FollowedHyperlink", 86},
    {u"Strong", 87}, {u"Emphasis", 88}, {u"Document Map", 89}, {u"Plain Text", 90}};
// clang-format on
constexpr uint16_t kUserStyle = 0xFFE, kPlainCharacters = 65;

uint16_t StyleNumberOf(std::u16string_view name) {
    const auto found = std::ranges::find_if(kBuiltInStyles, [&](const BuiltInStyle& style) {
        return std::ranges::equal(style.name, name, {}, ToLowerCode, ToLowerCode);
    });
    return found == std::end(kBuiltInStyles) ? kUserStyle : found->sti;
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
    style.istdBase = kindAndBase >> 4;
    style.istdNext = bytes.u16() >> 4;
    bytes.seek(baseSize);
    // Built-in styles have their English names in all other formats, and are recognised by these when saved.
    style.name = ReadXst(bytes);
    const auto* builtIn = std::ranges::find(kBuiltInStyles, sti, &BuiltInStyle::sti);
    if (builtIn != std::end(kBuiltInStyles)) style.name = builtIn->name;
    bytes.skip(sizeof(char16_t));
    if (style.kind == StyleEntry::paragraph) {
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
    if (bytes.atEnd()) return;
    ByteReader head = bytes.part(bytes.u16());
    const size_t count = std::min<size_t>(head.u16(), StyleEntry::istdNil), baseSize = head.u16();
    if (head.size() >= kStshifSize) {
        head.seek(kStandardFontsAt);
        m_defaults.chp.ftcAscii = head.u16();
        m_defaults.chp.ftcFE = head.u16();
    }
    while (m_entries.size() < count && bytes.left() >= sizeof(uint16_t)) {
        const size_t size = bytes.u16();
        const ByteReader record = bytes.part(std::min(size, bytes.left()));
        StyleEntry& style = m_entries.emplace_back(m_defaults);
        try {
            if (!record.atEnd()) parseStd(record, baseSize, style);
        } catch (const DamagedData&) {
            NoteCaughtError("DOC style");
        }
    }
    // [MS-DOC] 2.9.260: a style inherits nothing from one of another kind.
    for (StyleEntry& style : m_entries)
        if (get(style.istdBase).kind != style.kind) style.istdBase = StyleEntry::istdNil;
    for (size_t istd = 0; istd < m_entries.size(); ++istd) {
        StyleEntry& style = m_entries[istd];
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
        if (std::ranges::find(chain, &m_entries[istd]) != chain.end()) break;
        chain.insert(chain.begin(), &m_entries[istd]);
    }
    return chain;
}

void StyleSheet::applyCharacterModifiers(Chp& chp, Grpprl grpprl) const {
    ForEachSprm(grpprl, [&](Sprm sprm) {
        if (sprm.code != sprmCIstd) return decodeCharSprm(chp, sprm);
        const uint16_t istd = sprm.operand.u16();
        chp.istd = get(istd).kind == StyleEntry::character ? istd : 0;
        for (const StyleEntry* link : chainOf(istd))
            if (link->kind == StyleEntry::character) applyStyleChpx(chp, link->chpx);
    });
}

// ---- Writing

namespace {

// The first slots are reserved for built-in styles, and must exist: 1 to 9 are the headings.
constexpr uint16_t kFixedSlots = 15, kLastHeading = 9, kSlotOfPlainCharacters = 10;

void WriteStyle(ByteWriter& out, const WriterStyle& style, uint16_t istd, size_t baseSize = kStdfBaseSize) {
    constexpr uint16_t fHasUpe = 0x4000;
    const uint16_t sti = StyleNumberOf(style.name);
    const bool isParagraph = style.kind == StyleEntry::paragraph, isHeading = sti >= 1 && sti <= kLastHeading;
    const uint16_t upxCount = isParagraph ? 2 : 1;
    const uint16_t base =
        isParagraph || sti == kPlainCharacters ? StyleEntry::istdNil : kSlotOfPlainCharacters;
    ByteWriter rest;
    WriteXst(rest, style.name).u16(0);
    PropertyBuffer papx;
    papx.append(style.papx.data());
    if (isHeading) papx.add(sprmPOutLvl, sti - 1);
    if (isParagraph) rest.u16(sizeof(uint16_t) + papx.size()).u16(istd).bytes(papx.data());
    // Each format begins at an even offset.
    rest.zeros(rest.size() % 2).u16(style.chpx.size()).bytes(style.chpx.data()).zeros(rest.size() % 2);
    const size_t size = baseSize + rest.size();
    out.u16(size).u16(fHasUpe | sti).u16(base << 4 | style.kind);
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
    if (style.name == kNormal) return m_styles.try_emplace(0, std::move(style)), 0;
    const uint16_t sti = StyleNumberOf(style.name);
    if (sti == kPlainCharacters)
        return m_styles.try_emplace(kSlotOfPlainCharacters, std::move(style)).first->first;
    uint16_t istd = sti;
    const bool isTaken = m_styles.contains(istd) || (istd < m_countInFile && !m_empty.contains(istd));
    if (sti == 0 || sti > kLastHeading || isTaken) {
        const size_t first = std::max<size_t>(m_countInFile, kFixedSlots);
        istd = static_cast<uint16_t>(
            m_styles.empty() ? first : std::max<size_t>(m_styles.rbegin()->first + 1, first));
    }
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
    const uint16_t count =
        m_styles.empty() ? kFixedSlots : std::max<uint16_t>(m_styles.rbegin()->first + 1, kFixedSlots);
    out.u16(kStshifSize).u16(count).u16(kStdfBaseSize).u16(fStdStylenamesWritten);
    out.u16(stiMaxWhenSaved).u16(kFixedSlots).u16(nVerBuiltInNamesWhenSaved).u16(0).u16(0).u16(0);

    WriterStyle normal{std::u16string(kNormal)};
    if (const auto given = m_styles.find(0); given != m_styles.end()) normal = given->second;
    PropertyBuffer look;  // in which the style's own languages win
    look.add(sprmCRgLid0_80, kEnglish).add(sprmCRgLid1_80, kKorean).append(normal.chpx.data());
    normal.chpx = look;
    WriteStyle(out, normal, 0);
    for (uint16_t istd = 1; istd < count; ++istd) {
        const auto style = m_styles.find(istd);
        if (style == m_styles.end())
            out.u16(0);
        else
            WriteStyle(out, style->second, istd);
    }
}

void WrittenStyles::writeAfter(ByteReader inFile, ByteWriter& out) const {
    ByteReader head = inFile.part(inFile.u16());
    const size_t count = std::max<size_t>(head.partAt(0, 2).u16(), m_styles.rbegin()->first + 1),
                 baseSize = std::max<size_t>(head.partAt(2, 2).u16(), kStdfBaseSize);
    head.skip(sizeof(uint16_t));
    out.u16(head.size()).u16(count).bytes(head.bytes(head.left()));
    for (uint16_t istd = 0; istd < count; ++istd) {
        const size_t size = inFile.left() >= sizeof(uint16_t) ? inFile.u16() : 0;
        const Grpprl own = inFile.bytes(std::min(size, inFile.left()));
        if (const auto added = m_styles.find(istd); own.empty() && added != m_styles.end())
            WriteStyle(out, added->second, istd, baseSize);
        else
            out.u16(own.size()).bytes(own);
    }
}

}  // namespace kx::doc
