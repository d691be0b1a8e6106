#include "engine/office/doc/records/style_sheet.h"

#include <algorithm>

#include "engine/office/doc/records/plex.h"

namespace kx::doc {

namespace {

constexpr size_t kStshifSize = 18, kStdfBaseSize = 10, kStandardFontsAt = 12;
constexpr size_t kLongestChain = 32;

// LPUpxPapx and its like: each begins at an even offset.
Grpprl ReadUpx(ByteReader& bytes) {
    if (bytes.position() % 2 != 0) bytes.skip(1);
    return bytes.bytes(bytes.u16());
}

void parseStd(ByteReader bytes, size_t baseSize, StyleEntry& style) {
    bytes.skip(2);
    const uint16_t kindAndBase = bytes.u16();
    style.kind = static_cast<StyleEntry::Kind>(kindAndBase & 0xF);
    style.istdBase = kindAndBase >> 4;
    style.istdNext = bytes.u16() >> 4;
    bytes.seek(baseSize);
    style.name = ReadXst(bytes);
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
    for (size_t istd = 0; istd < m_entries.size(); ++istd) {
        StyleEntry& style = m_entries[istd];
        for (const StyleEntry* link : chainOf(istd)) {
            lists.applyListLevelPapx(style.pap, link->papx);
            applyStyleChpx(style.chp, link->chpx);
        }
    }
}

// From the first base to the style itself. A circle ends where it closes.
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
        for (const StyleEntry* link : chainOf(sprm.operand.u16()))
            if (link->kind == StyleEntry::character) applyStyleChpx(chp, link->chpx);
    });
}

// ---- Writing

namespace {

// The first slots are reserved for built-in styles, and must be there: those of the headings are 1 to 9.
constexpr uint16_t kFixedSlots = 15, kLastHeading = 9;
constexpr uint16_t kUserStyle = 0xFFE;

// The number by which programs know a built-in style, whatever their language ([MS-DOC] 2.9.260).
uint16_t StyleNumberOf(std::u16string_view name) {
    // clang-format off
    constexpr std::pair<std::u16string_view, uint16_t> kNumbers[] = {
        {u"heading 1", 1}, {u"heading 2", 2}, {u"heading 3", 3}, {u"heading 4", 4}, {u"heading 5", 5},
        {u"heading 6", 6}, {u"heading 7", 7}, {u"heading 8", 8}, {u"heading 9", 9}, {u"toc 1", 19}, {u"toc 2", 20},
        {u"toc 3", 21}, {u"toc 4", 22}, {u"toc 5", 23}, {u"toc 6", 24}, {u"toc 7", 25}, {u"toc 8", 26},
        {u"toc 9", 27}, {u"footnote text", 29}, {u"annotation text", 30}, {u"header", 31}, {u"footer", 32},
        {u"caption", 34}, {u"endnote text", 43}, {u"list", 47}, {u"list bullet", 48}, {u"list number", 49},
        {u"title", 62}, {u"body text", 66}, {u"body text indent", 67}, {u"subtitle", 74}, {u"plain text", 90}};
    // clang-format on
    std::u16string lower(name);
    for (char16_t& code : lower)
        if (code >= u'A' && code <= u'Z') code += u'a' - u'A';
    const auto found = std::ranges::find(kNumbers, lower, &std::pair<std::u16string_view, uint16_t>::first);
    return found == std::end(kNumbers) ? kUserStyle : found->second;
}

void WriteStyle(ByteWriter& out, const WriterStyle& style, uint16_t sti, uint16_t istd) {
    constexpr uint16_t fHasUpe = 0x4000, kUpxCount = 2;
    ByteWriter rest;
    WriteXst(rest, style.name).u16(0);
    rest.u16(sizeof(uint16_t) + style.papx.size()).u16(istd).bytes(style.papx.data());
    // Each format begins at an even offset.
    rest.zeros(rest.size() % 2).u16(style.chpx.size()).bytes(style.chpx.data()).zeros(rest.size() % 2);
    const size_t size = kStdfBaseSize + rest.size();
    out.u16(size).u16(fHasUpe | sti).u16(StyleEntry::istdNil << 4 | StyleEntry::paragraph);
    out.u16(istd << 4 | kUpxCount).u16(size).u16(0).bytes(rest.data());
}

}  // namespace

uint16_t WrittenStyles::add(WriterStyle style) {
    const uint16_t sti = StyleNumberOf(style.name);
    uint16_t istd = sti;
    if (sti > kLastHeading || m_styles.contains(istd))
        istd = m_styles.empty() ? kFixedSlots : std::max<uint16_t>(m_styles.rbegin()->first + 1, kFixedSlots);
    if (istd >= StyleEntry::istdNil) return 0;
    m_styles.emplace(istd, std::move(style));
    return istd;
}

void WrittenStyles::writeStyleSheet(ByteWriter& out) const {
    constexpr uint16_t stiMaxWhenSaved = 91, nVerBuiltInNamesWhenSaved = 2, fStdStylenamesWritten = 1,
                       kEnglish = 0x409, kKorean = 0x412;
    const uint16_t count =
        m_styles.empty() ? kFixedSlots : std::max<uint16_t>(m_styles.rbegin()->first + 1, kFixedSlots);
    out.u16(kStshifSize).u16(count).u16(kStdfBaseSize).u16(fStdStylenamesWritten);
    out.u16(stiMaxWhenSaved).u16(kFixedSlots).u16(nVerBuiltInNamesWhenSaved).u16(0).u16(0).u16(0);

    WriterStyle normal{u"Normal"};
    normal.chpx.add(sprmCRgLid0_80, kEnglish).add(sprmCRgLid1_80, kKorean);
    WriteStyle(out, normal, 0, 0);
    for (uint16_t istd = 1; istd < count; ++istd) {
        const auto style = m_styles.find(istd);
        if (style == m_styles.end())
            out.u16(0);
        else
            WriteStyle(out, style->second, StyleNumberOf(style->second.name), istd);
    }
}

}  // namespace kx::doc
