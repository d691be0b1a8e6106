#include "engine/office/doc/records/style_sheet.h"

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

// The first 15 slots are reserved for built-in styles, and must be there.
void writeStyleSheet(ByteWriter& out) {
    constexpr uint16_t kFixedSlots = 15, stiMaxWhenSaved = 91, nVerBuiltInNamesWhenSaved = 2,
                       fStdStylenamesWritten = 1;
    constexpr uint16_t fHasUpe = 0x4000, kUpxCount = 2, kEnglish = 0x409, kKorean = 0x412;
    out.u16(kStshifSize).u16(kFixedSlots).u16(kStdfBaseSize).u16(fStdStylenamesWritten);
    out.u16(stiMaxWhenSaved).u16(kFixedSlots).u16(nVerBuiltInNamesWhenSaved).u16(0).u16(0).u16(0);

    PropertyBuffer chpx;
    chpx.add(sprmCRgLid0_80, kEnglish).add(sprmCRgLid1_80, kKorean);
    ByteWriter rest;
    WriteXst(rest, u"Normal").u16(0);
    rest.u16(sizeof(uint16_t)).u16(0).u16(chpx.size()).bytes(chpx.data());
    const size_t size = kStdfBaseSize + rest.size();
    out.u16(size)
        .u16(fHasUpe)
        .u16(StyleEntry::istdNil << 4 | StyleEntry::paragraph)
        .u16(kUpxCount)
        .u16(size)
        .u16(0);
    out.bytes(rest.data()).zeros((kFixedSlots - 1) * sizeof(uint16_t));
}

}  // namespace kx::doc
